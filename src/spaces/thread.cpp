/*
 * Makes thread records, lists and the table as heap pockets, zeroed past their head, and nests
 * them for a new workspace: reg.threads holds the table, which holds the list, which holds the
 * session's record.
 */
#include "spaces/thread.h"

#include "memory/heap/memory1.h"

#include <algorithm>

namespace zalvor {

namespace {

template <class Layout> Layout* new_thread_pocket(word more_slots = 0) {
    const std::int64_t words = words_in<Layout> + std::int64_t(more_slots);
    const auto p = static_cast<Layout*>(ws_alloc(words));
    std::fill(p->words() + words_in<pocket>, p->words() + words, 0);
    p->count = 1;
    p->type = frame_type(frame_kind::other, entry::thread_base);
    p->slots = Layout::held_words + more_slots;
    return p;
}

} // namespace

thread_record* thr_new_record() {
    const auto record = new_thread_pocket<thread_record>();
    record->name = pock_empty_text();
    return record;
}

// The layout has one slot already, so 3 slots ask for 2 more, and 0 counts as 1.
thread_list* thr_new_list(word slots) { return new_thread_pocket<thread_list>(std::max<word>(slots, 1) - 1); }

void thr_init_table() {
    temp_entry record{thr_new_record()};
    const auto session = record.value.as<thread_record>();
    session->state = thread_state::suspended;
    session->flags = thread_flag::focus;
    session->owns_objects = 1;

    temp_entry list{thr_new_list(1)};
    list.value.as<thread_list>()->first = record.give();

    const auto table = new_thread_pocket<thread_table>();
    table->first = list.give();
    table->next_number = 1;
    // The new table is complete before the old one is released.
    pock_release(reg.threads);
    reg.threads = table;
}

} // namespace zalvor
