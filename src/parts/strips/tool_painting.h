// How the tools of a strip look.
#pragma once

#include "parts/strips/tool_flow.h"
#include "platform/windows/drawing/canvas.h"

namespace zalvor {

struct tool_painting { // what holds for all tools of a strip
    extent picture_size;
    text_style captions;
    bool flat = true, upright = false, captions_beside = false, lines_up_captions = true; // see tool_flow_plan
};

struct painted_tool : tool_place {
    tool_kind kind;
    std::u32string caption = {};
    image picture = {};
    look_state state = {};
    bool is_open = false; // its menu shows
};

void tool_paint(canvas& on, const painted_tool& one, const tool_painting& how);
image tool_greyed(const image& picture); // of a button that can't be pressed; null stays null

} // namespace zalvor
