/*
 * Keeps one pool of numbered tokens with their values and lets APL threads take them or wait for
 * them. A request is tried against the pool first; if that can't serve it, the thread is entered
 * in `asking` and waits. Whoever puts tokens then serves the waiting threads itself and leaves the
 * values in `delivered`, where thr_tget_done finds them when the thread goes on. A thread's
 * `wanted_tokens` and its entries in `asking` describe the same request, so ask and stop_asking
 * change them together.
 */
#include "core/threads/token_pool.h"

#include "codes/ide_notices.h"
#include "codes/messages/general_messages.h"
#include "core/threads/queries.h"
#include "core/threads/slot_pool.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"

#include <algorithm>
#include <map>
#include <unordered_map>
#include <unordered_set>

namespace zalvor {

namespace {

using token_numbers = std::vector<std::int32_t>;

class token_pool {
  public:
    void put(const token_numbers& numbers, const slot& value) {
        ide_notice(notice::tokens);
        // Room for every number, zeros included, is made before the first token goes in, so the
        // loop needs no more of it.
        values_.make_room(numbers.size());
        for (const std::int32_t number : numbers) {
            if (number == 0) continue;
            // Without a given value a token carries its own magnitude: -5 gets 5. The number is
            // widened before std::abs, as the least int32 has no positive counterpart.
            temp_entry own{value ? pock_share(value.value) : pock_from_i64_as_float(std::abs(std::int64_t(number)))};
            // The list node is allocated here, apart from the queue, so that the splice below only
            // has to relink it.
            std::list<entry> added{{put_so_far_, 0}};
            // If the next line fails, it has changed nothing. Those behind it can't fail.
            std::list<entry>& queue = entries_[number];
            added.front().place = values_.keep(own.give());
            queue.splice(queue.end(), added);
            ++put_so_far_;
        }
    }

    // True for an empty request, and false for one with a 0, which put never stores.
    bool can_serve(const token_numbers& numbers) const {
        if (!std::ranges::all_of(numbers, [&](std::int32_t n) { return count(n) != 0 || is_standing(n); }))
            return false;
        if (numbers.size() == 1) return true;
        std::unordered_map<std::int32_t, word> asked;
        // Repeated numbers need as many tokens. With one 5 in the pool, a request for 5 5 counts
        // asked[5] up to 2, which exceeds 1, and fails; with a -5 there, both pass.
        return std::ranges::all_of(numbers, [&](std::int32_t n) { return is_standing(n) || ++asked[n] <= count(n); });
    }

    // Their values. Negative tokens are taken last: they may serve others first.
    held take(const token_numbers& numbers, unsigned rank) {
        if (numbers.empty()) return pock_empty_numeric();
        temp_entry values{pock_new(element_type::nested, rank, numbers.size())};
        // Take -5 5 with a single -5 in the pool: the 5 is served first by reading that token's
        // value, then the -5 itself is removed. The other way round nothing would be left for the
        // 5. Values still land at the index of their request.
        for (const bool negative : {false, true})
            for (std::size_t i = 0; i < numbers.size(); ++i)
                if ((numbers[i] < 0) == negative) values->items()[i] = take_one(numbers[i]);
        pock_simplify(values);
        return values.give();
    }

    token_numbers in_order() const {
        // Ages are unique, as each token put raises put_so_far_ by one, so the map loses none and
        // sorts them by arrival.
        std::map<word, std::int32_t> by_age;
        for (const auto& [number, queue] : entries_)
            for (const entry& e : queue) by_age[e.age] = number;
        token_numbers numbers;
        for (const auto& [age, number] : by_age) numbers.push_back(number);
        return numbers;
    }

  private:
    struct entry {
        word age, place;
    };
    std::unordered_map<std::int32_t, std::list<entry>> entries_; // none of them empty
    slot_pool values_{&thread_table::token_values, 0};
    word put_so_far_ = 0;

    word count(std::int32_t number) const {
        const auto found = entries_.find(number);
        return found == entries_.end() ? 0 : found->second.size();
    }
    // Its negative is there, which serves for it and stays.
    bool is_standing(std::int32_t number) const { return number > 0 && count(-number) != 0; }

    // The caller must have had can_serve agree, since this takes the front of a queue without
    // looking whether there is one. Between a positive token and its standing negative, the older
    // serves: with -5 of age 3 and 5 of age 7, a request for 5 reads the value of -5 and both
    // stay.
    held take_one(std::int32_t number) {
        ide_notice(notice::tokens);
        if (is_standing(number)) {
            const entry& standing = entries_[-number].front();
            // The count is tested first because entries_[number] would otherwise add an empty
            // queue.
            if (count(number) == 0 || standing.age < entries_[number].front().age)
                return pock_share(values_[standing.place]);
        }
        std::list<entry>& queue = entries_[number];
        const held value = values_.give_back(queue.front().place);
        queue.pop_front();
        // Keeps the rule that no queue in entries_ is empty, on which take_one's front() relies.
        if (queue.empty()) entries_.erase(number);
        return value;
    }
};

token_pool pool;

// Who waits for a token, whatever its sign.
std::unordered_map<std::int64_t, std::unordered_set<apl_thread*>> asking;
std::int64_t magnitude(std::int32_t number) { return std::abs(std::int64_t(number)); }

// Works on a thread that asks for nothing, or whose tokens are only partly entered in `asking`.
// For 5 5 the first round may remove the whole entry, and the second then finds none.
void stop_asking(apl_thread& thread) {
    for (const std::int32_t number : std::exchange(thread.wanted_tokens, {})) {
        const auto threads = asking.find(magnitude(number));
        if (threads == asking.end()) continue;
        threads->second.erase(&thread);
        if (threads->second.empty()) asking.erase(threads);
    }
}

void ask(apl_thread& thread, token_numbers numbers) {
    stop_asking(thread); // a callback may ask while its thread waits for others, which it will ask for again
    thread.wanted_tokens = std::move(numbers);
    try {
        for (const std::int32_t number : thread.wanted_tokens) asking[magnitude(number)].insert(&thread);
    } catch (...) {
        // An insertion may fail halfway; this removes those already made, so no pointer to a
        // thread that isn't waiting stays behind.
        stop_asking(thread);
        throw;
    }
}

token_numbers numbers_given() {
    pock_require_array(reg.right);
    if (reg.right->rank() > 1) err_signal(err::rank);
    const std::vector<std::int64_t> given = pock_ints(reg.right);
    // A number outside int32 changes in the conversion and is refused: 4294967297 would become 1.
    if (std::ranges::any_of(given, [](std::int64_t n) { return n != std::int32_t(n); })) err_signal(err::domain);
    return {given.begin(), given.end()};
}

held as_vector(const token_numbers& numbers) {
    return pock_from_vector(element_type::int32, numbers.data(), numbers.size());
}

double time_out() {
    // 2147483.647 seconds, so that a count of thousandths still fits in an int32.
    constexpr double longest = INT32_MAX / 1000.0;
    if (reg.left.empty()) return -1;
    pock_require_array(reg.left);
    if (reg.left->item_count() != 1) err_signal(err::length, why::argument_must_be_single);
    local_acc seconds(reg.left, value_type::float64);
    seconds.next();
    // Written as a negation so that a NaN is refused too.
    if (!(seconds.float64 >= 0)) err_signal(err::domain, why::argument_must_be_positive);
    if (seconds.float64 > longest) err_signal(err::limit, why::left_argument_exceeds_longest_delay);
    return seconds.float64;
}

action give_if_wanted(held value) {
    reg.result.set(value);
    if (!exec.modes.result_expected) reg.result.release();
    return action::act_none;
}

// The wait's cancel handler: values may have been delivered to the thread already without its
// having picked them up, so they are released along with the request.
void give_up_tokens(apl_thread& thread) {
    stop_asking(thread);
    pock_release(thread.record()->delivered);
}

action take_or_wait(double waited);

// Its time may be over. Or a callback has run in it meanwhile, and may have put what it waits for.
action thr_tget_done() {
    stop_asking(thr_self());
    const held values = std::exchange(thr_running()->delivered, held{});
    return values ? give_if_wanted(values) : take_or_wait(thr_seconds_waited());
}

action take_or_wait(double waited) {
    const double seconds = time_out();
    token_numbers numbers = numbers_given();
    // The pool comes before the clock, so a time-out of 0 still takes what is there, and only then
    // gives the empty result.
    if (pool.can_serve(numbers)) return give_if_wanted(pool.take(numbers, reg.right->rank()));
    if (seconds >= 0 && waited >= seconds) return give(pock_empty_numeric());
    if (seconds < 0 && !thr_can_switch()) err_signal(err::deadlock); // nobody else gets to run, and so to put them
    ask(thr_self(), std::move(numbers));
    // With a time-out of 2 and 0.5 seconds waited already, 1.5 remain; -1 stands for no limit.
    const double left = seconds < 0 ? -1 : seconds - waited;
    const action waits = thr_wait(thread_state::tget, thr_tget_done, {.seconds = left, .cancel = give_up_tokens});
    thr_self().since -= waited; // so that thr_seconds_waited counts from the first of these waits
    return waits;
}

void serve_if_possible(apl_thread& thread) {
    if (thread.state() != thread_state::tget) return; // a callback runs in it
    if (thread.wanted_tokens.empty() || !pool.can_serve(thread.wanted_tokens)) return;
    // The waiting thread's own right argument gives the rank, as `reg` belongs to the thread that
    // puts.
    const held values = pool.take(thread.wanted_tokens, thread.record()->right->rank());
    thread.record()->delivered = values;
    stop_asking(thread);
    thr_set_state(thread, thread_state::tget_satisfied);
    thr_wake(thread);
}

// Of several who want the same token, the one whose turn comes first gets it.
void serve_waiting_threads(token_numbers put) {
    // A token is settled when nobody asks for its magnitude or the pool can no longer serve it;
    // then no thread need be looked at on its account.
    const auto is_settled = [](std::int32_t n) { return !asking.contains(magnitude(n)) || !pool.can_serve({n}); };
    // One token with one asker needs no walk through all threads.
    if (put.size() == 1 && !is_settled(put[0]) && asking[magnitude(put[0])].size() == 1)
        return serve_if_possible(**asking[magnitude(put[0])].begin());
    // Goes once round, starting behind the running thread, and stops early when no token put is
    // left unsettled. Only the last of `put` is tested, so settled ones before it may wait their
    // turn to be dropped.
    for (apl_thread* thread = thr_after(thr_self()); thread != &thr_self(); thread = thr_after(*thread)) {
        while (!put.empty() && is_settled(put.back())) put.pop_back();
        if (put.empty()) return;
        serve_if_possible(*thread);
    }
}

} // namespace

action thr_tget() { return take_or_wait(0); }

action thr_tput() {
    const token_numbers numbers = numbers_given();
    {
        const ws_uninterrupted whole; // or a thread could go on waiting for what is there
        pool.put(numbers, reg.left);
        serve_waiting_threads(numbers);
    }
    if (!exec.modes.result_expected) return action::act_none;
    std::vector<apl_thread*> satisfied = thr_all();
    std::erase_if(satisfied,
                  [](const apl_thread* t) { return !t->ready || t->state() != thread_state::tget_satisfied; });
    return give(thr_numbers_of(satisfied));
}

action thr_treq() {
    token_numbers wanted;
    // Numbers of threads that don't exist add nothing; tokens follow in the order of the threads
    // asked about.
    for (const std::int32_t number : numbers_given())
        if (const apl_thread* thread = thr_find(thread_id(number)))
            wanted.insert(wanted.end(), thread->wanted_tokens.begin(), thread->wanted_tokens.end());
    return give(as_vector(wanted));
}

action thr_quad_tpool() { return give(as_vector(pool.in_order())); }
std::vector<std::int32_t> thr_pool_tokens() { return pool.in_order(); }

void thr_empty_token_pool() {
    ide_notice(notice::tokens);
    pool = {};
    // Threads may keep their own wanted_tokens; stop_asking copes with their missing entries.
    asking.clear();
    pock_release(thr_table()->token_values);
}

} // namespace zalvor
