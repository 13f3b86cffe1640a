// The standard output as a face of the session: what is written waits here until a line is asked for or much has come
// together. Whoever watches a terminal sees each line at once.
#pragma once

#include "session/session_face.h"

namespace zalvor {

session_face& io_standard_output();

void io_write_terminal(std::u32string_view text); // for the terminal alone: where its cursor goes, and the like

// A form that fills the whole terminal sets this. The session calls it once, before it writes lines there again.
inline void (*io_give_back_terminal)() = nullptr;

} // namespace zalvor
