// What the short ways of the operators share. They turn many applications of an operand into a few of primitives on
// whole arrays. Each either leaves the result in its register and answers true, or answers false with the arguments'
// values unchanged; what it doubts, errors included, it leaves to the general road.
#pragma once

#include "memory/layouts.h"
#include "memory/values/number_types.h"

namespace zalvor {

const code_cell* op_derived_by(held function, unsigned operator_code); // null when it is anything else
held op_constant_of(held function);                                    // A of A⍨, not counted; else empty
bool op_is_commuted(held function, unsigned primitive);                // the primitive with ⍨

// A primitive that runs no APL code; one reference for the caller. Without a left argument it is the monadic one. The
// registers stay as they are.
held op_compute(unsigned function, const slot& left, const slot& right);

// In the slot's own place. The shape lies outside the heap.
void op_reshape(slot& s, unsigned rank, const word* shape);
void op_repeat_items(slot& s, word times, unsigned rank, const word* shape); // each item so often
void op_fill_result(held item, unsigned rank, const word* shape);            // shares the item
void op_fill_bits(bool value, unsigned rank, const word* shape);

// Both arguments get one element type in which items are equal just when their bits are. False where there is none.
bool op_unify_exact_types();

constexpr bool op_is_whole(element_type type) { return type >= element_type::int8 && type <= element_type::int32; }
bool op_has_real_items(const pocket* value);      // booleans, integers or floats: what the vector kernels take
double op_largest_magnitude(const pocket* array); // of such an array, which isn't empty

// A simple result that comes part by part, in whatever types: it widens when a part asks for it.
class result_in_parts {
  public:
    result_in_parts(unsigned rank, const word* shape) : rank(rank), shape(shape) {}
    void append(held part); // takes over the reference
    void finish() { reg.result.take(all); }

  private:
    temp_entry all;
    word done = 0;
    unsigned rank;
    const word* shape;
};

} // namespace zalvor
