/*
 * Measures, draws and hit-tests the part of a frame outside its client area. All of it rests on
 * frame_parts, which works out the widths of rim, title bar and edge from the settings, and is
 * made anew for each question, so nothing has to be kept up to date. Because drawing and
 * hit-testing get their rectangles from the same functions, a button is pressed just where it is
 * seen. For a document that has merged with its form, all widths are 0.
 */
#include "gui/forms/frame_parts.h"

#include "files/bound/bound_start.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/forms/document_menus.h"
#include "gui/objects/object_inherit.h"
#include "gui/objects/object_tree.h"
#include "gui/places/edges.h"
#include "gui/tabs/tab_pages.h"
#include "gui/windows/object_look.h"
#include "parts/mouse/sizing_zone.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

struct title_button {
    zone is;
    look_part mark;
    rect place;
};

// Keeps a reference to the object's record, so it may live only as long as the object does and is
// meant for one call.
class frame_parts {
  public:
    explicit frame_parts(object_number frame) : record(pock_object_record(frame)) {
        if (gui_merges_with_form(frame)) return;
        const gui_settings& settings = record.settings;
        // The rim and title bar of a titled Form are left to the desktop, so both stay 0 here. We
        // draw them for a SubForm that isn't docked. A docked frame has neither, only its edge.
        const bool titled = gui_has_title_bar(settings),
                   is_ours = record.class_code == gui_class::sub_form && !settings.docked;
        // A sizing frame wins over a line. Without one, an undocked SubForm with a title bar gets
        // a line, and any undocked frame without a title bar gets one if its Border asks for it.
        if (is_ours && settings.sizeable)
            rim = os_metric(metric::sizing_frame);
        else if (titled ? is_ours : settings.border != gui_border::none && !settings.docked)
            rim = os_metric(metric::border);
        if (is_ours && titled) title = os_metric(metric::caption_height);
        is_recessed = gui_get_edge_style(frame) == gui_edge_style::recess;
        edge = is_recessed ? os_metric(metric::edge) : gui_border_width(frame);
    }

    rect title_bar(rect outer) const {
        return {outer.left + rim, outer.top + rim, outer.right - rim, outer.top + rim + title};
    }

    std::vector<title_button> buttons(rect outer) const { // from the right
        std::vector<title_button> all;
        const rect bar = title_bar(outer);
        // Each button is a square as wide as the title bar is high. With a title of 20 and a bar
        // that ends at 200, close takes 180 to 200, maximise 160 to 180 and minimise 140 to 160; a
        // button that is left out leaves no gap.
        const auto add = [&](zone is, window_state leads_to, look_part mark) {
            const int right = bar.right - int(all.size()) * title;
            // The button for the state that the window is in already shows the restore mark
            // instead. Close is left out of this, or it would show that mark in every normal
            // window.
            const bool restores = is != zone::close_button && os_state(record.window) == leads_to;
            all.push_back({is, restores ? look_part::restore_mark : mark, {right - title, bar.top, right, bar.bottom}});
        };
        if (title == 0) return all;
        if (record.settings.sys_menu) add(zone::close_button, window_state::normal, look_part::close_mark);
        if (record.settings.max_button) add(zone::maximise_button, window_state::maximised, look_part::maximise_mark);
        if (record.settings.min_button) add(zone::minimise_button, window_state::minimised, look_part::minimise_mark);
        return all;
    }

    const gui_record& record;
    int rim = 0, title = 0, edge = 0;
    bool is_recessed = false;
};

void paint_title_bar(const frame_parts& parts, canvas& on, rect outer, bool is_active, zone pressed) {
    using enum system_colour;
    constexpr int margin = 4;
    rect text = parts.title_bar(outer);
    on.fill(text, os_system_colour(is_active ? active_caption : inactive_caption));
    for (const title_button& button : parts.buttons(outer)) {
        on.draw_part(button.mark, button.place, {.pressed = button.is == pressed, .checked = is_active});
        // The buttons come from right to left, so after the last one the text ends at the leftmost
        // button.
        text.right = button.place.left;
    }
    if (const image icon = gui_frame_icon(parts.record.number)) {
        // The icon sits in a square as high as the bar, with 2 pixels free on each side, and is
        // scaled from its full size. The caption then starts to the right of that square.
        on.picture(rect::at(text.corner(), {parts.title, parts.title}).shrunk(margin / 2), icon,
                   rect::of(icon->size()));
        text.left += parts.title;
    }
    on.text(text.shrunk({margin, 0, margin, 0}), os_text(parts.record.window),
            {.ink = os_system_colour(is_active ? caption_text : inactive_caption_text)},
            {.down = alignment::centre, .one_line = true, .ellipsis = true});
}

} // namespace

image gui_frame_icon(object_number frame) {
    if (const held own = gui_stored(frame, prop::icon_obj)) return gui_image_of(own);
    if (gui_is(frame, gui_class::form)) {
        // The program's own icon is decoded at the first need and kept. It serves only when
        // neither the Form nor the Root has one.
        static const image of_program = os_decode_image(bind_own_program().icon);
        const held common = gui_stored(root_object, prop::icon_obj);
        return common ? gui_image_of(common) : of_program;
    }
    return gui_is_mdi_child(frame) ? gui_image_of(gui_stored(gui_parent_handle(frame), prop::icon_obj)) : nullptr;
}

margins gui_frame_widths(object_number frame) {
    const frame_parts parts(frame);
    // With a rim of 4, a title of 20 and an edge of 2, this gives 6 at the left, right and bottom,
    // and 26 at the top.
    return margins::all(parts.rim + parts.edge) + margins{.top = parts.title};
}

extent gui_minimised_size(object_number sub_form) {
    constexpr int width = 160;
    const frame_parts parts(sub_form);
    // Just the title bar within its rim: with a title of 20 and a rim of 4 the height is 28. The
    // edge is not counted, since no client area remains for it to surround.
    return {width, parts.title + 2 * parts.rim};
}

zone gui_frame_zone_at(object_number frame, point at) {
    const frame_parts parts(frame);
    const gui_settings& settings = parts.record.settings;
    // Starts at 0, 0, so `at` must be counted from the window's top left corner, not from that of
    // the client area or screen.
    const rect outer = rect::of(os_window_rect(parts.record.window).size());
    const window_state state = os_state(parts.record.window);
    // The buttons lie within the title bar and must be tried before it, or a click on them would
    // be taken for one on the caption.
    for (const title_button& button : parts.buttons(outer))
        if (button.place.contains(at)) return button.is;
    if (parts.title_bar(outer).contains(at)) return zone::caption;
    // Only the rim itself sizes, and only in a normal window. A point on the edge inside the rim
    // belongs to the frame and does nothing.
    const bool sizes = settings.sizeable && state == window_state::normal && !outer.shrunk(parts.rim).contains(at);
    return sizes ? gui_sizing_zone(outer, at) : zone::frame;
}

void gui_paint_frame(object_number frame, canvas& on, rect outer, bool is_active, zone pressed) {
    const frame_parts parts(frame);
    if (parts.rim > 0) {
        const bool is_line = parts.rim == os_metric(metric::border);
        on.fill(outer, os_system_colour(system_colour::button_face));
        on.outline(outer, os_system_colour(is_line ? system_colour::window_frame : system_colour::button_shadow));
    }
    if (parts.title > 0) paint_title_bar(parts, on, outer, is_active, pressed);
    // What is left after rim and title bar. The edge is drawn along the inside of this, and the
    // client area starts within it.
    const rect inner = outer.shrunk(margins::all(parts.rim) + margins{.top = parts.title});
    if (inner.empty()) return;
    if (parts.is_recessed)
        on.draw_part(look_part::sunken_frame, inner);
    else
        gfx_draw_3d_border(on, inner, gui_get_border_style(frame));
    // Comes last, so that it is drawn over the border.
    ctl_tab_paint_join(on, frame);
}

} // namespace zalvor
