/*
 * Carries a drag from the press to the new place. ctl_track_begin checks whether the object may be
 * dragged and fills `running`; from then on ctl_track_proc receives the mouse messages, moves the
 * outline and hands the release to end_tracking, which empties `running` before it raises an
 * event. If no callback takes the event, the object is put in place through ctl_apply_rect. The
 * class routines at the end lay this default over those of windows, rectangles and shapes, and
 * drop a drag or a selection whose object goes away.
 */
#include "gui/dragging/object_dragging.h"

#include "gui/classes/codes/window_codes.h"
#include "gui/dragging/drag_handles.h"
#include "gui/events/activation.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/places/places.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/shapes/shape_class.h"
#include "gui/windows/object_look.h"
#include "gui/windows/placement.h"
#include "parts/mouse/mouse_grab.h"
#include "platform/windows/desktop/overlay.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

constexpr int dragable_as_icon = 2, outline_thickness = 2;

// Places are on the screen.
struct drag_path {
    object_number object;
    dragged_edges edges;
    point grasped;
    // Equal to `start` until the outline has really moved, which is how end_tracking knows a mere
    // click from a drag.
    rect start, now = start;
};

struct tracking {
    drag_path path;
    overlay outline{};
    // The last member, so it is destroyed first: the mouse is given back before the outline goes.
    std::optional<mouse_grab> grab = {};
};
auto& running = *new std::unique_ptr<tracking>; // never destroyed: the windows go first

bool is_movable(object_number object) {
    const gui_settings& settings = settings_of(object);
    return settings.dragable != 0 || settings.moveable;
}

point origin_of_parent(object_number object) { return os_to_screen(gui_parent_window(object), {}); }
rect place_in_parent(object_number n) { return gfx_is_shape(n) ? gfx_object_body(n) : gui_object_pixel_rect(n); }

// Empty unless the object is an Image whose picture names a single Icon object.
image icon_shown_by(object_number object) {
    const held picture = gui_is(object, gui_class::image) ? gui_stored(object, prop::picture) : held{};
    const object_number named = picture && !picture->is_nested() ? pock_object_of_value(picture) : 0;
    return gui_is(named, gui_class::icon) ? gui_image_of(picture) : image{};
}

// The outline.

rect dragged_rect(const drag_path& path, point pointer) {
    // Measured from where the drag began and not from the previous step, so nothing adds up over
    // many moves.
    const point by = pointer - path.grasped;
    const auto [left, top, right, bottom] = path.edges;
    if (!path.edges.any()) return path.start.moved(by);
    // An edge that isn't dragged multiplies its share by 0. With the right edge alone, a pointer
    // that has gone (7, 4) makes the object 7 wider and leaves its height. An edge pulled past the
    // opposite one would turn the rectangle inside out, hence the normalising.
    return gui_normalised(path.start.grown({-by.x * left, -by.y * top, by.x * right, by.y * bottom}));
}

void gfx_drag_outline(object_number shape, overlay& outline) {
    const point origin = origin_of_parent(shape);
    // The box is shown at its place on the screen, while the shape draws itself in its parent's
    // coordinates; the translation brings the two together.
    outline.show(gfx_object_box(shape).moved(origin), [=](canvas& on) {
        on.translate(origin);
        gfx_draw_likeness(shape, on);
    });
}

void move_outline(tracking& drag, point pointer) {
    // The second variable is initialised after the exchange, so it sees the new rectangle.
    const rect before = std::exchange(drag.path.now, dragged_rect(drag.path, pointer)), now = drag.path.now;
    if (now == before) return;
    if (gfx_is_shape(drag.path.object))
        drag.outline.move_by(now.corner() - before.corner());
    else
        drag.outline.show_frame(now, outline_thickness);
}

// The release.

object_number drop_target(object_number dragged, point on_screen) {
    const object_number under = gui_object_of_window(os_window_at(on_screen));
    if (under == 0) return 0;
    const auto takes_drops = [](object_number child) { return evt_is_bound(child, gui_event::drag_drop); };
    // A child that its parent draws has no window to be found by, so it is looked for here, and
    // counts only if DragDrop is bound on it. Otherwise the object of the window is the target.
    const object_number child =
        gui_drawn_child_at(under, os_from_screen(gui_object_hwnd(under), on_screen), takes_drops);
    const object_number target = child ? child : under;
    // An object can't be dropped into itself: over its own window or what lies there, its parent
    // is meant.
    return gui_is_descendant(dragged, target) ? gui_parent_handle(dragged) : target;
}

void drop(const drag_path& path, point pointer, shift_state shift) {
    const object_number target = drop_target(path.object, pointer);
    if (target == 0) return;
    const rect to = gfx_is_shape(target)
                        ? rect{}
                        : path.now.moved(os_from_screen(gui_object_hwnd(gui_window_object_of(target)), {}));
    // Where no callback takes the event the move is done here, but only within the same parent: a
    // drop on a foreign object doesn't give the dragged one a new parent.
    if (!evt_signal_event(
            {gui_event::drag_drop, target, {to.top, to.left, to.height(), to.width(), shift.number()}, path.object}) &&
        gui_parent_handle(path.object) == target)
        ctl_apply_rect(path.object, to);
}

void resize(const drag_path& path) {
    // From the screen to the parent: if the parent begins at (300, 200), a left edge at 350
    // becomes 50.
    const rect to = path.now.moved(-origin_of_parent(path.object));
    if (!evt_signal_event({gui_event::configure, path.object, {to.top, to.left, to.height(), to.width()}}))
        ctl_apply_rect(path.object, to);
}

void end_tracking(point pointer, shift_state shift) {
    // The path is copied and the rest is destroyed at the end of this statement, grab included. A
    // callback of the events below thus finds the mouse free and may begin another drag.
    const drag_path path = std::exchange(running, nullptr)->path;
    if (path.now != path.start) path.edges.any() ? resize(path) : drop(path, pointer, shift);
    ctl_select_object(path.object);
    // Asked for after the event, so the point that is sent refers to where the object lies by now.
    const window_id window = gui_object_hwnd(path.object);
    // The grab has kept the release from the object, which raises its MouseUp now.
    os_send(window, msg::mouse_up{os_from_screen(window, pointer), button::left, shift});
}

reply ctl_track_proc(message& m) {
    if (const auto* const move = ctl_input_in<msg::mouse_move>(m)) {
        move_outline(*running, os_to_screen(m.to, move->at));
        return true;
    }
    if (const auto* const release = ctl_input_in<msg::mouse_up>(m)) {
        if (release->which == button::left) end_tracking(os_to_screen(m.to, release->at), release->shift);
        return true;
    }
    // Another window has taken the mouse: the drag is given up without an event, and the object
    // stays where it was.
    if (m.is<msg::capture_lost>()) running.reset();
    return m.is<msg::mouse_down>() ? true : m.pass();
}

// What events do by default.

void drag_pressed_shape(const method_call& call) {
    constexpr word button_item = 5;
    // If the button is up by now, the release that would end the drag has already gone by, and the
    // outline would follow the mouse without end. An event from ⎕NQ needs no real button.
    const bool is_held = call.made_by_nq || os_key_is_down(key::left_button); // a callback may take its time
    if (is_held && evt_message_int(call, button_item, 0) == int(button::left))
        ctl_track_begin(call.object, origin_of_parent(call.object) + evt_message_point(call));
}

rect evt_message_drop_rect(const method_call& call) { // in the pixels of its object
    enum item : word { y = 4, x, height, width };
    // The message of a real drop carries pixels. One that a program has made is in the units of
    // the object, and an item that it leaves out counts as 0.
    if (!call.made_by_nq) return *evt_message_rect(call);
    const auto number = [&](item k) { return evt_message_float(call, k, 0); };
    return evt_units_to_pixels(call.object, {number(y), number(x), number(height), number(width)}, measured::in_object);
}

bool dragged_method(method_call& call) {
    if (call.number == gui_event::mouse_down && gfx_is_shape(call.object)) {
        drag_pressed_shape(call);
        return true;
    }
    if (call.number != gui_event::drag_drop) return false;
    const rect to = evt_message_drop_rect(call);
    // As in `drop`, an object that belongs elsewhere stays where it is, though the event counts as
    // dealt with.
    if (const object_number dragged = evt_related_object(call); gui_parent_handle(dragged) == call.object)
        ctl_apply_rect(dragged, to);
    return true;
}

// Serves for a new parent as well as for the end: both the handles and a running drag are tied to
// the window that the object had before.
void let_go(object_number object) {
    ctl_deselect_object(object);
    if (running && running->path.object == object) running.reset();
}

bool apply_to_dragged(const property_change& change) {
    // Without Sizeable, ctl_track_begin would refuse each press on a handle.
    if (change.code == prop::sizeable && !change.given.sizeable) ctl_deselect_object(change.object);
    return false;
}

constexpr class_routines dragged(const class_routines& base) {
    return {.base = &base,
            .adopted = let_go,
            .show = [](object_number object, bool) { ctl_place_drag_handles(object); },
            .moved = ctl_place_drag_handles,
            .dying = let_go,
            .apply = apply_to_dragged,
            .method = dragged_method};
}

} // namespace

// Constant initialisation makes these complete before any initialiser that runs at the start could
// use them.
constinit const class_routines dragged_windows = dragged(look_routines), dragged_rectangles = dragged(placed_routines),
                               dragged_shapes = dragged(shape_routines);

bool ctl_lies_loose(object_number object) {
    return gui_parent_window(object) != window_id::none && gui_coord_parent(object) != root_object &&
           !gui_is_placed_by_client_area(object) && !gui_is(object, gui_class::html_renderer) &&
           !gui_is(object, gui_class::cool_band);
}

bool ctl_begin_move(object_number object, point at) {
    if (os_capture() != window_id::none) return false; // the mouse is in use: by a Locator, say
    const object_number child =
        gui_drawn_child_at(object, at, [](object_number n) { return is_movable(n) || settings_of(n).sizeable; });
    const object_number grasped = child ? child : object;
    // A shape with a callback on MouseDown isn't dragged from here, since the callback may forbid
    // it. The drag begins in drag_pressed_shape, when the event's default is carried out.
    const bool is_asked_first = gfx_is_shape(grasped) && evt_is_bound(grasped, gui_event::mouse_down);
    if (!is_asked_first && ctl_track_begin(grasped, os_to_screen(gui_object_hwnd(object), at))) return true;
    ctl_select_object(grasped);
    return false;
}

bool ctl_track_begin(object_number object, point on_screen, dragged_edges edges, cursor_shape shown) {
    if (!gui_is_live(object) || !ctl_lies_loose(object)) return false;
    const gui_settings& settings = settings_of(object);
    if (edges.any() ? !settings.sizeable : !is_movable(object)) return false;
    // The drag that is going on is kept, with its own object and edges.
    if (running) return true;

    const rect start = place_in_parent(object).moved(origin_of_parent(object));
    const image icon = icon_shown_by(object);
    // The assignment counts as much as the jump: `grasped` has to be where the pointer is now, or
    // the first move would shift the object by the distance jumped.
    if (icon) os_move_pointer(on_screen = start.centre()); // with Dragable 2 the icon hangs there by its middle
    running.reset(new tracking{{object, edges, on_screen, start}});
    cursor pointer{shown};
    if (icon && settings.dragable == dragable_as_icon)
        pointer = {shown, icon, rect::of(icon->size()).centre()};
    else if (gfx_is_shape(object))
        gfx_drag_outline(object, running->outline);
    else
        running->outline.show_frame(start, outline_thickness);
    // Comes last, because ctl_track_proc uses `running` as soon as a message reaches it.
    running->grab.emplace(gui_parent_window(object), ctl_track_proc, pointer);
    return true;
}

void ctl_apply_rect(object_number object, rect in_parent) {
    // Only the corner is used: from a body at (20, 10) to a rectangle at (50, 15) the shape moves
    // by (30, 5).
    if (gfx_is_shape(object)) return gfx_move_object_by(object, in_parent.corner() - gfx_object_body(object).corner());
    if (!gui_is_live(object) || gui_coord_parent(object) == root_object) return;
    os_raise_window(gui_object_hwnd(object));
    gui_move_object(object, in_parent);
    // After the raising above, so that the handles come to lie over the object again.
    ctl_place_drag_handles(object);
}

} // namespace zalvor
