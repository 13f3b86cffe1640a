/*
 * Passes one lock, the turn, from thread to thread, and with it the right to touch what is in
 * `turns`. A thread that waits goes round in program_await: it does work given to it, looks
 * whether it is done, then sleeps on its own condition or, if nobody else does, listens for
 * messages on behalf of all. Who leaves that loop or runs outside code wakes a sleeper to listen
 * instead.
 */
#include "com/link/program_threads.h"

#include "platform/sleeping.h"
#include "platform/windows/pump.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <utility>
#include <vector>

namespace zalvor {

namespace {

struct waiting_thread {
    const std::function<bool()>& done;
    const std::thread::id thread = std::this_thread::get_id();
    std::condition_variable woken{};
    bool sleeps = false; // while another one listens
    std::deque<std::function<void()>> work{};
};

struct all_turns {
    std::mutex lock;
    // Atomic, as is_ours reads it without the lock. A thread finds its own id here only if it has
    // put it there itself, so the answer holds for whoever asks.
    std::atomic<std::thread::id> whose;
    unsigned depth = 0;                   // a turn may lead to another one on the same thread
    std::vector<waiting_thread*> waiting; // those further in are behind
    bool somebody_listens = false;
};
all_turns& turns = *new all_turns; // threads may outlive the end of the program

bool is_ours() { return turns.whose == std::this_thread::get_id(); }

void take_turn(unsigned depth) {
    turns.lock.lock();
    turns.whose = std::this_thread::get_id();
    turns.depth = depth;
}
// Gives up nested turns at once: at depth 3 it returns 3, which take_turn puts back later. The
// owner is cleared before the unlock, or it could wipe out the next one's id.
unsigned end_turn() {
    turns.whose = std::thread::id();
    const unsigned depth = std::exchange(turns.depth, 0);
    turns.lock.unlock();
    return depth;
}

void let_another_listen() {
    if (turns.somebody_listens) return;
    const auto next = std::ranges::find(turns.waiting, true, &waiting_thread::sleeps);
    if (next != turns.waiting.end()) (*next)->woken.notify_one();
}

void wake_those_who_are_done() {
    for (waiting_thread* const each : turns.waiting)
        if (each->sleeps && each->done()) each->woken.notify_one();
}

void sleep(waiting_thread& self, double seconds) {
    constexpr double longest = 3600;
    // The lock is held already, so it is adopted, and `release` below leaves it locked. Owner and
    // depth are put aside because wait_for unlocks, and others set both meanwhile.
    std::unique_lock turn(turns.lock, std::adopt_lock);
    turns.whose = std::thread::id();
    const unsigned depth = std::exchange(turns.depth, 0);
    self.sleeps = true;
    self.woken.wait_for(turn, std::chrono::duration<double>(seconds < 0 ? longest : std::min(seconds, longest)));
    self.sleeps = false;
    turns.whose = self.thread;
    turns.depth = depth;
    turn.release();
}

void listen(double seconds) {
    os_around_sleep = [](const std::function<void()>& sleep) {
        const outside_turn others;
        sleep();
    };
    wait_answer next;
    {
        // Ends before the message is dispatched: what that runs may wait too or let go of the
        // turn, and then another thread must be able to listen.
        const struct listening {
            listening() { turns.somebody_listens = true; }
            ~listening() { turns.somebody_listens = false; }
        } now;
        next = os_next_message({}, seconds);
    }
    if (next.is == wait_answer::message) os_dispatch(next.taken);
    wake_those_who_are_done();
}

} // namespace

program_turn::program_turn() { is_ours() ? void(++turns.depth) : take_turn(1); }
program_turn::~program_turn() { turns.depth > 1 ? void(--turns.depth) : void(end_turn()); }

outside_turn::outside_turn() : depth_(is_ours() ? (let_another_listen(), end_turn()) : 0) {}
outside_turn::~outside_turn() {
    if (depth_) take_turn(depth_);
}

void program_await(const std::function<bool()>& done, const std::function<double()>& seconds_left) {
    const program_turn turn;
    waiting_thread self{done};
    turns.waiting.push_back(&self);
    const struct at_end {
        waiting_thread* const self;
        ~at_end() {
            std::erase(turns.waiting, self);
            let_another_listen();
        }
    } end{&self};
    for (;;) {
        if (!self.work.empty()) {
            const std::function<void()> next = std::move(self.work.front());
            self.work.pop_front();
            next();
            continue;
        }
        const double left = seconds_left();
        if (done() || left == 0) return;
        turns.somebody_listens ? sleep(self, left) : listen(left);
    }
}

bool program_gives_work(std::thread::id to, std::function<void()> work) {
    // From the back, as a thread may wait within a wait: only its innermost program_await is
    // running and looks at its work. The caller must have the turn.
    const auto latest = std::ranges::find(turns.waiting.rbegin(), turns.waiting.rend(), to, &waiting_thread::thread);
    if (latest == turns.waiting.rend() || to == std::this_thread::get_id()) return false;
    (*latest)->work.push_back(std::move(work));
    (*latest)->woken.notify_one();
    os_end_sleep_of_other(); // it may be the one that listens
    return true;
}

} // namespace zalvor
