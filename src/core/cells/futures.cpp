/*
 * Gives a value to code that still has to wait for it. Within an isolate, thr_spawn returns a
 * future cell that the new thread shares; when the thread ends, deliver puts the result or the
 * error into it and fut_signal wakes the threads listed in waiters. Users go through follow for
 * one value or settle for a whole array, and both lead to await if something is still under way.
 * After a wait the handler runs again from its start, so each handler must bear being repeated.
 * exec_deep_resolution tells whether arguments have to be searched for futures at all.
 */
#include "core/cells/futures.h"

#include "codes/messages/general_messages.h"
#include "codes/messages/tool_messages.h"
#include "core/cells/isolates.h"
#include "core/cells/resolve.h"
#include "core/doors/detour.h"
#include "core/errors/dmx.h"
#include "core/parse.h"
#include "core/threads/lifetime.h"
#include "memory/constants.h"
#include "memory/values/fsup.h"
#include "memory/values/heldlist.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "operators/op.h"
#include "spaces/space.h"

#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace zalvor {

namespace {

struct future_cell : pocket {
    held value;
    word thread; // number of the one that computes it
    word flags;
    held free_6[2];
    word error_number;
    held error_text;
    held error_location; // the lines of ⎕DM

    // has_value is not stored but added by state_of. So a state is 0 while under way, 5 with a
    // value, 1 without one, and 3 or 7 after a failure.
    enum flag : word { resolved = 1, failed = 2, has_value = 4 };
};
// Other code reaches these fields by word number, so the layout must agree with future_word.
static_assert(offsetof(future_cell, free_6) == future_word::first_free * sizeof(word));
static_assert(offsetof(future_cell, error_text) == future_word::error_text * sizeof(word));
static_assert(offsetof(future_cell, error_location) == future_word::error_location * sizeof(word));

// The key is the awaited thread, the value one that waits for it.
std::unordered_multimap<thread_id, thread_id> waiters; // for each thread that computes

bool is_future(held value) { return exec_is_cell(value) && value->subtype() == indirect::future; }

void fut_set_error(std::uint32_t number) {
    // Fetched anew at each use, because making the texts below allocates and may move the cell.
    const auto future = [] { return thr_running()->future.as<future_cell>(); };
    future()->flags |= future_cell::failed;
    future()->error_number = number;
    if (thr_running()->diagnostics.empty()) return;
    temp_entry lines{dmx_property_value(thr_running()->diagnostics.as<dmx_record>(), dmx_property::dm)};
    // The text joins the first two lines as "first: second". With fewer there is none, and
    // fut_reraise reports the failure without it.
    if (!lines->is_nested() || lines->item_count() < 2) return;
    const held text =
        pock_from_wstr(pock_to_u16(lines->items()[0].get()) + u": " + pock_to_u16(lines->items()[1].get()));
    future()->error_text = text;
    future()->error_location = lines.give();
}

action deliver(std::uint32_t error) {
    const auto future = thr_running()->future.as<future_cell>();
    // Any flag ends the state of being under way, so this is set even if the thread had no result;
    // follow then signals a value error.
    future->flags = future_cell::resolved;
    future->value = reg.result.give();
    if (error != 0) fut_set_error(error);
    return action::act_none;
}

// A listed thread may have ended or may be waiting for something else by now, so only those still
// waiting for a future are woken.
void fut_signal(apl_thread& ended) {
    const auto [first, last] = waiters.equal_range(ended.number);
    for (auto w = first; w != last; ++w)
        if (apl_thread* const waiter = thr_find(w->second); waiter && waiter->state() == thread_state::future)
            thr_wake(*waiter);
    waiters.erase(first, last);
}

constexpr thread_owner computing{deliver, fut_signal};

// One whose thread has been ended from outside, or stayed behind in another process, has failed.
word state_of(const future_cell* future) {
    if (future->flags != 0) return future->flags | (future->value ? word(future_cell::has_value) : 0);
    const apl_thread* const thread = thr_find(thread_id(future->thread));
    // The number alone isn't enough, as it may belong to an unrelated thread: the owner and the
    // future in its record must match too.
    const bool under_way = thread && thread->owner == &computing && thread->record()->future == held(future);
    return under_way ? 0 : future_cell::resolved | future_cell::failed;
}

[[noreturn]] void fut_reraise(const future_cell* future) {
    if (future->error_text.empty()) err_signal(err::future, why::future_has_no_value);
    err_signal(err::future, why::future_text_alone, pock_to_u16(future->error_text.get()));
}

// A future's value may be another future. False: the slot holds one that is still under way.
bool follow(slot& value) {
    while (is_future(value.value)) {
        // Keeps a long chain interruptible. The cell's pointer is taken only afterwards.
        ws_meet_interrupt();
        const auto future = value.value.as<future_cell>();
        const word state = state_of(future);
        if (state == 0) return false;
        if (state & future_cell::failed) fut_reraise(future);
        if (future->value.empty()) err_signal(err::value, why::future_has_no_value);
        // The slot moves one step along. For a future that holds a future that holds 7, two rounds
        // leave 7 in it; if the second is under way, the slot is left with that one, which is then
        // awaited.
        value.share(future->value);
    }
    return true;
}

action await(const future_cell* future, handler again) {
    if (!thr_can_switch()) err_signal(err::domain, why::cannot_wait_for_isolate_within_callback);
    const auto awaited = thread_id(future->thread);
    // A thread that waited for its own result would never be woken.
    if (awaited == thr_self().number) err_signal(err::deadlock);
    waiters.emplace(awaited, thr_self().number);
    return thr_wait(thread_state::future, again);
}

// From the last item, which tends to be the last that gets its value.
template <class Test> const future_cell* find_future(held within, Test wanted) {
    std::unordered_set<const pocket*> seen;
    for (std::vector<held> waiting{within}; !waiting.empty();) {
        const held next = waiting.back();
        waiting.pop_back();
        // Only a pocket with more than one holder can be reached twice, so the others needn't be
        // noted. This also ends the search in a cycle.
        if (!next.is_pocket() || next->is_plain() || (next->count > 1 && !seen.insert(next.get()).second)) continue;
        if (next->is_nested()) waiting.insert(waiting.end(), next->items(), next->items() + next->item_count());
        if (!is_future(next)) continue;
        if (wanted(next.as<future_cell>())) return next.as<future_cell>();
        // A future that wasn't wanted may still have a wanted one within its value.
        waiting.push_back(next.as<future_cell>()->value);
    }
    return nullptr;
}

// After a wait `again` runs, and must come back here.
action settle(slot& value, handler again) {
    const auto is_under_way = [](const future_cell* future) { return state_of(future) == 0; };
    // Waits for one future at a time; after each wait the search starts afresh, until none is
    // under way.
    if (const future_cell* const awaited = find_future(value.value, is_under_way)) return await(awaited, again);
    reg.work.take(value);
    PASS_ON(idx_traverse_slot_value(reg.work, action::act_none)); // none of them has to be waited for
    value.take(reg.work);
    return action::act_none;
}

bool any_in_workspace() {
    // A length of 0 marks the end of the heap, and only blocks with a negative length are
    // examined.
    for (pocket* p = ws_heap.start; p->length != 0; p = ws_after(p, p->block_words()))
        if (p->length < 0 && is_future(p)) return true;
    return false;
}

held variable_named() {
    if (!reg.right->is_character()) err_signal(err::domain);
    const symtab_entry* const entry = ns_lookup_dotted(pock_to_u16(reg.right.get()));
    if (!entry || entry->classified() != name_class::variable) err_signal(err::domain);
    return pock_share(entry->value);
}

action thr_spawn_future() {
    temp_entry future{exec_new_cell<future_cell>(indirect::future)};
    apl_thread& thread = thr_spawn_owned(&computing);
    thread.modes.result_expected = 1;
    // With the number stored next, this is the link that state_of checks from both sides.
    thread.record()->future = pock_share(future.value);
    future.value.as<future_cell>()->thread = thread.number;
    // From now on arguments are searched; fut_ws_event turns this off again.
    exec_deep_resolution = true;
    return give(future.give());
}

} // namespace

action thr_spawn() {
    const held operand = reg.function.as<code_cell>()->left;
    if (!exec_is_function(operand)) err_signal(err::syntax);
    // The operand belongs to the derived function, which is therefore held until the thread has
    // been started.
    const temp_entry derived{std::exchange(reg.function, pock_share(operand))};
    if (iso_is_current()) return thr_spawn_future();
    const thread_id number = thr_spawn_owned(nullptr).number;
    return exec.modes.result_expected ? give(pock_from_u64(number)) : action::act_none;
}

action thr_resolve_future() {
    // On a repeat the register already holds the future where follow stopped, so finished steps
    // aren't taken again.
    if (follow(reg.right)) return give(reg.right.give());
    return await(reg.right.value.as<future_cell>(), thr_resolve_future);
}

bool fut_are_within(held value) {
    return find_future(value, [](const future_cell*) { return true; });
}

action fut_settle_variable() {
    temp_entry value{pock_share(reg.right.value.as<symtab_entry>()->value)};
    PASS_ON(settle(value, fut_settle_variable));
    // Looked up again after settling. The swap leaves the old value in the temporary entry, which
    // releases it.
    const auto entry = reg.right.value.as<symtab_entry>();
    std::swap(entry->value, value.value);
    // A future may turn out to be a space, and then the name's class has to change with it.
    if (ns_is_space(entry->value)) entry->classify(name_class::space);
    return give(reg.right.give());
}

action fut_settle_operands() {
    // After a wait both operands are looked at again; one that has been replaced holds no futures
    // and is passed over.
    for (const auto which : {&code_cell::left, &code_cell::right}) {
        temp_entry operand{pock_share(si_top<detour_frame>()->function.as<code_cell>()->*which)};
        if (!fut_are_within(operand.value)) continue;
        PASS_ON(settle(operand, fut_settle_operands));
        std::swap(reg.function, si_top<detour_frame>()->function); // op_replace_operand works on the register
        op_replace_operand(which, operand.value);
        std::swap(reg.function, si_top<detour_frame>()->function);
    }
    return action::act_none;
}

// For callers that can't wait: a future still under way is an error here. The cell keeps its
// future, as only a shared copy is followed.
held fut_ready_value(slot& cell) {
    temp_entry value{pock_share(cell.value)};
    if (!follow(value)) err_signal(err::nonce);
    return value.give();
}

action fut_ibeam() {
    temp_entry items{variable_named()}, values, states, locations;
    if (reg.left.empty()) reg.left.set(ws_constant(constant::empty_reference));
    if (!is_future(items.value) && !ns_is_reference(items.value)) pock_require_array(items);
    // A single item is wrapped as a scalar, rank 0 with one item, so that the loop has one case.
    if (!items->is_array()) {
        pocket* const scalar = pock_new(element_type::nested, 0, 1);
        scalar->items()[0] = items.give();
        items.set(scalar);
    }
    values.set(op_nested_like(items));
    locations.set(op_nested_like(items));
    pock_new_like(states, element_type::int32, items);
    // For an empty array the one round fills the prototypes of values and locations, while states,
    // with no items, is left alone.
    for (word i = 0; i < std::max<word>(items->item_count(), 1); ++i) { // an empty array has its prototype
        const temp_entry item{pock_item_at(items, i)};
        const future_cell* const future = is_future(item.value) ? item.value.as<future_cell>() : nullptr;
        const auto or_default = [](held known) { return pock_share(known ? known : reg.left.value); };
        // The left argument stands in for what isn't known: the value of a future under way, or
        // the location where no error was recorded.
        values->items()[i] = or_default(future ? future->value : item.value);
        locations->items()[i] = or_default(future ? future->error_location : held{});
        if (i < states->item_count())
            states->data<std::int32_t>()[i] =
                future ? state_of(future) : future_cell::resolved | future_cell::has_value;
    }
    held_list report;
    for (temp_entry* part : {&values, &states, &locations}) {
        if ((*part)->is_nested()) pock_simplify(*part);
        report.push(*part);
    }
    return give(report.finish());
}

// Looking for futures in every argument is slow: that ends when the last one has gone.
void fut_ws_event(ws_event event) {
    if (event == ws_event::cleared) waiters.clear();
    // When idle, the heap is walked only while the flag is on; after a load it must be, since the
    // workspace may have brought futures along.
    if (event == ws_event::cleared || event == ws_event::loaded || (event == ws_event::idle && exec_deep_resolution))
        exec_deep_resolution = any_in_workspace();
}

} // namespace zalvor
