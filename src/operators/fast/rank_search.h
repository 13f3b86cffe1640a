// ≡, ⌷ and ⍳ under ⍤: loops that read the cells where they lie.
#pragma once

#include "operators/fast/rank_fast.h"

namespace zalvor {

// For tests, set by 9607⌶: ⍳⍤1 0 answers in floats when it searches booleans, or when it searches anything else.
enum : std::uint8_t { rank_floats_for_bits = 1, rank_floats_for_others = 2 };
inline std::uint8_t rank_tuning_switches = 0;

// The views are those of reg.left and reg.right. True: the value is in reg.result. False: the cells must be computed
// one by one.
bool op_rank_match(bool negate, const cell_view& left, const cell_view& right); // ≡, or negated ≢
bool op_rank_squad(const cell_view& left, const cell_view& right);              // ⌷⍤0 k
bool op_rank_index_of(const cell_view& left, const cell_view& right);           // ⍳⍤1 0

} // namespace zalvor
