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

    bool operator==(const pattern_piece&) const = default;

    std::u32string text_for(date_time shown) const;
    bool can_be_changed() const; // the name of a day only follows
    bool is_hour() const { return !is_literal && (letters[0] == U'h' || letters[0] == U'H'); }

    date_time stepped(date_time from, int steps) const;              // it goes round, and leaves the other fields alone
    std::optional<int> value_typed(std::u32string_view typed) const; // nothing: it is no value of the field, or not yet
    bool may_go_on(std::u32string_view typed) const;                 // with more of the same kind
};
using date_pattern = std::vector<pattern_piece>;
int ctl_next_date_field(const date_pattern& pattern, int piece); // -1: there is none behind that

// What somebody types, or has typed so far, is read as one text over the date that stood there when he began. In
// dd.MM.yyyy, over 15.04.2025, 31 is no day yet, 31.05 is one, and 31.05.20 is one of 2025, until he leaves it like
// that.
struct date_reading {
    date_time value;           // a month that lacks the typed day shows its last one
    int day = 0;               // the typed one, if any
    bool is_begun = false;     // 19, 20 or a lone digit of a year, or the 0 of 08, if no more comes
    int field = 0;             // the piece in which he goes on
    std::u32string typed = {}; // into that one

    bool is_whole() const { return !is_begun && (day == 0 || day == ctl_date_of(value.day).day); }
};
// Beginning in the field `first`. Nothing: there is no such date.
std::optional<date_reading> ctl_read_date(const date_pattern& pattern, int first, const date_reading& over,
                                          std::u32string_view text);

date_pattern ctl_date_pattern(gui_date_field kind, std::u32string_view custom = {});
std::u32string ctl_format_date_time(const date_pattern& pattern, date_time shown);

} // namespace zalvor
