// A broken interpreter stops here: report, core file, exit code 3.
#pragma once

#include <cstdint>

namespace zalvor {

[[noreturn]] void fatal_syserror(std::uint32_t number, std::int64_t code = 0);

void fatal_exception(int signal, const void* address); // the handler of machine exceptions

} // namespace zalvor
