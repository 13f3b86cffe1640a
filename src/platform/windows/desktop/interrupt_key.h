// The key that stops a program which takes no messages.
#pragma once

namespace zalvor {

// From now on Shift+Pause calls this, whoever has the focus, on a thread of its own.
void os_watch_interrupt_key(void (*pressed)());

} // namespace zalvor
