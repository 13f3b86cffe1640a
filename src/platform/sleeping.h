// How a thread sleeps that has more to look after than what it waits for.
#pragma once

#include <functional>
#include <span>

namespace zalvor {

// Called by os_wait_readable. In the thread that has the windows it keeps them painted. It returns when a descriptor is
// readable or the time is over, or earlier.
inline thread_local void (*os_sleep_first)(std::span<const int> descriptors, double seconds) = nullptr;

// Threads may share the pump of windows/pump.h, one at a time: this runs the sleep of one, so that others have their
// turn meanwhile. Null: nobody shares it.
extern void (*os_around_sleep)(const std::function<void()>& sleep);
void os_end_sleep_of_other(); // whose os_next_message then returns, with a message to nobody

// For other threads: if the one that catches signals sleeps in a system call, such as opening a pipe, that call fails.
void os_wake_from_system();

} // namespace zalvor
