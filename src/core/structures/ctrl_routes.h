// Where the keywords of the running code lead, for the executor and for the translation to bytecode.
#pragma once

#include "core/structures/ctrl_steps.h"
#include "memory/pocket.h"

#include <optional>

namespace zalvor {

// A keyword is given as the offset of its code byte in reg.code, as in ctrl_statement.h.

enum class ctrl_landing {
    at,        // the statement of the keyword runs
    past,      // the one after it
    in_clause, // the keyword is the clause_end of an :ElseIf or a :Case, whose condition runs
};
struct ctrl_destination {
    word keyword = 0; // 0: there is no destination
    ctrl_landing how = ctrl_landing::past;
};
struct ctrl_route {
    enum class kind {
        other,   // no route: only ctrl_execute knows what happens
        nothing, // the next statement runs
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

// The same for a keyword whose structure keeps nothing while it runs; a :For keeps its items. `link` is the keyword
// that it links to: see syntax/ctrl_match.h.
ctrl_route ctrl_plain_route(ctrl_step what, word link);
ctrl_destination ctrl_end_of_structure(word from); // past its last keyword
ctrl_destination ctrl_test_of_loop(word opener);   // of a :While or a :Repeat

} // namespace zalvor
