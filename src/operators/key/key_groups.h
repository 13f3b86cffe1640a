// The groups of f⌸: which cells carry the same key. Groups are numbered from 0, in the order in which their keys
// first occur.
#pragma once

#include "memory/regs.h"

#include <vector>

namespace zalvor {

inline std::uint8_t key_tuning_switches = 0; // for tests; the lowest bit: counts are made as floats

class key_groups {
  public:
    explicit key_groups(const slot& all_keys); // leaves the registers of the arguments as they are

    temp_entry keys; // the different ones
    word groups, cells;

    std::vector<std::uint32_t> key_tally() const; // how many cells each group has

    // Calls visit(cell, group) for each cell in turn. Nothing may allocate meanwhile.
    template <class Visit> void each_cell(Visit visit) const {
        const auto go = [&](auto group_of) {
            for (word i = 0, n = cells; i < n; ++i) visit(i, group_of(i));
        };
        const std::uint32_t* const table = table_.data();
        if (key_bytes_ == 1) return go([=, key = all_->data<std::uint8_t>()](word i) { return table[key[i]]; });
        if (key_bytes_ == 2) return go([=, key = all_->data<std::uint16_t>()](word i) { return table[key[i]]; });
        if (key_bytes_ == bits) return go([=, key = all_->data()](word i) { return table[bit_at(key, i)]; });
        go([=](word i) { return table[i]; });
    }

    // A nested vector with the cells of each group, or their positions, in the result register. Both argument registers
    // are used up.
    void gather_cells(); // of the right argument
    void key_index_groups();

  private:
    static constexpr word bits = 3, searched = 0;
    temp_entry all_;
    word key_bytes_ = searched;        // or 1, 2 or `bits`: the keys themselves lead into the table
    std::vector<std::uint32_t> table_; // the group of each value of a key; where they were searched, of each cell

    word own_value(word group) const;
    bool key_slot_map(word cell_bits);
    void key_group_ids(word cell_items);
    std::vector<std::uint8_t*> make_groups(element_type type, unsigned rank, const word* shape);
    void gather_by_positions();
};

} // namespace zalvor
