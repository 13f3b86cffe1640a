/*
 * Ties a window's mouse capture, the drag cursor and a procedure layer to the life of one object.
 */
#include "parts/mouse/mouse_grab.h"

#include "platform/windows/window.h"

namespace zalvor {

mouse_grab::mouse_grab(window_id window, procedure on_top, const cursor& shown)
    : window(window), layer(os_push_procedure(window, std::move(on_top))) {
    os_set_capture(window);
    os_set_drag_cursor(shown);
}

mouse_grab::~mouse_grab() {
    os_drop_procedure(window, layer);
    os_set_drag_cursor({});
    // Another window may have taken the capture meanwhile, and keeps it.
    if (os_capture() == window) os_set_capture(window_id::none);
}

} // namespace zalvor
