// Control numbers at the edges of their ranges, in the types that no transcript can force.
#include "codes/err.h"
#include "memory/values/fastacc.h"
#include "numeric/complex.h"
#include "numeric/decimal.h"

#include <gtest/gtest.h>

using namespace zalvor;
using enum facc_status;

namespace {

constexpr unsigned floats = unsigned(element_type::float64), complexes = unsigned(element_type::cmpx),
                   decimals = unsigned(element_type::decf_bid);

// Reads the digits once as a decimal and derives the double and the complex number from it. The
// imaginary part of 1e-15 is within tolerance, so the three types must give the same status and
// value.
template <class Out, class Table, class... More>
void expect_all_types(const Table& table, const char* digits, facc_status status, Out value, More... more) {
    SCOPED_TRACE(digits);
    const decimal_value decimal = dec_from_text(digits);
    const double real = dec_to_double(decimal);
    const complex_value complex{real, 1e-15};
    for (const auto& [type, item] :
         {std::pair<unsigned, const void*>{floats, &real}, {complexes, &complex}, {decimals, &decimal}}) {
        Out out{};
        EXPECT_EQ(table[type](&out, item, 1, more...), status);
        EXPECT_EQ(out, value);
    }
}

TEST(fastacc, whole_within_an_absolute_tolerance) {
    // The first is 1e-15 away from a whole number and is taken for it; the second is 1e-12 away
    // and is not.
    expect_all_types(facc_int32_kernels, "-0.999999999999999", converted, -1);
    expect_all_types(facc_int32_kernels, "100.000000000001", not_whole, 0);
    expect_all_types(facc_int32_kernels, "1E300", too_high, INT32_MAX);
    // For int32 too_high also covers what is too low; the value, the nearest end of the range,
    // tells the side.
    expect_all_types(facc_int32_kernels, "-2147483649", too_high, INT32_MIN);

    // A value just below 0 still counts as 0, while -1 is too low for an unsigned word.
    expect_all_types(facc_uint64_kernels, "-1E-15", converted, word(0));
    expect_all_types(facc_uint64_kernels, "-1", too_low, word(0));
    // 2^63, which a signed word could not hold, and then 2^64, the first value past the range.
    expect_all_types(facc_uint64_kernels, "9223372036854775808", converted, word(1) << 63);
    expect_all_types(facc_uint64_kernels, "18446744073709551616", too_high, UINT64_MAX);

    // With origin 1 and length 2 the indexes 1 and 2 are good and come out counted from 0, so 2
    // gives 1.
    expect_all_types(facc_index_kernels, "0", too_low, 0u, 1u, 2u);
    expect_all_types(facc_index_kernels, "2.000000000000001", converted, 1u, 1u, 2u);
    expect_all_types(facc_index_kernels, "3", too_high, 0u, 1u, 2u);
}

TEST(fastacc, readers_refuse_what_is_no_count_or_not_real) {
    // 2^51 is read as a count, but 2^53 and -1 throw.
    const double counts[] = {0x1p51, 0x1p53, -1};
    EXPECT_EQ(facc_count_readers[floats](counts, 0), std::int64_t(1) << 51);
    EXPECT_THROW(facc_count_readers[floats](counts, 1), apl_error);
    EXPECT_THROW(facc_count_readers[floats](counts, 2), apl_error);
    // An imaginary part of 1e-15 is dropped and one of 1e-13 is refused.
    const complex_value numbers[] = {{2.5, 1e-15}, {2.5, 1e-13}};
    EXPECT_EQ(facc_double_readers[complexes](numbers, 0), 2.5);
    EXPECT_THROW(facc_double_readers[complexes](numbers, 1), apl_error);
}

} // namespace
