// A broken interpreter stops here: core file, report, exit code 3.
#pragma once

#include <cstdint>

namespace zalvor {

[[noreturn]] void fatal_syserror(std::uint32_t number, std::int64_t code = 0);

} // namespace zalvor
