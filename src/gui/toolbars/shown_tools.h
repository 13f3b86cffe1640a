// What a ToolControl shows: its ToolButtons, the titles of its MenuBar and the controls in it, one after another. It
// draws the first two itself.
#pragma once

#include "gui/objects/object.h"
#include "parts/strips/tool_flow.h"
#include "platform/windows/drawing/canvas.h"

namespace zalvor {

struct tool : tool_place {
    tool(object_number object, tool_kind kind) : object(object), kind(kind) {}

    object_number object;
    tool_kind kind;
};

struct shown_tools {
    std::vector<tool> tools; // as they were laid out last
    extent picture_size;
    int length = 0;            // that all would take in one line
    object_number hot = 0;     // under the mouse
    object_number pressed = 0; // while the mouse button is held
    object_number current = 0; // for the keyboard
    object_number open = 0;    // its menu shows
    window_id focus_before{};  // the keyboard entered the menu titles
};

inline shown_tools& ctl_tools_of(object_number control) { return gui_native<shown_tools>(control); }
std::optional<tool> ctl_find_tool(object_number control, object_number object);
std::optional<tool> ctl_tool_at(object_number control, point at); // only one that can be pressed
bool ctl_tool_is_active(const tool& one);

// Layout. All may run Configure callbacks.
void ctl_toolcontrol_autosize(object_number control); // lays out all anew, and gives it the thickness that they need
void ctl_toolbutton_add(object_number button);
void ctl_toolbutton_rebuild(object_number button); // it has changed
tool_kind ctl_toolbutton_style(object_number button);

// Looks.
enum class tool_look { normal, hot, inactive, pressed }; // in the order of ImageListObj
image ctl_toolbutton_picture(object_number button, tool_look look);
std::u32string ctl_tool_caption(object_number control, const tool& one);
bool ctl_captions_stand_beside(object_number control);
void ctl_toolcontrol_paint(object_number control, canvas& on, const region& area);

} // namespace zalvor
