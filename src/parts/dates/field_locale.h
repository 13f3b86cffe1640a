// The user's way to write numbers, money, dates and times, and what the parsers and filters of fields share of it.
#pragma once

#include "runtime/text/unicode.h"

#include <optional>
#include <string>
#include <vector>

namespace zalvor {

enum class date_part { day, month, year, other };

// Money and dates are patterns as in platform/user_locale.h: "-$#", "dd/mm/yyyy".
struct ctl_locale_formats {
    char32_t thousands, point, time_separator; // thousands: 0 for none
    int inner_group;                           // digits between two marks of thousands
    std::u32string currency, positive_money, negative_money;
    int currency_digits;

    std::u32string short_date, long_date;
    std::vector<date_part> date_order; // as in the short date
    std::size_t year_width;
    std::vector<std::u32string> short_days, days, short_months, months, lone_months; // lone: without a day
    int first_weekday;                                                               // from Monday

    std::u32string am, pm;
    bool hours_have_zero, has_24_hours;

    std::optional<int> month_starting(std::u32string_view with) const; // from 1
};
const ctl_locale_formats& ctl_locale();

constexpr std::u32string_view ctl_digits = U"0123456789", ctl_signs = U"+-¯", ctl_separators = U" \\/-:,.",
                              ctl_blanks = U" \u00A0\u202F\u2009";
inline bool ctl_is_among(char32_t c, std::u32string_view all) { return all.find(c) != all.npos; }
inline bool ctl_is_separator(char32_t c) { return ctl_is_among(c, ctl_separators); }

bool ctl_starts_alike(std::u32string_view text, std::u32string_view start); // whatever their case
inline bool ctl_alike(std::u32string_view a, std::u32string_view b) {
    return a.size() == b.size() && ctl_starts_alike(a, b);
}
std::vector<std::u32string_view> ctl_tokens(std::u32string_view text); // what stands between separators
std::u32string ctl_padded(std::int64_t number, std::size_t width);     // with zeros
std::optional<int> ctl_leading_number(std::u32string_view text);       // a long one counts as very large

} // namespace zalvor
