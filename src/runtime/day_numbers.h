// The Gregorian calendar, also before it was introduced. Days are counted in two ways: as Julian Day Numbers, which
// all the arithmetic is done in, and as the day numbers that APL code sees, in which 1 January 1900 is day 1.
#pragma once

#include <cstdint>
#include <optional>

namespace zalvor {

constexpr int days_in_week = 7, months_in_year = 12;

struct calendar_date {
    std::int64_t year;
    int month, day; // both from 1
};

// The two conversions are the classic ones in whole numbers. They count years from March, which puts the leap day last.
// The day may lie beyond its month.
constexpr std::int64_t julian_day(std::int64_t year, std::int64_t month, std::int64_t day) {
    const std::int64_t early = (month - 14) / 12; // -1 in January and February
    return 1461 * (year + 4800 + early) / 4 + 367 * (month - 2 - 12 * early) / 12 -
           3 * ((year + 4900 + early) / 100) / 4 + day - 32075;
}

constexpr calendar_date julian_day_date(std::int64_t julian) {
    const std::int64_t quarters = 4 * (julian + 1401 + (4 * julian + 274277) / 146097 * 3 / 4 - 38) + 3;
    const std::int64_t fifths = 5 * (quarters % 1461 / 4) + 2;
    const int month = int((fifths / 153 + 2) % 12 + 1);
    return {quarters / 1461 - 4716 + (14 - month) / 12, month, int(fifths % 153 / 5 + 1)};
}

constexpr int julian_weekday(std::int64_t julian) { return int(julian % days_in_week); } // 0: Monday
int days_in_month(std::int64_t year, std::int64_t month);

struct iso_week {
    std::int64_t year; // that of its Thursday
    int number;        // from 1
};
iso_week julian_iso_week(std::int64_t julian);

// Day numbers. They begin with 1 March 1600.
constexpr std::int64_t julian_day_zero = julian_day(1899, 12, 31);
constexpr std::int32_t ctl_first_day_number = julian_day(1600, 3, 1) - julian_day_zero;

bool ctl_is_valid_day_of_month(calendar_date date);
std::optional<std::int32_t> ctl_ymd_to_day_number(calendar_date date); // nothing: no such day, or no number for it
std::optional<calendar_date> ctl_day_number_to_ymd(std::int32_t number);
int ctl_weekday(std::int32_t number);                      // 0: Monday
std::int32_t ctl_time_to_day_number(std::int64_t seconds); // since 1970; of the local date

} // namespace zalvor
