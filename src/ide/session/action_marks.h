// Marks on the menu entries and buttons of the user that open a tool: whether it is open.
#pragma once

#include <optional>
#include <string_view>

namespace zalvor {

void swin_start_action_marks();
void swin_refresh_action_marks();                                     // soon
std::optional<bool> swin_action_checked(std::u16string_view command); // none: it has no mark

} // namespace zalvor
