/*
 * Supplies the behaviour that classes with windows inherit through `window_routines`.
 * gui_make_window gives each window its object's number as id, and gui_object_of_window uses that
 * id to get from a window back to the object. The way a bar is attached is derived from its Align
 * in `prepare`, unless Attach was given.
 */
#include "gui/objects/kinds/window_base.h"

#include "gui/objects/object_tree.h"
#include "gui/properties/gui_desc.h"
#include "platform/windows/input.h"

namespace zalvor {

namespace {

// A tab button sticks to one corner and isn't stretched along a side: Align right gives top_right,
// bottom gives bottom_left. Values that name no side, such as the corners, pass through unchanged.
gui_align corner_of_tab(gui_align side) {
    if (side == gui_align::top || side == gui_align::left) return gui_align::top_left;
    return side == gui_align::right ? gui_align::top_right : side == gui_align::bottom ? gui_align::bottom_left : side;
}

void prepare(gui_desc& desc) {
    if (!desc.attach_given) gui_bar_attach_pattern(desc);
    if (gui_is(desc.parent, gui_class::grid)) desc.visible = false; // until it edits a cell
}

void adopted(object_number object) {
    const window_id window = gui_object_hwnd(object);
    // Only a window that already lies in another one moves to the new parent's; a window without a
    // parent stays that way.
    if (os_parent(window) != window_id::none) os_set_parent(window, gui_parent_window(object));
}

void show(object_number object, bool visible) {
    if (visible) return os_show_window(gui_object_hwnd(object));
    os_hide_window(gui_object_hwnd(object));
}

void dying(object_number object) { // a form isn't seen to lose its controls one by one
    if (os_parent(gui_object_hwnd(object)) == window_id::none) os_hide_window(gui_object_hwnd(object));
}

} // namespace

const class_routines window_routines{
    .prepare = prepare,
    .adopted = adopted,
    .show = show,
    .enable = [](object_number object, bool enabled) { os_enable_window(gui_object_hwnd(object), enabled); },
    .dying = dying,
    .destroy = [](object_number object) { os_destroy_window(gui_object_hwnd(object)); },
};

window_id gui_parent_window(object_number object) {
    // The search starts at the parent, so the object's own window is never the answer, and
    // ancestors without a window are passed over.
    const auto has_window = [](const gui_record& at) { return at.window != window_id::none; };
    return gui_object_hwnd(gui_find_ancestor(gui_parent_handle(object), has_window));
}

window_id gui_make_window(object_number object, window_plan plan, procedure first) {
    plan.parent = gui_parent_window(object);
    plan.id = object;
    plan.enabled = pock_object_record(object).settings.active;
    const window_id window = os_create_window(plan, std::move(first));
    // The object is looked up afresh, as it may have died while its window was made. Then nobody
    // would own the window, so it is destroyed and the caller gets the same error as when none
    // could be made.
    if (window != window_id::none && gui_is_live(object)) return pock_object_record(object).window = window;
    os_destroy_window(window);
    gui_creation_failed();
}

object_number gui_object_of_window(window_id window) {
    // An id alone proves nothing: the object with that number must also name this very window as
    // its own. Otherwise the search goes on with the window around it.
    for (; window != window_id::none; window = os_parent(window))
        if (gui_object_hwnd(os_window_number(window)) == window) return os_window_number(window);
    return 0;
}

object_number gui_current_focus_object() { return gui_object_of_window(os_focus()); }

void gui_bar_attach_pattern(gui_settings& of) {
    using c = gui_class;
    constexpr class_set bars{c::scroll,  c::tool_bar, c::status_bar,   c::status_field, c::tab_bar,
                             c::tab_btn, c::cool_bar, c::tool_control, c::tab_control};
    if (!bars.has(of.class_code)) return;
    constexpr gui_attachment near = gui_attachment::near_edge, far = gui_attachment::far_edge,
                             none = gui_attachment::none;
    const bool stretches = of.class_code != c::scroll;
    // These are the two ends along the bar. A status bar with Align bottom gets {far, near, far,
    // far}: both its top and bottom follow the parent's lower edge and it widens with the parent.
    // A Scroll with the same Align gets {far, none, far, none}.
    const gui_attachment start = stretches ? near : none, end = stretches ? far : none;
    switch (of.class_code == c::tab_btn ? corner_of_tab(of.align) : of.align) {
    case gui_align::top: of.attach = {near, start, near, end}; break;
    case gui_align::left: of.attach = {start, near, end, near}; break;
    case gui_align::right: of.attach = {start, far, end, far}; break;
    case gui_align::bottom: of.attach = {far, start, far, end}; break;
    case gui_align::top_left: of.attach = {near, near, near, near}; break;
    case gui_align::top_right: of.attach = {near, far, near, far}; break;
    case gui_align::bottom_left: of.attach = {far, near, far, near}; break;
    case gui_align::bottom_right: of.attach = {far, far, far, far}; break;
    default: of.attach = {};
    }
}

} // namespace zalvor
