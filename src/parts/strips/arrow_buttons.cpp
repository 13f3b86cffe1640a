/*
 * Draws arrow buttons and repeats their action while the mouse is held. A press answers with the
 * arrow's index at once and starts a timer; each tick answers again as long as the pointer is on
 * that same arrow. `held` is the arrow that was pressed and `down` the one that looks pressed,
 * which is none while the pointer is elsewhere. The caller passes the same list of arrows in the
 * same order each time, as both are indexes into it.
 */
#include "parts/strips/arrow_buttons.h"

#include "parts/scaling.h"
#include "platform/windows/input.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"

#include <utility>

namespace zalvor {

namespace {

constexpr int repeat_timer = 1004;
constexpr double first_pause = 0.4, pause = 0.15; // in seconds

std::optional<int> arrow_at(std::span<const arrow_buttons::arrow> arrows, point at) {
    const auto found = std::ranges::find_if(arrows, [=](const auto& one) { return one.place.contains(at); });
    return found == arrows.end() ? std::nullopt : std::optional(int(found - arrows.begin()));
}

} // namespace

// The two share one row, so that their borders fall together: with the middle at 10, the upper
// ends at 11 and the lower begins at 10.
std::array<arrow_buttons::arrow, 2> arrow_buttons::up_and_down(rect both) {
    const int middle = both.centre().y;
    return {{{{both.left, both.top, both.right, middle + 1}, look_part::arrow_up},
             {{both.left, middle, both.right, both.bottom}, look_part::arrow_down}}};
}

void arrow_buttons::draw(canvas& on, std::span<const arrow> arrows, bool disabled) const {
    for (int which = 0; which < std::ssize(arrows); ++which)
        draw(on, arrows[which], {.disabled = disabled, .pressed = is_down(which)});
}

void arrow_buttons::draw(canvas& on, const arrow& one, look_state state) {
    const int apart = win_dpi_scale_always(2);
    const int sign_size = std::min({win_dpi_scale_always(8), one.place.width(), one.place.height()});
    on.draw_part(look_part::push_button, one.place, state);
    const rect sign = rect::at(one.place.centre(), {}).grown(sign_size / 2);
    if (!one.doubled) return on.draw_part(one.sign, sign, state);
    const bool lies_flat = one.sign == look_part::arrow_left || one.sign == look_part::arrow_right;
    const point shift = lies_flat ? point{apart, 0} : point{0, apart};
    on.draw_part(one.sign, sign.moved(shift), state);
    on.draw_part(one.sign, sign.moved(-shift), state);
}

std::optional<int> arrow_buttons::press(window_id window, std::span<const arrow> arrows, point at) {
    held = arrow_at(arrows, at);
    ticks = 0;
    show_down(window, held);
    if (held) os_set_timer(window, repeat_timer, first_pause);
    return held;
}

// The button may have been let go where no message reached this window, so its state is asked for
// at each tick.
std::optional<int> arrow_buttons::tick(window_id window, std::span<const arrow> arrows) {
    if (!(os_buttons_held() & int(button::left)) || !os_takes_input(window)) {
        release(window);
        return std::nullopt;
    }
    // The first tick sets the same timer again, now with the shorter pause.
    if (ticks++ == 0) os_set_timer(window, repeat_timer, pause);
    // Off the arrow the timer runs on, so the repeating resumes when the pointer comes back.
    show_down(window, arrow_at(arrows, os_from_screen(window, os_pointer())) == held ? held : std::nullopt);
    return down;
}

void arrow_buttons::release(window_id window) {
    os_kill_timer(window, repeat_timer);
    ticks = 0;
    show_down(window, held = std::nullopt);
}

std::optional<int> arrow_buttons::serve(message& m, std::span<const arrow> arrows) {
    if (const auto* const mouse = m.as<msg::mouse_down>(); mouse && mouse->which == button::left)
        return press(m.to, arrows, mouse->at);
    if (const auto* const timer = m.as<msg::timer>(); timer && is_its_timer(*timer)) return tick(m.to, arrows);
    if (m.is<msg::mouse_up>()) release(m.to);
    return {};
}

// Each tick counts as one short pause, the first too: 4 ticks give 0.6.
double arrow_buttons::seconds_held() const { return ticks * pause; }
bool arrow_buttons::is_its_timer(const msg::timer& timer) { return timer.id == repeat_timer; }

void arrow_buttons::show_down(window_id window, std::optional<int> which) {
    // Stores the new value and compares the old one, so ticks that change nothing don't repaint.
    if (std::exchange(down, which) == which) return;
    os_invalidate(window);
    os_invalidate_frame(window);
}

} // namespace zalvor
