// Writing items into an array. It stands in a slot of its own, is changed where it lies when nobody else holds it, and
// takes on another element type when the new items need one.
#pragma once

#include "memory/regs.h"

#include <functional>
#include <utility>
#include <vector>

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

// x,←v for a vector, or with `rows` x⍪←v: the items go behind the others, mostly without moving these. False, and
// nothing has changed, for other arrays, when x or v has no items, when they don't fit, or when x would get another
// rank or type.
bool iass_append(slot& array, slot& value, bool rows);

// The items go in front of a vector of several items, which move up in their block: x,⍨←v. False, and nothing has
// changed, when the array is no such vector, or of a type that they don't fit.
bool iass_prepend(slot& array, slot& value);

// x↓⍨←n for the first items of a vector, done where it lies. False, and nothing has changed, when others hold it, when
// it is boolean, when less than two items stay, or when those of a nested array would be a simple one.
bool iass_drop_first(slot& array, const slot& amount);

// x↓⍨←n: the major cells that stay when some go at the end and several items remain; otherwise 0.
word iass_cells_left(const slot& array, const slot& amount);
void iass_chop(slot& array, word cells_left);
bool iass_drop(slot& array, const slot& amount); // at either end; false as iass_drop_first

// After a store into a nested array: it becomes a simple one if all its items allow that. The search for one that
// doesn't begins at the position.
void iass_simplify(slot& array, word position);

// Stores many items into an array. The constructor does what may fail: it brings the items and the array to one type.
// Then they can be written.
//
// One thing may fail later: a nested array that has only simple scalars by then becomes a simple array, for which there
// may be no room. So simple scalars change places with the items that were there, and change back if that fails.
class item_store {
    slot& array_;
    temp_entry before_;         // the old array, if it isn't changed where it lies
    bool keeps_nested_ = false; // by the first new item, which is no simple scalar

    template <class EachPlace> void store_nested(EachPlace each_place) {
        const bool single = items->item_count() == 1;
        each_place([single, to = array_->items(), from = items->items()](word at, word n) {
            held old = std::exchange(to[at], pock_share(from[single ? 0 : n]));
            pock_release(old);
        });
    }

  public:
    temp_entry items; // in the array's type, or a single one for all places

    item_store(slot& array, slot& value, word places);

    // Into a nested array. each_place(visit) calls visit(place in the array, number of the item), and may be asked
    // twice.
    template <class EachPlace> void put_items(word last_place, EachPlace each_place) {
        if (keeps_nested_) {
            store_nested(each_place);
            return iass_simplify(array_, last_place); // a later item may have taken the place of the first
        }
        // There is an item for each place: the constructor has repeated a single one.
        const auto exchange_items = [this](auto& places) {
            places([to = array_->items(), from = items->items()](word at, word n) { std::swap(to[at], from[n]); });
        };
        exchange_items(each_place);
        try {
            iass_simplify(array_, last_place);
        } catch (...) {
            std::vector<std::pair<word, word>> exchanged;
            each_place([&](word at, word n) { exchanged.emplace_back(at, n); });
            const auto backwards = [&](auto visit) {
                for (word i = exchanged.size(); i-- != 0;) visit(exchanged[i].first, exchanged[i].second);
            };
            exchange_items(backwards);
            if (before_) array_.take(before_);
            throw;
        }
    }
};

void iass_store_one(slot& array, word position, slot& value);               // counted from 0
void iass_store_positions(slot& array, const slot& positions, slot& value); // int64, counted from 1; 0 is nowhere

// Paths lead into nested arrays: a position, counted from 1, for each step. They lie outside the heap.
void iass_change_at_path(slot& array, const std::int64_t* path, word steps, const std::function<void(slot&)>& change);
void iass_store_at_path(slot& array, const std::int64_t* path, word steps, const slot& value); // as one item
held iass_item_at_path(const slot& array, const std::int64_t* path, word steps); // one reference for the caller

// `paths` has a path for each item of the value, or in place of a path a list of them, for the items within that item.
void iass_store_paths(slot& array, const slot& paths, const slot& value);
void iass_flatten_paths(slot& paths, slot& value); // both become vectors: a path, and at the same place its item

} // namespace zalvor
