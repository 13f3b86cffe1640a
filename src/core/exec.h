// The executor: one loop driven by actions, the registers and flags of the running statement, and the routines that
// reduce a statement from right to left.
#pragma once

#include "codes/action.h"
#include "memory/layouts.h"
#include "codes/err.h"

namespace zalvor {

// Flags of the running statement. Frames save them whole.
struct exec_modes {
    std::uint8_t result_expected;       // 0   the context uses the value of what is applied next
    std::uint8_t statement_value;       // 1   the context uses the statement's value
    std::uint8_t current_single;        // 2   the value just read is one item of a strand
    std::uint8_t pending_single;        // 3   so is the value that waits
    std::uint8_t target;                // 4   ← was read: names and brackets to its left are targets
    std::uint8_t run_latent;            // 5
    std::uint8_t free_6, free_7;
    std::uint8_t traced;                // 8   the line shows its value
    std::uint8_t free_9, free_10;
    std::uint8_t function_expression;   // 11  a train, an operand or a function value is being formed
    std::uint8_t trace_into;            // 12
    std::uint8_t trace_refresh;         // 13
    std::uint8_t sticky_14;             // 14  kept (or-ed) when a frame is popped
    std::uint8_t branch_resume;         // 15
    std::uint8_t member_context;        // 16
    std::uint8_t monadic_call;          // 17
    std::uint8_t deep_resolution;       // 18  kept (or-ed) when a frame is popped
    std::uint8_t free_19[5];
};
static_assert(sizeof(exec_modes) == 24);

struct executor_state {
    exec_modes modes;
    word statement_offset;       // of the failing point, in the code pocket
    std::uint32_t returned;      // a value (1) or a function (2) from an unwound frame passes through the statement
    std::uint32_t line_status;   // hand-over of a prepared line
    std::uint32_t line_action;
    word line_offset;
    std::uint32_t return_mode;   // flags for the session loop
    bool latent_wanted;          // ⎕LX runs before the next line is read
    bool running;                // APL code runs, the session is not at its prompt
    unsigned derived_depth;      // nested applications of derived functions on the machine stack
};
extern executor_state exec;

inline void exec_restore_modes(const exec_modes& saved) { // when a frame goes
    const exec_modes now = exec.modes;
    exec.modes = saved;
    exec.modes.sticky_14 |= now.sticky_14;
    exec.modes.deep_resolution |= now.deep_resolution;
}

inline std::uint8_t*& token_pointer() { return reg.code.companion; }   // the next token; moves with the code

// The loop. Returns only to native code that asked for an answer (its re-entry frame was popped).
void exec_main_loop(std::uint32_t status, action first);
[[noreturn]] void exec_enter_main_loop();
action exec_immediate_loop(std::uint32_t flags);   // reads and prepares the next session line
action exec_start_line(std::uint32_t resume, std::uint32_t entry_action);

// What a token leaves behind.
enum class token_state : unsigned { next = 0, value = 1, function = 2, monadic_operator = 4, dyadic_operator = 5 };

// Reduction. While a function is applied the token pointer stands at the token that is read when the statement goes on:
// what runs as APL code comes back to that token with its value in the right-argument register.
//
// exec_finish_pending is called by the token that ends a phrase, the token pointer just left of its code byte. Afterwards
// the phrase's value is in the result register, or its function in the pending-function register, or both are empty.
// When it returns a transfer, the same token is read again later and finds the finished value waiting.
action exec_finish_pending();
action exec_end_of_statement();
action exec_form_strand(bool left_single, bool right_single, bool look_ahead);   // reg.result before reg.left
answer<token_state> exec_bind_dyadic_operator();   // the operator is in the pending-function register
action exec_bind_operator_operand();               // the pending function becomes the operand that an operator waits for
action exec_bind_axis();                           // f[k]
action exec_function_without_argument();
answer<token_state> exec_dotted_reference(int mode);
bool exec_more_segments();   // the value that comes is a segment of a dotted reference, and not the last one
bool exec_operator_waits();
bool exec_at_statement_start(const std::uint8_t* token);

// Application. from_executor: the call stands in the statement being reduced.
action exec_apply_function(bool from_executor);
void exec_check_result_given();
action exec_apply_from_loop();                     // an application that was put off

// Names.
symtab_entry* exec_name_entry(unsigned index);
answer<token_state> exec_eval_name(symtab_entry* entry, bool search); // search: also along ⎕PATH
answer<token_state> exec_special_name(special k);
action exec_call_function();
[[noreturn]] void err_value_error_name(const symtab_entry* entry);
[[noreturn]] void exec_syntax_error_here();

// Direct functions.
answer<token_state> dfn_control_token(unsigned reached, word link);
action exec_call_dfn();
void dfn_localise_assigned();

// Control structures: the value of the keyword's expression is in the right-argument register.
action ctrl_execute(unsigned code, word link, unsigned depth);

// Built-in functions written in APL. `id` numbers the source for good: it keys the functions kept in the workspace.
action exec_run_apl_source(unsigned id, const char* utf8_source);

} // namespace zalvor
