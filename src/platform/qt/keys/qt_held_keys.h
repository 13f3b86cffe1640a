// The display repeats the press of a key that is held, also for a window that has opened meanwhile: there it is
// nobody's.
#pragma once

class QEvent;
class QWindow;

namespace zalvor::qt {

void watch_held_keys();                                   // for good
void ask_for_held_keys(QWindow& of, const QEvent& event); // as soon as the display knows the window
bool is_repeated(unsigned state);                         // that came with a press

} // namespace zalvor::qt
