// The interpreter's own part of start-up: settings, heap, a clear workspace, signals and the session's streams.
#pragma once

namespace zalvor {

void exec_main_init(); // ends the process when something is wrong

} // namespace zalvor
