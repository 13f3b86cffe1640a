#include "core/threads/scheduler.h"

#include "core/threads/queries.h"

#include "codes/handlers.h"
#include "codes/ide_notices.h"
#include "core/doors/callin.h"
#include "core/threads/focus.h"
#include "core/threads/lifetime.h"
#include "core/threads/slot_pool.h"
#include "core/threads/sync.h"
#include "core/threads/view.h"
#include "core/threads/worker.h"
#include "memory/heap/memory1.h"
#include "platform/stream.h"
#include "platform/windows/pump.h"
#include "platform/windows/typed_ahead.h"
#include "runtime/clocks.h"
#include "runtime/settings/settings.h"
#include "runtime/waitwork.h"
#include "session/io.h"
#include "spaces/space.h"

#include <atomic>
#include <chrono>
#include <map>
#include <set>
#include <thread>
#include <unordered_map>

namespace zalvor {

namespace {

using ring_place = std::list<apl_thread>::iterator;

// Nothing here takes time for the threads that sleep, save looking past them for the next one that is ready.
struct scheduler {
    std::list<apl_thread> ring{1};
    ring_place running = ring.begin();
    std::unordered_map<thread_id, ring_place> by_number{{0, running}};
    slot_pool records{&thread_table::first, 1};
    std::set<std::pair<double, thread_id>> deadlines;
    std::multimap<int, apl_thread*> readers;
    std::size_t ready = 1, news = 0, suspended = 1;
    apl_thread* favoured = nullptr; // for the next turn
    apl_thread* latest_woken = nullptr;
    // Threads with a caller and threads without take turns. Of the kind that the running one isn't, this one ran last.
    thread_id latest_of_others = 0;
    double slice_start = 0;
};
std::optional<scheduler> all{std::in_place};
bool windows_tick = false;
std::atomic<int> callers_messages = 0; // that wait for their turn
double windows_rest_until = 0;         // while APL computes

bool may_have_messages() { return windows_tick || os_awaits_messages(); }

double now() { return rt_elapsed_ms() / 1000; }

double time_slice() {
    constexpr std::int32_t usual_milliseconds = 200;
    static const double seconds = cfg_get_int("TIMESLICE", usual_milliseconds) / 1000.0;
    return seconds;
}

ring_place after(ring_place place) { return ++place == all->ring.end() ? all->ring.begin() : place; }

bool is_news(const apl_thread& thread) { return thread.ready && thread.resume; }

void set_readiness(apl_thread& thread, bool ready, handler resume) {
    all->ready -= thread.ready;
    all->news -= is_news(thread);
    thread.ready = ready;
    thread.resume = resume;
    all->ready += thread.ready;
    all->news += is_news(thread);
}

void watch(apl_thread& thread, double deadline) {
    if (deadline >= 0) all->deadlines.emplace(thread.deadline = deadline, thread.number);
    if (thread.waits.descriptor >= 0) all->readers.emplace(thread.waits.descriptor, &thread);
}

void stop_watching(apl_thread& thread) {
    if (thread.deadline >= 0) all->deadlines.erase({std::exchange(thread.deadline, -1), thread.number});
    auto [reader, end] = all->readers.equal_range(std::exchange(thread.waits.descriptor, -1));
    while (reader != end) reader = reader->second == &thread ? all->readers.erase(reader) : std::next(reader);
}

bool thr_is_runnable(const apl_thread& thread) {
    if (!thread.ready) return false;
    return thread.has(thread_flag::interrupted) || !thread.has(thread_flag::paused);
}

// The running thread waits, and yet nobody else may run.
bool must_stay() { return thr_self().state() == thread_state::suspended ? thr_no_slice_context() : !thr_can_switch(); }

// The running thread waits for a call of .NET, which may itself wait for a request to be served.
bool waits_for_dotnet() {
    const thread_state state = thr_self().state();
    return state == thread_state::dotnet_method || state == thread_state::dotnet_property;
}

bool takes_interrupts(const apl_thread& thread) {
    const thread_state state = thread.state();
    return !thread.has(thread_flag::masks_interrupts) && state != thread_state::exiting &&
           state != thread_state::awaiting_request;
}

// An interrupt that no running code has met is for the thread that the user looks at, or else for any that waits.
void pass_interrupt_on() {
    apl_thread* target = must_stay() ? &thr_self() : &thr_focus_thread();
    if (!takes_interrupts(*target)) {
        if (must_stay()) return;
        const bool at_prompt = target->state() == thread_state::suspended; // others that are suspended wait behind it
        const auto other = std::ranges::find_if(all->ring, [=](const apl_thread& each) {
            return takes_interrupts(each) && !(at_prompt && each.state() == thread_state::suspended);
        });
        if (other != all->ring.end())
            target = &*other;
        else if (!at_prompt)
            return;
    }
    thr_wake_first(*target);
}

// Wakes the threads whose time or input has come; sleeps until that, if it may.
void collect(bool may_sleep) {
    double seconds = may_sleep ? -1 : 0;
    if (may_sleep && !all->deadlines.empty()) seconds = std::max(0.0, all->deadlines.begin()->first - now());
    const bool messages_wait = callers_messages > 0 || (may_have_messages() && now() >= windows_rest_until);
    if (may_sleep || messages_wait || !all->readers.empty()) {
        std::vector<int> descriptors;
        for (const auto& [descriptor, thread] : all->readers) descriptors.push_back(descriptor);
        int found = rt_wait_for_work(descriptors, seconds);
        for (; found >= 0; found = rt_wait_for_work(descriptors, 0)) {
            // A call that was served meanwhile may have ended the wait.
            if (const auto reader = all->readers.find(descriptors[found]); reader != all->readers.end())
                thr_wake_first(*reader->second);
            descriptors.erase(descriptors.begin() + found);
        }
        // The terminal may have another size, or have been given back for a while.
        apl_thread& focus = thr_focus_thread();
        const bool reads_terminal =
            focus.state() == thread_state::suspended || focus.waits.descriptor == standard_input;
        if (found == woken_by_signal && reads_terminal) thr_wake(focus);
    }
    const double time = all->deadlines.empty() ? 0 : now();
    while (!all->deadlines.empty() && all->deadlines.begin()->first <= time)
        thr_wake(*thr_find(all->deadlines.begin()->second));
}

// A window that is slow to paint would be painted after every statement that changes it: APL gets time in proportion.
void collect_in_passing() {
    constexpr double share_of_apl = 3, longest_rest = 0.25;
    const double start = now();
    collect(false);
    if (const double end = now(); start >= windows_rest_until)
        windows_rest_until = end + std::min(share_of_apl * (end - start), longest_rest);
}

template <class Condition> apl_thread* next_runnable(ring_place start, const Condition& is_wanted) {
    for (ring_place place = after(start);; place = after(place)) {
        if (thr_is_runnable(*place) && is_wanted(*place)) return &*place;
        if (place == start) return nullptr;
    }
}

// Calls from other threads of the process may come faster than they can be served: together they get every other turn.
apl_thread* next_in_turn() {
    if (!sync_has_callers()) return next_runnable(all->running, [](const apl_thread&) { return true; });
    const bool has_caller = sync_has_caller(*all->running);
    const auto latest = all->by_number.find(all->latest_of_others);
    apl_thread* const other =
        next_runnable(latest == all->by_number.end() ? all->running : latest->second,
                      [=](const apl_thread& each) { return sync_has_caller(each) != has_caller; });
    if (other) all->latest_of_others = all->running->number;
    return other ? other : next_runnable(all->running, [](const apl_thread&) { return true; });
}

// Whether the thread that the session shows sleeps, if only between two events of its ⎕DQ. A prompt and a ⎕ED that wait
// are woken for the user, and serve him by themselves.
bool users_thread_sleeps() {
    const apl_thread& shown = thr_focus_thread();
    const bool is_running = &shown == &thr_self();
    if (shown.ready) return is_running && si_top()->is(entry::dq);
    return (is_running || thr_can_switch()) && !thr_serves_user(shown) && shown.state() != thread_state::exiting;
}

// What he does in a text is then carried out aside, as a request from another thread of the process is served.
void serve_user_in(apl_thread& sleeper) {
    const ws_uninterrupted whole;
    const thr_borrowed there(sleeper);
    const exec_context aside;
    ed_run_queued_commands(false);
}
void serve_user() {
    if (ed_commands_wait(false) && users_thread_sleeps()) serve_user_in(thr_focus_thread());
}

apl_thread* next_to_run() {
    serve_user();
    apl_thread* const favoured = std::exchange(all->favoured, nullptr);
    if (must_stay()) return thr_self().ready ? &thr_self() : nullptr;
    if (favoured && thr_is_runnable(*favoured)) return favoured;
    if (thr_prompt_is_overdue())
        if (apl_thread& focus = thr_focus_thread(); focus.state() == thread_state::suspended && thr_is_runnable(focus))
            return &focus;
    if (all->ready == 0) return nullptr;
    if (all->ready == 1 && all->latest_woken && thr_is_runnable(*all->latest_woken)) return all->latest_woken;
    return next_in_turn();
}

apl_thread& rt_wait_for_runnable_thread() {
    const auto has_request = [] { return rt_attention.request && (!must_stay() || waits_for_dotnet()); };
    for (bool idle = false;; idle = true) {
        if (has_request()) sync_serve_requests();
        if (idle || std::exchange(rt_attention.turn, false)) collect(false);
        serve_user();
        // The calls above may have used up the event that an interrupt has raised to end the sleep below.
        if (ws_interrupt_pending) pass_interrupt_on();
        if (apl_thread* next = next_to_run()) return *next;
        if (has_request()) continue; // its event may be used up, too
        rt_set_ticking(false);
        io_flush();
        collect(true);
        if (apl_thread* next = ws_interrupt_pending ? nullptr : next_to_run()) return *next;
    }
}

void park_registers(apl_thread& thread) {
    thread_record* const record = thread.record();
    record->token = token_pointer() ? token_pointer() - reg.code.value.as<std::uint8_t>() : 0;
    record->statement_offset = exec.statement_offset;
    thread.modes = exec.modes;
    thread.deferred = rt_attention.deferred;
    record->space = pock_share(reg.current_space);
    record->previous_space = pock_share(reg.previous_space);
}

// The record's words are empty while its thread runs, so one exchange serves both ways.
void exchange_registers(thread_record* record) {
    std::swap(record->saved_top, reg.si_top);
    std::swap(record->names, reg.name_table);
    std::swap(record->function, reg.function);
    std::swap(record->pending_function, reg.pending_function);
    std::swap(record->pending_triggers, reg.pending_triggers);
    std::swap(record->pending_destructors, reg.pending_destructors);
    const std::pair<held&, slot&> pairs[] = {{record->code, reg.code},
                                             {record->left, reg.left},
                                             {record->right, reg.right},
                                             {record->result, reg.result},
                                             {record->axis, reg.axis}};
    for (const auto& [kept, in_register] : pairs) in_register.value = std::exchange(kept, in_register.give());
}

void unpark_registers(apl_thread& thread) {
    thread_record* const record = thread.record();
    if (reg.code.is_pocket()) token_pointer() = reg.code.value.as<std::uint8_t>() + record->token;
    exec.statement_offset = record->statement_offset;
    exec.modes = thread.modes;
    exec.returned = no_function;
    ns_switch_with_previous(record->space, record->previous_space);
    pock_release(record->space);
    pock_release(record->previous_space);
    if (thread.deferred) rt_attention.deferred = true; // else they wait for one that is at work there
}

void thr_context_switch(apl_thread& from, apl_thread& to) {
    from.act = std::exchange(os_act, to.act);
    park_registers(from);
    exchange_registers(from.record());
    std::swap(all->records[from.place], all->records[to.place]); // the running thread's is always the first
    std::swap(from.place, to.place);
    all->running = all->by_number[to.number];
    exchange_registers(to.record());
    unpark_registers(to);
}

// The running thread has been chosen.
action go_on(apl_thread& self) {
    const bool at_prompt = self.state() == thread_state::suspended;
    exec.running = !at_prompt;
    if (at_prompt) os_act = place_id::none; // a line is no act in a program's form
    ws_interrupts_armed = !at_prompt && !self.has(thread_flag::masks_interrupts);
    const bool interrupted = self.has(thread_flag::interrupted) || (ws_interrupt_pending && ws_interrupts_armed);
    const bool waited = self.resume != nullptr, begins = self.state() == thread_state::pending && !waited;
    if (interrupted && !begins) {
        self.record()->flags &= ~thread_flag::interrupted;
        thr_cancel_wait(self);
        thr_set_state(self, thread_state::defined_function);
        exec.running = true;
        ws_raise_interrupt(!waited && self.next_is_line ? err::interrupt_at_line : err::interrupt);
    }
    if (interrupted) { // it takes the interrupt in its function
        self.record()->flags &= ~thread_flag::interrupted;
        ws_interrupt_pending = true;
    }
    const handler resume = self.resume;
    set_readiness(self, true, nullptr);
    self.waits = {};
    thr_set_state(self, thread_state::defined_function);
    if (!waited) return self.next;
    PASS_ON(resume());
    pock_release(reg.function);
    reg.left.release();
    reg.right.release();
    return action::act_check_result;
}

} // namespace

thread_record* apl_thread::record() const { return all->records[place].as<thread_record>(); }

apl_thread& thr_self() { return *all->running; }
std::size_t thr_count() { return all->ring.size(); }

apl_thread* thr_find(thread_id number) {
    const auto found = all->by_number.find(number);
    return found == all->by_number.end() ? nullptr : &*found->second;
}

apl_thread* thr_after(const apl_thread& thread) { return &*after(all->by_number[thread.number]); }

std::vector<apl_thread*> thr_all() {
    std::vector<apl_thread*> threads;
    threads.reserve(thr_count());
    for (ring_place place = all->running; threads.size() < thr_count(); place = after(place))
        threads.push_back(&*place);
    return threads;
}

void thr_set_state(apl_thread& thread, thread_state state) {
    all->suspended -= thread.state() == thread_state::suspended;
    all->suspended += state == thread_state::suspended;
    thread.record()->state = state;
    ide_notice(notice::threads);
}

bool thr_any_suspended() { return all->suspended != 0; }
bool thr_slice_is_over() { return now() - all->slice_start >= time_slice() / double(all->ready); }
bool thr_others_have_news() { return all->news > is_news(thr_self()); }

bool thr_can_switch() {
    const thread_record* const running = thr_running();
    return !exec_native_call() && running->priority != thread_record::high_priority &&
           !(running->flags & thread_flag::never_switched);
}

bool thr_no_slice_context() { return !thr_can_switch() || si_context_kind(si_top()) == context_kind::evaluated_input; }

void thr_keep_time() {
    const bool several = all->ring.size() > 1;
    rt_set_ticking(several || may_have_messages() || callers_messages > 0);
    if (several && time_slice() == 0) rt_attention.turn = true;
}

void thr_tick_always(bool on) {
    windows_tick = on;
    thr_keep_time();
}

void thr_caller_waits() {
    ++callers_messages;
    rt_set_ticking(true);
}

void thr_caller_was_served() {
    --callers_messages;
    thr_keep_time();
}

action thr_wait(thread_state state, handler resume, wait_for what) {
    apl_thread& self = thr_self();
    self.waits = what;
    self.since = now();
    watch(self, what.seconds < 0 ? -1 : self.since + what.seconds);
    set_readiness(self, false, resume);
    thr_set_state(self, state);
    return action::act_next_thread;
}

void thr_wake(apl_thread& thread) {
    if (thread.ready || thread.state() == thread_state::exiting) return;
    stop_watching(thread);
    set_readiness(thread, true, thread.resume);
    all->latest_woken = &thread;
}

void thr_wake_first(apl_thread& thread) {
    thr_wake(thread);
    all->favoured = &thread;
}

void thr_cancel_wait(apl_thread& thread) {
    stop_watching(thread);
    if (const auto cancel = std::exchange(thread.waits, {}).cancel) cancel(thread);
    set_readiness(thread, true, nullptr);
}

double thr_seconds_waited() { return now() - thr_self().since; }

action thr_yield(thread_state state, action next) {
    if (all->ready < 2 || !thr_can_switch()) return next;
    thr_self().next = next;
    thr_self().next_is_line = false;
    thr_set_state(thr_self(), state);
    return action::act_next_thread;
}

void thr_serve_user_here() { serve_user_in(thr_self()); }

action thr_timeslice_check(action next, bool at_line) {
    thread_record* const running = thr_running();
    const bool requested = running->flags & thread_flag::switch_requested;
    // A new thread starts at its parent's next line: until then the parent can still ask for its result.
    rt_attention.turn = requested && !at_line;
    thr_keep_time();
    if (at_line) running->flags &= ~thread_flag::switch_requested;
    if (thr_no_slice_context()) return next;
    if (rt_attention.request) sync_serve_requests();
    collect_in_passing();
    serve_user();
    if (ws_interrupt_pending && !ws_interrupts_armed) pass_interrupt_on();
    const bool over = thr_slice_is_over();
    if (over) thr_focus_to_suspended();
    if (!over && !all->favoured && !(requested && at_line)) return next;
    const auto state = si_is_direct_level(si_top()) ? thread_state::direct_function : thread_state::defined_function;
    const action then = thr_yield(state, next);
    thr_self().next_is_line = at_line && next == action::act_start_line;
    return then;
}

namespace {

constexpr std::chrono::milliseconds pause_without_memory(10);

[[noreturn]] void take_error_of_wait() { // whoever runs takes it, and waits no longer
    thr_cancel_wait(thr_self());
    thr_set_state(thr_self(), thread_state::defined_function);
    throw;
}

} // namespace

action thr_block_and_switch() {
    ws_interrupts_armed = false;
    thr_running()->flags &= ~thread_flag::switch_requested;
    if (thr_self().state() != thread_state::suspended && !thr_self().ready && thr_can_switch())
        thr_focus_to_suspended();
    for (bool switched = false; !switched;) {
        try {
            thr_switch_to_thread(rt_wait_for_runnable_thread());
            switched = true;
        } catch (const std::bad_alloc&) {
            if (thr_self().state() != thread_state::exiting || io.exit_requested) take_error_of_wait();
            std::this_thread::sleep_for(pause_without_memory); // one that has ended can't have an error any more
        } catch (...) {
            take_error_of_wait();
        }
    }
    all->slice_start = now();
    thr_keep_time();
    return go_on(thr_self());
}

void thr_switch_to_thread(apl_thread& thread) {
    apl_thread& from = thr_self();
    if (&thread == &from) return;
    if (thr_turn_watcher) thr_turn_watcher->ends();
    {
        const thread_view_closed meanwhile;
        thr_context_switch(from, thread);
        if (from.state() == thread_state::exiting)
            thr_remove(from);
        else if (!from.ready)
            thr_take_over_unattended(from);
    }
    if (thr_turn_watcher) thr_turn_watcher->begins();
}

thr_borrowed::thr_borrowed(apl_thread& thread)
    : previous_(thr_current_number()), ready_(thread.ready), resume_(thread.resume), waits_(thread.waits),
      since_(thread.since), deadline_(thread.deadline), state_(thread.state()),
      worker_(thr_detach_used_worker(thread)) {
    thr_switch_to_thread(thread);
    stop_watching(thread);
    thread.waits = {};
    set_readiness(thread, true, nullptr);
    thr_set_state(thread, thread_state::defined_function);
}

thr_borrowed::~thr_borrowed() noexcept(false) {
    apl_thread& self = thr_self();
    if (worker_) self.worker = worker_;
    self.waits = waits_;
    self.since = since_;
    watch(self, deadline_);
    set_readiness(self, ready_, resume_);
    thr_set_state(self, state_);
    // What it waits for may have happened, and a prompt may have stepped aside. In these states a thread looks again.
    constexpr thread_state looking[] = {thread_state::in_dq, thread_state::suspended, thread_state::tget,
                                        thread_state::tsync, thread_state::hold,      thread_state::future};
    const bool was_woken = all->favoured == &self; // meanwhile
    if (was_woken || std::ranges::find(looking, state_) != std::end(looking)) thr_wake(self);
    if (apl_thread* const previous = thr_find(previous_)) thr_switch_to_thread(*previous);
}

apl_thread& thr_add(slot& record) {
    all->records.make_room(1);
    rt_set_ticking(true); // what may fail comes first
    auto number = thread_id(thr_table()->next_number);
    while (thr_find(number)) ++number;
    const ring_place place = all->ring.emplace(std::next(all->running));
    try {
        all->by_number.emplace(number, place);
    } catch (...) {
        all->ring.erase(place);
        thr_keep_time();
        throw;
    }
    thr_table()->next_number = thread_id(number + 1);
    record.value.as<thread_record>()->number = place->number = number;
    record.value.as<thread_record>()->state = thread_state::pending;
    place->place = all->records.keep(record.give());
    place->act = os_act;
    place->ready = false;
    ide_notice(notice::threads);
    if (all->ready == 1) all->slice_start = now(); // a thread that ran alone begins its slice only now
    thr_keep_time();
    return *place;
}

void thr_erase(apl_thread& thread) {
    if (thr_turn_watcher) thr_turn_watcher->thread_ends(thread.number);
    thr_set_state(thread, thread_state::exiting);
    set_readiness(thread, false, nullptr);
    if (all->favoured == &thread) all->favoured = nullptr;
    if (all->latest_woken == &thread) all->latest_woken = nullptr;
    const temp_entry record{all->records.give_back(thread.place)};
    all->ring.erase(all->by_number.extract(thread.number).mapped());
}

void thr_forget_all() {
    for (apl_thread& thread : all->ring)
        if (thread.owner) thread.owner->removed(thread);
    all.emplace();
    thr_running()->state = thread_state::suspended;
    thr_running()->flags |= thread_flag::focus;
    thr_keep_time();
}

} // namespace zalvor
