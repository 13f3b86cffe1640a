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

// For bytecode, which calls the parts of a composition without frames. When such a call comes to need one after all,
// the composition in the function register first gets its own, and waits there for the answer. The arguments are in
// their registers; if the right part of a fork or of f⍥g has answered, the result register has that.
void op_train_go_on(bool right_is_there);
void op_over_go_on(bool right_is_there);
void op_rank_atop_go_on();
void op_jot_go_on();

} // namespace zalvor
