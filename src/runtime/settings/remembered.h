// What the graphical session remembers in the settings store: where its windows were, how its lists were arranged,
// which questions the user has answered for good.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace zalvor {

using window_edges = std::array<std::int32_t, 4>; // left, top, right, bottom
void cfg_save_window_rect(const window_edges& edges, const std::string& window);
bool cfg_load_window_rect(const std::string& window, window_edges& edges); // false: some are missing, and stay as given

struct column_layout {
    std::vector<std::int32_t> order, widths; // the columns as they are shown; the width of each column
};
void cfg_save_listview_columns(const column_layout& layout, const std::string& list);
column_layout cfg_restore_listview_columns(const std::string& list); // empty when none was saved

struct sort_state { // of the list of keyboard shortcuts
    std::string column;
    bool descending;
};
void cfg_save_sort_state(const sort_state& state);
std::optional<sort_state> cfg_load_sort_state();

std::optional<std::int32_t> cfg_get_confirmation(const std::string& question);
void cfg_set_confirmation(const std::string& question, std::int32_t answer);
void cfg_delete_confirmation(const std::string& question);

std::string cfg_read_files_value(const std::string& name); // "last_ws0" is the latest workspace
std::int32_t cfg_file_stack_size();                        // how many workspaces are remembered so

} // namespace zalvor
