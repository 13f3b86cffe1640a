// Control structures: what keeps the state of loops, selections and traps, and how traps go on after an error.
#pragma once

#include "spaces/stack.h"

#include <optional>

namespace zalvor {

struct structure_size {
    unsigned words, slots; // behind the frame's head; the first of them are counted values
};

// Structure frames hang on the frame of the function that runs them, innermost first: see context_frame::structures.
struct structure_frame : slots_frame {
    static constexpr unsigned frame_class = frame_kind::structure;
    static constexpr word holds_tokens = 1 << 20;     // in the type word of that of a :Hold
    static constexpr word disposes = 1 << 21;         // in that of a :Disposable
    static constexpr word fetches = 1 << 22;          // in that of a :For whose items come one by one
    static constexpr structure_size value_size{1, 1}; // of those that keep one value, like :Select
    unsigned depth() const { return entry_type(); }   // nesting depth of the keyword within its function
};
struct loop_frame : structure_frame {
    held names, array;  // or the source of its items
    word index, passes; // of a source: one more when the next item is there
    static constexpr structure_size size{4, 2};
};
structure_frame* ctrl_new_structure(unsigned depth, structure_size size); // empty, and hung nowhere yet
bool ctrl_acts_when_left(const structure_frame* structure);               // as :With and :Hold do

bool ctrl_test(); // the condition in the right-argument register, which is released
void ctrl_abandon_structures(context_frame* function); // of a thread that is killed: its frames go as they are
void ctrl_discard_structures(context_frame* function); // the function is left: spaces entered by :With are left too

// Where a keyword of the running code leads, as far as that doesn't depend on what the structure keeps.
enum class ctrl_landing {
    at,        // the statement of the keyword runs
    past,      // the one after it
    in_clause, // its statement, behind the marker that ends the clause before
};
struct ctrl_destination {
    word keyword = 0;
    ctrl_landing how = ctrl_landing::past;
};
struct ctrl_route {
    enum class kind {
        other,
        nothing,
        jump,
        jump_when_true,
        jump_when_false,
        exit,
        branch,
        begin_loop, // `to`: when there is no item
        next_pass,  // `to`: when there is one
        begin_selection,
        one_case, // `to`: when it is not the case
        case_list,
        begin_trap,
    };
    kind is = kind::other;
    ctrl_destination to = {};
    ctrl_destination afterwards = {};         // of a loop that is over; none: the next statement
    unsigned depth = 0;                       // of the structure that it is about
    std::optional<unsigned> leaves_from = {}; // first the structures of this depth and deeper are left
    bool ends_traps = false;                  // and the traps of `depth` and deeper
    bool over_each = false;                   // :InEach
};
ctrl_route ctrl_route_of(word keyword);

// An error trap of a :Trap or of an error guard. The error numbers are in the right-argument register; `link` is the
// place in the code where execution goes on.
void ctrl_trap_begin(word link, unsigned depth);
bool ctrl_has_traps(unsigned depth);               // the function on top, from that depth on
void ctrl_end_traps(unsigned depth);               // those
action ctrl_trap_catch(word link, unsigned depth); // the stack has been cut back to the function that set it
held ctrl_trap_visible_value(held trap);           // what ⎕TRAP shows of them; one reference for the caller

} // namespace zalvor
