// Decimal numbers of 34 digits: the value type with its arithmetic, and the conversions that the rest needs.
// Exceptions gather in dec_status, one word for each thread: clear it, compute, look at it.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace zalvor {

// decimal128 with a binary significand. Nothing here asks for more than word alignment.
struct decimal_value {
    std::uint64_t low, high;
};

namespace dec_flag {
constexpr unsigned invalid = 1, zero_divide = 4, overflow = 8, underflow = 16, inexact = 32;
constexpr unsigned errors = invalid | zero_divide | overflow;
} // namespace dec_flag

extern thread_local unsigned dec_status;
inline unsigned dec_take_errors() { // what went wrong since the last call
    const unsigned raised = dec_status & dec_flag::errors;
    dec_status = 0;
    return raised;
}

// Exact: coefficient × 10 to the exponent.
constexpr decimal_value dec_make(std::uint64_t coefficient, int exponent = 0, bool negative = false) {
    return {coefficient, std::uint64_t(negative) << 63 | std::uint64_t(exponent + 6176) << 49};
}
constexpr decimal_value dec_from_u64(std::uint64_t x) { return dec_make(x); }
constexpr decimal_value dec_from_int64(std::int64_t x) {
    return x < 0 ? dec_make(0 - std::uint64_t(x), 0, true) : dec_make(std::uint64_t(x));
}

decimal_value dec_from_double(double x);     // by the shortest digits that read back as x: 0.1 is 0.1
decimal_value dec_from_dpd(decimal_value x); // from the densely packed encoding
double dec_to_double(decimal_value x);       // the nearest; infinite beyond the range
std::int64_t dec_to_int64(decimal_value x);  // towards zero; the lowest integer when out of range
std::uint64_t dec_to_u64(decimal_value x);
decimal_value dec_from_text(std::string_view digits); // "-12.5E3"; a NaN when malformed
std::string dec_to_text(decimal_value x);             // coefficient and exponent: "-125E+2"

decimal_value operator+(decimal_value a, decimal_value b);
decimal_value operator-(decimal_value a, decimal_value b);
decimal_value operator*(decimal_value a, decimal_value b);
decimal_value operator/(decimal_value a, decimal_value b);
constexpr decimal_value operator-(decimal_value a) { return {a.low, a.high ^ std::uint64_t(1) << 63}; }

// Comparisons with a NaN are false, only != is true.
bool operator==(decimal_value a, decimal_value b);
bool operator<(decimal_value a, decimal_value b);
bool operator<=(decimal_value a, decimal_value b);
inline bool operator>(decimal_value a, decimal_value b) { return b < a; }
inline bool operator>=(decimal_value a, decimal_value b) { return b <= a; }

constexpr bool dec_is_negative(decimal_value a) { return a.high >> 63; } // of zeros and NaNs too
constexpr decimal_value dec_abs(decimal_value a) { return {a.low, a.high & ~(std::uint64_t(1) << 63)}; }
constexpr bool dec_is_finite(decimal_value a) { return (a.high >> 59 & 15) != 15; }
constexpr bool dec_is_nan(decimal_value a) { return (a.high >> 58 & 31) == 31; }
bool dec_is_zero(decimal_value a);

decimal_value dec_round(decimal_value a); // to a whole number, ties to even
decimal_value dec_floor(decimal_value a);
decimal_value dec_trunc(decimal_value a);
decimal_value dec_scale(decimal_value a, int power_of_ten);
decimal_value dec_sqrt(decimal_value a);
decimal_value dec_fmod(decimal_value a, decimal_value b);

// Equal, or apart by no more than the tolerance times the larger magnitude; the signs must agree.
bool dec_tolerant_equal(decimal_value a, decimal_value b, decimal_value tolerance);

constexpr decimal_value dec_zero = dec_make(0), dec_one = dec_make(1);
constexpr decimal_value dec_largest = {0x378d8e63ffffffff, 0x5fffed09bead87c0}; // 34 nines, E6111
constexpr decimal_value dec_largest_double = dec_make(17976931348623157, 292);

} // namespace zalvor
