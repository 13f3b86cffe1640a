// Other programs, started by this one. They get three standard streams and no other descriptor of ours.
#pragma once

#include <string>
#include <vector>

namespace zalvor {

constexpr int null_stream = -1;
struct child_streams {
    int input = null_stream, output = null_stream, errors = null_stream;
};

// The first word names the program, which is looked for along PATH. Both answer the process, or -1 and os_error().
int os_start_child(const std::vector<std::string>& words, child_streams streams); // it has to be waited for
int os_start_detached(const std::vector<std::string>& words); // it goes its own way, and may outlive us

int os_wait_process(int process);   // its exit code; 128 + the signal that ended it
bool os_await_process(int process); // until it has ended (true) or somebody interrupts; its exit code stays to be had
void os_end_child(int process);     // with all that it started, by force if need be; no more waiting is needed

} // namespace zalvor
