// Shift+Pause interrupts the process even while it takes no messages: a thread watches it with a connection of its own.
#pragma once

namespace zalvor::qt {

void watch_interrupt_key(void (*pressed)()); // once is enough; the thread ends with the display

} // namespace zalvor::qt
