// Colours in the log: of what is being typed, and of what was typed, which keeps those of its time. Output has none.
// What an earlier session's names were is not known: its lines are coloured when they first show.
#pragma once

#include "session/coloured_line.h"
#include "session/log/session_log.h"

namespace zalvor {

const std::vector<colour_code>* sess_colours_in_log(session_log& log, int line); // null: it was not typed
void sess_keep_colours(session_log& log, int line);                              // it has been typed, and runs now

} // namespace zalvor
