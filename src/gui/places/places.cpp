/*
 * Finds where an object lies and how large its inside is: from its window if it has one, otherwise
 * from the rectangle its parent draws or the surface its class reports. gui_object_pixel_rect and
 * gui_get_rect call each other, but the Root ends in the second and an object without a window in
 * the first, so neither runs in a circle.
 */
#include "gui/places/places.h"

#include "gui/objects/class_routines.h"
#include "gui/objects/object_inherit.h"
#include "gui/objects/object_tree.h"
#include "gui/places/coords.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

namespace zalvor {

bool gui_is_placed_by_client_area(object_number object) {
    return gui_is(object, gui_class::form) || gui_is(object, gui_class::sub_form) || gui_is(object, gui_class::session);
}

rect gui_client_to_window_rect(object_number object, rect place) {
    return gui_is_placed_by_client_area(object) ? place.grown(os_frame_widths(gui_object_hwnd(object))) : place;
}

rect gui_window_to_client_rect(object_number object, rect window) {
    return gui_is_placed_by_client_area(object) ? window.shrunk(os_frame_widths(gui_object_hwnd(object))) : window;
}

rect gui_object_pixel_rect(object_number object) {
    if (object == root_object) return gui_get_rect(object);
    if (gui_object_hwnd(object) == window_id::none)
        return gui_is_live(object) ? gui_native<drawn_place>(object).now : rect{};
    const window_id window = gui_object_hwnd(object);
    // A minimised window answers with its normal rectangle, so turning it into an icon does not
    // change the reported place.
    const bool is_icon = os_state(window) == window_state::minimised;
    return gui_window_to_client_rect(object, is_icon ? os_normal_rect(window) : os_window_rect(window));
}

rect gui_get_rect(object_number object) {
    if (object == root_object) return rect::of(os_screens().front().area.size());
    if (gfx_keeps_what_is_drawn(object))
        return gui_first_answer(object, &class_routines::surface, std::as_const(object)).value_or(rect{});
    const window_id window = gui_object_hwnd(object);
    if (gui_is(object, gui_class::mdi_client)) // its bars come and go
        return rect::of(os_client_rect(window).grown(os_scroll_bar_widths(window)).size());
    // When minimised, the size comes from the normal rectangle instead, so Prop and User places
    // inside keep a length to be measured by.
    const bool shows_its_inside = window != window_id::none && os_state(window) != window_state::minimised;
    return shows_its_inside ? os_client_rect(window) : rect::of(gui_object_pixel_rect(object).size());
}

rect gui_get_screen_rect(object_number object) {
    // The rectangle counts from the client area of the coordinate parent, so that area's origin on
    // the screen is added.
    return gui_object_pixel_rect(object).moved(os_to_screen(gui_object_hwnd(gui_coord_parent(object)), {}));
}

void gui_change_coord(object_number object, gui_coord_mode was) {
    // The object already has its new Coord, so a former inherit has to be resolved through the
    // parent.
    const gui_coord_mode from =
        was == gui_coord_mode::inherit ? gui_get_coord(gui_parent_handle(object)) : gui_pixel_type(was);
    for (const object_number below : gui_tree_of(object)) {
        // The search ends at the object or at a nearer one with its own Coord. A Button in a Group
        // that sets its Coord finds the Group first and is not told.
        const object_number deciding = gui_find_ancestor(below, [=](const gui_record& at) {
            return at.number == object || at.settings.coord != gui_coord_mode::inherit;
        });
        if (deciding == object) gui_run_routine(below, &class_routines::coord_changed, from);
    }
}

} // namespace zalvor
