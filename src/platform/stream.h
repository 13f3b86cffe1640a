// The session's byte streams. Waits end when somebody interrupts.
#pragma once

#include "platform/files.h"

#include <cstddef>
#include <string>

namespace zalvor {

enum standard_stream : int { standard_input, standard_output, standard_error }; // their descriptors

bool os_is_pipe(int descriptor);
bool os_is_session_input(int descriptor); // by whatever name it was opened

enum class stream_status { data, end, interrupted, late, failed }; // failed, when writing: nobody reads any more
struct stream_answer {
    stream_status status;
    std::size_t bytes;
};

// Both wait until a byte can pass, but not longer than the seconds, if they are not negative.
stream_answer os_read_stream(int descriptor, void* buffer, std::size_t size, double seconds = -1);
stream_answer os_write_stream(int descriptor, const void* data, std::size_t size, double seconds = -1);

// A pipe with a name, without waiting for somebody at its other end: who wants to write fails with no_such_address
// then.
open_file os_open_stream(const std::string& path, open_for use);
open_file os_share_stream(int descriptor);      // for whoever may outlast its owner
open_file os_share_for_writing(int descriptor); // may outlast its owner; a pipe takes what it has room for, at once
open_file os_watch_room(int descriptor);        // readable once that can be written to; none where it always can

} // namespace zalvor
