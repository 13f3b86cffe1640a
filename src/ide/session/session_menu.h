// The menu that pops up over the session's texts: the Menu that ⎕SE's Popup designates.
#pragma once

#include "platform/windows/geometry.h"

namespace zalvor {

bool swin_show_context_popup(point on_screen); // false: there is none

} // namespace zalvor
