// Services of ⌶ from 9000 on, nearly all for booleans: see ibx.h. They take arrays as they are stored, so each begins
// with what it demands of them.
#include "memory/constants.h"
#include "memory/heap/memory1.h"
#include "memory/tables/pool.h"
#include "memory/values/unshare.h"
#include "operators/reduce/fold.h"
#include "scalar/scal.h"
#include "spaces/sysvars/quadvar.h"
#include "system/extended/ibx.h"
#include "system/extended/ibx_args.h"

#include <numeric>

namespace zalvor {

using namespace ibx;

namespace {

// Constants of functions and of the system must stay what they are, and a mapped file may not be writable.
void make_changeable(slot& bits) {
    const auto node = pool_intern(pool_mode::find, bits);
    // Constants are recognised by being the same pocket, not by equal contents.
    bool is_constant = node && node->value == bits.value;
    for (unsigned i = 0; i < constant::count; ++i) is_constant |= temp_entry{ws_constant(i)}.value == bits.value;
    // After unsharing, the change goes to a copy that other holders do not see; otherwise it is
    // made in place for all of them.
    if (is_constant || !ws_in_heap(bits.get())) pock_unshare(bits);
}

action assign_bits(bool value) {
    const operand indices = right();
    // The whole range is checked before the first write, so a bad index leaves the bits as they
    // were. Indices count from 0.
    require(within(indices, 0, std::int64_t(left().count())), err::index);
    make_changeable(reg.left);
    std::uint8_t* const bits = reg.left->data();
    if (indices.type() == boolean) {
        // Boolean indices can name only items 0 and 1, so each is set once if it occurs at all.
        for (const bool index : {false, true})
            if (pock_find_bit(indices->data(), 0, indices.count(), index) != indices.count())
                set_bit_at(bits, index, value);
    } else {
        with_integers(indices, [&](auto all) {
            for (const word index : all) set_bit_at(bits, index, value);
        });
    }
    return give(pock_bool(value));
}

void check_assignment(type_set index_types) {
    left().of({boolean}).vector();
    right().numeric().of(index_types, err::nonce).that(quad_io() == 0, err::nonce);
}

void check_same_shape() {
    // Ranks that differ are a nonce error when either side has one item, otherwise a rank error.
    if (left()->rank() != reg.right->rank())
        err_signal(left().count() == 1 || right().count() == 1 ? err::nonce : err::rank);
    require(std::equal(reg.left->shape(), reg.left->shape() + reg.left->rank(), reg.right->shape()), err::length);
}

action times_in(element_type type) { return stored_as(type, scal_dyadic(token::times)); }

} // namespace

action ibx_bool_copy_bits() {
    sole().of({nested}).vector().of_length(3);
    temp_entry to{pock_item_at(reg.right, 0)}, from{pock_item_at(reg.right, 1)}, places{pock_item_at(reg.right, 2)};
    const word room = operand(to).simple().of({boolean}).vector().count();
    const word given = operand(from).simple().of({boolean}).vector().count();
    pock_require_array(places);
    operand(places).vector().of_length(3).of({boolean, int8, int16, int32, float64});
    const std::vector<std::int64_t> numbers = pock_ints(places);
    const word i = numbers[0], j = numbers[1], n = numbers[2];
    // Comparing n with room - i avoids a sum that could overflow: with room 10 and i = 8, n may be
    // at most 2.
    require(i <= room && n <= room - i && j <= given && n <= given - j, err::index);
    // When both are one array, the source becomes a separate copy, so bits already written are not
    // read again.
    if (from.value == to.value) pock_unshare(from);
    make_changeable(to);
    pock_copy_bits(to->data(), i, from->data(), j, n);
    return give(to.give());
}

action ibx_bool_set_by_table() {
    left().of({boolean}).vector();
    right().of({int8, int16});
    return assign_bits(true);
}

action ibx_bool_assign_by_table(bool value) {
    check_assignment(integers_or_bits);
    // With at least two items, boolean indices are always in range.
    require(left().count() >= 2);
    if (right().type() == boolean) right().in_groups_of(64);
    return assign_bits(value);
}

action ibx_bool_assign_direct(bool value) {
    check_assignment(integers);
    return assign_bits(value);
}

action ibx_bool_index_of() {
    const operand bits = left().vector().of({boolean});
    // A bit that is not found gives the length plus ⎕IO: looking for 0 in 1 1 1 with ⎕IO 1 gives
    // 4.
    return give(pock_from_u64(quad_io() + pock_find_bit(bits->data(), 0, bits.count(), right().selector())));
}

action ibx_bool_member() {
    const operand wanted = left(), bits = right().vector().of({boolean});
    const std::int32_t value = wanted.scalar().of({int8}).item(0);
    require(value <= 1);
    return give(pock_bool(pock_find_bit(bits->data(), 0, bits.count(), value != 0) != bits.count()));
}

action ibx_bool_not() {
    right().of({boolean});
    // A left argument is accepted but must be gone before the monadic primitive runs.
    reg.left.release();
    return stored_as(boolean, scal_monadic_not());
}

action ibx_int8_to_boolean() {
    // With 0 or 1 on the left any number of items is packed, with another number only fewer than 8.
    const bool examines_groups = left().scalar().of({int8}).is_selector();
    // Items other than 0 and 1 are no error; the result is then int8. So it is for nine zeros with
    // 5 on the left, but seven are packed.
    const bool packs = within(right().of({int8}), 0, 2) && (examines_groups || right().count() < 8);
    reg.result.share(reg.right.value);
    return stored_as(packs ? boolean : int8);
}

action ibx_bool_plus_scan() {
    const word n = sole().of({boolean}).vector().count();
    if (n == 0)
        reg.result.share(reg.right.value);
    else
        op_scan_plus(0);
    // The type follows from the length, the highest total possible, and not from the totals
    // reached.
    return stored_as(type_for_numbers_up_to(double(n)));
}

action ibx_bool_plus_bool() {
    check_same_shape();
    left().of({boolean}), right().of({boolean});
    // Sums are 0, 1 or 2, so int8 holds them.
    return stored_as(int8, scal_dyadic(token::plus));
}

action ibx_bool_times_scalar() {
    const bool scalar_first = left()->rank() == 0 && right().type() == boolean;
    require(scalar_first || (reg.right->rank() == 0 && left().type() == boolean), err::nonce);
    // Multiplying by 0 or 1 cannot leave the number's type, so the result keeps it. Two booleans
    // are refused, as the type set has no boolean.
    return times_in((scalar_first ? left() : right()).of({int8, int16, int32, float64, cmpx}, err::nonce).type());
}

action ibx_mask_times() {
    const word n = left().of({boolean}).vector().count();
    return times_in(right().vector().of_length(n).in_groups_of(8).of(machine_numbers, err::nonce).type());
}

action ibx_mask_times_wide() {
    check_same_shape();
    const bool mask_first = left().type() == boolean;
    // Exactly one side must be boolean.
    require(mask_first != (right().type() == boolean), err::nonce);
    return times_in((mask_first ? right() : left()).in_groups_of(8).of({int32, float64}, err::nonce).type());
}

action ibx_masked_int8_sum() {
    const operand mask = left(err::nonce).of({boolean}, err::nonce).vector(err::nonce);
    const auto items =
        right().of({int8}, err::nonce).vector(err::nonce).of_length(mask.count()).in_groups_of(8).items<std::int8_t>();
    std::int64_t total = 0;
    // The total is whole and summed in 64 bits, but the result is a float.
    for (word i = 0; i < items.size(); ++i) total += items[i] * bit_at(mask->data(), i);
    return give(pock_from_float(double(total)));
}

action ibx_max_by_type_pair() {
    check_same_shape();
    // This relies on element_type listing the machine numbers from narrow to wide: int8 with
    // float64 gives float64.
    const element_type wider = std::max(left().of(machine_numbers).type(), right().of(machine_numbers).type());
    return stored_as(wider, scal_dyadic(token::ceiling));
}

} // namespace zalvor
