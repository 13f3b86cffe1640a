/*
 * Records the user's edits that have not run yet by the line they hang on, not by line number, so
 * that they can be put back after the log has moved. Undo uses the same records: a log_step takes
 * one as it begins and one as it ends, and keeps the first if the lines differ. sess_take_back
 * then swaps the present state for a kept one. Steps and undo share log.undoing.
 */
#include "session/log/log_changes.h"

#include "session/log/session_log.h"

#include <algorithm>
#include <utility>

namespace zalvor {

namespace {

bool is_inserted(const session_log& log, int line) { return log.text.lines[line].marks & log_mark::inserted; }

// -1: it has left the log.
int place_of(const session_log& log, const text_line* wanted) {
    // Pointers are only compared here, never followed. A null one gives the prompt's line at once.
    int line = sess_line_with_prompt(log);
    while (wanted && line >= 0 && &log.text.lines[line] != wanted) --line;
    return line;
}

} // namespace

int sess_line_with_prompt(const session_log& log) {
    int line = log.head();
    while (line > 0 && is_inserted(log, line)) --line;
    return line;
}

log_changes sess_log_changes(const session_log& log) {
    log_changes all;
    const int prompt = sess_line_with_prompt(log);
    const auto name_of = [&](int line) { return line == prompt ? nullptr : &log.text.lines[line]; };
    const auto above = [&](int line) {
        while (line > 0 && is_inserted(log, line)) --line;
        return line;
    };
    int latest = -1;
    for (const int line : sess_changed_lines(log)) {
        const bool goes_on = std::exchange(latest, line) == line - 1 && !all.lines.empty();
        const std::u32string& text = log.text.lines.text(line);
        if (!is_inserted(log, line)) {
            all.lines.push_back({name_of(line), true, text});
            continue;
        }
        if (!goes_on) all.lines.push_back({name_of(above(line))});
        all.lines.back().below.push_back(text);
    }
    const int base = above(log.text.cursor.line);
    all.cursor = {name_of(base), log.text.cursor.line - base, log.text.cursor.column};
    return all;
}

void sess_put_back_changes(session_log& log, const log_changes& changes) {
    sess_undo_all_changes(log);
    // From the newest entry up, so that what is put in lies below the places still to be handled.
    // An entry whose line has left the log is dropped with its inserted lines.
    for (auto changed = changes.lines.rbegin(); changed != changes.lines.rend(); ++changed) {
        int line = place_of(log, changed->line);
        if (line < 0) continue;
        if (changed->is_changed) sess_change_line(log, line, changed->text);
        for (const std::u32string& text : changed->below) line = sess_insert_changed_line(log, line, text);
    }
    // Looked up only now, since the inserts have shifted line numbers.
    const int line = place_of(log, changes.cursor.line);
    log.text.selection = {};
    if (line >= 0) ed_set_cursor(log.text, {std::min(line + changes.cursor.below, log.head()), changes.cursor.column});
}

log_step::log_step(session_log& log, step_kind kind) : log_(log), kind_(kind) {
    // Only the outermost step takes a record and later files it; the kinds of inner ones have no
    // effect.
    if (log.undoing.depth++ > 0) return;
    sess_drop_reverted_lines(log);
    before_ = sess_log_changes(log);
}

log_step::~log_step() {
    log_undo& undoing = log_.undoing;
    if (--undoing.depth > 0) return;
    const log_changes now = sess_log_changes(log_);
    // Both exchanges must run even if nothing changed, so that a whole step in between ends the
    // word.
    const bool is_behind_word = std::exchange(undoing.typed_to, now.cursor) == before_.cursor;
    const bool was_typing = std::exchange(undoing.goes_on, kind_ != step_kind::whole);
    const bool goes_on = was_typing && kind_ == step_kind::types_on && is_behind_word;
    if (goes_on || now.lines == before_.lines) return;
    constexpr std::size_t most_steps = 200;
    undoing.redo.clear();
    undoing.undo.push_back(std::move(before_));
    if (undoing.undo.size() > most_steps) undoing.undo.pop_front();
}

void sess_take_back(session_log& log, bool again) {
    log_undo& undoing = log.undoing;
    auto& from = again ? undoing.redo : undoing.undo;
    if (from.empty()) return;
    (again ? undoing.undo : undoing.redo).push_back(sess_log_changes(log));
    const log_changes wanted = std::move(from.back());
    from.pop_back();
    // Typing after this begins a step of its own and cannot join one that was just taken off.
    undoing.goes_on = false;
    sess_put_back_changes(log, wanted);
    ed_show_cursor(log.text);
}

void sess_forget_steps(session_log& log) {
    log.undoing.undo.clear();
    log.undoing.redo.clear();
    log.undoing.goes_on = false;
}

} // namespace zalvor
