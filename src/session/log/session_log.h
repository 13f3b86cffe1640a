// The log of a session with a window: all that was typed and answered, the newest line last. It lies outside the
// workspace and draws nothing. Whoever shows it is a session_face: it reads the text, and sends keys to the one queue.
//
// Old lines can be changed like any text. What the user changes is a copy: Enter runs it, or all that were changed, the
// oldest first, and the old lines stand there again. A script or a plain terminal keeps no log.
#pragma once

#include "session/coloured_line.h"
#include "session/keys/key_commands.h"
#include "session/log/log_changes.h"
#include "session/session_face.h"
#include "session/text/text_edit.h"

#include <deque>
#include <unordered_map>

namespace zalvor {

// What is known of a line, among its marks. Noted and saved lines are in the files that kept_session.h tells of.
namespace log_mark {
constexpr std::uint8_t written = 1, changed = 2, inserted = 4, typed = 8, first_of_session = 16, noted = 32, saved = 64;
}

using line_group = std::uint16_t; // of lines that were typed as one; 0: none

struct session_log final : session_face, text_watcher {
    explicit session_log(std::size_t most_bytes = 1 << 23);

    edited_text text; // as the user sees it, with his changes; cursor, selection and scrolling are here too
    std::unordered_map<const text_line*, std::u32string> old_texts; // of the changed lines
    std::deque<std::u32string> pending; // lines that run one after the other before any key is read
    bool pasted_at_prompt = false;      // the pending lines: its blanks before them are no part of an answer

    log_undo undoing;

    std::int64_t oldest_number = 0; // of the oldest line: the others keep theirs when it goes, or older ones come

    const std::size_t most_bytes; // the oldest lines make room
    std::size_t bytes = 0;        // of all lines, without the user's changes
    int output_column = 0;        // on the newest line
    int prompt_length = 0;        // on the newest line; what stands behind it is being typed
    bool has_blank_prompt = true; // which the typed text may replace
    bool was_told = false;        // the faces know of a change, and none has drawn since

    std::unordered_map<const text_line*, line_group> groups;
    line_group latest_group = 0;
    bool groups_output = false;    // what comes joins the latest group
    bool block_was_mended = false; // by sess_mend_block: whoever collects the lines has to read them again
    bool oldest_goes_on = false;   // the oldest line's group began in lines that are still to be read

    int head() const { return text.last_line(); } // the newest line, where output appends

    void mark_changed(int line); // its text is about to be another one: the old one is kept

    void written(std::u32string_view more) override;
    int columns() const override { return text.view.columns; }
    void line_opened(int line) override;
    void lines_changed(line_range, int) override;
    void cursor_moved() override;
    void scrolled() override;
};

void sess_log_seen(); // a face draws now; of what comes from now on it is told again

// ---- lines. An inserted one vanishes with its change.
int sess_insert_line(session_log& log, int above, std::u32string_view text = {});    // answers where it stands
int sess_insert_changed_line(session_log& log, int above, std::u32string_view text); // as if the user had
void sess_delete_line(session_log& log, int line);
void sess_set_line(session_log& log, int line, std::u32string_view text);    // for good
void sess_change_line(session_log& log, int line, std::u32string_view text); // as if the user had
std::vector<int> sess_changed_lines(const session_log& log);                 // from the oldest on
int sess_line_with_prompt(const session_log& log);    // the newest, but for those that the user has put in below it
bool sess_drop_line_edit(session_log& log, int line); // false: it wasn't changed
void sess_keep_line_edit(session_log& log, int line); // a changed one stays so, for good
void sess_undo_all_changes(session_log& log);
struct older_line {
    std::u32string text = {};
    bool was_typed = false;
    bool goes_on = false; // the line above is in the same group
};
void sess_add_older_lines(session_log& log, const std::vector<older_line>& lines); // above all others
void sess_clear_log(session_log& log);
std::size_t sess_size_of(std::u32string_view line); // of the log's limit
std::vector<std::u32string> sess_log_lines(const session_log& log,
                                           int newest = -1); // the oldest of them first; -1: all

// ---- groups. A block is what is typed over several lines before it runs, such as a function. Its lines are a group.
// with_latest_line: when a group starts the line above the newest joins it, too; when it stops the newest leaves it.
namespace group_control {
enum : unsigned { start = 1, stop = 2, with_latest_line = 4 };
}
void sess_group_older_lines(session_log& log, const std::vector<older_line>& lines); // the oldest ones of the log
line_group sess_group_control(session_log& log, unsigned what);      // answers the number of a group that starts
bool sess_goes_on_group(const session_log& log, int line);           // the line above is in the same one
std::vector<int> sess_group_lines(const session_log& log, int line); // the line alone, when it has none
void sess_mark_group_changed(session_log& log, int line);
// Takes back the changes that the user has taken back himself: a line that reads as before doesn't run with the others
// once the cursor has left it. Of a group all lines must read as before.
void sess_drop_reverted_lines(session_log& log);
// While a block is being typed: changes that the user has made in its earlier lines become part of it. True: the cursor
// is in one of those lines.
bool sess_mend_block(session_log& log);
std::vector<std::u32string> sess_lines_of_block(const session_log& log); // what has been typed of the latest block

// For the column in front of the text that a session has when functions are defined line by line: where groups begin
// and end, and which lines are changed.
struct margin_mark {
    char32_t mark;
    colour_class colour;
};
margin_mark sess_margin_mark(const session_log& log, int line);

// ---- input
namespace logcmd { // commands of the log beside those of key_commands.h
enum : key_code { take_back = -87030, do_again = -87031, paste_dropped = -87032 };
}
bool sess_key(session_log& log, key_code code);                   // true: lines wait to be run
void sess_type_text(session_log& log, std::u32string_view typed); // of one line, whole
void sess_paste(session_log& log, std::u32string_view pasted);
void sess_move_text(session_log& log, text_place to, bool copies); // the selected text
bool sess_delete_selection(session_log& log);                      // false: nothing is selected
void sess_delete_block(session_log& log); // takes the selected text, or the cursor's line, out of the log: asks first
void sess_take_input(session_log& log);   // Enter: the selected text, else all changed lines, else the cursor's
std::optional<std::u32string> sess_next_input_line(session_log& log); // its echo ends the log
void sess_reset_after_error(session_log& log);
void sess_keep_unfinished_lines(session_log& log); // what was typed and never run becomes the log's latest lines

// A prompt stands on the newest line, and typing begins.
void sess_begin_typing(session_log& log, std::u32string_view offered = {},
                       std::size_t cursor = std::u32string_view::npos);

// ---- the view
void sess_resize(session_log& log, int rows, int columns); // ⎕PW follows when the user wants it
void sess_home(session_log& log);                          // to the line that is being typed

} // namespace zalvor
