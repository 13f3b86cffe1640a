// What a session leaves to the next ones: its lines in the log's file, and what was typed in that of the history.
// Several may run at once, so each adds its own. While it runs its lines also stand in a notebook beside the log, which
// goes at the end; of a session that was killed the next one finds it, and adds what it says.
#pragma once

#include "session/log/session_log.h"

namespace zalvor {

int sess_begin_to_keep(); // before the log's file is read; answers how many other sessions run

void sess_note_lines(session_log& log);          // those that have come since the last call
void sess_forget_noted_lines();                  // the log has been emptied
bool sess_save_log_now(const std::string& path); // false: it is another file than the one that all sessions share
bool sess_leave_log(); // saves it before another takes its place; false: it has to stay, or lines would be lost
void sess_has_opened_log(const std::string& path);
void sess_save_log_at_end();
inline bool sess_saves_log = true; // unless the user said otherwise as he left

bool sess_has_notebook();
// The texts that the user is changing in editors, for the case that the session is killed. They take the place of those
// noted before; empty: there are none any more. False: they could not be written.
bool sess_note_texts(const std::string& texts);

} // namespace zalvor
