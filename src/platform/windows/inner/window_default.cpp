// What becomes of a message that has been passed down through all procedures of a window.
#include "platform/windows/window_record.h"

#include <cstdlib>

namespace zalvor {

namespace {

// Both border_widths and draw_border ask this, so a window that gets no room for a border gets
// none drawn either.
bool leaves_border_to_us(const window_record& window) { // other stock controls draw their own
    const window_kind kind = window.plan.kind;
    return window.is_plain() || kind == window_kind::scroll_bar || kind == window_kind::track_bar;
}

void draw_border(const window_record& window, msg::paint_frame& paint) {
    if (!leaves_border_to_us(window)) return;
    switch (window.plan.style.edge) {
    case border::line: return paint.on.draw_part(look_part::line_frame, paint.outer);
    case border::sunken: return paint.on.draw_part(look_part::sunken_frame, paint.outer);
    case border::raised: return paint.on.draw_part(look_part::raised_frame, paint.outer);
    default: return;
    }
}

// Whoever had the focus last in this window gets it back, and if that one can't take it, the
// top-level window itself does. With nobody noted, os_last_focus gives none, and os_set_focus then
// clears the focus first.
void restore_focus(window_id top_level) {
    if (os_contains(top_level, os_focus())) return;
    os_set_focus(os_last_focus(top_level));
    // Both are looked up afresh: the call above sends messages, and an answer to them may activate
    // another window.
    if (os_active_window() == top_level && !os_contains(top_level, os_focus())) os_set_focus(top_level);
}

// That of the nearest window whose bar has such a menu.
bool open_menu_bar(window_id id, char32_t mnemonic) {
    // A bar whose peer answers false doesn't end the search; it goes on with the parent.
    for (const window_record* window; (window = find_window(id)); id = os_parent(id))
        if (window->menu_bar && window->peer->open_menu_bar(mnemonic)) return true;
    return false;
}

// Keys that mean something to the whole window are picked out first, and the rest goes to the
// control. Alt with a character ends here even if no menu takes it, so the control doesn't get
// that key.
reply press_key(window_record& window, message& m, const msg::key_down& press) {
    const bool alone = press.shift == shift_state{};
    if (press.code == key::context_menu || (press.code == key::f10 && press.shift == shift_state{.shift = true}))
        return os_send(window.id,
                       msg::context_menu{window.id, os_to_screen(window.id, window.client().centre()), true});
    if (press.code == key::f1 && alone) return os_send(window.id, msg::help_asked{window.id});
    if (press.code == key::f10 && alone) return open_menu_bar(window.id, 0);
    // Alt together with Control is left to the control, because Windows reports AltGr, which types
    // characters, as that pair.
    if (press.shift.alt && !press.shift.control && !press.text.empty()) {
        const std::optional<msg::key_down> latin = os_latin_choice(press);
        return open_menu_bar(window.id, press.text.front()) || (latin && open_menu_bar(window.id, latin->text.front()));
    }
    return window.peer->play(m);
}

bool takes_focus_by_click(window_kind kind) {
    return kind != window_kind::plain && kind != window_kind::scroll_bar && kind != window_kind::progress_bar;
}

void press_mouse(window_record& window, message& m) {
    if (takes_focus_by_click(window.plan.kind)) os_set_focus(window.id);
    // Taking the focus sends messages, and an answer to them may have destroyed the window, hence
    // the look at `dying` after it.
    if (!window.is_plain() && !window.dying) play_mouse(window, m);
}

// The control plays the release before the context menu is asked for. The message carries a place
// on the screen, so it can go up through parents unchanged.
void release_mouse(window_record& window, message& m, const msg::mouse_up& release) {
    if (!window.is_plain()) play_mouse(window, m);
    if (release.which == button::right)
        os_send(window.id, msg::context_menu{window.id, os_to_screen(window.id, release.at), false});
}

// Touch pads turn the wheel by small parts of a notch.
void scroll_by_wheel(window_id window, const msg::mouse_wheel& wheel) {
    constexpr int steps_in_a_notch = 3, one_step = msg::mouse_wheel::notch / steps_in_a_notch;
    static int left_over = 0;
    // Division rounds towards zero and the remainder keeps its sign, so both directions add up
    // alike. With a step of 40, a turn of 100 gives 2 steps and leaves 20; another 30 makes 50, so
    // 1 step, and leaves 10.
    const int steps = (left_over + wheel.turned) / one_step;
    left_over = (left_over + wheel.turned) % one_step;
    for (int i = 0; i < std::abs(steps); ++i) {
        // Asked anew for each step, since the answer to `scrolled` may move the bar or remove it.
        const range_control* const bar = os_scroll_bar(window, wheel.along);
        if (!bar) return;
        const scroll_range range = bar->range();
        // Counted in 64 bits, as a position near the end of int plus a step could overflow before
        // it is clamped.
        const std::int64_t next = std::int64_t(bar->position()) + (steps > 0 ? -range.step : range.step);
        os_send(window,
                msg::scrolled{window, wheel.along, steps > 0 ? scroll_action::step_back : scroll_action::step_on,
                              int(std::clamp<std::int64_t>(next, range.least, range.most))});
    }
}

// The point is relative to the window, so it goes by way of the screen: (5, 5) in a client area at
// (100, 50) is (105, 55) there, and (15, 15) for a parent at (90, 40).
template <class M> reply offer_to_parent(window_id window, M input) {
    const window_id parent = os_parent(window);
    input.at = os_from_screen(parent, os_to_screen(window, input.at));
    return os_send(parent, input);
}

// The control has the first try, then the window's own scroll bar in that direction, then the
// parent, where the same may start again.
reply turn_wheel(window_record& window, message& m, msg::mouse_wheel wheel) {
    if (window.peer->play(m)) return true;
    const window_style& style = window.plan.style;
    if (window.is_plain() && (wheel.along == direction::vertical ? style.vertical_bar : style.horizontal_bar)) {
        scroll_by_wheel(window.id, wheel);
        return true;
    }
    return offer_to_parent(window.id, wheel);
}

} // namespace

margins border_widths(const window_record& window) {
    const border edge = window.plan.style.edge;
    if (!leaves_border_to_us(window) || edge == border::usual || edge == border::none) return {};
    return margins::all(os_metric(edge == border::line ? metric::border : metric::edge));
}

// Messages in the first group return the answer of whoever took them. Those in the second are
// acted on and answered with 0.
reply default_procedure(window_record& window, message& m) {
    const window_id id = window.id;
    if (m.is<msg::mouse_move>() || m.is<msg::key_up>()) return window.peer->play(m);
    if (const auto* press = m.as<msg::key_down>()) return press_key(window, m, *press);
    if (const auto* wheel = m.as<msg::mouse_wheel>()) return turn_wheel(window, m, *wheel);
    if (const auto* made = m.as<msg::gesture>()) return offer_to_parent(id, *made);
    if (auto* asked = m.as<msg::context_menu>()) return window.peer->play(m) ? true : os_send(os_parent(id), *asked);
    if (auto* asked = m.as<msg::help_asked>()) return os_send(os_parent(id), *asked);

    if (m.is<msg::mouse_down>()) press_mouse(window, m);
    if (const auto* release = m.as<msg::mouse_up>()) release_mouse(window, m, *release);
    if (const auto* press = m.as<msg::frame_mouse_down>(); press && press->which == button::left && !press->twice)
        os_begin_placing(id, press->in);
    if (const auto* change = m.as<msg::activated>(); change && change->now) restore_focus(id);
    if (auto* paint = m.as<msg::paint_frame>()) draw_border(window, *paint);
    // A procedure that keeps `close_asked` to itself thereby keeps the window open.
    if (m.is<msg::close_asked>()) os_destroy_window(id);
    return 0;
}

} // namespace zalvor
