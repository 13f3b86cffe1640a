// APL threads: records of what runs and what waits. The session's own thread always exists; the running one stands
// first.
#pragma once

#include "memory/layouts.h"

namespace zalvor {

struct thread_record : pocket {          // type word 0x5495, 44 words
    held saved_top;                      // 3
    word slots;                          // 4   21
    held code, names, pending_function;  // 5-7   registers while the thread waits
    held space;                          // 8
    held parent;                         // 9
    held waiters, waiter_positions;      // 10, 11
    held awaited;                        // 12
    held holds;                          // 13  tokens held
    held events;                         // 14
    held function, left, right;          // 15-17  what it is to run
    held delivered;                      // 18
    held name;                           // 19  ⎕TNAME
    held previous_space;                 // 20
    held diagnostics;                    // 21  ⎕DMX record
    held hidden_locals;                  // 22
    held future;                         // 23
    held selection, free_25;             // 24, 25
    word number;                         // 26
    word token;                          // 27
    word state;                          // 28
    word modes;                          // 29
    word mark;                           // 30
    word visible_frames, visible_locals; // 31, 32
    word owns_objects;                   // 33
    word free_34[3];
    word flags;    // 37
    word priority; // 38
    word free_39[3];
    word statement_offset; // 42
    word wake_time;        // 43

    static constexpr std::int64_t words_long = 44;
    static constexpr unsigned held_words = 21;
};
static_assert(sizeof(thread_record) == 44 * 8);

struct thread_list : pocket { // the table and its list share this head
    held link;
    word slots;
    held first; // table: the list; list: the running thread's record
    static constexpr unsigned held_words = 1;
};
struct thread_table : thread_list {
    held second;
    word next_number; // of the next thread
    static constexpr unsigned held_words = 2;
};

inline thread_record* thr_running() {
    return reg.threads.as<thread_list>()->first.as<thread_list>()->first.as<thread_record>();
}
void thr_init_table(); // the session's thread, in a new workspace

} // namespace zalvor
