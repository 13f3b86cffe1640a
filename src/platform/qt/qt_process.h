// Keeps from APL what Qt does to the process.
#pragma once

#include <cfenv>

namespace zalvor::qt {

// Qt leaves flags that would pass for an overflow in APL's arithmetic.
struct keep_floating_flags {
    std::fexcept_t flags;
    keep_floating_flags() { std::fegetexceptflag(&flags, FE_ALL_EXCEPT); }
    ~keep_floating_flags() { std::fesetexceptflag(&flags, FE_ALL_EXCEPT); }
};

} // namespace zalvor::qt
