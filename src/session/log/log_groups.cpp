// Lines of the log that belong together, such as those of a definition that was typed line by line: a change to one
// offers them all again, and Enter runs them all.
#include "session/log/session_log.h"

#include <algorithm>

namespace zalvor {

static line_group next_group(session_log& log) {
    // Should the number wrap round to 0, it is raised once more.
    if (++log.latest_group == 0) ++log.latest_group; // 0 is none
    return log.latest_group;
}

line_group sess_group_control(session_log& log, unsigned what) {
    const auto set = [&](int line, line_group group) {
        // The guard is for a log with a single line, where head() - 1 is -1. Groups are kept by
        // the line's address, so they hold when line numbers shift.
        if (line >= 0) log.groups[&log.text.lines[line]] = group;
    };
    log.groups_output = what & group_control::start;
    if (!log.groups_output) {
        if (what & group_control::with_latest_line) log.groups.erase(&log.text.lines[log.head()]);
        return 0;
    }
    next_group(log);
    if (what & group_control::with_latest_line) set(log.head() - 1, log.latest_group);
    set(log.head(), log.latest_group);
    return log.latest_group;
}

static line_group sess_group_of(const session_log& log, int line) {
    const auto group = log.groups.find(&log.text.lines[line]);
    return group == log.groups.end() ? 0 : group->second;
}

// False for the first line of a group. Only neighbours are compared, so a line with another number
// splits a group in two.
bool sess_goes_on_group(const session_log& log, int line) {
    const line_group group = sess_group_of(log, line);
    return group != 0 && line > 0 && sess_group_of(log, line - 1) == group;
}

// The log is read from its file in pieces, the newest first. When a group begins in an older piece, its lines there
// join it as they come.
void sess_group_older_lines(session_log& log, const std::vector<older_line>& lines) {
    // The older lines must already stand at the top of the log, with the same indexes as in the
    // list. Going upwards, a line joins the one below if that one goes on. Marks of false, true,
    // true from the top give 2 a new number, which 1 and then 0 take over.
    bool goes_on_below = log.oldest_goes_on;
    for (int line = int(lines.size()) - 1; line >= 0; --line) {
        const bool goes_on = lines[std::size_t(line)].goes_on;
        if (goes_on_below)
            log.groups[&log.text.lines[line]] = sess_group_of(log, line + 1);
        else if (goes_on)
            log.groups[&log.text.lines[line]] = next_group(log);
        goes_on_below = goes_on;
    }
    // Tells the next older piece whether its last line belongs to the group at the top here.
    log.oldest_goes_on = goes_on_below;
}

std::vector<int> sess_group_lines(const session_log& log, int line) {
    const line_group group = sess_group_of(log, line);
    // A line without a group comes back alone, so the result is never empty and callers may take
    // its front and back.
    if (group == 0) return {line};
    int first = line, last = line;
    while (sess_goes_on_group(log, first)) --first;
    while (last < log.head() && sess_goes_on_group(log, last + 1)) ++last;
    std::vector<int> lines;
    for (int i = first; i <= last; ++i) lines.push_back(i);
    return lines;
}

margin_mark sess_margin_mark(const session_log& log, int line) {
    const bool is_changed = log.text.lines[line].marks & log_mark::changed;
    const std::vector<int> group = sess_group_lines(log, line);
    const bool is_grouped = sess_group_of(log, line) != 0;
    const colour_class unchanged = is_grouped ? colour_class::comment : colour_class::session;
    // The order counts, as later tests overwrite earlier ones. Three lines give ┌, │ and └; a
    // single one would end as └, so the last test gives it a dot or a space.
    char32_t mark = U'│';
    if (line == group.front()) mark = U'┌';
    if (line == group.back()) mark = U'└';
    if (group.size() == 1) mark = is_changed && !is_grouped && line != log.head() ? U'∙' : U' ';
    return {mark, is_changed ? colour_class::error : unchanged};
}

void sess_mark_group_changed(session_log& log, int line) {
    // The whole group is offered again, even if just one of its lines was touched.
    for (const int other : sess_group_lines(log, line)) log.mark_changed(other);
}

void sess_drop_reverted_lines(session_log& log) {
    const auto reads_as_before = [&](int line) {
        const auto old = log.old_texts.find(&log.text.lines[line]);
        // Spaces at the end do not count. For a blank text npos + 1 is 0, so it compares as empty.
        const auto end = [](std::u32string_view text) { return text.find_last_not_of(U' ') + 1; };
        const std::u32string_view now = log.text.lines.text(line);
        return old != log.old_texts.end() && now.substr(0, end(now)) == old->second.substr(0, end(old->second));
    };
    const auto is_inserted = [&](int line) {
        return line >= 0 && line <= log.head() && log.text.lines[line].marks & log_mark::inserted;
    };
    int latest = -1;
    for (const int line : sess_changed_lines(log)) {
        // The group of an earlier line in this loop has covered this one already.
        if (line <= latest) continue;
        // A group is dropped only as a whole, when all its lines read as before; one real change
        // keeps them all. While a block is still being typed, each line is judged alone.
        const std::vector<int> together = log.groups_output ? std::vector{line} : sess_group_lines(log, line);
        const int first = together.front(), cursor = log.text.cursor.line;
        latest = together.back();
        // Lines put in next to these hang on them, so the edit stays. It also stays while the
        // cursor is there, since the user may be about to type on.
        const bool has_more_lines = is_inserted(first - 1) || is_inserted(first) || is_inserted(latest + 1);
        const bool has_cursor = cursor >= first && cursor <= latest;
        if (!has_more_lines && !has_cursor && std::ranges::all_of(together, reads_as_before))
            for (const int reverted : together) sess_drop_line_edit(log, reverted);
    }
}

// While a definition, or another block, is typed line by line, the user may go back and change its earlier lines in the
// log. Here such changes become part of the block.
bool sess_mend_block(session_log& log) {
    if (!log.groups_output) return false;
    const auto above_inserted = [&](int line) {
        while (line > 0 && log.text.lines[line].marks & log_mark::inserted) --line;
        return line;
    };
    const int prompt = above_inserted(log.head());
    // An inserted line is judged by the line it hangs on. What hangs on the prompt is still being
    // typed and is left out.
    const auto is_older = [&](int line) {
        const int base = above_inserted(line);
        return base != prompt && sess_group_of(log, base) == log.latest_group;
    };
    for (const int line : sess_changed_lines(log)) {
        if (!is_older(line)) continue;
        sess_keep_line_edit(log, line);
        // A line that was put in needs the block's number, too: sess_lines_of_block stops at the
        // first line without it.
        log.groups[&log.text.lines[line]] = log.latest_group;
        log.block_was_mended = true;
    }
    // Tells whether the cursor is in the earlier part of the block, whether or not anything was
    // changed there.
    return is_older(log.text.cursor.line);
}

std::vector<std::u32string> sess_lines_of_block(const session_log& log) {
    std::vector<std::u32string> typed;
    // Goes up from the newest line to the first one outside the group. Lines in between that were
    // not typed, such as output, are passed over. Collected from the newest on, the texts are then
    // turned round into the order of typing.
    for (int line = log.head(); line >= 0 && sess_group_of(log, line) == log.latest_group; --line)
        if (log.text.lines[line].marks & log_mark::typed) typed.push_back(log.text.lines.text(line));
    std::ranges::reverse(typed);
    return typed;
}

} // namespace zalvor
