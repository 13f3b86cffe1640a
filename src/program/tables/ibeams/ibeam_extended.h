// The second family of ⌶: kernels for particular types, and switches for tests. Each service checks its own valence.
#pragma once

#include "codes/action.h"

#include <cstdint>

namespace zalvor {

constexpr bool ibx_is_extended(std::int32_t number) { return number >= 9000 && number <= 9999; }
action ibx_dispatch(std::int32_t number);

} // namespace zalvor
