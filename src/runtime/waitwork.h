// The one wait: the prompt, delays, APL threads and whatever else has nothing to do sleep here, until a descriptor has
// something to read, a time is over, another thread of the process brings work, or somebody interrupts.
// It also ends when it has dispatched a message to a window, which may have moved the heap.
#pragma once

#include <span>

namespace zalvor {

bool rt_sem_create();
bool rt_sem_release_request();   // another thread of the process has queued a request
bool rt_sem_release_interrupt(); // allowed in signal handlers

// Set while something is put off until the interpreter next waits, such as showing a Form that a program is still
// making. It is also asked while APL computes, and then does only what can't be left any longer. True: something was
// done.
inline bool (*rt_put_off)(bool sleeps) = nullptr;

constexpr int woken_otherwise = -1, woken_by_signal = -2;
int rt_wait_for_work(std::span<const int> descriptors, double seconds); // a descriptor's position, or one of those

// Nothing else runs meanwhile. Returns when the time is over or `stop` is set; the seconds that it took.
double rt_delay_seconds(double seconds, const volatile bool& stop);

// While the interpreter computes and others wait for their turn, rt_attention.turn is raised every few milliseconds.
void rt_set_ticking(bool on);

// `ring` is called by the thread that ticks, a few milliseconds late, unless the alarm is stopped first. There is one.
void rt_set_alarm(double seconds, void (*ring)());
void rt_stop_alarm();

} // namespace zalvor
