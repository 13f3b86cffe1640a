// APL threads take turns on the one interpreter: at safe points when a time slice is over, and whenever one waits.
//
// A handler that has to wait says `return thr_wait(state, resume, what)`. When the time is over, the descriptor is
// readable or somebody calls thr_wake, `resume` runs as if it were that handler: argument registers and modes are as
// they were, and it gives the answer or waits again. An interrupt ends a wait with INTERRUPT.
#pragma once

#include "core/exec.h"
#include "spaces/thread.h"

#include <list>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace zalvor {

using thread_id = std::uint32_t;
struct apl_thread;
enum class place_id : std::uint32_t; // see platform/windows/typed_ahead.h
enum class step : int;               // see core/functions/stepping.h

struct wait_for {
    int descriptor = -1;
    double seconds = -1;                          // negative: no limit
    void (*cancel)(apl_thread& waiter) = nullptr; // `resume` will not run: it was interrupted, or ends
};

// Who started a thread for a purpose of its own: to serve requests, to compute a future.
struct thread_owner {
    // Its function has ended, with a result in the result register or with an error; its stack is empty. act_none ends
    // the thread.
    action (*finished)(std::uint32_t error);
    void (*removed)(apl_thread& thread); // must not touch the heap: the workspace may be gone
};

struct apl_thread {
    thread_id number = 0;
    word place = 0; // of its record in the thread list
    apl_thread* parent = nullptr;
    word children = 0;
    const thread_owner* owner = nullptr;
    std::uint32_t failure = 0; // what the owner will be told, while destructors that have errors of their own still run

    // How it goes on.
    bool ready = true;
    exec_modes modes{};
    bool deferred = false;          // its destructors or triggers are due
    action next = action::act_none; // after a time slice
    bool next_is_line = false;      // of a function
    handler resume = nullptr;       // after a wait
    std::optional<step> next_step;  // of its suspended level, in place of reading a line
    wait_for waits;
    double since = 0, deadline = -1; // of that wait, in seconds

    struct waiter {
        apl_thread* thread;
        word position;
    };
    std::vector<waiter> waiters; // for its result
    word awaited = 0;            // threads that it waits for itself
    std::vector<std::int32_t> wanted_tokens;
    std::vector<std::u32string> holds, wanted_holds;

    static constexpr std::int32_t usual_domain = -1;
    std::int32_t dotnet_domain = usual_domain; // that its calls of .NET go to, and its children's

    place_id act{};               // that it answers, kept while another one runs
    int last_error = 0;           // errno, as its latest native call left it
    std::shared_ptr<void> worker; // makes its asynchronous calls

    thread_record* record() const; // good until the next allocation
    thread_state state() const { return record()->state; }
    bool has(word flag) const { return record()->flags & flag; }
};

apl_thread& thr_self();
apl_thread* thr_find(thread_id number); // null: there is none
std::size_t thr_count();
inline thread_id thr_current_number() { return thread_id(thr_running()->number); }
std::vector<apl_thread*> thr_all();              // in the order of their turns, the running one first
apl_thread* thr_after(const apl_thread& thread); // in that order, round and round

action thr_wait(thread_state state, handler resume, wait_for what = {});
void thr_wake(apl_thread& thread);        // nothing when it doesn't wait
void thr_wake_first(apl_thread& thread);  // somebody may be watching: it has the next turn, if it is ready for one
void thr_cancel_wait(apl_thread& thread); // and makes it ready
double thr_seconds_waited();

bool thr_can_switch();                             // not in a call from native code, nor in a callback of high priority
bool thr_no_slice_context();                       // the running thread keeps its turn: it can't switch, or answers ⎕
action thr_yield(thread_state state, action next); // the others have their turn first
action thr_timeslice_check(action next, bool at_line); // for the safe point
void thr_serve_user_here();    // for what waits without giving up its turn: what the user does in texts is carried out
action thr_block_and_switch(); // for the loop: waits until some thread can go on, and how it does
bool thr_slice_is_over();
bool thr_others_have_news(); // one has been started or woken, and hasn't run since
void thr_set_state(apl_thread& thread, thread_state state);
bool thr_any_suspended();
void thr_tick_always(bool on); // also with a single thread: windows want a look at their queue while APL computes
void thr_keep_time();          // starts or stops the ticks, as threads, windows, timers and sockets need them now

// Makes another thread the running one, without letting it go on: to look at it, or to take it over.
void thr_switch_to_thread(apl_thread& thread);

// Native code that must run APL at once, in whatever state it finds the thread: meanwhile that one runs and waits for
// nothing. Afterwards it waits as it did, and the thread that was running is back.
class thr_borrowed {
  public:
    explicit thr_borrowed(apl_thread& thread);
    ~thr_borrowed() noexcept(false);
    thr_borrowed(const thr_borrowed&) = delete;

  private:
    const thread_id previous_;
    const bool ready_;
    const handler resume_;
    const wait_for waits_;
    const double since_, deadline_;
    const thread_state state_;
    const std::shared_ptr<void> worker_; // that it waits for
};

// For whoever measures what threads do; it is told in the thread that the turn belongs to.
struct turn_watcher {
    void (*ends)(), (*begins)();
    void (*thread_ends)(thread_id number);
};
inline const turn_watcher* thr_turn_watcher = nullptr; // null: nobody does

// For lifetime.cpp.
apl_thread& thr_add(slot& record); // it runs next
void thr_erase(apl_thread& thread);
void thr_forget_all(); // but a session's thread that is as new

} // namespace zalvor
