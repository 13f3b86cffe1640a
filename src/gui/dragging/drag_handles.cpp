/*
 * Marks the selected object with small windows and turns a press on one of them into a drag of the
 * edges that it stands for. The state is `selected`: selecting fills it, pushes a procedure on the
 * window that holds the object and makes the handles beside that window; deselecting takes all of
 * this back. The pushed procedure keeps the handles in step when its window is moved, sized or
 * shown, and ends the selection when the focus goes to a window outside it.
 */
#include "gui/dragging/drag_handles.h"

#include "gui/dragging/object_dragging.h"
#include "gui/objects/object_tree.h"
#include "gui/places/places.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"
#include "runtime/settings/settings.h"

namespace zalvor {

namespace {

using enum cursor_shape;

// The order counts: `selected.handles[i]` belongs to row i, and ctl_place_drag_handles relies on
// that.
constexpr struct handle_row {
    dragged_edges edges;
    cursor_shape cursor;
} handle_rows[] = {
    {{.left = true, .top = true}, size_falling},     {{.top = true}, size_down},
    {{.top = true, .right = true}, size_rising},     {{.right = true}, size_across},
    {{.right = true, .bottom = true}, size_falling}, {{.bottom = true}, size_down},
    {{.left = true, .bottom = true}, size_rising},   {{.left = true}, size_across},
};

struct selection {
    object_number object = 0;
    window_id owner = window_id::none; // its own window, or the one that it is drawn on
    layer_id layer = layer_id::none;
    std::array<window_id, std::size(handle_rows)> handles{};
} selected;

int handle_size() {
    constexpr int usual = 5, largest = 1000;
    // Read once, at the first use, so a later change of the setting has no effect.
    static const int size = std::clamp(cfg_get_int("DragHandleSize", usual), 0, largest);
    return size;
}

rect handle_rect(rect object, dragged_edges edges) {
    // A direction in which no edge is given stays at the middle: for {top} alone the square sits
    // halfway along the upper side.
    point at = object.centre();
    if (edges.right) at.x = object.right;
    if (edges.left) at.x = object.left;
    if (edges.bottom) at.y = object.bottom;
    if (edges.top) at.y = object.top;
    // With the usual size 5 half is 2, so a corner at (100, 50) gets the square that begins at
    // (98, 48) and has the corner in its middle pixel.
    const int size = handle_size();
    return rect::at(at - point{size / 2, size / 2}, {size, size});
}

reply ctl_drag_handle_proc(const handle_row& row, message& m) {
    return m.handle([&](msg::mouse_down& press) {
        if (press.which == button::left)
            ctl_track_begin(selected.object, os_to_screen(m.to, press.at), row.edges, row.cursor);
    });
}

window_id make_handle(const handle_row& row, window_id parent) {
    // The procedure keeps a reference to the row, which must therefore be an entry of the static
    // table and not a copy.
    const window_id handle = os_create_window({.kind = window_kind::plain, .parent = parent},
                                              [&row](message& m) { return ctl_drag_handle_proc(row, m); });
    os_set_background(handle, brush{colours::black});
    os_set_cursor(handle, {row.cursor});
    return handle;
}

// The focus may go to another program without harm.
reply ctl_drag_owner_proc(message& m) {
    const object_number object = selected.object;
    if (const auto* const lost = m.as<msg::focus_lost>();
        lost && lost->to != window_id::none && !os_contains(m.to, lost->to))
        ctl_deselect_object(object);
    if (m.is<msg::moved>() || m.is<msg::sized>() || m.is<msg::shown>()) ctl_place_drag_handles(object);
    return m.pass();
}

bool can_be_selected(object_number object) {
    const gui_record& record = pock_object_record(object);
    return record.settings.sizeable && !record.settings.docked && !record.dying && ctl_lies_loose(object) &&
           record.class_code != gui_class::tool_bar && record.class_code != gui_class::status_bar;
}

} // namespace

bool ctl_select_object(object_number object) {
    if (!gui_is_live(object)) return false;
    if (gui_parent_is(object, gui_class::grid)) object = gui_parent_handle(object);
    if (object == selected.object) return true;
    // The former goes before the new one is examined, so a refusal below leaves nothing selected.
    // A dead object has been turned away above and changes nothing.
    ctl_deselect_object(selected.object);
    if (!can_be_selected(object)) return false;
    const window_id owner = gui_object_hwnd(gui_window_object_of(object));
    const window_id around = os_parent(owner) == window_id::none ? owner : os_parent(owner);
    selected = {object, owner, os_push_procedure(owner, ctl_drag_owner_proc)};
    std::ranges::transform(handle_rows, selected.handles.begin(),
                           [=](const handle_row& row) { return make_handle(row, around); });
    ctl_place_drag_handles(object);
    return true;
}

bool ctl_deselect_object(object_number object) {
    if (object == 0 || object != selected.object) return false;
    // Emptied first, so that messages which the teardown causes find nothing selected.
    const selection was = std::exchange(selected, {});
    os_drop_procedure(was.owner, was.layer);
    std::ranges::for_each(was.handles, os_destroy_window);
    return true;
}

void ctl_place_drag_handles(object_number object) {
    if (object != selected.object || !gui_is_live(object)) return;
    const bool shows = settings_of(object).visible && os_is_visible(selected.owner);
    const rect on_screen = gui_get_screen_rect(object);
    for (std::size_t i = 0; i < selected.handles.size(); ++i) {
        const window_id handle = selected.handles[i];
        const rect place = handle_rect(on_screen, handle_rows[i].edges);
        // The screen's origin as the parent sees it is the offset: if the parent begins at (200,
        // 100) it is (-200, -100), and (298, 148) becomes (98, 48).
        os_place_window(handle, place.moved(os_from_screen(os_parent(handle), {})));
        os_raise_window(handle);
        shows ? os_show_window(handle) : os_hide_window(handle);
    }
}

} // namespace zalvor
