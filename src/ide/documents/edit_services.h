// Documents as APL code drives them.
#pragma once

#include "codes/action.h"

namespace zalvor {

action ibeam_edit_window(); // 2024⌶

} // namespace zalvor
