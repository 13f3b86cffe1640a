// The rules by which one item becomes another type, for the tables in acc.cpp and movs.cpp.
// checked<V> refuses what does not fit, within the fixed tolerance; cast_item only converts.
#pragma once

#include "codes/err.h"
#include "memory/values/acc.h"

#include <cstring>
#include <limits>
#include <type_traits>

namespace zalvor::convert {

template <class T> constexpr bool is_complex = std::is_same_v<T, complex_value>;
template <class T> constexpr bool is_decimal = std::is_same_v<T, decimal_value>;
template <class T> constexpr bool is_float = std::is_same_v<T, double>;

// Called inside decltype, for its return type alone. The if constexpr chain leaves one return per
// instance, so the deduced types may differ; element types not named here count as single bytes.
template <element_type E> constexpr auto item_sample() {
    using enum element_type;
    if constexpr (E == boolean)
        return bool();
    else if constexpr (E == int8)
        return std::int8_t();
    else if constexpr (E == int16)
        return std::int16_t();
    else if constexpr (E == int32)
        return std::int32_t();
    else if constexpr (E == int64)
        return std::int64_t();
    else if constexpr (E == float64)
        return double();
    else if constexpr (E == cmpx)
        return complex_value();
    else if constexpr (E == decf_bid || E == decf_dpd)
        return decimal_value();
    else if constexpr (E == nested)
        return held();
    else if constexpr (E == wchar16)
        return char16_t();
    else if constexpr (E == wchar32)
        return char32_t();
    else
        return std::uint8_t();
}
template <element_type E> using item_of = decltype(item_sample<E>()); // as it lies in memory; booleans as bits

// unsigned64 and index share the type word, so code that must tell them apart has to test V, not
// value_of<V>. The remaining value types are cast straight to element types, which requires the
// two enumerations to agree in their numbers.
template <value_type V> constexpr auto value_sample() {
    if constexpr (V == value_type::unsigned64 || V == value_type::index)
        return word();
    else if constexpr (V == value_type::signed64)
        return std::int64_t();
    else
        return item_sample<static_cast<element_type>(V)>();
}
template <value_type V> using value_of = decltype(value_sample<V>());

constexpr double int32_low = std::numeric_limits<std::int32_t>::min();
constexpr double int32_high = std::numeric_limits<std::int32_t>::max();
// The range tests must come first, because converting a double outside int32 is undefined. NaN
// fails them and answers false; 2.5 passes them but comes back as 2, so it is refused as well.
inline bool is_int32(double x) { return x >= int32_low && x <= int32_high && x == double(std::int32_t(x)); }

// Decimals reach far beyond the largest double, so the size is tested before the conversion;
// either sign is covered by dec_abs.
inline double double_in_range(decimal_value x, const pock_acc* acc) {
    if (dec_abs(x) > dec_largest_double) acc_signal(err::domain, acc);
    return dec_to_double(x);
}
bool is_whole(element_type type, const void* item);     // within the tolerance, whatever its size
double real_part(complex_value z, const pock_acc* acc); // the imaginary part must be negligible
bool float_to_bool(double x, const pock_acc* acc);

// Converts without asking whether the value survives: 3J4 becomes 3, 2.9 becomes 2, and 300 as
// int8 wraps to 44. The one refusal is a decimal too large for the real part of a complex number.
// Complex targets are handled before complex sources, so the later branches deal with real numbers
// on both sides.
template <class To, class From> inline To cast_item(From x) {
    if constexpr (std::is_same_v<To, From>)
        return x;
    else if constexpr (is_complex<To>) {
        if constexpr (is_decimal<From>)
            return {double_in_range(x, nullptr), 0};
        else
            return {double(x), 0};
    } else if constexpr (is_complex<From>)
        return cast_item<To>(x.re);
    else if constexpr (is_decimal<To>) {
        if constexpr (is_float<From>)
            return dec_from_double(x);
        else
            return dec_from_int64(x);
    } else if constexpr (is_decimal<From>) {
        if constexpr (is_float<To>)
            return dec_to_double(x);
        else if constexpr (std::is_same_v<To, bool>)
            return !dec_is_zero(x);
        else
            return To(dec_to_int64(x));
    } else if constexpr (std::is_same_v<To, bool>)
        return x != 0;
    else if constexpr (is_float<From>)
        // To is int32 at most: the tables refuse to make int64 of floats. The range test keeps the conversion defined
        // and still makes one vector loop.
        return To(x >= int32_low && x <= int32_high ? std::int32_t(x) : std::numeric_limits<std::int32_t>::min());
    else
        return To(x);
}

// Reduces the source step by step and calls itself with the simpler type: a complex number becomes
// its real part, a decimal may become a float, and a float headed for a small integer becomes an
// int32 first. The last branch then tests the range. The accessor is passed along at each step so
// that an error can carry its message.
template <value_type V, class From> inline value_of<V> checked(From x, const pock_acc* acc) {
    using enum value_type;
    using To = value_of<V>;
    if constexpr (std::is_same_v<To, From> && V != index)
        return x;
    else if constexpr (is_complex<From>)
        return checked<V>(real_part(x, acc), acc);
    else if constexpr (is_complex<To>)
        return {checked<float64>(x, acc), 0};
    else if constexpr (is_decimal<To>)
        return cast_item<To>(x);
    else if constexpr (is_decimal<From>) {
        // The 64-bit targets are made from the decimal directly, since a double has 53 bits and
        // would turn 9007199254740993 into 9007199254740992. Smaller integers lose nothing on the
        // way through double.
        if constexpr (V == int64 || V == signed64)
            return acc_dec_to_int64(x, acc);
        else if constexpr (V == unsigned64)
            return acc_dec_to_uint64(x, err::domain, acc);
        else if constexpr (V == index)
            return acc_dec_to_uint64(x, err::index, acc);
        else
            return checked<V>(double_in_range(x, acc), acc);
    } else if constexpr (is_float<From>) {
        // Types narrower than int32 are tested twice: 300.0 for int8 passes as the int32 300, and
        // the recursive call then refuses it.
        if constexpr (V == boolean)
            return float_to_bool(x, acc);
        else if constexpr (V == int64)
            return acc_float_to_int64(x, acc);
        else if constexpr (V == signed64)
            return acc_float_to_int64_abs(x, acc);
        else if constexpr (V == unsigned64 || V == index) {
            word whole;
            // An index passes on the error number that the conversion reports; unsigned64 answers
            // DOMAIN ERROR whatever the number was.
            if (const std::uint32_t error = acc_float_to_uint64(x, whole))
                acc_signal(V == index ? error : err::domain, acc);
            return whole;
        } else
            return checked<V>(acc_float_to_int32(x, acc), acc);
    } else if constexpr (is_float<To>)
        return To(x);
    else {
        // The round trip below can't detect a negative number made into a word, as -1 comes back
        // from 2*64-1 unchanged; hence the separate test of the sign. For narrower types the round
        // trip suffices: 300 as int8 is 44, and 2 as a boolean comes back as 1, so both are
        // refused.
        if constexpr (std::is_same_v<To, word>) {
            if constexpr (std::is_signed_v<From>)
                if (x < 0) acc_signal(V == index ? err::index : err::domain, acc);
        } else if (From(To(x)) != x)
            acc_signal(err::domain, acc);
        return To(x);
    }
}

// One item at the cursor, which moves on.
template <element_type E> inline item_of<E> fetch(pock_acc& from) {
    // Booleans are packed from the high bit down. The mask starts at 0x80, and after the eighth
    // item it is shifted out to 0, which is the moment to go to the next byte.
    if constexpr (E == element_type::boolean) {
        const bool bit = *from.cursor & from.bit_mask;
        if ((from.bit_mask >>= 1) == 0) {
            from.bit_mask = 0x80;
            ++from.cursor;
        }
        return bit;
    } else {
        // The cursor is a plain byte address, and memcpy reads from it without demanding
        // alignment. It copies bits, so fetching a nested item adds no reference.
        item_of<E> x;
        std::memcpy(&x, from.cursor, sizeof x);
        from.cursor += sizeof x;
        return x;
    }
}
template <element_type E> inline void place(pock_acc& to, item_of<E> x) {
    // Changes a single bit and keeps the other seven: with mask 0x20, storing 0 in 0xFF leaves
    // 0xDF. The mask must step exactly as in fetch, or items would be read back from other places.
    if constexpr (E == element_type::boolean) {
        *to.cursor = x ? *to.cursor | to.bit_mask : *to.cursor & ~to.bit_mask;
        if ((to.bit_mask >>= 1) == 0) {
            to.bit_mask = 0x80;
            ++to.cursor;
        }
    } else {
        std::memcpy(to.cursor, &x, sizeof x);
        to.cursor += sizeof x;
    }
}

// A table of routines whose cells are made by make.operator()<row, column>().
template <class Cell, std::size_t Columns, class Make> constexpr type_table<Cell, Columns> make_table(Make make) {
    type_table<Cell, Columns> table{};
    // Runs through all cells as one flat sequence: with 3 columns, cell 7 is row 2, column 1. Row
    // and column are template arguments, so make has to compile for every pair, including those
    // for which it has no routine to offer.
    [&]<std::size_t... I>(std::index_sequence<I...>) {
        ((table[I / Columns][I % Columns] = make.template operator()<I / Columns, I % Columns>()), ...);
    }(std::make_index_sequence<element_type_count * Columns>{});
    return table;
}

// A new scalar of exactly this type.
template <element_type E> held new_scalar(item_of<E> x) {
    pocket* p = pock_new(E, 0, 1);
    std::memcpy(p->data(), &x, sizeof x);
    return p;
}
held scalar_from_float(double x); // an integer scalar where x is one

} // namespace zalvor::convert
