// An error that was caught on its way goes on to the loop as a transfer: to throw it once more would cost far more.
#pragma once

#include "codes/err.h"

namespace zalvor {

action err_pass_on(apl_error error); // act_handle_error
apl_error err_passed_on();

} // namespace zalvor
