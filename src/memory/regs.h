// The places that the heap knows: interpreter registers, workspace-level globals and the temporaries chain.
// Whatever a routine holds across a call that may allocate stands in one of these or in a frame.
#pragma once

#include "memory/pocket.h"

#include <utility>

namespace zalvor {

struct pock_acc;

// Gives back the reference held in a slot word and stores 0 there; immediates and 0 are simply cleared.
void pock_release_pocket(held& h);
inline void pock_release(held& h) {
    if (h.is_pocket())
        pock_release_pocket(h);
    else
        h = {};
}
inline held pock_share(held h) { // one more reference to what h designates
    if (h.is_pocket()) ++h->count;
    return h;
}

// A register or a temporaries entry: a value with an address inside its pocket (it moves with the pocket) and the
// accessor that serves it.
struct slot {
    held value;
    std::uint8_t* companion = nullptr;
    pock_acc* accessor = nullptr;

    bool empty() const { return value.empty(); }
    bool is_pocket() const { return value.is_pocket(); }
    bool is(pocket_class kind) const { return value.is(kind); }
    pocket* get() const { return value.get(); }
    pocket* operator->() const { return value.get(); }
    explicit operator bool() const { return !value.empty(); }

    void release() {
        companion = nullptr;
        accessor = nullptr;
        pock_release(value);
    }
    void set(held owned) { // takes over a reference that the caller owns
        held old = std::exchange(value, owned);
        companion = nullptr;
        accessor = nullptr;
        pock_release(old);
    }
    void share(held from) { set(pock_share(from)); }
    void take(held& from) { set(std::exchange(from, held{})); }
    void take(slot& from) {
        from.companion = nullptr;
        from.accessor = nullptr;
        take(from.value);
    }
    held give() { // hands the reference to the caller
        companion = nullptr;
        accessor = nullptr;
        return std::exchange(value, held{});
    }
};
static_assert(sizeof(slot) == 24);

// The root set. Its layout is part of saved workspaces: append in the free words, never reorder. The numbers up to 10
// are those of the registers (register_at), the others those of the words.
struct register_block : pocket {
    slot code;                // 0   the line being run; the companion is the token pointer
    slot left;                // 1   left argument
    slot right;               // 2   right argument
    slot result;              // 3
    slot work;                // 4
    slot left_operand;        // 5   operands on their way into a defined operator; scratch elsewhere
    slot right_operand;       // 6
    slot spare[3];            // 7-9 work registers of the primitives
    slot axis;                // 10
    held name_table;          // 36  name table of the line being run
    held si_top;              // 37  top of the execution stack
    held scalar_zero;         // 38
    held scalar_one;          // 39
    held empty_numeric;       // 40
    word statement_offset;    // 41  in a file: of the running statement
    held error_value;         // 42  signalled value of the pending error
    held error_location;      // 43  where the latest error happened
    held small_integers;      // 44  nested vector of shared integer scalars
    word session_flags;       // 45  in a file: the executor's modes, one bit each
    held function;            // 46  the function being applied, or the one that waits
    held pending_function;    // 47  the function just read; the closure just made
    held current_table;       // 48  sentinel of the current space's symbol table
    held gui_objects;         // 49
    held parent_entry;        // 50  protects the parent while a symbol is inserted
    held name_being_inserted; // 51
    held threaded_pool;       // 52
    held system_names;        // 53  class-2 list: the entry of each system variable, by code
    held pool;                // 54  root of the pool of constants
    held constants;           // 55  class-2 list of the shared constants
    held empty_text;          // 56
    held free_57;
    held last_entry;          // 58  not counted: the entry that the latest lookup found
    held current_space;       // 59
    held session_variables;   // 60
    held workspace_variables; // 61
    held space_variables;     // 62
    held window_tables[8];    // 63-70  of the session manager; never saved
    held pinned_spaces;       // 71
    held result_function;     // 72
    held free_73;
    held address_map; // 74
    held free_75;
    held free_76;
    held layout;           // 77  the tree of the array being displayed
    held free_78[4];       // 78-81
    word compiler_control; // 82  not a pocket
    word checksum;         // 83  in a file: of its structure; 0: there is none
    held free_84[2];       // 84-85
    held threads;          // 86  the APL threads
    held free_87[2];
    held root_space; // 89
    held free_90[4];
    held pending_destructors; // 94
    held function_links;      // 95  to the files that they were fixed from
    held previous_space;      // 96
    held free_97;
    word unvisited_98;               // in a file: the checksum of its long arrays
    held root_name;                  // 99
    held builtin_sources;            // 100 functions made from built-in APL source
    held definition;                 // 101 lines of the definition being fixed
    held saved_line;                 // 102 value kept for the last prepared line
    held pending_triggers;           // 103
    held default_variables;          // 104 variable block for spaces made before any other exists
    held bound_program;              // 105 options of the latest program made from the workspace
    held com_substitutes[2];         // 106, 107 for values of other programs that have none here
    held com_served_spaces;          // 108 namespaces that other programs hold now; not saved
    held free_109[3];                // 109-111
    held segments;                   // 112 arrays that are kept outside the heap
    held shared_variables;           // 113 the chain of their cells
    held net_kept_values[2];         // 114, 115 instances and functions that .NET refers to
    held global_value;               // 116 kept for APL code, read and replaced by an I-beam
    held free_117[8];                // 117-124
    held long_chain, long_chain_end; // 125, 126 a long f¨¨¨… that is being read, and the cell with its f
    held hashed_arrays;              // 127 the chain of their cells
    word end;                        // 128
};
static_assert(sizeof(register_block) == 129 * 8);
static_assert(offsetof(register_block, si_top) == 37 * 8 && offsetof(register_block, empty_text) == 56 * 8);
static_assert(offsetof(register_block, address_map) == 74 * 8 && offsetof(register_block, previous_space) == 96 * 8);
static_assert(offsetof(register_block, root_space) == 89 * 8 && offsetof(register_block, global_value) == 116 * 8);

extern register_block reg;

constexpr unsigned register_count = 11;
inline slot& register_at(unsigned n) { return (&reg.code)[n]; }

// A pocket held by a routine: entered in the temporaries chain by its constructor, released and taken out by its
// destructor, on the normal road as on errors. Only ever a local variable.
struct temp_entry : slot {
    temp_entry* const link;

    temp_entry();
    explicit temp_entry(held owned) : temp_entry() { value = owned; }
    ~temp_entry();
    temp_entry(const temp_entry&) = delete;
    temp_entry& operator=(const temp_entry&) = delete;
};
extern temp_entry* ws_temps;
inline temp_entry::temp_entry() : link(std::exchange(ws_temps, this)) {}
inline temp_entry::~temp_entry() {
    pock_release(value);
    ws_temps = link;
}

// Shared constants, one more reference for the caller.
inline held pock_bool_zero() { return pock_share(reg.scalar_zero); }
inline held pock_bool_one() { return pock_share(reg.scalar_one); }
inline held pock_bool(bool b) { return b ? pock_bool_one() : pock_bool_zero(); }
inline held pock_empty_numeric() { return pock_share(reg.empty_numeric); }
inline held pock_empty_text() { return pock_share(reg.empty_text); }

word ws_register_refs(const pocket* p); // references from registers
void ws_clear_registers();              // all of them but `code`

// Calls f(address of an interior pointer, its pocket) for every register and temporaries entry, accessors included.
void ws_shift_slot_pointers(void (*f)(std::uint8_t*& interior, const pocket* of));

} // namespace zalvor
