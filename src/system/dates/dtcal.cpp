/*
 * Turns calendar fields into a Julian Day Number with nanoseconds and back, and finds weekdays,
 * ISO weeks and days of the year by arithmetic on day numbers. The way to a moment checks nothing,
 * so fields from outside should pass sysfn_dt_check_fields first; the way back signals an error
 * outside the range.
 */
#include "system/dates/dtcal.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"

namespace zalvor {

namespace {

constexpr std::int64_t sixty = 60, thursday = 4;

void set_date(dt_fields& fields, std::int64_t day) {
    const calendar_date date = julian_day_date(day);
    fields.year = date.year, fields.month = date.month, fields.day = date.day;
}

std::int64_t day_count(const dt_fields& date) { return julian_day(date.year, date.month, date.day); }

bool in_range(std::int64_t day) { return day >= julian_day(1, 1, 1) && day <= julian_day(4000, 2, 28); }

int weekday_of(std::int64_t day) { return julian_weekday(day) + 1; }

} // namespace

int sysfn_days_in_month(const dt_fields& date) { return days_in_month(date.year, date.month); }

dt_check sysfn_dt_check_fields(const dt_fields& f) {
    const auto below = [](std::int64_t x, std::int64_t limit) { return x >= 0 && x < limit; };
    // The month is tested first, so that the days in a month are asked for only when there is such
    // a month.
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
    if (!in_range(moment.day)) err_signal(err::domain, why::date_out_of_calendar_range);
    const std::int64_t seconds = moment.time / nanoseconds_in_second;
    dt_fields fields{.hour = seconds / sixty / sixty,
                     .minute = seconds / sixty % sixty,
                     .second = seconds % sixty,
                     .nanosecond = moment.time % nanoseconds_in_second};
    set_date(fields, moment.day);
    return fields;
}

// Day 0 of January is the last day of the year before, so 1 January gives 1.
int sysfn_day_of_year(const dt_fields& date) { return int(day_count(date) - julian_day(date.year, 1, 0)); }
int sysfn_iso_weekday(const dt_fields& date) { return weekday_of(day_count(date)); }
int sysfn_iso_week(const dt_fields& date) { return julian_iso_week(day_count(date)).number; }
int sysfn_iso_week_year(const dt_fields& date) { return int(julian_iso_week(day_count(date)).year); }

bool sysfn_ordinal_date_in(dt_fields& date, std::int64_t year, std::int64_t day_of_year) {
    // The day is counted on from January past the month's end. Day 366 of 2023 lands on 1 January
    // 2024, so the years differ and the answer is false, though the date has been set.
    set_date(date, julian_day(year, 1, day_of_year));
    return date.year == year;
}

bool sysfn_iso_week_date_in(dt_fields& date, std::int64_t year, std::int64_t week, std::int64_t weekday) {
    // 4 January is always in ISO week 1. Less its weekday it gives the Sunday before that week:
    // for 2024 this is 31 December 2023, and week 2, weekday 3 adds 7 + 3 to reach 10 January.
    const std::int64_t in_first_week = julian_day(year, 1, thursday);
    set_date(date, in_first_week - weekday_of(in_first_week) + days_in_week * (week - 1) + weekday);
    // The year test refuses week 53 where there are only 52; the weekday test refuses a weekday of
    // 0 or 8.
    return julian_iso_week(day_count(date)).year == year && sysfn_iso_weekday(date) == weekday;
}

dt_moment dt_carried(std::int64_t day, std::int64_t time) {
    // Division rounds towards zero, so a negative remainder takes one more day: a time of -1
    // becomes the last nanosecond of the day before.
    const std::int64_t days = time / nanoseconds_in_day - (time % nanoseconds_in_day < 0);
    return {day + days, time - days * nanoseconds_in_day};
}

dt_moment sysfn_add_hours(dt_moment moment, std::int64_t hours) {
    // Whole days are split off first, which keeps the product in nanoseconds small. Of -25 hours,
    // -1 day and -1 hour remain, and dt_carried settles the negative time.
    return dt_carried(moment.day + hours / hours_in_day,
                      moment.time + hours % hours_in_day * (nanoseconds_in_day / hours_in_day));
}

} // namespace zalvor
