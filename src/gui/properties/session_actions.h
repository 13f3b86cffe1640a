// The commands of the session that an event can be bound to, such as [WSSave].
#pragma once

#include <optional>
#include <string_view>

namespace zalvor {

std::optional<std::u16string_view> sess_action_by_name(std::u16string_view name); // whatever its case: as it is spelt

} // namespace zalvor
