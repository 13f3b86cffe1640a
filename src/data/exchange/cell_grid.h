// The result of a reader of tables: a nested array of known shape, whose cells are given in any order.
#pragma once

#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"

namespace zalvor {

class cell_grid { // only ever a local variable
    temp_entry cells_;

  public:
    explicit cell_grid(std::span<const word> shape) {
        pock_new_shaped(cells_, element_type::nested, shape.size(), shape.data());
    }
    word size() const { return cells_->item_count(); }
    held at(word position) const { return cells_->items()[position]; } // empty: not given yet

    void put(word position, held owned) { const temp_entry old{std::exchange(cells_->items()[position], owned)}; }

    // The blank stands in all cells that weren't given, or is the prototype. Cells that are all simple scalars make a
    // simple array.
    held finish(held owned_blank) {
        const temp_entry blank{owned_blank};
        for (word i = 0, count = std::max<word>(size(), 1); i < count; ++i)
            if (at(i).empty()) put(i, pock_share(blank.value));
        pock_simplify(cells_);
        pock_squeeze_slot(cells_);
        return cells_.give();
    }
};

} // namespace zalvor
