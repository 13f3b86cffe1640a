// What the mouse and the keys do in a ToolControl.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/message.h"

namespace zalvor {

reply ctl_toolcontrol_wndproc(object_number control, message& m);

void ctl_toolbutton_click(object_number button);
void ctl_toolbutton_set_state(object_number button, bool down); // the other radio buttons of its run come up

} // namespace zalvor
