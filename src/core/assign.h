// Assignment: what ← does with its target (left-argument register) and its value (right-argument register).
#pragma once

#include "codes/action.h"
#include "codes/token_codes.h"
#include "memory/layouts.h"
#include "memory/values/fsup.h"
#include "spaces/doors/member_doors.h"

namespace zalvor {

const symtab_entry* exec_name_here(unsigned index); // of the running code, in the current space; null: not there yet
const std::uint8_t* tok_before_reference(const std::uint8_t* end); // the token to the left of a.b.c
// The token pointer is at the end of a group. What belongs to an operator there, like i in (f@i), is no place.
bool exec_group_ends_in_operand();
bool exec_arrow_is_operand(); // of the operator to the right of the ← that was just read, as in x∘←¨v

// In place of a target: brackets have stored the value already.
inline const held iass_already_stored = held::immediate(token::assign);

// Shortcuts may put an array into such a name by themselves. Every other store goes through idx_indexed_assign, which
// knows of triggers and of cells that stand for a value elsewhere.
inline bool iass_takes_plain_store(const symtab_entry* entry) {
    if (entry->type & symtab_entry::may_trigger) return false;
    return entry->classified() == name_class::variable
               ? !exec_is_cell(entry->value)
               : entry->classified() == name_class::undefined && !gui_may_become_member(entry);
}

bool exec_assigns_joined(); // x,←v or x⍪←v is under way: the value begins with the old one

// Before ← stores: names to its left are values again. But if a [ comes next, x is still a target, as in x[i←2]←5.
void exec_leave_target();
action iass_assign_handler(); // ← as a function
action idx_indexed_assign();  // every kind of target
action idx_resume_strand();   // (A B)← after an item that ran APL code

} // namespace zalvor
