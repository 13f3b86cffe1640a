// Assignment: what ← does with its target (left-argument register) and its value (right-argument register).
#pragma once

#include "core/action.h"

namespace zalvor {

action iass_assign_handler();              // ← as a function
action idx_indexed_assign(unsigned stage); // 0: every kind of target; 1: (A B)← after an item that ran APL code

} // namespace zalvor
