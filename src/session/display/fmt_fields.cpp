// How one value is written into the field of its phrase.
#include "codes/err.h"
#include "memory/values/chars.h"
#include "numeric/digits.h"
#include "session/display/fmt.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cmath>

namespace zalvor {

namespace {

// All digits that the value has, and what rounding leaves of them. Positions beyond them are zeros up to the number
// of significant digits, and unknown after that.
struct field_digits : digit_string {
    // Limit of trusted digits, which can lie beyond the digits stored in the string.
    int significant;

    // A negative position is a zero between the point and the first digit: 0.05 has the one digit
    // 5 and exponent ¯1, so its decimals are read from positions ¯1 and 0.
    char32_t at(int position, const fmt_symbols& symbols) const {
        if (position < 0) return U'0';
        if (position < count) return char32_t(digits[position]);
        return position < significant ? U'0' : symbols.insignificant;
    }
};

// Seventeen digits identify a double and 34 are the full precision of a decimal, so nothing is
// lost before the phrase rounds. A character has no digits and signals DOMAIN ERROR.
digit_string all_digits(const fmt_value& v) {
    switch (v.kind) {
    case fmt_value::integer: return float_digits(v.i, 17);
    case fmt_value::real: return float_digits(v.x, 17);
    case fmt_value::decimal: return dec_digits(v.d, 34);
    default: err_signal(err::domain);
    }
}

// The first `kept` digits; a value of which nothing remains is zero.
field_digits rounded(digit_string digits, int kept, int significant) {
    kept = std::min(kept, significant);
    // A negative count means that the value lies wholly below the last place shown: 0.004 to one
    // decimal has exponent ¯2 and keeps ¯1 digits.
    if (kept < 0) {
        digits.set_zero();
    } else {
        digits.round(kept);
        if (digits.count == 0) digits.set_zero();
    }
    if (digits.is_zero()) {
        digits.set_zero();
        // The writers read the exponent as the number of integer digits, so a zero must have none.
        digits.exponent = 0;
    }
    return {digits, significant};
}

void overflow(const fmt_phrase& p, char32_t* field) { std::fill_n(field, p.width, p.symbols.overflow); }

void put(std::u32string_view text, char32_t* to) { std::copy(text.begin(), text.end(), to); }

// The integer part is written from the point leftwards.
struct integer_writer {
    const fmt_phrase& phrase;
    // Cells are filled downwards from at, and stop is the lowest cell that may be written.
    char32_t *at, *stop;
    int written = 0;

    // Returns false once the cells run out, which is what ends zero filling.
    bool put(char32_t digit) {
        // The separator waits for the digit beyond it, so 123 gets none and 1234 becomes 1,234.
        if (phrase.separated && written > 0 && written % 3 == 0) {
            if (at == stop) return false;
            *--at = phrase.symbols.separator;
        }
        if (at == stop) return false;
        *--at = digit;
        ++written;
        return true;
    }
};

// Serves both the integer and the fixed phrase; point counts as 0 or 1 cell in the sums below.
void write_fixed(const fmt_phrase& p, const fmt_value& value, char32_t* field) {
    const bool point = p.code == fmt_phrase::fixed;
    const int d = p.decimals;
    const digit_string all = all_digits(value);
    // Sizes below come from the rounded digits, because a carry can add an integer digit: 9.96 to
    // one decimal becomes 10.0.
    const field_digits digits = rounded(all, all.exponent + d, p.significant);
    // The field already holds its background, so returning here leaves it blank without any sign
    // text.
    if (digits.is_zero() && p.blank_zero) return;

    const std::u32string& left = digits.negative ? p.negative_left : p.positive_left;
    const std::u32string& right = digits.negative ? p.negative_right : p.positive_right;
    const int left_size = int(left.size()), right_size = int(right.size());
    int room = p.width - left_size - right_size - d - point;
    if (room < 0) return overflow(p, field);
    // Every fourth cell from the point goes to a separator: 9 cells hold 7 digits, as in
    // 1,234,567.
    if (p.separated) room -= room / 4;
    const int integers = std::max(digits.exponent, 0);
    if (room < integers) return overflow(p, field);

    // A value below one shows a zero before the point only if a cell is free for it, so 0.5 may
    // shrink to .5.
    const bool lone_zero = integers == 0 && room > 0;
    const int shown = integers + lone_zero;
    int point_at = p.width - right_size - point - d;
    // The point follows the digits and their separators: four digits need (4 - 1) / 3 = 1
    // separator, so the point is 5 cells after the left text.
    if (p.left_justified) point_at = left_size + shown + (p.separated && shown > 0 ? (shown - 1) / 3 : 0);

    integer_writer out{p, field + point_at, field + left_size};
    // The room check above guarantees that these digits fit, so the result of put is ignored.
    for (int i = integers; i-- > 0;) out.put(digits.at(i, p.symbols));
    // Filling continues through put, so separators keep their rhythm, and it also supplies the
    // zero of a value below one.
    if (p.zero_filled)
        while (out.put(p.symbols.zero)) {
        }
    else if (lone_zero)
        out.put(U'0');
    // The left text touches the number, except with zero filling, where it stands at the start of
    // the field.
    put(left, p.zero_filled ? field : out.at - left_size);

    char32_t* to = field + point_at;
    if (point) {
        *to++ = p.symbols.point;
        for (int i = 0; i < d; ++i) *to++ = digits.at(digits.exponent + i, p.symbols);
    }
    put(right, to);
}

std::u32string exponent_text(const digit_string& digits) {
    // The digit string counts digits before the point, while the mantissa has exactly one there:
    // 12.5 has exponent 2 and shows E1.
    const int exponent = digits.is_zero() ? 0 : digits.exponent - 1;
    std::u32string text = exponent < 0 ? U"E¯" : U"E";
    for (const char c : std::to_string(std::abs(exponent))) text += char32_t(c);
    return text;
}

void write_exponent(const fmt_phrase& p, const fmt_value& value, char32_t* field) {
    const digit_string all = all_digits(value);
    int shown = p.decimals; // digits of the mantissa
    field_digits digits = rounded(all, shown, p.significant);
    if (digits.is_zero() && p.blank_zero) return;
    const std::u32string& left = digits.negative ? p.negative_left : p.positive_left;
    const std::u32string& right = digits.negative ? p.negative_right : p.positive_right;
    const int around = int(left.size() + right.size()) + 1; // and the point
    const int allowance = p.significant > 16 ? 7 : 5;       // the point, and E¯9999 or E¯99
    // Blanks left of the mantissa when the exponent has its usual longest form; width 12 with 4
    // digits and no texts gives 3.
    const int room = std::max(p.width - around + 1 - shown - allowance, 0);

    // A long exponent takes the free blanks on the left first, then the last digits.
    std::u32string exponent = exponent_text(digits);
    // Cells lacking if positive, cells free if negative.
    const auto excess = [&] { return around + shown + int(exponent.size()) - p.width; };
    // Repeated because rounding to fewer digits can carry and lengthen the exponent, as 9.99E9
    // becomes 1.0E10. Each turn drops at least one digit, so the loop ends.
    while (excess() > 0) {
        shown -= excess();
        if (shown < 1) return overflow(p, field);
        // Rounds from the full digits again, since rounding twice can differ: 1.446 goes to 1.45
        // and then perhaps to 1.5, but directly to 1.4.
        digits = rounded(all, shown, p.significant);
        exponent = exponent_text(digits);
    }
    // Short exponents leave blanks on the right so that mantissas align in a column. With the 3
    // blanks above, E1 and E¯99 both start at cell 3, but E¯100 starts at cell 2.
    char32_t* to = p.left_justified ? field : field + std::min(room, -excess());
    put(left, to);
    to += left.size();
    *to++ = digits.at(0, p.symbols);
    *to++ = p.symbols.point;
    for (int i = 1; i < shown; ++i) *to++ = digits.at(i, p.symbols);
    put(exponent, to);
    put(right, to + exponent.size());
}

// The pattern is copied without a check against the width, so the width must be at least its
// length.
void write_pattern(const fmt_phrase& p, const fmt_value& value, char32_t* field) {
    const fmt_symbols& s = p.symbols;
    const auto is_position = [&](char32_t c) { return c == s.digit || c == s.digit_or_blank; };
    const std::u32string& pattern = p.chars;
    const int positions = int(std::count_if(pattern.begin(), pattern.end(), is_position));
    const digit_string all = all_digits(value);
    // Only the integer part is shown, as a point in the pattern is plain text; decimals must be
    // brought in by scaling.
    const field_digits digits = rounded(all, all.exponent, std::min(p.significant, std::max(positions, 1)));
    if (digits.is_zero() && p.blank_zero) return;
    const int integers = std::max(digits.exponent, 0);
    if (integers > positions) return overflow(p, field);

    const auto first = std::find_if(pattern.begin(), pattern.end(), is_position);
    if (first == pattern.end()) return put(pattern, field);
    // One past the last position; the text from there on stays in place.
    const auto end = std::find_if(pattern.rbegin(), pattern.rend(), is_position).base();
    auto from = first;
    // Positions from the current one to the end. For 42 in ZZ,ZZ9 it falls from 5 to 2, so the
    // comma vanishes and 42 takes the last two cells.
    int left = positions;
    for (; from != end; ++from) { // leading positions without a digit vanish, with the text between them
        if (!is_position(*from)) continue;
        if (left <= integers || *from == s.digit) break;
        --left;
    }
    char32_t* const start = field + (from - pattern.begin());
    put({pattern.begin(), first}, field);
    put({end, pattern.end()}, field + (end - pattern.begin()));
    put({from, end}, start);
    const std::u32string& before = digits.negative ? p.negative_left : p.positive_left;
    const std::u32string& after = digits.negative ? p.negative_right : p.positive_right;
    // The sign texts may overwrite text of the pattern, so they are written after it.
    if (start - field >= std::ptrdiff_t(before.size())) put(before, start - before.size());
    if (pattern.end() - end >= std::ptrdiff_t(after.size())) put(after, field + (end - pattern.begin()));
    int digit = digits.exponent;
    // Digits go in from the right; positions left of the first digit or past the stored digits
    // become zeros.
    for (char32_t* at = field + (end - pattern.begin()); at-- > start;)
        if (is_position(*at)) *at = --digit < 0 || digit >= digits.count ? U'0' : char32_t(digits.digits[digit]);
}

void fill_background(const fmt_phrase& p, char32_t* field) {
    // Also keeps the modulo below from dividing by zero.
    if (p.background.empty()) {
        std::fill_n(field, p.width, U' ');
        return;
    }
    for (int i = 0; i < p.width; ++i) field[p.width - 1 - i] = p.background[i % p.background.size()];
}

// True means that the field is finished, even by overflow; the first matching substitute wins.
bool write_substitute(const fmt_phrase& p, const fmt_value& value, char32_t* field) {
    if (p.substitutes.empty()) return false;
    const decimal_value number = fmt_as_decimal(value);
    for (const fmt_phrase::substitute& s : p.substitutes) {
        if (!dec_tolerant_equal(number, s.value, p.tolerance)) continue;
        const int blanks = p.width - int(s.text.size());
        if (blanks < 0)
            overflow(p, field);
        else
            put(s.text, field + (p.left_justified ? 0 : blanks));
        return true;
    }
    return false;
}

} // namespace

fmt_value fmt_value_at(const pocket* array, word i) {
    switch (array->element()) {
    case element_type::boolean: return fmt_value::of(std::int32_t(bit_at(array->data(), i)));
    case element_type::int8: return fmt_value::of(std::int32_t(array->data<std::int8_t>()[i]));
    case element_type::int16: return fmt_value::of(std::int32_t(array->data<std::int16_t>()[i]));
    case element_type::int32: return fmt_value::of(array->data<std::int32_t>()[i]);
    // Can exceed 32 bits, and a double would lose digits above 2*53, so it becomes a decimal.
    case element_type::int64: return fmt_value::of(dec_from_int64(array->data<std::int64_t>()[i]));
    case element_type::float64: return fmt_value::of(array->data<double>()[i]);
    case element_type::decf_bid: return fmt_value::of(array->data<decimal_value>()[i]);
    case element_type::cmpx: {
        const complex_value z = array->data<complex_value>()[i];
        if (z.im != 0) err_signal(err::domain);
        return fmt_value::of(z.re);
    }
    case element_type::nested: {
        const held item = array->data<held>()[i];
        // Requiring a simple scalar keeps the recursion to one level.
        if (!item.is_pocket() || !item->is_simple_scalar()) err_signal(err::domain);
        return fmt_value_at(item.get(), 0);
    }
    default:
        if (!array->is_character()) err_signal(err::domain);
        return fmt_value::of(with_chars(array, [=](const auto* chars, word) { return char32_t(chars[i]); }));
    }
}

decimal_value fmt_as_decimal(const fmt_value& v) {
    switch (v.kind) {
    case fmt_value::integer: return dec_from_int64(v.i);
    case fmt_value::real: return dec_from_double(v.x);
    case fmt_value::decimal: return v.d;
    default: err_signal(err::domain);
    }
}

// Needed before fields are written, as the phrase otherwise keeps 16 digits and a zero tolerance.
void fmt_adopt_representation(fmt_phrase& p) {
    p.significant = decimal_arithmetic() ? 34 : 16;
    p.tolerance = decimal_arithmetic() ? quad_dct() : dec_from_double(quad_ct());
}

void fmt_write_field(const fmt_phrase& p, const fmt_value& value, char32_t* field) {
    // Comes first because the writers touch only the cells they need.
    fill_background(p, field);
    if (p.code == fmt_phrase::characters) {
        if (value.kind != fmt_value::character) err_signal(err::domain);
        if (p.width > 0) field[p.width - 1] = value.c;
        return;
    }
    // Substitutes are compared with the value before scaling.
    if (write_substitute(p, value, field)) return;
    fmt_value shown = value;
    if (p.scale != 0) {
        shown = fmt_value::of(dec_scale(fmt_as_decimal(value), p.scale));
        // Scaling can leave the finite range, and such a value has no digits to write.
        if (!dec_is_finite(shown.d)) err_signal(err::domain);
    }
    switch (p.code) {
    case fmt_phrase::exponent: return write_exponent(p, shown, field);
    case fmt_phrase::pattern: return write_pattern(p, shown, field);
    default: return write_fixed(p, shown, field);
    }
}

} // namespace zalvor
