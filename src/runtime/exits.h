// Clean-up that must happen however the process ends: last registered, first run.
#pragma once

#include <string>
#include <vector>

namespace zalvor {

using exit_handler = void (*)();
bool rt_on_exit(exit_handler handler); // false when it was registered before
void rt_run_exit_handlers();
[[noreturn]] void rt_exit(unsigned code);

// Says why there will be no session and ends the process. The reasons follow "because".
[[noreturn]] void rt_startup_failure(const std::vector<std::string>& reasons);
inline void (*rt_tells_of_startup_failure)(const std::string& text) = nullptr; // tells a user who sees no output
std::string rt_with_reasons(std::string what, const std::vector<std::string>& reasons); // a sentence, if there are any

extern int rt_exit_code;   // with which the session will end
extern int rt_exit_signal; // not 0: by which it will seem to have ended, so that a shell's loop around it stops, too

} // namespace zalvor
