/*
 * Runs jobs for APL threads on other threads of the process, so that a long call doesn't hold up
 * the interpreter. thr_give_work stores a job and sets the stage to working; the worker runs it
 * and returns the stage to idle, and thr_take_work_back collects the job or throws its error. The
 * APL thread sleeps on an event only if it manages to change working to awaited first. The worker
 * is either a thread started at the first job or a desk, at which a thread that has called APL
 * waits and works.
 */
#include "core/threads/worker.h"

#include "codes/err.h"
#include "core/threads/sync.h"
#include "platform/clr/clr.h"
#include "platform/files.h"
#include "platform/process.h"
#include "platform/programs/foreign.h"
#include "runtime/attention.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <mutex>

namespace zalvor {

namespace {

constexpr word worker_stack = 8 << 20;
thread_local bool is_worker = false;

struct worker { // shared by the two threads
    const bool is_desk = false;
    // Written by the worker's thread itself, and compared in thr_that_waits_for to find which APL
    // thread it serves.
    std::atomic<std::thread::id> runs_on;
    enum class stage { idle, working, awaited }; // awaited: the APL thread sleeps until the event is raised
    std::atomic<stage> at = stage::idle;
    unsigned depth = 0;              // of the APL thread
    std::unique_ptr<worker_job> job; // both are the worker's until it is idle
    std::exception_ptr error;

    std::mutex lock;
    std::condition_variable news;
    std::atomic<bool> dismissed = false;
    const int done = os_event_make();
    // Whether `done` still is raised from an earlier job; changed under the lock, together with
    // the event.
    bool raised = false;

    ~worker() { os_close(done); }
    explicit worker(bool desk) : is_desk(desk) {}
    bool has_news() const { return at != stage::idle || dismissed; }
};

// Most jobs take less time than to fall asleep and to be woken.
template <class Condition> bool comes_soon(const Condition& comes) {
    constexpr std::chrono::microseconds patience(30);
    // The condition is tested before the clock is read, so news that is there already costs no
    // reading.
    for (const auto end = std::chrono::steady_clock::now() + patience; !comes();)
        if (std::chrono::steady_clock::now() > end) return false;
    return true;
}

void await_job(worker& self) {
    const auto has_news = [&] { return self.has_news(); };
    if (!self.is_desk && comes_soon(has_news)) return;
    std::unique_lock hold(self.lock);
    if (!clr_is_hosted()) return self.news.wait(hold, has_news);
    while (!self.news.wait_for(hold, std::chrono::duration<double>(clr_patience), has_news)) {
        hold.unlock(); // a program of .NET that ends waits for all its threads to look in
        clr_look_in();
        hold.lock();
    }
}

void finish(worker& self) {
    const std::lock_guard hold(self.lock);
    // The exchange settles who is late. If the stage was awaited, the APL thread sleeps and needs
    // the event; if it was still working, that thread's own exchange will fail and it goes on
    // without one.
    self.raised = self.at.exchange(worker::stage::idle) == worker::stage::awaited;
    if (self.raised) os_event_raise(self.done);
}

template <class Body> void note_error(worker& self, Body&& body) {
    try {
        body();
    } catch (...) {
        self.error = std::current_exception();
    }
}

void work(worker& self) {
    // await_job returns with an idle stage only when the worker is dismissed. A job given before
    // the dismissal is therefore still run.
    while (await_job(self), self.at != worker::stage::idle) {
        sync_work_at_depth(self.depth);
        note_error(self, [&] { self.job->run(); });
        finish(self);
    }
    self.job.reset(); // nobody takes it back; and once this thread's own variables have gone, it is too late
}

// .NET ends a thread whose stack is full, and no frame of ours hears of it.
void report_lost_job(worker& self) {
    // An idle worker has ended in the ordinary way. Otherwise its job will never finish, so an
    // error is stored in its place and the APL thread is woken.
    if (self.at == worker::stage::idle) return;
    self.dismissed = true;
    note_error(self, [] { err_signal(err::limit, why::none, u"The call has ended its thread"); });
    finish(self);
}

void dismiss(worker& one) {
    {
        // Without the lock, the flag could be set between the worker's test and its falling
        // asleep, and the notification would be lost.
        const std::lock_guard hold(one.lock);
        one.dismissed = true;
    }
    one.news.notify_one();
}

// Starts the thread on first use. Ownership is split: the APL thread's pointer only dismisses the
// worker when it goes, while the thread's function and its end report hold references of their
// own, so the object outlives whichever side ends first.
worker& own_worker() {
    std::shared_ptr<void>& own = thr_self().worker;
    if (!own) {
        const auto made = std::make_shared<worker>(false);
        const auto thread = [made] {
            os_name_thread("NA/Sleep thread");
            const auto report = [](void* value) {
                // Deletes the shared_ptr that was allocated for this report, after its use.
                const std::unique_ptr<const std::shared_ptr<worker>> own(static_cast<std::shared_ptr<worker>*>(value));
                report_lost_job(**own);
            };
            os_on_thread_end(report, new std::shared_ptr(made));
            is_worker = true;
            made->runs_on = std::this_thread::get_id();
            work(*made);
        };
        if (made->done < 0 || !os_start_thread(worker_stack, thread)) err_signal(err::limit);
        own.reset(made.get(), [made](void*) { dismiss(*made); });
    }
    return *static_cast<worker*>(own.get());
}

struct own_desks { // of this thread of the process; calls nest
    std::vector<std::shared_ptr<worker>> all;
    std::size_t open = 0;

    ~own_desks() {
        // Reached with desks still open if the thread ends in the middle of a call; each APL
        // thread waiting for such a job gets an error instead of sleeping on.
        for (std::size_t i = 0; i < open; ++i) report_lost_job(*all[i]);
    }
};
thread_local own_desks desks;

bool is_used(const apl_thread& thread) { // its job is awaited, or what it has done
    const auto* const own = static_cast<worker*>(thread.worker.get());
    return own && own->job && !own->job->unwanted;
}

} // namespace

bool thr_is_worker() { return is_worker; }
void thr_dismiss_worker() { thr_self().worker.reset(); }

apl_thread* thr_that_waits_for(std::thread::id of_the_process) {
    const std::vector<apl_thread*> all = thr_all();
    const auto waiter = std::ranges::find_if(all, [=](const apl_thread* thread) {
        return is_used(*thread) && static_cast<worker*>(thread->worker.get())->runs_on == of_the_process;
    });
    return waiter == all.end() ? nullptr : *waiter;
}

std::shared_ptr<void> thr_open_desk() {
    // Desks are kept for later calls: all[open] is the next free one, and a new one is made only
    // when calls nest deeper than before.
    if (desks.open == desks.all.size()) desks.all.push_back(std::make_shared<worker>(true));
    worker& desk = *desks.all[desks.open];
    if (desk.done < 0) return {};
    desk.dismissed = false;
    desk.runs_on = std::this_thread::get_id();
    return desks.all[desks.open++];
}

void thr_work_at(const std::shared_ptr<void>& desk) {
    work(*static_cast<worker*>(desk.get()));
    // Desks are closed in the reverse order of opening, as only the count is lowered.
    --desks.open;
}

void thr_close_desk(const std::shared_ptr<void>& desk) { dismiss(*static_cast<worker*>(desk.get())); }

bool thr_has_free_desk() {
    const auto* const own = static_cast<worker*>(thr_self().worker.get());
    return own && own->is_desk && own->at == worker::stage::idle;
}

std::shared_ptr<void> thr_detach_used_worker(apl_thread& thread) {
    return is_used(thread) ? std::exchange(thread.worker, nullptr) : nullptr;
}

// The pointer is tested first, since own_worker would start a thread just to be asked.
bool thr_worker_is_busy() { return thr_self().worker && own_worker().at != worker::stage::idle; }

action thr_give_work(std::unique_ptr<worker_job> job, thread_state state, handler resume) {
    if (own_worker().dismissed) thr_dismiss_worker(); // its thread has been lost
    worker& own = own_worker();
    {
        const std::lock_guard hold(own.lock);
        // An event left raised would end the next wait at once.
        if (std::exchange(own.raised, false)) os_event_clear(own.done);
        own.depth = sync_own_depth();
        // The worker must be idle here. A job that was interrupted and never taken back is dropped
        // by this assignment.
        own.job = std::move(job);
        own.error = nullptr;
        // Set last: from here on the worker may take the job, so depth, job and error have to be
        // in place.
        own.at = worker::stage::working;
    }
    own.news.notify_one();
    // One at a desk has fallen asleep: it wakes sooner where this thread does the same.
    if (!own.is_desk) comes_soon([&] { return own.at == worker::stage::idle || rt_attention.raised(); });
    auto unheard = worker::stage::working;
    // Fails if the job was finished meanwhile; then there is no event to wait for, and `resume`
    // runs at once.
    if (!own.at.compare_exchange_strong(unheard, worker::stage::awaited)) return resume();
    const auto cancel = [](apl_thread& waiter) {
        worker_job& job = *static_cast<worker*>(waiter.worker.get())->job;
        // Marked before end() is called, so a job that is stopped by it already knows that its
        // result is unwanted.
        job.unwanted = true;
        job.end();
    };
    return thr_wait(state, resume, {.descriptor = own.done, .cancel = cancel});
}

std::unique_ptr<worker_job> thr_take_work_back() {
    worker& own = own_worker();
    // Moved out before an error is thrown, so the worker no longer counts as used in either case.
    std::unique_ptr<worker_job> job = std::move(own.job);
    if (own.error) std::rethrow_exception(std::exchange(own.error, nullptr));
    return job;
}

} // namespace zalvor
