// Byte streams of the process: standard input, output and error, files and pipes by descriptor.
#pragma once

#include <cstddef>

namespace zalvor::platform {

enum class read_status { data, end, interrupted, failed };
struct read_answer { read_status status; std::size_t bytes; };

read_answer read_some(int descriptor, void* buffer, std::size_t size);        // waits for at least one byte
enum class write_status { data, interrupted, failed };
struct write_answer { write_status status; std::size_t bytes; };

write_answer write_some(int descriptor, const void* data, std::size_t size);  // failed: nobody reads any more
bool write_all(int descriptor, const void* data, std::size_t size);           // whatever interrupts; false: it failed
bool is_terminal(int descriptor);

} // namespace zalvor::platform
