// ⎕NS, and the copies of names and spaces that it makes.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

#include <string>

namespace zalvor {

struct space_record;

action ns_quad_ns();
held ns_clone_space(held source); // with everything in it, below the current space; no name yet

// A copy of what one name stands for, under another in the current space, which has no value. Functions that go by the
// first name go by the second then. If the copy is a namespace, gui_settle_copy makes the objects in it.
void ns_copy_value(const slot& source, const slot& target);

// Walks a dotted name and makes the current space where it leads; spaces that are missing are made.
bool ns_enter_path(const std::u16string* first, const std::u16string* last, bool create);

} // namespace zalvor
