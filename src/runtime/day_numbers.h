// Dates as day numbers: 1 January 1900 is day 1, in the Gregorian calendar from 1 March 1600 on.
#pragma once

#include <cstdint>
#include <optional>

namespace zalvor {

struct calendar_date {
    std::int64_t year;
    int month, day; // both from 1
};

constexpr std::int32_t ctl_first_day_number = -109512;

bool ctl_is_valid_day_of_month(calendar_date date);
std::optional<std::int32_t> ctl_ymd_to_day_number(calendar_date date); // nothing: no such day, or no number for it
std::optional<calendar_date> ctl_day_number_to_ymd(std::int32_t number);
int ctl_weekday(std::int32_t number);                      // 0: Monday
std::int32_t ctl_time_to_day_number(std::int64_t seconds); // since 1970; of the local date

} // namespace zalvor
