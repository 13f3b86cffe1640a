// Other programs, started by this one. They get the streams that are meant for them and no other descriptor of ours.
#pragma once

#include "platform/environment.h"
#include "platform/files.h"

#include <functional>
#include <string>
#include <vector>

namespace zalvor {

constexpr int null_stream = -1; // /dev/null
struct child_streams {
    int input = null_stream, output = null_stream, errors = null_stream;
    int link = null_stream; // the child's descriptor 3; null_stream: it has none
};

// The first word names the program, which is looked for along PATH. Both answer the process, or -1 and os_error().
int os_start_child(const std::vector<std::string>& words, child_streams streams, // it has to be waited for
                   const environment_variables& told = {});
// It goes its own way, and may outlive us. Its exit code is told in a thread of its own.
int os_start_detached(const std::vector<std::string>& words, const std::function<void(int exit_code)>& ended = {});

// A child with our output streams and a two-way stream to us, whose descriptor it finds in that environment variable.
// Ctrl+C doesn't reach it. It has to be waited for, ended or let go.
int os_start_linked(const std::vector<std::string>& words, const std::string& variable, open_file& link);
open_file os_take_link(const std::string& variable); // the child's end of it, which its own children won't find
std::optional<std::string> os_find_program(const std::string& name); // along PATH, then beside our own; a full path

void os_let_child_go(int process, const std::function<void(int exit_code)>& ended = {}); // it leaves no zombie
int os_wait_process(int process);        // its exit code; 128 + the signal that ended it
open_file os_watch_process(int process); // readable once it has ended; none where the system has no such thing
bool os_await_process(int process); // until it has ended (true) or somebody interrupts; its exit code stays to be had
// With all that it started, by force if need be; no more waiting is needed. `output`: our end of a pipe that a command
// writes to, where it may have left something behind. What nohup has started stays then, and if the command had done
// its work before anybody interrupted, all that it left running.
void os_end_child(int process, int output = null_stream, bool had_ended = false);

} // namespace zalvor
