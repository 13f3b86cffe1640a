// Handlers of system functions and of the names that need no argument, for the handler table.
#pragma once

#include "codes/action.h"
#include "memory/values/pockutil.h"

namespace zalvor {

action sysfn_quad_ucs();
action sysfn_quad_dl();
action sysfn_vfi();
action sysfn_quad_shadow();

// Errors under program control.
action sysfn_quad_signal();
action sysfn_signal_message_ibeam(); // with a diagnostic text of the system's own

// Names without arguments.
action sysfn_alphabet(), sysfn_digits(), sysfn_accounting(), sysfn_terminal_controls(), sysfn_workspace_available(),
    sysfn_account_name(), sysfn_error_number(), sysfn_diagnostic_message(), sysfn_screen_size(), sysfn_thread_number(),
    sysfn_null(), sysfn_this(), sysfn_off(), sysfn_file_system_available(), sysfn_atomic_vector(),
    sysfn_underscored_alphabet(), sysfn_clear();

} // namespace zalvor
