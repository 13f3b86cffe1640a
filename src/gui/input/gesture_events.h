// What fingers do on a window becomes GestureZoom, GesturePan, GestureRotate, GestureTwoFingerTap and
// GesturePressAndTap.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/desktop/gesture.h"

namespace zalvor {

gui_event::number ctl_gesture_event(gesture_kind kind);
bool ctl_gesture_message(object_number object, const msg::gesture& made); // true: its callback has said no

} // namespace zalvor
