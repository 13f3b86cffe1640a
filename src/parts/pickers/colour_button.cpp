/*
 * Serves a colour button's messages, with the state kept as data of its window: the colour_button
 * and, apart from it, whether the pointer is over it. A left press or an opening key leads through
 * ctl_colour_button_pick to the palette, whose choice arrives later in a callback. Changes of
 * pointer, focus or enabling just invalidate the window, and paint then reads the state afresh.
 */
#include "parts/pickers/colour_button.h"

#include "parts/pickers/drop_down_pane.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

struct pointer_over {
    bool it = false;
};

void paint(window_id window, canvas& on) {
    const colour_button& own = os_data<colour_button>(window);
    const look_state state{
        .disabled = !os_is_enabled(window), .hot = os_data<pointer_over>(window).it, .focused = os_focus() == window};
    ctl_colour_button_draw(on, os_client_rect(window), own.current, state, own.has_arrow);
}

bool opens_palette(message& m) {
    if (const auto* const press = m.as<msg::mouse_down>()) return press->which == button::left;
    const auto* const press = m.as<msg::key_down>();
    return press && (press->code == key::space || ctl_is_drop_down_key(*press));
}

} // namespace

reply ctl_colour_button_proc(message& m) {
    if (opens_palette(m)) {
        ctl_colour_button_pick(m.to);
        return true;
    }
    const bool pointer_crosses = m.is<msg::mouse_entered>() || m.is<msg::mouse_left>();
    if (pointer_crosses) os_data<pointer_over>(m.to).it = m.is<msg::mouse_entered>();
    if (pointer_crosses || m.is<msg::focus_gained>() || m.is<msg::focus_lost>() || m.is<msg::enabled>())
        os_invalidate(m.to);
    return m.handle([&](msg::paint& wanted) { paint(m.to, wanted.on); });
}

void ctl_colour_button_set_colour(window_id window, colour shown) {
    // The parent may destroy the button while it handles colour_picked, so the window can be gone
    // here.
    if (os_is_window(window)) os_data<colour_button>(window).current = shown;
    os_invalidate(window);
}

void ctl_colour_button_pick(window_id window) {
    os_send(os_parent(window), msg::dropping_down{window});
    // The parent may have destroyed the button in answer to the message. The data is read after
    // it, so a palette that the parent has just changed is the one that opens.
    if (!os_is_window(window)) return;
    const colour_button& own = os_data<colour_button>(window);
    pal_popup(window, own.palette, own.current, [window](colour chosen) {
        if (!os_send(os_parent(window), msg::colour_picked{window, chosen}))
            ctl_colour_button_set_colour(window, chosen);
    });
}

void ctl_colour_button_draw(canvas& on, rect place, colour shown, look_state state, bool has_arrow) {
    constexpr int round_the_swatch = 4;
    // The arrow gets at most half of the width. With a button 60 wide and a scroll bar of 17, the
    // swatch runs from 4 to 39 and the arrow from 40 to 59.
    const int arrow_width = has_arrow ? std::min(os_metric(metric::scroll_bar_width), place.width() / 2) : 0;
    const rect inside = place.shrunk(round_the_swatch), swatch = inside.shrunk({.right = arrow_width});
    on.draw_part(look_part::push_button, place, state);
    if (has_arrow)
        on.draw_part(look_part::arrow_down, {swatch.right + 1, place.top, place.right - 1, place.bottom}, state);
    if (!state.disabled && !swatch.empty())
        on.rectangle(swatch, {os_system_colour(system_colour::dark_shadow)}, {shown});
}

} // namespace zalvor
