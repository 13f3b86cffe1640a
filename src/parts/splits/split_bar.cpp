#include "parts/splits/split_bar.h"

#include "parts/scaling.h"
#include "parts/splits/split_layout.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

struct bar_drag {
    int grasped_at; // from the bar's beginning
    int position;
};

int across(window_id bar, point at) { return split_bar_of(bar).vertical ? at.x : at.y; }

void show_cursor(window_id bar) {
    const split_bar as = split_bar_of(bar);
    split_msg::bar_cursor asked{as.id, {as.vertical ? cursor_shape::size_across : cursor_shape::size_down}};
    os_send(os_parent(bar), asked);
    os_set_cursor(bar, asked.is);
}

void begin_drag(window_id bar, point at) {
    if (os_send(os_parent(bar), split_msg::bar_pressed{split_bar_of(bar).id})) return;
    os_set_capture(bar);
    os_data<bar_drag>(bar) = {across(bar, at), across(bar, os_window_rect(bar).corner())};
}

void go_on_dragging(window_id bar, point at) {
    bar_drag* const drag = os_find_data<bar_drag>(bar);
    if (!drag) return;
    const int position = across(bar, os_window_rect(bar).corner() + at) - drag->grasped_at;
    if (std::exchange(drag->position, position) != position) split_move_bar(bar, position, split_move::dragging);
}

void end_drag(window_id bar) {
    const bar_drag* const drag = os_find_data<bar_drag>(bar);
    if (!drag) return;
    const int position = drag->position;
    os_drop_data<bar_drag>(bar);
    if (os_capture() == bar) os_set_capture(window_id::none);
    split_move_bar(bar, position, split_move::ended);
}

// Between docked windows, so that the bar is found. Splitters of programs look as these want it.
void paint_grip(window_id bar, canvas& on) {
    constexpr int dots = 5, distance = 5;
    const split_bar as = split_bar_of(bar);
    if (as.id != 0) return;
    const int size = win_dpi_scale_always(2), step = win_dpi_scale_always(distance);
    const point middle = os_client_rect(bar).centre();
    for (int dot = -(dots / 2); dot <= dots / 2; ++dot) {
        const point at = as.vertical ? middle + point{0, dot * step} : middle + point{dot * step, 0};
        on.fill(rect::at(at - point{size / 2, size / 2}, {size, size}), os_system_colour(system_colour::grey_text));
    }
}

reply split_bar_proc(message& m) {
    const window_id bar = m.to;
    return m.handle([&](msg::paint& it) { paint_grip(bar, it.on); }, [&](msg::mouse_entered&) { show_cursor(bar); },
                    [&](msg::mouse_down& press) {
                        if (press.which == button::left) begin_drag(bar, press.at);
                    },
                    [&](msg::mouse_move& move) { go_on_dragging(bar, move.at); },
                    [&](msg::mouse_up& release) {
                        if (release.which == button::left) end_drag(bar);
                    },
                    [&](msg::capture_lost&) { end_drag(bar); });
}

} // namespace

window_id split_create_bar(window_id container, const split_bar& as) {
    if (!os_is_window(container)) return window_id::none;
    const window_id bar =
        os_create_window({.kind = window_kind::plain, .parent = container, .id = as.id}, split_bar_proc);
    split_dress_bar(bar, as);
    return bar;
}

void split_dress_bar(window_id bar, const split_bar& as) {
    os_set_background(bar, as.ink ? std::optional(brush{*as.ink}) : std::nullopt);
    os_invalidate(bar);
    os_enable_window(bar, !as.disabled);
    if (as.hidden)
        os_hide_window(bar);
    else
        os_show_window(bar);
}

} // namespace zalvor
