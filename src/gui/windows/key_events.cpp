#include "gui/windows/key_events.h"

#include "gui/events/signalling.h"
#include "gui/windows/mouse_events.h"
#include "gui/windows/window_class.h"
#include "platform/windows/input.h"

namespace zalvor {

const class_routines keyboard_routines{.base = &mouse_routines};

reply swin_keyboard_procedure(object_number object, message& m) {
    if (const auto* const gained = m.as<msg::focus_gained>())
        evt_signal_event({gui_event::got_focus, object, {}, gui_object_of_window(gained->from)});
    if (const auto* const lost = m.as<msg::focus_lost>())
        evt_signal_event({gui_event::lost_focus, object, {}, gui_object_of_window(lost->to)});
    return m.pass();
}

void swin_bring_forward(object_number object) {
    if (os_is_showing(gui_object_hwnd(object))) os_activate(gui_object_hwnd(object));
}

} // namespace zalvor
