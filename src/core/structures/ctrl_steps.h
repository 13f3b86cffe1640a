// What a control keyword does. That depends on the keyword that it links to, mostly the next one of its structure: see
// syntax/ctrl_match.h. In :If … :Else … :EndIf the :If links to the :Else, and jumps past that when its condition is
// false; the :Else links to the :EndIf, and jumps past that.
#pragma once

#include <cstdint>

namespace zalvor {

// In the names of the steps `jump` leads to the linked keyword, `jump_past` to the statement behind that, and `skip`
// behind the whole structure.
enum class ctrl_step : std::uint8_t {
    refused,
    // Up to jump_past the steps only say where the code goes on. ctrl.cpp takes them as a range: keep them together.
    nothing,
    skip_when_true,
    enter_when_true, // before an :OrIf
    jump_past_when_false,
    clause_when_false, // before an :AndIf: past all of these, to the next clause
    marker_when_false, // before an :ElseIf: to its condition, behind the clause_end
    jump_when_false,
    skip_when_false,
    until_when_false, // before an :AndIf of an :Until: the loop goes on
    jump,
    jump_past,
    select_nothing, // a :Select without clauses
    skip,
    for_first,
    for_begin,
    for_each_begin,
    for_next,
    pop,
    pop_and_jump_past,
    select,
    case_,
    case_list,
    leave_function,
    go_to,
    continue_loop,
    leave_loop,
    trap_begin,
    trap_end,
    leave_clause,
    hold_begin,
    hold_end,
    with_begin,
    with_end,
    disposable_begin,
    disposable_end,
};

ctrl_step ctrl_step_of(unsigned keyword, unsigned linked);

} // namespace zalvor
