// Start-up: from the host's call to a session that can read its first line.
#pragma once

#include <string>

#include <cstdint>

namespace zalvor {

constexpr std::uint64_t interpreter_stack = 48 << 20; // bytes of machine stack for the thread that it runs on

// Builds everything, once for each process; later calls change nothing. The options are those of Zalvor_Initialize.
// False when there can be no session.
bool rt_init_once(int argc, char** argv, unsigned options);

bool rt_load_workspace(const std::string& path, bool announce); // false after a report
// The one that the command line or a setting names. Where it fails and nobody types, a process of our own ends.
void rt_load_first_workspace(bool process_is_ours);

} // namespace zalvor
