// Index-of, membership and the functions that take arrays as sets.
#pragma once

#include "codes/action.h"

namespace zalvor {

action prim_index_of();     // ⍺⍳⍵
action prim_membership();   // ⍺∊⍵
action prim_union();        // ⍺∪⍵
action prim_intersection(); // ⍺∩⍵
action prim_without();      // ⍺~⍵
action same_unique();       // ∪⍵
action same_nub_sieve();    // ≠⍵

} // namespace zalvor
