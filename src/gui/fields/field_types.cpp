/*
 * Turns a field's number into the text it shows, and a text back into its number.
 * ctl_field_format_value uses the field's own specification if it has one, otherwise the function
 * that the table as_text holds for its type. ctl_validate_field goes the other way through parse,
 * which picks the reader for dates, times or numbers. The rules for typed text differ from those
 * for other text, as is_typed tells. Inside, what can't be shown or read gives an empty optional,
 * which ctl_validate_field reports as invalid.
 */
#include "gui/fields/field_types.h"

#include "codes/err.h"
#include "core/doors/call_primitive.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "numeric/digits.h"
#include "parts/dates/field_locale.h"
#include "runtime/day_numbers.h"
#include "runtime/settings/yywindow.h"
#include "runtime/text/casemap.h"
#include "runtime/text/utf.h"
#include "session/display/fmt.h"
#include "spaces/sysvars/quadvar.h"

#include <cmath>

namespace zalvor {

namespace {

using text_view = std::u32string_view;
using maybe_text = std::optional<std::u32string>;
using type = gui_field_type;

// float_precision counts significant digits, 17 being enough to tell any two doubles apart. The
// other two count decimals.
constexpr int float_decimals = 15, decimal_decimals = 34, float_precision = 17;
constexpr int minute = 60, hour = 60 * minute, noon = 12, century = 100;

// From a value to its text.

digit_string digits_of(const num_record& value) {
    return value.type == element_type::decf_bid ? dec_digits(value.decimal, decimal_decimals)
                                                : float_digits(value.re, float_precision);
}

void round_to_decimals(digit_string& number, int decimals) {
    // The digits stand behind an imagined point that the exponent moves: 12.345 is 12345 with
    // exponent 2. At two decimals, 2 + 2 = 4 digits are kept.
    const int kept = number.exponent + decimals;
    if (kept >= number.count) return;
    if (kept > 0) return number.round(kept);
    // No digit stays. The number still rounds up to one unit of the last decimal if its first
    // digit stands directly behind that and is 5 or more: at two decimals 0.007 becomes 0.01,
    // while 0.004 and 0.0007 become 0. The zero loses its sign.
    if (kept < 0 || number.digits[0] < '5') {
        number.set_zero();
        return void(number.negative = false);
    }
    number = {{'1'}, 1, number.exponent + 1, number.negative};
}

std::u32string fixed_point(digit_string number, const field_format& format) {
    constexpr int group = 3;
    const int decimals = format.working_decimals();
    const char32_t thousands = format.type == type::long_numeric ? ctl_locale().thousands : 0;
    round_to_decimals(number, decimals);
    const auto digit = [&](int power) {
        // Places outside the stored digits are zeros: if 1200 is stored as 12 with exponent 4,
        // powers 1 and 0 lie behind its digits.
        const int at = number.exponent - 1 - power;
        return char32_t(at >= 0 && at < number.count ? number.digits[at] : '0');
    };
    std::u32string text = number.negative && !number.is_zero() ? U"-" : U"", fraction;
    // Starts at power 0 at the lowest, so that 0.5 gets its leading zero.
    for (int power = std::max(0, number.exponent - 1); power >= 0; --power) {
        text += digit(power);
        // In 1234567, with groups of three, marks follow the digits at powers 6 and 3, which gives
        // 1,234,567.
        if (thousands && power >= group && (power - group) % ctl_locale().inner_group == 0) text += thousands;
    }
    for (int power = -1; power >= -decimals; --power) fraction += digit(power);
    // Negative decimals mean as many as needed: zeros at the end go, and a whole number is left
    // without a point.
    if (format.decimals < 0) fraction.erase(fraction.find_last_not_of(U'0') + 1);
    return fraction.empty() ? text : text + ctl_locale().point + fraction;
}

maybe_text nothing(const num_record&, const field_format&) { return {}; }

maybe_text number_as_text(const num_record& value, const field_format& format) {
    const std::u32string real = fixed_point(digits_of(value), format);
    if (value.type != element_type::cmpx) return real;
    return real + U'J' + fixed_point(float_digits(value.im, float_precision), format);
}

maybe_text money_as_text(const num_record& value, const field_format& format) {
    const ctl_locale_formats& locale = ctl_locale();
    // The locale's pattern shows the sign in its own way, so the minus is cut from the amount:
    // with the pattern ($#), two digits and £, -5 becomes (£5.00). A negative amount that rounds
    // to zero has no minus and takes the positive pattern.
    std::u32string amount = *number_as_text(value, {.type = format.type, .decimals = locale.currency_digits}), text;
    const bool negative = amount.starts_with(U'-');
    amount.erase(0, negative);
    for (const char32_t c : negative ? locale.negative_money : locale.positive_money)
        if (c == U'#')
            text += amount;
        else
            text += c == U'$' ? locale.currency : std::u32string{c};
    return text;
}

std::optional<std::int32_t> whole_part(const num_record& value) {
    const double number = value.type == element_type::decf_bid ? dec_to_double(value.decimal) : value.re;
    // Cuts the fraction off toward zero. NaN fails the comparison and gives nothing, as do numbers
    // too large for 32 bits.
    return std::abs(number) <= INT32_MAX ? std::optional(std::int32_t(number)) : std::nullopt;
}

// What a run of one letter in the pattern stands for.
maybe_text date_part_text(char32_t letter, std::size_t run, calendar_date date, int weekday) {
    // These are lengths of a run: 2, 3 and 4 letters.
    enum : std::size_t { two_digits = 2, abbreviated, in_full };
    const ctl_locale_formats& locale = ctl_locale();
    switch (case_lower(letter)) {
    case U'd':
        if (run > in_full) return {};
        if (run <= two_digits) return ctl_padded(date.day, run);
        return (run == abbreviated ? locale.short_days : locale.days)[weekday];
    case U'm':
        if (run <= two_digits) return ctl_padded(date.month, run);
        return (run == abbreviated ? locale.short_months : locale.months)[date.month - 1];
    case U'y':
        if (run == in_full) return ctl_padded(date.year, two_digits);
        return run <= two_digits ? maybe_text(ctl_padded(date.year % century, run)) : std::nullopt;
    // Separators are copied as often as they come; other characters leave no text.
    default: return std::u32string(ctl_is_separator(letter) ? run : 0, letter);
    }
}

maybe_text date_as_text(const num_record& value, text_view pattern) {
    const std::optional<std::int32_t> day = whole_part(value);
    const std::optional<calendar_date> date = day ? ctl_day_number_to_ymd(*day) : std::nullopt;
    if (!date) return {};
    std::u32string text;
    while (!pattern.empty()) {
        const bool quoted = pattern[0] == U'\'';
        // A quoted run stops before its closing quote, which remove_prefix below skips along with
        // it. Without a closing quote, the rest of the pattern is taken literally, and the
        // std::min there keeps the step within the pattern.
        const std::size_t end = quoted ? pattern.find(U'\'', 1) : pattern.find_first_not_of(pattern[0]);
        const text_view run = pattern.substr(0, end);
        const maybe_text part =
            quoted ? maybe_text(run.substr(1)) : date_part_text(run[0], run.size(), *date, ctl_weekday(*day));
        if (!part) return {};
        text += *part;
        pattern.remove_prefix(std::min(run.size() + quoted, pattern.size()));
    }
    return text;
}

maybe_text short_date_as_text(const num_record& value, const field_format&) {
    return date_as_text(value, ctl_locale().short_date);
}
maybe_text long_date_as_text(const num_record& value, const field_format&) {
    return date_as_text(value, ctl_locale().long_date);
}

maybe_text time_as_text(const num_record& value, const field_format&) {
    const ctl_locale_formats& locale = ctl_locale();
    const std::optional<std::int32_t> seconds = whole_part(value);
    if (!seconds || *seconds < 0) return {};
    const int hours = *seconds / hour;
    // 48600 seconds are 13:30, shown as 1:30:00 PM on a 12-hour clock. Noon itself stays 12, as
    // only later hours lose 12.
    return ctl_padded(hours > noon && !locale.has_24_hours ? hours - noon : hours, locale.hours_have_zero + 1) +
           locale.time_separator + ctl_padded(*seconds % hour / minute, 2) + locale.time_separator +
           ctl_padded(*seconds % minute, 2) + U' ' + (hours < noon ? locale.am : locale.pm);
}

maybe_text gui_format_with_spec(const num_record& value, text_view specification) {
    const temp_entry left{pock_from_u32str(specification)}, right{pock_from_number_desc(value)};
    temp_entry result;
    // If the call fails, the field gets no text instead of an error.
    if (err_guard([&] { result.set(exec_call_primitive(fmt_quad_fmt, left.value, right.value)); })) return {};
    std::u32string text = pock_to_u32(result.get());
    return text.erase(0, text.find_first_not_of(U' '));
}

// From a text to its value.

text_view without_blanks_behind(text_view text) { return text.substr(0, text.find_last_not_of(ctl_blanks) + 1); }

// Takes the number from the start of the text, trying one decimal sign after the other. In a typed one a full stop is
// one too, wherever it cannot be a mark: with a decimal comma 1.234 is 1234, but 3.5 is 3.5. And more digits than the
// field can hold would be another number.
std::optional<num_record> read_digits(text_view& text, const field_format& format) {
    num_syntax syntax = num_syntax_of_user();
    const std::u32string points = std::u32string(syntax.point) + (format.is_typed ? U"." : U"");
    std::u32string marks = format.is_typed ? ctl_typed_marks() : std::u32string(syntax.group);
    const std::u32string characters = (std::u32string(ctl_digits) += points) += marks;
    // A blank can be a mark within a typed number, so blanks at the end are left in the text for
    // parse_number.
    const text_view digits = without_blanks_behind(text.substr(0, text.find_first_not_of(characters)));
    const text_view behind = text.substr(digits.size(), 1);
    const bool may_have_exponent = format.is_typed && behind.find_first_of(syntax.exponent) == 0;
    for (const char32_t& point : points) {
        // A sign can't be point and mark at once. With a decimal comma, the second turn takes the
        // full stop from the marks and tries it as the point.
        std::erase(marks, point);
        // In a field without decimals, text that isn't typed may not contain a point.
        if (!format.is_typed && format.working_decimals() == 0 && ctl_is_among(point, digits)) continue;
        syntax.point = {&point, 1}, syntax.group = marks, syntax.complex = {};
        const num_record number = io_scan_number(syntax, may_have_exponent ? text : digits, num_mode(quad_fr()));
        // Unless the scan used all the digits, the next point gets its turn.
        if (number.error != 0 || number.consumed < digits.size()) continue;
        text.remove_prefix(number.consumed);
        if (!format.is_typed) return number;
        // Such a price is refused, because parse_number would take the sign behind it for a minus
        // and make it -5.
        const bool is_price = ctl_is_among(digits.back(), points) && text.find_first_of(ctl_signs) != text.npos; // 5,-
        // Written back with the field's decimals, the number must show the digits that were typed:
        // 1.239 at two decimals comes back as 1.24 and is refused.
        const bool is_whole = significant_digits(digits) == significant_digits(*number_as_text(number, format));
        return is_whole && !is_price ? std::optional(number) : std::nullopt;
    }
    return {};
}

bool starts_with_currency(text_view text) { // a yen is typed half as wide as its locale has it
    const text_view symbol = ctl_locale().currency;
    return !symbol.empty() && (ctl_starts_alike(text, symbol) || (symbol == U"￥" && text.starts_with(U'¥')));
}

// One number. A decorated one may have a sign or brackets, the currency and blanks around it in any order, as (£ 5) or
// 5- €; any other has at most a sign in front.
std::optional<num_record> parse_number(text_view text, const field_format& format) {
    const ctl_locale_formats& locale = ctl_locale();
    const bool decorated = format.type != type::numeric || format.is_typed;
    std::optional<num_record> number;
    bool negative = false, has_sign = false, has_symbol = false;
    // Notes that a sign or the symbol has come and tells whether it had come before. Only in typed
    // text does a repetition count.
    const auto comes_again = [&](bool& has_come) { return std::exchange(has_come, true) && format.is_typed; };
    if (format.is_typed && std::ranges::count(text, U'(') != std::ranges::count(text, U')')) return {};
    // Each turn takes something from the front of the text or gives up. (£ 5) goes through as
    // bracket, symbol, blank, number and bracket, and gives -5. A second number ends the reading
    // without a result.
    for (bool first = true; !text.empty(); first = false) {
        const char32_t c = text[0];
        if (is_digit(c) || c == locale.point || c == U'.') {
            if (number || !(number = read_digits(text, format))) return {};
        } else if (decorated && starts_with_currency(text)) {
            if (comes_again(has_symbol)) return {};
            text.remove_prefix(locale.currency.size());
            const bool is_abbreviation = uc_general_category(locale.currency.back()) != uc_category::Sc;
            if (format.is_typed && is_abbreviation && text.starts_with(U'.')) return {}; // kr.500 isn't half a krone
        } else {
            // An opening bracket may come only before the number and a closing one only behind it.
            const bool is_sign = ctl_is_among(c, ctl_signs), opens = c == U'(' && !number;
            const bool decorates = is_sign || opens || ctl_is_among(c, ctl_blanks) || (c == U')' && number);
            if (!(decorated ? decorates : is_sign && first) || (is_sign && comes_again(has_sign))) return {};
            if (is_sign || opens) negative = c != U'+';
            text.remove_prefix(1);
        }
    }
    // Which of the two parts counts depends on the type, so both are negated. Subtracting from 0
    // keeps a zero from becoming -0.
    if (number && negative) number->re = 0 - number->re, number->decimal = -number->decimal;
    return number;
}

std::optional<int> year_of(text_view token) {
    constexpr int last_year = 9999;
    const std::optional<int> year = ctl_leading_number(token);
    if (!year || *year > last_year) return {};
    // A longer token with a zero in front is taken literally: 0050 is the year 50, but 50 and 05
    // go through the window of yy_expand.
    const bool is_short = *year < century && (token[0] != U'0' || token.size() <= 2);
    return is_short ? yy_expand(*year) : *year;
}

std::optional<double> parse_date(text_view text, const field_format& format) {
    const ctl_locale_formats& locale = ctl_locale();
    const std::vector<text_view> tokens = ctl_tokens(text);
    // Finds tokens like 12x, which start with a number but hold more. Typed text is refused for
    // them, as for tokens beyond the pattern's; in other text both are ignored.
    const auto has_more = [](text_view token) { return is_digit(token[0]) && !std::ranges::all_of(token, is_digit); };
    const bool is_longer = tokens.size() > locale.date_order.size() || std::ranges::any_of(tokens, has_more);
    if (tokens.size() < locale.date_order.size() || (format.is_typed && is_longer)) return {};
    calendar_date date{};
    for (std::size_t i = 0; i < locale.date_order.size(); ++i) {
        // A part that can't be read becomes 0, and the date as a whole is left to
        // ctl_ymd_to_day_number. With the order day, month, year, the tokens 3, mar and 30 give in
        // English day 3, month 3 and the year that yy_expand finds for 30.
        const std::optional<int> number = ctl_leading_number(tokens[i]);
        if (locale.date_order[i] == date_part::day) date.day = number.value_or(0);
        if (locale.date_order[i] == date_part::year) date.year = year_of(tokens[i]).value_or(0);
        if (locale.date_order[i] == date_part::month)
            date.month = (number ? number : locale.month_starting(tokens[i])).value_or(0);
    }
    return ctl_ymd_to_day_number(date);
}

std::optional<double> parse_time(text_view text, const field_format& format) {
    constexpr int limits[] = {2 * noon, hour / minute, minute};
    const ctl_locale_formats& locale = ctl_locale();
    // Finds the end of the digits and separators; what follows must be the locale's sign for
    // morning or afternoon. So each token before it begins with a digit, and the loop below can
    // use its number without a check.
    const std::size_t letters =
        std::min(text.find_first_not_of(std::u32string(ctl_digits) += ctl_separators), text.size());
    const text_view designator = text.substr(letters);
    const bool is_pm = !designator.empty() && ctl_alike(designator, locale.pm);
    std::vector<text_view> tokens = ctl_tokens(text.substr(0, letters));
    if (format.is_typed && tokens.size() == std::size(limits) - 1) tokens.push_back(U"0"); // who types the seconds?
    if (tokens.size() != std::size(limits) || !(designator.empty() || is_pm || ctl_alike(designator, locale.am)))
        return {};
    int seconds = 0;
    for (std::size_t i = 0; i < tokens.size(); ++i) {
        const int part = *ctl_leading_number(tokens[i]);
        if (part >= limits[i]) return {};
        // 1:30:00 runs through 1 and 90 to 5400, and PM makes that 48600.
        seconds = seconds * limits[i] + part;
    }
    if (is_pm) return seconds < noon * hour ? seconds + noon * hour : seconds;
    // 12:15 is 44100 at first. With AM it becomes 900, while with PM it stays, being past noon
    // already. Without either, the hours count as those of a 24-hour clock.
    const bool is_past_midnight = !designator.empty() && seconds >= noon * hour && seconds < (noon + 1) * hour;
    return is_past_midnight ? seconds - noon * hour : seconds; // 12:15 AM
}

std::optional<num_record> parse(text_view text, const field_format& format) {
    const auto number_of = [](std::optional<double> found) {
        return found ? std::optional(num_record{.re = *found}) : std::nullopt;
    };
    switch (format.contents()) {
    case field_contents::date: return number_of(parse_date(text, format));
    case field_contents::time: return number_of(parse_time(text, format));
    case field_contents::text:
    case field_contents::number:
    case field_contents::money: break;
    }
    return parse_number(text, format);
}

// Indexed with the number of a gui_field_type, so the rows of field_types.inc have to stand in the
// order of that enumeration.
maybe_text (*const as_text[])(const num_record&, const field_format&) = {
#define FIELD_TYPE(name, keyword, contents, as_text) as_text,
#include "gui/classes/field_types.inc"
#undef FIELD_TYPE
};

} // namespace

// Money ignores the field's own decimals. Negative decimals set no fixed count, so a limit applies
// that depends on the arithmetic in use; fixed_point then drops the zeros at the end.
int field_format::working_decimals() const {
    if (contents() == field_contents::money) return ctl_locale().currency_digits;
    if (decimals >= 0) return decimals;
    return decimal_arithmetic() ? decimal_decimals : float_decimals;
}

// Members not listed here, such as the specification, fall back to their defaults.
field_format field_format::plain() const {
    return {type == type::long_date ? type::date : type, decimals, valid_if_empty};
}

std::optional<std::u32string> ctl_field_format_value(const num_record& value, const field_format& format) {
    if (!format.specification.empty()) return gui_format_with_spec(value, format.specification);
    return as_text[unsigned(format.type)](value, format);
}

std::optional<std::u32string> ctl_date_without_century(const num_record& value) {
    return date_as_text(value, U"dd/mm/yy");
}

// An empty text resets `value` even where it is invalid. A text that can't be read leaves `value`
// as it was, and so does any other text in a field that holds no number.
field_text ctl_validate_field(std::u32string_view text, const field_format& format, num_record& value) {
    if (text.empty()) {
        value = {};
        return format.valid_if_empty ? field_text::empty : field_text::invalid;
    }
    if (!format.holds_number()) return field_text::valid;
    const std::optional<num_record> number = parse(text, format);
    if (number) value = *number;
    return number ? field_text::valid : field_text::invalid;
}

// The blank is added so that a number may be typed in groups with gaps, whatever the user's own
// mark is.
std::u32string ctl_typed_marks() { return std::u32string(num_syntax_of_user().group) + U' '; }

num_record ctl_field_number(const slot& single) {
    if (!single->is_numeric()) err_signal(err::domain);
    temp_entry number{pock_share(single.value)};
    if (number->element() == element_type::decf_bid || number->element() == element_type::decf_dpd)
        return {.type = element_type::decf_bid, .decimal = pock_first_to_decimal(number)};
    if (number->element() != element_type::cmpx) return {.re = pock_first_to_float(number)};
    const complex_value both = *number->data<complex_value>();
    // A complex number without an imaginary part passes as a real one, so number_as_text adds no J
    // part to it.
    return {both.im == 0 ? element_type::float64 : element_type::cmpx, both.re, both.im};
}

held pock_from_number_desc(const num_record& value) {
    if (value.type == element_type::decf_bid) return pock_from_decimal(value.decimal);
    return pock_from_complex({value.re, value.im});
}

} // namespace zalvor
