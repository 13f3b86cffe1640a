/*
 * Lays out, draws and reads the numbers of a field. scr_number_format finds one layout for all
 * rows, scr_fit_numbers then takes away decimals until they suit the field's width, and
 * scr_draw_number draws a row by the result. The last two ask the same function what fits, so a
 * number is drawn either with the decimals of the layout or as asterisks. The signs of the field's
 * class serve for drawing and for reading typed text alike.
 */
#include "gui/screens/form/field_numbers.h"

#include "codes/err.h"
#include "numeric/digits.h"
#include "session/display/fmt.h"
#include "syntax/numeric.h"

#include <cmath>

namespace zalvor {

namespace {

// Seventeen significant digits are enough to tell any two doubles apart.
constexpr int digits_of_a_float = 17, digits_in_a_group = 3;

struct part_widths {
    int integer, fraction;
};

// The exponent counts the digits before the point. Digits 12345 with exponent 4 are 1234.5: widths
// 4 and 1. Digit 5 with exponent -1 is 0.05: widths 1 and 2, as the zero before the point counts.
part_widths digit_widths(double value, int precision) {
    const digit_string digits = float_digits(value, precision);
    if (digits.is_zero()) return {1, 0};
    return {std::max(1, digits.exponent), std::max(0, digits.count - digits.exponent)};
}

int digits_when_rounded(double value, int decimals) {
    digit_string digits = float_digits(value, digits_of_a_float);
    const int kept = digits.exponent + decimals;
    if (digits.is_zero() || kept < 1) return 1;
    if (kept < digits.count) digits.round(kept);
    return std::max(1, digits.exponent);
}

// For -1234567 with groups: 7 digits, (7 - 1) / 3 = 2 separators and the minus make 10 cells.
int with_signs(int digits, double value, const number_signs& signs) {
    return digits + (signs.group == 0 ? 0 : (digits - 1) / digits_in_a_group) + (value < 0);
}

// How many decimals a number can have in its field, if there may be so many. Nothing: it doesn't fit.
std::optional<int> scr_decimals_that_fit(const form_field& field, double value, int decimals, int precision) {
    const int digits = digits_when_rounded(value, decimals), width = field.area.width();
    const int integer = with_signs(digits, value, scr_class_chars(field.type));
    if (integer > width || !std::isfinite(value)) return {};
    // One more cell goes to the point: width 6 with 4 cells before it leaves one decimal, width 5
    // none.
    if (!fixed_decimals(field.type)) return std::min(decimals, std::max(0, width - integer - 1));
    const int fraction = decimals == 0 ? 0 : decimals + 1;
    // Fixed decimals are all or nothing: they are refused if the field is too narrow or if the
    // number would need more digits than the precision allows.
    if (digits + decimals > precision || integer + fraction > width) return {};
    return decimals;
}

} // namespace

number_signs scr_class_chars(int type) {
    constexpr int grouped = 6, with_comma = 7, grouped_with_comma = 8;
    // Types 6 and 62 both come to class 6.
    switch (type < fixed_types ? type : type / fixed_types) {
    case grouped: return {'.', ','};
    case with_comma: return {',', 0};
    case grouped_with_comma: return {',', '.'};
    default: return {};
    }
}

// Widths include separators and minus signs, but the precision is shared out among digits alone,
// hence the separate most_digits. With precision 10, the numbers 1234567 and 0.12345 leave min(5,
// 10 - 7) = 3 decimals.
number_layout scr_number_format(const std::vector<field_item>& items, int type, int precision) {
    const number_signs signs = scr_class_chars(type);
    const std::optional<int> fixed = fixed_decimals(type);
    number_layout layout;
    int most_digits = 1;
    for (const field_item& item : items) {
        if (item.is_text) {
            layout.text_width = std::max(layout.text_width, int(item.text.size()));
            continue;
        }
        if (!std::isfinite(item.number)) continue; // shown as asterisks
        const part_widths parts = digit_widths(item.number, precision);
        const int digits = fixed ? digits_when_rounded(item.number, *fixed) : parts.integer;
        most_digits = std::max(most_digits, digits);
        layout.integer_width = std::max(layout.integer_width, with_signs(digits, item.number, signs));
        layout.decimals = std::max(layout.decimals, parts.fraction);
    }
    layout.decimals = fixed.value_or(std::min(layout.decimals, std::max(0, precision - most_digits)));
    return layout;
}

// Decimals never grow here, so the passes come to an end. 9.96 with two decimals in width 3 first
// goes down to one, then, as 10.0 needs four cells, to none. An item that doesn't fit leaves the
// layout alone.
void scr_fit_numbers(form_field& field, int precision) {
    number_layout& layout = field.numbers;
    // At least one cell must remain before the point: two decimals take 3 cells, so the field
    // needs 4.
    if (field.is(behaviour::right_entry) && field.area.width() <= layout.fraction_width()) err_signal(err::field_size);
    for (bool settled = false; !settled;) { // fewer decimals may round a number up to one more digit
        const int before = layout.decimals;
        for (const field_item& item : field.items)
            if (!item.is_text)
                layout.decimals =
                    scr_decimals_that_fit(field, item.number, layout.decimals, precision).value_or(layout.decimals);
        settled = layout.decimals == before;
    }
}

std::u32string scr_draw_number(const form_field& field, std::size_t row, int precision) {
    std::u32string text(std::size_t(field.area.width()), U' ');
    const field_item& item = field.items[row];
    if (item.is_text) {
        // Text stands at the right edge, but if it is too long its beginning is what shows.
        const std::size_t shown = std::min(item.text.size(), text.size());
        std::copy_n(item.text.begin(), shown, text.end() - std::ptrdiff_t(shown));
        return text;
    }
    const int decimals = field.numbers.decimals;
    // Fewer decimals count as no fit too, since all rows share one layout.
    if (scr_decimals_that_fit(field, item.number, decimals, precision) != decimals)
        return std::u32string(text.size(), U'*');
    const number_signs signs = scr_class_chars(field.type);
    fmt_phrase phrase;
    phrase.code = decimals == 0 ? fmt_phrase::integer : fmt_phrase::fixed;
    phrase.width = field.area.width();
    phrase.decimals = decimals;
    phrase.separated = signs.group != 0;
    phrase.negative_left = U"-";
    phrase.symbols.point = signs.point;
    phrase.symbols.separator = signs.group;
    // Writes straight into the text, so the width of the phrase must be the length of that text.
    fmt_write_field(phrase, fmt_value::of(item.number), text.data());
    return text;
}

std::optional<double> scr_typed_number(std::u32string_view text, int type) {
    const number_signs signs = scr_class_chars(type);
    const std::u32string_view group(&signs.group, signs.group != 0), point(&signs.point, 1);
    const num_record read = io_scan_number({U"¯-", point, U"Ee", group, U""}, text, num_mode::float64);
    // The number must take up the whole text: 12x is refused, not read as 12.
    if (read.error != 0 || read.consumed != text.size() || text.empty()) return {};
    return read.re;
}

} // namespace zalvor
