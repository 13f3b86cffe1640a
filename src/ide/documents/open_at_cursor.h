// Opens what a line names where its cursor stands.
#pragma once

#include <string_view>

namespace zalvor {

int ed_line_in_brackets(std::u32string_view behind_name); // as in f[3]; 0: none

// The name at the column, at the line that stands in brackets behind it. Of a blank text the function that is
// suspended.
void ed_edit_at_position(std::u32string_view text, std::size_t column);

} // namespace zalvor
