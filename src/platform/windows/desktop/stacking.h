// How top-level windows lie on the desktop.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

void os_keep_before(window_id top_level, window_id other); // the desktop keeps it in front; none: only of its owner

} // namespace zalvor
