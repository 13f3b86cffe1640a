// The state indicator level by level: a level is a call of a defined or direct function.
#pragma once

#include "spaces/space.h"

#include <optional>
#include <string>
#include <vector>

namespace zalvor {

held si_function_of(si_frame* frame);       // the function that runs in a level's frame; not counted
space_record* si_home_space(held function); // where the function belongs

// A function that ends is still at its last line. A call that has stopped behind it, where an editor has taken lines
// away, has only to be left: its number is one more than the last, so that `→⎕LC` and `→⎕LC+1` do that.
unsigned si_line_of(const context_frame* call);

struct si_level { // good until the next allocation
    si_frame* frame;
    held function;
    unsigned line;
    bool suspended;
};
bool si_is_behind_lines(const si_level& level);
std::vector<si_level> si_levels(std::size_t most = SIZE_MAX); // innermost first; those of parent threads last

struct apl_thread;
std::vector<si_level> si_levels_of(const apl_thread& thread, std::size_t most = SIZE_MAX); // its own, running or not

struct running_space { // as in the registers; not counted
    held space, previous;
};
std::optional<running_space> si_runs_in(held function); // its latest call; none: it is not being called
held si_session_space();                                // where the lines run that the user types; not counted

// System names.
action si_quad_si();
action si_quad_xsi();
action si_quad_lc();
action si_quad_nsi();
action si_quad_rsi();
action si_quad_stack();
action si_quad_state();

// The same as services of ⌶.
action si_line_counts();      // ⎕LC of as many levels as are asked for
action si_stack_with_kinds(); // ⎕STACK, and what each row is

// The lines of )SI and )SINL: of all threads, each before the one that started it; or of one thread, with those of its
// parent threads below them.
std::vector<std::u16string> thr_si_display(bool with_names, apl_thread* only = nullptr);

struct si_line {
    std::u16string text;
    held function; // whose level it is, good until the next allocation; empty: it tells of something else
};
std::vector<si_line> thr_si_lines(apl_thread& of, std::size_t most); // the innermost ones
std::u16string thr_innermost_line(const apl_thread& of);             // the first of these, at any time: no pocket moves

} // namespace zalvor
