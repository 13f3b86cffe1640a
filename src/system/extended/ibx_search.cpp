// Services of ⌶ from 9000 on that search, count and sort: see ibx.h. They take arrays as they are stored, so each
// begins with what it demands of them.
#include "arrays/search/grade.h"
#include "arrays/search/sets.h"
#include "arrays/select/index.h"
#include "memory/heap/long_work.h"
#include "memory/values/squeeze.h"
#include "spaces/sysvars/quadvar.h"
#include "system/extended/ibx.h"
#include "system/extended/ibx_args.h"

#include <bit>
#include <numeric>

namespace zalvor {

using namespace ibx;

namespace {

using i32 = std::int32_t;
constexpr i32 byte_values = 256, lowest_byte = -128;

// Shares the right argument into the left slot, so that prim_index_of looks the vector up in
// itself. In 7 5 7 the third item thus finds the place of the first. Whatever was in the left slot
// is gone afterwards, so callers must have finished with it.
action self_index() {
    reg.left.share(reg.right.value);
    return from_zero(prim_index_of());
}

// The type is read before the primitive runs, because the distinct items are to be stored in the
// type of the argument. The left slot holds at most a selector here and is dropped first.
action unique() {
    const element_type type = right().type();
    reg.left.release();
    return stored_as(type, same_unique());
}

action nub_sieve() {
    reg.left.release();
    return stored_as(boolean, same_nub_sieve());
}

// ¯1 gives slot 255 if it is stored in one byte and 65535 if in two, so a slot can index a table
// directly, with no offset for negative items.
word slot_of(operand small, word i) { // the item's bits, without a sign
    return info_of(small.type()).bytes == 1 ? small->data()[i] : small->data<std::uint16_t>()[i];
}
// 256 for a type of one byte, 65536 for one of two. Wider types would make the tables built from
// this far too large, so callers must keep them out.
word slots_of(operand small) { return word(1) << 8 * info_of(small.type()).bytes; }

// What the left argument of the tests of grading says.
struct grade_parameters {
    // The list is squeezed before its type is tested, so that small numbers kept in a wider type
    // aren't refused for that. The other methods rely on the length and type checked here.
    explicit grade_parameters(word count) {
        left().vector().of_length(count);
        pock_squeeze_slot(reg.left);
        left().of({int8});
    }
    // Reads the left argument afresh instead of a stored copy, which is why it can be static. A
    // number that isn't among the choices is counted 0 times, and that raises the domain error.
    static i32 one_of(word i, std::initializer_list<i32> choices) {
        return left().that(std::ranges::count(choices, left().item(i)), err::domain).item(i);
    }
    grade_direction direction(word i) const {
        return one_of(i, {1, -1}) == 1 ? grade_direction::up : grade_direction::down;
    }
    word origin(word i) const { return one_of(i, {0, 1}); }
    // The codes are the element types' own numbers, so index_type can cast one back. 0 leaves the
    // choice of type to index_type.
    i32 type_code(word i) const { return one_of(i, {0, i32(int8), i32(int16), i32(int32), i32(float64)}); }
};

element_type index_type(i32 code, word origin) { // code 0: the narrowest
    // With origin 1 the highest index is one more than with origin 0: 128 cells need indices up to
    // 127 from origin 0, which fit int8, but up to 128 from origin 1, which need int16. The max
    // keeps a count of 0 from wrapping round to a huge number when 1 is subtracted.
    const word count = right().with_axes()->shape()[0] + origin;
    const element_type needed = type_for_numbers_up_to(double(std::max<word>(count, 1) - 1));
    // Compares type codes as widths, so the numeric types must stay numbered from narrow to wide.
    // A type that is asked for but can't hold the highest index is a limit error.
    require(code == 0 || element_type(code) >= needed, err::limit);
    return code == 0 ? needed : element_type(code);
}

// Multiplies the lengths of the axes after the first, so the array must have a first axis. Both
// callers run index_type before this, which demands it. Booleans are packed: a cell of 16 bits is
// 2 bytes, while one of 12 bits doesn't end on a byte and is refused.
word cell_bytes() {
    const word items = pock_shape_count(reg.right->rank() - 1, reg.right->shape() + 1);
    if (right().type() != boolean) return items * info_of(right().type()).bytes;
    require(items % 8 == 0, err::length);
    return items / 8;
}

// The action passed in is evaluated before the body runs, so the result is already in its slot
// when its length is tested. A result of 32767 items is squeezed, one of 32768 stays as it is.
action squeezed_if_short(action done) {
    if (reg.result->item_count() <= INT16_MAX) pock_squeeze_slot(reg.result);
    return done;
}

} // namespace

action ibx_int16_member() {
    left(err::domain).of({int16}), right().of({int16});
    return stored_as(boolean, prim_membership());
}

action ibx_int32_member() {
    left().vector(), right().vector();
    left().of({int32}), right().of({int32});
    return stored_as(boolean, prim_membership());
}

action ibx_index_of_small() {
    const operand table = left().vector();
    // Characters may only be looked up among characters and numbers among numbers.
    require((table.type() == boolean || one_or_two_bytes.has(table.type())) &&
            table->is_character() == reg.right->is_character());
    // An item that isn't found gets ⎕IO plus the length of the table, so that is the highest
    // number to allow for. With ⎕IO 0 a table of 127 items still fits int8, one of 128 takes
    // int16. The min stops the choice at int32.
    const element_type type = std::min(type_for_numbers_up_to(double(quad_io() + table.count())), int32);
    return stored_as(type, prim_index_of());
}

action ibx_sorted_index_of() {
    const operand table = left().vector(), wanted = right().vector().of({table.type()});
    // Both vectors must have the same type in any case, but that type need not be an integer one
    // if either of them is empty.
    if (table.count() != 0 && wanted.count() != 0) table.of(integers);
    return from_zero(prim_index_of());
}

action ibx_int32_self_index() {
    left().scalar(), right().vector();
    // The selector is checked but has no effect on the result. The check has to come first, since
    // self_index overwrites the left slot.
    left().of({int8}).selector(2), right().of({int32});
    return self_index();
}

action ibx_int32_hash_ops() {
    enum operation { index_of, sieve, count, values, other_test_of_slots = 10 }; // 10 to 13 do the same as 0 to 3
    // Taken out as a number now, because self_index and unique both replace or drop the left
    // argument.
    const i32 given = left().scalar().of({int8}).item(0);
    right().of({int32}).vector();
    // 12 becomes 2 and counts. Numbers from 4 to 9, negative ones and those above 13 end up in the
    // default case.
    switch (given >= other_test_of_slots ? given - other_test_of_slots : given) {
    case index_of: return self_index();
    case sieve: return nub_sieve();
    // The distinct items are built in full, and then their number takes their place as the result:
    // 2 2 5 gives 2.
    case count: PASS_ON(unique()); return give(pock_from_u64(reg.result->item_count()));
    case values: return unique();
    default: err_signal(err::domain);
    }
}

// Builds a table with open addressing. A slot holds the position, from 0, of the first item with
// its value, or ¯1 if it is vacant. An item's search starts at its hash modulo the table size and
// steps to the next slot, going round at the end.
action ibx_int32_hash_table() {
    constexpr std::uint32_t multiplier = 0xA92D9B4F;
    constexpr i32 vacant = -1;
    // The usual size is a power of two at least twice the number of items, so half the slots or
    // more stay vacant: 200 items get 512 slots, 100 get the least size of 256, and none get 2.
    const word n = right().vector().of({int32}).count(), usual = n == 0 ? 2 : std::max<word>(std::bit_ceil(2 * n), 256);
    const std::int64_t size = reg.left ? left().scalar().of(integers).item(0) : std::int64_t(usual);
    // Positions are stored as int32, hence the limit on n. A size of 0 has to go because the hash
    // is taken modulo the size.
    require(size != 0), require(size > 0 && n <= INT32_MAX, err::limit);
    const std::span<i32> table = zeroed_result<i32>(int32, size), x = right().items<i32>();
    std::ranges::fill(table, vacant);
    for (word i = 0; i < n; ++i) {
        ws_work_on();
        // The product wraps at 32 bits before the modulo is taken, and the casts keep it unsigned,
        // so negative items also get a slot within the table.
        word at = std::uint32_t(x[i]) * multiplier % table.size();
        // Stops at a vacant slot or at one whose item has the same value.
        for (word tried = 1; table[at] != vacant && x[table[at]] != x[i]; ++tried) {
            // A size given on the left can be smaller than the number of distinct values. With 2
            // slots the third distinct value meets both taken, and this ends the search instead of
            // letting it go round for ever.
            require(tried < table.size());
            at = at + 1 == table.size() ? 0 : at + 1;
        }
        // A slot that is already taken here belongs to an equal item, and the earlier position
        // stays.
        if (table[at] == vacant) table[at] = i32(i);
    }
    return action::act_none;
}

action ibx_int32_without_scalar() {
    left().vector(), right().scalar();
    left().of({int32}), right().of(integers_or_bits);
    return stored_as(int32, prim_without());
}

action ibx_small_unique() {
    sole().vector().of(one_or_two_bytes, err::nonce);
    return unique();
}
action ibx_nub_sieve() {
    sole().vector().of({int8, int16}, err::nonce);
    return nub_sieve();
}

// Makes a row for each distinct key, in order of first appearance, with the number of different
// partners it occurs with. Keys 5 5 7 with partners 1 1 1 give the counts 1 and 1, because the
// second pair repeats the first.
action ibx_key_distinct_counts() {
    const operand keys = left().vector(err::nonce), partners = right().vector(err::nonce).of_length(keys.count());
    // At most one of the two may have two bytes, so the table of pairs needs no more than 256 ×
    // 65536 bits.
    keys.of({int8, int16}, err::nonce), partners.of(keys.type() == int8 ? one_or_two_bytes : one_byte, err::nonce);
    std::vector<bool> met(slots_of(keys) * slots_of(partners));
    std::vector<i32> counts(slots_of(keys)), in_order;
    for (word i = 0; i < keys.count(); ++i) {
        // Key slot 2 with partner slot 3 of one byte becomes pair 2 × 256 + 3 = 515, so different
        // pairs can't share a number.
        const word key = slot_of(keys, i), pair = key * slots_of(partners) + slot_of(partners, i);
        // The order of the tests matters: a key's count goes up only for a new pair. A key's first
        // item always makes a new pair, so no key is left out of in_order.
        if (!met[pair] && counts[key]++ == 0) in_order.push_back(i32(key));
        met[pair] = true;
    }
    reg.result.set(pock_new_matrix(int32, in_order.size(), 2));
    i32* out = reg.result->data<i32>();
    for (const i32 key : in_order) *out++ = key, *out++ = counts[key];
    return action::act_none;
}

action ibx_value_counts() {
    const i32 length = left().scalar().item(0), origin = quad_io();
    const operand values = right().of(integers_or_bits).that(length >= 0, err::limit);
    // The upper end is added in 64 bits, since ⎕IO 1 with the greatest length would overflow 32.
    // This check is what keeps the index in the loop below within counts.
    require(within(values, origin, std::int64_t(origin) + length), err::index);
    // No count can exceed the number of values, so this bound keeps the int32 counts from
    // overflowing.
    require(values.count() <= INT32_MAX, err::nonce);
    // Packed bits are turned into bytes here, before with_integers goes over them as whole
    // integers.
    if (values.type() == boolean) pock_convert_checked(reg.right, int8);
    const std::span<i32> counts = zeroed_result<i32>(int32, length);
    with_integers(values, [&](auto all) {
        // With ⎕IO 0 and length 5, the values 3 3 1 give 0 1 0 2 0.
        for (const i32 value : all) ++counts[value - origin];
    });
    return action::act_none;
}

action ibx_int8_histogram() {
    right().vector().of({int8});
    if (reg.left) left().scalar().of({int8}).selector(2);
    const std::span<i32> counts = zeroed_result<i32>(int32, byte_values);
    // ¯128 is counted in slot 0 and 127 in slot 255, so the 256 slots cover the type and no range
    // check is needed.
    for (const i32 value : right().items<std::int8_t>()) ++counts[value - lowest_byte];
    return action::act_none;
}

action ibx_int8_from_histogram() {
    const operand counts = sole().vector().of({int32}).of_length(byte_values);
    // A negative count would spoil both the length of the result and the filling.
    require(within(counts, 0, INT64_MAX));
    // The sum starts from a word, so counts that together exceed int32 don't overflow.
    reg.result.set(pock_new(int8, 1, std::accumulate(counts->data<i32>(), counts->data<i32>() + byte_values, word(0))));
    std::int8_t* out = reg.result->data<std::int8_t>();
    // fill_n returns the end of what it wrote, and the next value goes on from there. A count of 0
    // writes nothing. As the values rise from ¯128, the result comes out sorted.
    for (i32 i = 0; i < byte_values; ++i) out = std::fill_n(out, counts.item(i), std::int8_t(lowest_byte + i));
    return action::act_none;
}

action ibx_counting_grade() {
    sole().vector().of({int32});
    return stored_as(int32, grade_up());
}

action ibx_counting_sort() {
    // Holds the items across the grading, because the right slot is about to take the grade while
    // the items move to the left to be selected from.
    const temp_entry items{pock_share(reg.right.value)};
    PASS_ON(ibx_counting_grade());
    reg.left.share(items.value);
    reg.right.take(reg.result);
    // The grade counts from ⎕IO, so the selection must do so too. With ⎕IO 1, 30 10 20 has the
    // grade 2 3 1, which selects 10 20 30.
    idx_select_cells(quad_io());
    return stored_as(int32);
}

action ibx_grade_kernel_test() {
    const grade_parameters given(3);
    const grade_direction direction = given.direction(0);
    const word origin = given.origin(1);
    const element_type type = index_type(given.type_code(2), origin);
    const word bytes = cell_bytes();
    // Lets through cells of 1, 2, 4 or 8 bytes. Cells without items have 0 bytes, which isn't a
    // power of two, and are refused as well.
    require(std::has_single_bit(bytes) && bytes <= sizeof(word));
    grade_monadic(direction, origin);
    // Only cells of one byte get the floats that were asked for.
    return type == float64 && bytes != 1 ? squeezed_if_short(action::act_none) : stored_as(type);
}

action ibx_small_range_grade_test() {
    const grade_parameters given(3);
    const grade_direction direction = given.direction(0);
    const auto width = unsigned(given.one_of(1, {1, 2, 4, 8}));
    const word origin = given.origin(2);
    // Widths 1, 2, 4 and 8 become 0 to 3 steps from int8, which counts on int8, int16, int32 and
    // float64 having consecutive codes.
    const element_type type = index_type(i32(int8) + std::countr_zero(width), origin);
    require(cell_bytes() == sizeof(std::int16_t) || cell_bytes() == sizeof(i32));
    // Only a vector of integers that lie close together gets a result.
    if (reg.right->rank() != 1 || !integers.has(right().type()) || right().count() == 0) return action::act_none;
    const temp_entry extremes{prim_vector_min_max(right())};
    // The spread must be less than twice the number of items: three items from 10 to 15 are
    // graded, three from 10 to 16 aren't. The subtraction is done in 64 bits because the extremes
    // of int32 lie further apart than int32 can hold.
    if (word(std::int64_t(operand(extremes).item(1)) - operand(extremes).item(0)) >= 2 * right().count())
        return action::act_none;
    grade_monadic(direction, origin);
    return stored_as(type);
}

action ibx_identity_grade_test() {
    const grade_parameters given(2);
    const word origin = given.origin(0);
    const i32 code = given.type_code(1);
    index_type(code, origin); // only checks: the indices count from ⎕IO, whatever the origin
    // The wider of the type that the indices need and the one asked for, so code 0 gets the
    // narrowest that fits.
    const element_type type = std::max(index_type(0, quad_io()), element_type(code));
    const std::span<double> indices = zeroed_result<double>(float64, reg.right->shape()[0]);
    std::iota(indices.begin(), indices.end(), quad_io());
    return stored_as(type);
}

action ibx_index_narrow_test() {
    const auto type = element_type(left().scalar().of({int8}).item(0));
    // The number on the left is itself a type code, and the two allowed decide how negative items
    // come out in the loop below.
    right().that(type == int32 || type == float64, err::domain).vector().of(integers);
    // As floats the indices have no sign: ¯1 becomes 2*64.
    const std::span<double> out = zeroed_result<double>(float64, right().count());
    for (word i = 0; i < out.size(); ++i)
        out[i] = type == int32 ? right().item(i) : double(word(std::int64_t(right().item(i))));
    return squeezed_if_short(stored_as(type));
}

} // namespace zalvor
