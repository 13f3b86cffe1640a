// Indirect cells: values that live elsewhere (properties, component references, futures) and are fetched when needed.
#pragma once

#include "memory/regs.h"

namespace zalvor {

struct short_cell : pocket {
    held value; // 3   once it is known
    word own;   // 4   the subtype's own, like what follows
};
struct value_cell : short_cell {
    held owner; // 5
};

pocket* exec_new_cell(std::int64_t words, unsigned subtype);
template <class Cell> Cell* exec_new_cell(unsigned subtype) {
    return static_cast<Cell*>(exec_new_cell(sizeof(Cell) / sizeof(word), subtype));
}
void exec_resolve_cell(slot& s); // leaves anything but a cell alone

} // namespace zalvor
