// Going through code line by line. A level that is followed stops before each of its lines and, if it is a defined
// function, once more before it returns. Whoever shows the stopped level says how to go on; nobody does at a terminal.
#pragma once

#include "core/threads/scheduler.h"

namespace zalvor {

enum class step : int {
    over, // the line runs, with all that it calls
    into, // it stops in the first function that the line calls
    out,  // on to the caller's next line
    on,   // until something else stops it
};

// The latest level of a thread that waits for a line, if it is suspended. Null: there is nothing to go on with.
si_frame* si_steppable_level(const apl_thread& thread);

// That level goes on. The session's loop takes the step in place of reading a line, when it comes round in that thread.
void si_ask_step(apl_thread& thread, step how);
void thr_resume_all();   // whatever is suspended or paused goes on
bool si_step_is_asked(); // of the running thread
action si_take_step();
bool si_has_stopped(); // for a step, since this was last asked

// The line that the session reads next stops in the functions that it calls.
void si_follow_next_line();
void si_start_followed_line();  // for the session's loop, before a line runs
void si_forget_followed_line(); // or when it was no line of APL
void si_end_steps();            // and before a line is read: stepping ends if no level is followed any more

// The number of whoever shows a level, or 0. It goes with the frame, and isn't saved.
constexpr unsigned most_level_tag = 255;
unsigned si_level_tag(const si_frame* level);
void si_set_level_tag(si_frame* level, unsigned tag);
void si_forget_steps(); // of a stack that was read from a file

// For the drivers of defined and direct functions. While nobody steps, this is all that is asked.
extern unsigned si_stepping;
void si_enter_followed_level(); // the level on top has just been called
bool si_is_followed(const si_frame* level);
bool si_is_passed_over(code_pocket* code, unsigned line); // it does nothing, and the user doesn't stop at such lines
[[noreturn]] void si_stop_for_step();

} // namespace zalvor
