/*
 * Builds the dockable windows of the debugger's tools and the lists in them. A registered plan is
 * turned into a window when its create function is called: a plain window whose data names the one
 * control that fills it. Lists keep their rows as data beside the control, so that selections can
 * be given as keys, which stay the same when rows move.
 */
#include "ide/debugger/tool_pane.h"

#include "ide/dialogs/apl_field.h"
#include "ide/session/session_window.h"
#include "parts/scaling.h"
#include "parts/views/kept_columns.h"
#include "parts/views/view_input.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"

#include <algorithm>

namespace zalvor {

namespace {

struct content_state {
    window_id content = window_id::none;
};

struct report_state {
    std::vector<report_row> rows;
};

reply tool_procedure(message& m) {
    const window_id content = os_data<content_state>(m.to).content;
    return m.handle([&](msg::sized& it) { os_place_window(content, rect::of(it.to)); },
                    [&](msg::focus_gained&) { os_set_focus(content); });
}

window_id create_tool(const tool_plan& plan, window_id site) {
    const extent size = {win_dpi_scale_always(plan.size.width), win_dpi_scale_always(plan.size.height)};
    const window_id window = os_create_window(
        {.kind = window_kind::plain, .parent = site, .place = rect::of(size), .text = std::u32string(plan.title)}, {});
    if (window == window_id::none) return window;
    os_follow_shade(window);
    os_data<content_state>(window).content = plan.create_content(window);
    swin_escape_leads_back(os_data<content_state>(window).content);
    os_push_procedure(window, tool_procedure);
    if (plan.first) os_push_procedure(window, plan.first);
    // The content was made before tool_procedure was there to size it; this message lets that
    // procedure spread it over the client area.
    os_send(window, msg::sized{os_client_rect(window).size()});
    return window;
}

} // namespace

void tool_register(const tool_plan& plan) {
    // The create function copies the plan, since it is called after this returns. The title is a
    // view, though, so its text must last as long as the registration, as a literal does.
    ctl_dock_register({.id = plan.id,
                       .flags = dock_flag::usual | dock_flag::docked * plan.docked_at_first,
                       .edge = plan.edge,
                       .create = [plan](window_id site) { return create_tool(plan, site); },
                       .title = std::u32string(plan.title),
                       .bar = plan.bar});
}

window_id tool_window(dock_id id) {
    // A record can outlast its window, so both are checked.
    const dock_record record = ctl_dock_find(id);
    return record && os_is_window(record->window) ? record->window : window_id::none;
}

window_id tool_content(dock_id id) {
    const window_id window = tool_window(id);
    return window == window_id::none ? window : os_data<content_state>(window).content;
}

void tool_show(dock_id id) {
    if (tool_window(id) == window_id::none) ctl_dock_restore(ctl_dock_session_frame, id);
    // Looked up again, because restoring may just have made the window, or failed to.
    if (const window_id window = tool_window(id); window != window_id::none) ctl_dock_bring_forward(window);
}

window_id report_create(window_id parent, std::span<const report_column> columns, const std::string& name,
                        chosen_rows choice) {
    const window_id list =
        os_create_window({.kind = window_kind::list_view, .parent = parent, .visible = true}, [name](message& m) {
            // Columns are saved while the control still exists, under the name that
            // view_restore_columns reads below.
            if (m.is<msg::destroying>()) view_keep_columns(m.to, name);
            return view_procedure(m);
        });
    auto* const control = os_control<list_view_control>(list);
    if (!control) return list;
    os_set_font(list, ide_dialog_apl_font());
    list_view_options options;
    options.layout = list_layout::report;
    options.full_row = options.columns_move = true;
    options.several = choice == chosen_rows::several;
    control->set_options(options);
    std::vector<view_column> shown;
    for (const report_column& column : columns)
        shown.push_back({.title = std::u32string(column.title), .across = column.across});
    control->set_columns(std::move(shown));
    std::vector<int> widths;
    for (const report_column& column : columns) widths.push_back(column.width);
    view_restore_columns(list, name, widths);
    return list;
}

void report_set_rows(window_id list, std::vector<report_row> rows) {
    auto* const control = os_control<list_view_control>(list);
    report_state& state = os_data<report_state>(list);
    if (!control || state.rows == rows) return;
    // Read before state.rows is replaced, since the control's items are indexes into the old rows.
    const std::vector<std::int64_t> chosen = report_selection(list);
    const auto same_item = [](const report_row& a, const report_row& b) {
        return a.key == b.key && a.cells[0] == b.cells[0];
    };
    // When keys and first cells agree in order, only the details are set, and items and selection
    // stay untouched. A thread that merely changes its state takes this way; a new thread takes
    // the other.
    const bool only_details_differ = std::ranges::equal(state.rows, rows, same_item);
    state.rows = std::move(rows);

    std::vector<std::u32string> labels;
    // The first cell is the item's label, so five columns leave four details. They lie row after
    // row in one vector, so each row must have as many cells as the list has columns.
    view_cells<std::u32string> details{.columns = control->column_count() - 1};
    std::vector<int> selected;
    for (const report_row& row : state.rows) {
        // labels.size() is the index that this row is about to get, so a chosen key is selected at
        // its new place.
        if (std::ranges::find(chosen, row.key) != chosen.end()) selected.push_back(int(labels.size()));
        labels.push_back(row.cells[0]);
        details.all.insert(details.all.end(), row.cells.begin() + 1, row.cells.end());
    }
    if (!only_details_differ) control->set_items(std::move(labels));
    control->set_details(std::move(details));
    if (!only_details_differ) control->select(selected);
}

const std::vector<report_row>& report_rows(window_id list) { return os_data<report_state>(list).rows; }

std::vector<std::int64_t> report_selection(window_id list) {
    std::vector<std::int64_t> keys;
    const auto* const control = os_control<list_view_control>(list);
    const std::vector<report_row>& rows = report_rows(list);
    if (control)
        for (const int item : control->selected())
            if (item < int(rows.size())) keys.push_back(rows[std::size_t(item)].key);
    return keys;
}

void report_select(window_id list, std::int64_t key) {
    const std::vector<report_row>& rows = report_rows(list);
    const auto row = std::ranges::find(rows, key, &report_row::key);
    // A key without a row leaves the selection as it is.
    if (auto* const control = os_control<list_view_control>(list); control && row != rows.end())
        control->select({int(row - rows.begin())});
}

} // namespace zalvor
