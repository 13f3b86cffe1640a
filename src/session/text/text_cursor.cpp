// Where the cursor goes, and how the view follows it.
#include "session/text/text_edit.h"

#include "runtime/text/name_text.h"

#include <algorithm>
#include <utility>

namespace zalvor {

namespace {

bool is_in_a_word(char32_t c) { return trans_is_word_char(c, name_dots::belong); }

// The line goes in past the history, and the watchers are told directly, so that neither revision
// nor state changes: merely moving down does not count as an edit. phantom_from keeps the position
// before the move until the line is either kept or dropped.
void append_phantom_line(edited_text& text, const text_position& from) {
    line_list empty;
    empty.push_back(std::make_unique<text_line>());
    const int line = text.lines.count();
    text.lines.replace({line, 0, std::move(empty)});
    for (text_watcher* watcher : text.watchers) watcher->lines_changed({line, 0}, 1);
    ed_set_cursor(text, {line, text.cursor.column});
    text.phantom_from = from;
}

// By a page less one line.
void turn_page(edited_text& text, int direction) {
    const text_folds& folds = text.view.folds;
    // Everything here is counted in shown lines, so folded ones do not use up the page, and
    // shown_line turns the results back into line numbers. With 24 rows the step is 23; with 100
    // shown lines a top of 90 would become 113 and is held at 76.
    const int step = direction * std::max(1, text.view.rows - 1), total = folds.shown_before(text.lines.count());
    const int top = folds.shown_before(text.view.top) + step, line = folds.shown_before(text.cursor.line) + step;
    const int last_top = std::max(0, total - text.view.rows);
    ed_scroll_to(text, folds.shown_line(std::clamp(top, 0, last_top)), text.view.left);
    ed_set_cursor(text, {folds.shown_line(std::clamp(line, 0, total - 1)), text.cursor.column});
}

void turn_sideways(edited_text& text, int direction) {
    const int step = direction * std::max(1, text.view.columns - 1), widest = text.lines.widest();
    const int last_left = std::max(0, widest - text.view.columns);
    // The view may already stand further right than the widest line needs, because the cursor can
    // go behind the text. Its present left is then the limit, so that turning right does not make
    // it jump back.
    ed_scroll_to(text, text.view.top, std::clamp(text.view.left + step, 0, std::max(last_left, text.view.left)));
    const int last = std::max(text.cursor.column, widest - 1);
    ed_set_cursor(text, {text.cursor.line, std::clamp(text.cursor.column + step, 0, last)});
}

void move_down(edited_text& text, const text_position& from) {
    const int below = text.view.folds.next_shown(text.cursor.line);
    if (below < text.lines.count())
        ed_set_cursor(text, {below, text.cursor.column});
    else if (text.can_grow && !text.phantom_from)
        append_phantom_line(text, from);
}

} // namespace

// Skips blanks, then the word before them; where no word stands, it goes one character. In
// `foo+bar `, column 8 leads to 4 and column 4 to 3. A cursor behind the text starts from the end
// of the text.
int ed_word_left(std::u32string_view line, int column) {
    int to = std::min(column, int(line.size()));
    while (to > 0 && line[std::size_t(to - 1)] == U' ') --to;
    const int behind_word = to;
    while (to > 0 && is_in_a_word(line[std::size_t(to - 1)])) --to;
    return to == behind_word ? std::max(0, to - 1) : to;
}

// Stops behind the word, not at the next one: in `foo bar`, column 3 leads to 7. From a column
// behind the text it returns that same column.
int ed_word_right(std::u32string_view line, int column) {
    const int length = int(line.size());
    int to = column;
    while (to < length && line[std::size_t(to)] == U' ') ++to;
    const int word = to;
    while (to < length && is_in_a_word(line[std::size_t(to)])) ++to;
    return to == word && to < length ? to + 1 : to;
}

// The one way to move the cursor that also closes the line it leaves. All that depends on leaving
// comes before the new place is stored, and the watchers hear of the move last. A call with the
// present place does nothing at all.
void ed_set_cursor(edited_text& text, text_place place) {
    if (place == text.cursor) return;
    if (place.line != text.cursor.line) {
        ed_commit_line(text);
        if (text.block.extends) text.block.to = place.line;
        // The phantom is the last line, so dropping it does not shift the line the cursor is going
        // to.
        if (place.line != text.last_line()) ed_drop_phantom_line(text);
    }
    text.cursor = place;
    for (text_watcher* watcher : text.watchers) watcher->cursor_moved();
}

void ed_drop_phantom_line(edited_text& text) {
    if (!text.phantom_from) return;
    // The exchange clears phantom_from before anything else happens, so a second call returns at
    // once.
    text.history.begin_from(*std::exchange(text.phantom_from, {}));
    const int line = text.last_line();
    text.lines.replace({line, 1, {}});
    // These may still point at the line that is gone. One line at least stood above it when it was
    // added, so `line - 1` is not negative.
    for (int* place :
         {&text.cursor.line, &text.selection.anchor.line, &text.selection.end.line, &text.block.from, &text.block.to})
        *place = std::min(*place, line - 1);
    for (text_watcher* watcher : text.watchers) watcher->lines_changed({line, 1}, 0);
}

void ed_move(edited_text& text, cursor_move move, bool selects) {
    // Taken before the selection is cleared and the cursor moves, since the anchor and the phantom
    // line both need the old position.
    const text_position before = text.position();
    const text_place from = before.cursor;
    const auto in_line = [&](int column) { ed_set_cursor(text, {text.cursor.line, column}); };
    if (!selects) ed_select_nothing(text);
    switch (move) {
    case cursor_move::up: {
        const int above = text.view.folds.previous_shown(from.line);
        if (above >= 0) ed_set_cursor(text, {above, from.column});
        break;
    }
    case cursor_move::down: move_down(text, before); break;
    case cursor_move::left: in_line(std::max(0, from.column - 1)); break;
    case cursor_move::right: in_line(from.column + 1); break;
    case cursor_move::page_up: turn_page(text, -1); break;
    case cursor_move::page_down: turn_page(text, 1); break;
    case cursor_move::page_left: turn_sideways(text, -1); break;
    case cursor_move::page_right: turn_sideways(text, 1); break;
    case cursor_move::text_start: ed_set_cursor(text, {0, 0}); break;
    case cursor_move::text_end: ed_set_cursor(text, {text.last_line(), text.lines.length(text.last_line())}); break;
    case cursor_move::line_start: in_line(0); break;
    case cursor_move::line_end: in_line(text.lines.length(from.line)); break;
    case cursor_move::word_left: in_line(ed_word_left(text.lines.text(from.line), from.column)); break;
    case cursor_move::word_right: in_line(ed_word_right(text.lines.text(from.line), from.column)); break;
    case cursor_move::home: ed_set_cursor(text, {std::min(text.home.line, text.last_line()), text.home.column}); break;
    }
    if (selects) {
        // A selection that exists keeps its anchor and grows or shrinks at the cursor; otherwise
        // it begins where the cursor was. Selecting to the right from column 3 gives anchor 3 and
        // end 4.
        const text_place anchor = before.selection.empty() ? from : before.selection.anchor;
        ed_select(text, {anchor, text.cursor, before.selection.in_columns});
    }
    ed_show_cursor(text);
}

void ed_show_cursor(edited_text& text, bool centred) {
    text_view& view = text.view;
    text_folds& folds = view.folds;
    // Unfolding changes which lines stand in the window even if its top stays, so the watchers are
    // told here and not left to ed_scroll_to.
    if (folds.is_hidden(text.cursor.line)) {
        folds.open_around(text.cursor.line);
        for (text_watcher* watcher : text.watchers) watcher->scrolled();
    }
    if (view.rows <= 0 || view.columns <= 0) return; // nobody looks
    const int total = folds.shown_before(text.lines.count());
    // The vertical target is worked out in shown lines and turned back into a line number at the
    // end.
    const int top =
        ed_scroll_target(folds.shown_before(view.top), folds.shown_before(text.cursor.line), view.rows, total, centred);
    const bool shows = text.cursor.column >= view.left && text.cursor.column < view.left + view.columns;
    // A column that is already visible leaves the view alone. The cursor may stand behind the
    // widest line, so at column 120 with a widest line of 90 the width counts as 121.
    const int left = shows ? view.left
                           : ed_scroll_target(view.left, text.cursor.column, view.columns,
                                              std::max(text.lines.widest(), text.cursor.column + 1), centred);
    ed_scroll_to(text, folds.shown_line(std::max(0, top)), std::max(0, left));
}

// `top` is held within the text, while `left` is taken as given and has to be 0 or more. Watchers
// are told only if one of them changes.
void ed_scroll_to(edited_text& text, int top, int left) {
    top = std::clamp(top, 0, text.last_line());
    if (top == text.view.top && left == text.view.left) return;
    text.view.top = top;
    text.view.left = left;
    for (text_watcher* watcher : text.watchers) watcher->scrolled();
}

} // namespace zalvor
