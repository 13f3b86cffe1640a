// Brackets on what belongs to another world: an object with items, or a property that takes keys. It gets one key for
// each axis, and is asked once for each combination. A text is one key.
#pragma once

#include "codes/action.h"
#include "memory/cell_words.h"
#include "memory/regs.h"

#include <cstddef>
#include <functional>

namespace zalvor {

// The arguments are a nested vector: the keys, an elided one empty, and for an assignment the new item behind them.
using external_get = std::function<held(slot& arguments)>; // one reference
using external_put = std::function<void(slot& arguments)>;

// The keys are a nested vector, one for each axis. One reference.
held idx_index_external(const slot& keys, const external_get& get);
void idx_assign_external(const slot& keys, const slot& values, const external_put& put); // or one value for all

// x[i] as a cell, which is read and assigned through its owner, the object or property. Brackets make it by
// idx_external_place; the last three routines are its row in program/tables/cell_table.cpp.
struct external_item : pocket {
    held latest, owner, free_5, keys; // words 3 to 6 of the pocket; `latest` and `free_5` stay empty
};
static_assert(offsetof(external_item, keys) == cell_word::fourth * sizeof(word));
held idx_external_place(slot& owner, slot& keys); // takes both; one reference
held idx_external_item(slot& cell);
action idx_fetch_external_item();
action idx_assign_external_item();

} // namespace zalvor
