// A program with windows of its own that stops, by an error for example, leaves the keyboard to the session, and gets
// it back when it goes on. Tested in session_window_test.py.
#pragma once

namespace zalvor {

void dbg_program_has_stopped(); // called once for each new stop

} // namespace zalvor
