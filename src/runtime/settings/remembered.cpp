/*
 * Turns window places, list columns, the sort order and lasting answers into values of the
 * settings store, and back. Saving and loading build the same key from the prefixes below and must
 * agree on the format.
 */
#include "runtime/settings/remembered.h"

#include "runtime/settings/cfgstore.h"
#include "runtime/settings/settings.h"

#include <cstdio>
#include <cstring>

namespace zalvor {

namespace {

const std::string rectangles = "WindowRects", confirmations = "Confirmations\\", sort_by = "KeyboardShortcuts\\SortBy",
                  column_order = "\\ColumnsOrder", column_widths = "\\ColumnsWidths", recent_files = "files\\";

// The length is given, because the numbers are stored as raw bytes with zeros among them: a width
// of 80 has three.
void write_numbers(const std::string& name, const std::vector<std::int32_t>& numbers) {
    cfg_set_string(name, {reinterpret_cast<const char*>(numbers.data()), numbers.size() * sizeof(std::int32_t)});
}

std::vector<std::int32_t> read_numbers(const std::string& name) {
    const std::string bytes = cfg_read_store(settings_store::user, name);
    // Bytes that don't fill a number are dropped: 10 bytes give two numbers.
    std::vector<std::int32_t> numbers(bytes.size() / sizeof(std::int32_t));
    if (!numbers.empty()) std::memcpy(numbers.data(), bytes.data(), numbers.size() * sizeof(std::int32_t));
    return numbers;
}

} // namespace

void cfg_save_window_rect(const window_edges& edges, const std::string& window) {
    std::string text;
    for (const std::int32_t edge : edges) text += (text.empty() ? "" : ",") + std::to_string(edge);
    cfg_set_string(rectangles + '\\' + window, text);
}

bool cfg_load_window_rect(const std::string& window, window_edges& edges) {
    // With at most 9 characters read for each edge, no number can overflow.
    constexpr std::size_t longest = 30;
    const std::string text = cfg_get_text(rectangles + '\\' + window);
    auto& [left, top, right, bottom] = edges;
    // Edges are filled from the left as they are read: "10,20" sets left and top, then gives
    // false.
    return text.size() <= longest &&
           std::sscanf(text.c_str(), "%9d ,%9d ,%9d ,%9d", &left, &top, &right, &bottom) == std::ssize(edges);
}

void cfg_save_listview_columns(const column_layout& layout, const std::string& list) {
    write_numbers(list + column_order, layout.order);
    write_numbers(list + column_widths, layout.widths);
}

column_layout cfg_restore_listview_columns(const std::string& list) {
    column_layout layout{read_numbers(list + column_order), read_numbers(list + column_widths)};
    // There may be fewer widths than columns, but not more.
    if (layout.widths.size() > layout.order.size()) layout.widths.resize(layout.order.size());
    return layout;
}

void cfg_save_sort_state(const sort_state& state) {
    // Gives texts such as "Key|down".
    cfg_set_string(sort_by, state.column + (state.descending ? "|down" : "|up"));
}

std::optional<sort_state> cfg_load_sort_state() {
    const std::string text = cfg_read_store(settings_store::user, sort_by);
    const std::size_t bar = text.find('|');
    // Without a bar there is no direction, so nothing counts as saved.
    if (bar == text.npos) return {};
    return sort_state{text.substr(0, bar), cfg_fold_name(text.substr(bar + 1)) == "down"};
}

std::optional<std::int32_t> cfg_get_confirmation(const std::string& question) {
    // Marks a question without an answer, so -1 can't be remembered as one.
    constexpr std::int32_t ask_again = -1;
    const std::int32_t answer = cfg_get_int(confirmations + question, ask_again);
    return answer == ask_again ? std::nullopt : std::optional(answer);
}

void cfg_set_confirmation(const std::string& question, std::int32_t answer) {
    cfg_set_int(confirmations + question, answer);
}

void cfg_delete_confirmation(const std::string& question) { cfg_delete_value(confirmations + question); }

std::string cfg_read_files_value(const std::string& name) {
    return cfg_read_store(settings_store::user, recent_files + name);
}

std::int32_t cfg_file_stack_size() {
    // The same 10 as in the option's row; the two must change together.
    constexpr std::int32_t usual = 10;
    return cfg_get_int(recent_files + "file_stack_size", usual, cfg::user_store | cfg::despite_script);
}

} // namespace zalvor
