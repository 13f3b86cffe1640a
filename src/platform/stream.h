// The session's byte streams. Waits end when somebody interrupts.
#pragma once

#include <cstddef>

namespace zalvor {

enum class stream_status { data, end, interrupted, failed };   // failed, when writing: nobody reads any more
struct stream_answer { stream_status status; std::size_t bytes; };

stream_answer os_read_stream(int descriptor, void* buffer, std::size_t size);        // waits for at least one byte
stream_answer os_write_stream(int descriptor, const void* data, std::size_t size);

} // namespace zalvor
