// By this hook the link to remote editors hears that the user has been shown an error, and tells them.
#pragma once

#include <cstdint>

namespace zalvor {

inline void (*err_shown_hook)(std::uint32_t number) = nullptr;

} // namespace zalvor
