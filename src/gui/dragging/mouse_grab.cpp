/*
 * Lends the mouse to a procedure for as long as the grab lives: capture, cursor and procedure are
 * taken together and given back together.
 */
#include "gui/dragging/mouse_grab.h"

#include "gui/windows/object_look.h"
#include "platform/windows/window.h"

namespace zalvor {

mouse_grab::mouse_grab(window_id window, procedure on_top, const cursor& shown)
    : window(window), layer(os_push_procedure(window, std::move(on_top))) {
    os_set_capture(window);
    os_set_overriding_cursor(shown);
}

mouse_grab::~mouse_grab() {
    // The procedure goes first, so that it doesn't see the loss of capture that the last line
    // causes.
    os_drop_procedure(window, layer);
    gui_apply_cursor(root_object);
    if (os_capture() == window) os_set_capture(window_id::none);
}

} // namespace zalvor
