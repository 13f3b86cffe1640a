/*
 * Hands a prepared native call to the worker and takes it back when the function has returned;
 * either step is a DOMAIN ERROR while the worker is busy. The job owns the call in between, so the
 * argument memory outlives the frame that started it.
 */
#include "native/na_worker.h"

#include "codes/messages/exchange_messages.h"
#include "codes/messages/general_messages.h"
#include "core/threads/worker.h"

namespace zalvor {

namespace {

struct na_job : worker_job {
    std::unique_ptr<na_call_state> call;

    explicit na_job(std::unique_ptr<na_call_state> given) : call(std::move(given)) {}
    void run() override { call->na_invoke_guarded(); }
};

void require_idle_worker() {
    if (thr_worker_is_busy()) err_signal(err::domain, why::earlier_asynchronous_call_still_runs);
}

} // namespace

action na_call_async(std::unique_ptr<na_call_state> call, handler resume) {
    require_idle_worker();
    return thr_give_work(std::make_unique<na_job>(std::move(call)), thread_state::native_call, resume);
}

std::unique_ptr<na_call_state> na_resume_async() {
    require_idle_worker();
    const std::unique_ptr<worker_job> done = thr_take_work_back();
    if (!done) err_signal(err::value, why::external_function_no_longer_exists);
    // The cast holds only for work that na_call_async gave.
    return std::move(static_cast<na_job&>(*done).call);
}

} // namespace zalvor
