// Menu entries and buttons that are bound to a command such as [Explorer] are checked while the window that it opens is
// there.
#pragma once

#include "gui/objects/object.h"

#include <optional>
#include <string_view>

namespace zalvor {

// Whether what is bound to that command is to be checked. Nothing: its mark stays as it is.
inline std::optional<bool> (*sess_action_checked)(std::u16string_view name) = nullptr;
void sess_sync_action_check(object_number object);

} // namespace zalvor
