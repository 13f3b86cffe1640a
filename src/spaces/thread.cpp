#include "spaces/thread.h"

#include "memory/heap/memory1.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr word thread_type = 0x5495;

pocket* new_thread_pocket(std::int64_t words, word slots) {
    pocket* p = ws_alloc(words);
    p->count = 1;
    p->type = thread_type;
    std::fill_n(p->words() + 3, words - 3, 0);
    p->words()[4] = slots;
    return p;
}

} // namespace

void thr_init_table() {
    temp_entry record{new_thread_pocket(thread_record::words_long, 21)};
    auto session = static_cast<thread_record*>(record.get());
    session->name = pock_empty_text();
    session->owns_objects = 1;

    temp_entry list{new_thread_pocket(6, 1)};
    static_cast<thread_list*>(list.get())->first = record.give();

    held table = new_thread_pocket(8, 2);
    table.as<thread_list>()->first = list.give();
    table->words()[7] = 1; // the next thread's number
    pock_release(reg.threads);
    reg.threads = table;
}

} // namespace zalvor
