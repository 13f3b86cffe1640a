// Assignment: what ← does with its target (left-argument register) and its value (right-argument register).
#pragma once

#include "codes/action.h"
#include "codes/token_codes.h"
#include "memory/pocket.h"

namespace zalvor {

// In place of a target: brackets have stored the value already.
inline const held iass_already_stored = held::immediate(token::assign);

action iass_assign_handler(); // ← as a function
action idx_indexed_assign();  // every kind of target
action idx_resume_strand();   // (A B)← after an item that ran APL code

} // namespace zalvor
