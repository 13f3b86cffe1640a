// How a thread sleeps that has more to look after than what it waits for.
#pragma once

#include <span>

namespace zalvor {

// Called by os_wait_readable. Returns when a descriptor is readable or the time is over, or earlier.
inline thread_local void (*os_sleep_first)(std::span<const int> descriptors, double seconds) = nullptr;

} // namespace zalvor
