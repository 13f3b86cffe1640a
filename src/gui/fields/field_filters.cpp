#include "gui/fields/field_filters.h"

#include "parts/dates/field_locale.h"
#include "runtime/text/casemap.h"

#include <algorithm>

namespace zalvor {

namespace {

using text_view = std::u32string_view;

constexpr std::size_t parts_of_date_or_time = 3;

bool has_any(text_view text, text_view characters) { return text.find_first_of(characters) != text.npos; }
int count_digits(text_view text) { return std::ranges::count_if(text, is_digit); }

std::size_t separator_groups(text_view text) {
    std::size_t groups = 0;
    for (std::size_t i = 0; i < text.size(); ++i)
        groups += ctl_is_separator(text[i]) && (i == 0 || !ctl_is_separator(text[i - 1]));
    return groups;
}

// A character that is about to stand between two stretches of text.
struct insertion {
    text_view text, before, after;
    char32_t typed;

    char32_t previous() const { return before.empty() ? 0 : before.back(); }
    char32_t next() const { return after.empty() ? 0 : after.front(); }
    bool at_an_end() const { return before.empty() || after.empty(); }

    std::u32string word(text_view bounds) const { // that it will be part of
        std::u32string whole(before.substr(before.find_last_of(bounds) + 1));
        return (whole += typed) += after.substr(0, after.find_first_of(bounds));
    }

    bool fits_as_point(int decimals) const {
        return decimals > 0 && !ctl_is_among(typed, text) && count_digits(after) <= decimals;
    }
    bool is_one_decimal_too_many(int decimals) const {
        const std::size_t point = before.find(ctl_locale().point);
        return point != text.npos && count_digits(text.substr(point)) >= decimals;
    }
    bool fits_as_separator() const {
        if (typed == U' ' && (at_an_end() || ctl_is_separator(previous()) || ctl_is_separator(next()))) return true;
        return separator_groups(text) < parts_of_date_or_time - 1;
    }
};

bool fits_number(const insertion& in, const field_format& format) {
    const bool before_sign = in.before.empty() && ctl_is_among(in.next(), ctl_signs);
    if (in.typed == ctl_locale().thousands) return format.type == gui_field_type::long_numeric;
    if (in.typed == ctl_locale().point) return !before_sign && in.fits_as_point(format.working_decimals());
    if (ctl_is_among(in.typed, ctl_signs)) return in.before.empty() && !before_sign;
    return is_digit(in.typed) && !before_sign && !in.is_one_decimal_too_many(format.working_decimals());
}

bool fits_date(const insertion& in) {
    constexpr int last_day = 31;
    constexpr std::size_t whole_year = 4, day_or_month = 2;
    const ctl_locale_formats& locale = ctl_locale();
    if (ctl_is_separator(in.typed)) return in.fits_as_separator();
    const std::size_t place = separator_groups(in.before);
    const date_part part = place < locale.date_order.size() ? locale.date_order[place] : date_part::other;
    const std::u32string word = in.word(ctl_separators);
    if (!is_digit(in.typed)) return part == date_part::month && locale.month_starting(word);
    const int number = ctl_leading_number(word).value_or(0);
    const std::size_t longest = part == date_part::year ? whole_year : day_or_month;
    if (word.size() > longest || part == date_part::other) return false;
    return part == date_part::year ||
           (number >= 1 && number <= (part == date_part::day ? last_day : std::ssize(locale.months)));
}

bool fits_time(const insertion& in) {
    constexpr int greatest[parts_of_date_or_time] = {23, 59, 59};
    if (ctl_is_separator(in.typed)) return in.fits_as_separator();
    if (is_digit(in.typed)) {
        const std::size_t place = separator_groups(in.before);
        const std::optional<int> number = ctl_leading_number(in.word(ctl_separators));
        return number && place < parts_of_date_or_time && *number <= greatest[place];
    }
    const std::u32string word = in.word(std::u32string(ctl_separators) += ctl_digits);
    return ctl_starts_alike(ctl_locale().am, word) || ctl_starts_alike(ctl_locale().pm, word);
}

bool is_of_symbol(char32_t c) { return std::ranges::count(ctl_locale().currency, case_upper(c), case_upper); }

bool fits_money_digit(const insertion& in) {
    const std::size_t first_digit = std::min(in.text.find_first_of(ctl_digits), in.text.size());
    if (in.before.size() <= first_digit && first_digit < in.text.size() && is_of_symbol(in.next())) return false;
    if (has_any(in.text.substr(first_digit), ctl_signs) || has_any(in.after, U"(") || has_any(in.before, U")"))
        return false;
    return in.next() != U')' && !in.is_one_decimal_too_many(ctl_locale().currency_digits);
}

bool fits_money_symbol(const insertion& in) {
    const bool outside_number = !has_any(in.before, ctl_digits) || !has_any(in.after, ctl_digits);
    const std::u32string word =
        in.word(std::u32string(U" ()") + ctl_locale().point + (std::u32string(ctl_digits) += ctl_signs));
    const bool is_only_one = std::ranges::count_if(in.text, is_of_symbol) < std::ssize(word);
    return outside_number && is_only_one && ctl_starts_alike(ctl_locale().currency, word);
}

bool fits_money(const insertion& in) {
    const ctl_locale_formats& locale = ctl_locale();
    if (in.typed == U' ') return in.at_an_end() || is_of_symbol(in.previous()) || is_of_symbol(in.next());
    if (in.typed == U'(') return in.before.empty() && !has_any(in.text, U"(");
    if (in.typed == U')') return in.after.empty() && !has_any(in.text, U")");
    if (ctl_is_among(in.typed, ctl_signs))
        return !has_any(in.text, ctl_signs) && in.previous() != locale.point &&
               !(is_digit(in.previous()) && is_digit(in.next()));
    if (in.typed == locale.point) {
        const bool before_number =
            in.text.find_first_of(ctl_digits) > in.before.size() && has_any(in.after, ctl_digits);
        return !before_number && in.fits_as_point(locale.currency_digits);
    }
    return is_digit(in.typed) ? fits_money_digit(in) : fits_money_symbol(in);
}

} // namespace

bool ctl_field_filter_char(std::u32string_view text, std::size_t at, char32_t typed, const field_format& format) {
    const insertion in{text, text.substr(0, at), text.substr(std::min(at, text.size())), typed};
    switch (format.contents()) {
    case field_contents::text: return true;
    case field_contents::number: return fits_number(in, format);
    case field_contents::money: return fits_money(in);
    case field_contents::date: return fits_date(in);
    case field_contents::time: return fits_time(in);
    }
    return true;
}

bool ctl_field_filter_insert(std::u32string text, std::size_t at, std::u32string_view more,
                             const field_format& format) {
    constexpr std::size_t longest_value = 1024;
    if (!format.holds_number()) return true;
    if (text.size() + more.size() > longest_value) return false;
    for (const char32_t c : more) {
        if (!ctl_field_filter_char(text, at, c, format)) return false;
        text.insert(at++, 1, c);
    }
    return true;
}

} // namespace zalvor
