/*
 * Opens a pop-up window for a control and closes it when it has lost its purpose.
 * ctl_open_drop_down puts procedures on three windows: on the pane for clicks outside, on the
 * control for keys and focus, and on the form for moves and the like. Each of them closes the pane
 * by destroying it, and its destruction takes the layers off the other two windows. The control's
 * data holds the pane's id, through which ctl_drop_down_of finds it.
 */
#include "parts/pickers/drop_down_pane.h"

#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

struct open_pane { // of a control
    window_id is = window_id::none;
};

// Below the control, or above it where there is no room.
rect place_for(window_id control, extent size, alignment across) {
    const margins frame = os_frame_widths(control);
    const rect from = rect::at(os_to_screen(control, {}), os_client_rect(control).size()).grown(frame);
    const rect room = os_screen_nearest(from.centre()).work_area;
    const int left = across == alignment::end ? from.right - size.width : from.left;
    const int top = from.bottom + size.height <= room.bottom ? from.bottom : from.top - size.height;
    // The left and top edges have the last word. A control from 100 to 120 in a room from 0 to 200
    // has no place below for a pane 150 high; above it would start at -50, so it is put at 0 and
    // covers the control.
    return rect::at({std::max(room.left, std::min(left, room.right - size.width)), std::max(room.top, top)}, size);
}

reply control_procedure(window_id pane, message& m) {
    if (m.is<msg::focus_lost>() || m.is<msg::shown>() || m.is<msg::moved>()) os_destroy_window(pane);
    const auto* const press = m.as<msg::key_down>();
    // A key that the pane takes doesn't reach the control's own procedure.
    return press && ctl_drop_down_takes_key(m.to, *press) ? true : m.pass();
}

reply form_procedure(window_id pane, message& m) {
    if (m.is<msg::moved>() || m.is<msg::sized>() || m.is<msg::shown>() || m.is<msg::enabled>()) os_destroy_window(pane);
    return m.pass();
}

// Puts the watcher on the window for as long as the pane lives. The second layer, on the pane,
// removes the first at the end; otherwise each opening would leave one more on the window, with
// the id of a dead pane.
void watch(window_id window, window_id pane, reply (*watcher)(window_id, message&)) {
    const layer_id layer = os_push_procedure(window, [=](message& m) { return watcher(pane, m); });
    os_push_procedure(pane, [=](message& m) {
        if (m.is<msg::destroying>()) os_drop_procedure(window, layer);
        return m.pass();
    });
}

reply pane_procedure(message& m) {
    const auto* const press = m.as<msg::mouse_down>();
    // The pane has the capture, so presses elsewhere come here too, in its own coordinates. One on
    // its frame counts as inside.
    const bool is_outside = press && !os_client_rect(m.to).grown(os_frame_widths(m.to)).contains(press->at);
    if (is_outside || m.is<msg::capture_lost>()) {
        os_destroy_window(m.to);
        return true;
    }
    return m.pass();
}

} // namespace

window_id ctl_open_drop_down(window_id control, extent inside, alignment across, procedure own) {
    os_destroy_window(ctl_drop_down_of(control));
    os_set_focus(control);
    // The pane gets its keys by way of the control, so without the focus there it couldn't be used
    // from the keyboard.
    if (os_focus() != control) return window_id::none;
    const extent size = rect::of(inside).grown(os_metric(metric::border)).size();
    const window_id pane = os_create_window({.kind = window_kind::plain,
                                             .parent = control,
                                             .place = place_for(control, size, across),
                                             .style = {.edge = border::line, .pop_up = true},
                                             .top_level = true},
                                            std::move(own));
    if (pane == window_id::none) return pane;
    os_data<open_pane>(control).is = pane;
    os_push_procedure(pane, pane_procedure);
    watch(control, pane, control_procedure);
    watch(os_top_level(control), pane, form_procedure);
    os_set_font(pane, os_text_style(control).face);
    os_show_window(pane, false);
    os_set_capture(pane);
    return pane;
}

window_id ctl_drop_down_of(window_id control) {
    const open_pane* const pane = os_find_data<open_pane>(control);
    // The id stays in the data after the pane is destroyed, so it has to be checked.
    return pane && os_is_window(pane->is) ? pane->is : window_id::none;
}

bool ctl_drop_down_takes_key(window_id control, msg::key_down press) {
    const window_id pane = ctl_drop_down_of(control);
    // Escape closes the pane without being sent to it. Tab is sent, then closes it, and the false
    // result lets the control handle it as well. The id is taken beforehand, so a key that makes
    // the pane close itself still counts as taken.
    if (press.code != key::escape) os_send(pane, press);
    if (press.code == key::escape || press.code == key::tab) os_destroy_window(pane);
    return pane != window_id::none && press.code != key::tab;
}

bool ctl_is_drop_down_key(const msg::key_down& press) {
    // F4 counts only without Alt, as Alt+F4 closes a window.
    return press.shift.alt ? press.code == key::down : press.code == key::f4;
}

} // namespace zalvor
