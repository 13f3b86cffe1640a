// One ⎕SR at work: where the cursor is, what each key does. It keeps positions only, since ⎕SM may be another one
// after every wait; `form_changed` reads it again.
//
// Whatever moves the cursor may end the read, by the rules of the field that it leaves or enters.
#pragma once

#include "gui/screens/form/form_picture.h"
#include "session/keys/key_commands.h"

#include <deque>

namespace zalvor {

namespace read_status { // what ⎕SR reports, and how it ends
enum : int {
    exited = 1,
    changed = 2,
    invalid = 4,
    at_edge = 8,
    entered = 16,
    timed_out = 32,
    clicked = 64,
    event_waits = 0x20000,
};
}

enum class outcome { refused, done, ended }; // refused: the caller beeps
enum class tab_wrap { none, forward, backward };

struct screen_caret {
    point at;
    enum shape { none, underline, block } shape = none;
    bool operator==(const screen_caret&) const = default;
};

struct screen_key {
    key_code code = keycmd::no_key;
    point mouse = {}; // the cell, for its buttons
};

struct located_field {
    form_field* field;
    screen_form* form; // that it stands in
    rect area;         // on the screen, as if nothing covered or cut it
    rect visible;
    point origin; // of the contents
    rect contents() const { return rect::at(origin, field->contents()); }
};

inline point nearest_within(rect cells, point to) { // the first one of an empty area
    return {std::clamp(to.x, cells.left, std::max(cells.left, cells.right - 1)),
            std::clamp(to.y, cells.top, std::max(cells.top, cells.bottom - 1))};
}

// The digits typed into a field that fills up from the right.
struct typed_digits {
    bool minus = false, point = false;
    std::u32string integers, fractions;
    double value() const;
    int count() const { return int(integers.size() + fractions.size()); }
    std::u32string text(int type) const;
};

struct cursor_place { // of a field's contents, from 0
    int position = 0; // in the list of fields
    point in_contents;
};

class screen_read {
  public:
    struct context { // where a read begins, and where one ended
        cursor_place cursor;
        key_code key = keycmd::no_key;
        int status = 0;
        std::vector<bool> changed;
        std::optional<cursor_place> clicked; // by the mouse button that ended it
    };

    screen_read(std::vector<field_path> fields, std::vector<key_code> exits, extent screen);
    static void forget_unfinished(); // what a read that timed out has left for the next one

    void form_changed(); // ⎕SM is another one, or the screen has another size. Errors: a field is no longer there
    void begin(const std::optional<context>& from);

    bool take(const screen_key& key); // false: the read has ended
    void time_is_over();
    void stop(int status); // ends the read without a key, as when its objects have gone
    bool has_ended() const { return has_ended_; }
    bool steps_aside() { return std::exchange(steps_aside_, false); } // the hot key was pressed
    context state();                                                  // as it stands; when it has ended, with how
    void leave(); // nothing of an edit stays open; the field keeps its highlight only if it says so

    const screen_form& form() const { return form_; }
    std::vector<lit_field> lit();
    screen_caret caret();

  private:
    std::vector<field_path> fields_;
    std::vector<key_code> exits_; // empty: any key
    extent screen_;
    screen_form form_;

    int current_ = 0;
    point cursor_; // on the screen
    bool insert_ = false, untouched_ = true, changed_ = false;
    bool key_read_ = false, from_keyboard_ = false; // before the first key nothing is refused or reported
    std::vector<bool> changed_fields_;
    std::optional<typed_digits> digits_;
    key_code pending_ = keycmd::no_key;
    std::optional<cursor_place> mouse_;

    bool has_ended_ = false, keeps_highlight_ = false, steps_aside_ = false;
    int status_ = 0;
    key_code last_key_ = keycmd::no_key;

    outcome end(int status);
    void beep() const;

    // field_cursor.cpp
    located_field scr_sr_locate_field(int position, std::size_t levels_left_out = 0);
    located_field here() { return scr_sr_locate_field(current_); }
    int right_entry_column(const located_field& at) const;
    std::optional<point> scr_find_position(const located_field& at, point from, point step, bool clip);
    outcome scr_place_cursor(int position, std::optional<point> target, tab_wrap wrap = tab_wrap::none,
                             point step = {});
    void scr_set_cursor(point target);
    void scr_scroll_group(const field_path& field, point by);
    outcome scr_move_to_field(point step);
    outcome scr_cursor_move(key_code key, bool may_leave);
    outcome scr_tab(bool forward);
    void scr_page(key_code key);
    void scr_limit(key_code key);
    bool scr_mouse_hit(point cell);
    outcome scr_mouse_move();
    int exit_bits(const form_field& left) const;
    bool reaches_further(point step);

    // field_editing.cpp
    int row() { return cursor_.y - here().origin.y; }
    std::u32string& text_here(); // the row at the cursor, ready to be written into
    void store_here();
    outcome scr_sr_type_char(char32_t c);
    outcome scr_overtype_char(char32_t c);
    outcome scr_insert_char(char32_t c);
    void clear_when_first_typed();
    void scr_paste();
    void scr_cut();
    void scr_delete();
    void scr_insert_blank();
    bool scr_validate(bool store);
    std::u32string mask_here();

    // right_entry.cpp
    outcome scr_right_entry_key(char32_t c);
    void scr_delete_right_entry();
    void scr_right_entry_apply();
    void scr_right_entry_end();

    // screen_keys.cpp
    struct unfinished_edit;
    static std::optional<unfinished_edit> unfinished_;
    void take_up_unfinished();
    outcome dispatch(key_code key);
    outcome scr_enter();
    outcome vertical(key_code key);
    outcome scr_sr_vertical_check(point step);
    bool scr_sr_is_exit_key(key_code key) const;
    outcome leave_by(key_code key, int status);
};

} // namespace zalvor
