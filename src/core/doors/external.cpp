#include "core/doors/external.h"

#include "core/exec.h"

namespace zalvor {

action si_call_external_function() {
    si_check_valence(reg.function.as<external_function>()->header_flags());
    PASS_ON(ap_call_external());
    return si_leave_external_function();
}

action si_leave_external_function() {
    const std::uint32_t flags = reg.function.as<external_function>()->header_flags();
    pock_release(reg.function);
    reg.left.release();
    reg.right.release();
    reg.work.release();
    return si_return_to_caller(flags);
}

} // namespace zalvor
