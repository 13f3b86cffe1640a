// Functions declared with & run on a thread of the process while their APL thread waits and the others go on.
#pragma once

#include "codes/action.h"
#include "native/na_state.h"

namespace zalvor {

// `resume` runs when the function has returned, and takes the call back.
action na_call_async(std::unique_ptr<na_call_state> call, handler resume);
std::unique_ptr<na_call_state> na_resume_async();

} // namespace zalvor
