// Isolates: namespaces that stand for one elsewhere. A name behind their dot isn't looked up; two functions in them are
// asked in its place.
//
//   iSyntax name                       2 0 for a variable; 3 and the flags of its header for a function
//   iEvaluate name 2 0                 the variable's value
//   iEvaluate name 2 0 value           assigns it
//   {left} iEvaluate name 3 flags {y}  calls the function
#pragma once

#include "core/exec.h"

namespace zalvor {

constexpr word isolate_marker = word(1) << 31; // among the flags of a space
inline bool iso_is_current() { return reg.current_space.as<space_record>()->flags & isolate_marker; }

// The name is a segment of the dotted reference on top, which is resumed with what it stands for.
action iso_query_member(const symtab_entry* name);
constexpr unsigned iso_query_entry = 218; // marks the detour in which iSyntax runs: see core/doors/detour.h
action iso_query_answered();

// To the left of ← such a variable is a cell.
action iso_assign();
constexpr unsigned iso_staging_entry = 219; // of the detour that fetches its value, of which a part will change
action iso_value_staged();

action iso_ibeam(); // tells whether a space is one; ⍺ decides it

} // namespace zalvor
