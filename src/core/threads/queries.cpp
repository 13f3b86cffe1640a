/*
 * Turns the scheduler's ring of threads and their records into APL arrays and into texts for
 * display. The handlers read their argument from the right register and give back a new array;
 * thr_states_ibeam fills the result register itself. The services for parking, interrupt masks and
 * priority change the running thread alone, and only after their argument has been checked. They
 * answer with the setting that was there before, so that APL code can put it back later.
 */
#include "core/threads/queries.h"

#include "codes/messages/general_messages.h"
#include "core/threads/lifetime.h"
#include "core/threads/view.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <unordered_map>

namespace zalvor {

namespace {

using enum thread_state;

// Remote editors get these texts, too, so even the odd ones stay: "⎕TYSNC", and "Ready to continue" for a ⎕TGET that
// still waits.
constexpr std::pair<thread_state, std::u16string_view> state_names[] = {
    {pending, u"Pending"},
    {initialising, u"Initializing"},
    {defined_function, u"Defined function"},
    {direct_function, u"Dfn"},
    {suspended, u"Suspended"},
    {in_dq, u"⎕DQ"},
    {tsync, u"⎕TSYNC"},
    {tsync_satisfied, u"⎕TYSNC"},
    {exiting, u"Exiting"},
    {hold, u":Hold"},
    {end_hold, u":EndHold"},
    {delay, u"⎕DL"},
    {woken_from_delay, u"TDwake"},
    {native_call, u"⎕NA"},
    {called_processor, u"Called to AP"},
    {called_control, u"Called to OCX"},
    {awaiting_request, u"Awaiting request"},
    {dotnet_method, u"Called .NET method"},
    {dotnet_property, u"Accessing .NET property"},
    {dotnet_event, u"Raising .NET event"},
    {tget_satisfied, u"⎕TGET"},
    {tget, u"⎕TGET (Ready to continue)"},
    {base_call, u":Base"},
    {future, u"finalizing a future"},
    {compiled_function, u"compiled function"},
    {dotnet_enumerator, u"getting a .NET enumerator"},
    {data_binding, u"databindnotify"},
};

std::int32_t single_integer() {
    return pock_require_numeric_singleton(reg.right.value, INT32_MIN, INT32_MAX, why::invalid_right_argument);
}

// Only bits inside the mask change, and the old ones inside it are returned. With flags 1010, mask
// 0110 and bits 0100, the flags become 1100 and the answer is 0010.
word thr_update_flags(word bits, word mask) {
    word& flags = thr_running()->flags;
    return std::exchange(flags, (flags & ~mask) | (bits & mask)) & mask;
}

} // namespace

held thr_numbers_of(std::span<apl_thread* const> threads) {
    // Thread numbers are unsigned with 32 bits, which int32 can't hold in full but a double holds
    // exactly; squeezing comes after that.
    temp_entry numbers{pock_new(element_type::float64, 1, threads.size())};
    std::ranges::transform(threads, numbers->data<double>(), &apl_thread::number);
    pock_squeeze_slot(numbers);
    return numbers.give();
}

action thr_quad_tnums() { return give(thr_numbers_of(thr_all())); }

action thr_quad_tcnums() {
    std::unordered_map<std::int64_t, std::vector<apl_thread*>> children_of;
    std::vector<apl_thread*> threads = thr_all();
    // A new thread is put right after the running one, so turns have the latest child first. When
    // 0 has started 1 and then 2, its turn order is 0 2 1, and reversed the children come out as 1
    // 2.
    std::ranges::reverse(threads);
    for (apl_thread* thread : threads)
        if (thread->parent) children_of[thread->parent->number].push_back(thread);
    std::vector<apl_thread*> found;
    // Children follow the order of the argument: a number without children, or of no thread, adds
    // nothing, and a repeated one repeats its children.
    for (const std::int64_t number : pock_ints(reg.right))
        if (const auto own = children_of.find(number); own != children_of.end())
            found.insert(found.end(), own->second.begin(), own->second.end());
    return give(thr_numbers_of(found));
}

action thr_states_ibeam() {
    constexpr word columns = 3;
    reg.result.set(pock_new_matrix(element_type::int32, thr_count(), columns));
    // This points into the workspace, as the records do, so the loop below must not allocate
    // there.
    std::int32_t* item = reg.result->data<std::int32_t>();
    for (const apl_thread* thread : thr_all())
        for (const word value : {word(thread->number), word(thread->state()), thread->record()->flags})
            *item++ = std::int32_t(value);
    return action::act_none;
}

action thr_parking_ibeam() {
    const bool parks = single_integer() != 0;
    if (thr_current_number() == 0) err_signal(err::domain);
    return give(pock_bool(thr_update_flags(parks ? ~word(0) : 0, thread_flag::parks) != 0));
}

action thr_end_servers_ibeam() { return give(pock_from_u64(thr_end_servers())); }

action thr_interrupt_mask_ibeam() {
    const word before =
        thr_update_flags(word(single_integer()), thread_flag::masks_interrupts | thread_flag::children_mask_interrupts);
    // The scheduler derives this from the flag only when a thread gets its turn; this one goes on
    // running, so it has to be set here, too.
    ws_interrupts_armed = !thr_self().has(thread_flag::masks_interrupts);
    return give(pock_from_u64(before));
}

action thr_label_ibeam() { return give(pock_from_wstr(thr_label(thr_self()))); }

action thr_priority_ibeam() {
    const word priority = word(single_integer());
    // High priority makes thr_can_switch refuse, so the thread keeps its turn until 0 is set
    // again.
    if (priority != 0 && priority != thread_record::high_priority) err_signal(err::domain);
    return give(pock_from_u64(std::exchange(thr_running()->priority, priority)));
}

std::u16string thr_label(const apl_thread& thread) {
    const std::u16string label = u"Tid:" + utf16_digits(thread.number);
    const held name = thread.record()->name;
    return name && name->item_count() != 0 ? label + u" (" + pock_to_u16(name.get()) + u")" : label;
}

// The order of the tests matters: the focus hides the state, and so does an empty stack. A state
// that the table lacks gives an empty text.
std::u16string_view thr_state_name(const apl_thread& thread) {
    if (thread.has(thread_flag::focus)) return u"Session";
    if (thr_top(thread)->frame_class() == frame_kind::bottom) return u"(no stack)";
    for (const auto& [state, name] : state_names)
        if (state == thread.state()) return name;
    return {};
}

std::u16string_view thr_pause_status(thread_id number) {
    const apl_thread* const thread = thr_find(number);
    if (!thread) return u"Terminated";
    return thread->has(thread_flag::paused) ? u"Paused" : u"Normal";
}

} // namespace zalvor
