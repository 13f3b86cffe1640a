// What the program links with until its owners land: delete the line of what you define.
#include "core/dfn.h"
#include "core/exec.h"
#include "session/command.h"
#include "spaces/stack.h"

namespace zalvor {

void cmd_interpret_line() { err_signal(err::nonce); }
action ctrl_execute(unsigned, word, unsigned) { err_signal(err::nonce); }
answer<token_state> dfn_control_token(unsigned, word) { err_signal(err::nonce); }
void dfn_leave_frame() { err_signal(err::nonce); }
void dfn_localise_assigned() { err_signal(err::nonce); }
void dfn_swap_parked_frames(context_frame*) { err_signal(err::nonce); }
void err_record_location() {}
action exec_call_dfn() { err_signal(err::nonce); }
void exec_syntax_error_here() { err_signal(err::syntax); }
action si_branch() { err_signal(err::nonce); }
action si_evaluated_input(unsigned) { err_signal(err::nonce); }
action si_execute(unsigned) { err_signal(err::nonce); }
action si_function_step(unsigned) { err_signal(err::nonce); }
action si_statement_list_step(unsigned, bool, unsigned) { err_signal(err::nonce); }
answer<bool> trap_search(const apl_error&) { return false; }

} // namespace zalvor
