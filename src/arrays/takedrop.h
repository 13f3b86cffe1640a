// Take and drop.
#pragma once

#include "codes/action.h"
#include "memory/pocket.h"

namespace zalvor {

// What is taken or dropped, axis by axis.
struct td_request {
    unsigned axes = 0;     // bit a: axis a has an amount
    unsigned negative = 0; // bit a: it counts from the end
    word amount[max_rank];
};

// Whether the right argument may get axes that it hasn't, in front of its own: never, only a scalar, as in 2 3↑5, or
// any array.
enum class td_new_axes { never, for_scalars, in_front };

// From the right-argument register to the result register.
void prim_take_drop_core(bool drop, const td_request& request, td_new_axes extend);

// Takes `count` items along an axis, from `first` on, into the result register. The right argument must have them all;
// it stays in its register.
void prim_slice(unsigned axis, word first, word count);

action prim_take();
action prim_drop();

} // namespace zalvor
