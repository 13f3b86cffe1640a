// Finding items, or whole major cells, of one array among those of another.
#pragma once

#include "memory/regs.h"

#include <algorithm>
#include <memory>

namespace zalvor {

// Numbers are equal as ⎕CT and ⎕DCT say, nested items as match says.
class cell_search {
  public:
    static constexpr word stretch = 1024;

    // Cells of so many items. Both arrays may be brought to other element types. They stay in their slots, and nothing
    // may allocate, as long as the search lives.
    cell_search(slot& table, slot& sought, word cell_items = 1);
    ~cell_search();

    word table_cells() const { return table_cells_; }
    word sought_cells() const { return sought_cells_; }

    // Where the sought cells first occur, counted from 0; table_cells() for those that don't. At most a stretch at a
    // time, in order.
    void find(word first, word count, word* positions);

    template <class Take> void find_all(Take&& take) { // take(first, count, positions)
        word positions[stretch];
        for (word i = 0; i < sought_cells_; i += stretch) {
            const word n = std::min(stretch, sought_cells_ - i);
            find(i, n, positions);
            take(i, n, positions);
        }
    }

  private:
    slot &table_, &sought_;
    word cell_items_, table_cells_, sought_cells_;
};

// Marks the cells equal to none that was marked before them, in a boolean vector.
void search_mark_first(slot& array, word cell_items, slot& mask);

} // namespace zalvor
