// StatusFields whose Style makes them show a piece of the interpreter's state, or a lock key. They are brought up to
// date after each line that is typed and whenever the interpreter waits; what is out of the ordinary shows in red.
#pragma once

#include "codes/event.h"
#include "gui/classes/gui_choices.h"
#include "gui/objects/object.h"

#include <optional>
#include <string>

namespace zalvor {

void evt_update_status_field(object_number field); // and from now on, for as long as it has such a Style
void evt_refresh_status_fields();
void evt_status_ws_event(ws_event event);

struct field_status { // what is empty is left as it is
    std::optional<std::u32string> text = {};
    std::optional<bool> stands_out = {};
};
inline std::optional<field_status> (*gui_session_status)(gui_style) =
    nullptr; // of what only the session's window knows

} // namespace zalvor
