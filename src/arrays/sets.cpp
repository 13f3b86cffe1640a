#include "arrays/sets.h"

#include "arrays/cat.h"
#include "arrays/match.h"
#include "arrays/mixed.h"
#include "arrays/replicate.h"
#include "arrays/search.h"
#include "core/err.h"
#include "core/fsup.h"
#include "memory/pockutil.h"
#include "scalar/scal.h"
#include "system/quadvar.h"

#include <cstring>
#include <utility>

namespace zalvor {

namespace {

using enum element_type;

void resolve(slot& s) {
    exec_resolve_cell(s, 0, 0);
    prim_enclose_ref_in_slot(s);
}
void resolve_arguments() {
    resolve(reg.left);
    resolve(reg.right);
}

// Characters and numbers never meet.
bool may_share_items(const slot& a, const slot& b) {
    return a->item_count() != 0 && b->item_count() != 0 &&
           (a->is_nested() || b->is_nested() || a->is_character() == b->is_character());
}

// A result of bits in the shape of an array; single items are stored as int8.
struct bits_result {
    std::uint8_t* data;
    bits_result(const slot& model) {
        const word count = model->item_count();
        pocket* const p = pock_new_like(reg.result, count == 1 ? int8 : boolean, model);
        data = p->data();
        std::memset(data, 0, count == 1 ? 1 : (count + 7) / 8);
    }
    void finish() {
        if (reg.result->item_count() != 1) return;
        *data = *data != 0;
        if (reg.result->rank() == 0) reg.result.set(pock_bool(*data));
    }
};

// One bit for each item of `sought`, in its shape: whether it occurs in `table`.
void find_members(slot& table, slot& sought, bool negate) {
    bits_result result(sought);
    if (may_share_items(table, sought)) {
        cell_search search(table, sought);
        std::uint8_t* const bits = reg.result->data();
        const word absent = search.table_cells();
        search.find_all([=](word first, word n, const word* positions) {
            for (word i = 0; i < n; i += 8) {
                unsigned byte = 0;
                for (word k = i; k < std::min(n, i + 8); ++k) byte |= unsigned(positions[k] != absent) << (7 - (k & 7));
                bits[(first + i) / 8] = std::uint8_t(byte);
            }
        });
    }
    result.data = reg.result->data();
    if (negate) {
        const word count = sought->item_count();
        for (word i = 0; i < (count + 7) / 8; ++i) result.data[i] = ~result.data[i];
        if (count == 1) result.data[0] &= 0x80;
    }
    result.finish();
}

// The items of `from` that occur in `among`, or those that don't, as a vector.
void select_members(slot& from, slot& among, bool present) {
    if (from->item_count() == 0 && from->rank() == 1) return reg.result.share(from.value);
    temp_entry source{pock_share(from.value)};
    find_members(among, from, !present);
    reg.right.take(source);
    reg.left.take(reg.result);
    prim_replicate_expand(0, false);
}

template <class T> void store_positions(cell_search& search, word origin) {
    T* const out = reg.result->data<T>();
    search.find_all([=](word first, word n, const word* positions) {
        for (word i = 0; i < n; ++i) out[first + i] = T(positions[i] + origin);
    });
}

void require_vectors() {
    if (reg.left->rank() > 1 || reg.right->rank() > 1) err_signal(err::rank);
}

word cell_size(const slot& s) { return s->rank() < 2 ? 1 : pock_shape_count(s->rank() - 1, s->shape() + 1); }

void mark_first_cells(const slot& array) {
    const word cells = array->rank() == 0 ? 1 : array->shape()[0], items = cell_size(array);
    reg.result.set(pock_new(boolean, 1, cells));
    std::memset(reg.result->data(), 0, (cells + 7) / 8);
    if (cells == 0) return;
    if (items == 0) // cells without items are all the same
        set_bit_at(reg.result->data(), 0, true);
    else {
        temp_entry mask, source{pock_share(array.value)};
        mask.take(reg.result);
        search_mark_first(source, items, mask);
        reg.result.take(mask);
    }
}

} // namespace

action prim_membership() {
    resolve_arguments();
    find_members(reg.right, reg.left, false);
    return action::act_none;
}

action prim_without() {
    resolve_arguments();
    if (reg.left->rank() > 1) err_signal(err::rank);
    select_members(reg.left, reg.right, false);
    return action::act_none;
}

action prim_intersection() {
    resolve_arguments();
    require_vectors();
    select_members(reg.left, reg.right, true);
    return action::act_none;
}

action prim_union() {
    resolve_arguments();
    require_vectors();
    temp_entry left{pock_share(reg.left.value)};
    select_members(reg.right, reg.left, false);
    reg.right.take(reg.result);
    reg.left.take(left);
    prim_catenate_axis(0, false);
    return action::act_none;
}

action prim_index_of() {
    resolve_arguments();
    const unsigned rank = reg.left->rank();
    if (rank == 0 || reg.right->rank() < rank - 1) err_signal(err::rank);
    const unsigned frame = reg.right->rank() - (rank - 1);
    if (!std::equal(reg.left->shape() + 1, reg.left->shape() + rank, reg.right->shape() + frame)) err_signal(err::length);
    const word cells = reg.left->shape()[0], items = cell_size(reg.left), origin = word(quad_io()), last = origin + cells;

    const element_type type = last <= 127 ? int8 : last <= 32767 ? int16 : last <= 2147483647 ? int32 : float64;
    word shape[max_rank];
    std::copy_n(reg.right->shape(), frame, shape);
    pock_new_shaped(reg.result, type, frame, shape);
    if (items != 0 && may_share_items(reg.left, reg.right)) {
        cell_search search(reg.left, reg.right, items);
        switch (type) {
        case int8: store_positions<std::int8_t>(search, origin); break;
        case int16: store_positions<std::int16_t>(search, origin); break;
        case int32: store_positions<std::int32_t>(search, origin); break;
        default: store_positions<double>(search, origin);
        }
    } else { // one answer for all
        bool same = false;
        if (items == 0 && cells != 0) {
            temp_entry left{pock_share(reg.left.value)}, right{pock_share(reg.right.value)}, all;
            all.take(reg.result);
            prim_reshape_keep_items(rank - 1, shape);
            reg.result.take(all);
        }
        const word answer = same ? origin : last, count = reg.result->item_count();
        switch (type) {
        case int8: std::fill_n(reg.result->data<std::int8_t>(), count, std::int8_t(answer)); break;
        case int16: std::fill_n(reg.result->data<std::int16_t>(), count, std::int16_t(answer)); break;
        case int32: std::fill_n(reg.result->data<std::int32_t>(), count, std::int32_t(answer)); break;
        default: std::fill_n(reg.result->data<double>(), count, double(answer));
        }
    }
    return action::act_none;
}

action prim_unique() {
    resolve(reg.right);
    if (reg.right->rank() == 0) return prim_ravel();
    if (reg.right->rank() == 1 && reg.right->item_count() < 2) {
        reg.result.take(reg.right);
        return action::act_none;
    }
    mark_first_cells(reg.right);
    reg.left.take(reg.result);
    prim_replicate_expand(0, false);
    return action::act_none;
}

action prim_unique_mask() {
    resolve(reg.right);
    if (reg.right->item_count() == 1) {
        reg.result.set(pock_new(int8, 1, 1));
        *reg.result->data() = 1;
        reg.result->type |= type_flag::keep_type;
        return action::act_none;
    }
    mark_first_cells(reg.right);
    return action::act_none;
}

} // namespace zalvor
