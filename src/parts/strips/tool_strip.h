// A strip of tools in a window without objects: buttons, menus that drop down from them, separators, and controls.
//
//     const window_id tools = strip_create_tools(frame, {{.id = cut, .tip = U"Cut", .picture = scissors},
//                                                        {.kind = tool_kind::separator},
//                                                        {.id = bold, .kind = tool_kind::check, .caption = U"&Bold"}});
//     os_place_window(tools, {0, 0, width, strip_thickness(tools, width)});
//
// The frame is sent `tool_chosen`. It decides whether a check or radio button is down afterwards.
#pragma once

#include "parts/strips/tool_flow.h"
#include "platform/windows/menu.h"

namespace zalvor {

struct strip_tool {
    int id = 0; // one with a menu and without an id only drops that down
    tool_kind kind = tool_kind::push;
    std::u32string caption = {}, tip = {};
    image picture = {};
    menu drops = {};                     // of a drop_down
    window_id control = window_id::none; // it becomes the strip's child, and keeps its size
    bool shown = true, enabled = true, down = false;
};

struct tool_strip_looks {
    bool upright = false;
    bool captions_beside = true; // the pictures, not below them
};

// clang-format off
namespace strip_msg { // to the strip's parent
struct tool_chosen { window_id from; int id; }; // a tool, or an item of a menu that it has dropped
} // namespace strip_msg
// clang-format on

window_id strip_create_tools(window_id parent, std::vector<strip_tool> tools, tool_strip_looks looks = {});
void strip_set_tools(window_id strip, std::vector<strip_tool> tools);
int strip_thickness(window_id strip, int length); // that it needs for all its tools, in several lines if need be

void strip_press_tool(window_id strip, int id, bool down);
void strip_open_menu(window_id strip); // the first that a tool drops down, as by a key
void strip_show_tool(window_id strip, int id, bool shown);

} // namespace zalvor
