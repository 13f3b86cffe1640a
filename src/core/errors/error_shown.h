// Whoever wants to know that the user has been shown an error: the link to remote editors, which tells them.
#pragma once

#include <cstdint>

namespace zalvor {

inline void (*err_shown_hook)(std::uint32_t number) = nullptr;

} // namespace zalvor
