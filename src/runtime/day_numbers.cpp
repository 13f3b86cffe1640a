#include "runtime/day_numbers.h"

#include "platform/process.h"

#include <chrono>

namespace zalvor {

namespace {

namespace chrono = std::chrono;

// The calendar repeats itself, so the library, whose years are short numbers, only ever sees the first cycle.
constexpr int first_year = 1600, cycle_years = 400, cycle_days = 146097;
constexpr chrono::sys_days first_day = chrono::year(first_year) / chrono::March / 1;

chrono::year_month_day in_first_cycle(calendar_date date) {
    return chrono::year(first_year + int(date.year % cycle_years)) / date.month / date.day;
}

} // namespace

bool ctl_is_valid_day_of_month(calendar_date date) {
    constexpr int months = 12, most_days = 31;
    return date.month >= 1 && date.month <= months && date.day >= 1 && date.day <= most_days &&
           in_first_cycle(date).ok();
}

std::optional<std::int32_t> ctl_ymd_to_day_number(calendar_date date) {
    if (date.year < first_year || date.year > INT32_MAX || !ctl_is_valid_day_of_month(date)) return {};
    const std::int64_t days = (date.year - first_year) / cycle_years * cycle_days +
                              (chrono::sys_days(in_first_cycle(date)) - first_day).count();
    if (days < 0 || days + ctl_first_day_number > INT32_MAX) return {};
    return std::int32_t(days + ctl_first_day_number);
}

std::optional<calendar_date> ctl_day_number_to_ymd(std::int32_t number) {
    const std::int64_t days = std::int64_t(number) - ctl_first_day_number;
    if (days < 0) return {};
    const chrono::year_month_day date = first_day + chrono::days(days % cycle_days);
    return calendar_date{int(date.year()) + days / cycle_days * cycle_years, int(unsigned(date.month())),
                         int(unsigned(date.day()))};
}

int ctl_weekday(std::int32_t number) {
    constexpr int week = 7;
    return (number % week - 1 + week) % week;
}

std::int32_t ctl_time_to_day_number(std::int64_t seconds) {
    constexpr std::int64_t units_in_a_second = 10'000'000;
    const local_time time = os_local_time(seconds * units_in_a_second);
    return ctl_ymd_to_day_number({time.year, time.month, time.day}).value_or(0);
}

} // namespace zalvor
