// A list of values that grows, for walks that must keep many pockets across allocations. Only ever a local variable,
// or a member of one.
#pragma once

#include "memory/heap/memory1.h"

#include <algorithm>

namespace zalvor {

class held_list {
    temp_entry items_;
    word size_ = 0;

  public:
    word size() const { return size_; }
    bool empty() const { return size_ == 0; }
    held& operator[](word i) const { return items_->items()[i]; } // good until the next allocation
    held& back() const { return (*this)[size_ - 1]; }

    void reserve(word count) {
        constexpr word fewest = 16;
        if (items_.empty()) return items_.set(pock_new(element_type::nested, 1, std::max(count, fewest)));
        if (const word room = items_->shape()[0]; count > room) pock_grow_vector(items_, std::max(count - room, room));
    }
    void push(slot& value) { // takes it out of the slot
        reserve(size_ + 1);
        (*this)[size_++] = value.give();
    }
    void push_shared(held value) {
        temp_entry keep{pock_share(value)};
        push(keep);
    }
    held pop() { return std::exchange((*this)[--size_], held{}); } // one reference for the caller
};

} // namespace zalvor
