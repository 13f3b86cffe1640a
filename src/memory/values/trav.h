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

// Visitors are called with each reference in a slot, on the way down and on the way up, and may replace it. They answer
// the flags to use: on the way down the classes of pockets to enter, on the way up `again` to visit the slot once more.
// One that must run APL code answers the transfer instead, which ends ws_traverse. When the slot holds the outcome, a
// call with `resume` visits it and goes on. Meanwhile the walk stands in frames on the execution stack.
using traverse_visitor = answer<word> (*)(slot& s, word depth, word flags, void* user);
action ws_traverse(traverse_visitor pre, traverse_visitor post, slot& s, word flags, void* user = nullptr);

void* ws_traverse_user(); // of the walk whose frame is on top

// For a visitor that is about to replace an item at that depth: others who hold the arrays around it keep the old one.
void iass_unshare_walk_frames(word depth);

} // namespace zalvor
