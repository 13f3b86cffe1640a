/*
 * Converts between calendar dates and day numbers by way of Julian days, and derives month
 * lengths, weekdays and ISO weeks from them. Dates or numbers out of range give an empty result.
 */
#include "runtime/day_numbers.h"

#include "platform/process.h"

namespace zalvor {

int days_in_month(std::int64_t year, std::int64_t month) {
    const bool last = month == months_in_year;
    // The distance between two firsts of a month: for February 2024, 1 March less 1 February is
    // 29. December is measured to 1 January of the next year.
    return int(julian_day(year + last, last ? 1 : month + 1, 1) - julian_day(year, month, 1));
}

iso_week julian_iso_week(std::int64_t julian) {
    constexpr int monday_to_thursday = 3;
    // A week belongs to the year of its Thursday. Monday 30 December 2024 leads to 2 January 2025,
    // one day after New Year, hence week 1 of 2025.
    const std::int64_t thursday = julian - julian_weekday(julian) + monday_to_thursday;
    const std::int64_t year = julian_day_date(thursday).year;
    return {year, int((thursday - julian_day(year, 1, 1)) / days_in_week + 1)};
}

bool ctl_is_valid_day_of_month(calendar_date date) {
    return date.month >= 1 && date.month <= months_in_year && date.day >= 1 &&
           date.day <= days_in_month(date.year, date.month);
}

std::optional<std::int32_t> ctl_ymd_to_day_number(calendar_date date) {
    if (date.year < 0 || date.year > INT32_MAX || !ctl_is_valid_day_of_month(date)) return {};
    const std::int64_t number = julian_day(date.year, date.month, date.day) - julian_day_zero;
    // Checked in 64 bits, before the number is narrowed.
    if (number < ctl_first_day_number || number > INT32_MAX) return {};
    return std::int32_t(number);
}

std::optional<calendar_date> ctl_day_number_to_ymd(std::int32_t number) {
    if (number < ctl_first_day_number) return {};
    return julian_day_date(julian_day_zero + number);
}

int ctl_weekday(std::int32_t number) { return julian_weekday(julian_day_zero + number); }

std::int32_t ctl_time_to_day_number(std::int64_t seconds) {
    constexpr std::int64_t units_in_a_second = 10'000'000;
    const local_time time = os_local_time(seconds * units_in_a_second);
    return ctl_ymd_to_day_number({time.year, time.month, time.day}).value_or(0);
}

} // namespace zalvor
