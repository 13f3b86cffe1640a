/*
 * Brings the user's regional formats into UTF-32 and offers the small readers that take dates and
 * numbers apart: tokens, leading numbers and month names. It also turns two-digit years into full
 * ones by the window in the setting YY_WINDOW. Formats and setting are read on first use and kept
 * in function statics, so later changes go unnoticed. Years relative to the current one are
 * resolved anew at each yy_expand.
 */
#include "gui/fields/field_locale.h"

#include "core/errors/status_output.h"
#include "platform/process.h"
#include "platform/user_locale.h"
#include "runtime/settings/settings.h"
#include "runtime/text/casemap.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <charconv>

namespace zalvor {

namespace {

constexpr int century = 100;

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
    // An empty setting gives 0, since a string's element at its size is the null character. As a
    // thousands mark, 0 means none.
    const auto first = [](const std::string& text) { return utf32_from_utf8(text)[0]; };
    ctl_locale_formats formats{
        .thousands = first(user.thousands),
        .point = first(user.point),
        .time_separator = first(user.time_separator),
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
        .am = utf32_from_utf8(user.am),
        .pm = utf32_from_utf8(user.pm),
        .hours_have_zero = user.hours_have_zero,
        .has_24_hours = user.has_24_hours,
    };
    // One entry for each token of the pattern, judged by its first letter: dd/mm/yyyy gives day,
    // month, year. Tokens with other letters are kept as `other`, so that a date's tokens can be
    // matched by position.
    for (const std::u32string_view token : ctl_tokens(formats.short_date)) formats.date_order.push_back(part_of(token[0]));
    return formats;
}

struct year_window { // a year below 1000 counts from this one
    int first, last;

    // Negative numbers are offsets too: in 2030, -50 is 1980, while 1950 stays as it is.
    year_window now() const {
        constexpr int lowest_absolute = 1000;
        const int today = os_local_time(os_system_time()).year;
        const auto resolved = [=](int year) { return year < lowest_absolute ? year + today : year; };
        return {resolved(first), resolved(last)};
    }
};

std::optional<int> year_of(std::string_view text) {
    constexpr int greatest = 9999;
    int year;
    const auto [stop, error] = std::from_chars(text.begin(), text.end(), year);
    if (error != std::errc{} || stop != text.end() || std::abs(year) > greatest) return {};
    return year;
}

std::optional<year_window> parse_window(std::string text) {
    // A blank behind the first number serves as the comma if there is none: "1950 2049" becomes
    // "1950,2049".
    if (const std::size_t gap = text.find(' ', text.find_first_of("0123456789"));
        gap != text.npos && text.find(',') == text.npos)
        text[gap] = ',';
    std::erase(text, ' ');
    if (text.ends_with(',')) text.pop_back();
    const std::size_t comma = text.find(',');
    const std::optional<int> first = year_of(std::string_view(text).substr(0, comma));
    if (!first) return {};
    // A lone year opens a full century: 1950 ends in 2049.
    const std::optional<int> last = comma == text.npos ? *first + century - 1 : year_of(text.substr(comma + 1));
    if (!last) return {};
    const year_window window{*first, *last};
    // In more than a hundred years, two digits could mean two different ones.
    return window.now().last - window.now().first < century ? std::optional(window) : std::nullopt;
}

year_window yy_window_init() {
    constexpr year_window usual{1950, 2049};
    const std::string setting = cfg_get_setting("YY_WINDOW").value_or("");
    if (setting.empty()) return usual;
    const std::optional<year_window> given = parse_window(setting);
    if (!given) ide_status_printf(u"Invalid YY_WINDOW entry");
    return given.value_or(usual);
}

} // namespace

const ctl_locale_formats& ctl_locale() {
    static const ctl_locale_formats formats = ctl_load_locale_formats();
    return formats;
}

// Short names go first and the earliest match wins: in English, "ma" is March, not May.
std::optional<int> ctl_locale_formats::month_starting(std::u32string_view with) const {
    for (const auto* names : {&short_months, &months})
        for (std::size_t i = 0; i < names->size(); ++i)
            if (ctl_starts_alike((*names)[i], with)) return i + 1;
    return {};
}

bool ctl_starts_alike(std::u32string_view text, std::u32string_view start) {
    return std::ranges::equal(text.substr(0, start.size()), start, {}, case_upper, case_upper);
}

// The tokens are views into `text` and never empty, so callers may read token[0]. Separators in a
// row count as one.
std::vector<std::u32string_view> ctl_tokens(std::u32string_view text) {
    std::vector<std::u32string_view> tokens;
    for (std::size_t at = 0; (at = text.find_first_not_of(ctl_separators, at)) != text.npos; at += tokens.back().size())
        tokens.push_back(text.substr(at, text.find_first_of(ctl_separators, at) - at));
    return tokens;
}

std::optional<int> ctl_leading_number(std::u32string_view text) {
    constexpr int very_large = 1'000'000, base = 10;
    if (text.empty() || !ctl_is_digit(text[0])) return {};
    int number = 0;
    // The cap keeps a long run of digits from overflowing: no intermediate value exceeds
    // 10,000,009.
    for (const char32_t digit : text.substr(0, text.find_first_not_of(ctl_digits)))
        number = std::min(very_large, number * base + int(digit - U'0'));
    return number;
}

int yy_expand(int two_digits) {
    static const year_window setting = yy_window_init();
    const year_window window = setting.now();
    // With 1950 to 2049, 75 gives 1975; 30 gives 1930, which is too early, and so 2030. A window
    // shorter than a century leaves gaps: with 1950 to 1999, 30 gives 0.
    int year = window.first - window.first % century + two_digits;
    if (year < window.first) year += century;
    return year <= window.last ? year : 0;
}

} // namespace zalvor
