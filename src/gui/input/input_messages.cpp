/*
 * Tells a control's PropertyPage that the user has changed something on it.
 */
#include "gui/input/input_messages.h"

#include "gui/objects/object_tree.h"
#include "platform/windows/window.h"

namespace zalvor {

void swin_tell_page_of_change(object_number control) {
    os_send(gui_object_hwnd(gui_property_page_of(control)), msg::changed_within{control});
}

} // namespace zalvor
