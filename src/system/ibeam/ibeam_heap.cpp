/*
 * Two small services on memory and global state: one overwrites the free blocks of the heap with a
 * fixed byte, and the other returns a global value and can replace it.
 */
#include "system/ibeam/ibeam_heap.h"

#include "codes/err.h"
#include "memory/constants.h"
#include "memory/heap/guard.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"

#include <cstring>

namespace zalvor {

action ws_scrub_free_memory() {
    pock_require_array(reg.right);
    if (reg.right->rank() != 1) err_signal(err::rank);
    if (reg.right->item_count() != 0) err_signal(err::length);
    for (pocket* b = ws_heap.lowest_free; b->length != 0; b = ws_after(b, b->block_words()))
        if (b->length > 1) {
            ws_show(b, b->length);
            // The first word of a block stays as it is; a length of 2 leaves one word to fill.
            std::memset(b->words() + 1, 0xAA, (b->length - 1) * sizeof(word));
        }
    reg.result.set(pock_bool_one());
    return action::act_none;
}

action ws_swap_global_value() {
    pock_require_numeric_singleton(reg.right.value, INT32_MIN, INT32_MAX, 0);
    reg.result.set(reg.global_value.empty() ? ws_constant(constant::empty_reference) : pock_share(reg.global_value));
    if (!reg.left.empty()) {
        // The new value is shared before the old one is released, so setting the same value again
        // can't free it.
        held old = std::exchange(reg.global_value, pock_share(reg.left.value));
        pock_release(old);
    }
    return action::act_none;
}

} // namespace zalvor
