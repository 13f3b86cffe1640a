#include "runtime/syserror.h"

#include <cstdio>
#include <cstdlib>

namespace zalvor {

// Stands in until the full report exists.
__attribute__((weak)) void fatal_syserror(std::uint32_t number, std::int64_t code) {
    std::fprintf(stderr, "fatal internal error %u (%lld)\n", number, static_cast<long long>(code));
    std::abort();
}

} // namespace zalvor
