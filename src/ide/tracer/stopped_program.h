// A program with windows of its own that stops, by an error for example, leaves the keyboard to the session, and gets
// it back when it goes on.
#pragma once

namespace zalvor {

void dbg_program_has_stopped();

} // namespace zalvor
