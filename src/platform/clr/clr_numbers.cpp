/*
 * Converts arrays between number types by picking one instance of a copy template for each pair of
 * source and wanted type. The instance runs a branch-free test over a block of numbers, gathers
 * the results in one variable, and writes the block only if that stayed zero. Without a target it
 * runs the tests alone.
 */
#include "platform/clr/clr_numbers.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <type_traits>

namespace zalvor {

namespace {

// std::is_integral counts bool as well, but bool has its own rule below: only 0 and 1 become one.
template <class T> constexpr bool is_whole = std::is_integral_v<T> && !std::is_same_v<T, bool>;

// Not zero where it isn't the same number there. Without a branch, so that many are looked at in one step.
template <class To, class From> auto difference(From x) {
    if constexpr (std::is_same_v<To, bool>) {
        return x != From(0) && x != From(1);
    } else if constexpr (is_whole<From> && is_whole<To>) {
        using bits = std::make_unsigned_t<From>;
        constexpr bool sign_may_go = std::is_signed_v<From> != std::is_signed_v<To> &&
                                     (std::is_signed_v<From> ? sizeof(To) >= sizeof(From) : sizeof(To) == sizeof(From));
        constexpr unsigned top = std::numeric_limits<bits>::digits - 1;
        // There and back again: 300 as int16 becomes 44 in int8 and returns as 44, so the XOR
        // leaves a bit set.
        const bits changed = bits(From(To(x))) ^ bits(x);
        // A changed sign can survive the round trip: int8 -1 becomes uint8 255 and returns as -1.
        // The top bit, shifted down to 1, shows it.
        return sign_may_go ? bits(changed | bits(x) >> top) : changed;
    } else if constexpr (std::is_floating_point_v<From> && is_whole<To>) {
        // For int8 this is (127 / 2 + 1) * 2 = 128. The largest int64 would itself round up to
        // 2^63 as a double, so the bound is exclusive.
        constexpr From above = From(std::numeric_limits<To>::max() / 2 + 1) * 2; // exact, as the largest number isn't
        const bool is_within = x >= From(std::numeric_limits<To>::min()) && x < above;
        // Converting a number out of range is undefined, so 0 takes its place and then differs
        // from x. A NaN fails both comparisons and ends here too; 1.5 comes back as 1.
        return From(To(is_within ? x : From(0))) != x;
    } else if constexpr (std::is_same_v<From, double>) { // an exponent of ones overflows
        constexpr std::uint64_t exponent = 0x7FF0'0000'0000'0000, least = 0x0010'0000'0000'0000;
        // Only an exponent of all ones carries into the top bit when `least` is added; the mask
        // has removed the sign before.
        return ((std::bit_cast<std::uint64_t>(x) & exponent) + least) >> 63;
    } else if constexpr (std::is_same_v<From, float>) {
        constexpr std::uint32_t exponent = 0x7F80'0000, least = 0x0080'0000;
        return ((std::bit_cast<std::uint32_t>(x) & exponent) + least) >> 31;
    } else {
        // What remains is a bool that becomes a number, or a whole number that becomes a float,
        // where rounding is accepted.
        return false;
    }
}

template <class From, class To> bool copy(const void* from, void* to, std::int64_t count) {
    const auto in = static_cast<const From*>(from);
    const auto out = static_cast<To*>(to);
    decltype(difference<To>(From())) any{};
    if (!to) {
        for (std::int64_t i = 0; i < count; ++i) any |= difference<To>(in[i]);
        return any == 0;
    }
    constexpr std::int64_t block = 4096; // which stays in the cache
    for (std::int64_t start = 0; start < count; start += block) {
        const std::int64_t end = std::min(start + block, count);
        for (std::int64_t i = start; i < end; ++i) any |= difference<To>(in[i]);
        // Blocks before this one are written already: if number 5000 fails, the first 4096 are in
        // `to` and the rest is untouched.
        if (any != 0) return false;
        for (std::int64_t i = start; i < end; ++i) out[i] = To(in[i]);
    }
    return true;
}

using copy_routine = bool (*)(const void* from, void* to, std::int64_t count);

template <class From> copy_routine copy_to(clr_number wanted) {
    switch (wanted) {
    case clr_number::boolean: return copy<From, bool>;
    case clr_number::int8: return copy<From, std::int8_t>;
    case clr_number::uint8: return copy<From, std::uint8_t>;
    case clr_number::int16: return copy<From, std::int16_t>;
    case clr_number::uint16: return copy<From, std::uint16_t>;
    case clr_number::int32: return copy<From, std::int32_t>;
    case clr_number::uint32: return copy<From, std::uint32_t>;
    case clr_number::int64: return copy<From, std::int64_t>;
    case clr_number::uint64: return copy<From, std::uint64_t>;
    case clr_number::float32: return copy<From, float>;
    case clr_number::float64: return copy<From, double>;
    }
    // Reached only by a value outside the enumeration.
    return nullptr;
}

copy_routine routine_for(clr_number type, clr_number wanted) {
    switch (type) {
    case clr_number::boolean: return copy_to<bool>(wanted);
    case clr_number::int8: return copy_to<std::int8_t>(wanted);
    case clr_number::uint8: return copy_to<std::uint8_t>(wanted);
    case clr_number::int16: return copy_to<std::int16_t>(wanted);
    case clr_number::uint16: return copy_to<std::uint16_t>(wanted);
    case clr_number::int32: return copy_to<std::int32_t>(wanted);
    case clr_number::uint32: return copy_to<std::uint32_t>(wanted);
    case clr_number::int64: return copy_to<std::int64_t>(wanted);
    case clr_number::uint64: return copy_to<std::uint64_t>(wanted);
    case clr_number::float32: return copy_to<float>(wanted);
    case clr_number::float64: return copy_to<double>(wanted);
    }
    return nullptr;
}

} // namespace

bool clr_copy_numbers(const void* from, clr_number type, void* to, clr_number wanted, std::int64_t count) noexcept {
    // The routine is called without a test for null, so both types must be among those listed in
    // clr_number.
    return routine_for(type, wanted)(from, to, count);
}

} // namespace zalvor
