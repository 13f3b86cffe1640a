// APL threads as the heap knows them: a record for each, which holds its registers while another one runs. The
// session's own thread always exists; the running one stands first. core/threads/ runs them.
#pragma once

#include "memory/layouts.h"

namespace zalvor {

// What a thread does or waits for; core/threads/queries.cpp has the names that the user sees.
enum class thread_state : word {
    pending = 13,
    initialising = 14,
    defined_function = 15,
    direct_function = 16,
    suspended = 17, // or idle in the session
    in_dq = 18,
    tsync = 19,
    exiting = 20,
    hold = 21,
    end_hold = 22,
    delay = 23,
    woken_from_delay = 24,
    native_call = 25,
    called_processor = 26,
    called_control = 27,
    awaiting_request = 28,
    tget = 29,
    tget_satisfied = 30,
    tsync_satisfied = 31,
    dotnet_property = 80,
    dotnet_method = 81,
    dotnet_event = 82,
    base_call = 83,
    future = 84,
    compiled_function = 85,
    dotnet_enumerator = 86,
    data_binding = 87,
};

namespace thread_flag {
enum : word {
    masks_interrupts = 0x01,
    children_mask_interrupts = 0x02,
    switch_requested = 0x08,
    focus = 0x10, // the session shows it
    parks = 0x20, // it awaits requests when its function has ended
    paused = 0x40,
    interrupted = 0x80, // as soon as it runs again
    no_triggers = 0x100,
    never_switched = 0x200,
};
}

struct thread_record : pocket {         // type word 0x5495, 44 words
    held saved_top;                     // 3
    word slots;                         // 4   how many held words follow
    held code, names, pending_function; // 5-7   registers while the thread waits
    held space;                         // 8
    held pending_triggers;              // 9   those that its statements have caused: registers too
    held ancestry;                      // 10  frames that its parent had when it was made
    held out_of_scope;                  // 11  localisation frames whose names it doesn't see just now
    held awaited;                       // 12  results that ⎕TSYNC has so far
    held pending_destructors;           // 13
    held events;                        // 14
    held function, left, right;         // 15-17  registers too
    held delivered;                     // 18  values for ⎕TGET
    held name;                          // 19  ⎕TNAME
    held previous_space;                // 20
    held diagnostics;                   // 21  ⎕DMX record
    held hidden_locals;                 // 22  localisation frames that its parent made later
    held future;                        // 23
    held axis, result;                  // 24, 25  registers too
    word number;                        // 26
    word token;                         // 27  offset in the code
    thread_state state;                 // 28
    word free_29[4];
    word owns_objects; // 33  whether it has GUI objects, which go to its parent when it ends
    word free_34[3];
    word flags;    // 37  thread_flag
    word priority; // 38
    word free_39[2];
    word substitute_user;  // 41  for component files; 0: none
    word statement_offset; // 42
    word free_43;

    static constexpr unsigned held_words = 21;
    static constexpr word high_priority = 255; // of a callback that nothing may interleave with
};
static_assert(sizeof(thread_record) == 44 * 8);

struct thread_list : pocket { // the table and its list share this head
    held link;
    word slots;
    held first; // table: the list; list: the running thread's record, and the others behind it
    static constexpr unsigned held_words = 1;

    held* begin() { return &first; }
    held* end() { return begin() + slots; }
    held& operator[](word i) { return begin()[i]; }
};
struct thread_table : thread_list {
    held token_values; // of the pool of ⎕TPUT
    word next_number;  // of the next thread
    static constexpr unsigned held_words = 2;
};

inline thread_table* thr_table() { return reg.threads.as<thread_table>(); }
inline thread_record* thr_running() { return thr_table()->first.as<thread_list>()->first.as<thread_record>(); }
void thr_init_table(); // the session's thread, in a new workspace

// Empty, with one reference for the caller.
thread_record* thr_new_record();
thread_list* thr_new_list(word slots);

} // namespace zalvor
