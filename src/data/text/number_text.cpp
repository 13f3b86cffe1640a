/*
 * Reads and writes decimal numbers with a chosen decimal point and thousands mark. Plain notation
 * is read by the standard library and any other by the scanner of the language; both must use up
 * the whole text. Writing tries small integers and short decimals first, then general digits,
 * which lose precision step by step until they fit the width.
 */
#include "data/text/number_text.h"

#include "data/text/utf8_text.h"
#include "numeric/digits.h"
#include "syntax/numeric.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <double-conversion/double-conversion.h>

namespace zalvor {

namespace {

constexpr int most_digits = 17; // with them every number reads back the same
constexpr int least_plain_exponent = -2, most_plain_exponent = 16, group_digits = 3;

std::optional<double> parse_plain(std::string_view text) {
    double x = 0;
    const auto [end, error] = std::from_chars(text.begin(), text.end(), x);
    // from_chars takes 1e+5, so the plus is refused separately. It also takes inf and nan, which
    // the isfinite below turns away.
    if (end != text.end() || error == std::errc::invalid_argument || std::ranges::count(text, '+') != 0) return {};
    if (error == std::errc::result_out_of_range) { // too large, or too small, which is 0
        int used;
        x = double_conversion::StringToDoubleConverter(0, 0, 0, nullptr, nullptr)
                .StringToDouble(text.data(), int(text.size()), &used);
    }
    return std::isfinite(x) ? std::optional(x + 0.0) : std::nullopt; // the sum makes 0 of -0
}

std::optional<double> parse_marked(std::string_view utf8, number_marks marks) {
    const std::u32string text = utf32_from_utf8(utf8);
    const char32_t point = marks.decimal;
    // Without a mark this is empty, not a text of one zero character.
    const std::u32string_view thousands(&marks.thousands, marks.thousands != 0);
    const num_record number = io_scan_number({U"-", {&point, 1}, U"Ee", thousands, U""}, text, num_mode::float64);
    return number.error == 0 && number.consumed == text.size() ? std::optional(number.re + 0.0) : std::nullopt;
}

void put_integer(std::int64_t n, text_buffer& out) {
    // The lowest 64-bit integer has 19 digits and a sign.
    constexpr std::size_t longest = 20;
    char* const to = out.room(longest);
    out.end_at(std::to_chars(to, to + longest, n).ptr);
}

// Prices and measures: a number that is a whole count of millionths, of at most 15 digits, has just these digits.
bool put_short_decimal(double x, char decimal, text_buffer& out) {
    constexpr std::int64_t scale = 1'000'000;
    constexpr double least = 1e-3, beyond = 1e9;
    const double size = std::fabs(x);
    if (size < least || size >= beyond) return false;
    const auto millionths = std::int64_t(size * scale + 0.5);
    // Only a number that comes back exactly is written this way; others go on to the general
    // digits.
    if (double(millionths) / scale != size) return false;
    if (x < 0) out.put('-');
    put_integer(millionths / scale, out);
    out.put(decimal);
    // Stops at the last digit that is not 0: for 2.05 the rest is 50000, which gives 0, then 5. A
    // whole number would end in a bare point, so the caller must deal with those first.
    for (std::int64_t rest = millionths % scale; rest != 0; rest = 10 * rest % scale)
        out.put(char('0' + 10 * rest / scale));
    return true;
}

void put_plain(const digit_string& d, number_marks marks, text_buffer& out) {
    const std::string_view digits(d.digits, d.count);
    if (d.exponent <= 0) out.put('0');
    for (int i = 0; i < d.exponent; ++i) {
        // A mark comes where a multiple of three digits is left: 12345 with exponent 4 gives
        // 1,234.5.
        if (marks.thousands != 0 && i > 0 && (d.exponent - i) % group_digits == 0) out.put_char(marks.thousands);
        out.put(i < d.count ? digits[i] : '0');
    }
    if (d.count <= d.exponent) return;
    out.put(marks.decimal);
    for (int i = d.exponent; i < 0; ++i) out.put('0');
    out.put(digits.substr(std::max(d.exponent, 0)));
}

void put_scaled(const digit_string& d, number_marks marks, text_buffer& out) {
    out.put(d.digits[0]);
    if (d.count > 1) out.put(marks.decimal);
    out.put({d.digits + 1, d.digits + d.count});
    out.put('E');
    put_integer(d.exponent - 1, out);
}

} // namespace

std::optional<double> csv_parse_number(std::string_view text, number_marks marks) {
    return marks.decimal == '.' && marks.thousands == 0 ? parse_plain(text) : parse_marked(text, marks);
}

bool csv_format_number(double x, text_buffer& out, number_marks marks, std::size_t width) {
    // These short ways neither measure the width nor group digits, so they serve only when neither
    // is asked for.
    if (width == 0 && marks.thousands == 0) {
        if (is_small_integer(x)) {
            put_integer(std::int32_t(x), out);
            return true;
        }
        if (put_short_decimal(x, marks.decimal, out)) return true;
    }
    const std::size_t start = out.size();
    const auto fits = [&](auto put_form, const digit_string& digits) {
        // Takes back the previous attempt. Width counts characters, as a thousands mark may have
        // several bytes.
        out.cut_to(start);
        if (digits.negative) out.put('-');
        put_form(digits, marks, out);
        return width == 0 || utf8_length(out.view().substr(start)) <= width;
    };
    // 12345 in width 3 is tried as 12300 and 1.23E4, then with two digits, and ends as 1E4.
    for (int precision = width == 0 ? most_digits : int(std::min<std::size_t>(width, most_digits)); precision > 0;) {
        const digit_string digits = float_digits(x, precision);
        const bool plain = digits.exponent >= least_plain_exponent && digits.exponent <= most_plain_exponent;
        if ((plain && fits(put_plain, digits)) || fits(put_scaled, digits)) return true;
        // float_digits may give fewer digits than asked for; going below its count avoids trying
        // the same digits again.
        precision = digits.count - 1;
    }
    // Nothing fits, and the buffer is left as it was found.
    out.cut_to(start);
    return false;
}

} // namespace zalvor
