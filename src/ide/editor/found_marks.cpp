/*
 * Sets attributes on the cells of a coloured row wherever the sought pattern or the name at the
 * cursor occurs. Both kinds of match go through one loop, which looks only near the visible
 * columns of the line. The name and its matcher are shared by all windows, and
 * ed_follow_name_at_cursor must run for them to change. It tells the windows only when the name
 * differs from the last one.
 */
#include "ide/editor/found_marks.h"

#include "ide/session/current_text.h"
#include "runtime/clocks.h"
#include "runtime/settings/session_options.h"
#include "session/log/session_log.h"

#include <algorithm>
#include <utility>

namespace zalvor {

namespace {

struct {
    std::u32string text;
    line_matcher find;
} name_at_cursor;

// What is being typed has no mark.
bool holds_cursor(const edited_text& text, int line, text_match found) {
    const text_place at = text.cursor;
    // For a match at column 4 of length 3 the cursor counts as inside at 5, 6 and 7, but not at 4,
    // where nothing of it has been typed.
    return line == at.line && at.column > found.column && at.column <= found.column + found.length;
}

template <class Find>
void mark_all(const document& shown, int line, text_range columns, coloured_line& row, Find find, std::uint32_t how) {
    constexpr int longest = 4096; // beyond that from the view nobody looks: a line may have millions of characters
    const std::u32string& whole = shown.text.lines.text(line);
    const int end = int(std::min(whole.size(), std::size_t(columns.to) + longest));
    for (int from = std::max(0, columns.from - longest); from < columns.to;) {
        const std::optional<text_match> found = find(whole, from, end, false);
        // An empty match would leave `from` where it is, and the loop would never end.
        if (!found || found->length == 0) return;
        if (!holds_cursor(shown.text, line, *found)) ed_mark(row, columns, *found, how);
        from = found->column + found->length;
    }
}

} // namespace

bool ed_marks_found(const document& shown) {
    return cfg_options.highlight_matches && shown.colours != code_class::plain;
}

void ed_mark_found(const document& shown, int line, text_range columns, coloured_line& row) {
    if (!ed_marks_found(shown)) return;
    if (search_pattern& sought = ed_search.pattern; sought.find && !sought.is_slow) {
        constexpr double longest_ms = 100; // a page has many lines, and is drawn again and again
        const double start = rt_thread_cpu_ms();
        mark_all(shown, line, columns, row, ed_find_in_line, text_attribute::searched);
        // One line that takes too long switches the marks of this pattern off for the lines after
        // it; its own marks stay.
        sought.is_slow = rt_thread_cpu_ms() - start > longest_ms;
    }
    if (name_at_cursor.find) mark_all(shown, line, columns, row, name_at_cursor.find, text_attribute::matching_bracket);
}

void ed_mark(coloured_line& row, text_range columns, text_match found, std::uint32_t how) {
    row.attributes.resize(row.text.size());
    // Cells count from columns.from: with a view from column 10, a match at 8 of length 5 marks
    // cells 0 to 2.
    const int last = std::min(found.column + found.length - columns.from, int(row.text.size()));
    for (int i = std::max(0, found.column - columns.from); i < last; ++i) row.attributes[std::size_t(i)] |= how;
}

void ed_follow_name_at_cursor() {
    if (!sess_log()) return; // the session is only being made
    const std::u32string now = swin_name_at_cursor();
    if (std::exchange(name_at_cursor.text, now) == now) return;
    // An empty name keeps no matcher, and so nothing is marked for it.
    name_at_cursor.find = {};
    if (!now.empty()) name_at_cursor.find = ed_match_text(now, search_option::match_case | search_option::whole_words);
    for (const auto& one : ed_windows())
        if (ed_marks_found(*one)) ed_tell_faces(*one, [](document_face& face) { face.scrolled(); });
}

} // namespace zalvor
