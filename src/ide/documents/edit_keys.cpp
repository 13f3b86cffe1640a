/*
 * Carries out one command or typed character on a document. ed_key_command looks the code up in a
 * table of cursor moves, then tries the commands that copy, search, fix, save or close, then stops
 * at a locked text, and hands what is left to change_text. After a change it brings the cursor
 * into view and renews the name and caption where the change may have touched them. Two predicates
 * sort codes without needing a document, so a caller can decide before it sends one here. The sign
 * carries meaning throughout: a negative code is a command, any other is a character.
 */
#include "ide/documents/edit_keys.h"

#include "ide/documents/closing.h"
#include "ide/documents/code/code_commands.h"
#include "ide/documents/files/linked_files.h"
#include "ide/documents/fixing.h"
#include "ide/documents/look/document_marks.h"
#include "ide/documents/look/document_outline.h"
#include "ide/documents/names_at_cursor.h"
#include "ide/documents/newer_values.h"
#include "ide/documents/opening.h"
#include "ide/source/indentation.h"
#include "platform/windows/desktop/clipboard.h"
#include "platform/windows/screen.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/utf.h"
#include "session/keys/key_queue.h"
#include "session/text/align_comments.h"
#include "session/text/text_search.h"

#include <algorithm>

namespace zalvor {

namespace {

struct move_row {
    key_code code;
    cursor_move move;
    bool selects;
};
// ed_key_command searches this table before its switch and before it looks at the lock, so a code
// listed here works in a locked text too, and a case for it further down would not be reached.
constexpr move_row moves[] = {
    {keycmd::up_character, cursor_move::up, false},
    {keycmd::down_character, cursor_move::down, false},
    {keycmd::left_character, cursor_move::left, false},
    {keycmd::right_character, cursor_move::right, false},
    {keycmd::non_destructive_backspace, cursor_move::left, false},
    {keycmd::non_destructive_space, cursor_move::right, false},
    {keycmd::up_screen, cursor_move::page_up, false},
    {keycmd::down_screen, cursor_move::page_down, false},
    {keycmd::left_screen, cursor_move::page_left, false},
    {keycmd::right_screen, cursor_move::page_right, false},
    {keycmd::up_limit, cursor_move::text_start, false},
    {keycmd::down_limit, cursor_move::text_end, false},
    {keycmd::left_limit, cursor_move::line_start, false},
    {keycmd::right_limit, cursor_move::line_end, false},
    {keycmd::home, cursor_move::home, false},
    {keycmd::left_word, cursor_move::word_left, false},
    {keycmd::right_word, cursor_move::word_right, false},
    {keycmd::select_up, cursor_move::up, true},
    {keycmd::select_down, cursor_move::down, true},
    {keycmd::select_left, cursor_move::left, true},
    {keycmd::select_right, cursor_move::right, true},
    {keycmd::select_page_up, cursor_move::page_up, true},
    {keycmd::select_page_down, cursor_move::page_down, true},
    {keycmd::select_to_top, cursor_move::text_start, true},
    {keycmd::select_to_bottom, cursor_move::text_end, true},
    {keycmd::select_to_line_start, cursor_move::line_start, true},
    {keycmd::select_to_line_end, cursor_move::line_end, true},
    {keycmd::select_left_word, cursor_move::word_left, true},
    {keycmd::select_right_word, cursor_move::word_right, true},
};

void paste(document& shown) {
    // A clipboard without text leaves the document as it is, and the key still counts as handled.
    if (const auto text = os_clipboard_text()) ed_paste(shown.text, *text);
}

void find(document& shown, bool upwards) {
    const search_result found = ed_find_next(shown.text, upwards);
    // The blank at the end of the message tells that the search went downwards.
    if (found.outcome == search_outcome::none) return ed_message(&shown, upwards ? U" No Match" : U" No Match ");
    // A plain match needs nothing more. A wrapped one stores its place first, and the caption is
    // renewed whether or not the option lets the message show.
    if (found.outcome != search_outcome::wrapped) return;
    shown.wrapped_to = found.place;
    if (cfg_options.wrap_search_box) ed_message(&shown, U" Search wrapping");
    ed_update_caption(shown);
}

void replace_all(document& shown) {
    // Without a pattern nothing happens, not even a message; "No Match" is kept for a pattern that
    // replaced nothing.
    if (ed_search.pattern.find && ed_replace_all(shown.text) == 0) ed_message(&shown, U" No Match ");
}

void take_back(document& shown, bool redo) {
    // A step that was taken leaves the function here, so the message below shows only when the
    // history had none left in that direction.
    if (ed_undo_redo(shown.text, redo)) return ed_autoformat_column(shown);
    ed_message(&shown, redo ? U"There is no more redo history" : U"There is no more undo history");
}

void toggle_stop(document& shown) {
    const int line = shown.text.cursor.line;
    // The exclusive or flips the stop bit alone and passes the other marks of the line on as they
    // were; a second call flips it back.
    ed_set_line_markers(shown, line, shown.text.lines[line].marks ^ line_mark::stop);
}

// Whoever has mended a function wants the call that it failed in to go on.
void fix_and_resume(document& shown) {
    // An unchanged document skips the fixing, and a changed one that can't be fixed queues
    // nothing. The resume key goes into the input queue and is not carried out here, and the
    // document isn't touched after the fixing, which may have ended it.
    if (!shown.is_changed() || ed_fix_object(shown, keycmd::fix)) evt_push_input_key(keycmd::resume);
}

// Whatever changes the text. False: it is another command.
bool change_text(document& shown, key_code code) {
    edited_text& text = shown.text;
    switch (code) {
    case keycmd::destructive_space: ed_type_char(text, U' '); break;
    case keycmd::destructive_backspace: ed_backspace(text); break;
    case keycmd::delete_item: ed_delete_char(text, true); break;
    case keycmd::insert_item: ed_insert_blank(text); break;
    case keycmd::delete_selection: ed_delete_selection(text); break;
    case keycmd::delete_block: ed_delete_block_or_line(text); break;
    case keycmd::open: ed_open_line(text); break;
    case keycmd::tab:
        // Selected lines are shifted as a whole; only when there are none to shift does the key
        // act at the cursor. The flag tells the direction: false for Tab, true for Back Tab.
        if (!ed_shift_selected_lines(text, false)) ed_tab(text);
        break;
    case keycmd::back_tab:
        if (!ed_shift_selected_lines(text, true)) ed_back_tab(text);
        break;
    case keycmd::enter:
        // Both conditions are needed for the indentation of code. A character array with
        // auto_indent on goes to ed_enter, which is told by its flag to indent.
        if (cfg_options.auto_indent && is_one_of(shown.kind, code_kinds))
            src_enter_in_code(text, shown.code);
        else
            ed_enter(text, cfg_options.auto_indent != 0);
        // Enter in a line that had scrolled the view sideways should show the new line from its
        // start. In a view of 80 columns a cursor at column 4 brings column 0 back, while one at
        // column 80 leaves the view alone.
        if (text.cursor.column < text.view.columns) ed_scroll_to(text, text.view.top, 0); // behind a long line
        break;
    case keycmd::cut:
        // Copying has to come first, since the deletion takes away the selection that it reads.
        ed_copy_selection(shown.text);
        ed_delete_selection(text);
        break;
    case keycmd::paste:
    case keycmd::paste_ansi:
    case keycmd::paste_unicode: paste(shown); break;
    case keycmd::backward: take_back(shown, false); break;
    case keycmd::forward: take_back(shown, true); break;
    case keycmd::undo_all_changes: ed_reload_window(shown); break;
    case keycmd::repeat: ed_replace_one(text); break;
    case keycmd::replace_and_next:
    case keycmd::replace_and_previous:
        // Going down, the cursor steps over the replaced text, so that the search starts behind it
        // and doesn't find a match inside it: a length of 3 at column 5 leads to column 8. If
        // nothing was replaced, the cursor stays and the command is a plain search.
        if (const auto length = ed_replace_one(text); length && code == keycmd::replace_and_next)
            ed_set_cursor(text, {text.cursor.line, text.cursor.column + *length});
        find(shown, code == keycmd::replace_and_previous);
        break;
    case keycmd::repeat_all: replace_all(shown); break;
    case keycmd::reformat: ed_reformat(shown); break;
    case keycmd::toggle_localisation:
        if (!ed_toggle_localisation(shown)) os_beep();
        break;
    case keycmd::align_comments: ed_align_comments(text, ed_comment_range(shown), text.cursor.column); break;
    case keycmd::comment_out:
    case keycmd::uncomment: ed_comment_lines(shown, code == keycmd::comment_out); break;
    default:
        // Codes without a case end here. A negative one is refused, so that the caller learns it
        // isn't for documents; the others are typed, as 65 puts in an A.
        if (code < 0) return false;
        ed_type_char(text, char32_t(code));
    }
    return true;
}

} // namespace

bool ed_leads_elsewhere(key_code code) {
    constexpr key_code codes[] = {keycmd::next_window, keycmd::previous_window, keycmd::jump, keycmd::cycle_focus};
    return std::ranges::find(codes, code) != std::end(codes);
}

// Works by exclusion: a command that neither the first test nor the list names counts as one that
// may run code. A new editing command therefore has to be added to the list before it can be used
// while a line runs.
bool ed_may_run_code(key_code code) {
    if (sess_only_looks(code) || ed_leads_elsewhere(code)) return false;
    switch (code) {
    case keycmd::destructive_space:
    case keycmd::destructive_backspace:
    case keycmd::delete_item:
    case keycmd::insert_item:
    case keycmd::delete_selection:
    case keycmd::delete_block:
    case keycmd::open:
    case keycmd::tab:
    case keycmd::back_tab:
    case keycmd::enter:
    case keycmd::cut:
    case keycmd::paste:
    case keycmd::backward:
    case keycmd::forward:
    case keycmd::repeat:
    case keycmd::repeat_all:
    case keycmd::replace_and_next:
    case keycmd::replace_and_previous:
    case keycmd::toggle_insert:
    case keycmd::toggle_localisation:
    case keycmd::toggle_outline:
    case keycmd::matching_outline:
    case keycmd::toggle_breakpoint:
    case keycmd::align_comments:
    case keycmd::comment_out:
    case keycmd::uncomment:
    case keycmd::tag: return false;
    // Characters have codes from 0 upwards and are merely typed, so they give false.
    default: return code < 0;
    }
}

void ed_edit_name_from(document& shown, const std::u32string& line, text_place at) {
    // The refusal is tested before the mark is pushed, or going back would lead to a place that
    // was not left. The mark in turn comes before the opening, while the place to return to is
    // still the current one.
    if (shown.editing == name_editing::refused) return;
    ed_mark_push(shown);
    ed_edit_name(shown, line, std::size_t(at.column));
}

bool ed_key_command(document& shown, key_code code) {
    const auto row = std::ranges::find(moves, code, &move_row::code);
    if (row != std::end(moves)) {
        ed_move(shown.text, row->move, row->selects);
        if (row->move == cursor_move::home) ed_autoformat_column(shown);
        return true;
    }
    switch (code) {
    case keycmd::copy: ed_copy_selection(shown.text); return true;
    case keycmd::previous_location:
        // The beep tells that there is no earlier place to go back to.
        if (!ed_mark_pop()) os_beep();
        return true;
    case keycmd::edit:
        // The line goes along as a copy of its own, so it stays whole whatever the opening does to
        // the document.
        ed_edit_name_from(shown, std::u32string(shown.text.lines.text(shown.text.cursor.line)), shown.text.cursor);
        return true;
    case keycmd::select_all: ed_select_all(shown.text); return true;
    case keycmd::tag: ed_tag_block(shown.text); return true;
    case keycmd::next: find(shown, false); return true;
    case keycmd::previous: find(shown, true); return true;
    // This setting lies outside the document, so the switch between inserting and overwriting
    // holds for the other documents too.
    case keycmd::toggle_insert: ed_habits.inserts = !ed_habits.inserts; return true;
    case keycmd::toggle_outline: ed_toggle_fold(shown, shown.text.cursor.line); return true;
    case keycmd::matching_outline: ed_goto_matching(shown); return true;
    case keycmd::toggle_breakpoint: toggle_stop(shown); return true;
    case keycmd::clear_breakpoints: ed_clear_markers(shown); return true;
    // From here down to the closing commands the document may be gone after the call, so each case
    // returns without touching it again.
    case keycmd::fix:
    case keycmd::fix_and_stay: ed_fix_object(shown, code); return true;
    case keycmd::fix_and_exit: ed_close_window(shown, code); return true;
    case keycmd::resume: fix_and_resume(shown); return true;
    case keycmd::exit:
    case keycmd::quit:
    case keycmd::abort_changes: ed_close_window(shown, ed_confirm_closing(shown, code)); return true;
    case edcmd::close:
        // An unchanged document has nothing to ask about and closes as if its changes were given
        // up; for a changed one the answer of the user becomes the code to close with.
        ed_close_window(shown, shown.is_changed() ? ed_ask_close(shown) : keycmd::abort_changes);
        return true;
    case keycmd::save_file:
    case keycmd::save_file_as:
        // When saving gives false, the two steps below are left out and the key still counts as
        // handled.
        if (!(code == keycmd::save_file ? src_save_window(shown) : src_window_save_as(shown))) return true;
        ed_leave_value(shown);
        ed_follow_file_of(shown);
        return true;
    default: break;
    }
    // The commands that may work on a locked text have returned by now. Enter only moves down a
    // line, a character beeps, and other commands are swallowed without a sound; true keeps the
    // caller from looking for another use of the key.
    if (shown.locked != 0) {
        if (code == keycmd::enter)
            ed_move(shown.text, cursor_move::down);
        else if (code >= 0)
            os_beep(); // a character: this text stays as it is
        return true;
    }
    const bool names_may_change = shown.text.cursor.line == 0 || is_one_of(shown.kind, script_kinds) ||
                                  src_is_text_of_file(shown); // a new one becomes code
    // Kept for the comparison below, since the first change to an unchanged document has to show
    // in the caption.
    const bool was_changed = shown.is_changed();
    if (!change_text(shown, code)) return false;
    ed_show_cursor(shown.text);
    if (names_may_change) ed_follow_first_line(shown);
    if (names_may_change || shown.is_changed() != was_changed) ed_update_caption(shown);
    return true;
}

} // namespace zalvor
