/*
 * Runs work on a range of items in several threads and reports as one call would. scal_par_rounds
 * cuts long work into rounds, and scal_par_run splits a range into shares, wakes the workers, does
 * the last share itself and waits for the others. The records in the pool carry the shares out and
 * the outcomes back, with the pool's lock guarding the handover.
 */
#include "scalar/parallel.h"

#include "memory/heap/long_work.h"
#include "numeric/decimal.h"
#include "numeric/fphelp.h"
#include "platform/process.h"

#include <algorithm>
#include <condition_variable>
#include <exception>
#include <mutex>

namespace zalvor {

namespace {

constexpr unsigned most_shares = 64;
constexpr word share_grain = 64;                         // items: no two threads write into one word of booleans
constexpr word lone_round = 16384, round_share = 131072; // threads wait for each other after every round
constexpr word worker_stack = 1 << 20;

struct scal_par_record {
    const scal_par_work* work = nullptr; // set while the share waits or runs
    word start, count;
    bool fits;
    std::exception_ptr error;
    unsigned float_flags, decimal_flags;
    std::condition_variable wake;

    // An exception must not leave a worker thread, so it is kept for the caller. The arithmetic
    // flags belong to the thread and are collected here too.
    void run() {
        fits = false;
        error = nullptr;
        try {
            fits = (*work)(start, count);
        } catch (...) {
            error = std::current_exception();
        }
        float_flags = scal_take_fp_exceptions();
        decimal_flags = dec_take_errors();
    }
};

struct worker_pool {
    std::mutex lock;
    std::condition_variable all_done;
    unsigned started = 1, busy = 0; // record 0 is the interpreter's own
    scal_par_record records[most_shares];
};
worker_pool& pool() {
    static worker_pool& only = *new worker_pool; // its threads wait in it until the process ends
    return only;
}

[[noreturn]] void scal_par_worker(scal_par_record& record) {
    worker_pool& p = pool();
    scal_take_fp_exceptions(); // those that it inherited
    std::unique_lock locked(p.lock);
    for (;;) {
        record.wake.wait(locked, [&] { return record.work != nullptr; });
        // The lock is released while the share runs, or the workers would run one after another.
        locked.unlock();
        record.run();
        locked.lock();
        record.work = nullptr;
        if (--p.busy == 0) p.all_done.notify_one();
    }
}

// As many as are allowed and the system gives.
unsigned threads_at_hand() {
    worker_pool& p = pool();
    const unsigned wanted = std::min(exec_environment.most_threads, most_shares);
    while (p.started < wanted && os_start_thread(worker_stack, [&r = p.records[p.started]] { scal_par_worker(r); }))
        ++p.started;
    return std::min(wanted, p.started);
}

// Record 0 gets the last share, with what is left over.
void scal_par_split(word start, word count, const scal_par_work& work, unsigned threads) {
    worker_pool& p = pool();
    // Shares are cut to multiples of 64: 1000 items for 3 threads give 320, 320 and 360. The
    // earliest share goes to the highest record.
    const word size = count / threads / share_grain * share_grain;
    const std::lock_guard locked(p.lock);
    for (unsigned share = 0; share < threads; ++share) {
        scal_par_record& r = p.records[threads - 1 - share];
        r.work = &work;
        r.start = start + share * size;
        r.count = share + 1 == threads ? count - share * size : size;
    }
    p.busy = threads - 1;
}

} // namespace

bool scal_par_run(word start, word count, const scal_par_work& work) {
    // Allows no more threads than there are groups of 64 items, so no share is empty.
    const unsigned threads = unsigned(std::min<word>(threads_at_hand(), count / share_grain));
    if (threads < 2) return work(start, count);
    worker_pool& p = pool();
    scal_par_split(start, count, work, threads);
    for (unsigned i = 1; i < threads; ++i) p.records[i].wake.notify_one();
    p.records[0].run();
    {
        std::unique_lock locked(p.lock);
        // The records point to the caller's work, so this function must not go on before all
        // workers are done.
        p.all_done.wait(locked, [&] { return p.busy == 0; });
    }
    // Counts down because the highest record has the earliest share, whose error or refusal must
    // win.
    for (unsigned i = threads; i-- != 0;) {
        const scal_par_record& r = p.records[i];
        scal_raise_fp_exceptions(r.float_flags);
        dec_status |= r.decimal_flags;
        if (r.error) std::rethrow_exception(r.error);
        if (!r.fits) return false;
    }
    return true;
}

bool scal_par_rounds(word count, const scal_par_work& work, word least_round) {
    const bool parallel = scal_par_pays(count);
    // With 4 threads a round has 524288 items unless least_round is larger.
    const word round = std::max(parallel ? round_share * threads_at_hand() : lone_round, least_round);
    for (word start = 0; start < count; start += round) {
        ws_work_on();
        const word n = std::min(round, count - start);
        if (!(parallel ? scal_par_run(start, n, work) : work(start, n))) return false;
    }
    return true;
}

} // namespace zalvor
