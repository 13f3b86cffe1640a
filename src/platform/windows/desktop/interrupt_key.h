// The keys that stop a program which takes no messages.
#pragma once

namespace zalvor {

// From now on Shift+Pause calls this, whoever has the focus, on a thread of its own.
void os_watch_interrupt_key(void (*pressed)());

// Ctrl+C calls this when a window that was made to follow the desktop's shade has the focus, as the session's and its
// editors' are, and none has been served for a moment. Otherwise the key comes to its window, as any other: in a
// program's form it copies. The same thread tells when the display has gone.
void os_watch_ctrl_c(void (*pressed)(), void (*display_has_gone)());

} // namespace zalvor
