// What native files, component files and host commands share: whole transfers, locks by range, children that write
// into a pipe. Descriptors in; -1 or false when it fails, and os_error() tells why.
#pragma once

#include "platform/files.h"

#include <cstddef>
#include <cstdint>
#include <string>

namespace zalvor {

// Calls `meet_interrupt` when a write comes short, as it does when a signal ends the wait for a pipe's reader.
std::int64_t nf_write_all(int file, const void* from, std::size_t bytes, void (*meet_interrupt)() = nullptr);
std::int64_t nf_read_all(int file, void* to, std::size_t bytes); // fewer at the end of the file
std::int64_t nf_size(int file);                                  // of a pipe or socket: what waits in it
bool nf_set_end(int file, std::int64_t position);                // the current position stays

// Files that are marked reach the disk whenever the session waits for the user. That may fail when nobody can be told,
// so the file's next use asks.
void nf_mark_dirty(int file);
void nf_flush_dirty();
bool nf_has_arrived(int file); // false, once: what was written earlier is lost
bool nf_close(int file);       // false: what was written earlier is lost; for files that may be marked

// A command is known by the descriptor of what it writes, which is the caller's to close.
constexpr char usual_shell[] = "/bin/sh";
int nf_spawn_with_output(const std::string& command, const std::string& shell = usual_shell);
open_file nf_watch_child(int output); // readable once it has ended; or none
bool nf_await_child(int output);      // false: somebody interrupted before it ended
int nf_wait_child(int output);        // waits, even if somebody interrupts, and answers its exit code
void nf_end_child(int output);        // stops it, unless nf_wait_child has seen its end

} // namespace zalvor
