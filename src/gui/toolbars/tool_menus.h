// The menus that drop down from a ToolControl: those of its MenuBar, and the Popup of a ToolButton. While one of the
// bar is open, the mouse and the arrow keys lead to its neighbours.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/message.h"

namespace zalvor {

enum class opened_by : bool { mouse, keys }; // the keys highlight its first item

void ctl_menubar_track_popup(object_number control, object_number title_or_button, opened_by by); // returns at once
reply ctl_menubar_wndproc(message& m); // what those menus tell the ToolControl's window

bool ctl_menubar_keyboard_activate(object_number control, char32_t letter); // 0: the first title. False: none has it
bool ctl_menubar_key(object_number control, const msg::key_down& press);    // a title has the keyboard

} // namespace zalvor
