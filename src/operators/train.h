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

} // namespace zalvor
