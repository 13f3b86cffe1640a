#include "gui/boxes/tip_field.h"

#include "gui/common/window_class.h"
#include "gui/fonts/object_fonts.h"
#include "parts/monitor_fit.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

constexpr int below_pointer = 16;

window_id shown = window_id::none;

margins margins_of_text(object_number field) {
    const font face = win_font_or_usual(field);
    const int across = face->width(U" "), down = face->metrics().height / 4;
    return {across, down / 2, across, down - down / 2};
}

reply tip_window_proc(object_number field, message& m) {
    return m.handle([&](msg::paint& paint) {
        paint.on.text(os_client_rect(m.to).shrunk(margins_of_text(field)), os_text(m.to), os_text_style(m.to), {});
    });
}

void create(const creation& made) {
    pock_object_record(made.object).settings.visible = false;
    const window_style style{.edge = border::line, .ignores_mouse = true, .pop_up = true};
    gui_create_window(made.object, {.style = style, .top_level = true}, tip_window_proc);
}

} // namespace

const class_routines tip_field_routines{.base = &window_routines, .create = create};

void tip_show(object_number field, point pointer, std::u32string_view text) {
    tip_hide();
    if (text.empty()) return;
    shown = gui_object_hwnd(field);
    const margins around = margins_of_text(field) + os_frame_widths(shown);
    const extent size = rect::of(win_font_or_usual(field)->measure(text)).grown(around).size();
    const rect wanted = rect::at(pointer + point{-around.left, below_pointer}, size);
    os_set_text(shown, text);
    os_place_window(shown, win_fit_rect_to_monitor({wanted.left, pointer.y}, wanted, below_pointer));
    os_invalidate(shown);
    os_raise_window(shown);
    os_show_window(shown, false);
    os_update(shown);
}

void tip_hide() { os_hide_window(std::exchange(shown, window_id::none)); }

} // namespace zalvor
