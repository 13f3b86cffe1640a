/*
 * Compares scal_find_first, which finds the first item where a comparison gives a wanted answer,
 * with a plain loop. The check stores runs of zeros with a single 1 in two element types, and the
 * loop works out the expected index from the place of that 1 alone. Numbers go through six
 * comparisons and characters through equality.
 */
#include "scalar/first_index.h"

#include "codes/token_codes.h"
#include "memory/values/movs.h"

#include <gtest/gtest.h>

namespace zalvor {
namespace {

using enum element_type;

// The answers stand in the order of the token codes, which must follow one another from less to
// not_equal.
bool holds(unsigned code, int a, int b) {
    const bool answers[] = {a < b, a <= b, a == b, a >= b, a > b, a != b};
    return answers[code - token::less];
}

std::vector<std::uint8_t> stored_as(element_type type, const std::vector<std::int32_t>& items) {
    // Eight bytes an item are enough for float64, the widest type used here. Characters are read
    // from the same integers as wchar32, so that characters are converted from characters.
    std::vector<std::uint8_t> data(items.size() * 8 + 8);
    cursor_acc to(type, data.data()), from(is_character(type) ? wchar32 : int32, items.data());
    pock_convert_run(to, from, items.size());
    return data;
}

// Runs of zeros that begin inside their data, with one 1 on the left or on the right.
void check(unsigned code, element_type left_type, element_type right_type) {
    constexpr word n = 6000, offset = 3;
    // The places lie on both sides of block edges. At 6000 the 1 comes just after the run and must
    // not be found; the vectors have one item more to hold it.
    for (const word place : {0, 63, 64, 319, 320, 5439, 5440, 5999, 6000})
        for (const int form : {0, 1, 2, 3}) {
            // Bit 0 of form puts the 1 on the left, and bit 1 makes the other side one repeated
            // item.
            const bool one_left = form & 1, other_repeats = form & 2;
            std::vector<std::int32_t> zeros(offset + n + 1), marked = zeros;
            marked[offset + place] = 1;
            const auto l = stored_as(left_type, one_left ? marked : zeros),
                       r = stored_as(right_type, one_left ? zeros : marked);
            const item_run left{left_type, l.data(), offset, other_repeats && !one_left},
                right{right_type, r.data(), offset, other_repeats && one_left};
            for (const bool wanted : {false, true}) {
                // For equality with the 1 at 63, the first true is at 0 and the first false at 63.
                // If none is found the index is n.
                word expected = 0;
                while (expected < n &&
                       holds(code, one_left && expected == place, !one_left && expected == place) != wanted)
                    ++expected;
                ASSERT_EQ(scal_find_first(code, wanted, left, right, n, 1e-14), expected)
                    << code << ' ' << info_of(left_type).name << ' ' << info_of(right_type).name << ' ' << form;
                // An empty run gives 0, its own length.
                ASSERT_EQ(scal_find_first(code, wanted, left, right, 0, 1e-14), 0u);
            }
        }
}

TEST(first_index, agrees_with_a_plain_loop_for_every_pair_of_types) {
    for (unsigned code = token::less; code <= token::not_equal; ++code)
        for (const element_type left : {boolean, int8, int16, int32, float64})
            for (const element_type right : {boolean, int8, int16, int32, float64}) check(code, left, right);
    for (const element_type left : {wchar8, wchar16, wchar32})
        for (const element_type right : {wchar8, wchar16, wchar32}) check(token::equal, left, right);
}

} // namespace
} // namespace zalvor
