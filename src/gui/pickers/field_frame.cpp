/*
 * Keeps a strip at one end of a field's window for buttons, and draws it with the border around
 * the field. The owner makes a frame for each message and calls serve(), which answers the
 * measuring, hit-testing and painting of the frame. The owner then handles presses itself, by
 * means of buttons(). When a property changes the widths, the window must be measured anew through
 * ctl_field_frame_changed().
 */
#include "gui/pickers/field_frame.h"

#include "gui/windows/object_look.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"

namespace zalvor {

field_frame::field_frame(object_number field, int buttons_width, bool buttons_at_left)
    : field(field), window(gui_object_hwnd(field)), width(buttons_width), at_left(buttons_at_left) {}

bool field_frame::has_border() const {
    const gui_settings& of = pock_object_record(field).settings;
    return of.edge_style == gui_edge_style::recess || of.border == gui_border::plain;
}

margins field_frame::widths() const {
    // At the buttons' end their width replaces the edge: with an edge of 2 and buttons of 21, that
    // side gets 21, not 23.
    margins all = margins::all(has_border() ? os_metric(metric::edge) : 0);
    (at_left ? all.left : all.right) = width;
    return all;
}

rect field_frame::buttons() const {
    // Grown back to the outer size, in client coordinates: buttons at the right of a client 100
    // wide lie from 100 on.
    const rect outer = os_client_rect(window).grown(widths());
    return rect::at({at_left ? outer.left : outer.right - width, outer.top}, {width, outer.height()});
}

bool field_frame::is_press_on_buttons(message& m) const {
    const auto* const press = m.as<msg::mouse_down>();
    return press && press->which == button::left && buttons().contains(press->at);
}

void field_frame::paint(msg::paint_frame& frame, const std::function<void(canvas&)>& draw_buttons) const {
    const bool enabled = os_is_enabled(window);
    frame.on.fill(frame.outer, enabled ? gui_object_bg_colour(field) : os_system_colour(system_colour::button_face));
    frame.on.save();
    // The frame's canvas starts at the outer corner, while buttons() counts from the client's.
    frame.on.translate({widths().left, widths().top});
    draw_buttons(frame.on);
    frame.on.restore();
    if (has_border())
        frame.on.draw_part(look_part::edit_frame, frame.outer, {.disabled = !enabled, .focused = os_focus() == window});
}

void field_frame::serve(message& m, const std::function<void(canvas&)>& draw_buttons) const {
    if (auto* const measure = m.as<msg::measure_frame>()) measure->widths = widths();
    // Thus a press on the buttons arrives as an ordinary mouse_down.
    if (auto* const test = m.as<msg::hit_test>()) test->is = zone::client;
    if (auto* const frame = m.as<msg::paint_frame>()) paint(*frame, draw_buttons);
    if (m.is<msg::focus_gained>() || m.is<msg::focus_lost>() || m.is<msg::enabled>()) os_invalidate_frame(window);
}

int ctl_field_arrow_width() {
    constexpr int its_edges = 4;
    return os_metric(metric::scroll_bar_width) + its_edges;
}

void ctl_field_frame_changed(object_number field) {
    os_frame_changed(gui_object_hwnd(field));
    os_invalidate_frame(gui_object_hwnd(field));
}

} // namespace zalvor
