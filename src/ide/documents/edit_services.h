// Documents as APL code drives them.
#pragma once

#include "codes/action.h"

namespace zalvor {

action ibeam_edit_window(); // 2024⌶: 3(2024⌶)'foo' is the text in the editor of foo, and 6(2024⌶)'foo' its title

} // namespace zalvor
