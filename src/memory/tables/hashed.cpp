/*
 * Keeps marked arrays in a chain of cells that starts at reg.hashed_arrays, the latest used first.
 * Marking puts a new cell in front, and a successful search moves its cell there. Trimming walks
 * from the front, so the automatic marks it drops are those unused longest.
 */
#include "memory/tables/hashed.h"

#include "memory/values/fsup.h"

#include <algorithm>
#include <span>

namespace zalvor {

namespace {

hashed_array_cell* cell_at(held link) { return link.as<hashed_array_cell>(); }

// The cell leaves the chain, and its reference goes to the caller.
held unlink(held& link) { return std::exchange(link, std::exchange(cell_at(link)->next, held{})); }

void put_first(held cell) { cell_at(cell)->next = std::exchange(reg.hashed_arrays, cell); }

} // namespace

hashed_array_cell* hash_array_find(held array) {
    for (held* link = &reg.hashed_arrays; *link; link = &cell_at(*link)->next)
        if (cell_at(*link)->array == array) {
            put_first(unlink(*link)); // it will be asked for again
            return cell_at(reg.hashed_arrays);
        }
    return nullptr;
}

void hash_array_mark(const slot& array) {
    const held cell = exec_new_cell<hashed_array_cell>(hashed_array_cell::cell_subtype);
    cell_at(cell)->array = pock_share(array.value);
    put_first(cell);
}

void hash_array_mark_automatically(const slot& array) {
    // At most 11 older automatic marks stay, so the new one makes 12.
    hash_array_forget_unused(most_automatic_marks - 1);
    hash_array_mark(array);
    // The cell just made stands first in the chain.
    reg.hashed_arrays->type |= hashed_array_cell::automatic;
}

bool hash_array_is_data(held value, unsigned most_levels) {
    if (!value->is_nested()) return value->is_plain();
    // An empty nested array still has one item to look at.
    const std::span items(value->items(), std::max<word>(value->item_count(), 1));
    // With 3 levels, three nestings above plain items pass and a fourth gives false.
    return most_levels != 0 &&
           std::ranges::all_of(items, [=](held item) { return hash_array_is_data(item, most_levels - 1); });
}

void hash_array_drop_table(hashed_array_cell* cell) { pock_release(cell->table); }

void hash_array_drop_tables() {
    for (held link = reg.hashed_arrays; link; link = cell_at(link)->next) hash_array_drop_table(cell_at(link));
}

void hash_array_forget_unused(unsigned kept) {
    for (held* link = &reg.hashed_arrays; *link;) {
        const held array = cell_at(*link)->array;
        const bool is_unused = array && array->count == 1; // one that is being changed is out of its cell
        const bool is_automatic = cell_at(*link)->is_automatic();
        if (is_unused || (is_automatic && kept == 0)) {
            // Unlinking puts the next cell into *link, so the walk must not advance here.
            held unused = unlink(*link);
            pock_release(unused);
        } else {
            // Can't wrap below 0: an automatic mark met at 0 took the branch above.
            kept -= is_automatic;
            link = &cell_at(*link)->next;
        }
    }
}

} // namespace zalvor
