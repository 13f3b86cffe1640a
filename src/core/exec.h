// The executor: one loop driven by actions, the registers and flags of the running statement, and the routines that
// reduce a statement from right to left.
#pragma once

#include "codes/action.h"
#include "codes/apl_source.h"
#include "codes/err.h"
#include "memory/layouts.h"
#include "spaces/stack.h"

namespace zalvor {

// The loop. Returns only to native code that asked for an answer (its re-entry frame was popped).
void exec_main_loop(action first);
[[noreturn]] void exec_enter_main_loop();
action exec_immediate_loop(session_task task = session_task::read_line); // a line that is read is prepared to run

// What a token leaves behind.
enum class token_state : unsigned { next = 0, value = 1, function = 2, monadic_operator = 4, dyadic_operator = 5 };

// Reduction. While a function is applied the token pointer stands at the token that is read when the statement goes on:
// what runs as APL code comes back to that token with its value in the right-argument register.
//
// exec_finish_pending is called by the token that ends a phrase, the token pointer just left of its code byte.
// Afterwards the phrase's value is in the result register, or its function in the pending-function register, or both
// are empty. When it returns a transfer, the same token is read again later and finds the finished value waiting.
action exec_finish_pending();
action exec_finish_phrase(); // the same where the value will be looked at: cells in it are fetched
action exec_end_of_statement();
void exec_require_closed_groups(); // at the start of a statement, or of what a direct function tests
// A strand of reg.result and, to its right, reg.left. A `single` one is one item of it, as x is in x 2 3; any other
// gives its items, as 2 3 does. look_ahead: the constants and variables further to the left come in, too.
action exec_form_strand(bool left_single, bool right_single, bool look_ahead);
answer<token_state> exec_bind_operator();                // monadic or dyadic, in the pending-function register
answer<token_state> exec_read_operator(held definition); // one that was named through a space runs there
answer<token_state> exec_bind_dyadic_operator();         // likewise; its right operand has been read
action exec_bind_operator_operand(); // the pending function becomes the operand that an operator waits for
action exec_bind_axis();             // f[k]
// No value stands to the right of the function: it becomes an operand, or a part of a train.
action exec_function_without_argument();
enum class dotted_step {
    begin,
    after_function, // begin: the last segment is a direct function, which has been read
    resume,         // a segment that ran APL code has given its value
};
answer<token_state> exec_dotted_reference(dotted_step step);
bool exec_more_segments();  // the value that comes is a segment of a dotted reference, and not the last one
bool exec_operator_waits(); // what has been read begins with an operator: a function to its left is its operand
bool exec_at_statement_start(const std::uint8_t* token); // it is a ⋄, a { or what else stands before a statement

// Application. from_executor: the call stands in the statement being reduced.
action exec_apply_function(bool from_executor);
bool exec_needs_result();       // the context can do nothing without one
void exec_check_result_given(); // VALUE ERROR when there is none and the context needs one
action exec_apply_from_loop();  // an application that was put off
void exec_forget_transfer();    // the one just returned will not reach the loop, which checks them in debug builds

// Names.
symtab_entry* exec_name_entry(unsigned index);
answer<token_state> exec_eval_name(symtab_entry* entry, bool search); // search: also along ⎕PATH
answer<token_state> exec_special_name(special k);
action exec_call_function();
[[noreturn, gnu::cold]] void err_value_error_name(const symtab_entry* entry);
[[noreturn, gnu::cold]] void exec_syntax_error_here();

// Direct functions.
answer<token_state> dfn_control_token(unsigned reached, word link); // a brace, ⋄ or guard, and what that links to
action exec_call_dfn();
void dfn_localise_assigned();

// Control structures: the value of the keyword's expression is in the right-argument register. What a keyword's link
// leads to stands in syntax/ctrl_match.h.
action ctrl_execute(unsigned code, word link, unsigned depth);

// Built-in functions written in APL.
action exec_run_apl_source(apl_source id, const char* utf8_source);

// Leaving levels.
inline si_frame* const cut_to_suspension = nullptr; // gives up the latest suspended function, down to the one before
inline si_frame* const cut_everything = reinterpret_cast<si_frame*>(1);
void si_cut_back_to(si_frame* target);                  // pops what is above that frame, or what one of these two says
void si_cut_back_keeping_diagnostics(si_frame* target); // ⎕DMX stays what it is
void si_pop_other_frame();                              // the one on top, of the class frame_kind::other
void si_pop_localisation_frame();                       // the one on top: its names get their outer values back
void si_unwind_to_suspension(bool for_trap_expression); // pops down to a function that can stop, and suspends it
si_frame* si_error_cut_target(); // where an error shows, below the locked and built-in functions that it has to leave
void si_cut_back_on_error();     // to that frame
void si_cut_back_to_barrier();   // pops what the statement that failed has pushed
// What ran has given a function or operator, in the work register: the statement that waits applies or assigns it.
action si_return_value();
action si_finish_nested_value(); // the same for an ⍎ or ⎕, where it is in the result register

// Error traps.
void err_record_location();                       // where the error happened, for ⎕DMX and the display
answer<bool> trap_search(const apl_error& error); // false: nothing takes it

// Defined functions, branch, statements of a line, execute.
enum class line_step {
    call,           // of the function in the function register
    statement_done, // the last one of its line
    run_line,       // the one that the frame names, after a branch
    resume,         // a branch into a suspended function
    restart,        // the line at which the function on top has stopped
};
action si_function_step(line_step step);
void si_push_call();    // the frames of such a call, and no more
action si_leave_call(); // its result, if any, is in the result register
action si_branch();
action si_return_to_caller(std::uint32_t header_flags); // of a function whose call has ended
void si_check_valence(std::uint32_t header_flags);
// What each stands for is told in execute.cpp.
enum class execute_mode : word { plain, line_ended, value_required, shy_value_required, outer_context };
action si_execute(execute_mode mode);
action si_evaluated_input(); // ⎕ asks for a line
action si_finish_evaluated_input();

// The next action after an error: a trap's continuation, or the return to the session.
action err_handle_signal(const apl_error& error);
action err_handle_any(apl_error error); // the same, whatever goes wrong meanwhile

} // namespace zalvor
