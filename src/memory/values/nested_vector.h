// Nested vectors whose items are made one after the other. Each maker gives a value with one reference, and may
// allocate.
#pragma once

#include "memory/regs.h"

namespace zalvor {

// Of item(0), item(1)...; the prototype of an empty one is an empty text.
template <class Item> held pock_vector_of(word count, Item&& item) {
    temp_entry vector{pock_new(element_type::nested, 1, count)};
    if (count == 0) *vector->items() = pock_empty_text();
    for (word i = 0; i < count; ++i) {
        const held made = item(i); // may move the vector
        vector->items()[i] = made;
    }
    return vector.give();
}

template <class... Maker> held pock_strand(Maker&&... make) {
    temp_entry vector{pock_new(element_type::nested, 1, sizeof...(Maker))};
    word next = 0;
    const auto append = [&](held made) { vector->items()[next++] = made; };
    (append(make()), ...);
    return vector.give();
}

} // namespace zalvor
