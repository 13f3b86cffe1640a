/*
 * Maps the command numbers of menus, tools and keys to actions on a pane's object list, and works
 * out which of them are enabled or checked. A command passes the test for running code first, then
 * is tried as a column, a layout and an order, and what is left goes to run_simple. The tables
 * that run layouts and orders also decide their check marks, so the two agree. Menus are built
 * without state; expl_prepare_menu fills it in on opening, as expl_press_tools does for a strip.
 */
#include "ide/objects/object_commands.h"

#include "ide/objects/object_operations.h"
#include "ide/printing/text_printing.h"
#include "ide/properties/property_sheet.h"
#include "parts/resources/img_resources.h"
#include "parts/views/label_editing.h"
#include "session/keys/desktop_keys.h"

#include <algorithm>

namespace zalvor {

namespace {

using namespace object_command;

constexpr std::pair<int, list_layout> layouts[] = {{large_icons, list_layout::icons},
                                                   {small_icons, list_layout::small_icons},
                                                   {object_command::list, list_layout::list},
                                                   {details, list_layout::report}};
constexpr std::pair<int, object_column> orders[] = {
    {by_name, object_column::name},         {by_type, object_column::type},
    {by_size, object_column::size},         {by_date, object_column::modified_on},
    {by_user, object_column::modified_by},  {by_description, object_column::description},
    {by_location, object_column::location}, {by_message, object_column::message}};

// Finds a row by its first member and answers null if there is none, so a caller can test and use
// it in one `if`. The pointer leads into the table itself and stays valid.
template <class Row, std::size_t n> const Row* row_of(const Row (&rows)[n], int command) {
    const auto found = std::ranges::find(rows, command, [](const Row& row) { return row.first; });
    return found == std::end(rows) ? nullptr : found;
}

// What can't be done while code runs, and what the user is told then.
constexpr std::pair<int, std::u32string_view> verbs[] = {
    {edit, U"edit"},
    {erase, U"delete"},
    {move, U"move"},
    {copy, U"copy"},
    {rename, U"rename item"},
    {properties, U"show properties"},
    {new_space, U"create new space"},
    {set_session_space, U"set session space"},
};

constexpr class_mask functions_and_operators = functions | operators;

// Differs from the verbs on purpose of use: new_space and set_session_space have a verb but work
// without a selection, while print needs one and has no verb.
bool needs_selection(int command) {
    return command == edit || command == erase || command == move || command == copy || command == rename ||
           command == properties || command == object_command::print;
}

// Changes a copy of the pane's list and shows that, so its other settings, such as the order,
// carry over.
void change_scope(window_id pane, name_scope to) {
    object_list list = objlist_of(pane);
    list.scope = to;
    objlist_show(pane, std::move(list));
    expl_refresh_all();
}

// True means the command was refused and must not run. A command without a row in the verbs, such
// as print or select_all, passes even while code runs.
bool refuses_when_busy(window_id owner, int command) {
    const auto* const verb = row_of(verbs, command);
    return verb && expl_refuse_when_busy(verb->second, owner);
}

// Deleting and printing take the names together, the other two go name by name. Whatever is not
// edit, erase or print ends up as properties, so callers may pass just these four.
void run_for_objects(window_id owner, const std::vector<std::u16string>& names, name_scope scope, int command) {
    if (command == erase) return expl_delete_objects(owner, names, scope);
    if (command == object_command::print) return sprn_print_objects(names);
    for (const std::u16string& name : names)
        if (command == edit)
            expl_edit_object(name, scope);
        else
            props_show(owner, name, scope);
}

// With several objects selected, the first one's label is edited; with none, nothing happens.
void rename_first(window_id pane) {
    const std::vector<int> selected = objlist_selected(pane);
    if (!selected.empty()) view_edit_label(pane, selected.front());
}

void run_simple(window_id pane, int command) {
    switch (command) {
    case edit:
    case erase:
    case object_command::print:
    case properties: return run_for_objects(pane, objlist_selected_names(pane), objlist_of(pane).scope, command);
    case move:
    // One call serves both: the flag is true for move and false for copy.
    case copy: return expl_copy_to_namespace(pane, command == move);
    case rename: return rename_first(pane);
    case auto_arrange: return objlist_arrange(pane, !objlist_is_arranged(pane));
    case select_all: return objlist_select_by_class(pane, all_objects);
    case invert: return objlist_invert_selection(pane);
    case select_functions: return objlist_select_by_class(pane, functions_and_operators);
    case select_variables: return objlist_select_by_class(pane, variables);
    // A mask of 0 has no class in it, so nothing stays selected.
    case select_none: return objlist_select_by_class(pane, 0);
    default: return change_scope(pane, command == global_scope ? name_scope::global : name_scope::local);
    }
}

// All that run_simple knows. It would take any other command for a change of the scope.
constexpr int simple_commands[] = {edit,
                                   erase,
                                   move,
                                   copy,
                                   rename,
                                   properties,
                                   object_command::print,
                                   auto_arrange,
                                   select_all,
                                   invert,
                                   select_functions,
                                   select_variables,
                                   select_none,
                                   global_scope,
                                   local_scope};

bool is_column(int command) { return command >= first_column && command <= last_column; }

// An order counts by its column alone. Commands without a lasting state, such as erase or invert,
// come out false. Columns do too: their menu is filled elsewhere, by objlist_fill_column_menu.
bool is_checked(window_id pane, int command) {
    if (const auto* const layout = row_of(layouts, command)) return objlist_view(pane) == layout->second;
    if (const auto* const order = row_of(orders, command)) return objlist_of(pane).order.by == order->second;
    if (command == auto_arrange) return objlist_is_arranged(pane);
    return (command == global_scope && objlist_of(pane).scope == name_scope::global) ||
           (command == local_scope && objlist_of(pane).scope == name_scope::local);
}

// Columns are not covered, so is_column has to be tried before this. Commands such as refresh or
// find give false and are left to the caller.
bool is_about_list(int command) {
    return row_of(layouts, command) || row_of(orders, command) || std::ranges::count(simple_commands, command);
}

struct tool_row {
    int picture, command; // 0: a separator
    std::u32string_view caption, tip;
    tool_kind kind = tool_kind::push;
    tool_set set = tool_set::both;
};
// The order here is the order on the strip. The separator after New is the explorer's, like New
// itself; without that, the finder would show two separators in a row between Props and Large.
constexpr tool_row tool_rows[] = {
    {9, parent, U"Parent", U"List parent", tool_kind::push, tool_set::explorer},
    {11, copy, U"Copy", U"Copy to new namespace", tool_kind::push, tool_set::explorer},
    {10, erase, U"Delete", U"Delete"},
    {8, find, U"Find", U"Find object in workspace", tool_kind::push, tool_set::explorer},
    {12, properties, U"Props", U"Properties"},
    {0, 0, {}, {}, tool_kind::separator},
    {13, new_space, U"New", U"Create New Namespace", tool_kind::push, tool_set::explorer},
    {0, 0, {}, {}, tool_kind::separator, tool_set::explorer},
    {0, large_icons, U"Large", U"Large Icons", tool_kind::radio},
    {1, small_icons, U"Small", U"Small Icons", tool_kind::radio},
    {2, object_command::list, U"List", U"List", tool_kind::radio},
    {3, details, U"Details", U"Details", tool_kind::radio},
    {0, 0, {}, {}, tool_kind::separator},
    {4, by_name, U"Name", U"Sort by name", tool_kind::radio},
    {5, by_size, U"Size", U"Sort by size", tool_kind::radio},
    {6, by_date, U"Date", U"Sort by timestamp", tool_kind::radio},
    {7, by_type, U"Type", U"Sort by class", tool_kind::radio},
};

// Appends, so a menu can be filled in several calls, as expl_sort_menu does.
void add_items(menu& to, std::initializer_list<std::pair<int, std::u32string_view>> rows) {
    for (const auto& [command, text] : rows) to->items.push_back(expl_menu_item(command, std::u32string(text)));
}

} // namespace

bool expl_run_object_command(window_id pane, int command) {
    // A refusal counts as handled, so the caller doesn't go on to run the command itself. This
    // matters for new_space and set_session_space: they are refused here while code runs, but
    // otherwise reach the `false` below and are the caller's to carry out.
    if (refuses_when_busy(pane, command)) return true;
    if (is_column(command)) {
        // Columns are counted from 0: command 803 toggles column 3, and 810 is the last, column
        // 10.
        objlist_toggle_column(pane, command - first_column);
        return true;
    }
    if (const auto* const layout = row_of(layouts, command)) {
        objlist_set_view(pane, layout->second);
        return true;
    }
    if (const auto* const order = row_of(orders, command)) {
        objlist_sort(pane, {order->second});
        return true;
    }
    // Must come before run_simple, whose default case would turn an unknown number into a change
    // to local scope.
    if (!is_about_list(command)) return false;
    run_simple(pane, command);
    return true;
}

node_menu expl_menu_of(std::u16string_view object, name_scope scope) {
    // The name is copied into the lambda, because the menu's command runs later, when the text
    // behind the view may be gone. The busy test is repeated here since this path bypasses
    // expl_run_object_command.
    const auto run = [name = std::u16string(object), scope](window_id owner, int command) {
        if (!refuses_when_busy(owner, command)) run_for_objects(owner, {name}, scope, command);
    };
    return {.items = {expl_menu_item(edit, U"&Edit"),
                      expl_menu_item(erase, U"&Delete"),
                      {.separator = true},
                      expl_menu_item(object_command::print, U"Prin&t..."),
                      expl_menu_item(properties, U"&Properties")},
            .run = run};
}

std::optional<int> expl_key_command(const msg::key_down& press) {
    const shift_state control{.control = true}, alt{.alt = true}, none{};
    const struct {
        key code;
        shift_state shift;
        int command;
    } keys[] = {
        {key_of('A'), control, select_all},
        {key_of('C'), control, copy},
        {key_of('G'), control, go_to},
        {key::backspace, none, parent},
        {key::del, none, erase},
        {key::f2, none, rename},
        {key::f3, none, find},
        {key::f5, none, refresh},
        {key::enter, alt, properties},
    };
    // Key and shift state must both match, so Enter without Alt is not properties. These fixed
    // keys come before the session's own: one that means exit there closes this window, unless the
    // table has claimed it.
    for (const auto& row : keys)
        if (row.code == press.code && row.shift == press.shift) return row.command;
    if (sess_key_in_window({press.code, press.shift}) == keycmd::exit) return close;
    return {};
}

menu_item expl_menu_item(int command, std::u32string text, std::u32string_view keys) {
    // Windows menus set what follows a tab apart, at the right: "Copy" with keys "Ctrl+C" becomes
    // "Copy", a tab, "Ctrl+C".
    if (!keys.empty()) text.append(U"\t").append(keys);
    return {.id = command, .text = std::move(text)};
}

menu expl_view_menu() {
    menu made = std::make_shared<menu_items>();
    add_items(made, {{large_icons, U"Lar&ge Icons"},
                     {small_icons, U"S&mall Icons"},
                     {object_command::list, U"&List"},
                     {details, U"&Details"}});
    // Radio marks suit choices that exclude one another. Which item has the mark is found out when
    // the menu opens.
    for (menu_item& item : made->items) item.radio = true;
    return made;
}

menu expl_sort_menu(bool with_place) {
    menu made = std::make_shared<menu_items>();
    add_items(made, {{by_name, U"By &Name"},
                     {by_type, U"By &Type"},
                     {by_size, U"By &Size"},
                     {by_date, U"By &Date"},
                     {by_description, U"By D&escription"},
                     {by_user, U"By &User"}});
    if (with_place) add_items(made, {{by_location, U"By &Location"}, {by_message, U"By &Message"}});
    // Runs after the optional two were added, so that they get the radio mark as well.
    for (menu_item& item : made->items) item.radio = true;
    return made;
}

menu expl_scope_menu() {
    menu made = std::make_shared<menu_items>();
    add_items(made, {{global_scope, U"&Global Values"}, {local_scope, U"&Local Values"}});
    for (menu_item& item : made->items) item.radio = true;
    return made;
}

menu expl_columns_menu() {
    menu made = std::make_shared<menu_items>();
    // The menu starts empty. Its id is what expl_prepare_menu recognises in order to have the
    // columns filled in.
    made->id = first_column;
    return made;
}

void expl_prepare_menu(window_id pane, menu_items& opening) {
    if (opening.id == first_column) return objlist_fill_column_menu(pane, opening, first_column);
    // The pane is tested before its selection is asked for, since there may be none.
    const bool is_busy = expl_is_busy(), has_selection = pane != window_id::none && !objlist_selected(pane).empty();
    for (menu_item& item : opening.items) {
        // The steps build on each other. Verbs go off while code runs; those that need a selection
        // are then set again from both conditions. Items not about the list stop there, so
        // new_space keeps the first result and current_space is left as it was. For the rest a
        // pane is required too: rename with one object selected while code runs stays off, but
        // select_all is on whenever there is a pane.
        if (row_of(verbs, item.id)) item.enabled = !is_busy;
        if (needs_selection(item.id)) item.enabled = has_selection && !is_busy;
        if (!is_about_list(item.id)) continue;
        item.enabled = pane != window_id::none && (!needs_selection(item.id) || item.enabled);
        item.checked = pane != window_id::none && is_checked(pane, item.id);
    }
}

std::vector<strip_tool> expl_tools(tool_set of, bool with_captions) {
    constexpr int size = 16;
    const std::vector<image> pictures = img_load_resource_imagelist(u"EXPLORER", size);
    std::vector<strip_tool> tools;
    for (const tool_row& row : tool_rows) {
        if (row.set == tool_set::explorer && of != tool_set::explorer) continue;
        // A separator is told by command 0, not by picture 0, which is the picture of Large. The
        // image list has to hold pictures 0 to 13, the highest index in the table.
        tools.push_back({.id = row.command,
                         .kind = row.kind,
                         .caption = with_captions ? std::u32string(row.caption) : U"",
                         .tip = std::u32string(row.tip),
                         .picture = row.command == 0 ? image{} : pictures[row.picture]});
    }
    return tools;
}

void expl_press_tools(window_id strip, window_id pane) {
    // Sets the radio tools both ways, so the one pressed before is released. After sorting by
    // user, which has no tool, the four for the order are all up. Radio rows belong to both sets,
    // so this fits the finder's strip as well as the explorer's.
    for (const tool_row& row : tool_rows)
        if (row.kind == tool_kind::radio) strip_press_tool(strip, row.command, is_checked(pane, row.command));
}

} // namespace zalvor
