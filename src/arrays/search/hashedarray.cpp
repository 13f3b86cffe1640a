#include "arrays/search/hashedarray.h"

#include "arrays/search/search.h"
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/tables/hashed.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"

namespace zalvor {

namespace {

// Other holders of the same value must not see the mark.
void mark_own_copy(slot& array) {
    pock_unshare(array);
    hash_array_mark(array);
}

void mark_argument() {
    if (reg.right->is_plain() && reg.right->type & type_flag::mapped) err_signal(err::domain);
    if (reg.right->is_plain()) pock_squeeze(reg.right.get()); // not later, under a table
    hash_array_forget_unused();
    mark_own_copy(reg.right);
}

} // namespace

action hash_array_ibeam() {
    enum request { mark, report, unmark };
    enum state { unmarked, marked, with_table };
    const hashed_array_cell* cell = hash_array_cell_of(reg.right.value);
    if (cell && cell->is_automatic()) cell = nullptr;
    switch (reg.left.empty() ? mark : pock_item_int(reg.left.get(), 0, mark)) {
    case mark:
        if (!cell && reg.right->is_array()) mark_argument();
        break;
    case report:
        if (!cell) return give(pock_from_int(unmarked));
        return give(pock_from_int(cell->table ? with_table : marked));
    case unmark:
        if (cell) pock_unshare(reg.right); // the mark holds the array, too: so this makes a copy, without a mark
        break;
    default: err_signal(err::domain, why::invalid_left_argument);
    }
    return give(reg.right.give());
}

hashed_array_upkeep::hashed_array_upkeep(slot& array) : array_(array) {
    const hashed_array_cell* const cell = hash_array_cell_of(array.value);
    if (!cell) return;
    constexpr word slot_and_mark = 2;
    const bool is_shared = array->count > slot_and_mark;
    // An automatic mark is given up where it would cost a copy, or where the new items may be namespaces.
    if (cell->is_automatic() && (is_shared || !hash_array_is_data(reg.right.value))) return;
    if (is_shared) mark_own_copy(array);
    cell_.share(hash_array_cell_of(array.value));
    pock_release(cell_.value.as<hashed_array_cell>()->array); // so that the array may change where it lies
}

hashed_array_upkeep::~hashed_array_upkeep() {
    if (!is_hashed()) return;
    cell_.value.as<hashed_array_cell>()->array = pock_share(array_.value);
}

void hashed_array_upkeep::will_shrink_to(word cells) {
    if (!is_hashed()) return;
    temp_entry table;
    table.take(cell_.value.as<hashed_array_cell>()->table);
    if (table.empty() || cells == 0) return;
    same_hash_remove_tail(table, array_, cells);
    cell_.value.as<hashed_array_cell>()->table = table.give();
}

} // namespace zalvor
