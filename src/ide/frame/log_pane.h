// The session's text in its frame.
#pragma once

#include "platform/windows/window.h"

namespace zalvor {

window_id swin_create_session_window(window_id parent); // none: no window can be made

} // namespace zalvor
