// Writing items into an array. It stands in a slot of its own, is changed where it lies when nobody else holds it, and
// takes on another element type when the new items need one.
#pragma once

#include "memory/regs.h"

#include <functional>

namespace zalvor {

// A value out of its place while it is changed. It goes back at the end of the scope, whatever happened.
class lent_value {
    slot& holder;
    word offset; // of the word in the pocket that the holder designates
    held& place() const { return reinterpret_cast<held*>(holder.get())[offset]; }

  public:
    temp_entry value;

    lent_value(slot& holder, const held* place) : holder(holder), offset(place - holder.value.as<held>()) {
        value.value = std::exchange(this->place(), held{});
    }
    ~lent_value() { place() = value.give(); }
};

// LENGTH ERROR unless the value has one item or the shapes agree, axes of length 1 left out.
void iass_check_conform(unsigned rank, const word* shape, const slot& value);

// Afterwards the array may be written in place and holds everything that the value holds; the items of the value in the
// array's type are in the entry.
void iass_prepare_store(slot& array, slot& value, temp_entry& items);

// x,←v and x⍪←v: the items go behind the others, mostly without moving these. False when the array has another shape or
// type afterwards, or none yet; then nothing has changed.
bool iass_append(slot& array, slot& value, bool rows);

// x↓⍨←n: the major cells that stay when some go at the end and several items remain; otherwise 0.
word iass_cells_left(const slot& array, const slot& amount);
void iass_chop(slot& array, word cells_left);

// A nested array may have become simple by a store near this position.
void iass_simplify(slot& array, word position);

void iass_store_one(slot& array, word position, slot& value);               // counted from 0
void iass_store_positions(slot& array, const slot& positions, slot& value); // int64, counted from 1; 0 is nowhere

// Paths lead into nested arrays: a position, counted from 1, for each step. They lie outside the heap.
void iass_change_at_path(slot& array, const std::int64_t* path, word steps, const std::function<void(slot&)>& change);
void iass_store_at_path(slot& array, const std::int64_t* path, word steps, const slot& value); // as one item
held iass_item_at_path(const slot& array, const std::int64_t* path, word steps); // one reference for the caller

// Nested paths: one for each item of the value, in which the paths may lie deeper, as its items do.
void iass_store_paths(slot& array, const slot& paths, const slot& value);
void iass_flatten_paths(slot& paths, slot& value); // vectors of as many paths as items

} // namespace zalvor
