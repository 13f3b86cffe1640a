// Stored bytecode at run time. It is loaded into a program (bc_load.cpp), and its local names are cells. A call has the
// usual frame of its function; while it waits for another, its cells lie in a frame above that one.
#pragma once

#include "core/bytecode/bc_machine.h"
#include "core/bytecode/stored/bc_format.h"

namespace zalvor {

namespace bc_window { // the registers of the format, beside the arguments
enum : bc_cell { function = first_free, operand, left, right, result, first_slot };
}

// Null when the words make no sense. The name table is the function's.
std::unique_ptr<bc_program> bc_load_program(const pocket* bytecode, word entry, const pocket_list* names, bool direct);

bool bc_is_watched(const function_object* function); // it has stops, traces or monitors, so its tokens run

// An instruction that only stored code has. False: it needs frames.
bool bc_stored_step(const bc_instruction* in, const bc_activation* a);

// The second try at an instruction that has declined; the next one, or null when it needs frames.
const bc_instruction* bc_stored_retry(const bc_instruction* in);

// For handing over; the function's frame is on top.
void bc_stored_stand_in_call(const bc_activation* a, const bc_instruction* call);
action bc_stored_stand_at(const bc_instruction* at, bc_reason why);
action bc_stored_go_on(const bc_instruction& at, bc_reason why); // once the executor rests

} // namespace zalvor
