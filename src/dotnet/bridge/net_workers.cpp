/*
 * Hands calls into .NET to a worker, so that other APL threads can go on meanwhile. The calling
 * thread prepares the calls and wraps them in a net_job; the worker runs that, and `finish` then
 * takes the job back, which yields the answers or signals the error. A job's number lets code on
 * other threads ask through `ended_jobs` whether APL has given it up.
 */
#include "dotnet/bridge/net_workers.h"

#include "codes/messages/general_messages.h"
#include "core/threads/sync.h"
#include "dotnet/bridge/net_call.h"
#include "gui/objects/object.h"
#include "memory/object_table.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/net_doors.h"
#include "spaces/levels.h"

#include <array>
#include <atomic>
#include <list>

namespace zalvor {

namespace {

constexpr clr_job last_job = INT16_MAX;
std::array<std::atomic<bool>, last_job + 1> ended_jobs; // of the latest with each number

// `passages` is built from `requests` and must stay declared after it. It lives as long as the
// job, so the objects handed over stay detained even when the APL thread has given up the call. A
// list serves because a net_passage can't be copied.
struct net_job : worker_job {
    const clr_domain domain;
    const clr_operation operation;
    const net_messages requests;
    const std::list<net_passage> passages{requests.begin(), requests.end()};
    net_messages answers;
    std::int32_t status = 0;
    const clr_job number = next_number();

    net_job(clr_domain to, clr_operation wanted, net_messages& given)
        : domain(to), operation(wanted), requests(std::move(given)) {}
    // Stops at the first failure, so `status` belongs to the last answer: if the second of three
    // calls fails, there are two answers.
    void run() override {
        for (const net_message& request : requests) {
            status = clr_call(domain, operation, request, answers.emplace_back(), number);
            if (status != 0 || unwanted) return;
        }
    }
    void end() override {
        ended_jobs[number] = true; // first: .NET asks for it as the call begins
        clr_end(number);
        sync_end_unwanted_calls();
    }

    // After 32767 comes 1 again, since 0 means that no worker makes the call. The flag is cleared
    // because an earlier job with this number may have been ended.
    static clr_job next_number() {
        static clr_job latest = 0;
        latest = latest == last_job ? 1 : clr_job(latest + 1);
        ended_jobs[latest] = false;
        return latest;
    }
};

std::int32_t first_thread_has_one = 0;

// Climbs from the space through its parents, so anything inside a control counts as well. What is
// no space gives false.
bool is_of_control(held space) {
    for (const space_record* at = ns_is_space(space) ? ns_deref_space(space) : nullptr; at;
         at = ns_deref_space(at->parent))
        if (gui_is(pock_space_object_handle(at), gui_class::net_control)) return true;
    return false;
}

// Data sources change variables, which another thread may have as its own.
bool is_data_source(held space) { return ns_is_space(space) && net_is_component(net_handle_of_value(space)); }

} // namespace

// With `may_wait` neither the thread's number nor thr_can_switch() matters. Without it, thread 0
// needs 2520⌶1 first.
bool net_has_worker(held space, bool may_wait) {
    if (clr_is_hosted() && !thr_has_free_desk()) return false; // a program of .NET couldn't end before its workers
    const bool lets_others_run = (thr_current_number() != 0 || first_thread_has_one) && thr_can_switch();
    return (may_wait || lets_others_run) && !is_of_control(space) && !is_data_source(space);
}

action net_route_first_thread() {
    const std::int32_t wanted =
        pock_require_numeric_singleton(reg.right.value, INT32_MIN, INT32_MAX, why::invalid_right_argument);
    return give(pock_from_int(std::exchange(first_thread_has_one, wanted)));
}

// Needs at least one request, and the domain of the first serves for all. net_prepare_call runs
// here and not in the job, because the tables of handles that it changes belong to the
// interpreter's thread. `requests` is moved into the job.
action net_calls_on_worker(clr_operation operation, net_messages& requests, thread_state state, handler finish) {
    const clr_domain domain = net_prepare_call(requests.front());
    if (thr_worker_is_busy()) thr_dismiss_worker();
    return thr_give_work(std::make_unique<net_job>(domain, operation, requests), state, finish);
}

action net_call_on_worker(clr_operation operation, net_message& request, thread_state state, handler finish) {
    net_messages alone;
    alone.push_back(std::move(request));
    return net_calls_on_worker(operation, alone, state, finish);
}

// Taking the work back makes this function the job's owner, so its passages end on leaving, after
// the answers have been moved out.
net_messages net_answers_of_worker() {
    const std::unique_ptr<worker_job> done = thr_take_work_back();
    auto& calls = static_cast<net_job&>(*done);
    net_check_status(calls.status, calls.answers.back());
    return std::move(calls.answers);
}

bool net_is_unwanted(clr_job job) { return ended_jobs[job]; }

std::function<bool()> net_end_of(clr_job job) {
    if (job == 0) return nullptr;
    return [job] { return net_is_unwanted(job); };
}

net_message net_answer_of_worker() { return net_message(net_answers_of_worker().front().give()); }

} // namespace zalvor
