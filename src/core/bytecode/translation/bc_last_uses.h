// A call holds ⍵ and ⍺ until it ends, so whatever is joined to them is joined to a copy. Where nothing is left of a
// direct function but to hand on what x,y gives, x may change where it lies. Then nobody can miss it: not in the prompt
// after an error, nor in an error guard, nor in what ⍎ executes. In {⍺=0:⍵ ⋄ (⍺-1)∇⍵,⍺} the list grows without a
// copy.
//
// In (y)∇⍵,x the join waits for y, which may need the old ⍵ or fail. So the instructions between run no APL code and
// leave all as it is: if one of them declines or fails, the token executor begins at the join.
#pragma once

#include "core/bytecode/bc_program.h"

#include <span>

namespace zalvor {

class bc_token_reader;

bool bc_lengthens_argument(const bc_instruction& in); // a join such as ⍵,x or ⍺⍪x
// Moves the join that leaves its answer in the cell `joined` to the end of the phrase, if it may wait.
void bc_let_join_wait(std::vector<bc_instruction>& phrase, bc_cell joined);
// The join that was moved behind `at`, though its tokens are read first. Null: there is none.
const bc_instruction* bc_waiting_join(const bc_instruction* at);
void bc_note_last_uses(std::span<bc_instruction> body); // marks the x of each join that may change it where it lies

// x←⍵ or (x y)←⍵ as a statement: if ⍵ is needed no more, the rest of the function can change x where it lies. That has
// to be one line without error guards, or ⍵ could be looked at after an error, and must have nothing that might run ⍎
// before the function ends, be it by calling itself.
// Answers the names in that rest, of which none may be a function when the statement runs. Empty: ⍵ has to stay, or
// nothing in the rest changes items.
std::vector<bc_list_item> bc_names_after_last_use(const bc_token_reader& tokens, bc_cell argument);

} // namespace zalvor
