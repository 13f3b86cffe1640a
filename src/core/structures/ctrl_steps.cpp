/*
 * Answers what a control keyword does from the pair of that keyword and the one it links to. The
 * pairs are written out as a list of rows, which the compiler spreads into a square table, so a
 * lookup at run time is two index operations with no search. Nothing here changes after
 * compilation, and no call has to come first. A pair without a row comes out as
 * ctrl_step::refused.
 */
#include "core/structures/ctrl_steps.h"

#include "codes/token_codes.h"
#include "syntax/keywords.h"

#include <array>

namespace zalvor {

namespace {

using enum control::keyword;
using control::clause_end;

// One row of the list. The keywords are held in a byte each, and as the rows are brace-initialised
// constants, a keyword code above 255 would not compile.
struct transition {
    std::uint8_t from, to;
    ctrl_step what;
};

// The order of a pair matters: an opener links forwards, a closer back. :While with :EndWhile
// gives jump_past_when_false, :EndWhile with :While gives jump. A plain :End takes its meaning
// from the opener it links to. Going back to a :While uses jump, since its condition must be
// tested again; going back to a :Repeat uses jump_past, as there is nothing to test. A loop's end
// links to in or in_each, not to for_. A clause that has run into clause_end before an :ElseIf
// skips the whole structure. go_to and return_ have no partner and stand paired with themselves.
constexpr transition transitions[] = {
    {if_, and_if, ctrl_step::clause_when_false},
    {if_, or_if, ctrl_step::enter_when_true},
    {if_, else_, ctrl_step::jump_past_when_false},
    {if_, end_if, ctrl_step::jump_past_when_false},
    {if_, clause_end, ctrl_step::marker_when_false},
    {if_, end, ctrl_step::jump_past_when_false},
    {and_if, and_if, ctrl_step::clause_when_false},
    {and_if, else_, ctrl_step::jump_past_when_false},
    {and_if, end_if, ctrl_step::jump_past_when_false},
    {and_if, end_while, ctrl_step::jump_past_when_false},
    {and_if, until, ctrl_step::skip_when_false},
    {and_if, clause_end, ctrl_step::marker_when_false},
    {and_if, end, ctrl_step::jump_past_when_false},
    {or_if, or_if, ctrl_step::enter_when_true},
    {or_if, else_, ctrl_step::jump_past_when_false},
    {or_if, end_if, ctrl_step::jump_past_when_false},
    {or_if, end_while, ctrl_step::jump_past_when_false},
    {or_if, until, ctrl_step::skip_when_false},
    {or_if, clause_end, ctrl_step::marker_when_false},
    {or_if, end, ctrl_step::jump_past_when_false},
    {else_if, and_if, ctrl_step::clause_when_false},
    {else_if, or_if, ctrl_step::enter_when_true},
    {else_if, else_, ctrl_step::jump_past_when_false},
    {else_if, end_if, ctrl_step::jump_past_when_false},
    {else_if, clause_end, ctrl_step::marker_when_false},
    {else_if, end, ctrl_step::jump_past_when_false},
    {else_, end_if, ctrl_step::jump_past},
    {else_, end_select, ctrl_step::pop_and_jump_past},
    {else_, end, ctrl_step::leave_clause},
    {else_, end_trap, ctrl_step::leave_clause},
    {else_, end_hold, ctrl_step::leave_clause},
    {end_if, if_, ctrl_step::nothing},
    {while_, and_if, ctrl_step::skip_when_false},
    {while_, or_if, ctrl_step::enter_when_true},
    {while_, end_while, ctrl_step::jump_past_when_false},
    {while_, until, ctrl_step::skip_when_false},
    {while_, end, ctrl_step::jump_past_when_false},
    {end_while, while_, ctrl_step::jump},
    {repeat, until, ctrl_step::nothing},
    {repeat, end_repeat, ctrl_step::nothing},
    {repeat, end, ctrl_step::nothing},
    {until, while_, ctrl_step::jump_when_false},
    {until, repeat, ctrl_step::jump_past_when_false},
    {until, until_and, ctrl_step::until_when_false},
    {until, until_or, ctrl_step::skip_when_true},
    {end_repeat, repeat, ctrl_step::jump_past},
    {for_, end_for, ctrl_step::for_first},
    {for_, end, ctrl_step::for_first},
    {in, for_, ctrl_step::for_begin},
    {in_each, for_, ctrl_step::for_each_begin},
    {end_for, in, ctrl_step::for_next},
    {end_for, in_each, ctrl_step::for_next},
    {select, else_, ctrl_step::select},
    {select, clause_end, ctrl_step::select},
    {select, end_select, ctrl_step::select_nothing},
    {select, end, ctrl_step::select_nothing},
    {case_, else_, ctrl_step::case_},
    {case_, clause_end, ctrl_step::case_},
    {case_, end_select, ctrl_step::case_},
    {case_, end, ctrl_step::case_},
    {case_, end_trap, ctrl_step::case_},
    {case_list, else_, ctrl_step::case_list},
    {case_list, clause_end, ctrl_step::case_list},
    {case_list, end_select, ctrl_step::case_list},
    {case_list, end, ctrl_step::case_list},
    {case_list, end_trap, ctrl_step::case_list},
    {clause_end, else_if, ctrl_step::skip},
    {clause_end, case_, ctrl_step::leave_clause},
    {clause_end, case_list, ctrl_step::leave_clause},
    {end_select, select, ctrl_step::pop},
    {end, if_, ctrl_step::nothing},
    {end, while_, ctrl_step::jump},
    {end, repeat, ctrl_step::jump_past},
    {end, in, ctrl_step::for_next},
    {end, select, ctrl_step::pop},
    {end, trap, ctrl_step::trap_end},
    {end, hold, ctrl_step::hold_end},
    {end, with, ctrl_step::with_end},
    {end, in_each, ctrl_step::for_next},
    {end, disposable, ctrl_step::disposable_end},
    {until_and, while_, ctrl_step::jump_when_false},
    {until_and, repeat, ctrl_step::jump_past_when_false},
    {until_and, until_and, ctrl_step::until_when_false},
    {until_or, while_, ctrl_step::jump_when_false},
    {until_or, repeat, ctrl_step::jump_past_when_false},
    {until_or, until_or, ctrl_step::skip_when_true},
    {go_to, go_to, ctrl_step::go_to},
    {return_, return_, ctrl_step::leave_function},
    {continue_, while_, ctrl_step::continue_loop},
    {continue_, repeat, ctrl_step::continue_loop},
    {continue_, in, ctrl_step::continue_loop},
    {continue_, in_each, ctrl_step::continue_loop},
    {leave, while_, ctrl_step::leave_loop},
    {leave, repeat, ctrl_step::leave_loop},
    {leave, in, ctrl_step::leave_loop},
    {leave, in_each, ctrl_step::leave_loop},
    {trap, else_, ctrl_step::trap_begin},
    {trap, clause_end, ctrl_step::trap_begin},
    {trap, end, ctrl_step::trap_begin},
    {trap, end_trap, ctrl_step::trap_begin},
    {end_trap, trap, ctrl_step::trap_end},
    {hold, else_, ctrl_step::hold_begin},
    {hold, end, ctrl_step::hold_begin},
    {hold, end_hold, ctrl_step::hold_begin},
    {end_hold, hold, ctrl_step::hold_end},
    {with, end, ctrl_step::with_begin},
    {with, end_with, ctrl_step::with_begin},
    {end_with, with, ctrl_step::with_end},
    {disposable, end, ctrl_step::disposable_begin},
    {disposable, end_disposable, ctrl_step::disposable_begin},
    {end_disposable, disposable, ctrl_step::disposable_end},
};

// Evaluated while compiling, so the table is constant data of one byte for each pair.
constexpr auto steps = [] {
    // The braces set every cell to zero, which is refused because that is the first enumerator. It
    // has to stay first, or pairs without a row would turn into some other step.
    std::array<std::array<ctrl_step, control::count>, control::count> table{};
    // The first index is the keyword that runs, the second its link. Were a pair listed twice, the
    // later row would win without a warning. A code of control::count or more would stop the
    // compilation here.
    for (const transition& t : transitions) table[t.from][t.to] = t.what;
    return table;
}();

} // namespace

// Both arguments must be below control::count, as neither is checked. For a keyword that is paired
// with itself, such as go_to, the caller passes the same code twice. The result may be refused,
// which the caller has to handle.
ctrl_step ctrl_step_of(unsigned keyword, unsigned linked) { return steps[keyword][linked]; }

} // namespace zalvor
