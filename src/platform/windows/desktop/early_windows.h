// A program makes a form, and then computes for long: the form is to be seen meanwhile.
#pragma once

#include "platform/windows/drawing/canvas.h"

namespace zalvor {

// The window will be shown as soon as the program that makes it has time. If the program computes on for long, the
// window comes onto the desktop before that, with what can be drawn without the workspace.
void os_appear_early(window_id window);

namespace msg {
struct sketch { // in place of `paint` when a window comes early: for whoever can paint without the workspace
    canvas& on;
};
} // namespace msg

} // namespace zalvor
