/*
 * Shows a short text in a small pop-up window next to the pointer. The window is created hidden; a
 * show_tip message measures the text, sizes and places the window, and shows it. The text is kept
 * as the window's own, where painting reads it back, and both sides take their margins from
 * margins_of_text, so they stay in step.
 */
#include "gui/boxes/tip_field.h"

#include "gui/common/window_class.h"
#include "gui/fonts/object_fonts.h"
#include "gui/input/hints.h"
#include "parts/monitor_fit.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

constexpr int below_pointer = 16;

margins margins_of_text(object_number field) {
    const font face = win_font_or_usual(field);
    const int across = face->width(U" "), down = face->metrics().height / 4;
    // The odd pixel goes to the bottom: a height of 20 gives 5, split into 2 above and 3 below.
    return {across, down / 2, across, down - down / 2};
}

void show(object_number field, const msg::show_tip& tip) {
    const window_id window = gui_object_hwnd(field);
    // The frame is added because the size is for the whole window, whereas painting starts from
    // the client area and takes off the text's margins alone.
    const margins around = margins_of_text(field) + os_frame_widths(window);
    const extent size = rect::of(win_font_or_usual(field)->measure(tip.text)).grown(around).size();
    // Moved left by the margin, so that the text itself begins at the pointer.
    const rect wanted = rect::at(tip.pointer + point{-around.left, below_pointer}, size);
    os_set_text(window, tip.text);
    os_place_window(window, win_fit_rect_to_monitor({wanted.left, tip.pointer.y}, wanted, below_pointer));
    os_invalidate(window);
    os_raise_window(window);
    os_show_window(window, false);
    os_update(window);
}

reply tip_window_proc(object_number field, message& m) {
    return m.handle(
        [&](msg::paint& paint) {
            paint.on.text(os_client_rect(m.to).shrunk(margins_of_text(field)), os_text(m.to), os_text_style(m.to), {});
        },
        [&](msg::show_tip& tip) { show(field, tip); });
}

void create_tip_field(const creation& made) {
    // Set before the window is made, so that it does not appear until there is a tip.
    pock_object_record(made.object).settings.visible = false;
    const window_style style{.edge = border::line, .ignores_mouse = true, .pop_up = true};
    gui_create_window(made.object, {.style = style, .top_level = true}, tip_window_proc);
}

} // namespace

const class_routines tip_field_routines{.base = &window_routines, .create = create_tip_field};

} // namespace zalvor
