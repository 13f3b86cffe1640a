/*
 * Translates key codes into edits and cursor moves on the line that is being typed.
 * ed_input_line_key passes each key on to the general editing functions, but holds back those uses
 * that would reach another line. Text that is cut goes through ed_cut_off, from where the paste
 * key takes it again.
 */
#include "session/text/input_line.h"

#include "session/io.h"
#include "session/text/text_edit.h"

namespace zalvor {

namespace {

// With `      a←1` this is 6, the column of the `a`. A line of blanks has no such place, so the
// prompt's column stands in.
int first_column_typed(std::u32string_view line) {
    const std::size_t first = line.find_first_not_of(U' ');
    return first == line.npos ? sess_prompt_column() : int(first);
}

} // namespace

int sess_prompt_column() { return io.no_prompt ? 0 : 6; }

// On a terminal it has one blank more than the prompt of a first line. A window marks further lines in its margin.
std::u32string le_blank_prompt() {
    constexpr int one_further = 7;
    if (io.no_prompt) return {};
    return std::u32string(std::size_t(sess_log() ? sess_prompt_column() : one_further), U' ');
}

bool ed_input_line_key(edited_text& text, key_code code) {
    const int line = text.cursor.line, column = text.cursor.column;
    const std::u32string& typed = text.lines.text(line);
    const int length = int(typed.size());
    // The selection goes first, so that a plain move leaves nothing marked. `to` may lie behind
    // the end of the text; the gap is filled with blanks when a character is typed there.
    const auto go = [&](int to) {
        text.selection = {};
        ed_set_cursor(text, {line, to});
        return true;
    };
    switch (code) {
    case keycmd::right_word: return go(ed_word_right(typed, column));
    case keycmd::left_word: return go(ed_word_left(typed, column));
    case keycmd::end_of_line:
    case keycmd::right_limit: return go(length);
    case keycmd::start_of_line:
    case keycmd::left_limit: return go(first_column_typed(typed));
    case keycmd::non_destructive_space:
    case keycmd::right_character: return go(column + 1);
    case keycmd::non_destructive_backspace:
    case keycmd::left_character: return go(std::max(0, column - 1));
    case keycmd::destructive_backspace:
        if (column > 0) ed_backspace(text); // and never join it to the line above
        return true;
    // `false` keeps a deletion at the end of the line from pulling up the line below.
    case keycmd::delete_item: ed_delete_char(text, false); return true;
    case keycmd::insert_item: ed_insert_blank(text); return true;
    case keycmd::tab:
        if (text.selection.from().line == text.selection.to().line) ed_tab(text); // else it would replace the lines
        return true;
    case keycmd::back_tab: ed_back_tab(text); return true;
    // The whole line is cut from column 0, but the result is dropped, so ed_cut_off still holds
    // what was cut before.
    case keycmd::initialize_session:
        go(0);
        if (length > 0) ed_cut_line_at_cursor(text);
        return true;
    case keycmd::cut: ed_cut_off = ed_cut_line_at_cursor(text); return true;
    case keycmd::paste: ed_paste(text, ed_cut_off); return true;
    case keycmd::destructive_space: ed_type_char(text, U' '); return true;
    default:
        // Positive codes without a case of their own are taken as characters. For the rest the
        // caller gets false and can deal with the key itself.
        if (code > 0 && code != keycmd::no_key) {
            ed_type_char(text, char32_t(code));
            return true;
        }
        return false;
    }
}

} // namespace zalvor
