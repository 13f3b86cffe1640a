#include "system/dates/dtcal.h"

#include "codes/err.h"

namespace zalvor {

namespace {

constexpr std::int64_t sixty = 60, thursday = 4;

// The two conversions are the classic ones in whole numbers. They count years from March, which puts the leap day last.
constexpr std::int64_t day_count(std::int64_t year, std::int64_t month, std::int64_t day) {
    const std::int64_t early = (month - 14) / 12; // -1 in January and February
    return 1461 * (year + 4800 + early) / 4 + 367 * (month - 2 - 12 * early) / 12 -
           3 * ((year + 4900 + early) / 100) / 4 + day - 32075;
}

void set_date(dt_fields& date, std::int64_t day) {
    const std::int64_t quarters = 4 * (day + 1401 + (4 * day + 274277) / 146097 * 3 / 4 - 38) + 3;
    const std::int64_t fifths = 5 * (quarters % 1461 / 4) + 2;
    date.day = fifths % 153 / 5 + 1;
    date.month = (fifths / 153 + 2) % 12 + 1;
    date.year = quarters / 1461 - 4716 + (14 - date.month) / 12;
}

std::int64_t day_count(const dt_fields& date) { return day_count(date.year, date.month, date.day); }

bool in_range(std::int64_t day) { return day >= day_count(1, 1, 1) && day <= day_count(4000, 2, 28); }

int weekday_of(std::int64_t day) { return int(day % days_in_week) + 1; } // day 0 was a Monday

// A week belongs to the year of its Thursday.
dt_fields thursday_of(const dt_fields& date) {
    dt_fields middle;
    set_date(middle, day_count(date) - sysfn_iso_weekday(date) + thursday);
    return middle;
}

} // namespace

int sysfn_days_in_month(const dt_fields& date) {
    const bool last = date.month == months_in_year;
    return int(day_count(date.year + last, last ? 1 : date.month + 1, 1) - day_count(date.year, date.month, 1));
}

dt_check sysfn_dt_check_fields(const dt_fields& f) {
    const auto below = [](std::int64_t x, std::int64_t limit) { return x >= 0 && x < limit; };
    if (!below(f.month - 1, months_in_year) || !below(f.day - 1, sysfn_days_in_month(f)) ||
        !below(f.hour, hours_in_day) || !below(f.minute, sixty) || !below(f.second, sixty) ||
        !below(f.nanosecond, nanoseconds_in_second))
        return dt_check::bad_component;
    return in_range(day_count(f)) ? dt_check::valid : dt_check::out_of_range;
}

dt_moment sysfn_dt_fields_to_day(const dt_fields& f) {
    return {day_count(f), ((f.hour * sixty + f.minute) * sixty + f.second) * nanoseconds_in_second + f.nanosecond};
}

dt_fields sysfn_dt_day_to_fields(dt_moment moment) {
    if (!in_range(moment.day)) err_signal(err::domain, msg::date_times_which_year_month_day);
    const std::int64_t seconds = moment.time / nanoseconds_in_second;
    dt_fields fields{.hour = seconds / sixty / sixty,
                     .minute = seconds / sixty % sixty,
                     .second = seconds % sixty,
                     .nanosecond = moment.time % nanoseconds_in_second};
    set_date(fields, moment.day);
    return fields;
}

int sysfn_day_of_year(const dt_fields& date) { return int(day_count(date) - day_count(date.year, 1, 0)); }
int sysfn_iso_weekday(const dt_fields& date) { return weekday_of(day_count(date)); }
int sysfn_iso_week(const dt_fields& date) { return (sysfn_day_of_year(thursday_of(date)) - 1) / days_in_week + 1; }
int sysfn_iso_week_year(const dt_fields& date) { return int(thursday_of(date).year); }

bool sysfn_ordinal_date_in(dt_fields& date, std::int64_t year, std::int64_t day_of_year) {
    set_date(date, day_count(year, 1, day_of_year));
    return date.year == year;
}

bool sysfn_iso_week_date_in(dt_fields& date, std::int64_t year, std::int64_t week, std::int64_t weekday) {
    const std::int64_t in_first_week = day_count(year, 1, thursday);
    set_date(date, in_first_week - weekday_of(in_first_week) + days_in_week * (week - 1) + weekday);
    return thursday_of(date).year == year && sysfn_iso_weekday(date) == weekday;
}

dt_moment dt_carried(std::int64_t day, std::int64_t time) {
    const std::int64_t days = time / nanoseconds_in_day - (time % nanoseconds_in_day < 0);
    return {day + days, time - days * nanoseconds_in_day};
}

dt_moment sysfn_add_hours(dt_moment moment, std::int64_t hours) {
    return dt_carried(moment.day + hours / hours_in_day,
                      moment.time + hours % hours_in_day * (nanoseconds_in_day / hours_in_day));
}

} // namespace zalvor
