// What the program links with until its owners land: delete the line of what you define.
#include "core/dfn.h"
#include "core/exec.h"
#include "session/command.h"
#include "spaces/stack.h"

namespace zalvor {

void cmd_interpret_line() { err_signal(err::nonce); }

} // namespace zalvor
