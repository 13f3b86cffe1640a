// ⎕NS, and the copies of names and spaces that it makes.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

#include <string>

namespace zalvor {

struct space_record;

action ns_quad_ns();
held ns_clone_space(held source); // with everything in it, below the current space; no name yet

// Walks a dotted name and makes the current space where it leads; spaces that are missing are made.
bool ns_enter_path(const std::u16string* first, const std::u16string* last, bool create);

} // namespace zalvor
