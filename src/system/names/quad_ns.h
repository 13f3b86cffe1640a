// ⎕NS. The copies that it makes are in space_copies.h.
#pragma once

#include "codes/action.h"

#include <string>

namespace zalvor {

action ns_quad_ns();

// Makes the space current to which a dotted name leads. With `create`, spaces that are missing on the way are made,
// also in place of variables. False: there is none, or none can be made.
bool ns_enter_path(const std::u16string* first, const std::u16string* last, bool create);

} // namespace zalvor
