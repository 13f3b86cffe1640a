// Types of .NET that classes of ours derive from, and interfaces of .NET that they have. Each stands among our classes
// as one without members of its own; net_doors.h has what the classes ask of them.
#pragma once

#include "memory/regs.h"

namespace zalvor {

word net_type_of_foreign(const slot& base); // its number, looked up again when it came with a workspace

} // namespace zalvor
