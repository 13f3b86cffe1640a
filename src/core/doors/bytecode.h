// The doors to the bytecode executor. It runs two kinds of code: what 400⌶ has compiled and stored in a function, and
// translations of code that runs often, of which no program can learn anything but that it is quicker.
#pragma once

#include "codes/event.h"
#include "core/exec.h"

namespace zalvor {

// While this isn't 0 no translation runs, so every line and every call takes place: for whoever watches them.
extern unsigned bc_watchers;

// The executor is at work, without frames: whatever it has called must not run APL code or change threads.
extern bool bc_running;

// A direct function that 400⌶ hasn't compiled, and whose translation hasn't been tried yet.
bool bc_is_untranslated(held function);

// The statement at the token pointer is about to begin. Runs it and those after it as far as their translation goes;
// act_none: nothing was done.
action bc_run_statement();

// Applies the direct or defined function in the function register without a frame, if that can be done. True: like a
// primitive it has left its answer in the result register.
answer<bool> bc_try_call();
bool bc_try_execute(); // the same for ⍎ of a text of numbers

// Goes on with f¨, whose frame is on top. True: it is complete, and its result in the result register.
answer<bool> bc_try_each();

// The same for operators that hand the answer of each call to the next one. All calls may be done, or some, or none:
// after act_none the operator does those that its frame still asks for.
action bc_try_power();  // f⍣n; before and afterwards the value so far is in the result register
action bc_try_until();  // f⍣g; its frame says what comes next: an answer to be taken is in the result register
action bc_try_reduce(); // f/ and f\; as f⍣n, but in the register for right arguments

// What space.name gives, not counted, when that takes no more than a look at the tables of a space. Else empty.
held bc_value_behind_dot(held space, held name);
symtab_entry* bc_variable_behind_dot(held space, held name); // whose array can be assigned to; null likewise

// Compiled functions. For a direct one `function` is the frame of its call, for a defined one the function itself,
// which is about to be called.
bool bc_runs_compiled(held function);
void bc_localise_call(); // localises the system variables of the defined function in the function register
action bc_start();       // the frame is on top; a defined function's arguments are in their registers
action bc_resume();      // the frame of its cells is on top, and what it waited for in the result register

void bc_forget_translations(); // lines have been marked, or the workspace is another
void bc_on_ws_event(ws_event event);

} // namespace zalvor
