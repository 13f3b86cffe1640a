/*
 * Converts control numbers of any numeric element type to int32, word, position, float or count.
 * Each conversion is a template over the item type, built from item_at, which reads an item, and
 * as_whole or as_real, which judge it. table_of turns such a template into a table by element
 * type, from which callers pick a routine once for a whole array. Whole numbers pass through long
 * double, so range tests and clamping happen before the value is put in a smaller type.
 */
#include "memory/values/fastacc.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "numeric/complex.h"
#include "numeric/decimal.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace zalvor {

namespace {

// Holds every integer of 64 bits, signed or not, and every float.
using whole_number = long double;
// With fewer digits, large 64-bit integers would be rounded before they are compared with the
// limits.
static_assert(std::numeric_limits<whole_number>::digits >= 64);

template <class T> T item_at(const void* items, word i) { return static_cast<const T*>(items)[i]; }
// Booleans lie packed as bits, so indexing an array of bool would read the wrong places.
template <> bool item_at<bool>(const void* items, word i) { return bit_at(static_cast<const std::uint8_t*>(items), i); }

bool is_real(complex_value z) { return std::fabs(z.im) <= facc_near_integer_tolerance; }

std::optional<whole_number> as_whole(std::integral auto n) { return whole_number(n); }
std::optional<whole_number> as_whole(double x) {
    const double nearest = std::nearbyint(x);
    // NaN and the infinities end up as not whole: their difference from the nearest integer is
    // NaN, which fails the comparison.
    if (std::fabs(x - nearest) <= facc_near_integer_tolerance) return nearest;
    return {};
}
std::optional<whole_number> as_whole(complex_value z) { return is_real(z) ? as_whole(z.re) : std::nullopt; }
std::optional<whole_number> as_whole(decimal_value x) {
    constexpr decimal_value tolerance = dec_make(1, -14);
    const decimal_value nearest = dec_round(x), magnitude = dec_abs(nearest);
    if (!(dec_abs(x - nearest) <= tolerance)) return {};
    // A magnitude that 64 bits can't hold becomes infinity, which callers clamp or refuse like any
    // number too large. The sign is put back afterwards, so -1E30 becomes minus infinity and
    // to_int32 stores INT32_MIN.
    const whole_number size = magnitude <= dec_from_u64(UINT64_MAX) ? whole_number(dec_to_u64(magnitude)) : HUGE_VALL;
    return dec_is_negative(nearest) ? -size : size;
}

double as_real(std::integral auto n) { return double(n); }
double as_real(double x) {
    if (std::isnan(x)) err_signal(err::domain);
    return x;
}
double as_real(complex_value z) {
    if (!is_real(z)) err_signal(err::domain);
    return z.re;
}
double as_real(decimal_value x) {
    if (dec_abs(x) > dec_largest_double) err_signal(err::domain, why::beyond_range_of_binary_floats);
    return dec_to_double(x);
}

template <class T> struct to_int32 {
    static facc_status run(std::int32_t* out, const void* items, word count) {
        facc_status status = facc_status::converted;
        for (word i = 0; i < count; ++i) {
            // A fraction ends the loop at once, even after clamped items, and leaves the earlier
            // results in out. Clamping only sets the status: 3 5E9 7 gives 3 2147483647 7 with
            // too_high.
            const auto n = as_whole(item_at<T>(items, i));
            if (!n) return facc_status::not_whole;
            out[i] = std::int32_t(std::clamp<whole_number>(*n, INT32_MIN, INT32_MAX));
            if (out[i] != *n) status = facc_status::too_high;
        }
        return status;
    }
};

template <class T> struct to_uint64 {
    static facc_status run(word* out, const void* items, word count) {
        facc_status status = facc_status::converted;
        for (word i = 0; i < count; ++i) {
            const auto n = as_whole(item_at<T>(items, i));
            if (!n) return facc_status::not_whole;
            if (*n < 0) return facc_status::too_low;
            // Clamped before the cast, because converting a number from 2*64 on to word is
            // undefined.
            out[i] = word(std::min<whole_number>(*n, UINT64_MAX));
            if (out[i] != *n) status = facc_status::too_high;
        }
        return status;
    }
};

template <class T> struct to_index {
    static facc_status run(std::uint32_t* out, const void* items, word count, std::uint32_t origin,
                           std::uint32_t bound) {
        for (word i = 0; i < count; ++i) {
            const auto n = as_whole(item_at<T>(items, i));
            if (!n) return facc_status::not_whole;
            if (*n < origin) return facc_status::too_low;
            // With origin 1 and bound 5, items 1 to 5 become 0 to 4, while 6 gives 5 and is too
            // high. The difference is taken in long double, so it can't wrap.
            if (*n - origin >= bound) return facc_status::too_high;
            out[i] = std::uint32_t(*n - origin);
        }
        return facc_status::converted;
    }
};

template <class T> struct to_double {
    static double run(const void* items, word index) { return as_real(item_at<T>(items, index)); }
};

// Integers come as they are, negative ones too; floats count only as far as they are exact. A decimal from
// 2*63 on comes as the negative number that has the same 64 bits.
template <class T> struct to_count {
    static std::int64_t run(const void* items, word index) {
        if constexpr (std::is_integral_v<T>) {
            return item_at<T>(items, index);
        } else {
            // From 2*53 on, neighbouring integers can share one float, so the count would no
            // longer be certain.
            constexpr whole_number limit = std::is_same_v<T, decimal_value> ? 0x1p64L : 0x1p53L;
            const auto n = as_whole(item_at<T>(items, index));
            if (!n || *n < 0 || *n >= limit) err_signal(err::domain);
            // Goes through word because a direct conversion to int64 is undefined from 2*63 on.
            return std::int64_t(word(*n));
        }
    }
};

template <template <class> class Routine> constexpr auto table_of() {
    using enum element_type;
    // Entries not set below stay null, which is how facc_routine_for refuses characters and nested
    // items. All instances of a template must have the same signature to fit the table.
    facc_table<decltype(Routine<bool>::run)> table{};
    table[unsigned(boolean)] = Routine<bool>::run;
    table[unsigned(int8)] = Routine<std::int8_t>::run;
    table[unsigned(int16)] = Routine<std::int16_t>::run;
    table[unsigned(int32)] = Routine<std::int32_t>::run;
    table[unsigned(int64)] = Routine<std::int64_t>::run;
    table[unsigned(float64)] = Routine<double>::run;
    table[unsigned(cmpx)] = Routine<complex_value>::run;
    table[unsigned(decf_dpd)] = table[unsigned(decf_bid)] = Routine<decimal_value>::run;
    return table;
}

} // namespace

constinit decltype(facc_int32_kernels) facc_int32_kernels = table_of<to_int32>();
constinit decltype(facc_uint64_kernels) facc_uint64_kernels = table_of<to_uint64>();
constinit decltype(facc_index_kernels) facc_index_kernels = table_of<to_index>();
constinit decltype(facc_double_readers) facc_double_readers = table_of<to_double>();
constinit decltype(facc_count_readers) facc_count_readers = table_of<to_count>();

bool facc_is_control_array(held value) {
    // An empty character vector is accepted although the tables have no routine for it, so callers
    // must deal with zero items before they call one.
    return facc_routine_for(facc_int32_kernels, value) ||
           (value.is_pocket() && value->is_array() && value->item_count() == 0);
}

} // namespace zalvor
