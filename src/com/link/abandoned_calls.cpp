#include "com/link/abandoned_calls.h"

#include "com/link/held_interrupts.h"
#include "core/errors/trap_search.h"
#include "core/exec.h"
#include "memory/heap/memory1.h"
#include "platform/process.h"
#include "platform/programs/conversation.h"
#include "session/interrupt.h"

#include <chrono>
#include <map>
#include <mutex>
#include <set>
#include <thread>
#include <vector>

namespace zalvor {

struct abandoned_calls {
    // Calls begin and end on one thread at a time: see program_threads.h. Only that thread changes `served` and
    // `interrupts`, so it reads them without the lock.
    std::mutex lock;
    served_request served;                // the innermost call that runs
    unsigned changes = 0;                 // how often `served` has changed
    unsigned interrupts = 0;              // rt_interrupts when `served` began; the user's next interrupt changes that
    caller_id started_for = 0;            // see link_starts_for
    bool is_interrupted = false;          // we have interrupted `served`, since its caller has given it up
    bool somebody_insists = false;        // the thread of insist() runs
    std::set<caller_id> gone;             // callers who have died: `served`, or a call around it, may be theirs
    std::set<served_request> stopped;     // calls that were given up; they run, or are still to come
    std::map<caller_id, open_file> lines; // the second streams, which bring numbers of calls to stop
    std::vector<asked_request*> asked;    // our own requests that wait for their answers, the innermost last

    bool is_abandoned(served_request one) const {
        return gone.contains(one.caller ? one.caller : started_for) || stopped.contains(one);
    }
    void interrupt_abandoned() {
        for (asked_request* const each : asked)
            if (is_abandoned(each->by_)) each->send_stop();
        if (is_interrupted || !is_abandoned(served)) return;
        is_interrupted = true;
        rt_stop_running_code();
        insist();
    }
    void insist();
    bool is_interrupted_by_user() const {
        return ws_interrupt_pending && (!is_interrupted || rt_interrupts != interrupts);
    }
    void serve(served_request request, unsigned interrupts_before) {
        served = request;
        ++changes;
        trap_spares_interrupts = false;
        interrupts = interrupts_before;
        is_interrupted = false;
        interrupt_abandoned();
    }
};

namespace {

abandoned_calls calls;

} // namespace

// Code that traps the interrupt may tidy up, but not go on for ever. One thread sees to that, for calls may end by the
// hundred, one within the other.
void abandoned_calls::insist() {
    constexpr std::uint64_t stack_bytes = 256 * 1024;
    if (somebody_insists) return;
    somebody_insists = os_start_thread(stack_bytes, [interrupted = changes]() mutable {
        constexpr std::chrono::seconds patience(5);
        for (;;) {
            std::this_thread::sleep_for(patience);
            const std::lock_guard turn(calls.lock);
            calls.somebody_insists = calls.is_interrupted && calls.is_abandoned(calls.served);
            if (!calls.somebody_insists) return;
            if (std::exchange(interrupted, calls.changes) != calls.changes) continue; // another call, with its own time
            trap_spares_interrupts = true;
            rt_stop_running_code();
        }
    });
}

namespace {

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
    calls.interrupt_abandoned();
}

hang_up_watch& watch() {
    static hang_up_watch& only = *new hang_up_watch(caller_tells);
    return only;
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
    calls.interrupt_abandoned();
}

void link_starts_for(caller_id caller) {
    const std::lock_guard turn(calls.lock);
    calls.started_for = caller;
}

void link_caller_has_gone(caller_id caller) {
    const std::lock_guard turn(calls.lock);
    calls.gone.insert(caller);
    calls.interrupt_abandoned();
}

void link_forget_caller(caller_id caller) {
    const std::lock_guard turn(calls.lock);
    calls.gone.erase(caller);
    calls.lines.erase(caller);
    std::erase_if(calls.stopped, [=](const served_request& one) { return one.caller == caller; });
}

// When a call comes in, an interrupt that only stopped an abandoned call is forgotten: it isn't for the new one. The
// user's own interrupt is for all that he sees waiting: the call, the line that runs, and the request to another
// program that this line had made when the call came.
served_for::served_for(served_request request, bool holds_interrupts)
    : before_(calls.served), interrupts_before_(calls.interrupts) {
    const std::lock_guard turn(calls.lock);
    const unsigned seen = rt_interrupts;
    was_interrupted_ = calls.is_interrupted_by_user();
    if (calls.is_interrupted && !was_interrupted_) rt_forget_interrupts(seen);
    interrupts_were_held_ = link_hold_interrupts(holds_interrupts);
    if (was_interrupted_) link_hold_pending_interrupt();
    calls.serve(request, seen);
}
served_for::~served_for() {
    link_hold_interrupts(interrupts_were_held_);
    const std::lock_guard turn(calls.lock);
    const unsigned seen = rt_interrupts;
    asked_request* const latest = calls.asked.empty() ? nullptr : calls.asked.back();
    const bool is_for_line = exec.running && calls.is_interrupted_by_user();
    if (is_for_line && latest && latest->by_ == before_)
        latest->send_stop(); // before the other side goes on with an error
    const bool remains = was_interrupted_ || is_for_line;
    if (ws_interrupt_pending && !remains) rt_forget_interrupts(seen);
    calls.stopped.erase(calls.served);
    calls.serve(before_, remains ? interrupts_before_ : seen);
}

asked_request::asked_request(int stop_line, std::uint32_t number)
    : by_(calls.served), stop_line_(stop_line), number_(number) {
    const std::lock_guard turn(calls.lock);
    calls.asked.push_back(this);
}
asked_request::~asked_request() {
    const std::lock_guard turn(calls.lock);
    std::erase(calls.asked, this); // a program's threads end theirs in any order
}
void asked_request::stop() {
    const std::lock_guard turn(calls.lock);
    send_stop();
}
void asked_request::send_stop() {
    if (std::exchange(is_stopped_, true) || stop_line_ < 0) return;
    os_local_send(stop_line_, {reinterpret_cast<const char*>(&number_), sizeof number_});
}

} // namespace zalvor
