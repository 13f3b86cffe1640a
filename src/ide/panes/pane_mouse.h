// What the mouse does in a text pane: it moves the cursor, selects, drags selected text and pastes. A drag is a state
// of the pane, not a loop that takes messages until the button is up: all else goes on meanwhile.
#pragma once

#include "ide/panes/text_pane.h"

#include <optional>

namespace zalvor {

class pane_mouse {
  public:
    static constexpr int scroll_timer = 1; // of the pane

    pane_mouse(window_id pane, pane_source& source) : pane(pane), source(source) {}

    void press(const msg::mouse_down& press);
    void move(const msg::mouse_move& move) { follow(move.at); }
    void release(const msg::mouse_up& release);
    void cancel();    // what has been selected stays
    void scroll_on(); // the pointer rests outside while a button is held
    bool is_busy() const { return doing != task::nothing; }

    // Where text that is being dragged would be inserted.
    const std::optional<text_place>& drop_mark() const { return mark; }
    void set_drop_mark(std::optional<text_place> at);

    text_place place_at(point at) const; // of the gap between characters that is nearest

  private:
    enum class task { nothing, select, drag_selection };

    int count_clicks(const msg::mouse_down& press);
    void sess_sel_begin_mouse(const msg::mouse_down& press);
    void stay_on_lines(); // what he marks does, when the oldest ones go or older ones come
    void sess_sel_extend_to(point at);
    void sess_sel_select_line(int line);
    void tell_selection();
    void follow(point at);
    void sess_sel_end_capture();
    void drop(point at, bool copies);
    void drag_out();

    const window_id pane;
    pane_source& source;
    task doing = task::nothing;
    button held = button::none;
    point pressed_at = {}, last = {};
    std::int64_t last_double_click = 0;
    text_selection wanted = {};
    std::int64_t oldest = 0; // the number of the first line, by which `wanted` counts
    std::optional<text_place> mark = {};
};

} // namespace zalvor
