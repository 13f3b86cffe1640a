// The commands of the session that an event can be bound to, such as [WSSave].
#pragma once

#include "memory/object_table.h"
#include "session/keys/key_commands.h"

#include <optional>
#include <string>
#include <string_view>

namespace zalvor {

struct session_action {
    std::uint16_t identifier; // by which programs know the command
    std::u16string_view name;
    key_code command; // the keyboard command that does the same, or `unbound`
};

int sess_action_index_by_name(std::u16string_view name);                          // whatever its case; -1: none
std::optional<std::u16string_view> sess_action_by_name(std::u16string_view name); // as it is spelt

const session_action* gui_object_action(object_number object); // that one of its events is bound to, or null
std::u32string sess_action_key_text(object_number object);     // the key that does what the object does; or empty
void sess_append_action_key_text(object_number object, std::u32string& caption); // as menus show it, at their far end

} // namespace zalvor
