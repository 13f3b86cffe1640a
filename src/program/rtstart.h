// Start-up: from the host's call to a session that can read its first line.
#pragma once

#include <cstdint>

namespace zalvor {

constexpr std::uint64_t interpreter_stack = 48 << 20; // bytes of machine stack for the thread that it runs on

// Builds everything, once for each process; later calls change nothing. False when there can be no session.
bool rt_init_once(int argc, char** argv, unsigned options);

} // namespace zalvor
