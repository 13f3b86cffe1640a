/*
 * Links windows to objects by a number kept in the window's own data, checked against the window
 * that the object has. Searches go up through parent windows or parent objects until one
 * qualifies.
 */
#include "gui/objects/object_windows.h"

#include "gui/objects/object_tree.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

struct window_owner {
    object_number object = 0;
};

} // namespace

void win_belongs_to(window_id window, object_number object) { os_data<window_owner>(window).object = object; }

object_number win_window_object(window_id window) {
    const window_owner* const owner = os_find_data<window_owner>(window);
    // A number whose object now has a different window, or none, answers 0.
    return owner && gui_object_hwnd(owner->object) == window ? owner->object : 0;
}

window_id gui_parent_window(object_number object) {
    const auto has_window = [](const gui_record& at) { return at.window != window_id::none; };
    // The search starts at the parent, so the object's own window is never the answer.
    return gui_object_hwnd(gui_find_ancestor(gui_parent_handle(object), has_window));
}

object_number gui_current_focus_object() { return gui_object_of_window(os_focus()); }

object_number gui_object_of_window(window_id window) {
    for (; window != window_id::none; window = os_parent(window))
        if (const object_number object = win_window_object(window)) return object;
    return 0;
}

} // namespace zalvor
