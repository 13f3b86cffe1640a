// Resumable walks over everything reachable from a value, without machine-stack recursion. By such a walk the futures
// and properties in a nested array get their values, though APL code may have to run for each of them.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

namespace zalvor {

namespace traverse_flag {
constexpr word resume = word(1) << 22;
constexpr word again = word(1) << 38;
constexpr word class_bit(pocket_class c) { return word(1) << unsigned(c); }
} // namespace traverse_flag

// Each reference comes in a slot, first to `pre` on the way down, then to `post` on the way up. Both may replace it.
// `pre` answers the classes of pockets to enter: class_bit(pocket_class::nested), for example, leads to the items of a
// nested array. They are visited with this answer as `flags`. `post` answers 0, or `again` to have the slot go through
// `pre` once more. The value itself has the depth 0, its items 1.
//
// A visitor that must run APL code answers the transfer instead, which ends ws_traverse; the walk waits in frames on
// the execution stack. Once the slot holds the outcome, a call with `resume` visits that and goes on.
using traverse_visitor = answer<word> (*)(slot& s, word depth, word flags, void* user);
action ws_traverse(traverse_visitor pre, traverse_visitor post, slot& s, word flags, void* user = nullptr);

void* ws_traverse_user(); // of the walk whose frame is on top

// For a visitor that is about to replace an item at that depth: others who hold the arrays around it keep the old one.
void iass_unshare_walk_frames(word depth);

} // namespace zalvor
