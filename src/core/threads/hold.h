// :Hold: one thread at a time has a token. A thread that lets one go hands it to the first that can use it.
#pragma once

#include "core/threads/scheduler.h"

namespace zalvor {

// True: the running thread has the tokens of this value, which is a text or a vector of texts. False: it can't have
// them now. With `wait` that is a transfer instead: the thread goes on with the next token when they are its own, and
// must ask once more.
answer<bool> thr_hold(const pocket* tokens, bool wait);
void thr_release_holds(const pocket* tokens);
action thr_after_hold(); // at :EndHold, with the tokens released: those who got them go first

void thr_release_all_holds(apl_thread& thread);
void thr_forget_holds();

struct held_token {
    std::u32string text;
    std::vector<thread_id> threads; // who holds it, then those who wait
};
std::vector<held_token> thr_held_tokens();

} // namespace zalvor
