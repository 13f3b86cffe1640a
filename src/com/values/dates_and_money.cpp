/*
 * Translates dates, amounts of money and decimals between the numbers that objects exchange and
 * the calendar items or decimal values used here. The functions keep no state and signal no errors
 * of their own: nothing or false tells the caller that a value doesn't fit. The DECIMAL form is
 * built and read bit by bit from two 64-bit words, and its two functions must agree on the
 * positions set below.
 */
#include "com/values/dates_and_money.h"

#include "runtime/day_numbers.h"

#include <charconv>
#include <cmath>

namespace zalvor {

namespace {

// The day with number 0, so 1 January 1900 is 2.
constexpr std::int64_t day_zero = julian_day(1899, 12, 30);
// The day numbers of runtime/day_numbers.h begin on the same day.
constexpr std::int64_t earliest_ole_day = julian_day(1600, 3, 1), latest_ole_day = julian_day(9999, 12, 31);
constexpr int seconds_in_minute = 60, minutes_in_hour = 60, hours_in_a_day = 24;
constexpr double seconds_in_a_day = 86'400;
// 12.5 is exchanged as 125000.
constexpr int currency_places = 4;

bool is_below(std::int32_t n, int limit) { return n >= 0 && n < limit; }

// A DECIMAL: 96 bits, and how many of the digits stand behind the point.
constexpr unsigned __int128 decimal_limit = static_cast<unsigned __int128>(1) << 96;
// In the first word the number of places begins at bit 16, the sign is bit 31, and the upper half
// holds the highest 32 of the 96 bits. The second word holds the other 64.
constexpr int most_places = 28, places_position = 16, sign_position = 31, high_position = 32;

} // namespace

std::optional<double> com_date_from_items(const com_date_items& items) {
    const auto [year, month, day, hour, minute, second, milliseconds] = items;
    // Months and days count from 1, hence the subtraction. Any day up to 31 passes in any month:
    // 30 February 2023 gives 2 March.
    const bool fits = is_below(month - 1, months_in_year) && is_below(day - 1, 31) && is_below(hour, hours_in_a_day) &&
                      is_below(minute, minutes_in_hour) && is_below(second, seconds_in_minute);
    // December has 31 days, so no day that passes lies beyond the year 9999, and only the early
    // end needs a check below.
    if (!fits || !is_below(year, 10'000)) return {};
    const std::int64_t julian = julian_day(year, month, day); // a day beyond its month is one of the next
    if (julian < earliest_ole_day) return {};
    const int seconds = (hour * minutes_in_hour + minute) * seconds_in_minute + second;
    // 6 o'clock on 31 December 1899 is 1.25.
    return double(julian - day_zero) + seconds / seconds_in_a_day;
}

std::optional<com_date_items> com_date_to_items(double date) {
    // Put as a negation so that a NaN, for which both comparisons are false, is refused as well.
    if (!(date >= double(earliest_ole_day - day_zero) && date < double(latest_ole_day - day_zero + 1))) return {};
    auto day = std::int64_t(std::floor(date));
    // Rounded to the nearest second, as the fraction of a day is seldom exact. 0.25 gives 21600,
    // which is 6 o'clock.
    auto seconds = std::int64_t((date - double(day)) * seconds_in_a_day + 0.5);
    // Without this step the hour would come out as 24.
    if (seconds == std::int64_t(seconds_in_a_day)) { // half a second before midnight
        seconds = 0;
        ++day;
    }
    const calendar_date found = julian_day_date(day_zero + day);
    const std::int64_t minutes = seconds / seconds_in_minute;
    return com_date_items{std::int32_t(found.year),
                          found.month,
                          found.day,
                          std::int32_t(minutes / minutes_in_hour),
                          std::int32_t(minutes % minutes_in_hour),
                          std::int32_t(seconds % seconds_in_minute),
                          0};
}

std::optional<std::int64_t> com_decimal_to_currency(decimal_value amount) {
    // 12.34567 becomes 123456.7 and then 123457. The limits are compared after rounding and still
    // as decimals, because the conversion to 64 bits needs a number that fits.
    const decimal_value scaled = dec_round(dec_scale(amount, currency_places));
    const bool fits =
        dec_is_finite(scaled) && dec_from_int64(INT64_MIN) <= scaled && scaled <= dec_from_int64(INT64_MAX);
    return fits ? std::optional(dec_to_int64(scaled)) : std::nullopt;
}

decimal_value com_currency_to_decimal(std::int64_t amount) {
    return dec_scale(dec_from_int64(amount), -currency_places);
}

// Works on the decimal digits in the number's text, so no binary rounding comes in. If the number
// is too large, `into` is left as it was.
bool com_decimal_to_variant_decimal(decimal_value number, zalvor_value& into) {
    if (!dec_is_finite(number)) return false;
    const std::string text = dec_to_text(dec_abs(number)); // "+125E-2"
    unsigned __int128 digits = 0;
    std::size_t at = 0;
    for (; at < text.size() && text[at] != 'E'; ++at)
        if (text[at] != '+') digits = digits * 10 + unsigned(text[at] - '0');
    int exponent = 0;
    // from_chars takes a minus but no plus, so "E+" is skipped whole and of "E-" just the E.
    at += text.compare(at, 2, "E+") == 0 ? 2 : 1;
    if (at < text.size()) std::from_chars(text.data() + at, text.data() + text.size(), exponent);

    // The form has no positive exponent, so zeros are appended. Digits below 2 to the 96th times
    // 10 still fit in 128 bits; a 0 would stay 0 and is spared the loop.
    for (; exponent > 0 && digits != 0 && digits < decimal_limit; --exponent) digits *= 10;
    bool inexact = false; // a digit other than 0 was cut off already: a 5 before it is more than a half
    // Cuts digits off the end until at most 28 places are left and the rest fits in 96 bits.
    while (exponent < 0 && (exponent < -most_places || digits >= decimal_limit)) {
        const auto last = unsigned(digits % 10);
        digits /= 10;
        ++exponent;
        const bool goes_on = exponent < -most_places || digits >= decimal_limit;
        constexpr unsigned half = 5;
        // Rounds once, at the last digit cut, since rounding at each would add up. 25E-29 is a tie
        // and gives 2E-28; 251E-30 has lost a 1 before, so its 5 is more than a half and gives
        // 3E-28.
        if (!goes_on && (last > half || (last == half && (inexact || digits % 2 != 0)))) ++digits;
        inexact = inexact || last != 0;
    }
    if (digits >= decimal_limit) return false;
    const auto places = std::uint64_t(exponent < 0 ? -exponent : 0);
    const auto high = std::uint64_t(digits >> 64);
    // 1.25 has 2 places and the digits 125, so the first word is 2 shifted by 16 and the second is
    // 125. For -1.25 bit 31 is set, too.
    into.words[0] =
        places << places_position | std::uint64_t(dec_is_negative(number)) << sign_position | high << high_position;
    into.words[1] = std::uint64_t(digits);
    into.type = ZALVOR_VT_DECIMAL;
    return true;
}

decimal_value com_decimal_from_variant_decimal(const std::uint64_t (&words)[2]) {
    constexpr unsigned places_mask = 0xFF;
    // Reached by adding 1, as 2 to the 64th itself doesn't fit in 64 bits.
    const decimal_value two_to_64 = dec_from_u64(UINT64_MAX) + dec_one;
    const decimal_value digits = dec_from_u64(words[1]) + dec_from_u64(words[0] >> high_position) * two_to_64;
    const decimal_value number = dec_scale(digits, -int(words[0] >> places_position & places_mask));
    return words[0] >> sign_position & 1 ? -number : number;
}

} // namespace zalvor
