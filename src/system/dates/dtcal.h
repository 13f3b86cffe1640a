// Date-times: between calendar fields and a day with its time, ISO weeks, carrying.
#pragma once

#include "runtime/day_numbers.h"

namespace zalvor {

constexpr std::int64_t nanoseconds_in_second = 1'000'000'000, seconds_in_day = 86'400;
constexpr std::int64_t nanoseconds_in_day = seconds_in_day * nanoseconds_in_second;
constexpr int hours_in_day = 24;

struct dt_moment {
    std::int64_t day = 0;  // Julian Day Number
    std::int64_t time = 0; // nanoseconds since midnight
};

struct dt_fields { // wide, so that whatever is given can be judged
    std::int64_t year = 1, month = 1, day = 1;
    std::int64_t hour = 0, minute = 0, second = 0, nanosecond = 0;
};

// The two faults that fields can have.
enum class dt_check { valid, bad_component, out_of_range }; // the range: 1 January 1 to 28 February 4000
dt_check sysfn_dt_check_fields(const dt_fields& fields);

dt_moment sysfn_dt_fields_to_day(const dt_fields& fields);
dt_fields sysfn_dt_day_to_fields(dt_moment moment); // DOMAIN ERROR out of the range

int sysfn_days_in_month(const dt_fields& date);
int sysfn_day_of_year(const dt_fields& date); // from 1
int sysfn_iso_weekday(const dt_fields& date); // 1 is Monday
int sysfn_iso_week(const dt_fields& date);
int sysfn_iso_week_year(const dt_fields& date);

// These set year, month and day; false when the year has no such day.
bool sysfn_ordinal_date_in(dt_fields& date, std::int64_t year, std::int64_t day_of_year);
bool sysfn_iso_week_date_in(dt_fields& date, std::int64_t year, std::int64_t week, std::int64_t weekday);

dt_moment dt_carried(std::int64_t day, std::int64_t time); // the time may be negative, or longer than a day
dt_moment sysfn_add_hours(dt_moment moment, std::int64_t hours);

} // namespace zalvor
