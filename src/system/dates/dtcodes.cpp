/*
 * Converts numbers and short integer vectors to one common moment, a day count plus the
 * nanoseconds of that day, and back again. A row of the table codes describes a form,
 * sysfn_dt_lookup_code finds that row, and it then steers both directions. Readers don't signal a
 * bad date: they put the error into a dt_record, and it comes out when an output function asks
 * that record for its moment. This is what lets the validity form answer 0 instead of failing.
 * Writers signal at once when a good moment can't be expressed in the form asked for.
 */
#include "system/dates/dtcodes.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace zalvor {

namespace {

using enum dt_kind;
using enum dt_code_row::trait;

constexpr std::int64_t thousand = 1000, million = thousand * thousand, noon = nanoseconds_in_day / 2;
// Julian day numbers, here taken to start at midnight: the eve is 31 December 1899, so that adding
// 1 gives 1 January 1900. The first of March is 60 days after the eve (31 + 28 + 1), since 1900
// had no 29 February.
constexpr std::int64_t eve_of_1900 = 2415020, first_of_march_1900 = 2415080, first_of_1960 = 2436935,
                       first_of_1970 = 2440588;

// The epoch is the moment that has number 0 in its form. An epoch at noon shifts the whole scale:
// Julian Date 2451544.5 is day 2451544 and half a day, plus the noon of the epoch, which carries
// to midnight at the start of day 2451545. Rows of kind days and packed leave units_in_second at
// 0, so it must not be used as a divisor for them.
constexpr dt_code_row codes[] = {
    {dt_code::day_number, days, {eve_of_1900}},
    {dt_code::validity, validity},
    {2, units, {first_of_1970}, 0, 60},                            // component files
    {10, units, {2451545}, always_decimal, nanoseconds_in_second}, // 2000
    {11, units, {2460311}, 0, thousand},                           // 2024
    {12, units, {first_of_1970}, 0, thousand},                     // JavaScript
    {13, days, {first_of_1970}},
    {14, units, {2451911}, 0, thousand},                                   // 2001
    {20, units, {first_of_1970}, 0, 1},                                    // UNIX
    {dt_code::packed_bits, packed},                                        // FAT
    {31, units, {2305814}, never_negative | always_decimal, 10 * million}, // 1601: Windows files
    {32, units, {1721426}, never_negative | always_decimal, 10 * million}, // year 1: .NET
    {33, days, {eve_of_1900 - 1}, sign_of_day},                            // OLE Automation
    {40, days, {eve_of_1900}, never_negative | false_leap_day},            // spreadsheets
    {41, days, {2416481}, never_negative},                                 // spreadsheets that start in 1904
    {42, units, {first_of_1960}, 0, thousand},
    {43, units, {2299160}, never_negative, 1}, // 14 October 1582
    {44, units, {first_of_1960}, 0, 1},
    {50, days, {0, noon}, never_negative}, // Julian Date
    {51, days, {2378497}, never_negative}, // 1800
    {52, days, {2400000, noon}},           // Reduced Julian Date
    {53, days, {2400001}},                 // Modified Julian Date
    {54, days, {eve_of_1900, noon}},       // Dublin Julian Date
    {55, days, {2433283}},                 // 1950
    {56, days, {2436205}},                 // 1958
    {dt_code::digits_with_point, packed},
    {dt_code::digits, packed},
    {9998, units, {first_of_1970, noon}, 0, 1},
    {.code = dt_code::time_stamp, .kind = vector, .units_in_second = thousand, .items = 7},
    {.code = dt_code::microsecond_stamp, .kind = vector, .units_in_second = million, .items = 7},
    {.code = dt_code::nanosecond_stamp, .kind = vector, .units_in_second = nanoseconds_in_second, .items = 7},
    {.code = dt_code::ordinal_date, .kind = vector, .units_in_second = million, .items = 6},
    {.code = dt_code::week_date, .kind = vector, .units_in_second = million, .items = 7},
    {.code = dt_code::digit_pair, .kind = vector, .units_in_second = 1, .items = 2},
    {.code = dt_code::day_and_time, .kind = vector, .units_in_second = 1, .items = 4},
};

// Must not be less than the largest items in codes, because vectors are read and written up to
// form.items within an array of this size.
constexpr unsigned most_items = 7;
using vector_items = std::array<std::int64_t, most_items>;

// The moment stays empty; checked() signals before it could be handed out.
dt_record faulty(std::uint32_t message, std::uint32_t error = err::domain) { return {{}, error, message}; }

// Fields are checked before they are turned into a day, so the conversion isn't given any that
// failed. The caller chooses the message for a date outside the calendar, as a packed number and a
// vector word it differently.
dt_record record_of(const dt_fields& fields, std::uint32_t range_message) {
    switch (sysfn_dt_check_fields(fields)) {
    case dt_check::bad_component: return dt_invalid();
    case dt_check::out_of_range: return faulty(range_message);
    default: return {sysfn_dt_fields_to_day(fields)};
    }
}

// Three fields as groups of decimal digits: YYYYMMDD and hhmmss.
constexpr std::int64_t group = 100;
constexpr int time_digits = 6;
// 2024, 3 and 5 give 20240305. The lower two must be below 100, or they would spill into the group
// before them.
std::int64_t joined(std::int64_t high, std::int64_t middle, std::int64_t low) {
    return (high * group + middle) * group + low;
}
// Undoes joined for both halves: 143005 becomes 14, 30 and 5. The highest group keeps whatever is
// left, so an hour of 25 passes through here and is left to the check in record_of.
dt_fields from_digit_groups(std::int64_t date, std::int64_t time) {
    return {date / group / group, date / group % group, date % group,
            time / group / group, time / group % group, time % group};
}

// The fields of a FAT directory entry.
namespace fat {
constexpr std::int64_t first_year = 1980, last_year = 2099, seconds_in_step = 2;
// The lowest bit of each field, which runs up to where the next one begins. Five bits can't count
// 60 seconds, hence the steps of two.
constexpr int minute_at = 5, hour_at = 11, day_at = 16, month_at = 21, year_at = 25;
} // namespace fat

// Numbers in.

constexpr decimal_value farthest = dec_make(1, 15); // of days and packed numbers: every sum stays within 64 bits

// Allows for the small error of a calculated number, so a value a hair above a whole one still
// counts as whole.
bool is_whole(decimal_value x) { return dec_tolerant_equal(dec_trunc(x), x, dec_make(1, -14)); }

// A float is too coarse for nanoseconds. One that is the nearest to a whole millisecond means just that.
std::int64_t time_of_float(decimal_value x, decimal_value whole, decimal_value fraction) {
    constexpr long double milliseconds_in_day = seconds_in_day * thousand;
    const double given = dec_to_double(x);
    // The remainder is taken from the float itself, in long double, so that the test below
    // compares with exactly what was given.
    const long double day = dec_to_int64(whole), milliseconds = std::rint((given - day) * milliseconds_in_day);
    // The sign goes because a form with sign_of_day leaves a negative remainder: -1.25 gives -0.25
    // of a day, or 21,600,000 milliseconds, which means 06:00.
    if (double(day + milliseconds / milliseconds_in_day) == given) return std::abs(std::llrint(milliseconds)) * million;
    // Any other float is read to the microsecond. This can round up to a full day, which the
    // caller has to carry into the next one.
    return dec_to_int64(dec_round(fraction * dec_from_int64(seconds_in_day * million))) * thousand;
}

// Splits the number into whole days and a time that counts forward from midnight, then adds the
// epoch. Range errors are returned in the record, not signalled.
dt_record sysfn_dt_number_in(decimal_value x, bool was_float, const dt_code_row& form) {
    if (form.kind == units && !is_whole(x)) return dt_invalid();
    if (form.traits & never_negative && x < dec_zero) return faulty(why::date_time_type_allows_no_negative_values);
    // Zero for kind days, where it isn't used.
    const decimal_value units_in_day = dec_from_int64(seconds_in_day * form.units_in_second);
    // With floor, -1.25 is day -2 and 0.75 of a day, 18:00. With sign_of_day it is day -1 and
    // 0.25, 06:00.
    decimal_value day = form.traits & sign_of_day ? dec_trunc(x) : dec_floor(x);
    // Floor again, so that one millisecond before the epoch is day -1 with 86,399,999 milliseconds
    // left, and the rest below can't be negative.
    if (form.kind == units) day = dec_floor(dec_trunc(x) / units_in_day);
    // These limits come before the conversion of the day to 64 bits, which it might not fit.
    if (day > farthest) return dt_invalid();
    if (day < -farthest) return faulty(why::date_before_first_day);
    std::int64_t time;
    if (form.kind == units) { // rounded up, so that a sixtieth of a second comes back as it went in
        // One sixtieth becomes (1,000,000,000 + 59) / 60 = 16,666,667 nanoseconds, which
        // count_since_epoch cuts back to 1; with 16,666,666 it would get 0. The product needs 128
        // bits: a day of 10 million units a second, times a billion, is 8.64e20.
        const __int128 rest = dec_to_int64(dec_trunc(x) - day * units_in_day);
        time = std::int64_t((rest * nanoseconds_in_second + form.units_in_second - 1) / form.units_in_second);
    } else if (const decimal_value fraction = dec_abs(x - day); was_float)
        time = time_of_float(x, day, fraction);
    else
        time = dec_to_int64(dec_round(fraction * dec_from_int64(nanoseconds_in_day)));
    // Both times can be close to a full day, so their sum may belong to the next day.
    dt_moment moment = dt_carried(form.epoch.day + dec_to_int64(day), form.epoch.time + time);
    // Number 59 is 28 February. The false 29 February, 60, already falls on 1 March, and from 61
    // on the numbers are one too high, so 60 and 61 are both read as 1 March.
    if (form.traits & false_leap_day && moment.day > first_of_march_1900) --moment.day;
    if (moment.day < 0) return faulty(why::date_before_first_day);
    // A count of units is whole and needs no correction later, so the mark is kept for day numbers
    // alone.
    return {.moment = moment, .was_float = was_float && form.kind == days};
}

// Reads numbers whose digits or bits are the fields themselves. The form with a point is first
// shifted by six places, 20240305.143 to 20240305143000, and from there on both decimal forms are
// the same.
dt_record sysfn_dt_packed_in(decimal_value x, const dt_code_row& form) {
    if (x < dec_zero) return faulty(why::date_time_type_allows_no_negative_values);
    if (form.code == dt_code::digits_with_point) x = dec_scale(x, time_digits);
    if (x > farthest) return dt_invalid();
    const std::int64_t n = dec_to_int64(x);
    if (form.code != dt_code::packed_bits) {
        // The last two digits are tested by themselves, with whatever fraction follows them, so
        // the size of the date has no part in the tolerant comparison.
        const decimal_value seconds = x - dec_from_int64(n - n % group);
        if (!is_whole(seconds)) return dt_invalid();
        return record_of(from_digit_groups(n / million, n % million), why::invalid_date_time_number);
    }
    using namespace fat;
    // Takes the bits from the first position up to, but not including, the second.
    const auto bits = [n](int from, int to) { return n >> from & ((1 << (to - from)) - 1); };
    // 1483043781 gives year 44 after 1980, month 3, day 5, 14:30 and 5 steps, that is 5 March
    // 2024, 14:30:10.
    const dt_fields fields{first_year + (n >> year_at), bits(month_at, year_at),  bits(day_at, month_at),
                           bits(hour_at, day_at),       bits(minute_at, hour_at), seconds_in_step * bits(0, minute_at)};
    // The year isn't masked and takes in everything above its lowest bit, so this comparison is
    // also what refuses numbers that are too large.
    return is_whole(x) && fields.year <= last_year ? record_of(fields, why::invalid_date_time_number) : dt_invalid();
}

// Numbers out.

decimal_value sysfn_dt_packed_out(const dt_fields& f, const dt_code_row& form) {
    if (form.code == dt_code::packed_bits) {
        using namespace fat;
        // Years outside the range would run out of their bits or turn negative in the shift.
        if (f.year < first_year || f.year > last_year) err_signal(err::domain, why::invalid_date_time_number);
        // An odd second loses one: 11 is stored as 5 steps and reads back as 10.
        return dec_from_int64((f.year - first_year) << year_at | f.month << month_at | f.day << day_at |
                              f.hour << hour_at | f.minute << minute_at | f.second / seconds_in_step);
    }
    // 5 March 2024, 14:30 gives 20240305143000; the form with a point has the same digits with an
    // exponent of -6.
    const std::int64_t digits = joined(f.year, f.month, f.day) * million + joined(f.hour, f.minute, f.second);
    return dec_make(std::uint64_t(digits), form.code == dt_code::digits_with_point ? -time_digits : 0);
}

// The way back from sysfn_dt_number_in. The difference from the epoch is carried first, so that
// the time is counted forward from a whole day even when the epoch is at noon.
decimal_value count_since_epoch(dt_moment moment, const dt_code_row& form) {
    // From 1 March on, the numbers include the false day: 1 March 1900 is written as 61, and 60 is
    // not written for any date.
    const bool after_false_day = form.traits & false_leap_day && moment.day >= first_of_march_1900;
    const dt_moment since = dt_carried(moment.day - form.epoch.day + after_false_day, moment.time - form.epoch.time);
    if (form.traits & never_negative && since.day < 0)
        err_signal(err::domain, why::date_time_type_allows_no_negative_values);
    const decimal_value day = dec_from_int64(since.day);
    if (form.kind == units) {
        // Cut, not rounded, as the counterpart of rounding up on input. The 128 bits are for the
        // product, which at a billion units a second passes 64.
        const auto rest = std::int64_t(__int128(since.time) * form.units_in_second / nanoseconds_in_second);
        return day * dec_from_int64(seconds_in_day * form.units_in_second) + dec_from_int64(rest);
    }
    const decimal_value fraction = dec_from_int64(since.time) / dec_from_int64(nanoseconds_in_day);
    // Day -1 at 06:00 is -1.25 with sign_of_day and -0.75 without.
    return form.traits & sign_of_day && since.day < 0 ? day - fraction : day + fraction;
}

// Vectors: the date in one, two or three items, then hour, minute, second and its fraction.

unsigned date_items(const dt_code_row& form) {
    if (form.code == dt_code::day_and_time) return 1;
    return form.code == dt_code::ordinal_date ? 2 : 3;
}

// What a short vector leaves out: the first month, day or week, and midnight. The single item 2024
// as a time stamp thus means 1 January 2024, 00:00.
vector_items default_items(const dt_code_row& form) {
    vector_items items{};
    if (form.code == dt_code::digit_pair)
        items[0] = joined(1, 1, 1);
    else if (form.code != dt_code::day_and_time)
        std::fill_n(items.begin(), date_items(form), 1);
    return items;
}

// Nothing comes back when an ordinal or week date doesn't exist. The other fields are not yet
// checked.
std::optional<dt_fields> fields_of(const vector_items& v, const dt_code_row& form) {
    if (form.code == dt_code::digit_pair) return from_digit_groups(v[0], v[1]);
    dt_fields f{v[0], v[1], v[2]};
    if (form.code == dt_code::day_and_time) f = sysfn_dt_day_to_fields({eve_of_1900 + v[0]});
    if (form.code == dt_code::ordinal_date && !sysfn_ordinal_date_in(f, v[0], v[1])) return {};
    if (form.code == dt_code::week_date && !sysfn_iso_week_date_in(f, v[0], v[1], v[2])) return {};
    // For day_and_time, time[3] is v[4], beyond the four items of that form; the array is longer,
    // and the zero from default_items stands there.
    const std::int64_t* const time = v.data() + date_items(form);
    return dt_fields{
        f.year, f.month, f.day, time[0], time[1], time[2], time[3] * (nanoseconds_in_second / form.units_in_second)};
}

// In a form that shows microseconds, or is a day number again, nothing is rounded.
dt_moment moment_for(const dt_code_row& form, const dt_record& record) {
    // Packed forms count as coarse, since their units_in_second is 0. A float just short of noon
    // is thus written as 120000, not 115959.
    const bool is_fine = form.kind == days || form.units_in_second >= million;
    return is_fine ? record.checked() : record.checked_to_milliseconds();
}

// For rows of kind vector alone, as units_in_second is a divisor here.
vector_items items_of(dt_moment moment, const dt_code_row& form) {
    const dt_fields f = sysfn_dt_day_to_fields(moment);
    const std::int64_t fraction = f.nanosecond / (nanoseconds_in_second / form.units_in_second);
    switch (form.code) {
    case dt_code::ordinal_date: return {f.year, sysfn_day_of_year(f), f.hour, f.minute, f.second, fraction};
    case dt_code::week_date:
        // The year is that of the week: 30 December 2024 is 2025 1 1.
        return {sysfn_iso_week_year(f), sysfn_iso_week(f), sysfn_iso_weekday(f), f.hour, f.minute, f.second, fraction};
    case dt_code::digit_pair: return {joined(f.year, f.month, f.day), joined(f.hour, f.minute, f.second)};
    case dt_code::day_and_time:
        // The input side refuses negative items, so such a vector couldn't be read back.
        if (moment.day < eve_of_1900) err_signal(err::domain, why::date_time_type_allows_no_negative_values);
        return {moment.day - eve_of_1900, f.hour, f.minute, f.second};
    default: return {f.year, f.month, f.day, f.hour, f.minute, f.second, fraction};
    }
}

} // namespace

// The row belongs to a constant table, so the reference stays valid.
const dt_code_row& sysfn_dt_lookup_code(std::int32_t code, std::uint32_t message) {
    const auto row = std::ranges::find(codes, code, &dt_code_row::code);
    if (row == std::end(codes)) err_signal(err::domain, message);
    return *row;
}

dt_moment dt_record::checked() const {
    if (error) err_signal(error, message);
    return moment;
}

dt_moment dt_record::checked_to_milliseconds() const {
    // 100,000 nanoseconds, a tenth of a millisecond. A time on the full second is a whole second
    // away from the next and stays as it is.
    constexpr std::int64_t miss = nanoseconds_in_second / 10'000;
    const dt_moment exact = checked();
    const std::int64_t to_second = nanoseconds_in_second - exact.time % nanoseconds_in_second;
    // In the last second of a day this gives midnight of the next day, hence the carrying.
    return was_float && to_second <= miss ? dt_carried(exact.day, exact.time + to_second) : exact;
}

dt_record dt_invalid() { return faulty(why::invalid_date_time_number); }

// The slot must hold a numeric array; this isn't tested here. A complex number is squeezed first,
// as it may turn out to be real, and the squeezed value replaces the one in the caller's slot.
dt_record dt_input_number(slot& scalar, const dt_code_row& form) {
    if (scalar->element() == element_type::cmpx) pock_squeeze_slot(scalar);
    if (form.kind == vector || scalar->element() == element_type::cmpx) return dt_invalid();
    // To be noted now: once converted to decimal, a float can't be told from an exact number.
    const bool was_float = scalar->element() == element_type::float64;
    const decimal_value x = pock_first_to_decimal(scalar);
    return form.kind == packed ? sysfn_dt_packed_in(x, form) : sysfn_dt_number_in(x, was_float, form);
}

dt_record sysfn_dt_input_vector(slot& given, const dt_code_row& form) {
    if (!given->is_numeric()) return dt_invalid();
    // Whole numbers held as floats become integers here, so what is still floating has a fraction
    // or is too large.
    pock_squeeze_slot(given);
    if (info_of(given->element()).floating) return dt_invalid();
    if (given->rank() > 1) return faulty(why::invalid_date_time_number, err::rank);
    // Fewer items are fine, even none or a scalar; the defaults fill the rest.
    if (given->item_count() > form.items) return faulty(why::invalid_date_time_number, err::length);
    vector_items items = default_items(form);
    for (word i = 0, n = given->item_count(); i < n; ++i)
        if ((items[i] = pock_item_int(given.get(), i, -1)) < 0) return dt_invalid();
    const std::optional<dt_fields> fields = fields_of(items, form);
    return fields ? record_of(*fields, why::date_out_of_calendar_range) : dt_invalid();
}

decimal_value sysfn_dt_output_number(const dt_record& record, const dt_code_row& form) {
    // Comes first because moment_for would signal the error that is to be reported as 0.
    if (form.kind == validity) return record.error ? dec_zero : dec_one;
    if (form.kind == packed) return sysfn_dt_packed_out(sysfn_dt_day_to_fields(moment_for(form, record)), form);
    return count_since_epoch(moment_for(form, record), form);
}

held sysfn_dt_output_vector(const dt_record& record, const dt_code_row& form) {
    const vector_items items = items_of(moment_for(form, record), form);
    pocket* const made = pock_new(element_type::int32, 1, form.items);
    // Even the largest fraction, 999,999,999 nanoseconds, fits 32 bits.
    std::copy_n(items.begin(), form.items, made->data<std::int32_t>());
    return made;
}

} // namespace zalvor
