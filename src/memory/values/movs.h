// Whole runs of items converted or filled at once, between any two element types. The kernels start at the cursors
// and leave them after the run. Runs into nested arrays allocate: their accessors must serve the slots of the arrays.
#pragma once

#include "memory/values/acc.h"

namespace zalvor {

using fill_kernel = void (*)(pock_acc& to, const void* value, word count);
using bulk_kernel = void (*)(pock_acc& to, pock_acc& from, word count);

extern const type_table<fill_kernel, element_type_count> acc_fill_table;         // value type, destination
extern const type_table<bulk_kernel, element_type_count> acc_bulk_table;         // source, destination: unchecked
extern const type_table<bulk_kernel, element_type_count> acc_bulk_checked_table; // refuses what changes on the way

inline void pock_convert_run(pock_acc& to, pock_acc& from, word count) {
    acc_bulk_table[unsigned(from.element)][unsigned(to.element)](to, from, count);
}

// Copies items between two arrays, converting to the target's type, which must hold them. Nested items are counted;
// the target's old items are not released.
void pock_copy_items(slot& to, word to_index, slot& from, word from_index, word count);

} // namespace zalvor
