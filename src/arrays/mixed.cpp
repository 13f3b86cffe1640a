/*
 * Encloses values in scalars and reshapes arrays, from reg.right to reg.result. A reshape is
 * sorted by item count: none wanted takes the prototype, none at hand starts from a fill item, too
 * few are repeated, and otherwise the leading items stay. These paths meet in
 * prim_begin_with_items, which first lets prim_recut turn the argument's own block into the result
 * and else makes a copy. Its answer must be heeded, as only a copy of nested items still needs its
 * references counted.
 */
#include "arrays/mixed.h"

#include "arrays/prototypes.h"
#include "arrays/runs.h"
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/constants.h"
#include "memory/heap/memory1.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "spaces/space.h"

#include <algorithm>

namespace zalvor {

using enum element_type;

void prim_enclose_ref_in_slot(slot& s) {
    if (s.is_pocket() && s->is_array()) return;
    if (!ns_is_reference(s.value)) err_signal(err::domain);
    pocket* const p = pock_new(nested, 0, 1);
    p->items()[0] = s.give();
    s.value = p;
}

void prim_enclose_in_slot(slot& s) {
    if (s->is_simple_scalar() || ns_is_reference(s.value)) return;
    if (s.value == reg.empty_numeric) return s.set(ws_constant(constant::enclosed_empty_numeric));
    if (s.value == reg.empty_text) return s.set(ws_constant(constant::enclosed_empty_text));
    pocket* const p = pock_new(nested, 0, 1);
    p->items()[0] = s.give();
    s.value = p;
}

// The rank is tested before the shape is counted, as callers may join two shapes and bring up to
// twice max_rank axes.
word prim_result_count(unsigned rank, const word* shape) {
    if (rank > max_rank) err_signal(err::limit, why::rank_of_result_would_exceed_maximum);
    return pock_shape_count(rank, shape);
}

namespace {

bool has_shape(const pocket* p, unsigned rank, const word* shape) {
    return p->rank() == rank && std::equal(shape, shape + rank, p->shape());
}

} // namespace

// The data keep their place, or move up by the words that a higher rank needs.
bool prim_recut(slot& s, unsigned rank, word count) {
    pocket* p = s.get();
    if (!pock_is_private(p) || !ws_in_heap(p)) return false;
    const unsigned old_rank = p->rank();
    const element_info& info = info_of(p->element());
    const word have = p->item_count();
    const unsigned added = rank > old_rank ? rank - old_rank : 0;
    // Added axes shift the data by whole words. If items must start at every second word, one
    // added axis would misplace them, and two would not.
    if (added % info.alignment != 0) return false;
    // Growing comes before any change, so that after a refusal the caller can still copy the whole
    // argument. While the rank falls, the data still lie behind the old shape, hence the larger
    // rank.
    if ((added != 0 || count > have) && !pock_try_grow(p, p->element(), std::max(rank, old_rank), count)) return false;
    if (p->is_nested())
        for (word i = count; i < have; ++i) pock_release(p->items()[i]);
    if (added != 0) {
        // Bits round up to whole bytes: ten Booleans take (10 + 7) >> 3 = 2.
        const word bytes = ((std::min(have, count) << info.log2_bits) + 7) >> 3;
        std::memmove(p->data() + added * sizeof(word), p->data(), bytes);
    }
    // With fewer axes the data stay and the start of the block moves up: from rank 3 to 1 it goes
    // two words, which leaves one word for the shape.
    if (rank < old_rank) s.value = p = pock_begin_later(p, old_rank - rank);
    p->type = (p->type & ~word(0xF0)) | rank << 4;
    // The remaining items may fit a narrower type, for instance when the only large number was cut
    // off.
    if (count != have) p->type &= ~type_flag::squeezed;
    return true;
}

bool prim_begin_with_items(unsigned rank, const word* shape) {
    const word count = pock_shape_count(rank, shape);
    const word have = reg.right->item_count();
    // Without items prim_recut is not tried: an empty nested array still holds a prototype as item
    // 0, which a cut to none would release with the rest.
    if (count != 0 && have != 0 && prim_recut(reg.right, rank, count)) {
        std::copy_n(shape, rank, reg.right->shape());
        if (count < have) pock_trim(reg.right.get());
        reg.result.take(reg.right);
        return true;
    }
    pocket* const made = pock_new_shaped(reg.result, reg.right->element(), rank, shape);
    item_place to(made), from(reg.right.get());
    items_copy(to, from, std::min(count, have));
    if (count == have) made->type |= reg.right->type & type_flag::squeezed;
    return false;
}

namespace {

void reshape_to_scalar() {
    if (!reg.right->is_array()) return reg.result.take(reg.right);
    if (reg.right->is_nested() && reg.right->item_count() == 0) {
        reg.result.set(prim_fill_item(reg.right));
        return;
    }
    reg.result.set(pock_item_at(reg.right, 0));
    prim_enclose_in_slot(reg.result);
}

void make_empty(unsigned rank, const word* shape) {
    bool text = reg.right->is_character();
    if (reg.right->is_nested()) {
        temp_entry prototype{prim_prototype(reg.right)};
        text = prototype->is_character();
        if (!prototype->is_simple_scalar()) {
            held& place = pock_new_shaped(reg.result, nested, rank, shape)->items()[0];
            place = prototype.give();
            return;
        }
    }
    if (rank == 1) return reg.result.set(text ? pock_empty_text() : pock_empty_numeric());
    pock_new_shaped(reg.result, text ? wchar8 : boolean, rank, shape)->type |= type_flag::squeezed;
}

void repeat_items(unsigned rank, const word* shape, word count) {
    // The flag is cleared on a block of its own, so that other holders of the array keep theirs.
    // Squeezing the few items now spares a look at the many later.
    if (reg.right->type & type_flag::keep_type) {
        pock_unshare(reg.right);
        reg.right->type &= ~type_flag::keep_type;
    }
    pock_squeeze(reg.right.get());
    const word have = reg.right->item_count();
    // A single 0 or 1 may lie there as int8, but several of them are kept as Booleans.
    if (have == 1 && reg.right->element() == int8 && (*reg.right->data() & 0xFE) == 0) {
        const bool value = *reg.right->data();
        pock_fill_bits(pock_new_shaped(reg.result, boolean, rank, shape)->data(), 0, value, count);
    } else {
        const bool reused = prim_begin_with_items(rank, shape);
        items_repeat(reg.result.get(), have, count);
        // When 2 items grow to 5 in their own block, the references in places 0 and 1 are counted
        // already, so counting starts at 2; in a copy it starts at 0.
        items_share(reg.result.get(), reused ? have : 0);
    }
    reg.result->type |= type_flag::squeezed;
}

} // namespace

void prim_reshape_keep_items(unsigned rank, const word* shape) {
    if (rank == 0) return reshape_to_scalar();
    prim_enclose_ref_in_slot(reg.right);
    if (has_shape(reg.right.get(), rank, shape)) return reg.result.take(reg.right);
    const word count = reg.right->item_count();
    if (rank == 1 && reg.right->rank() == 0) {
        if (reg.right.value == reg.scalar_zero) return reg.result.set(ws_constant(constant::vector_0));
        if (reg.right.value == reg.scalar_one) return reg.result.set(ws_constant(constant::vector_1));
    }
    const bool reused = prim_begin_with_items(rank, shape);
    if (reused) return;
    // With no items to copy, the prototype is carried over by hand, and items_share counts it.
    if (count == 0 && reg.result->is_nested()) reg.result->items()[0] = reg.right->items()[0];
    items_share(reg.result.get());
}

void prim_reshape_to(unsigned rank, const word* shape) {
    const word count = pock_shape_count(rank, shape);
    if (rank == 0) return reshape_to_scalar();
    prim_enclose_ref_in_slot(reg.right);
    if (reg.right->item_count() == count) return prim_reshape_keep_items(rank, shape);
    if (count == 0) return make_empty(rank, shape);
    if (reg.right->item_count() == 0) reg.right.set(prim_fill_item(reg.right));
    const word have = reg.right->item_count();
    if (have == count) return prim_reshape_keep_items(rank, shape);
    if (have < count) return repeat_items(rank, shape, count);
    if (!prim_begin_with_items(rank, shape)) items_share(reg.result.get());
    // The items cut off may have been the only nested ones, so that what is left can be a simple
    // array.
    pock_simplify(reg.result);
}

} // namespace zalvor
