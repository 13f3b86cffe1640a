// The display repeats the press of a key that is held, also for a window that has opened meanwhile: there it is
// nobody's.
#pragma once

namespace zalvor::qt {

void watch_held_keys();           // for good
bool is_repeated(unsigned state); // that came with a press

} // namespace zalvor::qt
