// What the program links with until its owners land: delete the line of what you define.
#include "spaces/space.h"

namespace zalvor {

void si_swap_local_global(int) {}

} // namespace zalvor
