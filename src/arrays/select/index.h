// Selecting items axis by axis: what brackets, ⌷ and functions that pick whole cells stand on.
#pragma once

#include "arrays/select/even_places.h"
#include "codes/err.h"
#include "memory/regs.h"

#include <new>

namespace zalvor {

// One list of positions for each axis, the first axis first. An elided list is empty and takes the whole axis.
class index_lists {
    alignas(temp_entry) std::byte room_[max_rank][sizeof(temp_entry)];
    unsigned size_ = 0;

  public:
    index_lists() {}
    index_lists(const index_lists&) = delete;
    index_lists& operator=(const index_lists&) = delete;
    ~index_lists() {
        while (size_ != 0) (*this)[--size_].~temp_entry();
    }
    unsigned size() const { return size_; }
    temp_entry& operator[](unsigned i) { return *std::launder(reinterpret_cast<temp_entry*>(room_[i])); }
    temp_entry& add(); // RANK ERROR beyond the highest rank
};

// The one position in the list, counted from 0; INDEX ERROR outside an axis of this length.
word idx_single_position(slot& list, word origin, word length);
apl_error idx_position_outside(); // the same error, for who need not throw it

// Both work on the array in the left-argument register, with the index origin given.
void idx_select(index_lists& lists, word origin);    // the items, in the result register
void idx_positions(index_lists& lists, word origin); // where they lie in ravel order, counted from 1: int64

void idx_gather(const slot& positions); // the array's items at such positions, in the result register
void idx_gather(const even_places& places);
void idx_list_places(slot& positions, const even_places& places); // makes a list of such positions

// The selected items of the array become those of the value, or all become its only one.
void idx_store_selected(slot& array, index_lists& lists, word origin, slot& value);

void idx_store_places(slot& array, const even_places& places, slot& value);

// Major cells of the array in the left-argument register, by the positions in the right one, into the result register.
void idx_select_cells(word origin);

} // namespace zalvor
