#include "core/threads/steps.h"

#include <algorithm>

namespace zalvor {

namespace {

struct steps_of_thread {
    thread_id thread;
    thr_steps steps;
};
// A thread may have several, the latest last: while it waits it may serve a call that goes in steps, too.
std::vector<steps_of_thread> under_way;

steps_of_thread take_latest_of(thread_id thread) {
    const auto behind = std::ranges::find(under_way.rbegin(), under_way.rend(), thread, &steps_of_thread::thread);
    steps_of_thread own = std::move(*std::prev(behind.base()));
    under_way.erase(std::prev(behind.base()));
    return own;
}

action next_step(steps_of_thread own) {
    std::optional<wait_for> next = own.steps.go_on();
    if (!next) return own.steps.finish();
    next->cancel = [](apl_thread& thread) { take_latest_of(thread.number); };
    under_way.push_back(std::move(own));
    return thr_wait(thread_state::delay, [] { return next_step(take_latest_of(thr_current_number())); }, *next);
}

} // namespace

action thr_go_in_steps(thr_steps steps) { return next_step({thr_current_number(), std::move(steps)}); }
void thr_forget_steps() { under_way.clear(); }

} // namespace zalvor
