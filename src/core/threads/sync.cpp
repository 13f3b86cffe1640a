#include "core/threads/sync.h"

#include "core/doors/detour.h"
#include "core/threads/focus.h"
#include "core/threads/interrupt_watch.h"
#include "core/threads/lifetime.h"
#include "core/threads/news.h"
#include "core/threads/view.h"
#include "core/threads/worker.h"
#include "memory/heap/memory1.h"
#include "platform/clr/clr.h"
#include "runtime/waitwork.h"
#include "session/io.h"
#include "spaces/space.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <deque>
#include <future>
#include <mutex>
#include <thread>
#include <unordered_map>

namespace zalvor {

namespace {

// A request on its way. Its sender sleeps until the answer has come; with neither call nor work, the sender has ended.
struct wait_record {
    std::thread::id sender;
    unsigned depth = 0;
    const callback_request* call = nullptr;
    const std::function<void()>* work = nullptr;
    std::unique_ptr<const std::function<void()>> news{}; // work that the sender doesn't wait for
    std::promise<std::int32_t> answer{};
    std::shared_ptr<void> desk{}; // where the sender works for the APL thread that answers: see worker.h

    void reply(std::int32_t with) {
        answer.set_value(with);
        if (desk) thr_close_desk(desk);
    }
};

std::atomic<std::thread::id> interpreter; // none: there is nobody to serve requests
std::mutex& lock = *new std::mutex;       // other threads may outlive the end of the program
std::deque<wait_record>& posted = *new std::deque<wait_record>;

thread_local unsigned depth_of_work = 0;

// An APL thread that makes the calls of one other thread of the process, its client.
struct server {
    std::thread::id client;
    std::optional<wait_record> serves;
};
// By the number of the APL thread. Never destroyed: at the end of the program clients may still wait for answers.
std::unordered_map<thread_id, server>& servers = *new std::unordered_map<thread_id, server>;

std::future<std::int32_t> post(wait_record record) {
    std::future<std::int32_t> answer = record.answer.get_future();
    if (interpreter == std::thread::id()) {
        record.reply(sync_abandoned);
        return answer;
    }
    sync_watch_interrupts();
    const std::lock_guard locked(lock);
    posted.push_back(std::move(record));
    rt_attention.request = true;
    rt_sem_release_request();
    return answer;
}

std::size_t count_posted() {
    const std::lock_guard locked(lock);
    return posted.size();
}

std::optional<wait_record> take_posted() {
    const std::lock_guard locked(lock);
    std::optional<wait_record> first;
    if (!posted.empty()) {
        first = std::move(posted.front());
        posted.pop_front();
    }
    rt_attention.request = !posted.empty();
    return first;
}

struct client_thread { // tells of its end, so that its server can go
    ~client_thread() { post({std::this_thread::get_id()}); }
};

std::int32_t guarded(const std::function<void()>& work) {
    try {
        work();
        return 0;
    } catch (...) {
        return std::int32_t(err_from_exception().number);
    }
}

held named_function(const std::u16string& name) { // whose space is current then; empty: there is none
    symtab_entry* const entry = ns_lookup_dotted(name);
    if (!entry || entry->classified() != name_class::function) return {};
    ns_switch_to_space(ns_owner_space(entry));
    return pock_share(entry->value);
}

// The function and its argument, and the space in which it runs becomes current. 0, or the answer.
std::int32_t sync_resolve_callback(const callback_request& call, slot& function, slot& argument) {
    std::int32_t missing = sync_no_function;
    const std::int32_t error = guarded([&] {
        ns_switch_to_space(reg.root_space);
        function.set(call.find ? call.find() : named_function(call.name));
        if (!function) return;
        missing = 0;
        if (call.argument) argument.set(call.argument());
    });
    return error != 0 ? error : missing;
}

std::int32_t hand_over_result(const callback_request& call, slot& result) {
    return result && call.result ? guarded([&] { call.result(result); }) : 0;
}

std::int32_t sync_run_nested_callback(const callback_request& call) {
    const space_guard back;
    temp_entry function, argument, result;
    if (const std::int32_t fault = sync_resolve_callback(call, function, argument)) return fault;
    const std::uint32_t error = sync_call_while_waiting(
        {.kind = call.kind, .quiet = call.quiet, .failed = &call.failed}, nullptr, &argument, function, &result);
    return error != 0 ? std::int32_t(error) : hand_over_result(call, result);
}

bool is_unwanted(const wait_record& record) {
    return record.call && record.call->is_unwanted && record.call->is_unwanted();
}

void answer_client(apl_thread& thread, server& own, std::int32_t answer) {
    if (!own.serves) return;
    if (thread.worker == own.serves->desk) thread.worker.reset();
    own.serves->reply(answer);
    own.serves.reset();
}

action sync_callback_body();
action await_request() { return thr_wait(thread_state::awaiting_request, sync_callback_body); }

action sync_callback_body() {
    const auto own = servers.find(thr_current_number());
    if (own == servers.end()) return thr_end_running();
    if (!own->second.serves) return await_request();
    temp_entry function;
    if (const std::int32_t fault = sync_resolve_callback(*own->second.serves->call, function, reg.right)) {
        answer_client(thr_self(), own->second, fault);
        return await_request();
    }
    exec.modes = {};
    exec.modes.result_expected = result_welcome;
    reg.function = function.give();
    return exec_call_value();
}

action thr_end_request_body(std::uint32_t error) {
    const auto own = servers.find(thr_current_number());
    if (own == servers.end()) return thr_end_running(); // its client has ended meanwhile
    const callback_request& call = *own->second.serves->call;
    // The user's interrupt has ended this function. But he meant the call of .NET that the shown thread waits for, and
    // that might go on to call other functions: so it is interrupted, too.
    if (err_is_interrupt(error) && !is_unwanted(*own->second.serves)) thr_interrupt_dotnet_call();
    answer_client(thr_self(), own->second, error != 0 ? std::int32_t(error) : hand_over_result(call, reg.result));
    ws_clear_registers();
    return await_request();
}

void sync_abandon_thread(apl_thread& thread) {
    if (auto own = servers.extract(thread.number)) answer_client(thread, own.mapped(), sync_abandoned);
}

constexpr thread_owner request_server{thr_end_request_body, sync_abandon_thread};

void sync_start_callback(wait_record& record) {
    // While the sender waits for one call it may work for the APL thread that makes it (see thr_open_desk), and call
    // again from there. That server is busy, so the second call gets another one.
    auto own = std::ranges::find_if(
        servers, [&](const auto& entry) { return entry.second.client == record.sender && !entry.second.serves; });
    if (own == servers.end())
        own = servers.emplace(thr_spawn_server(&request_server, sync_callback_body).number, server{record.sender, {}})
                  .first;
    apl_thread& thread = *thr_find(own->first);
    thread.worker = record.desk;
    own->second.serves = std::move(record);
    thr_wake(thread);
}

void dismiss_servers(std::thread::id client) {
    std::erase_if(servers, [&](const auto& entry) {
        if (entry.second.client != client) return false;
        if (!entry.second.serves) thr_wake(*thr_find(entry.first)); // else it ends with its function
        return true;
    });
}

void serve(wait_record& record) {
    if (record.work) {
        const exec_context outside;
        const thr_borrowed waiting(thr_self()); // the work may wait as well
        record.reply(guarded(*record.work));
    } else if (!record.call) {
        dismiss_servers(record.sender);
    } else if (record.depth > exec_deepest_call_in) {
        record.reply(err::limit);
    } else if (is_unwanted(record)) {
        record.reply(err::interrupt);
    } else if (!thr_can_switch()) { // the running thread waits, and no other could make the call
        const exec_context outside;
        record.reply(sync_run_nested_callback(*record.call));
    } else if (const std::int32_t error = guarded([&] { sync_start_callback(record); })) {
        record.reply(error);
    }
}

// A program of .NET that ends waits for all its threads to look in.
std::int32_t answer_of(std::future<std::int32_t> answer) {
    const std::chrono::duration<double> patience(clr_patience);
    while (clr_is_hosted() && answer.wait_for(patience) != std::future_status::ready) clr_look_in();
    return answer.get();
}

} // namespace

bool sync_is_own_thread() { return std::this_thread::get_id() == interpreter; }
void sync_register_own_thread() { interpreter = std::this_thread::get_id(); }
void sync_forget_own_thread() { interpreter = std::thread::id(); }

unsigned sync_own_depth() {
    const auto own = servers.find(thr_current_number());
    return own != servers.end() && own->second.serves ? own->second.serves->depth : 0;
}
void sync_work_at_depth(unsigned depth) { depth_of_work = depth; }

std::uint32_t sync_call_while_waiting(const call_options& how, const slot* left, const slot* right,
                                      const slot& function, slot* result) {
    const apl_thread& self = thr_self();
    const bool runs = self.ready && !self.resume && self.state() == thread_state::defined_function;
    if (runs && !thr_worker_is_busy()) return exec_call_from_outside(how, left, right, function, result);
    const thr_borrowed waiting(thr_self());
    return exec_call_from_outside(how, left, right, function, result);
}

std::int32_t sync_native_callback(const callback_request& request) {
    const std::thread::id self = std::this_thread::get_id();
    if (self == interpreter) return sync_run_nested_callback(request);
    static thread_local const client_thread client;
    const unsigned depth = depth_of_work;
    const std::shared_ptr<void> desk = thr_open_desk();
    std::future<std::int32_t> answer =
        post({.sender = self, .depth = depth + 1, .call = &request, .answer = {}, .desk = desk});
    if (desk) thr_work_at(desk); // each job that comes there sets depth_of_work
    depth_of_work = depth;
    return answer_of(std::move(answer));
}

bool sync_has_callers() { return !servers.empty(); }
bool sync_has_caller(const apl_thread& thread) { return thread.owner == &request_server; }

void sync_end_unwanted_calls() {
    for (const auto& [number, own] : servers)
        if (own.serves && is_unwanted(*own.serves)) thr_interrupt(*thr_find(number));
}

void sync_refuse_requests() {
    std::deque<wait_record> refused;
    {
        const std::lock_guard locked(lock);
        const auto first = std::stable_partition(posted.begin(), posted.end(), [](const wait_record& each) {
            return each.news || (!each.call && !each.work);
        });
        refused.assign(std::make_move_iterator(first), std::make_move_iterator(posted.end()));
        posted.erase(first, posted.end());
        rt_attention.request = !posted.empty();
    }
    for (wait_record& each : refused) each.reply(err::interrupt);
}

std::int32_t sync_post_request(const std::function<void()>& work) {
    const std::thread::id self = std::this_thread::get_id();
    return self == interpreter ? guarded(work) : answer_of(post({self, 0, nullptr, &work}));
}

void sync_post_news(std::function<void()> work) {
    auto news = std::make_unique<const std::function<void()>>(std::move(work));
    const std::function<void()>* const first = news.get();
    post({.sender = std::this_thread::get_id(), .work = first, .news = std::move(news)});
}

void sync_serve_requests() {
    const ws_uninterrupted whole;
    for (std::size_t left = count_posted(); left > 0; --left) {
        std::optional<wait_record> next = take_posted(); // one by one: it may wait for those behind it
        if (!next) return;
        serve(*next);
    }
}

void sync_dismiss_idle_servers() {
    std::vector<apl_thread*> idle = thr_all();
    std::erase_if(idle, [](const apl_thread* thread) {
        const auto own = servers.find(thread->number);
        return own == servers.end() || own->second.serves || thread->ready;
    });
    const thread_view_closed meanwhile;
    for (apl_thread* const thread : idle) thr_remove(*thread);
}

bool sync_request_failed() {
    const auto own = servers.find(thr_current_number());
    if (own == servers.end() || !own->second.serves) return false;
    const callback_request& call = *own->second.serves->call;
    if (call.failed) call.failed();
    return call.quiet || is_unwanted(*own->second.serves);
}

apl_thread* sync_thread_behind_request() {
    const auto own = servers.find(thr_current_number());
    return own == servers.end() || !own->second.serves ? nullptr : thr_that_waits_for(own->second.serves->sender);
}

bool sync_cant_messages(std::string_view verb, bool print) {
    const call_options* const call = exec_native_call();
    const bool serving =
        std::ranges::any_of(servers, [](const auto& entry) { return entry.second.serves.has_value(); });
    if (!call && !serving) return false;
    const bool own_call = call && call->kind == caller_kind::internal;
    if (print)
        io_write("Can't " + std::string(verb) +
                 (own_call ? " when the interpreter has called back into APL code\n"
                           : " with external call on the stack.\n"));
    return true;
}

} // namespace zalvor
