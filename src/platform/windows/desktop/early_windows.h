// A program makes a form, and then computes for long: the form is to be seen meanwhile.
#pragma once

#include "platform/windows/drawing/canvas.h"

namespace zalvor {

// It will be shown as soon as its maker has time. When that takes long, it comes onto the desktop as it is.
void os_appear_early(window_id window);

namespace msg {
struct sketch { // in place of `paint` there: for whoever can paint without the workspace
    canvas& on;
};
} // namespace msg

} // namespace zalvor
