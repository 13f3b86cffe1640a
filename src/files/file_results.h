// How the file functions hand over what they answer.
#pragma once

#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/modes.h"

namespace zalvor {

inline action give_shy(held value) {
    if (exec.modes.result_expected) return give(value);
    pock_release(value);
    return action::act_none;
}

// Fills the new nested array in the slot with item(0), item(1)..., which may allocate; makes it simple where it can be.
template <class Item> held fill_items(slot& array, Item&& item) {
    for (word i = 0, places = std::max<word>(array->item_count(), 1); i < places; ++i) {
        const held made = item(i); // of an empty array: its prototype
        array->items()[i] = made;
    }
    pock_simplify(array);
    return array.give();
}

template <class Item> held vector_of_items(word count, Item&& item) {
    temp_entry vector{pock_new(element_type::nested, 1, count)};
    return fill_items(vector, item);
}

inline held vector_of_int32(std::span<const std::int32_t> items) {
    return pock_from_vector(element_type::int32, items.data(), items.size());
}

} // namespace zalvor
