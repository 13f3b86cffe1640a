// The keys that stop a program which takes no messages.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

// From now on Shift+Pause calls this, whoever has the focus, on a thread of its own.
void os_watch_interrupt_key(void (*pressed)());

// Ctrl+C calls this when the session's window has the focus, or one that it owns, as an editor, and none has been
// served for a moment. Otherwise the key comes to its window, as any other: in a form it copies. The same thread tells
// when the display has gone.
void os_watch_ctrl_c(window_id session, void (*pressed)(), void (*display_has_gone)());

} // namespace zalvor
