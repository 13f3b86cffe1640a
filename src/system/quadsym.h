// Names as data: what they are, which there are, and how they go.
#pragma once

#include "core/code.h"

namespace zalvor {

void sysfn_expunge_symbol(symtab_entry* entry);   // the name loses its value and its class

} // namespace zalvor
