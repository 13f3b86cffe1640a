/*
 * Checks the valence of a call to an external function, runs its routine, then empties the
 * function and argument registers and returns to the caller.
 */
#include "core/doors/external.h"

#include "core/exec.h"

namespace zalvor {

namespace {

action leave(std::uint32_t flags) {
    pock_release(reg.function);
    reg.left.release();
    reg.right.release();
    reg.work.release();
    return si_return_to_caller(flags);
}

} // namespace

action si_call_external_function() {
    std::uint32_t flags = reg.function.as<external_function>()->header_flags();
    si_check_valence(flags);
    if (flags & external_function::right_optional && reg.right.empty())
        flags &= ~header::right; // such a call is a niladic one
    // A transfer leaves here with the registers still filled; si_leave_external_function empties
    // them later.
    PASS_ON(ap_call_external());
    return leave(flags);
}

action si_leave_external_function() { return leave(reg.function.as<external_function>()->header_flags()); }

} // namespace zalvor
