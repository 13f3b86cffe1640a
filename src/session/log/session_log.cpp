/*
 * Keeps the lines of the log, the former texts of those the user is changing, and the count of
 * bytes they take. Lines come and go through replace_lines, which keeps cursor, view, groups and
 * count in step. A text is altered either for good by sess_set_line or for the time being by
 * sess_change_line, which first saves the old one in old_texts. Until such an edit is dropped or
 * kept, the count goes by the old text. Output arrives in written, which takes back open edits,
 * adds to the head and at last drops the oldest lines if there are too many bytes.
 */
#include "session/log/session_log.h"

#include "session/display/overstrike.h"
#include "session/streams/session_stream.h"
#include "session/text/input_line.h"

#include <algorithm>
#include <utility>

namespace zalvor {

namespace {

std::unique_ptr<text_line> new_line(std::u32string_view text, std::uint8_t marks) {
    auto line = std::make_unique<text_line>();
    line->text = text;
    line->marks = marks;
    return line;
}

bool shows_head(const edited_text& text) { return text.view.top + text.view.rows > text.last_line(); }

// Cursor, selection and view stay with their lines when others come or go above them.
void follow_lines(edited_text& text, int first, int count, int now) {
    const auto follow = [&](int& line) {
        if (line >= first + count)
            line += now - count;
        else if (line >= first + now)
            line = std::max(first + now - 1, 0);
    };
    follow(text.cursor.line);
    follow(text.selection.anchor.line);
    follow(text.selection.end.line);
    follow(text.view.top);
    text.view.top =
        std::clamp(text.view.top, 0, std::max(0, text.lines.count() - text.view.rows)); // none is left blank
}

void replace_lines(session_log& log, int first, int count, line_list lines) {
    const int now = int(lines.size());
    ed_commit_line(log.text); // the number of the line that is being typed may mean another
    for (const auto& line : lines) log.bytes += sess_size_of(line->text);
    const line_change gone = log.text.lines.replace({first, count, std::move(lines)});
    // The maps have addresses of lines as keys, so the entries must go before gone frees the
    // lines. For a changed line the old text is taken off the count, as the edit was never added.
    for (const auto& line : gone.lines) {
        const auto old = log.old_texts.find(line.get());
        log.bytes -= sess_size_of(old == log.old_texts.end() ? line->text : old->second);
        if (old != log.old_texts.end()) log.old_texts.erase(old);
        log.groups.erase(line.get());
    }
    follow_lines(log.text, first, count, now);
    // Dropping five lines at the top raises the number of the oldest by five, and adding older
    // ones lowers it.
    if (first == 0) log.oldest_number += count - now;
}

// The lines in view and those below them stay, and changed ones with all that follow, as long as that is possible.
void make_room(session_log& log) {
    if (log.bytes <= log.most_bytes) return;
    const std::size_t wanted = log.most_bytes - log.most_bytes / 64; // not again for the next line
    // At more than twice the limit even changed lines and those in view may go, but never the
    // head.
    const bool is_urgent = log.bytes / 2 > log.most_bytes;
    const int most = is_urgent ? log.head() : std::min(log.text.view.top, log.head());
    const auto stays = [&](int line) { return !is_urgent && log.text.lines[line].marks & log_mark::changed; };
    std::size_t left = log.bytes;
    int count = 0;
    for (; count < most && left > wanted && !stays(count); ++count) left -= sess_size_of(log.text.lines.text(count));
    if (count > 0) replace_lines(log, 0, count, {});
}

void changed(session_log& log) {
    // The faces are told once, however many changes follow, until was_told is reset.
    if (std::exchange(log.was_told, true)) return;
    sess_tell_faces(&session_face::lines_changed, row_range{log.text.view.top, log.text.view.rows});
}

} // namespace

// The log watches its own text by address, so it must stay where it was made.
session_log::session_log(std::size_t most) : most_bytes(most) {
    text.history.is_kept = text.can_grow = false;
    text.watchers.push_back(this);
    text.lines.set_marks(0, log_mark::first_of_session);
}

void session_log::line_opened(int line) {
    if (groups_output) return mark_changed(line); // its group is still being typed
    if (!(text.lines[line].marks & log_mark::changed)) sess_mark_group_changed(*this, line);
}

// Saves the text at the first change only, so later edits can't overwrite it. The mark and the
// entry in old_texts belong together: sess_changed_lines stops its search by the number of
// entries.
void session_log::mark_changed(int line) {
    const text_line& opened = text.lines[line];
    if (opened.marks & log_mark::changed) return;
    old_texts[&opened] = opened.text;
    text.lines.set_marks(line, opened.marks | log_mark::changed);
}
void session_log::lines_changed(line_range, int) { changed(*this); }
void session_log::cursor_moved() { changed(*this); }
void session_log::scrolled() { changed(*this); }

int sess_insert_line(session_log& log, int above, std::u32string_view text) {
    line_list lines;
    lines.push_back(new_line(text, 0));
    replace_lines(log, above + 1, 0, std::move(lines));
    changed(log);
    return above + 1;
}

int sess_insert_changed_line(session_log& log, int above, std::u32string_view text) {
    const int line = sess_insert_line(log, above);
    // Marked while still blank, so that the old text is empty. The inserted mark set below makes
    // sess_drop_line_edit delete the line instead of emptying it.
    log.mark_changed(line);
    log.text.lines.edit(line, [&](std::u32string& blank) { blank = text; });
    log.text.lines.set_marks(line, log_mark::inserted | log_mark::changed);
    return line;
}

void sess_delete_line(session_log& log, int line) {
    const bool was_first = log.text.lines[line].marks & log_mark::first_of_session;
    replace_lines(log, line, 1, {});
    // The next line has moved up to this number and takes over the mark for where the session
    // begins.
    if (was_first && line <= log.head())
        log.text.lines.set_marks(line, log.text.lines[line].marks | log_mark::first_of_session);
    changed(log);
}

void sess_set_line(session_log& log, int line, std::u32string_view text) {
    log.bytes += text.size() * sizeof(char32_t) - log.text.lines.text(line).size() * sizeof(char32_t);
    log.text.lines.edit(line, [&](std::u32string& old) { old = text; });
    changed(log);
}

void sess_change_line(session_log& log, int line, std::u32string_view text) {
    log.line_opened(line);
    log.text.lines.edit(line, [&](std::u32string& old) { old = text; });
    changed(log);
}

std::vector<int> sess_changed_lines(const session_log& log) {
    // Searches from the end and stops once it has as many as old_texts holds, then turns them
    // round, so callers get them from top to bottom.
    std::vector<int> found; // most are near the end
    for (int line = log.head(); line >= 0 && found.size() < log.old_texts.size(); --line)
        if (log.text.lines[line].marks & log_mark::changed) found.push_back(line);
    std::ranges::reverse(found);
    return found;
}

bool sess_drop_line_edit(session_log& log, int line) {
    const text_line& edited = log.text.lines[line];
    const auto old = log.old_texts.find(&edited);
    if (old == log.old_texts.end()) return false;
    if (edited.marks & log_mark::inserted) {
        sess_delete_line(log, line);
        return true;
    }
    ed_commit_line(log.text);
    // The count of bytes needs no change here, as it went by the old text all along.
    log.text.lines.edit(line, [&](std::u32string& text) { text = std::move(old->second); });
    log.text.lines.set_marks(line, edited.marks & ~log_mark::changed);
    log.old_texts.erase(old);
    changed(log);
    return true;
}

// For changed lines only, since the entry in old_texts is used without a check. The new text now
// counts in place of the old: two characters more add 8 bytes.
void sess_keep_line_edit(session_log& log, int line) {
    const text_line& edited = log.text.lines[line];
    const auto old = log.old_texts.find(&edited);
    ed_commit_line(log.text);
    log.bytes += sess_size_of(edited.text) - sess_size_of(old->second);
    log.text.lines.set_marks(line, (edited.marks & ~(log_mark::changed | log_mark::inserted)) | log_mark::typed);
    log.old_texts.erase(old);
    changed(log);
}

void sess_undo_all_changes(session_log& log) {
    const std::vector<int> lines = sess_changed_lines(log);
    // From the bottom up, because dropping an inserted line changes the numbers of those below it.
    for (auto line = lines.rbegin(); line != lines.rend(); ++line) sess_drop_line_edit(log, *line);
}

void sess_add_older_lines(session_log& log, const std::vector<older_line>& lines) {
    line_list all;
    for (const older_line& line : lines)
        all.push_back(new_line(line.text, log_mark::written | (line.was_typed ? log_mark::typed : 0)));
    // Asked before the lines are added, when the answer still tells what the user was looking at.
    const bool showed_head = shows_head(log.text);
    replace_lines(log, 0, 0, std::move(all));
    sess_group_older_lines(log, lines);
    if (showed_head) log.text.view.top = std::max(0, log.text.lines.count() - log.text.view.rows);
    changed(log);
}

void sess_clear_log(session_log& log) {
    line_list fresh;
    fresh.push_back(new_line({}, log_mark::first_of_session));
    log.pending.clear();
    sess_forget_steps(log);
    // sess_home places the cursor by these two, so they must be 0 before it is called.
    log.output_column = log.prompt_length = 0;
    log.oldest_goes_on = false;
    replace_lines(log, 0, log.text.lines.count(), std::move(fresh));
    sess_home(log);
    changed(log);
}

std::size_t sess_size_of(std::u32string_view line) {
    constexpr std::size_t bytes_of_a_line = 136; // beside its characters
    return bytes_of_a_line + line.size() * sizeof(char32_t);
}

std::vector<std::u32string> sess_log_lines(const session_log& log, int newest) {
    const int count = log.text.lines.count();
    std::vector<std::u32string> lines;
    for (int line = newest < 0 ? 0 : std::max(0, count - newest); line < count; ++line)
        lines.push_back(log.text.lines.text(line));
    return lines;
}

// ---- output

namespace {

void put(session_log& log, std::u32string_view run) {
    const std::size_t column = std::size_t(log.output_column);
    log.text.lines.edit(log.head(), [&](std::u32string& line) {
        if (line.size() < column) line.resize(column, U' ');
        log.bytes += (std::max(line.size(), column + run.size()) - line.size()) * sizeof(char32_t);
        for (std::size_t i = 0; i < run.size() && column + i < line.size(); ++i) {
            char32_t& place = line[column + i];
            // A blank leaves the character under it alone. Two different ones are combined if
            // there is a sign for both; otherwise the new one wins.
            if (run[i] == U' ' || place == run[i]) continue;
            const char32_t combined = place == U' ' ? 0 : sess_overstrike_combine(place, run[i]);
            place = combined != 0 ? combined : run[i];
        }
        // Adds what reaches beyond the line: "cde" put at column 2 of "abc" leaves the c and
        // appends "de".
        if (column + run.size() > line.size()) line.append(run.substr(line.size() - column));
    });
    log.output_column += int(run.size());
}

void new_output_line(session_log& log) {
    line_list lines;
    lines.push_back(new_line({}, log_mark::written));
    replace_lines(log, log.head() + 1, 0, std::move(lines));
    if (log.groups_output) log.groups[&log.text.lines[log.head()]] = log.latest_group;
    log.output_column = log.prompt_length = 0;
}

} // namespace

// The user may look at older lines meanwhile, or copy some: only a view of the end follows the output. Old lines that
// he is changing stand there again.
void session_log::written(std::u32string_view more) {
    if (!old_texts.empty()) sess_undo_all_changes(*this);
    // Both are read before output adds lines, after which the old head would no longer be the last
    // line.
    const bool follows = shows_head(text), at_head = text.cursor.line == head();
    const bool is_folded = more.size() > 1 && more.ends_with(U'\n'); // whole lines of a value are as long as they are
    while (!more.empty()) {
        const std::size_t controls = std::ranges::find_if(more, [](char32_t c) { return c < U' '; }) - more.begin();
        std::u32string_view run = more.substr(0, controls);
        // At width 10 and column 8, a run of 5 puts 2 characters; the next round opens a line for
        // the other 3. Without a width nothing is folded, as a run cut to nothing would never be
        // used up.
        if (!is_folded && !run.empty() && text.view.columns > 0) { // a full line needs no more than its own end
            if (output_column >= text.view.columns) new_output_line(*this);
            run = run.substr(0, std::size_t(text.view.columns - output_column));
        }
        if (!run.empty()) put(*this, run);
        more.remove_prefix(run.size());
        if (more.empty() || more[0] >= U' ') continue;
        if (more[0] == U'\n') new_output_line(*this);
        // Erases nothing: what comes next is put over the character there.
        if (more[0] == U'\b') output_column = std::max(0, output_column - 1);
        if (more[0] == U'\t') put(*this, std::u32string(tab_width - std::size_t(output_column) % tab_width, U' '));
        more.remove_prefix(1); // all others are for terminals alone
    }
    if (at_head) text.cursor = {head(), output_column};
    if (follows) text.view.top = std::max(0, text.lines.count() - text.view.rows);
    // Comes after the view is set, since view.top decides which lines may go.
    make_room(*this);
    changed(*this);
}

} // namespace zalvor
