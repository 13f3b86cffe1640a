#include "com/link/abandoned_calls.h"

#include "platform/programs/conversation.h"
#include "session/interrupt.h"

#include <mutex>
#include <set>

namespace zalvor {

namespace {

struct {
    std::mutex lock;
    caller_id served = 0, started_for = 0;
    bool is_interrupted = false;
    std::set<caller_id> gone; // in the midst of a call, which may be one further out

    void interrupt_for_the_gone() {
        if (is_interrupted || !gone.contains(served ? served : started_for)) return;
        is_interrupted = true;
        rt_interrupt();
    }
} calls;

void caller_has_gone(caller_id caller) {
    const std::lock_guard turn(calls.lock);
    calls.gone.insert(caller);
    calls.interrupt_for_the_gone();
}

// What comes next is not to blame.
void serve(caller_id caller) {
    const std::lock_guard turn(calls.lock);
    if (std::exchange(calls.is_interrupted, false)) rt_signals_reset();
    calls.served = caller;
    calls.interrupt_for_the_gone();
}

} // namespace

caller_id link_watch_caller(int stream) {
    static hang_up_watch& watch = *new hang_up_watch(caller_has_gone);
    static caller_id latest = 0;
    watch.add(stream, ++latest);
    return latest;
}

void link_starts_for(caller_id caller) {
    const std::lock_guard turn(calls.lock);
    calls.started_for = caller;
}

void link_forget_caller(caller_id caller) {
    const std::lock_guard turn(calls.lock);
    calls.gone.erase(caller);
}

served_for::served_for(caller_id caller) : before_(calls.served) { serve(caller); }
served_for::~served_for() { serve(before_); }

} // namespace zalvor
