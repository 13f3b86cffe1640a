#include "memory/tables/hashed.h"

#include "memory/values/fsup.h"

#include <functional>

namespace zalvor {

namespace {

hashed_array_cell* cell_at(held link) { return link.as<hashed_array_cell>(); }

// The cell leaves the chain, and its reference goes to the caller.
held unlink(held& link) { return std::exchange(link, std::exchange(cell_at(link)->next, held{})); }

void put_first(held cell) { cell_at(cell)->next = std::exchange(reg.hashed_arrays, cell); }

void unmark_if(const auto& test) {
    for (held* link = &reg.hashed_arrays; *link;) {
        if (std::invoke(test, cell_at(*link))) {
            held unmarked = unlink(*link);
            pock_release(unmarked);
        } else {
            link = &cell_at(*link)->next;
        }
    }
}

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

void hash_array_mark_for_this_line(const slot& array) {
    hash_array_forget_unused();
    hash_array_mark(array);
    reg.hashed_arrays->type |= hashed_array_cell::for_this_line;
}

void hash_array_drop_table(hashed_array_cell* cell) { pock_release(cell->table); }

void hash_array_drop_tables() {
    for (held link = reg.hashed_arrays; link; link = cell_at(link)->next) hash_array_drop_table(cell_at(link));
}

void hash_array_forget_unused() {
    unmark_if([](const hashed_array_cell* cell) {
        return cell->array && cell->array->count == 1; // one that is being changed is out of its cell
    });
}

void hash_array_end_line() { unmark_if(&hashed_array_cell::is_for_this_line); }

} // namespace zalvor
