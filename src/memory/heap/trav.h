// Resumable walks over everything reachable from a value, without machine-stack recursion.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

#include <string>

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

void* ws_traverse_user();                  // of the walk whose frame is on top
void iass_unshare_walk_frames(word depth); // what a visitor replaces at that depth, nobody else sees replaced

// Where the innermost walk stands: "name[2].other[⊂3 1]", back to the frame of the given type.
std::u16string ws_traverse_path(word index_origin, word bounding_type);

// Calls visit once for each pocket reachable from the start; 0 keeps the walk from entering it. Nothing may allocate
// meanwhile. A visitor can keep the walk from following references of the pocket that it is given.
using mark_visitor = word (*)(pocket* p, word flags);
void ws_mark_walk(pocket* start, mark_visitor visit, word flags);
inline void pock_mark_no_follow(held& pointer) { pointer.bits |= 2; }

} // namespace zalvor
