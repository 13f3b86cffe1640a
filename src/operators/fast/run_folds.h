// A scalar function reduces many short runs of numbers, and no array is made for any of them.
#pragma once

namespace zalvor {

// Both work on the argument registers and fill the result register. False: they have done nothing, since the arguments
// or the function don't suit.
bool op_each_reduce_fast(unsigned function); // f/¨ of numeric vectors

// ⍺(f/¨⊂)⍵ of vectors, ⍺ boolean; token::tally gives the lengths of the pieces. Floats are multiplied from the left, so
// a last digit may differ from that of ×/.
bool op_partition_fast(unsigned function);

} // namespace zalvor
