// Hashed arrays: arrays for which searches keep their table from one call to the next.
//
// Such an array is an ordinary one to everybody else. What marks it is a cell in a chain of the workspace, which also
// holds the table. Since the cell counts as a holder, nobody changes the array behind the table's back: whoever writes
// to it gets an unmarked copy.
#pragma once

#include "memory/cell_words.h"
#include "memory/layouts.h"

#include <cstddef>

namespace zalvor {

struct hashed_array_cell : pocket {
    held array; // 3
    held table; // 4  none before the first search
    held next;  // 5

    static constexpr unsigned cell_subtype = indirect::hashed_array;
    static constexpr word automatic = word(1) << 24; // of the type word: the program has not asked for the mark
    bool is_automatic() const { return type & automatic; }
};
static_assert(offsetof(hashed_array_cell, next) == cell_word::third * sizeof(word));

hashed_array_cell* hash_array_find(held array); // null for an array without the mark
inline hashed_array_cell* hash_array_cell_of(held array) {
    return reg.hashed_arrays.empty() ? nullptr : hash_array_find(array);
}

void hash_array_mark(const slot& array);

// Nobody may notice an automatic mark. So there are few at a time, they go when the workspace is compacted, unless
// there is much room, and they hold no namespaces: an instance would end too late.
constexpr unsigned most_automatic_marks = 12;
void hash_array_mark_automatically(const slot& array);
bool hash_array_is_data(held value, unsigned most_levels = 3); // false, too, if it is nested deeper

void hash_array_drop_table(hashed_array_cell* cell);
void hash_array_drop_tables(); // of all

// The arrays that nothing but their marks holds, and all automatic marks but the latest that are to be kept.
void hash_array_forget_unused(unsigned kept = 0);

} // namespace zalvor
