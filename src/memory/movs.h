// Whole runs of items converted or filled at once, between any two element types.
#pragma once

#include "memory/acc.h"

namespace zalvor {

using fill_kernel = void (*)(pock_acc& to, const void* value, word count);
using bulk_kernel = void (*)(pock_acc& to, pock_acc& from, word count);

extern const fill_kernel acc_fill_table[element_type_count][element_type_count];          // value type, destination
extern const bulk_kernel acc_bulk_table[element_type_count][element_type_count];          // source, destination
extern const bulk_kernel acc_bulk_checked_table[element_type_count][element_type_count];

} // namespace zalvor
