// The error that ⎕SIGNAL raises, as the bytecode executor needs it. system/ answers.
#pragma once

#include "codes/err.h"

namespace zalvor {

apl_error err_signalled(std::uint32_t number, std::uint32_t message = why::none);

} // namespace zalvor
