// What the user does in a tree or a list: he opens and closes items, edits their labels, clicks titles and sizes
// columns. The controls themselves only select, tick and scroll.
//
//     os_create_window({.kind = window_kind::tree_view, .parent = pane}, view_procedure);
//
// What happens is told to the view's own window, whose upper procedures may answer; else to its parent. If the answer
// to item_activated is non-zero, a double click does no more: the item neither opens nor closes.
#pragma once

#include "parts/views/label_editing.h"

namespace zalvor {

// clang-format off
namespace view_msg {
struct item_pressed { window_id from; view_hit hit; msg::mouse_down press; }; // the control has seen it already
struct item_released { window_id from; view_hit hit; msg::mouse_up release; }; // the control will see it then
struct item_activated { window_id from; int item; };                           // by a double click or Enter
struct expanding { window_id from; int item; bool opens; }; // non-zero refuses. Its children may be made now
struct ticked { window_id from; };
struct selection_moved { window_id from; }; // only if the habits ask for it
struct title_clicked { window_id from; int column; msg::mouse_down press; };
struct column_fitting { window_id from; int column; };           // by a double click; non-zero: it keeps its width
struct column_sized { window_id from; int column; int width; }; // non-zero: it keeps its width
} // namespace view_msg
// clang-format on

struct view_habits {
    bool edits_labels = false;
    bool tells_selection = false;
    bool one_click_opens = false; // a tree's items; else a double click does
};

reply view_serve(message& m, view_habits habits);
reply view_procedure(message& m); // the same, with the window's os_data<view_habits>

} // namespace zalvor
