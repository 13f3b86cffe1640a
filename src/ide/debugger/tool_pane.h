// The common part of the debugger's tools: a dockable window that one control fills, and its lists with titled columns.
#pragma once

#include "parts/docking/dock_windows.h"
#include "platform/windows/controls/view_controls.h"
#include "platform/windows/menu.h"
#include "platform/windows/window.h"

#include <span>
#include <string>

namespace zalvor {

struct tool_plan {
    dock_id id;
    std::u32string_view title;
    split_edge edge = split_edge::bottom;
    bool docked_at_first = false; // false: it floats, since a wide list leaves little room for what it is docked to
    extent size = {640, 240};     // at 96 dpi, when it first floats
    menu bar = {};                // shown while it has the focus
    procedure first = {};         // of the window
    window_id (*create_content)(window_id parent);
};
void tool_register(const tool_plan& plan); // once, when the session starts

window_id tool_window(dock_id id);  // none: it is closed
window_id tool_content(dock_id id); // the control in it
void tool_show(dock_id id);         // it opens if need be, and gets the focus

struct report_column {
    std::u32string_view title;
    int width; // at 96 dpi
    alignment across = alignment::start;
};
// A list of rows with details, whose columns are as the user last left them. `name` is what the settings call it.
enum class chosen_rows : bool { one, several };
window_id report_create(window_id parent, std::span<const report_column> columns, const std::string& name,
                        chosen_rows choice = chosen_rows::several);

struct report_row {
    std::int64_t key; // what it is about; its selection and its place in view go with it
    std::vector<std::u32string> cells;
    bool operator==(const report_row&) const = default;
};
// Nothing is drawn when nothing has changed.
void report_set_rows(window_id list, std::vector<report_row> rows);
const std::vector<report_row>& report_rows(window_id list);
std::vector<std::int64_t> report_selection(window_id list); // keys, from top to bottom
void report_select(window_id list, std::int64_t key);

} // namespace zalvor
