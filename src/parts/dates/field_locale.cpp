/*
 * Keeps the user's formats for numbers, money and dates, and has the text helpers with which
 * fields are parsed. The first call of ctl_locale() converts the system's UTF-8 strings, and later
 * calls return the same object, so changed settings don't show while the program runs. The order
 * of day, month and year is derived from the short date.
 */
#include "parts/dates/field_locale.h"

#include "platform/user_locale.h"
#include "runtime/text/casemap.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <span>

namespace zalvor {

namespace {

std::vector<std::u32string> widened(std::span<const std::string> names) {
    std::vector<std::u32string> all;
    for (const std::string& name : names) all.push_back(utf32_from_utf8(name));
    return all;
}

date_part part_of(char32_t letter) {
    switch (case_lower(letter)) {
    case U'd': return date_part::day;
    case U'm': return date_part::month;
    case U'y': return date_part::year;
    default: return date_part::other;
    }
}

ctl_locale_formats ctl_load_locale_formats() {
    const user_locale user = os_user_locale();
    // An empty string yields its terminating null here, so a missing mark of thousands becomes the
    // 0 that stands for none.
    const auto first = [](const std::string& text) { return utf32_from_utf8(text)[0]; };
    ctl_locale_formats formats{
        .thousands = first(user.thousands),
        .point = first(user.point),
        .time_separator = first(user.time_separator),
        .inner_group = user.inner_group,
        .currency = utf32_from_utf8(user.currency),
        .positive_money = utf32_from_utf8(user.positive_money),
        .negative_money = utf32_from_utf8(user.negative_money),
        .currency_digits = user.currency_digits,
        .short_date = utf32_from_utf8(user.short_date),
        .long_date = utf32_from_utf8(user.long_date),
        .date_order = {},
        .year_width = user.short_date.find("yyy") == std::string::npos ? 2u : 4u,
        .short_days = widened(user.short_days),
        .days = widened(user.days),
        .short_months = widened(user.short_months),
        .months = widened(user.months),
        .lone_months = widened(user.lone_months),
        .first_weekday = user.first_weekday,
        .am = utf32_from_utf8(user.am),
        .pm = utf32_from_utf8(user.pm),
        .hours_have_zero = user.hours_have_zero,
        .has_24_hours = user.has_24_hours,
    };
    // The first letter of a token decides: dd/mm/yyyy gives day, month, year. Other tokens are
    // kept as `other`, so that the positions still match the pattern.
    for (const std::u32string_view token : ctl_tokens(formats.short_date))
        formats.date_order.push_back(part_of(token[0]));
    return formats;
}

} // namespace

const ctl_locale_formats& ctl_locale() {
    static const ctl_locale_formats formats = ctl_load_locale_formats();
    return formats;
}

// The first match wins, short names before full ones: in English, "ju" gives 6, not 7. An empty
// beginning matches the first name and gives 1.
std::optional<int> ctl_locale_formats::month_starting(std::u32string_view with) const {
    for (const auto* names : {&short_months, &months, &lone_months})
        for (std::size_t i = 0; i < names->size(); ++i)
            if (ctl_starts_alike((*names)[i], with)) return i + 1;
    return {};
}

// If `text` is shorter than `start`, the lengths differ and the answer is false.
bool ctl_starts_alike(std::u32string_view text, std::u32string_view start) {
    return std::ranges::equal(text.substr(0, start.size()), start, {}, case_upper, case_upper);
}

// The views point into `text`, which has to outlive them. Separators in a row make no empty token:
// "1,,2" gives 1 and 2.
std::vector<std::u32string_view> ctl_tokens(std::u32string_view text) {
    std::vector<std::u32string_view> tokens;
    for (std::size_t at = 0; (at = text.find_first_not_of(ctl_separators, at)) != text.npos; at += tokens.back().size())
        tokens.push_back(text.substr(at, text.find_first_of(ctl_separators, at) - at));
    return tokens;
}

std::u32string ctl_padded(std::int64_t number, std::size_t width) {
    const std::u32string digits = utf32_digits(number);
    // The smaller of both lengths keeps the unsigned difference from wrapping round. 7 at width 2
    // gives 07, and a longer number is written whole.
    return std::u32string(width - std::min(width, digits.size()), U'0') + digits;
}

std::optional<int> ctl_leading_number(std::u32string_view text) {
    constexpr int very_large = 1'000'000, base = 10;
    if (text.empty() || !is_digit(text[0])) return {};
    int number = 0;
    // The limit applies at each digit, so the largest value ever computed is 10,000,009, and no
    // run of digits can overflow an int.
    for (const char32_t digit : text.substr(0, text.find_first_not_of(ctl_digits)))
        number = std::min(very_large, number * base + int(digit - U'0'));
    return number;
}

} // namespace zalvor
