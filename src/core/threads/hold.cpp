/*
 * Keeps a table from token text to holder and queue, and grants a request for several tokens as a
 * whole or not at all. thr_hold takes free tokens at once, or queues the thread under each of them
 * and waits; release frees tokens, and offer hands them to a waiter and wakes it. The woken thread
 * asks again, and was_granted knows the grant by wanted_holds, which must stay filled until then.
 * The holder in the table and the thread's own list of holds have to change together.
 */
#include "core/threads/hold.h"

#include "codes/messages/general_messages.h"
#include "memory/values/pockutil.h"

#include <algorithm>
#include <iterator>
#include <unordered_map>
#include <unordered_set>

namespace zalvor {

namespace {

using token_list = std::vector<std::u32string>;

struct token_use {
    apl_thread* holder = nullptr;
    std::list<apl_thread*> waiters;
};
// A token has an entry while it is held or waited for; forget_if_unused drops it afterwards, so
// that the table doesn't grow with each new text.
std::unordered_map<std::u32string, token_use> in_use;

token_list tokens_of(const pocket* value) {
    token_list tokens;
    const auto add = [&](const pocket* text) {
        if (!text->is_character() || text->rank() > 1) err_signal(err::domain);
        std::u32string token = pock_to_u32(text);
        // Trailing blanks don't count: "ab  " is the same token as "ab". For a text of blanks
        // alone the search gives npos, which plus 1 is 0, so the token is empty.
        token.erase(token.find_last_not_of(U' ') + 1);
        if (std::ranges::find(tokens, token) == tokens.end()) tokens.push_back(std::move(token));
    };
    if (!value->is_array()) err_signal(err::domain);
    if (value->rank() > 1) err_signal(err::rank);
    if (!value->is_nested())
        add(value);
    else
        for (word i = 0; i < value->item_count(); ++i) add(value->data<held>()[i].get());
    return tokens;
}

apl_thread* holder_of(const std::u32string& token) {
    const auto use = in_use.find(token);
    return use == in_use.end() ? nullptr : use->second.holder;
}

bool are_free(const token_list& tokens) { return std::ranges::none_of(tokens, holder_of); }

void forget_if_unused(const std::u32string& token) {
    const auto use = in_use.find(token);
    if (use != in_use.end() && !use->second.holder && use->second.waiters.empty()) in_use.erase(use);
}

void take(apl_thread& thread, token_list tokens) { // all or none, also when memory is short
    // Whatever may run out of memory comes first; setting the holders and moving the texts into
    // reserved room can't fail. The pointers in `uses` stay valid while the map grows.
    thread.holds.reserve(thread.holds.size() + tokens.size());
    std::vector<token_use*> uses;
    for (const std::u32string& token : tokens) uses.push_back(&in_use[token]);
    for (token_use* const use : uses) use->holder = &thread;
    std::ranges::move(tokens, std::back_inserter(thread.holds));
}

void leave_queues(apl_thread& thread) {
    for (const std::u32string& token : thread.wanted_holds) {
        if (const auto use = in_use.find(token); use != in_use.end()) use->second.waiters.remove(&thread);
        forget_if_unused(token);
    }
}

void offer(const std::u32string& token) {
    const std::list<apl_thread*>& waiters = in_use[token].waiters;
    // The queue is in order of arrival, but a thread that wants A and B while B is held is passed
    // over for a later one that wants only A.
    const auto first = std::ranges::find_if(waiters, [](const apl_thread* t) { return are_free(t->wanted_holds); });
    if (first == waiters.end()) return forget_if_unused(token);
    apl_thread& heir = **first;
    // Takes a copy, because was_granted still needs wanted_holds. The heir has to be the holder
    // before it leaves the queues, or its entries could be dropped as unused.
    take(heir, heir.wanted_holds);
    leave_queues(heir);
    thr_wake(heir);
}

// The tokens come by value since callers pass the thread's own lists, and thread.holds shrinks
// here. Those it doesn't hold are ignored.
void release(apl_thread& thread, token_list tokens) {
    std::erase_if(tokens, [&](const std::u32string& token) { return holder_of(token) != &thread; });
    for (const std::u32string& token : tokens) {
        in_use[token].holder = nullptr;
        std::erase(thread.holds, token);
    }
    // Offered only when all are free, so that a waiter that wants two of them finds both.
    for (const std::u32string& token : tokens) offer(token);
}

// A thread never waits for what it holds itself: that would be a deadlock.
bool was_granted(const apl_thread& thread) {
    // The first token speaks for all, as they are granted together.
    return !thread.wanted_holds.empty() && holder_of(thread.wanted_holds[0]) == &thread;
}

void give_up_holds(apl_thread& thread) {
    // The grant may have come before the thread could go on; then the tokens must go to others
    // instead of staying with it.
    if (was_granted(thread))
        release(thread, thread.wanted_holds);
    else
        leave_queues(thread);
    thread.wanted_holds.clear();
}

action wait_until_granted() {
    if (was_granted(thr_self())) return action::act_next_token;
    return thr_wait(thread_state::hold, wait_until_granted, {.cancel = give_up_holds});
}

// Whether the holders of the tokens, or those that they wait for, lead back to the running thread.
bool would_deadlock(const token_list& tokens) {
    std::unordered_set<const apl_thread*> met;
    for (std::vector<const token_list*> open{&tokens}; !open.empty();) {
        const token_list& wanted = *open.back();
        open.pop_back();
        for (const std::u32string& token : wanted) {
            const apl_thread* const holder = holder_of(token);
            // If this thread holds B and asks for A, whose holder waits for B, the way is A, that
            // holder, B, and back here. `met` keeps the search from going round in other circles.
            if (holder == &thr_self()) return true;
            if (holder && met.insert(holder).second) open.push_back(&holder->wanted_holds);
        }
    }
    return false;
}

} // namespace

answer<bool> thr_hold(const pocket* value, bool wait) {
    apl_thread& self = thr_self();
    token_list tokens = tokens_of(value);
    // This is the second request, after the wait. Without this test the thread would find its own
    // tokens taken.
    if (was_granted(self)) {
        self.wanted_holds.clear();
        return true;
    }
    const bool high_priority = thr_running()->priority == thread_record::high_priority;
    if (high_priority && !tokens.empty()) err_signal(err::domain, why::cannot_hold_within_callback);
    if (are_free(tokens)) {
        take(self, tokens);
        return true;
    }
    if (!wait) return false;
    if (!thr_can_switch() || would_deadlock(tokens)) err_signal(err::deadlock);
    self.wanted_holds = std::move(tokens);
    try {
        for (const std::u32string& token : self.wanted_holds) in_use[token].waiters.push_back(&self);
    } catch (...) {
        // Also right when only some queues were joined: removing a thread from a queue that it
        // isn't in does nothing.
        leave_queues(self);
        self.wanted_holds.clear();
        throw;
    }
    return wait_until_granted();
}

void thr_release_holds(const pocket* tokens) { release(thr_self(), tokens_of(tokens)); }

action thr_after_hold() {
    if (!thr_others_have_news() || !thr_can_switch()) return action::act_none;
    const action go = thr_wait(thread_state::end_hold, [] { return action::act_next_token; });
    // It waits for nothing, and is woken at once: it only gives up its turn.
    thr_wake(thr_self());
    return go;
}

void thr_release_all_holds(apl_thread& thread) { release(thread, thread.holds); }
void thr_forget_holds() { in_use.clear(); }

std::vector<held_token> thr_held_tokens() {
    std::vector<held_token> all;
    for (const apl_thread* holder : thr_all())
        for (const std::u32string& token : std::vector(holder->holds.rbegin(), holder->holds.rend())) {
            all.push_back({token, {holder->number}});
            for (const apl_thread* waiter : in_use[token].waiters) all.back().threads.push_back(waiter->number);
        }
    return all;
}

} // namespace zalvor
