// The patterns by which a DateTimePicker shows a date and a time, and the fields in them that the user changes.
// A run of d, M, y, h, H, m, s or t is a field; all else, and what stands in quotes, is shown as it is.
#pragma once

#include "parts/dates/date_field.h"
#include "runtime/day_numbers.h"

#include <string>
#include <vector>

namespace zalvor {

struct date_time {
    int day = 0; // its number
    int hour = 0, minute = 0, second = 0;
    bool operator==(const date_time&) const = default;
};
date_time ctl_date_time_now();
inline calendar_date ctl_date_of(int day) { return julian_day_date(julian_day_zero + day); }

struct pattern_piece {
    std::u32string letters;
    bool is_literal = false;
    bool is_lone_month = false; // no day stands beside it, which changes the month's name in some languages

    std::u32string text_for(date_time shown) const;
    bool can_be_changed() const; // the name of a day only follows

    date_time stepped(date_time from, int steps) const; // it goes round, and leaves the other fields alone
    // Nothing: what has been typed is no value of it, or not yet.
    std::optional<date_time> typed_into(date_time from, std::u32string_view typed) const;
    bool may_go_on(std::u32string_view typed) const; // with more of the same kind
};
using date_pattern = std::vector<pattern_piece>;

date_pattern ctl_date_pattern(gui_date_field kind, std::u32string_view custom = {});
std::u32string ctl_format_date_time(const date_pattern& pattern, date_time shown);

} // namespace zalvor
