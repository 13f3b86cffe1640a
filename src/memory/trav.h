// Resumable walks over everything reachable from a value, without machine-stack recursion.
#pragma once

#include "memory/regs.h"

namespace zalvor {

namespace traverse_flag {
constexpr word resume = word(1) << 22;
constexpr word again = word(1) << 38;
constexpr word class_bit(pocket_class c) { return word(1) << unsigned(c); }
} // namespace traverse_flag

using traverse_visitor = word (*)(slot& s, word depth, word flags, void* user);   // returns the flags to use
void ws_traverse(traverse_visitor pre, traverse_visitor post, slot& s, word flags, void* user = nullptr);

using mark_visitor = word (*)(pocket* p, word flags);
void ws_mark_walk(pocket* start, mark_visitor visit, word flags);

} // namespace zalvor
