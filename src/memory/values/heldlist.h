// A list of values that grows, for walks that must keep many pockets across allocations, and for results whose length
// is not known beforehand. Only ever a local variable, or a member of one.
#pragma once

#include "memory/heap/memory1.h"

#include <algorithm>

namespace zalvor {

class held_list {
    temp_entry items_;
    word size_ = 0, room_ = 0;

  public:
    word size() const { return size_; }
    bool empty() const { return size_ == 0; }
    held& operator[](word i) const { return items_->items()[i]; } // good until the next allocation
    held& back() const { return (*this)[size_ - 1]; }

    void reserve(word count) {
        constexpr word fewest = 16;
        if (count <= room_) return;
        const word room = std::max({count, 2 * room_, fewest});
        pocket* const larger = pock_new(element_type::nested, 1, room);
        const word kept = size_;
        move_tail(0, larger->items());
        items_.set(larger);
        size_ = kept;
        room_ = room;
    }
    void push(slot& value) { // takes it out of the slot
        reserve(size_ + 1);
        (*this)[size_++] = value.give();
    }
    void push(held owned) { // takes over the reference
        if (size_ < room_) [[likely]]
            return void((*this)[size_++] = owned);
        temp_entry keep{owned};
        push(keep);
    }
    void push_shared(held value) { push(pock_share(value)); }
    held pop() { return std::exchange((*this)[--size_], held{}); } // one reference for the caller

    void move_tail(word first, held* to) { // the items from this one on leave the list
        for (word i = first; i < size_; ++i) *to++ = std::exchange((*this)[i], held{});
        size_ = first;
    }

    // These leave the list empty. A finished one is a vector, whose prototype is an empty text if it has no items; a
    // parked one waits in a frame.
    held finish() {
        reserve(1);
        if (empty()) (*this)[0] = pock_empty_text();
        pock_shrink_vector(items_.get(), size_);
        word count;
        return park(count);
    }
    held park(word& count) {
        count = std::exchange(size_, 0);
        room_ = 0;
        return items_.give();
    }
    void unpark(held& parked, word count) {
        items_.take(parked);
        size_ = count;
        room_ = items_ ? items_->shape()[0] : 0;
    }
    void clear() {
        items_.release();
        size_ = room_ = 0;
    }
};

} // namespace zalvor
