// An error can go to the loop as a transfer, too: one that was caught on its way, and those that programs expect and
// trap. To throw them would take most of their time.
#pragma once

#include "codes/err.h"

namespace zalvor {

action err_pass_on(apl_error error); // act_handle_error
apl_error err_passed_on();           // the error that was passed on last: for the loop, when it gets that action

// As err_signal, for a routine whose action its callers pass on.
inline action err_pass_on(std::uint32_t number, std::uint32_t message = why::none,
                          source_place where = source_place::here()) {
    return err_pass_on(apl_error{number, message, 0, where.file, where.line, {}});
}

} // namespace zalvor
