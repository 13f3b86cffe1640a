// A window that shows a list of objects: as a report with the columns that the user has chosen, or as icons.
//
//     const window_id pane = objlist_create(frame, list_id, "Explorer\\WSView");
//     object_list list = objlist_of(pane);
//     expl_list_fill(list, u"#.A", variables);
//     objlist_show(pane, std::move(list));
//
// It tells what view_input.h does, and which keys it gets. Titles sort by themselves.
#pragma once

#include "ide/workspace_view/object_list.h"
#include "platform/windows/controls/view_controls.h"
#include "platform/windows/menu.h"

namespace zalvor {

// clang-format off
namespace objlist_msg { // of trees of objects, too
struct key_pressed { window_id from; const msg::key_down& press; }; // non-zero: the receiver has served it
struct drag_begins { window_id from; button held; }; // of what is selected
} // namespace objlist_msg
// clang-format on

// Its columns and its layout are kept in the settings under the name.
window_id objlist_create(window_id parent, int id, std::string_view kept_as);

const object_list& objlist_of(window_id pane);                // as it shows; good while the pane lives
void objlist_show(window_id pane, object_list next);          // objects that are in both stay selected, and in view
void objlist_await(window_id pane, std::u16string_view name); // it is selected when it first shows

std::vector<int> objlist_selected(window_id pane);
std::vector<std::u16string> objlist_selected_names(window_id pane); // whole ones
void objlist_select_by_class(window_id pane, class_mask classes);
void objlist_invert_selection(window_id pane);

void objlist_sort(window_id pane, object_order by);
list_layout objlist_view(window_id pane);
void objlist_set_view(window_id pane, list_layout to);
bool objlist_is_arranged(window_id pane); // icons stand in rows; else the user moves them
void objlist_arrange(window_id pane, bool on);
void objlist_move_icon(window_id pane, point on_screen); // that of the selected row, unless they stand in rows

void objlist_fill_column_menu(window_id pane, menu_items& columns, int first_id);
void objlist_toggle_column(window_id pane, int column);
void objlist_show_column(window_id pane, object_column which, bool shown);

} // namespace zalvor
