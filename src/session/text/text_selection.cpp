// Selected text and tagged lines, and what replaces them.
#include "session/text/text_edit.h"

#include "platform/windows/desktop/clipboard.h"

#include <algorithm>

namespace zalvor {

namespace {

void tell_selection_changed(edited_text& text) {
    for (text_watcher* watcher : text.watchers) watcher->cursor_moved();
}

// A line that ends before `from` stays whole, since erase would throw for a start beyond the end;
// a `to` beyond the end is harmless.
std::u32string without_columns(const std::u32string& line, int from, int to) {
    std::u32string rest = line;
    if (std::size_t(from) < line.size()) rest.erase(std::size_t(from), std::size_t(to - from));
    return rest;
}

std::u32string padded(std::u32string line, int length) {
    if (line.size() < std::size_t(length)) line.resize(std::size_t(length), U' ');
    return line;
}

std::u32string behind(const std::u32string& line, int column) {
    return std::size_t(column) < line.size() ? line.substr(std::size_t(column)) : std::u32string();
}

std::unique_ptr<text_line> marked_line(std::u32string text, std::uint8_t marks) {
    return std::make_unique<text_line>(text_line{std::move(text), marks});
}

// Puts lines in at the cursor, which goes behind them.
void put_in(edited_text& text, line_list inserted) {
    const text_place at = text.cursor;
    const std::u32string& whole = text.lines.text(at.line);
    // The cursor may stand behind the end of its line: then the tail is empty, and the head is
    // filled up with spaces to the cursor's column.
    const std::u32string tail = behind(whole, at.column);
    const std::u32string head = padded(whole, at.column).substr(0, std::size_t(at.column));
    // Reckoned before head and tail are joined on, while the size is that of the inserted text
    // alone. From {2, 3}, one line "ab" ends at {2, 5}, but "ab" and "cde" end at {3, 3}. There
    // must be at least one line.
    const text_place end{at.line + int(inserted.size()) - 1,
                         int(inserted.back()->text.size()) + (inserted.size() == 1 ? at.column : 0)};
    inserted.front()->text.insert(0, head);
    // The line that is split hands its marks to the first of the new ones; the others keep what
    // they came with.
    inserted.front()->marks = text.lines[at.line].marks;
    inserted.back()->text += tail;
    ed_replace_lines(text, {at.line, 1, std::move(inserted)});
    ed_set_cursor(text, end);
}

// Where a place lies once the selected text is gone.
text_place place_without(const text_selection& selected, text_place place) {
    // With {1, 4} to {3, 2} gone, {3, 5} becomes {1, 7}, {5, 1} becomes {3, 1}, and a place inside
    // becomes {1, 4}. A rectangle takes no lines away: only places in its lines, at or beyond its
    // right edge, move left by its width.
    const text_place from = selected.from(), to = selected.to();
    if (selected.in_columns) {
        const bool is_beside = place.line >= from.line && place.line <= to.line && place.column >= to.column;
        return is_beside ? text_place{place.line, place.column - (to.column - from.column)} : place;
    }
    if (place <= from) return place;
    if (place < to) return from;
    if (place.line > to.line) return {place.line - (to.line - from.line), place.column};
    return {from.line, from.column + place.column - to.column};
}

// Behind the text, or at `most` of a line, its end is meant. The last line may have gone just now.
text_place place_within(const edited_text& text, text_place place) {
    if (place.line > text.last_line()) place = {text.last_line(), text_lines::most};
    if (place.column == text_lines::most) place.column = text.lines.length(place.line);
    return place;
}

} // namespace

void ed_select(edited_text& text, const text_selection& selection) {
    text_selection selected = selection;
    selected.end = place_within(text, selected.end);
    ed_set_cursor(text, selected.end);
    // Fitted after the cursor has moved, so that it is measured by the lines that are there then.
    selected.anchor = place_within(text, selected.anchor);
    // An empty selection is stored as the default one, wherever it lies, so that going from one to
    // another doesn't count as a change.
    if (selected.empty()) selected = {};
    if (text.selection == selected) return;
    text.selection = selected;
    tell_selection_changed(text);
}

void ed_select_nothing(edited_text& text) {
    if (text.selection.empty()) return;
    text.selection = {};
    tell_selection_changed(text);
}

void ed_select_all(edited_text& text) {
    ed_select(text, {{0, 0}, {text.last_line(), text.lines.length(text.last_line())}});
}

void ed_clear_selection_and_block(edited_text& text) {
    ed_select_nothing(text);
    if (!text.block.exists) return;
    text.block = {};
    tell_selection_changed(text);
}

line_range ed_selected_lines(const edited_text& text) {
    const text_selection& selected = text.selection;
    if (selected.empty()) return {text.cursor.line, 1};
    const text_place from = selected.from(), to = selected.to();
    const bool ends_before_line = !selected.in_columns && to.line > from.line && to.column == 0;
    return {from.line, to.line - from.line + !ends_before_line};
}

text_range ed_selected_columns(const edited_text& text, int line) {
    const text_place from = text.selection.from(), to = text.selection.to();
    const int length = text.lines.length(line);
    const bool begins = line == from.line || text.selection.in_columns;
    const bool ends = line == to.line || text.selection.in_columns;
    return {begins ? std::min(length, from.column) : 0, ends ? std::min(length, to.column) : length};
}

std::u32string ed_selected_text(const edited_text& text) {
    if (text.selection.empty()) return {};
    const int first = text.selection.from().line, last = std::min(text.selection.to().line, text.last_line());
    std::size_t length = 0;
    for (int line = first; line <= last; ++line) length += text.lines.text(line).size() + 1;
    std::u32string selected;
    selected.reserve(length);
    for (int line = first; line <= last; ++line) {
        const text_range columns = ed_selected_columns(text, line);
        if (line > first) selected += U'\n';
        selected.append(text.lines.text(line), std::size_t(columns.from), std::size_t(columns.to - columns.from));
    }
    return selected;
}

void ed_copy_selection(const edited_text& text) {
    if (text.selection.empty()) return;
    clipboard_contents copied{.text = ed_selected_text(text), .others = {{apl_text_type, "1"}}};
    if (ed_selection_as_html)
        if (std::string html = ed_selection_as_html(text); !html.empty()) copied.others["text/html"] = std::move(html);
    os_set_clipboard(copied);
}

bool ed_delete_selection(edited_text& text) {
    if (text.selection.empty()) return false;
    edit_step step(text);
    // A copy, because ed_select_nothing empties the text's own before the places are used.
    const text_selection selected = text.selection;
    const text_place from = selected.from(), to = selected.to();
    ed_select_nothing(text);
    line_list rest;
    if (selected.in_columns) {
        for (int line = from.line; line <= to.line; ++line)
            rest.push_back(
                marked_line(without_columns(text.lines.text(line), from.column, to.column), text.lines[line].marks));
    } else {
        const std::u32string head = text.lines.text(from.line).substr(0, std::size_t(from.column));
        const std::u32string tail = behind(text.lines.text(to.line), to.column);
        // Spaces serve only to hold the tail in its column: "ab", cut from column 5 on, with "xyz"
        // left behind the cut, becomes "ab   xyz". Without a tail none are added.
        rest.push_back(
            marked_line(tail.empty() ? head : padded(head, from.column) + tail, text.lines[from.line].marks));
    }
    ed_replace_lines(text, {from.line, to.line - from.line + 1, std::move(rest)});
    ed_set_cursor(text, from);
    ed_show_cursor(text);
    return true;
}

void ed_tag_block(edited_text& text) {
    // Repeated calls go round: begin a block at the cursor's line, stop extending it, clear it
    // together with the selection.
    if (text.block.extends) {
        text.block.extends = false;
    } else if (text.block.exists) {
        ed_clear_selection_and_block(text);
    } else {
        text.block = {text.cursor.line, text.cursor.line, true, true};
    }
    tell_selection_changed(text);
}

line_range ed_tagged_lines(const edited_text& text) {
    if (!text.block.exists) return {};
    const auto [first, last] = std::minmax(text.block.from, text.block.to);
    return {first, std::min(last, text.last_line()) - first + 1};
}

void ed_paste(edited_text& text, std::u32string_view pasted) {
    if (pasted.empty()) return;
    edit_step step(text);
    // Leaves the cursor where the selected text began, and there put_in goes on. If nothing was
    // selected, the cursor stays.
    ed_delete_selection(text);
    put_in(text, lines_pasted(pasted));
    ed_show_cursor(text);
}

void ed_move_text(edited_text& text, text_place to, std::u32string_view moved, bool comes_from_here) {
    if (moved.empty()) return;
    edit_step step(text);
    if (comes_from_here && !text.selection.empty()) {
        // `to` is a place in the text before the deletion. It must be converted first, as the
        // deletion clears the selection that place_without needs.
        to = place_without(text.selection, to);
        ed_delete_selection(text);
    }
    ed_select_nothing(text);
    ed_set_cursor(text, to);
    put_in(text, lines_from_text(moved));
    // put_in has left the cursor behind the moved text, so this selects just that.
    ed_select(text, {to, text.cursor});
    ed_show_cursor(text);
}

} // namespace zalvor
