// Start-up: from the host's call to a session that can read its first line.
#pragma once

#include <string>
#include <vector>

namespace zalvor {

// Builds everything, once for each process; later calls change nothing. False when there can be no session.
bool rt_init_once(int argc, char** argv, unsigned options);
unsigned rt_option_word();   // the host's options, see zalvor.h

// Says why there will be no session and ends the process. The reasons follow "because".
[[noreturn]] void rt_startup_failure(const std::vector<std::string>& reasons);

} // namespace zalvor
