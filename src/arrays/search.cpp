/*
 * Judges cells by running through them pair by pair, each cell a run of cell_items nested items
 * compared by match. One part answers where sought cells first occur in a table; the other marks
 * the first of each kind in one list.
 */
#include "arrays/search.h"

#include "arrays/match.h"
#include "memory/pockutil.h"

namespace zalvor {

// cell_items must not be 0, since both counts are divided by it.
cell_search::cell_search(slot& table, slot& sought, word cell_items)
    : table_(table), sought_(sought), cell_items_(cell_items), table_cells_(table->item_count() / cell_items),
      sought_cells_(sought->item_count() / cell_items) {
    pock_to_nested(table);
    pock_to_nested(sought);
}
cell_search::~cell_search() = default;

static bool same_cells(const held* a, const held* b, word items) {
    for (word i = 0; i < items; ++i)
        if (!prim_match_values(a[i], b[i])) return false;
    return true;
}

void cell_search::find(word first, word count, word* positions) {
    const held* const cells = table_->items();
    for (word j = 0; j < count; ++j) {
        const held* const wanted = sought_->items() + (first + j) * cell_items_;
        word i = 0;
        while (i < table_cells_ && !same_cells(cells + i * cell_items_, wanted, cell_items_)) ++i;
        // A cell that isn't found has run i up to table_cells_, which is the answer for none.
        positions[j] = i;
    }
}

void search_mark_first(slot& array, word cell_items, slot& mask) {
    const word count = array->item_count() / cell_items;
    temp_entry all{pock_share(array.value)};
    pock_to_nested(all);
    const held* const cells = all->items();
    std::uint8_t* const bits = mask->data();
    for (word j = 0; j < count; ++j) {
        // Cells 5 7 5 give bits 1 1 0: the third meets the marked first one and stops there.
        bool first = true;
        for (word i = 0; first && i < j; ++i)
            if (bit_at(bits, i)) first = !same_cells(cells + i * cell_items, cells + j * cell_items, cell_items);
        set_bit_at(bits, j, first);
    }
}

} // namespace zalvor
