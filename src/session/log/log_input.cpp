// How lines of the log become input. If the user changes an old line 2+2 to 2+3 and presses Enter, the old line becomes
// 2+2 again, and 2+3 runs as the newest line.
#include "platform/windows/unserved.h"
#include "runtime/settings/session_options.h"
#include "session/log/line_reader.h"
#include "session/log/log_colours.h"
#include "session/text/input_line.h"

#include <utility>

namespace zalvor {

namespace {

bool is_blank(std::u32string_view text) { return text.find_first_not_of(U' ') == text.npos; }

std::vector<std::u32string> selected_lines(const session_log& log) {
    std::vector<std::u32string> lines;
    if (log.text.selection.empty()) return lines;
    for (const auto& line : lines_from_text(ed_selected_text(log.text))) lines.push_back(line->text);
    if (lines.size() > 1 && lines.back().empty()) lines.pop_back(); // a whole line was selected with its end
    const text_place from = log.text.selection.from();
    const bool is_answer = !log.has_blank_prompt && from.line == sess_line_with_prompt(log);
    if (is_answer && from.column >= log.prompt_length) // the question comes back with it
        lines.front().insert(0, log.text.lines.text(from.line), 0, std::size_t(log.prompt_length));
    return lines;
}

// The oldest first. Blank ones don't run, but those within a text that was pasted belong to it.
void take_changed_lines(session_log& log) {
    std::vector<std::u32string> waiting;
    int latest = -1;
    for (const int line : sess_changed_lines(log)) {
        const std::u32string& text = log.text.lines.text(line);
        const bool goes_on = line == latest + 1 && log.text.lines[line].marks & log_mark::inserted;
        if (!goes_on) waiting.clear();
        if (is_blank(text) && !goes_on) continue;
        latest = line;
        waiting.push_back(text);
        if (!is_blank(text)) std::ranges::move(std::exchange(waiting, {}), std::back_inserter(log.pending));
    }
}

void go_to_end_of_line(session_log& log, int line) {
    ed_set_cursor(log.text, {line, log.text.lines.length(line)});
    ed_show_cursor(log.text);
}

} // namespace

void sess_take_input(session_log& log) {
    sess_drop_reverted_lines(log);
    if (log.pending.empty()) std::ranges::move(selected_lines(log), std::back_inserter(log.pending));
    if (log.pending.empty() && sess_mend_block(log)) { // in a definition that is still being typed: nothing runs yet
        sess_forget_steps(log);
        return go_to_end_of_line(log, log.text.cursor.line + 1);
    }
    const std::vector<int> together = sess_group_lines(log, log.text.cursor.line);
    const bool is_complete = together.back() != log.head(); // while it is typed, even a blank next line is part of it
    if (log.pending.empty() && log.old_texts.empty() && together.size() > 1 && is_complete)
        sess_mark_group_changed(log, log.text.cursor.line);
    if (log.pending.empty()) take_changed_lines(log);
    if (log.pending.empty()) log.pending.push_back(log.text.lines.text(log.text.cursor.line));
    log.text.selection = {};
    sess_undo_all_changes(log);
    sess_forget_steps(log);
}

std::optional<std::u32string> sess_next_input_line(session_log& log) {
    if (log.pending.empty()) return {};
    std::u32string line = std::move(log.pending.front());
    log.pending.pop_front();
    sess_home(log);
    sess_set_line(log, log.head(), line);
    log.text.lines.set_marks(log.head(), log.text.lines[log.head()].marks | log_mark::typed);
    sess_keep_colours(log, log.head());
    log.written(U"\n");
    return line;
}

void sess_begin_typing(session_log& log, std::u32string_view offered, std::size_t cursor) {
    const std::u32string prompt = log.text.lines.text(log.head());
    log.prompt_length = int(prompt.size());
    log.has_blank_prompt = is_blank(prompt);
    if (!offered.empty()) sess_change_line(log, log.head(), prompt + std::u32string(offered));
    if (log.text.cursor.line == log.head()) // else the user is looking at older lines
        log.text.cursor = {log.head(), log.prompt_length + int(std::min(cursor, offered.size()))};
    for (text_watcher* const watcher : log.text.watchers) watcher->cursor_moved(); // they weren't told of output
}

// What was half typed stays to be read, above a fresh prompt.
void sess_reset_after_error(session_log& log) {
    log.pending.clear();
    sess_forget_steps(log);
    log.text.selection = {};
    const std::u32string typed = log.text.lines.text(log.head());
    sess_undo_all_changes(log);
    sess_set_line(log, log.head(), typed);
    sess_home(log);
}

void sess_keep_unfinished_lines(session_log& log) {
    std::vector<std::u32string> typed;
    for (const int line : sess_changed_lines(log))
        if (!is_blank(log.text.lines.text(line))) typed.push_back(log.text.lines.text(line));
    sess_undo_all_changes(log);
    std::ranges::move(typed, std::back_inserter(log.pending));
    while (sess_next_input_line(log)) {
    }
}

void sess_resize(session_log& log, int rows, int columns) {
    text_view& view = log.text.view;
    const bool showed_head = view.top + view.rows > log.head();
    const int at_bottom = std::max(0, log.text.lines.count() - rows);
    const int was_wide = view.columns;
    view.rows = rows;
    view.columns = columns;
    if (showed_head || view.top > at_bottom) view.top = at_bottom;
    if (was_wide != columns && cfg_options.auto_pw && !os_nobody_is_served()) sess_set_print_width(columns);
}

void sess_home(session_log& log) {
    log.text.selection = {};
    ed_set_cursor(log.text, {log.head(), std::max(log.prompt_length, log.output_column)});
    ed_scroll_to(log.text, std::max(0, log.text.lines.count() - log.text.view.rows), 0);
}

} // namespace zalvor
