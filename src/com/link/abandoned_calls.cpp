#include "com/link/abandoned_calls.h"

#include "platform/programs/conversation.h"
#include "session/interrupt.h"

#include <map>
#include <mutex>
#include <set>

namespace zalvor {

namespace {

struct {
    std::mutex lock;
    served_request served;
    caller_id started_for = 0;
    bool is_interrupted = false;
    std::set<caller_id> gone;         // in the midst of a call, which may be one further out
    std::set<served_request> stopped; // likewise, or still to come
    std::map<caller_id, open_file> lines;

    bool is_abandoned() const {
        return gone.contains(served.caller ? served.caller : started_for) || stopped.contains(served);
    }
    void interrupt_if_abandoned() {
        if (is_interrupted || !is_abandoned()) return;
        is_interrupted = true;
        rt_interrupt();
    }
} calls;

// The watching thread knows a caller's stream, and the one that brings numbers, by names of their own.
constexpr std::uint64_t stream_name(caller_id caller) { return 2 * caller; }
constexpr std::uint64_t line_name(caller_id caller) { return 2 * caller + 1; }

void read_line(caller_id caller) {
    const auto line = calls.lines.find(caller);
    if (line == calls.lines.end()) return;
    std::uint32_t number;
    std::ptrdiff_t count;
    while ((count = os_local_receive(line->second, &number, sizeof number)) == sizeof number)
        calls.stopped.insert({caller, number});
    if (count != 0) calls.lines.erase(line); // it has ended, or is none of ours
}

void caller_tells(std::uint64_t name) {
    const std::lock_guard turn(calls.lock);
    const caller_id caller = name / 2;
    name == line_name(caller) ? read_line(caller) : void(calls.gone.insert(caller));
    calls.interrupt_if_abandoned();
}

hang_up_watch& watch() {
    static hang_up_watch& only = *new hang_up_watch(caller_tells);
    return only;
}

// What comes next is not to blame.
void serve(served_request request) {
    const std::lock_guard turn(calls.lock);
    if (std::exchange(calls.is_interrupted, false)) rt_signals_reset();
    calls.served = request;
    calls.interrupt_if_abandoned();
}

} // namespace

caller_id link_watch_caller(int stream) {
    static caller_id latest = 0;
    watch().add(stream, stream_name(++latest));
    return latest;
}

void link_hear_stops(caller_id caller, open_file line) {
    const std::lock_guard turn(calls.lock);
    const auto [kept, is_first] = calls.lines.try_emplace(caller, std::move(line));
    if (is_first) watch().add_with_bytes(kept->second, line_name(caller));
}

void link_look_for_stops() {
    const std::lock_guard turn(calls.lock);
    for (auto line = calls.lines.begin(); line != calls.lines.end();) read_line(line++->first);
    calls.interrupt_if_abandoned();
}

void link_starts_for(caller_id caller) {
    const std::lock_guard turn(calls.lock);
    calls.started_for = caller;
}

void link_forget_caller(caller_id caller) {
    const std::lock_guard turn(calls.lock);
    calls.gone.erase(caller);
    calls.lines.erase(caller);
    std::erase_if(calls.stopped, [=](const served_request& one) { return one.caller == caller; });
}

served_for::served_for(served_request request) : before_(calls.served) { serve(request); }
bool served_for::is_interrupted() const {
    const std::lock_guard turn(calls.lock);
    return calls.is_interrupted;
}
served_for::~served_for() {
    {
        const std::lock_guard turn(calls.lock);
        calls.stopped.erase(calls.served);
    }
    serve(before_);
}

} // namespace zalvor
