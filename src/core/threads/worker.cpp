#include "core/threads/worker.h"

#include "codes/err.h"
#include "platform/files.h"
#include "platform/process.h"
#include "platform/programs/foreign.h"

#include <condition_variable>
#include <mutex>

namespace zalvor {

namespace {

constexpr word worker_stack = 8 << 20;
thread_local bool is_worker = false;

struct worker { // shared by the two threads
    std::mutex lock;
    std::condition_variable news;
    bool busy = false, dismissed = false;
    std::unique_ptr<worker_job> job; // the worker's while it is busy
    std::exception_ptr error;
    const int done = os_event_make();

    ~worker() { os_close(done); }
};

void work(worker& self) {
    std::unique_lock hold(self.lock);
    while (self.news.wait(hold, [&] { return self.busy || self.dismissed; }), self.busy) {
        hold.unlock();
        try {
            self.job->run();
        } catch (...) {
            self.error = std::current_exception();
        }
        hold.lock();
        self.busy = false;
        os_event_raise(self.done);
    }
}

void dismiss(worker& one) {
    const std::lock_guard hold(one.lock);
    one.dismissed = true;
    one.news.notify_one();
}

worker& own_worker() {
    std::shared_ptr<void>& own = thr_self().worker;
    if (!own) {
        const auto made = std::make_shared<worker>();
        const auto thread = [made] {
            os_become_background_thread("NA/Sleep thread");
            is_worker = true;
            work(*made);
        };
        if (made->done < 0 || !os_start_thread(worker_stack, thread)) err_signal(err::limit);
        own.reset(made.get(), [made](void*) { dismiss(*made); });
    }
    return *static_cast<worker*>(own.get());
}

} // namespace

bool thr_is_worker() { return is_worker; }
void thr_dismiss_worker() { thr_self().worker.reset(); }

bool thr_worker_is_busy() {
    if (!thr_self().worker) return false;
    worker& own = own_worker();
    const std::lock_guard hold(own.lock);
    return own.busy;
}

action thr_give_work(std::unique_ptr<worker_job> job, thread_state state, handler resume) {
    worker& own = own_worker();
    const std::lock_guard hold(own.lock);
    os_event_clear(own.done);
    own.job = std::move(job);
    own.error = nullptr;
    own.busy = true;
    own.news.notify_one();
    return thr_wait(state, resume, {.descriptor = own.done});
}

std::unique_ptr<worker_job> thr_take_work_back() {
    worker& own = own_worker();
    const std::lock_guard hold(own.lock);
    std::unique_ptr<worker_job> job = std::move(own.job);
    if (own.error) std::rethrow_exception(std::exchange(own.error, nullptr));
    return job;
}

} // namespace zalvor
