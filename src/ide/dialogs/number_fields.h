// Fields that take nothing but a number, typed or pasted.
#pragma once

#include "platform/windows/message.h"

#include <optional>
#include <string>

namespace zalvor {

enum class typed_number { whole, zero_or_one, decimal }; // a decimal has two places at most

void dlg_only_numbers(window_id edit, typed_number form);
std::optional<std::int32_t> dlg_number_in(std::u32string_view text); // nothing: it isn't one, or too large

} // namespace zalvor
