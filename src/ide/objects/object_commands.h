// The commands of explorer and finder, by the numbers that menus, tools and keys share. Most concern the list of
// objects that shows.
#pragma once

#include "ide/tree/workspace_tree.h"
#include "ide/workspace_view/object_pane.h"
#include "parts/strips/tool_strip.h"

#include <optional>

namespace zalvor {

// clang-format off
namespace object_command {
enum : int {
    edit = 11, erase = 12, move = 13, copy = 14, rename = 18,
    auto_arrange = 19, find = 20, properties = 21,
    select_all = 31, invert = 32, select_functions = 38, select_variables = 39, select_none = 40,
    large_icons = 501, small_icons, list, details,
    by_name = 505, by_type, by_size, by_date, by_description, by_location, by_user, by_message,
    global_scope = 520, local_scope,
    first_column = 800, last_column = 810,

    // Of the explorer alone.
    refresh = 10, close = 15, parent = 22, new_space, current_space = 25, go_to, tool_bar, status_bars, expand_all,
    auto_refresh, set_session_space = 33, print = 36, print_setup, tool_labels = 71,
};
} // namespace object_command
// clang-format on

bool expl_run_object_command(window_id pane, int command); // false: it is not about the list

node_menu expl_menu_of(std::u16string_view object, name_scope scope); // in a tree

std::optional<int> expl_key_command(const msg::key_down& press); // for a list or a tree

// Items of menus, with what they need to be enabled and checked.
menu_item expl_menu_item(int command, std::u32string text, std::u32string_view keys = {});
menu expl_view_menu(); // large icons to details
menu expl_sort_menu(bool with_place);
menu expl_scope_menu();
menu expl_columns_menu();
void expl_prepare_menu(window_id pane, menu_items& opening); // no pane: another thing shows

enum class tool_set { both, explorer }; // the tools that the finder has, too, or all of the explorer's
std::vector<strip_tool> expl_tools(tool_set of, bool with_captions);
void expl_press_tools(window_id strip, window_id pane); // those of the list's layout and order, as these are now

} // namespace zalvor
