// Dumps of a whole process, in the form of the system's own core files: a debugger reads ours, and we read those that
// the system or a debugger has written.
#pragma once

#include "platform/files.h"

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace zalvor {

// The processor's state at a machine exception, as its signal handler got it.
void os_note_fault_context(const void* context);
std::vector<std::pair<const char*, std::uint64_t>> os_fault_registers(); // by name; none without an exception

bool os_write_process_dump(const std::string& path); // with that state, or the present one; only its owner may read it

struct dumped_range {
    std::uint64_t address, bytes, offset; // in the process; in the file
};
std::vector<dumped_range> os_dumped_ranges(int file); // none: it is no dump

} // namespace zalvor
