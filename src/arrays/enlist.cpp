/*
 * Flattens a nested array into one vector of its simple items. prim_enlist walks the leaves twice
 * with prim_dfs_leaves: leaf_totals counts items and gathers their types, then a second walk
 * writes into a result made in the common type and exact size, so both walks have to see the same
 * leaves. Items that fit no simple type go through enlist_mixed, and values without items through
 * enlist_nothing, which looks for the prototype.
 */
#include "arrays/enlist.h"

#include "arrays/mixed.h"
#include "arrays/prototypes.h"
#include "arrays/runs.h"
#include "arrays/select/selassi.h"
#include "arrays/shape.h"
#include "codes/err.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

using enum element_type;

struct leaf_totals {
    word leaves = 0, items = 0;
    unsigned types = 0;

    explicit leaf_totals(held root) {
        prim_dfs_leaves(root, [this](held leaf) {
            ++leaves;
            const word count = leaf->is_array() ? leaf->item_count() : 1;
            if (__builtin_add_overflow(items, count, &items)) err_signal(err::limit);
            // Empty leaves have no say in the type: 1 2 next to '' stays numeric.
            if (count != 0) types |= 1u << unsigned(type_of(leaf));
            return true;
        });
    }

  private:
    static element_type type_of(held leaf) {
        if (!leaf->is_array()) return nested;
        // A lone 0 or 1 may be held as int8, but counted as a bit it doesn't widen the boolean
        // leaves around it.
        const bool single_boolean = leaf->element() == int8 && leaf->item_count() == 1 && (*leaf->data() & 0xFE) == 0;
        return single_boolean ? boolean : leaf->element();
    }
};

void enlist_nothing() {
    held first = reg.right.value;
    while (first->is_array() && first->is_nested()) first = first->items()[0];
    if (first->is_array()) return reg.result.set(first->is_character() ? pock_empty_text() : pock_empty_numeric());
    // Making the new pocket may move the heap, so the prototype is kept in a temp_entry rather
    // than as a bare held.
    temp_entry prototype{pock_share(first)};
    pocket* const made = pock_new(nested, 1, 0);
    made->items()[0] = prototype.give();
    reg.result.set(made);
}

// Simple items that become pockets of their own: the leaves are listed first, since making those moves the heap.
void enlist_mixed(const leaf_totals& totals) {
    temp_entry leaves{pock_new(nested, 1, totals.leaves)};
    held* next = leaves->items();
    prim_dfs_leaves(reg.right.value, [&next](held leaf) {
        *next++ = pock_share(leaf);
        return true;
    });
    reg.result.set(pock_new(nested, 1, totals.items));
    for (word i = 0, at = 0; i < totals.leaves; ++i) {
        temp_entry leaf{pock_share(leaves->items()[i])};
        const word count = leaf->is_array() ? leaf->item_count() : 1;
        // A leaf that is no array, or is a scalar, becomes an item itself; from longer ones the
        // items are copied out, and empty ones add nothing.
        if (!leaf->is_array() || leaf->rank() == 0)
            reg.result->items()[at] = leaf.give();
        else
            pock_copy_items(reg.result, at, leaf, 0, count);
        at += count;
    }
}

} // namespace

void prim_enlist() {
    if (selassi_is_proxy(reg.right))
        return selassi_is_simple(reg.right) ? static_cast<void>(prim_ravel()) : selassi_enlist();
    if (!reg.right->is_array() || !reg.right->is_nested()) {
        const word count = reg.right->is_array() ? reg.right->item_count() : 1;
        return prim_reshape_keep_items(1, &count);
    }
    const leaf_totals totals(reg.right.value);
    if (totals.items == 0) return enlist_nothing();
    const element_type type = pock_common_type(totals.types);
    if (type == nested) return enlist_mixed(totals);
    pocket* const made = pock_new(type, 1, totals.items);
    reg.result.set(made);
    cursor_acc to(type, made->data());
    const std::uint8_t* const end = to.cursor + totals.items * info_of(type).bytes;
    prim_dfs_leaves(reg.right.value, [&to, type, end](held leaf) {
        if (leaf->element() == type && type != boolean) {
            const word bytes = leaf->item_count() * info_of(type).bytes;
            // copy_ahead is used only while at least two words are left up to the end of the
            // result; closer to it copy_bytes takes over.
            const bool is_last = end - to.cursor < std::ptrdiff_t(2 * sizeof(word));
            if (bytes != 0) (is_last ? copy_bytes : copy_ahead)(to.cursor, leaf->data(), bytes);
            to.cursor += bytes;
            return true;
        }
        // Bits come this way even from boolean leaves, since a leaf of 3 bits makes the next one
        // start inside a byte.
        cursor_acc from(leaf->element(), leaf->data());
        pock_convert_run(to, from, leaf->item_count());
        return true;
    });
}

action prim_enlist_or_type() {
    if (quad_ml() >= 1)
        prim_enlist();
    else
        reg.result.set(prim_type(reg.right));
    return action::act_none;
}

} // namespace zalvor
