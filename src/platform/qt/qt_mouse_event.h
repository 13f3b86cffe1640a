// The mouse's events as the display tells them, before Qt hears of them.
#pragma once

#include "platform/qt/qt_values.h"

#include <xcb/xcb.h>
#include <xcb/xinput.h>

namespace zalvor::qt {

// Null: it is another kind of event, or the display has gone meanwhile.
inline const xcb_input_button_press_event_t* mouse_event_in(const xcb_ge_generic_event_t& event) {
    const xcb_query_extension_reply_t* const input = xcb_get_extension_data(x_server(), &xcb_input_id);
    const bool is_one = input && event.extension == input->major_opcode && event.event_type >= XCB_INPUT_BUTTON_PRESS &&
                        event.event_type <= XCB_INPUT_MOTION;
    return is_one ? reinterpret_cast<const xcb_input_button_press_event_t*>(&event) : nullptr;
}

} // namespace zalvor::qt
