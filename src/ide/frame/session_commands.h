// The commands behind the session's menus, tool buttons and accelerators. An event is bound to one by its bracketed
// name, as in 'Event' 'Select' '[WSLoad]'. Whoever builds a tool gives its command a row in session_commands.cpp.
#pragma once

#include "gui/objects/object.h"

#include <string_view>

namespace zalvor {

void swin_session_command(std::u16string_view name); // NONCE ERROR when it has not been built
struct action_state;
action_state swin_action_state(std::u16string_view name); // what menus show of it
void swin_editor_command(std::int32_t key_code);          // a keyboard command, for the text that has or had the focus

} // namespace zalvor
