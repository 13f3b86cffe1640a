// How the interpreter sleeps: until a time is over, until a blocked APL thread can go on, until another thread of the
// process brings work, or until somebody interrupts.
#pragma once

#include <span>

namespace zalvor {

bool rt_sem_create();
bool rt_sem_release_request();   // another thread of the process has queued a request
bool rt_sem_release_interrupt(); // allowed in signal handlers

struct blocked_thread {
    int descriptor, number;
};                                                             // runs on when the descriptor has something to read
int rt_wait_for_work(std::span<const blocked_thread> blocked); // the thread's number; -1: look at all again

// Returns when the time is over or `stop` is set; the seconds that it took.
double rt_delay_seconds(double seconds, const volatile bool& stop);

} // namespace zalvor
