// Control structures: what keeps the state of loops, selections and traps, and how traps go on after an error.
#pragma once

#include "spaces/stack.h"

namespace zalvor {

// Structure frames hang on the frame of the function that runs them, innermost first: see context_frame::structures.
struct structure_frame : slots_frame {
    static constexpr unsigned frame_class = frame_kind::structure;
    static constexpr word holds_tokens = 1 << 20;   // in the type word of that of a :Hold
    unsigned depth() const { return entry_type(); } // nesting depth of the keyword within its function

    enum : unsigned { for_names, for_array, for_index, for_count }; // what :For keeps
};
bool ctrl_test(); // the condition in the right-argument register, which is released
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
    enum class kind { other, nothing, jump, jump_when_true, jump_when_false, next_item, exit };
    kind is = kind::other;
    ctrl_destination to = {};
};
ctrl_route ctrl_route_of(word keyword);

// An error trap of a :Trap or of an error guard. The error numbers are in the right-argument register; `link` is the
// place in the code where execution goes on.
void ctrl_trap_begin(word link, unsigned depth);
action ctrl_trap_catch(word link, unsigned depth); // the stack has been cut back to the function that set it
held ctrl_trap_visible_value(held trap);           // what ⎕TRAP shows of them; one reference for the caller

} // namespace zalvor
