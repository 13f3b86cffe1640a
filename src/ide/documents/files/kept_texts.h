// Texts that are open with changes when a session ends and nobody can be asked about them: it breaks, its display has
// gone, or the system insists. They are no part of the workspace, so neither its core file nor CONTINUE has them.
// Tested in session_window_test.py.
#pragma once

#include <string>

namespace zalvor {

std::string ed_keep_changed_texts(const std::string& core); // the file that has them, beside the core; empty: no texts
std::string ed_keep_changed_texts();                        // beside where a core file (dizoduv) would lie

void ed_note_texts_from_now_on(); // while they are being changed: the next session finds those of one that was killed
void ed_note_texts_at_once();     // a command to fix, save or close one has to wait

} // namespace zalvor
