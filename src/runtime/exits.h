// Clean-up that must happen however the process ends: last registered, first run.
#pragma once

namespace zalvor {

using exit_handler = void (*)();
bool rt_on_exit(exit_handler handler);   // false when it was registered before
void rt_run_exit_handlers();
[[noreturn]] void rt_exit(unsigned code);

extern int rt_exit_code;   // with which the session will end

} // namespace zalvor
