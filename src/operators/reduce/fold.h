// What reduction, scan and windows share: the layout of an axis, and the loop that puts the operand between items.
#pragma once

#include "operators/op.h"

namespace zalvor {

// An array seen along one of its axes. The second one of 2 3 4⍴⍳24 has 2 blocks of 3 items, and from one item to the
// next it is a step of 4.
struct axis_layout {
    word blocks, items, step;
    axis_layout(const pocket* p, unsigned axis);
};

pocket* op_new_reduced(element_type type, unsigned axis); // shaped like the right argument without that axis

// Like op_lift_space, for a derived function whose axis has been read by the ⎕IO of this space.
bool op_lift_space_along(unsigned axis);

// Allows -\ ÷\ and n+/ in linear time, at the price of the last digits.
inline bool op_reduce_shortcut_flag = false;
action ibx_reduce_shortcut_switch();

// Applies the operand of the function register's cell along an axis of the right argument, for every item of the nested
// result under construction: f/ or, by the operator's token, f\ .
action op_fold(unsigned token, const axis_layout& l);

// For a reduction that bytecode has begun, and the token executor ends: f/ is in the function register, the array in
// the right one. Afterwards f/ waits in its frame, and the registers are ready for the next call of f but for its right
// argument. The left one is the last of the `to_come` items that f has still to meet. For f\ the result register holds
// the items of the result, the first `answers` of them already made.
void op_fold_go_on(word to_come, word answers = 0);

// What the operand has still to meet on its left, for the result item under construction: an array that begins with
// these items. One reference for the caller.
held op_items_to_fold();

void op_reduce_rows(unsigned function); // a scalar function along the last axis of a simple array that isn't empty

void op_scan_plus(unsigned axis); // of a numeric array with at least two items along the axis

held op_identity_item(held operand);
held op_reduce_identity(held operand); // what stands for a missing item: the identity in the structure of the prototype

action op_nwise_reduce(unsigned token); // n f/
action op_nwise_resume();

} // namespace zalvor
