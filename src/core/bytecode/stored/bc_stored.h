// Stored bytecode at run time. It is loaded into a program (bc_load.cpp), and its local names are cells. A call has the
// usual frame of its function; while it waits for another, its cells lie in a frame above that one.
#pragma once

#include "core/bytecode/bc_machine.h"
#include "core/bytecode/stored/bc_format.h"

namespace zalvor {

namespace bc_window { // cells that stand for the registers of bc_format.h; local names begin at first_slot
enum : bc_cell { function = first_free, operand, left, right, result, first_slot };
}

// The body that begins at item `entry` of the bytecode. `names` is the name table of its function, and `direct` says
// whether that is a direct one. Null when the words make no sense.
std::unique_ptr<bc_program> bc_load_program(const pocket* bytecode, word entry, const pocket_list* names, bool direct);

bool bc_is_watched(const function_object* function); // it has stops, traces or monitors, so its tokens run

// Runs a bc_op::stored, which only stored code has. False: that takes the token executor, and frames.
bool bc_stored_step(const bc_instruction* in, const bc_activation* a);

// Runs another instruction of stored code that has declined, in a slower way that takes any arguments. Answers where
// the program goes on, or null: this, too, takes the token executor.
const bc_instruction* bc_stored_retry(const bc_instruction* in);

// The steps by which bc_hand_over leaves stored code. It puts each activation's frame on top, and then calls
//
// - bc_stored_stand_in_call, if the activation waits for another one, which its instruction `call` has called,
// - bc_stored_stand_at, if it is the latest one, which has stopped at `at`.
//
// When all frames stand, bc_stored_go_on answers how the token executor goes on.
void bc_stored_stand_in_call(const bc_activation* a, const bc_instruction* call);
action bc_stored_stand_at(const bc_instruction* at, bc_reason why);
action bc_stored_go_on(const bc_instruction& at, bc_reason why);

} // namespace zalvor
