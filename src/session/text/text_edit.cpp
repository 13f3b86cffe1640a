/*
 * Changes the text and keeps undo, folds, selection and watchers in line with it. Whole lines are
 * swapped through ed_replace_lines, which records the inverse change; the cursor's line is edited
 * in place, after its old text was recorded once. Both ways end in tell_lines_changed. An
 * edit_step brackets what belongs together, and steps may nest, as when a deletion calls
 * ed_replace_lines. Leaving or replacing a line closes it, so that later typing records it anew.
 */
#include "session/text/text_edit.h"

#include "runtime/settings/session_options.h"
#include "session/display/overstrike.h"

#include <algorithm>
#include <utility>

namespace zalvor {

typing_habits ed_habits;

namespace {

std::unique_ptr<text_line> new_line(std::u32string text = {}, std::uint8_t marks = 0) {
    return std::make_unique<text_line>(text_line{std::move(text), marks});
}

template <class... LINES> line_list list_of(LINES... lines) {
    line_list list;
    (list.push_back(std::move(lines)), ...);
    return list;
}

void tell_lines_changed(edited_text& text, line_range was, int now) {
    // The revision only counts up, while undo and redo set the state back to a recorded number. An
    // edit after an undo therefore gets a state that no earlier text had.
    text.state = ++text.revision;
    for (text_watcher* watcher : text.watchers) watcher->lines_changed(was, now);
}

// Where a line is after a change; one that was replaced counts as the last of the new ones.
int line_after(int line, line_range was, int now) {
    if (line >= was.end()) return line + now - was.count;
    return line < was.first + now ? line : std::max(0, was.first + now - 1);
}

line_change exchange_lines(edited_text& text, line_change change) {
    // A text keeps at least one line: when all are taken out, an empty one comes in. last_line()
    // and the cursor rely on that.
    if (change.lines.empty() && change.count == text.lines.count()) change.lines.push_back(new_line());
    // Range and count are read before `change` is moved away. The cursor is not adjusted here, so
    // callers that add or remove lines have to place it themselves.
    const line_range was{change.first, change.count};
    const int now = int(change.lines.size());
    line_change inverse = text.lines.replace(std::move(change));
    text.view.folds.follow(was, now);
    for (int* line : {&text.selection.anchor.line, &text.selection.end.line, &text.block.from, &text.block.to})
        *line = line_after(*line, was, now);
    tell_lines_changed(text, was, now);
    return inverse;
}

// Something was typed in the line that moving down had added: now it stays, and undo takes it away.
void keep_phantom(edited_text& text) {
    if (!text.phantom_from) return;
    text.history.begin_from(*std::exchange(text.phantom_from, {}));
    // The record holds the inverse: one line, replaced by nothing.
    text.history.record({text.last_line(), 1, {}});
}

// Before the cursor's line is changed where it stands. Its old text is kept once, until the cursor leaves it.
void open_cursor_line(edited_text& text) {
    const int line = text.cursor.line;
    // Typing `abc` in one line passes here three times but records the old text once.
    if (text.history.open_line() == line) return;
    // This has to be recorded before the line's old text. Undo runs backwards, so it first
    // restores the text and then removes the line.
    keep_phantom(text);
    for (text_watcher* watcher : text.watchers) watcher->line_opened(line);
    const text_line& old = text.lines[line];
    // A copy, because the line itself is about to be edited in place.
    text.history.record({line, 1, list_of(new_line(old.text, old.marks))});
    text.history.open(line);
}

template <class CHANGE> void edit_cursor_line(edited_text& text, CHANGE change) {
    open_cursor_line(text);
    text.lines.edit(text.cursor.line, change);
    tell_lines_changed(text, {text.cursor.line, 1}, 1);
}

void put_char(std::u32string& line, std::size_t column, char32_t c) {
    // Typing at column 5 of `ab` first fills up with three blanks. When overtyping, a character at
    // the end is simply appended; elsewhere it is combined with the one that stands there, or
    // replaces it if there is no combination. A blank replaces in any case.
    if (column > line.size()) line.resize(column, U' ');
    if (column == line.size() || ed_habits.inserts) {
        line.insert(column, 1, c);
        return;
    }
    const char32_t combined = c == U' ' ? c : sess_overstrike_combine(line[column], c);
    line[column] = combined != 0 ? combined : c;
}

void join_with_next(edited_text& text, int line) {
    // The seam is where the cursor ends up: `ab` and `cd` give `abcd` with the cursor at 2. The
    // marks of the first line stay. `line + 1` must exist, which the callers check.
    const int column = text.lines.length(line);
    text.view.folds.open_around(line + 1);
    auto joined = new_line(text.lines.text(line) + text.lines.text(line + 1), text.lines[line].marks);
    ed_replace_lines(text, {line, 2, list_of(std::move(joined))});
    ed_set_cursor(text, {line, column});
}

void enter_by_inserting(edited_text& text, bool indents) {
    const int line = text.cursor.line;
    const std::u32string& whole = text.lines.text(line);
    const auto column = std::size_t(text.cursor.column);
    // The indentation does not exceed the cursor's column. In `    a`, column 5 gives 4 and column
    // 2 gives 2; in a blank line npos yields to the column.
    const std::size_t indent = indents ? std::min(whole.find_first_not_of(U' '), column) : 0;

    if (column >= whole.size()) { // the new line goes behind what is folded away
        const int below = text.view.folds.next_shown(line);
        keep_phantom(text);
        ed_replace_lines(text, {below, 0, list_of(new_line())});
        ed_set_cursor(text, {below, int(indent)}); // blanks come when something is typed
    } else {
        // Both halves are built before the replacement, as `whole` refers to the line that goes. `
        // abc` split at column 3 becomes `  a` and `  bc`, with the cursor at 2.
        auto head = new_line(whole.substr(0, column), text.lines[line].marks);
        auto tail = new_line(std::u32string(indent, U' ') + whole.substr(column));
        ed_replace_lines(text, {line, 1, list_of(std::move(head), std::move(tail))});
        ed_set_cursor(text, {line + 1, int(indent)});
    }
    // The line counts as open without a record of its own, since undoing the step takes it back
    // anyway. This must follow ed_set_cursor, which closes the open line when the line changes.
    text.history.open(text.cursor.line); // what is typed there belongs to this step
}

} // namespace

edited_text::edited_text() { lines.replace({0, 0, list_of(new_line())}); }

// Position and state are noted at both ends of the scope, so a function may return early and its
// step still ends.
edit_step::edit_step(edited_text& text) : text_(text) { text_.history.begin(text_.position(), text_.state); }
edit_step::~edit_step() { text_.history.end(text_.position(), text_.state); }

void ed_replace_lines(edited_text& text, line_change change) {
    edit_step step(text);
    keep_phantom(text);
    // An open line would no longer be valid: its number may shift, and its text may be replaced.
    text.history.close();
    text.history.record(exchange_lines(text, std::move(change)));
}

void ed_change_line(edited_text& text, int line, std::u32string now) {
    ed_replace_lines(text, {line, 1, list_of(new_line(std::move(now), text.lines[line].marks))});
}

// A new text, not an edit: the inverse change is dropped and the history cleared. phantom_from
// goes first, or the next cursor move would remove the last line of the new text. The cursor keeps
// its line number as far as the text reaches.
void ed_install_lines(edited_text& text, line_list lines) {
    text.phantom_from.reset();
    text.block = {};
    text.selection = {};
    text.view.folds.clear();
    exchange_lines(text, {0, text.lines.count(), std::move(lines)});
    text.history.clear();
    text.view.top = text.view.left = 0;
    ed_set_cursor(text, {std::min(text.cursor.line, text.last_line()), text.cursor.column});
}

void ed_delete_lines(edited_text& text, int first, int count) {
    edit_step step(text);
    const line_range gone{first, count};
    text_place cursor = text.cursor;
    ed_replace_lines(text, {first, count, {}});
    if (cursor.line >= gone.end())
        cursor.line -= count;
    else if (cursor.line >= first)
        cursor.line = first;
    ed_set_cursor(text, {std::min(cursor.line, text.last_line()), cursor.column});
    const int last_top = std::max(0, text.lines.count() - text.view.rows);
    if (text.view.top > last_top) ed_scroll_to(text, last_top, text.view.left);
}

void ed_delete_block_or_line(edited_text& text) {
    edit_step step(text);
    // Read before the selection and the block are cleared, which would leave nothing to delete.
    const line_range tagged = ed_tagged_lines(text);
    if (tagged.count == 0) return ed_delete_lines(text, text.cursor.line, 1);
    ed_clear_selection_and_block(text);
    ed_delete_lines(text, tagged.first, tagged.count);
}

void ed_open_line(edited_text& text) {
    edit_step step(text);
    // On an empty line the new one goes above it, otherwise below.
    const int line = text.cursor.line + (text.lines.length(text.cursor.line) > 0);
    ed_replace_lines(text, {line, 0, list_of(new_line())});
    ed_set_cursor(text, {line, 0});
    text.history.open(line);
}

// The blanks go without a record in the history. The result is the number of lines up to the last
// one with text, at least 1: `a`, an empty line, `b` and another empty line give 3. Empty lines at
// the end are left out of the count but not removed.
int ed_strip_trailing_blanks(edited_text& text) {
    ed_commit_line(text);
    int filled = 0;
    for (int line = 0; line < text.lines.count(); ++line) {
        const std::u32string& whole = text.lines.text(line);
        const std::size_t length = whole.find_last_not_of(U' ') + 1;
        if (length > 0) filled = line + 1;
        if (length == whole.size()) continue;
        text.lines.edit(line, [length](std::u32string& edited) { edited.resize(length); });
        tell_lines_changed(text, {line, 1}, 1);
    }
    return std::max(filled, 1);
}

void ed_commit_line(edited_text& text) { text.history.close(); }

void ed_type_char(edited_text& text, char32_t c) {
    edit_step step(text);
    ed_delete_selection(text);
    // Read after the selection is deleted, since that may move the cursor.
    const int column = text.cursor.column;
    edit_cursor_line(text, [=](std::u32string& line) { put_char(line, std::size_t(column), c); });
    ed_set_cursor(text, {text.cursor.line, column + 1});
}

// A selection is deleted instead of the character. Behind the end of the text the next line is
// joined on, if `joins` allows it.
void ed_delete_char(edited_text& text, bool joins) {
    edit_step step(text);
    if (ed_delete_selection(text)) return;
    const auto column = std::size_t(text.cursor.column);
    if (column < text.lines.text(text.cursor.line).size())
        edit_cursor_line(text, [=](std::u32string& line) { line.erase(column, 1); });
    else if (joins && text.cursor.line < text.last_line())
        join_with_next(text, text.cursor.line);
}

void ed_backspace(edited_text& text) {
    edit_step step(text);
    if (ed_delete_selection(text)) return;
    if (text.cursor.column == 0) {
        if (text.cursor.line == 0 || !ed_habits.inserts) return;
        return join_with_next(text, text.cursor.line - 1);
    }
    const auto column = std::size_t(text.cursor.column - 1);
    // Behind the end of the text there is nothing to remove, so the cursor only moves back.
    if (column < text.lines.text(text.cursor.line).size())
        edit_cursor_line(text, [=](std::u32string& line) {
            if (ed_habits.inserts)
                line.erase(column, 1);
            else
                line[column] = U' ';
        });
    ed_set_cursor(text, {text.cursor.line, int(column)});
}

// Makes room even when typing overwrites, and leaves the cursor where it is.
void ed_insert_blank(edited_text& text) {
    edit_step step(text);
    ed_delete_selection(text);
    const auto column = std::size_t(text.cursor.column);
    edit_cursor_line(text, [=](std::u32string& line) {
        if (column > line.size()) line.resize(column, U' ');
        line.insert(column, 1, U' ');
    });
}

void ed_tab(edited_text& text) {
    const int width = cfg_options.tab_stops;
    if (width <= 0) return;
    edit_step step(text);
    if (ed_habits.inserts) ed_delete_selection(text);
    // A width of 4 leads from column 5 to 8, and from 4 also to 8. The selection is deleted
    // before, as the stop depends on where the cursor is then. When overtyping, the cursor moves
    // and the text stays.
    const int next_stop = (text.cursor.column / width + 1) * width;
    if (!ed_habits.inserts) return ed_set_cursor(text, {text.cursor.line, next_stop});
    while (text.cursor.column < next_stop) ed_type_char(text, U' ');
}

void ed_back_tab(edited_text& text) {
    const int width = cfg_options.tab_stops;
    if (width <= 0 || text.cursor.column == 0) return;
    // With a width of 4, columns 8 and 5 both lead to 4. Column 0 is excluded above, since a width
    // of 1 would make it -1.
    ed_set_cursor(text, {text.cursor.line, (text.cursor.column - 1) / width * width});
}

bool ed_shift_selected_lines(edited_text& text, bool back) {
    const text_selection selected = text.selection;
    if (selected.from().line == selected.to().line) return false;
    const int width = cfg_options.tab_stops;
    const line_range lines = ed_selected_lines(text);
    const edit_step step(text);
    // How far each line's text moved, so that both ends of the selection can follow it. Blank
    // lines keep 0.
    std::vector<int> moved(std::size_t(lines.count));
    for (int line = lines.first; line < lines.end(); ++line) {
        const std::u32string& was = text.lines.text(line);
        const int blanks = int(std::min(was.find_first_not_of(U' '), was.size()));
        if (width <= 0 || blanks == int(was.size())) continue;
        // Shifting back takes no more than the blanks there are: with a width of 4, a line
        // indented by 2 moves by -2.
        const int by = back ? -std::min(blanks, width) : width;
        if (by == 0) continue;
        ed_change_line(text, line, std::u32string(std::size_t(blanks + by), U' ') + was.substr(std::size_t(blanks)));
        moved[std::size_t(line - lines.first)] = by;
    }
    const auto follow = [&](text_place place) {
        // An end at column 0 stays there, so that lines selected from their very beginning remain
        // so.
        if (lines.contains(place.line) && place.column > 0)
            place.column = std::max(0, place.column + moved[std::size_t(place.line - lines.first)]);
        return place;
    };
    ed_select(text, {follow(selected.anchor), follow(selected.end), selected.in_columns});
    return true;
}

void ed_enter(edited_text& text, bool indents) {
    edit_step step(text);
    if (ed_habits.inserts) {
        ed_delete_selection(text);
        enter_by_inserting(text, indents);
    } else {
        // When overtyping, Enter splits nothing and goes to the line below, which may be a new
        // phantom line.
        ed_move(text, cursor_move::down);
        const std::size_t first = text.lines.text(text.cursor.line).find_first_not_of(U' ');
        ed_set_cursor(text, {text.cursor.line, indents && first != std::u32string::npos ? int(first) : 0});
    }
    ed_show_cursor(text);
}

std::u32string ed_cut_line_at_cursor(edited_text& text) {
    edit_step step(text);
    const auto column = std::size_t(text.cursor.column);
    const std::u32string& whole = text.lines.text(text.cursor.line);
    if (column >= whole.size()) return {};
    // Copied out first, because the edit shortens the line that `whole` refers to.
    std::u32string cut = whole.substr(column);
    edit_cursor_line(text, [=](std::u32string& line) { line.resize(column); });
    return cut;
}

bool ed_undo_redo(edited_text& text, bool redo) {
    ed_clear_selection_and_block(text);
    // Recorded line numbers do not count the phantom line, so it has to go before any change is
    // applied.
    ed_drop_phantom_line(text);
    ed_commit_line(text);
    std::optional<undo_step> step = text.history.take(redo);
    if (!step) return false;
    undo_step inverse{{}, step->before, step->after, step->state_before, step->state_after};
    // Each change fits the text as the changes before it left it, so they are taken back from the
    // last to the first. The inverses are collected in that order, and a later redo, which also
    // runs backwards, applies them in the original one.
    std::for_each(step->changes.rbegin(), step->changes.rend(),
                  [&](line_change& change) { inverse.changes.push_back(exchange_lines(text, std::move(change))); });
    const text_position& then = redo ? step->after : step->before;
    // Each exchange has given the text a new state, so the recorded one is set only now. The
    // selection below also comes after the exchanges, which would shift it.
    text.state = redo ? step->state_after : step->state_before;
    text.history.put_back(!redo, std::move(inverse));
    text.selection = then.selection;
    ed_set_cursor(text, {std::min(then.cursor.line, text.last_line()), then.cursor.column});
    ed_show_cursor(text);
    return true;
}

} // namespace zalvor
