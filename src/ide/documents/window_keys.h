// What keys that are typed in the session's log do beyond it: they open what stands under the cursor, or go to another
// window.
#pragma once

#include "session/keys/key_commands.h"

#include <string_view>

namespace zalvor {

bool ed_log_key(key_code code); // false: it is about the log's own text

int ed_line_in_brackets(std::u32string_view behind_name); // as in f[3]; 0: none

// The name at the column, at the line that stands in brackets behind it. Of a blank text the function that is
// suspended.
void ed_edit_at_position(std::u32string_view text, std::size_t column);

} // namespace zalvor
