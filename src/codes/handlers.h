// The handler table: which routine runs a primitive or system function. A handler reads reg.left, reg.right and
// reg.axis and leaves its answer in reg.result; the dispatcher releases the arguments.
//
// A ⎕ function goes into service by its row in codes/system_names.inc, a primitive by one in handler_table.cpp.
#pragma once

#include "codes/action.h"
#include "codes/token_codes.h"

#include <array>

namespace zalvor {

constexpr unsigned handler_count = first_system_operator; // primitives by token code, then system functions

struct handler_pair {
    handler monadic, dyadic;
};
extern const std::array<handler_pair, handler_count> handler_table;

// Niladic system names, by code. Their answer, if any, is in reg.result.
constexpr unsigned niladic_count = 64;
extern const std::array<handler, niladic_count> niladic_table;

action exec_stub_needs_left();  // SYNTAX ERROR: The function requires a left argument
action exec_stub_no_left();     // SYNTAX ERROR: The function does not take a left argument
action exec_stub_not_built();   // NONCE ERROR
action exec_stub_no_function(); // SYNTAX ERROR
action exec_stub_value_error();

// Of the workspace files: what the loop hands back when it has been asked to save, load or clear, and the last thing
// that a session does which is told to end.
action wsfile_run_action(action what);
void wsfile_continue_exit();

// Of the GUI's events.
action evt_callback_returned();      // the frame of a ⎕DQ or ⎕NQ is on top again
void evt_abandon_frame();            // or is about to be cut away
action evt_run_session_events();     // before a prompt
action evt_run_event_during_input(); // while it waits

// Of the editor.
bool ed_commands_wait(bool at_prompt);       // that can run now: some only do at a prompt
bool ed_run_queued_commands(bool at_prompt); // these, while the user's thread sleeps. False: there were none
enum class way_out {
    other_workspace,
    end,      // of the session
    continued // the end of the session, once the workspace has been saved as CONTINUE
};
bool ed_may_leave_workspace(way_out out); // asks about changed texts, and keeps them safe; false: the session stays

action ibeam_dispatch();                                            // runs the service n of n⌶
extern const handler op_sysop_search_start, op_sysop_search_resume; // ⎕R and ⎕S

} // namespace zalvor
