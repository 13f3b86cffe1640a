// 'a'∊¨words, words⍳¨'a' and words~¨'a': so short a search costs less than its call.
#pragma once

namespace zalvor {

// The arguments lie in the registers. All but a single character or whole number is left to the general road.
bool op_each_member_fast();   // ∊¨
bool op_each_index_of_fast(); // ⍳¨
bool op_each_without_fast();  // ~¨

} // namespace zalvor
