// Function compositions: trains, atop, over, jot and commute.
#pragma once

#include "codes/action.h"

namespace zalvor {

constexpr unsigned op_train_entry = 210; // entry type of a train's frame

action op_train_start();
action op_train_resume();
action op_rank_atop_start();
action op_rank_atop_resume();
action op_over_start();
action op_over_continue();
action op_jot_start();
action op_jot_resume();
action op_commute();

// Somebody else applies the parts of the function in its register. Before such a part becomes a call with a frame, that
// of the function comes to wait for its answer. The arguments are in their registers; if the right part of a fork or of
// f⍥g has answered, the result register has that.
void op_train_go_on(bool right_is_there);
void op_over_go_on(bool right_is_there);
void op_rank_atop_go_on();
void op_jot_go_on();

} // namespace zalvor
