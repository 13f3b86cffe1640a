// Shift+Pause interrupts the process even while it takes no messages: a thread watches it with a connection of its own.
#pragma once

namespace zalvor::qt {

void watch_interrupt_key(void (*pressed)()); // once is enough; the thread ends with the display

// Another thread looks at the keyboard, but only while no window is served.
void watch_ctrl_c(void (*pressed)());
void note_turn(); // the interpreter's thread begins to serve windows, or goes on to other work

} // namespace zalvor::qt
