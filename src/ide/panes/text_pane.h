// A window full of text in cells of one size: log, editor, tracer and form screens are shown by it. The pane keeps no
// text. It asks its source for the rows in view when it paints, and hands it what the user does; the source tells it
// what has changed.
//
// Rows are counted from the top of the view, lines and columns from the start of the text.
#pragma once

#include "ide/colours/schemes.h"
#include "ide/panes/pane_keys.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/desktop/dialog.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/window.h"
#include "session/completion/auto_complete.h"
#include "session/completion/value_tips.h"
#include "session/keys/key_commands.h"
#include "session/text/text_undo.h"

#include <atomic>

namespace zalvor {

struct cell_count {
    int rows = 0, columns = 0;
    bool operator==(const cell_count&) const = default;
};

// For a scroll bar: `first` of `all` rows or columns is the first in view.
struct text_reach {
    int first = 0, all = 0;
};

enum class caret_shape { none, underline, bar };

// Text is selected where the user last did something: Ctrl+C copies it. Any thread may ask.
inline std::atomic<bool> pane_holds_selection = false;

class pane_source {
  public:
    virtual ~pane_source() = default;

    virtual void painting() {} // its rows will be asked for now

    // What there is to see.
    virtual coloured_line row(int in_view, text_range columns) = 0; // shorter where the line is
    virtual int lines() const = 0;                                  // of the whole text
    virtual std::int64_t oldest_number() const { return 0; }        // of its first line: a log's others keep theirs
    virtual int line_at(int row) const = 0;                         // negative above the text
    virtual int row_of(int line) const = 0;
    virtual int line_seen_at(int row) const { return line_at(row); } // when he clicked there
    virtual int left_column() const = 0;
    virtual text_reach reach(direction along) const = 0;
    virtual const colour_set& colours() const { return ide_colours(colours_for::editor); }
    virtual colour_class plain() const { return colour_class::background; } // of what no row covers
    virtual text_place cursor() const = 0;
    virtual caret_shape shape() const { return caret_shape::bar; }
    virtual text_selection selection() const { return {}; }
    virtual std::u32string selected_text() const { return {}; } // lines end in a line feed

    // What its words mean. The word at the cursor is completed; `how` has bits of completing::context.
    virtual completion_offer complete(std::uint32_t /*how*/) { return {}; }
    virtual std::u32string_view text_of(int /*line*/) const { return {}; }
    virtual std::optional<value_tip> value_at(text_place) { return {}; }

    // What a key means here: a command, the characters that it types, or nothing.
    virtual std::vector<key_code> codes_of(const msg::key_down& press) const { return swin_key_codes(press); }

    // What the user does. A code is a command or a character: the pane has looked up what the key means.
    virtual void key(key_code code) = 0;
    virtual void paste(std::u32string_view text) = 0; // at the cursor
    virtual void click(text_place at, int clicks) = 0;
    virtual void paste_at(text_place at, std::u32string_view text) { // by the middle button
        click(at, 1);
        paste(text);
    }
    virtual void select(const text_selection& /*wanted*/) {}
    virtual void drop_selection(text_place /*at*/, bool /*copies*/) {} // the selected text, dragged there
    virtual void scroll(direction along, scroll_action action, int proposed) = 0;
    virtual void fitted(cell_count /*whole cells in view*/) {}
    virtual void ask_menu(point /*on_screen*/) {} // by the right button or the menu key
    virtual void ask_help() {}                    // on the word at the cursor
    virtual void focus_changed(bool /*gained*/) {}

    // Left of the text there may be a margin, so many pixels wide, which the source draws and serves.
    virtual int margin() const { return 0; }
    virtual void paint_margin(canvas& /*on*/, rect /*place*/, int /*row*/) {}
    virtual void paint_row_end(canvas& /*on*/, rect /*row*/, int /*row*/) {} // over the text, at the right edge
    virtual void press_margin(const msg::mouse_down& /*press*/, int /*row*/) {}
};

// A plain window; its plan says which scroll bars it has. None without a display. It holds its source while it lives.
window_id pane_create(window_plan plan, std::shared_ptr<pane_source> source);
pane_source* pane_source_of(window_id window); // null: it is no pane
window_id pane_with_last_focus();              // where commands from menus and dialogs go
window_id pane_box_owner(window_id pane);      // a box about its text stands before the dialog that one works in
std::optional<box_choice> pane_ask(window_id pane, const message_box_plan& plan); // nothing: the user has left it

// What a source tells its pane. Harmless for any other window.
void win_invalidate_lines(window_id pane, int first_row, int last_row);
void win_invalidate_from_row(window_id pane, int row);
void win_update_caret(window_id pane);                              // also when only its shape is another one
void pane_selection_changed(window_id pane, bool is_whole = false); // whole: the desktop hears of it at once

cell_count pane_fit(window_id pane);                    // the whole cells in view
extent pane_size_for(window_id pane, cell_count cells); // with its edge and its scroll bars
rect pane_cell_rect(window_id pane, text_place at);     // in its client area, also when that is out of view
text_place pane_cell_at(window_id pane, point at);      // a column left of the text is negative

// On the screen, for a window that belongs to that place: below its line, or above it where the screen ends.
rect pane_place_beside(window_id pane, text_place at, extent size);

} // namespace zalvor
