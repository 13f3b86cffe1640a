// 'a'∊¨words, words⍳¨'a' and words~¨'a': so short a search costs less than its call.
#pragma once

namespace zalvor {

// The arguments lie in the registers, and so does the result. These only look for a single character or whole number,
// in lists of short simple vectors. False: it is something else, and nothing was done.
bool op_each_member_fast();   // ∊¨
bool op_each_index_of_fast(); // ⍳¨
bool op_each_without_fast();  // ~¨

} // namespace zalvor
