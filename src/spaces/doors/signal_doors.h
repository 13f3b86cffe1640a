// The error that ⎕SIGNAL raises, for the bytecode executor. It is made in system/, which core/ may not include.
#pragma once

#include "codes/err.h"

namespace zalvor {

apl_error err_signalled(std::uint32_t number, std::uint32_t message = why::none);

} // namespace zalvor
