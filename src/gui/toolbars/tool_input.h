// What the mouse and the keys do in a ToolControl.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/message.h"

namespace zalvor {

reply ctl_toolcontrol_wndproc(object_number control, message& m);
bool ctl_toolcontrol_key(object_number control, const msg::key_down& press); // before the form's keys; true: taken

void ctl_toolbutton_click(object_number button);
void ctl_toolbutton_set_state(object_number button, bool down); // the other radio buttons of its run come up

// With ButtonsAcceptFocus each button has its turn in the Tab order; the window with the focus is the ToolControl's.
bool ctl_toolbutton_is_enabled(object_number button);
object_number ctl_toolcontrol_hot_object(object_number control); // 0: none, or that is no ToolControl
void ctl_toolcontrol_set_hot_object(object_number button);

} // namespace zalvor
