// The execution stack: a chain of frames, newest first, that records every evaluation in progress and what must be
// put back when it ends. A frame's class says how it is popped, its entry type what it stands for.
#pragma once

#include "codes/action.h"
#include "codes/err.h"
#include "memory/frame_words.h"
#include "memory/layouts.h"
#include "spaces/modes.h"

#include <cstddef>
#include <string>

namespace zalvor {

struct si_frame : pocket {
    held link; // 3  next lower frame

    unsigned frame_class() const { return record_class(this); }
    unsigned entry_type() const { return record_entry(this); }
    bool is(unsigned entry) const { return whole_type() == frame_type(frame_kind::other, entry); }
    bool is_context(unsigned entry) const { return whole_type() == frame_type(frame_kind::context, entry); }
    void set_entry_type(unsigned t) { type = (type & ~word(0xFF0)) | word(t) << 4; }
    si_frame* below() const { return link.as<si_frame>(); }
};

struct argument_frame : si_frame { // class 2, 12 words
    held left, right, function;    // 4-6
    word bracket;                  // 7  offset of the closing bracket that opened the group; 0 elsewhere
    word statement_offset;         // 8
    exec_modes modes;              // 9-11
};
static_assert(sizeof(argument_frame) == 12 * 8);
static_assert(offsetof(argument_frame, left) == argument_word::left * sizeof(word));
static_assert(offsetof(argument_frame, function) == argument_word::function * sizeof(word));

// Where a call stands in its lines: in which statement of which line, counted from 1. 0: it has come to the line from
// the one above, and nothing there has run yet.
struct line_place {
    std::uint16_t line, statement;
    auto operator<=>(const line_place&) const = default;
};

struct context_frame : si_frame { // class 3, 26 words
    held parked;                  // 4   under an ⍎ in an outer scope: the frames put aside until it ends
    word line;                    // 5   current line of the called function; execute: its mode
    held function;                // 6   the called function
    held code;                    // 7   of the caller, like all that follows
    word token;                   // 8   offset in the code
    held names;                   // 9
    std::uint32_t runs_bytecode;  // 10
    line_place stopped_at;        //     of a suspended call, which may go on in another line
    held pending_function;        // 11
    held space;                   // 12
    word monitor[4];              // 13-16
    word tracer;                  // 17  see core/functions/stepping.h: the low byte numbers who shows the call
    held source;                  // 18  name table of the called function
    held structures;              // 19  what its control structures keep: see core/structures/ctrl_frames.h
    exec_modes modes;             // 20-22
    held previous_space;          // 23
    word statement_offset;        // 24
    word in_named_space;          // 25  execute with a left argument

    static constexpr word followed = 1 << 8; // in `tracer`: it stops before each line
};
static_assert(sizeof(context_frame) == 26 * 8);
static_assert(offsetof(context_frame, parked) == context_word::parked * sizeof(word));
static_assert(offsetof(context_frame, code) == context_word::code * sizeof(word));
static_assert(offsetof(context_frame, names) == context_word::names * sizeof(word));
static_assert(offsetof(context_frame, space) == context_word::space * sizeof(word));
static_assert(offsetof(context_frame, structures) == context_word::structures * sizeof(word));
static_assert(offsetof(context_frame, previous_space) == context_word::previous_space * sizeof(word));

struct local_entry {
    held name, value;
    word flags; // the low half: what the name was; the high half is ours, and saved workspaces keep it:

    // In the first entry of the frame of a :Trap or an error guard: its depth, and where its code goes on.
    static constexpr word trap_mark = word(1) << 63;
    static constexpr unsigned trap_depth_shift = 32, trap_link_shift = 40;
};
struct local_frame : si_frame { // class 4: names that a call localised
    word entries;               // 4
    held space, previous_space; // 5, 6
    local_entry* begin() { return reinterpret_cast<local_entry*>(this + 1); }
    local_entry* end() { return begin() + entries; }
};
static_assert(sizeof(local_frame) == local_word::first_entry * sizeof(word));
static_assert(sizeof(local_entry) == local_word::entry_size * sizeof(word));

struct slots_frame : si_frame {               // most class-5 frames
    word slots;                               // 4  counted values that follow
    static constexpr unsigned held_words = 0; // their number; each kind of frame says its own
    held* begin() { return reinterpret_cast<held*>(this + 1); }
    held& operator[](unsigned i) { return begin()[i]; }
};

// A direct function as a value, and the frame of its call. Saved workspaces hold it: `spare`, `closure` and `spares`
// are a cache of ours, and may be empty in any frame that is not on a stack.
struct dfn_frame : slots_frame {   // class 5, entry 0x14, 31 words
    held code;                     // 5   holds the braces
    held caller_code;              // 6
    held names;                    // 7
    held caller_names;             // 8
    held alpha, omega;             // 9, 10
    held alpha_alpha, omega_omega; // 11, 12
    held parent;                   // 13  frame of the enclosing direct function, when it runs the same code
    held caller_pending;           // 14
    held name;                     // 15  entry under which it was called
    held spare;                    // 16  chain of frames that wait for the next calls of this function
    held closure;                  // 17  the value of which this frame is a call; empty: it is the value itself
    held bytecode;                 // 18
    held stamp;                    // 19  who fixed it and when
    word body;                     // 20  offset of the first statement's delimiter
    word caller_token;             // 21
    word bytecode_entry;           // 22
    word depth;                    // 23  lexical
    word resume;                   // 24  offset of the statement to resume at, or 0
    word caller_statement;         // 25
    word flags;                    // 26
    exec_modes caller_modes;       // 27-29
    std::uint32_t spares;          // 30  length of that chain
    std::uint32_t scope_depth;     //     frames in the chain of parents, this one included

    static constexpr std::int64_t words_long = 31;
    static constexpr word type_word = 0x5145, held_words = 15;
    enum kind : unsigned { function = 2, monadic_operator = 4, dyadic_operator = 5 };
    enum flag : word {
        kind_mask = 7,
        followed = 1 << 3,         // it stops before each line; bits 8 to 15 number who shows the call
        borrowed_parent = 1 << 16, // a function defined on its own sees the names of this caller
        brought_names = 1 << 17,   // the call made names visible that its caller doesn't see
        path_mode = 3 << 18,       // whether ⎕PATH finds it: 0 no, 1 yes
        path_default = 1 << 18,
        level = 1 << 20,          // the call is suspended
        produced_value = 1 << 21, // the statement that runs is the last one: it gives the result
        taking_guard = 1 << 22,
        tail_caller = 1 << 23, // only waits for a function inside it: no level of the state indicator
        runs_bytecode = 1 << 24,
        alpha_is_function = 1 << 25,
        has_stops = 1 << 26,
        builtin = 1 << 27,
        left_is_function = 1 << 28, // what the operands were when the operator was compiled
        right_is_function = 1 << 29,
        shares_code = 1 << 30, // with its caller
        has_error_guard = 1u << 31,
    };
    unsigned kind_of() const { return flags & 7; }
};
static_assert(sizeof(dfn_frame) == 31 * 8);

template <class F = si_frame> F* si_top() { return reg.si_top.as<F>(); } // ask again after every allocation
inline bool is_dfn(held h) { return h.is_pocket() && h->whole_type() == dfn_frame::type_word; }
inline bool is_tfn(held h) { return h.is(pocket_class::function); }

// Levels: the frames of calls, whatever kind of code runs in them. Ask here, not for a kind of frame.
inline bool si_is_direct_level(const si_frame* f) { return is_dfn(f); }
inline bool si_is_defined_level(const si_frame* f) {
    return f->is_context(entry::running) || f->is_context(entry::suspended);
}
inline bool si_is_level(const si_frame* f) { return si_is_direct_level(f) || si_is_defined_level(f); }
inline bool si_is_suspended(const si_frame* f) {
    if (is_dfn(f)) return static_cast<const dfn_frame*>(f)->flags & dfn_frame::level;
    return f->is_context(entry::suspended);
}

// In the type word of a level that is suspended only while the session runs a trap's expression. A setting can switch
// off the traps below suspended levels; those below such a level stay in force.
constexpr word suspended_by_session = word(1) << 17;

// What lies below such a frame belongs to somebody else: to the parent thread, to native code, to nobody.
inline bool si_begins_stack(const si_frame* f) {
    if (f->frame_class() != frame_kind::other) return f->frame_class() == frame_kind::bottom;
    const unsigned e = f->entry_type();
    return e == entry::thread_base || e == entry::call_in || e == entry::reentry;
}

void si_push(si_frame* frame); // links a new frame on top
void si_drop_top();            // unlinks the top frame and releases it
void si_drop_emptied_top();    // the same for a frame whose values have been taken out

// Releases a word of a frame, which rarely holds the last reference to anything.
inline void si_release_shared(held& h) {
    constexpr word never_last = 4; // no kind of pocket goes before its count falls below this
    if (h.is_pocket() && h->count >= never_last) {
        --h->count;
        h = {};
    } else {
        pock_release(h);
    }
}

// The running code, its name table and its modes move into a context_frame on top, and come back from there.
void si_push_function_frame(unsigned entry_type);
void si_pop_function_frame();
// The same for the left, right and function registers, in an argument_frame.
void si_push_arg_frame(unsigned entry_type = entry::none);
void si_pop_arg_frame();
// Makes the frame's space the current one again, before the frame is popped: si_pop_function_frame doesn't do it.
void si_restore_frame_space(context_frame* frame);
enum class context_kind { session, evaluated_input, execute, function }; // a suspension counts as the session
context_kind si_context_kind(si_frame* frame);
si_frame* si_nearest_function_level(si_frame* frame); // null: a line of the session or of ⎕ input comes first
std::u16string si_function_name(held function);       // of a defined or direct function; empty when it has none

// Small frames through which native code keeps values on the stack. `extra_words` follow those of a slots_frame, and
// the first `slots` of them hold values.
slots_frame* pock_push_frame(unsigned entry_type, unsigned extra_words, unsigned slots);
template <class Frame> Frame* pock_push_frame(unsigned entry_type, unsigned trailing_words = 0) {
    constexpr unsigned own_words = words_in<Frame> - words_in<slots_frame>;
    static_assert(Frame::held_words <= own_words);
    return static_cast<Frame*>(pock_push_frame(entry_type, own_words + trailing_words, Frame::held_words));
}
struct holding_frame : slots_frame {
    held value;
    static constexpr unsigned held_words = 1;
};
void pock_push_hold(slot& s); // the slot's value waits on top of the stack, and the slot is empty
void pock_pop_hold(slot& s);
local_frame* pock_new_entry_table(unsigned entries); // not on the stack
void si_push_local_frame(unsigned entries);          // to be filled by si_localise_name and shadow_localise_sysvar
void si_localise_name(unsigned index, held value, name_class as, pocket_list* names);

} // namespace zalvor
