// A text that can be edited, and what keys do to it. Whoever shows it watches it; whoever wants to know what it stands
// for asks the document.
#pragma once

#include "session/text/text_undo.h"
#include "session/text/text_view.h"

namespace zalvor {

// How the user likes to type, in all texts.
struct typing_habits {
    bool inserts = true; // or strikes over. All else is an option: see runtime/settings/session_options.h
};
extern typing_habits ed_habits;

struct text_watcher {
    virtual ~text_watcher() = default;
    virtual void line_opened(int /*line*/) {}                      // typing changes it next; it still has its old text
    virtual void lines_changed(line_range /*was*/, int /*now*/) {} // so many lines stand there now
    virtual void cursor_moved() {}                                 // or the selection
    virtual void scrolled() {}                                     // or folded
};

struct edited_text {
    edited_text();
    edited_text(const edited_text&) = delete;
    edited_text& operator=(const edited_text&) = delete;

    text_lines lines; // never none
    text_history history;
    text_view view;
    text_place cursor, home; // home: the place of the cursor when the text was opened
    text_selection selection;
    std::vector<text_watcher*> watchers;

    // Whole lines that the user has tagged, down or up from the first to the last.
    struct line_block {
        int from = 0, to = 0;
        bool exists = false, extends = false; // with the cursor
    } block;

    std::uint64_t revision = 0; // another one after each change
    std::uint64_t state = 0;    // another one after a change, but undo and redo bring back the old ones
    bool can_grow = true;       // by moving down from its last line
    // While the last line is there only because the cursor has moved down onto it: where the cursor came from. That
    // line goes again unless something is typed there.
    std::optional<text_position> phantom_from;

    text_position position() const { return {cursor, selection}; }
    int last_line() const { return lines.count() - 1; }
};

// All that is changed while one of these lives is one step of undo.
class edit_step {
    edited_text& text_;

  public:
    explicit edit_step(edited_text& text);
    ~edit_step();
    edit_step(const edit_step&) = delete;
    edit_step& operator=(const edit_step&) = delete;
};

// ---- lines
void ed_replace_lines(edited_text& text, line_change change);
void ed_install_lines(edited_text& text,
                      line_list lines); // another text: without undo, with the cursor where it can be
void ed_delete_lines(edited_text& text, int first, int count);
void ed_delete_block_or_line(edited_text& text);
void ed_open_line(edited_text& text);            // a new line for the cursor: below its own, or above an empty one
int ed_strip_trailing_blanks(edited_text& text); // for good; answers the number of lines up to the last with text
void ed_change_line(edited_text& text, int line, std::u32string now); // its text; it keeps its marks
void ed_commit_line(edited_text& text);                               // what is typed from now on is a new step

// ---- characters
void ed_type_char(edited_text& text, char32_t c);
void ed_delete_char(edited_text& text, bool joins); // joins: at the end of a line the next one comes up
void ed_backspace(edited_text& text);
void ed_insert_blank(edited_text& text);
void ed_tab(edited_text& text);
void ed_back_tab(edited_text& text);
bool ed_shift_selected_lines(edited_text& text, bool back); // by a tab stop. False: no more than one is selected
void ed_enter(edited_text& text, bool indents);
std::u32string ed_cut_line_at_cursor(edited_text& text); // answers what stood behind the cursor

// ---- the cursor
enum class cursor_move {
    up,
    down,
    left,
    right,
    page_up,
    page_down,
    page_left,
    page_right,
    text_start,
    text_end,
    line_start,
    line_end,
    word_left,
    word_right,
    home
};
void ed_set_cursor(edited_text& text, text_place place); // keeps the selection
void ed_drop_phantom_line(edited_text& text);
void ed_move(edited_text& text, cursor_move move, bool selects = false);
int ed_word_left(std::u32string_view line, int column);
int ed_word_right(std::u32string_view line, int column);
void ed_show_cursor(edited_text& text, bool centred = false);
void ed_scroll_to(edited_text& text, int top, int left);

// ---- selections and the block of tagged lines
void ed_select(edited_text& text, const text_selection& selection); // and put the cursor at its end
void ed_select_nothing(edited_text& text);
void ed_select_all(edited_text& text);
void ed_clear_selection_and_block(edited_text& text);
line_range ed_selected_lines(const edited_text& text);                    // or the cursor's
text_range ed_selected_columns(const edited_text& text, int line);        // of a line that the selection reaches
std::u32string ed_selected_text(const edited_text& text);                 // its lines joined by line feeds
void ed_copy_selection(const edited_text& text);                          // to the clipboard, if there is one
inline std::string (*ed_selection_as_html)(const edited_text&) = nullptr; // where a window shows its colours
bool ed_delete_selection(edited_text& text);
void ed_tag_block(edited_text& text); // begins a block; the next call ends it at the cursor, and the third drops it
line_range ed_tagged_lines(const edited_text& text); // none: without a block

// ---- other text
void ed_paste(edited_text& text, std::u32string_view pasted); // in place of the selection; the cursor goes behind it

// Puts a text in at a place and selects it. When it comes from here the selected text goes.
void ed_move_text(edited_text& text, text_place to, std::u32string_view moved, bool comes_from_here);

// ---- taking back. False: there is nothing.
bool ed_undo_redo(edited_text& text, bool redo);

} // namespace zalvor
