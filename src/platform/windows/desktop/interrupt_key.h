// The keys that stop a program which takes no messages.
#pragma once

namespace zalvor {

// From now on Shift+Pause calls this, whoever has the focus, on a thread of its own.
void os_watch_interrupt_key(void (*pressed)());

// Ctrl+C calls this when one of our windows has the focus and none has been served for a moment. Otherwise the key
// comes to that window, as any other. The same thread tells when the display has gone.
void os_watch_ctrl_c(void (*pressed)(), void (*display_has_gone)());

} // namespace zalvor
