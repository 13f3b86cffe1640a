// What the program links with until its owners land: delete the line of what you define.
#include "core/dfn.h"
#include "core/exec.h"
#include "session/command.h"
#include "spaces/stack.h"

namespace zalvor {

void cmd_interpret_line() { err_signal(err::nonce); }
answer<token_state> dfn_control_token(unsigned, word) { err_signal(err::nonce); }
void dfn_leave_frame() { err_signal(err::nonce); }
action dfn_branch_to_line(std::int64_t) { err_signal(err::nonce); }
unsigned dfn_current_line(dfn_frame*, word) { return 0; }
si_frame* dfn_home_frame(si_frame* frame, bool) { return frame; }
void dfn_park_frames(unsigned) { err_signal(err::nonce); }
unsigned exec_line_of_offset(const code_pocket* code, word offset) {
    unsigned line = 0;
    while (line + 1 < code->line_count() && const_cast<code_pocket*>(code)->lines()[line].offset() < offset) ++line;
    return line;
}
void dfn_localise_assigned() { err_signal(err::nonce); }
void dfn_swap_parked_frames(context_frame*) { err_signal(err::nonce); }
action exec_call_dfn() { err_signal(err::nonce); }
action exec_run_apl_source(unsigned, const char*) { err_signal(err::nonce); }
void exec_syntax_error_here() { err_signal(err::syntax); }

} // namespace zalvor
