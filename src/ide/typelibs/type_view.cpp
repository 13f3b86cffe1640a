/*
 * Shows a table of facts about one tree node in a list view and keeps it up to date. The path,
 * kind, layout name and last table live in the window's data, from which the list procedure serves
 * refreshes, the context menu and help. When the workspace changes, the table is computed again
 * from path and kind. Column layouts are saved before a refill or the window's end, and restored
 * after the columns have been set.
 */
#include "ide/typelibs/type_view.h"

#include "com/client/help_files.h"
#include "ide/objects/object_operations.h"
#include "ide/typelibs/type_lists.h"
#include "ide/typelibs/type_places.h"
#include "parts/scaling.h"
#include "parts/views/kept_columns.h"
#include "parts/views/view_input.h"
#include "platform/windows/controls/view_controls.h"
#include "platform/windows/menu.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

// Menu ids from first_column upwards stand for columns, so other commands need ids below it.
constexpr int list_id = 405, show_help = 61, first_column = 800;

struct shown_place {
    std::u16string path;
    int kind = 0;
    std::string kept_as; // the layout of its columns
    fact_table table;
};

list_view_control& list_of(window_id list) { return *os_control<list_view_control>(list); }

// The first cell of a row becomes the item's label and the others its details, so a row must have
// at least one cell.
void fill(window_id list, const fact_table& table) {
    list_view_control& control = list_of(list);
    list_view_options options;
    options.layout = list_layout::report;
    options.several = options.titles_are_buttons = false;
    options.full_row = options.columns_move = true;
    control.set_options(options);
    std::vector<view_column> columns;
    for (const std::u32string& title : table.titles) columns.push_back({title});
    control.set_columns(std::move(columns));
    std::vector<std::u32string> labels;
    view_cells<std::u32string> details{.columns = std::max(int(table.titles.size()) - 1, 0)};
    for (const std::vector<std::u32string>& row : table.rows) {
        labels.push_back(row.front());
        // The details are one flat sequence, so a short row is padded to keep later rows in step.
        // With three titles, a row of two cells gives a label, one text and one empty cell.
        for (int column = 1; column <= details.columns; ++column)
            details.all.push_back(column < int(row.size()) ? row[std::size_t(column)] : std::u32string());
    }
    control.set_items(std::move(labels));
    control.set_details(std::move(details));
}

void refresh(window_id list) {
    shown_place& place = os_data<shown_place>(list);
    fact_table now = tlib_table_of(place.path, place.kind);
    // An unchanged table leaves the control alone, which spares it a rebuild on each change in the
    // workspace that doesn't concern this node.
    if (now == place.table) return;
    // Must come before the fill, which replaces the columns and with them the widths to be kept.
    view_keep_columns(list, place.kept_as);
    fill(list, place.table = std::move(now));
    view_restore_columns(list, place.kept_as, place.table.widths);
}

// A registered library is looked up by its text, as it needn't be among the loaded ones that paths
// are resolved against. Members of workspace objects have no library and so give an empty name.
std::u16string help_file_of(const shown_place& place) {
    const tlib_library_ref library = place.kind == type_node::registered_library ? tlib_registered_by_text(place.path)
                                                                                 : tlib_place_of(place.path).library;
    return library ? library->help_file : std::u16string();
}

// A hidden column is one of width 0. Showing it again gives it the usual width scaled for the
// screen, not the width it had before.
void toggle_column(window_id list, int column) {
    constexpr int usual_width = 120;
    const bool shows = list_of(list).column_width(column) != 0;
    list_of(list).set_column_width(column, shows ? 0 : win_dpi_scale_always(usual_width));
}

menu menu_for(window_id list) {
    const menu columns = std::make_shared<menu_items>(), all = std::make_shared<menu_items>();
    const fact_table& table = os_data<shown_place>(list).table;
    // Columns without a title are left out, but ids still follow the column's position: the titles
    // "Name", "" and "Type" give 800 and 802, which run() turns back into columns 0 and 2.
    for (int column = 0; column < int(table.titles.size()); ++column)
        if (!table.titles[std::size_t(column)].empty())
            columns->items.push_back({.id = first_column + column,
                                      .text = table.titles[std::size_t(column)],
                                      .checked = list_of(list).column_width(column) != 0});
    all->items = {{.text = U"&Columns", .submenu = columns, .enabled = !columns->items.empty()},
                  {.id = show_help, .text = U"&Help", .enabled = !help_file_of(os_data<shown_place>(list)).empty()}};
    return all;
}

void run(window_id list, int command) {
    if (command == show_help)
        ocx_open_help_file(help_file_of(os_data<shown_place>(list)));
    else if (command >= first_column)
        toggle_column(list, command - first_column);
}

reply list_procedure(message& m) {
    // Doesn't return: the message still goes on to view_serve after the widths have been kept.
    if (m.is<msg::destroying>()) view_keep_columns(m.to, os_data<shown_place>(m.to).kept_as);
    if (const auto* const it = m.as<msg::context_menu>()) return os_pop_up_menu(m.to, menu_for(m.to), it->on_screen);
    if (m.is<expl_msg::workspace_changed>()) refresh(m.to);
    const auto* const chosen = m.as<msg::menu_chosen>();
    if (!chosen) return view_serve(m, {});
    run(m.to, chosen->id);
    return true;
}

} // namespace

window_id tlib_show_place(window_id pane, std::u16string_view path, int kind) {
    fact_table table = tlib_table_of(path, kind);
    // A node with no titles has nothing to show, so this is settled before any window is made.
    if (table.titles.empty()) return window_id::none;
    const window_id list =
        os_create_window({.kind = window_kind::list_view, .parent = pane, .id = list_id}, list_procedure);
    if (list == window_id::none) return list;
    shown_place& place = os_data<shown_place>(list);
    // The data must be complete before changes are watched, since refresh reads the path and kind
    // from it. The kind is part of the layout's name, so nodes of one kind share their columns:
    // 317 gives "Explorer\TLIBView317".
    place = {std::u16string(path), kind, "Explorer\\TLIBView" + std::to_string(kind), std::move(table)};
    fill(list, place.table);
    view_restore_columns(list, place.kept_as, place.table.widths);
    expl_watch_changes(list);
    return list;
}

} // namespace zalvor
