// What keys do in the log.
#include "codes/err.h"
#include "memory/heap/memory1.h"
#include "platform/windows/desktop/clipboard.h"
#include "platform/windows/desktop/dialog.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/session_options.h"
#include "runtime/version.h"
#include "session/log/session_log.h"
#include "session/streams/session_stream.h"
#include "session/text/input_history.h"
#include "session/text/input_line.h"
#include "session/text/pasted_lines.h"
#include "session/text/text_search.h"

#include <ranges>

namespace zalvor {

namespace {

void go_to_line(session_log& log, int line) {
    log.text.selection = {};
    ed_set_cursor(log.text, {std::clamp(line, 0, log.head()), log.text.cursor.column});
    ed_show_cursor(log.text);
}

// A view of 30 rows turns by 28 lines, and the max keeps the keys moving when there are only one
// or two rows. View and cursor go by the same number of lines, so away from the ends of the log
// the cursor keeps its row on the screen.
void turn_page(session_log& log, int pages) {
    constexpr int rows_in_common = 2;
    const int lines = pages * std::max(1, log.text.view.rows - rows_in_common);
    ed_scroll_to(log.text, std::clamp(log.text.view.top + lines, 0, log.head()), log.text.view.left);
    go_to_line(log, log.text.cursor.line + lines);
}

// sess_home alone would stop behind the prompt or the latest output. The key after it takes the
// cursor past what is already typed in the head line.
void go_to_end(session_log& log) {
    ed_select_nothing(log.text);
    sess_home(log);
    ed_input_line_key(log.text, keycmd::end_of_line);
}

// Shift with a key that moves: the movement, and what it selects.
constexpr std::pair<key_code, key_code> selecting_moves[] = {
    {keycmd::select_left, keycmd::left_character},      {keycmd::select_right, keycmd::right_character},
    {keycmd::select_left_word, keycmd::left_word},      {keycmd::select_right_word, keycmd::right_word},
    {keycmd::select_up, keycmd::up_character},          {keycmd::select_down, keycmd::down_character},
    {keycmd::select_to_line_start, keycmd::left_limit}, {keycmd::select_to_line_end, keycmd::right_limit},
    {keycmd::select_to_top, keycmd::up_limit},          {keycmd::select_to_bottom, keycmd::down_limit},
    {keycmd::select_page_up, keycmd::up_screen},        {keycmd::select_page_down, keycmd::down_screen}};

bool select_by(session_log& log, key_code code) {
    const auto move = std::ranges::find(selecting_moves, code, &std::pair<key_code, key_code>::first);
    if (move == std::end(selecting_moves)) return false;
    // Has to be read before the movement, which clears the selection.
    const text_place anchor = log.text.selection.empty() ? log.text.cursor : log.text.selection.anchor;
    sess_key(log, move->second);
    const text_place end = log.text.cursor;
    ed_select(log.text, {anchor, end});
    return true;
}

// What stands in a line before anything is typed there: blanks, or the question of ⍞.
std::u32string prompt_of(const session_log& log, int line) {
    // Only one line carries a prompt that was really written. For the others the usual indent
    // stands in, so that recall and quit can treat them alike.
    if (line != sess_line_with_prompt(log)) return std::u32string(std::size_t(sess_prompt_column()), U' ');
    // Once the line is changed, the user may have typed within the question. The text kept in
    // old_texts still has it whole, and prompt_length counts in that one.
    const auto old = log.old_texts.find(&log.text.lines[line]);
    const std::u32string& asked = old == log.old_texts.end() ? log.text.lines.text(line) : old->second;
    return asked.substr(0, std::size_t(log.prompt_length));
}

// Where the prompt ends that the cursor stands behind. 0: there is none, or the user has gone into it on purpose.
int end_of_prompt(const session_log& log) {
    const text_place at = log.text.cursor;
    const std::u32string prompt = prompt_of(log, at.line);
    // The text must still begin with the prompt: after an edit within it there is no end left to
    // stop at. With a prompt of 6 characters, column 6 or 9 answers 6, and column 3 answers 0.
    const bool stands = at.line == sess_line_with_prompt(log) && log.text.lines.text(at.line).starts_with(prompt);
    return stands && at.column >= int(prompt.size()) ? int(prompt.size()) : 0;
}

// The history gets the line as it stands and its prompt, and what it finds replaces the whole line
// through sess_change_line, so the old text can come back. A step below 0 looks for a previous
// line. If nothing is found, the line is left as it is.
void recall(session_log& log, int step) {
    const int line = log.text.cursor.line;
    const auto found = sess_history().sess_history_recall(step, log.text.lines.text(line), prompt_of(log, line));
    if (!found) {
        sess_ask_faces({.title = product_name,
                        .text = step < 0 ? U"There is no previous line" : U"There is no next line",
                        .icon = box_icon::information});
        return;
    }
    sess_change_line(log, line, *found);
    ed_input_line_key(log.text, keycmd::end_of_line);
}

// The new line is empty, yet the cursor goes to the prompt's column; sess_type_text fills the gap
// with blanks. sess_paste counts on the cursor being in the new line afterwards.
void insert_line_below(session_log& log) {
    const int line = sess_insert_changed_line(log, log.text.cursor.line, {});
    ed_set_cursor(log.text, {line, sess_prompt_column()});
    ed_show_cursor(log.text);
}

void tell_no_match(bool upwards) { // downwards with a blank at the end, as in edit_keys.cpp
    sess_ask_faces({.title = product_name, .text = upwards ? U" No Match" : U" No Match "});
}

void find(session_log& log, bool upwards) {
    bool is_there = true; // as far as one knows who interrupts the search
    // If the search is broken off, the assignment doesn't happen and is_there stays true, so
    // nobody is told that there is no match.
    err_guard([&] { is_there = ed_find_next(log.text, upwards).outcome != search_outcome::none; });
    if (!is_there) tell_no_match(upwards);
}

// The match must belong to the text as it stands now, since its column and length are used
// unchecked. The replacement is worked out before the copy of the line is altered, as it is made
// from that line.
int replace(session_log& log, int at, text_match match) { // answers the new length
    std::u32string line = log.text.lines.text(at);
    const std::u32string replacement = ed_replacement_of(line, match);
    sess_change_line(log, at, line.replace(std::size_t(match.column), std::size_t(match.length), replacement));
    return int(replacement.size());
}

// Replaces just a match that begins exactly at the cursor; one further on in the line is left
// alone. Empty means that nothing was replaced, either for want of a pattern or of a match here.
// Otherwise the answer is the length of what was put in, which replace_and_find needs to step over
// it.
std::optional<int> replace_match(session_log& log) {
    const text_place at = log.text.cursor;
    const std::u32string& line = log.text.lines.text(at.line);
    if (!ed_search.pattern.find) return {};
    const auto match = ed_search.pattern.find(line, at.column, int(line.size()), false);
    if (!match || match->column != at.column) return {};
    ed_select_nothing(log.text);
    return replace(log, at.line, *match);
}

void replace_and_find(session_log& log, bool upwards) {
    const text_place at = log.text.cursor;
    // Downwards the search must go on behind the replacement, or it could find the pattern in it.
    // If "a" at column 4 becomes "aa", the cursor goes to column 6. When nothing was replaced,
    // this is a plain search.
    if (const auto length = replace_match(log); length && !upwards)
        ed_set_cursor(log.text, {at.line, at.column + *length});
    find(log, upwards);
}

void replace_all(session_log& log) { // from the cursor on, and never in what has been put in
    if (!ed_search.pattern.find) return;
    bool any = false;
    const auto replace_below = [&] {
        const interruptible_search search;
        // The first line is searched from the cursor's column, the later ones from column 0.
        for (text_place at = log.text.cursor; at.line <= log.head(); at = {at.line + 1, 0}) {
            ws_meet_interrupt();
            while (const auto match =
                       ed_search.pattern.find(log.text.lines.text(at.line), at.column, INT32_MAX, false)) {
                // An empty match would be found at the same column for ever, so it ends the work
                // on this line.
                if (match->length == 0) break;
                at.column = match->column + replace(log, at.line, *match);
                any = true;
            }
        }
    };
    // After an interrupt there is no message, and what has been replaced up to then stays.
    if (err_guard(replace_below) == 0 && !any) tell_no_match(false);
}

// Much that was pasted by mistake is easily taken back.
void keep_to_the_limit(session_log& log) {
    constexpr std::size_t least = 10'240, usual = 1 << 20; // people paste whole scripts
    // Being static, it is read at the first call and kept, so a new setting needs a restart.
    static const std::size_t most = rt_startup_size(least, usual, "INPUT_SIZE");
    std::size_t characters = 0;
    // All changed lines count, not just the pasted ones: a small paste can pass the limit after a
    // large one.
    for (const int line : sess_changed_lines(log)) characters += log.text.lines.text(line).size();
    if (characters <= most) return;
    const message_box_plan question{
        .title = product_name,
        .text =
            U"Input Limit: There are too many changed lines to execute.\n\nThis limit can be increased by modifying "
            U"the INPUT_SIZE setting and restarting the interpreter.\n\nDo you want to undo the changes?",
        .icon = box_icon::question,
        .buttons = {U"&Yes", U"&No"},
        .default_button = 1,
        .escape_button = 1};
    // Button 0 is Yes. It takes back every change in the log, including those made before the
    // paste; Enter and Escape both stand for No.
    if (sess_ask_faces(question) == 0) sess_undo_all_changes(log);
}

} // namespace

// The lines of the log stay where they are: a selection over several leaves empty ones, which don't run.
bool sess_delete_selection(session_log& log) {
    // A copy, because the selection is cleared before the text is taken out.
    const text_selection selected = log.text.selection;
    if (selected.empty()) return false;
    log.text.selection = {};
    const text_place from = selected.from();
    text_place to = selected.to();
    const bool has_line_end = !selected.in_columns && to.column == 0 && to.line > from.line;
    if (has_line_end) to = {to.line - 1, log.text.lines.length(to.line - 1)}; // what follows is another line still
    // Characters first up to end, without end itself. A line that is too short gives an empty
    // text, and the min keeps the length from going below zero.
    const auto part = [&](int line, std::size_t first, std::size_t end = std::u32string::npos) {
        const std::u32string& text = log.text.lines.text(line);
        return first < text.size() ? text.substr(first, end - std::min(end, first)) : std::u32string();
    };
    if (selected.in_columns) {
        // The anchor may be to the right of the end, so the columns are put in order first. A line
        // shorter than left keeps its text.
        const auto [left, right] = std::minmax(selected.anchor.column, selected.end.column);
        for (int line = from.line; line <= std::min(to.line, log.head()); ++line)
            sess_change_line(log, line, part(line, 0, std::size_t(left)) + part(line, std::size_t(right)));
        ed_set_cursor(log.text, {from.line, left});
        return true;
    }
    // Must be read before the loop empties that line. With "abcd" above "efgh" and 0,2 to 1,1
    // selected, rest is "fgh"; the second line is emptied and the first becomes "abfgh".
    const std::u32string rest = to.line <= log.head() ? part(to.line, std::size_t(to.column)) : U"";
    for (int line = from.line + 1; line <= std::min(to.line, log.head()); ++line) sess_change_line(log, line, {});
    sess_change_line(log, from.line, part(from.line, 0, std::size_t(from.column)) + rest);
    ed_set_cursor(log.text, from);
    return true;
}

void sess_move_text(session_log& log, text_place to, bool copies) {
    const log_step step(log);
    const std::u32string moved = ed_selected_text(log.text);
    const text_place from = log.text.selection.from(), end = log.text.selection.to();
    // Dropping a text within itself or at either of its ends changes nothing.
    if (moved.empty() || (to >= from && to <= end)) return;
    // What stood behind the selection has moved, and the target with it: with 2,3 to 2,8 taken
    // out, a drop at 2,10 goes to 2,5. Targets in other lines keep their place, as no line is
    // removed. When copying, nothing is deleted and the target stays.
    if (!copies && sess_delete_selection(log) && to.line == end.line && to > end)
        to = {from.line, from.column + to.column - end.column};
    // sess_paste begins by deleting the selection. Left in place while copying, it would take the
    // original away.
    log.text.selection = {};
    ed_set_cursor(log.text, to);
    sess_paste(log, moved);
    ed_select(log.text, {to, log.text.cursor});
}

// The cursor is read after the selection has gone, since deleting it moves the cursor to where it
// began.
void sess_type_text(session_log& log, std::u32string_view typed) {
    const log_step step(log);
    sess_delete_selection(log);
    const text_place at = log.text.cursor;
    std::u32string line = log.text.lines.text(at.line);
    // The cursor may stand behind the end of the text, and insert throws at a position past the
    // end. Hence the blanks up to its column.
    line.resize(std::max(line.size(), std::size_t(at.column)), U' ');
    sess_change_line(log, at.line, line.insert(std::size_t(at.column), typed));
    ed_set_cursor(log.text, {at.line, at.column + int(typed.size())});
    ed_show_cursor(log.text);
}

// Every further line becomes a new one below the first; what stood behind the cursor ends the last. At a prompt all are
// indented alike, or they would look like answers.
void sess_paste(session_log& log, std::u32string_view pasted) {
    const log_step step(log);
    // Has to come first: the line, the column and the tail are all read from what is left.
    sess_delete_selection(log);
    const std::u32string line = log.text.lines.text(log.text.cursor.line);
    const std::size_t column = std::size_t(log.text.cursor.column);
    const std::u32string tail = column < line.size() ? line.substr(column) : U"";
    const std::u32string prompt(std::size_t(sess_prompt_column()), U' ');
    // True when the cursor is right behind the indent and nothing but blanks stands before it. In
    // a blank line find_first_not_of gives npos, and the min turns that into column.
    const bool is_at_prompt = column == prompt.size() && std::min(line.find_first_not_of(U' '), column) == column;
    const line_list lines = is_at_prompt ? lines_without_prompts(pasted, prompt.size()) : lines_pasted(pasted);
    if (is_at_prompt)
        for (const auto& further : lines | std::views::drop(1)) // the last one is where typing goes on
            if (!further->text.empty() || further == lines.back()) further->text.insert(0, prompt);
    for (std::size_t i = 0; i < lines.size(); ++i) {
        if (i > 0) insert_line_below(log);
        std::u32string text = i == 0 ? line.substr(0, column) : U"";
        if (i == 0) text.resize(column, U' ');
        text += lines[i]->text;
        // Taken before the tail is added, so that the cursor ends up between the two. With the
        // cursor behind "ab" in "abcd", away from the prompt, pasting X and Y gives "abX" and
        // "Ycd", with the cursor in column 1 of the second.
        const int end = int(text.size());
        if (i + 1 == lines.size()) text += tail;
        sess_change_line(log, log.text.cursor.line, text);
        ed_set_cursor(log.text, {log.text.cursor.line, end});
    }
    ed_show_cursor(log.text);
    // Waits until the whole paste is in place, so that Yes takes all of it back.
    keep_to_the_limit(log);
}

namespace {

bool may_change_the_log() {
    if (!cfg_options.confirm_session_delete) return true;
    const message_box_plan question{.title = U"Modify Session Log",
                                    .text = U"This will permanently modify the session log\n"
                                            U"Are you sure you want to do this?",
                                    .icon = box_icon::warning,
                                    .buttons = {U"&Yes", U"&No"},
                                    .escape_button = 1};
    return sess_ask_faces(question) == 0;
}

} // namespace

// Unlike sess_delete_selection, this removes lines and text from the log for good, without keeping
// the old text. The lines it cuts are not joined either.
void sess_delete_block(session_log& log) {
    const text_selection selected = log.text.selection;
    const int first = selected.empty() ? log.text.cursor.line : selected.from().line;
    const int last = selected.empty() ? first : std::min(selected.to().line, log.head());
    // A line that is being changed has its former text in old_texts, and undoing would bring that
    // back over the cut. So one such line in the range stops it all.
    for (int line = first; line <= last; ++line)
        if (log.text.lines[line].marks & log_mark::changed) return;
    // The head can't be deleted without a selection, as that is where input goes. The question
    // comes last, so it isn't asked when nothing would be done.
    if ((selected.empty() && first == log.head()) || !may_change_the_log()) return;
    if (selected.empty()) return sess_delete_line(log, first);

    log.text.selection = {};
    ed_set_cursor(log.text, selected.from());
    const auto cut = [&](int line, std::size_t from, std::size_t to) {
        std::u32string text = log.text.lines.text(line);
        if (from < text.size()) sess_set_line(log, line, text.erase(from, to - from));
    };
    const std::size_t from = std::size_t(selected.from().column), to = std::size_t(selected.to().column);
    // In a column selection the upper corner may be the right one: 2,9 to 4,3 cuts columns 3 to 8
    // from each of the lines.
    if (selected.in_columns || first == last) {
        for (int line = first; line <= last; ++line) cut(line, std::min(from, to), std::max(from, to));
        return;
    }
    cut(last, 0, to);
    for (int line = last - 1; line > first; --line) sess_delete_line(log, line);
    if (from == 0)
        sess_delete_line(log, first);
    else
        cut(first, from, std::u32string::npos);
}

namespace {

// Codes above 0 are characters. The three commands named here change text a character at a time
// and count as typing too.
bool types_text(key_code code) {
    return code > 0 || code == keycmd::delete_item || code == keycmd::destructive_backspace ||
           code == keycmd::destructive_space;
}

// Before the key acts: whatever the text itself did to a selection would be for good.
bool replaces_selection(const text_selection& selected, key_code code) {
    // Tab takes the place of a selection only in insert mode and within one line; otherwise the
    // key is left to act with the selection still there.
    if (code == keycmd::tab) return ed_habits.inserts && selected.from().line == selected.to().line;
    return types_text(code) || code == keycmd::insert_item;
}

// For a, b and a blank it gives types_on, types_on and begins_word. Keys that don't type are a
// whole step each.
step_kind step_of(key_code code) {
    if (!types_text(code)) return step_kind::whole;
    return code == U' ' || code == keycmd::destructive_space ? step_kind::begins_word : step_kind::types_on;
}

// Home and Backspace stop behind a question. Whoever wants to change it goes there by Left, or begins with one of them.
void act_on_line(session_log& log, key_code code) {
    const text_place before = log.text.cursor;
    const int prompt = end_of_prompt(log);
    const bool has_typed = log.text.lines[before.line].marks & log_mark::changed;
    // The leftmost column that Home and Backspace may reach. Behind a question of 5 characters,
    // Home goes from column 9 to 5, and pressed again to 0. Once the line is changed, it stays at
    // 5.
    const int first = before.column == prompt && !has_typed ? 0 : prompt;
    if (code == keycmd::destructive_backspace && before.column == first) return;
    ed_input_line_key(log.text, code);
    // The key itself knows nothing of the prompt and may have gone past it, so the cursor is
    // brought back to first.
    if (code == keycmd::left_limit || code == keycmd::start_of_line)
        ed_set_cursor(log.text, {before.line, std::max(first, log.text.cursor.column)});
}

void act_on_key(session_log& log, key_code code) {
    const int line = log.text.cursor.line;
    switch (code) {
    case keycmd::quit:
        sess_drop_line_edit(log, line);
        // Dropping the edit deletes a line that was inserted. If it was the last, its number is
        // now beyond the head and there is nothing to stand in.
        if (line <= log.head()) ed_set_cursor(log.text, {line, int(prompt_of(log, line).size())});
        break;
    case keycmd::undo_all_changes: sess_undo_all_changes(log); break;
    case keycmd::initialize_session:
        sess_undo_all_changes(log);
        sess_home(log);
        break;
    case keycmd::up_character: go_to_line(log, line - 1); break;
    case keycmd::down_character: go_to_line(log, line + 1); break;
    case keycmd::up_screen: turn_page(log, -1); break;
    case keycmd::down_screen: turn_page(log, 1); break;
    case keycmd::up_limit:
        go_to_line(log, 0);
        // go_to_line has kept the column, so the cursor is set to column 0 here.
        ed_set_cursor(log.text, {});
        break;
    case keycmd::down_limit: go_to_end(log); break;
    case keycmd::home: sess_home(log); break;
    case keycmd::backward: recall(log, -1); break;
    case keycmd::forward: recall(log, 1); break;
    case keycmd::next: find(log, false); break;
    case keycmd::previous: find(log, true); break;
    case keycmd::repeat: replace_match(log); break;
    case keycmd::replace_and_next:
    case keycmd::replace_and_previous: replace_and_find(log, code == keycmd::replace_and_previous); break;
    case keycmd::repeat_all: replace_all(log); break;
    case keycmd::insert_line: insert_line_below(log); break;
    case keycmd::empty_line:
        sess_change_line(log, line, {});
        if (line == log.head()) log.prompt_length = log.output_column = 0; // the prompt has gone, too
        ed_set_cursor(log.text, {line, 0});
        break;
    case keycmd::select_all: ed_select_all(log.text); break;
    case keycmd::copy: ed_copy_selection(log.text); break;
    case keycmd::cut:
        // The copy must come first, as afterwards there is no selection to take it from.
        ed_copy_selection(log.text);
        sess_delete_selection(log);
        break;
    case keycmd::delete_selection: sess_delete_selection(log); break;
    case keycmd::paste:
    case keycmd::paste_unicode:
    // With no text on the clipboard an empty one is pasted, which still deletes the selection.
    case keycmd::paste_ansi: sess_paste(log, os_clipboard_text().value_or(U"")); break;
    case keycmd::delete_block: sess_delete_block(log); break;
    default:
        if (select_by(log, code)) break;
        const bool deleted = replaces_selection(log.text.selection, code) && sess_delete_selection(log);
        // Delete and Backspace have done their work with the selection. A character goes on, to be
        // typed where it stood.
        if (deleted && (code == keycmd::delete_item || code == keycmd::destructive_backspace)) break;
        act_on_line(log, code);
        ed_show_cursor(log.text);
    }
}

} // namespace

// True tells the caller that Enter was pressed, not that a line is waiting: within an unfinished
// definition sess_take_input leaves pending empty. Undo and redo, Enter and keys that only look
// are dealt with before a log_step is made; the rest act within one.
bool sess_key(session_log& log, key_code code) {
    if (code == logcmd::take_back || code == logcmd::do_again) {
        sess_take_back(log, code == logcmd::do_again);
        return false;
    }
    if (code == keycmd::enter) {
        sess_take_input(log);
        return true;
    }
    if (sess_only_looks(code)) {
        act_on_key(log, code);
        return false;
    }
    const log_step step(log, step_of(code));
    act_on_key(log, code);
    return false;
}

} // namespace zalvor
