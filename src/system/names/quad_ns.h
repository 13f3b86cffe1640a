// ⎕NS. The copies that it makes are in space_copies.h.
#pragma once

#include "codes/action.h"

#include <string>

namespace zalvor {

action ns_quad_ns();

// Walks a dotted name and makes the current space where it leads; spaces that are missing are made.
bool ns_enter_path(const std::u16string* first, const std::u16string* last, bool create);

} // namespace zalvor
