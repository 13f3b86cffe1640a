// Menu entries and buttons that are bound to some commands of the session say whether what these open is open.
#pragma once

#include "gui/objects/object.h"

#include <optional>
#include <string_view>

namespace zalvor {

inline std::optional<bool> (*sess_action_checked)(std::u16string_view name) = nullptr; // none: it says nothing
void sess_sync_action_check(object_number object);

} // namespace zalvor
