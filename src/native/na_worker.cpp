#include "native/na_worker.h"

#include "codes/messages.h"
#include "core/threads/scheduler.h"
#include "platform/files.h"
#include "platform/process.h"

#include <condition_variable>
#include <mutex>

namespace zalvor {

namespace {

constexpr word worker_stack = 8 << 20;
thread_local bool is_worker = false;

// Shared by the two threads. A call whose APL thread was interrupted or killed runs to its end, and is then dropped.
struct na_worker {
    std::mutex lock;
    std::condition_variable news;
    bool busy = false, dismissed = false;
    std::unique_ptr<na_call_state> call; // the worker's while it is busy
    std::exception_ptr error;
    const int done = os_event_make();

    ~na_worker() { os_close(done); }
};

void na_worker_loop(na_worker& worker) {
    std::unique_lock hold(worker.lock);
    while (worker.news.wait(hold, [&] { return worker.busy || worker.dismissed; }), worker.busy) {
        hold.unlock();
        try {
            worker.call->na_invoke_guarded();
        } catch (...) {
            worker.error = std::current_exception();
        }
        hold.lock();
        worker.busy = false;
        os_event_raise(worker.done);
    }
}

void na_stop_worker(na_worker& worker) {
    const std::lock_guard hold(worker.lock);
    worker.dismissed = true;
    worker.news.notify_one();
}

na_worker& na_get_worker() {
    std::shared_ptr<void>& own = thr_self().native_worker;
    if (!own) {
        const auto worker = std::make_shared<na_worker>();
        const auto na_worker_main = [worker] {
            os_become_background_thread("NA/Sleep thread");
            is_worker = true;
            na_worker_loop(*worker);
        };
        if (worker->done < 0 || !os_start_thread(worker_stack, na_worker_main)) err_signal(err::limit);
        own.reset(worker.get(), [worker](void*) { na_stop_worker(*worker); });
    }
    return *static_cast<na_worker*>(own.get());
}

} // namespace

bool na_is_worker_thread() { return is_worker; }

action na_call_async(std::unique_ptr<na_call_state> call, handler resume) {
    na_worker& worker = na_get_worker();
    const std::lock_guard hold(worker.lock);
    if (worker.busy) err_signal(err::domain, why::earlier_asynchronous_call_still_runs);
    os_event_clear(worker.done);
    worker.call = std::move(call);
    worker.error = nullptr;
    worker.busy = true;
    worker.news.notify_one();
    return thr_wait(thread_state::native_call, resume, {.descriptor = worker.done});
}

std::unique_ptr<na_call_state> na_resume_async() {
    na_worker& worker = na_get_worker();
    const std::lock_guard hold(worker.lock);
    if (worker.busy) err_signal(err::domain, why::earlier_asynchronous_call_still_runs);
    if (!worker.call) err_signal(err::value, why::external_function_no_longer_exists);
    std::unique_ptr<na_call_state> call = std::move(worker.call);
    if (worker.error) std::rethrow_exception(std::exchange(worker.error, nullptr));
    return call;
}

} // namespace zalvor
