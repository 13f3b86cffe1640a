// Objects are dragged out of a list, and dropped on whatever accepts them: the explorer's tree, or a list.
#pragma once

#include "ide/workspace_view/workspace_view.h"

namespace zalvor {

struct dragged_objects {
    std::vector<std::u16string> names;
    name_scope scope;
    window_id from;
    bool copies = false; // else they move
};

// To the windows under the mouse, from the innermost outwards.
// clang-format off
namespace drop_msg {
struct over { const dragged_objects& what; point on_screen; bool accepted = false; };
struct left {}; // to one that has accepted them
struct dropped { dragged_objects what; point on_screen; }; // queued
} // namespace drop_msg
// clang-format on

// The mouse is down on one of the selected rows, and moves. With the right button he is asked what is to happen.
void expl_list_begin_drag(window_id list, button held);

} // namespace zalvor
