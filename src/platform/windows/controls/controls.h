// The stock controls: what can be asked of each, and what it tells its parent. Text, font and colours are set as for
// any window. Setters tell nobody, save that an edit always tells of a new text. Positions and items count from 0, a
// line break as one character; those out of range are cut back or ignored. To add a method, add a line here and a few
// in platform/qt/.
#pragma once

#include "platform/text_place.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/font.h"
#include "platform/windows/message.h"

#include <optional>

namespace zalvor {

class stock_control {
  public:
    virtual ~stock_control() = default;
    virtual extent preferred_size() const = 0;
};

// Null if the window is no such control. Good until the next message is sent.
stock_control* os_stock_control(window_id window);
template <class C> C* os_control(window_id window) { return dynamic_cast<C*>(os_stock_control(window)); }

// What a push button shows behind its caption, from its corner on.
struct button_face {
    image up = {}, down = {};
    bool says_all = false; // it has no frame and no caption
};

// push_button, command_link, check_box, radio_button. A click changes no check mark: its receiver does.
class button_control : public stock_control {
  public:
    virtual bool checked() const = 0;
    virtual void set_checked(bool on) = 0; // a push button stays down
    virtual void set_pressed(bool down) = 0;
    virtual void set_default(bool on) = 0;
    virtual void set_mark_at_right(bool on) = 0;
    virtual void set_alignment(std::optional<alignment> across) = 0; // of the caption; nothing: as usual
    virtual void set_picture(const image& picture) = 0;              // beside the caption
    virtual void set_face(const button_face& face) = 0;
    virtual void set_note(std::u32string_view text) = 0; // of a command link
    virtual void set_split(bool on) = 0;                 // a push button gets an arrow, which sends `dropping_down`
};

enum class bar_policy { never, when_needed, always };

struct edit_options {
    bool operator==(const edit_options&) const = default;
    bool read_only = false;
    int longest = 0; // that the user can make the text; 0: no limit
    std::u32string cue = {};
    alignment across = alignment::start;
    char32_t password = 0; // these two: line_edit only
    bool clear_button = false;
    bool wrap = true; // these three: text_edit only
    bar_policy horizontal_bar = bar_policy::never, vertical_bar = bar_policy::never;
};

enum class edit_command { undo, redo, cut, copy, paste, erase, select_all };

// line_edit, text_edit
class edit_control : public stock_control {
  public:
    virtual const edit_options& options() const = 0;
    virtual void set_options(const edit_options& options) = 0;
    virtual text_range selection() const = 0;  // from ≤ to
    virtual void select(text_range range) = 0; // the caret goes to `to`, and into view
    virtual void replace_selection(std::u32string_view text) = 0;
    virtual void perform(edit_command command) = 0;
    virtual bool can_undo() const = 0;
    virtual int position_at(point in_client) const = 0;
    virtual rect caret_rect() const = 0;
};

// list; and, with at most one item selected, the combos
class list_control : public stock_control {
  public:
    virtual int count() const = 0;
    virtual std::u32string item(int index) const = 0;
    virtual void set_items(const std::vector<std::u32string>& texts) = 0;
    virtual void replace_items(int first, int end, const std::vector<std::u32string>& with) = 0; // the others stay
    virtual void set_item_picture(int index, const image& picture) = 0;

    virtual std::vector<int> selected() const = 0;            // ascending
    virtual void select(const std::vector<int>& indices) = 0; // and no others; a combo's text follows
    virtual int item_height() const = 0;
    virtual int top_item() const = 0; // a list that drops down has none: 0
    virtual void set_top_item(int index) = 0;
};

struct list_options {
    bool several = false; // may be selected
    bool columns = false;
    int column_width = 0; // 0: as wide as need be
    bar_policy horizontal_bar = bar_policy::never, vertical_bar = bar_policy::when_needed;
};

class list_box_control : public list_control {
  public:
    virtual const list_options& options() const = 0;
    virtual void set_options(const list_options& options) = 0;
    virtual int current() const = 0; // that has the focus frame; -1: none
    virtual void set_current(int index) = 0;
    virtual int item_at(point in_client) const = 0; // -1: none
    virtual rect item_rect(int index) const = 0;
};

struct item_look {
    image picture = {}, selected_picture = {};
    image in_field = {}; // while it is the chosen one
    int indent = 0;      // in pixels
};

// drop_list, drop_edit: the window is the closed field. edit_with_list: the list always shows, below the field.
class combo_control : public list_control {
  public:
    virtual edit_control* field() = 0; // null in a drop_list
    virtual void set_rows(int rows) = 0;
    virtual void set_item_looks(std::vector<item_look> looks) = 0; // one for each item; set them again with new items
    virtual void set_list_bars(bar_policy horizontal, bar_policy vertical) = 0;
    virtual bool dropped() const = 0;
    virtual void drop(bool down) = 0; // tells the parent as if the user did it
    virtual void open_filled() = 0;   // the list would not open while it was empty; tells nobody
};

// The thumb goes from `least` to `most`, both included, whatever the page.
struct scroll_range {
    bool operator==(const scroll_range&) const = default;
    int least = 0, most = 0;
    int page = 1, step = 1;
};

// scroll_bar, track_bar, progress_bar. The user moves no position: the receiver of `scrolled` does.
class range_control : public stock_control {
  public:
    virtual void set_direction(direction along) = 0; // horizontal at first
    virtual scroll_range range() const = 0;
    virtual void set_range(scroll_range range) = 0; // a progress bar whose ends are both 0 is busy without end
    virtual int position() const = 0;
    virtual void set_position(int position) = 0;
};
range_control* os_scroll_bar(window_id window, direction along); // of a plain window's frame, shown or not
margins os_scroll_bar_widths(window_id window);

struct track_options {
    bool ticks_before = false, ticks_after = false; // above or left, below or right
    int tick_spacing = 1;
    bool thumb = true;
    std::optional<text_range> marked = {}; // a stretch of the track
};

class track_control : public range_control {
  public:
    virtual const track_options& options() const = 0;
    virtual void set_options(const track_options& options) = 0;
    virtual rect thumb_rect() const = 0;
    virtual rect track_rect() const = 0;
};

// In the order in which APL code numbers them; `dragging` comes before the thumb is let go.
enum class scroll_action { to_start = -3, page_back, step_back, thumb_set, step_on, page_on, to_end, dragging };

// Sent to the control's parent.
// clang-format off
namespace msg {
struct clicked { window_id from; };
struct text_changed { window_id from; };      // of an edit; of a combo's field when the user changed it
struct pasting { window_id from; std::u32string text; }; // into an edit (a line_edit: only by mouse); non-zero refuses
struct selection_changed { window_id from; }; // the user chose an item, perhaps the same again
struct item_double_clicked { window_id from; int index; };
struct dropping_down { window_id from; };     // its items may still be changed
struct closed_up { window_id from; };
struct entered_in_list { window_id from; }; // other than 0: the Enter that takes the item is for its parent, too
struct colour_picked { window_id from; colour chosen; }; // by a colour button; non-zero: it keeps its colour
// A bar of a frame tells its own window, which then is `from` too.
struct scrolled { window_id from; direction along; scroll_action action; int proposed; };
} // namespace msg
// clang-format on

} // namespace zalvor
