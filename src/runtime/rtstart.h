// Start-up: from the host's call to a session that can read its first line.
#pragma once

namespace zalvor {

// Builds everything, once for each process; later calls change nothing. False when there can be no session.
bool rt_init_once(int argc, char** argv, unsigned options);

} // namespace zalvor
