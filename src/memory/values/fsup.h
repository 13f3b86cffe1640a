// Indirect cells: values that live elsewhere (properties, shared variables, futures) and are fetched when needed.
// `indirect` numbers their subtypes; what each does stands in program/tables/cell_table.cpp.
#pragma once

#include "codes/action.h"
#include "memory/cell_words.h"
#include "memory/layouts.h"

#include <array>
#include <cstddef>

namespace zalvor {

struct short_cell : pocket {
    held value; // 3   once it is known
    word own;   // 4   the subtype's own, like what follows
};
struct value_cell : short_cell {
    held owner; // 5
};
static_assert(offsetof(value_cell, value) == cell_word::value * sizeof(word));
static_assert(offsetof(value_cell, owner) == cell_word::owner * sizeof(word));

// `fetch` and `store` run within a detour (core/doors/detour.h), which brings the current space back.
struct cell_kind {
    held (*value)(slot& cell) = nullptr; // gives it at once, with one reference for the caller
    handler fetch = nullptr;             // or this does, which may run APL code or wait: the cell is in reg.right
    handler store = nullptr; // the cell is in reg.left, the value in reg.right; null: assigning to a name replaces it
    bool is_future = false;  // stays what it is in names and strands
    held (*to_change)(slot& cell) = nullptr; // in the place of `value`, when a part of it is to be assigned
};
constexpr unsigned cell_subtypes = 32;
extern std::array<cell_kind, cell_subtypes> cell_table;

inline bool exec_is_cell(held h) { return h.is(pocket_class::cell); }
inline const cell_kind& exec_kind_of(held cell) { return cell_table[cell->subtype() % cell_subtypes]; }

// From bit 16 on stands the layout's number: 1, where the oldest files have 0.
constexpr word exec_cell_type(unsigned subtype) {
    return word(1) << 16 | word(subtype & 0xFFF) << 4 | word(pocket_class::cell);
}
pocket* exec_new_cell(std::int64_t words, unsigned subtype);
template <class Cell> Cell* exec_new_cell(unsigned subtype) {
    return static_cast<Cell*>(exec_new_cell(sizeof(Cell) / sizeof(word), subtype));
}

// Leaves anything but a cell alone. NONCE ERROR for one that must be fetched: see core/cells/resolve.h.
void exec_resolve_cell(slot& s);
void exec_resolve_cell_to_change(slot& s);

// For the rows of the table. VALUE ERROR when the cell has no value.
held exec_cell_value_or_fail(slot& cell);

} // namespace zalvor
