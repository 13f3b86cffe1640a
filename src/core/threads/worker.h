// A thread of the process that works for one APL thread, which waits while the others go on. It begins with the first
// job and ends with its APL thread.
#pragma once

#include "core/threads/scheduler.h"

#include <atomic>
#include <thread>

namespace zalvor {

struct worker_job {                     // none of it lies in the workspace
    std::atomic<bool> unwanted = false; // whoever gave it has been interrupted, or has ended

    virtual ~worker_job() = default;
    virtual void run() = 0;
    virtual void end() {} // it is unwanted: from the interpreter's thread, while it runs
};

// When the job is done `resume` runs, and takes it back. If the APL thread is interrupted or killed before that, the
// job still runs to its end, and is then dropped.
action thr_give_work(std::unique_ptr<worker_job> job, thread_state state, handler resume);
std::unique_ptr<worker_job> thr_take_work_back(); // what it has thrown is thrown here

bool thr_worker_is_busy();                                        // with the job of a call that was interrupted
void thr_dismiss_worker();                                        // the next job gets another one
std::shared_ptr<void> thr_detach_used_worker(apl_thread& thread); // if its job is not yet taken back; else null
bool thr_is_worker();                                             // whether the asking thread is one
apl_thread* thr_that_waits_for(std::thread::id of_the_process);   // for what that thread does now; null: none

// A thread of the process that has called APL code works for that code until it has the answer. For this it opens a
// desk, which is the worker of the APL thread that answers: so what this APL thread calls runs on the thread that
// called it, and may call APL in its turn.
std::shared_ptr<void> thr_open_desk(); // on the waiting thread; null: there is no room for one
void thr_work_at(const std::shared_ptr<void>& desk);
void thr_close_desk(const std::shared_ptr<void>& desk); // from any thread
bool thr_has_free_desk();                               // the running APL thread

} // namespace zalvor
