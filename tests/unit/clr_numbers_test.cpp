// Arrays of numbers on their way to .NET and back.
#include "platform/clr/clr_numbers.h"

#include <gtest/gtest.h>
#include <limits>
#include <vector>

namespace zalvor {

namespace {

template <class From, class To>
void expect_copy(clr_number type, const std::vector<From>& from, clr_number wanted, const std::vector<To>& same) {
    std::vector<To> copied(from.size());
    ASSERT_TRUE(clr_copy_numbers(from.data(), type, copied.data(), wanted, std::int64_t(from.size())));
    EXPECT_EQ(copied, same);
}

// Among many that fit, so that those looked at in one step count as well.
template <class From> bool fits(clr_number type, From number, clr_number wanted) {
    constexpr std::int64_t count = 100;
    std::vector<From> numbers(count, From(1));
    numbers[count / 2] = number;
    return clr_copy_numbers(numbers.data(), type, nullptr, wanted, count);
}

} // namespace

TEST(ClrNumbers, ArriveAsTheyWere) {
    using enum clr_number;
    expect_copy<std::int16_t, std::uint8_t>(int16, {0, 1, 127, 128, 255}, uint8, {0, 1, 127, 128, 255});
    expect_copy<double, std::int64_t>(float64, {-4503599627370496.0, 7}, int64, {-4503599627370496, 7});
    expect_copy<std::uint32_t, double>(uint32, {0, 4294967295}, float64, {0, 4294967295.0});
    expect_copy<std::int8_t, float>(int8, {-128, 127}, float32, {-128, 127});
}

TEST(ClrNumbers, AreRefusedWhereTheyWouldChange) {
    using enum clr_number;
    constexpr double inf = std::numeric_limits<double>::infinity(), nan = std::numeric_limits<double>::quiet_NaN();
    for (const double each : {0.5, -1.0, 256.0, 1e300, inf, nan}) EXPECT_FALSE(fits(float64, each, uint8)) << each;
    EXPECT_FALSE(fits(float64, 9223372036854775808.0, int64));
    EXPECT_TRUE(fits(float64, -9223372036854775808.0, int64));
    EXPECT_FALSE(fits(float64, 2.0, boolean));
    for (const double each : {inf, -inf, nan}) EXPECT_FALSE(fits(float64, each, float64)) << each;
    EXPECT_TRUE(fits(float64, -std::numeric_limits<double>::max(), float64));
    EXPECT_FALSE(fits(float32, -std::numeric_limits<float>::infinity(), float64));
    EXPECT_FALSE(fits(int32, -1, uint32));
    EXPECT_FALSE(fits(int32, -1, uint64));
    EXPECT_FALSE(fits(int32, 128, int8));
    EXPECT_TRUE(fits(int32, -128, int8));
    EXPECT_FALSE(fits(uint8, std::uint8_t(200), int8));
    EXPECT_FALSE(fits(uint64, std::numeric_limits<std::uint64_t>::max(), int64));
    EXPECT_FALSE(fits(int16, std::int16_t(-1), boolean));
}

} // namespace zalvor
