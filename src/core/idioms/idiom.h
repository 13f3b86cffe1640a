// Evaluating idioms. Where a line holds an idiom's marker, the idiom's routine is offered the argument; when it
// declines, the executor goes on with the phrase's own tokens. So whatever is unusual, every error included, is what
// the phrase as written makes of it.
#pragma once

#include "codes/idiom_rows.h"
#include "core/exec.h"

namespace zalvor {

answer<token_state> exec_idiom(); // the marker's code has just been read

// An idiom as a function: like a handler, for any arguments.
action idiom_apply(unsigned number);

// The routine alone. False when it declines; then the arguments are as they were. The monitor counts the phrase as one
// function, so while that is on the answer may also come from the phrase as it is written, and false means an error.
bool idiom_evaluate(idiom which);

held idiom_list_texts();

} // namespace zalvor
