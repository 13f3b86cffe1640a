/*
 * Carries out membership, without, intersection, union, index-of, unique and the nub sieve on the
 * arguments in reg.left and reg.right, leaving the answer in reg.result. The selecting functions
 * first make a mask, by find_members or mark_first_cells, and then pass it as left argument to
 * prim_replicate_expand. Index-of asks search_list or a cell_search for positions instead. The
 * functions called on the way read and overwrite the same registers, so an array that is needed
 * afterwards must first be shared into a temp_entry.
 */
#include "arrays/search/sets.h"

#include "arrays/cat.h"
#include "arrays/mixed.h"
#include "arrays/replicate.h"
#include "arrays/search/itemhash.h"
#include "arrays/search/match.h"
#include "arrays/search/search.h"
#include "arrays/select/selassi.h"
#include "arrays/shape.h"
#include "codes/err.h"
#include "memory/values/fsup.h"
#include "memory/values/number_types.h"
#include "memory/values/pockutil.h"
#include "scalar/scal.h"
#include "spaces/sysvars/quadvar.h"

#include <cstring>
#include <utility>

namespace zalvor {

namespace {

using enum element_type;

void resolve(slot& s) {
    exec_resolve_cell(s);
    prim_enclose_ref_in_slot(s);
}
void resolve_arguments() {
    resolve(reg.left);
    resolve(reg.right);
}

// Where one array has its only item, the scalar functions answer.
void compare_with_one(const slot& single, const slot& items, bool present) {
    // The arguments may be references to reg.left and reg.right themselves, so both are secured
    // before either register is overwritten.
    temp_entry one{pock_item_at(single, 0)}, all{pock_share(items.value)};
    reg.left.take(all);
    reg.right.take(one);
    (void)(present ? scal_single_equal : scal_single_not_equal)(); // of simple arrays: no transfer can come
}

void store_single_bit(bool value) { // single items are never stored as bits
    if (reg.result->rank() == 0) return reg.result.set(pock_bool(value));
    // The old result lives on as the model for the shape while reg.result receives its
    // replacement.
    temp_entry model;
    model.take(reg.result);
    *pock_new_like(reg.result, int8, model)->data() = value;
}

// Eight answers to a byte.
template <class Answer> void write_bits(std::uint8_t* bits, word count, Answer answer) {
    // The first answer of eight ends up in the highest bit: 1 0 0 0 0 0 0 1 gives 129. The bits
    // must start at a whole byte; a rest of fewer than eight is set bit by bit, leaving its
    // neighbours alone.
    word i = 0;
    for (; i + 8 <= count; i += 8) {
        unsigned byte = 0;
#pragma GCC unroll 8
        for (unsigned k = 0; k < 8; ++k) byte = 2 * byte + answer(i + k);
        bits[i / 8] = std::uint8_t(byte);
    }
    for (; i < count; ++i) set_bit_at(bits, i, answer(i));
}

// Calls use(f), where f(i) is what `answer` makes of what the table says of sought item i. Of bytes each value is asked
// once.
template <class Table, class Answer, class Use>
void with_direct_answers(const Table& table, word count, Answer answer, Use use) {
    constexpr word byte_values = 256;
    // Beyond 256 items, asking for each possible byte costs fewer look-ups than asking for each
    // item. The answers are indexed by the byte without sign but looked up with it, so a sought -1
    // reads answers[255].
    if (table.cell_bytes == 1 && count > byte_values) {
        decltype(answer(0)) answers[byte_values];
        for (word v = 0; v < byte_values; ++v) answers[v] = answer(table.look_up(std::int8_t(v)));
        return use([&answers, sought = table.sought](word i) { return answers[sought[i]]; });
    }
    table.with_sought([&](const auto* sought) { use([=](word i) { return answer(table.look_up(sought[i])); }); });
}

void mark_by_search(const slot& table, const slot& sought, bool present) {
    const cell_search search(table, sought, 1, search_answer::members);
    std::uint8_t* const bits = reg.result->data();
    const word count = search.sought_cells();
    const auto write = [=](auto answer) { write_bits(bits, count, answer); };
    // The set and the direct table are tried first because they can be read inline, without a call
    // of the finder for each stretch.
    if (const value_set* const members = search.members())
        return with_direct_answers(*members, count, [=](bool found) { return found == present; }, write);
    const auto wanted = [=, cells = search.table_cells()](word position) { return (position < cells) == present; };
    if (const direct_table* const direct = search.direct()) return with_direct_answers(*direct, count, wanted, write);
    search.find_all([=](word first, word n, const word* positions) {
        // A stretch has 1024 items, a multiple of 8, so each begins at a whole byte and no two
        // write to the same one.
        write_bits(bits + first / 8, n, [=](word i) { return wanted(positions[i]); });
    });
}

// Many items are compared with each of a few. False for other arguments.
bool mark_by_comparison(const slot& table, const slot& sought, bool present) {
    constexpr word few = 8, many = 256, stretch = 4096;
    const word count = sought->item_count(), candidates = table->item_count();
    if (candidates > few || count < many) return false;
    const scal_mode mode = scal_mode_in_force();
    const element_type type = items_common_type(table, sought, mode);
    // Only the few items of the table may be converted. If the many sought ones had to be, or if
    // the type has no kernel, the ordinary search takes over.
    if (type != sought->element() || !has_kernel_of_equal_item(type)) return false;
    temp_entry items{pock_share(table.value)};
    items_bring_to(items, type);
    const kernels::compare_kernel equal = kernel_of_equal_item(type);
    const word bytes = info_of(type).bytes;
    for (word first = 0; first < count; first += stretch) {
        const word n = std::min(stretch, count - first);
        // Both hold one bit for each item of a stretch. The matches of all candidates are gathered
        // in found, which therefore starts from zeros in every stretch.
        word found[stretch / 64] = {}, same[stretch / 64] = {};
        for (word k = 0; k < candidates; ++k) {
            equal(reinterpret_cast<std::uint8_t*>(same), items->data() + k * bytes, sought->data() + first * bytes, n,
                  type == float64 ? mode.tolerance : 0);
            for (word i = 0; i < std::size(found); ++i) found[i] |= same[i];
        }
        if (!present)
            for (word& bits : found) bits = ~bits;
        // Of 5000 items the second stretch has 904, and its 113 bytes go to byte 512 of the
        // result.
        std::memcpy(reg.result->data() + first / 8, found, (n + 7) / 8);
    }
    return true;
}

// One bit for each sought item, in the array's shape: whether it is present in the table, or whether it isn't.
void find_members(const slot& table, const slot& sought, bool present) {
    if (table->item_count() == 1 && !table->is_nested() && !sought->is_nested())
        return compare_with_one(table, sought, present);
    const word count = sought->item_count();
    pock_new_like(reg.result, boolean, sought);
    if (items_may_agree(table, sought)) {
        if (!mark_by_comparison(table, sought, present)) mark_by_search(table, sought, present);
    } else {
        // Items that can't agree are all absent, so every bit is 0 when presence is asked for and
        // 1 when absence is.
        pock_fill_bits(reg.result->data(), 0, !present, count);
    }
    // The first item's bit is the highest of its byte. It is passed by value, since the result is
    // replaced on the way.
    if (count == 1) store_single_bit(reg.result->data()[0] >> 7);
}

// The items of `from` that occur in `among`, or those that don't, as a vector.
void select_members(const slot& from, const slot& among, bool present) {
    if (from->item_count() == 0 && from->rank() == 1) return reg.result.share(from.value);
    // find_members may overwrite both registers, one of which may be what `from` refers to.
    temp_entry source{pock_share(from.value)};
    find_members(among, from, present);
    reg.right.take(source);
    reg.left.take(reg.result);
    prim_replicate_expand(0, false);
}

// The type must be the one reg.result was made with, as the body writes straight into its items.
// Any type but the three of whole numbers is taken for floats.
template <class Body> void with_positions(element_type type, Body&& body) { // body(items of the result, their count)
    const word count = reg.result->item_count();
    switch (type) {
    case int8: return body(reg.result->data<std::int8_t>(), count);
    case int16: return body(reg.result->data<std::int16_t>(), count);
    case int32: return body(reg.result->data<std::int32_t>(), count);
    default: return body(reg.result->data<double>(), count);
    }
}

void require_vectors() {
    if (reg.left->rank() > 1 || reg.right->rank() > 1) err_signal(err::rank);
}

// The product of all axes but the first: 20 for the shape 3 4 5, and 0 for 3 0. The items of
// scalars and vectors are cells by themselves.
word cell_size(const slot& s) { return s->rank() < 2 ? 1 : pock_shape_count(s->rank() - 1, s->shape() + 1); }

// Cells without items are told apart by what stands for their items.
bool same_empty_cells(const slot& a, const slot& b) {
    if (a->is_nested() != b->is_nested()) return false;
    return !a->is_nested() || prim_match_values(a->items()[0], b->items()[0]);
}

void mark_first_cells(const slot& array) {
    const word cells = array->rank() == 0 ? 1 : array->shape()[0], items = cell_size(array);
    reg.result.set(pock_new(boolean, 1, cells));
    // search_mark_first only sets bits, so the mask has to start from zeros. It also needs at
    // least one cell, hence the return below.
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
    if (selassi_is_proxy(reg.right)) err_signal(err::syntax); // (x∊y)←v: only (∊y)←v selects
    resolve_arguments();
    find_members(reg.right, reg.left, true);
    return action::act_none;
}

action prim_without() {
    resolve_arguments();
    // The right argument may have any rank, since only its items matter and not their arrangement.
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
    // select_members puts its mask into reg.left, so the left argument is kept aside until the
    // catenation. Duplicates within an argument stay: 1 2 with 2 3 3 selects 3 3 and gives 1 2 3
    // 3.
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
    // The axes of the right argument that remain in front of its cells shape the result. With 5 3
    // on the left and 2 4 3 on the right, cells are vectors of 3, and the result is 2 by 4.
    const unsigned frame = reg.right->rank() - (rank - 1);
    if (!std::equal(reg.left->shape() + 1, reg.left->shape() + rank, reg.right->shape() + frame))
        err_signal(err::length);

    const word cells = reg.left->shape()[0], items = cell_size(reg.left), origin = word(quad_io());
    const bool comparable = items_may_agree(reg.left, reg.right);
    // The answer for all cells when no search is needed: "not found", or the first position if the
    // cells are empty and alike.
    word only_answer = origin + cells;
    if (comparable && cells != 0 && items == 0 && same_empty_cells(reg.left, reg.right)) only_answer = origin;

    word shape[max_rank];
    std::copy_n(reg.right->shape(), frame, shape);
    // The largest number that can occur is the one for "not found", so it decides the type.
    const element_type type = type_for_numbers_up_to(double(origin + cells));
    pock_new_shaped(reg.result, type, frame, shape);
    if (!comparable || cells == 0 || items == 0) {
        with_positions(type, [=](auto* out, word count) { std::fill_n(out, count, only_answer); });
        return action::act_none;
    }
    // search_list answers only for a single sought item, so the result has one item to fill.
    if (const auto position = items == 1 ? search_list(reg.left.value, reg.right.value) : std::nullopt) {
        with_positions(type,
                       [=](auto* out, word) { *out = std::remove_reference_t<decltype(*out)>(*position + origin); });
        return action::act_none;
    }
    const cell_search search(reg.left, reg.right, items);
    with_positions(type, [&](auto* out, word count) {
        const auto index = [=](word position) {
            // A direct table gives UINT32_MAX for absent values, which std::min lowers to the
            // number of cells: with 10 cells and origin 1 the result is 11. The positions of
            // find_all below are already limited in this way.
            return std::remove_reference_t<decltype(*out)>(std::min(position, cells) + origin);
        };
        if (const direct_table* const direct = search.direct())
            return with_direct_answers(*direct, count, index, [=](auto answer) {
#pragma GCC unroll 4
                for (word i = 0; i < count; ++i) out[i] = answer(i);
            });
        search.find_all([=](word first, word n, const word* positions) {
#pragma GCC unroll 4
            for (word i = 0; i < n; ++i)
                out[first + i] = std::remove_reference_t<decltype(*out)>(positions[i] + origin);
        });
    });
    return action::act_none;
}

action same_unique() {
    resolve(reg.right);
    if (reg.right->rank() == 0) return prim_ravel();
    // A vector with fewer than two items can't hold duplicates and is handed on as it is.
    if (reg.right->rank() == 1 && reg.right->item_count() < 2) {
        reg.result.take(reg.right);
        return action::act_none;
    }
    mark_first_cells(reg.right);
    // The mask becomes the left argument, while reg.right still holds the array whose major cells
    // are selected.
    reg.left.take(reg.result);
    prim_replicate_expand(0, false);
    return action::act_none;
}

action same_nub_sieve() {
    resolve(reg.right);
    // One item means one major cell, whatever the rank, so the answer is a vector with a single 1.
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
