#include "spaces/thread.h"

#include "memory/heap/memory1.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr word thread_type = 0x5495;

template <class Layout> Layout* new_thread_pocket() {
    const auto p = static_cast<Layout*>(ws_alloc(words_in<Layout>));
    p->count = 1;
    p->type = thread_type;
    std::fill(p->words() + words_in<pocket>, p->words() + words_in<Layout>, 0);
    p->slots = Layout::held_words;
    return p;
}

} // namespace

void thr_init_table() {
    temp_entry record{new_thread_pocket<thread_record>()};
    auto session = static_cast<thread_record*>(record.get());
    session->name = pock_empty_text();
    session->owns_objects = 1;

    temp_entry list{new_thread_pocket<thread_list>()};
    static_cast<thread_list*>(list.get())->first = record.give();

    const auto table = new_thread_pocket<thread_table>();
    table->first = list.give();
    table->next_number = 1;
    pock_release(reg.threads);
    reg.threads = table;
}

} // namespace zalvor
