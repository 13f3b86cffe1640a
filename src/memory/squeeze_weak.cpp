#include "memory/squeeze.h"

namespace zalvor {

// Stands in until arrays can be narrowed.
__attribute__((weak)) bool pock_squeeze(pocket*) { return false; }

} // namespace zalvor
