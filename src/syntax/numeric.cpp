/*
 * Reads one number from the start of a text, with the signs and marks that a num_syntax names, as
 * a float, a decimal or a complex number. The scanner rewrites a part of the number in plain C
 * form, and text_to_float or text_to_decimal converts that; a second part behind a complex mark
 * goes the same way. The record tells how many characters were consumed, even on failure. Its
 * error is EINVAL for text that is no number and ERANGE for a value too large, which is replaced
 * by the largest finite one.
 */
#include "syntax/numeric.h"

#include "numeric/decimal.h"
#include "platform/user_locale.h"
#include "runtime/text/unicode.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <cmath>
#include <double-conversion/double-conversion.h>
#include <limits>
#include <string>

namespace zalvor {

namespace {

constexpr std::size_t last_group = 3; // its digits

bool contains(std::u32string_view list, char32_t c) { return list.find(c) != list.npos; }

// The number in plain C form; short ones, that is nearly all, stay out of the heap.
class c_text {
  public:
    // Both stores have to be emptied, since view takes far_ whenever it holds something.
    void clear() {
        near_count_ = 0;
        far_.clear();
    }
    void put(char c) {
        if (near_count_ < sizeof near_) [[likely]] {
            near_[near_count_++] = c;
        } else {
            // The 257th character moves the first 256 over. As near_count_ stays at 256, later
            // ones are appended to far_ too.
            if (far_.empty()) far_.assign(near_, near_count_);
            far_ += c;
        }
    }
    std::string_view view() const { return far_.empty() ? std::string_view(near_, near_count_) : far_; }

  private:
    char near_[256];
    std::size_t near_count_ = 0;
    std::string far_;
};

template <class Char> struct scanner {
    const num_syntax& syntax;
    const Char* at;
    const Char* end;
    c_text text;
    int error = 0;

    scanner(const num_syntax& s, const Char* chars, std::size_t count) : syntax(s), at(chars), end(chars + count) {}

    std::size_t left() const { return end - at; }

    int copy_digits() {
        int count = 0;
        for (; at < end && is_digit(*at); ++at, ++count) text.put(char(*at));
        return count;
    }

    // How far the text goes on in digits with marks between them, the last group of three; 0: they aren't grouped so.
    std::size_t grouped_length(std::size_t inner_group) const {
        // The first group has 1 to inner_group digits and no leading 0. Groups of inner_group
        // digits may follow, and length notes the end of the latest group of three. With
        // inner_group 2, 12,34,567 gives 9: the 34 keeps the loop going and the 567 sets length.
        // With 3, 1,234,56 gives 5, so that ,56 stays unread.
        const Char* stop = std::find_if_not(at, end, is_digit);
        if (stop == at || *at == '0' || std::size_t(stop - at) > inner_group) return 0;
        std::size_t length = 0;
        for (std::size_t group = inner_group; group == inner_group && stop < end && contains(syntax.group, *stop);) {
            const Char* const first = stop + 1;
            stop = std::find_if_not(first, end, is_digit);
            group = stop - first;
            if (group == last_group) length = stop - at;
        }
        return length;
    }

    int copy_groups() { // by threes everywhere, since data travels
        // The user's own grouping and plain threes are both tried, and the longer reading wins. If
        // neither fits, plain digits are copied up to the first mark.
        const Char* const stop = at + std::max(grouped_length(syntax.inner_group), grouped_length(last_group));
        if (stop == at) return copy_digits();
        int count = 0;
        for (; at < stop; ++at)
            if (is_digit(*at)) text.put(char(*at)), ++count;
        return count;
    }

    bool is_exponent_sign(char32_t c) const { return syntax.is_minus(c) || contains(syntax.exponent_plus, c); }

    // One part in plain C form; false when it is no number.
    bool read_part() {
        // The imaginary part uses the same buffer as the real one.
        text.clear();
        if (at < end && syntax.is_minus(*at)) {
            text.put('-');
            ++at;
        }
        int digits = syntax.group.empty() ? copy_digits() : copy_groups();
        if (at < end && syntax.is_point(*at)) {
            text.put('.');
            ++at;
            digits += copy_digits();
        }
        // Digits on both sides of the point are counted together, so 5. and .5 are numbers and a
        // point alone is not.
        bool valid = digits > 0;
        // The letter counts as an exponent only before a sign or a digit; otherwise it stays
        // unread for the caller. Once it is taken, digits must follow, so 1E- is invalid.
        if (left() >= 2 && contains(syntax.exponent, *at) && (is_exponent_sign(at[1]) || is_digit(at[1]))) {
            text.put('E');
            ++at;
            if (syntax.is_minus(*at)) text.put('-');
            if (is_exponent_sign(*at)) ++at;
            valid &= copy_digits() > 0;
        }
        // A further minus or point right behind spoils the number and is consumed with it: 1.2.3
        // fails with 4 characters consumed.
        if (at < end && (syntax.is_minus(*at) || syntax.is_point(*at))) {
            ++at;
            valid = false;
        }
        return valid;
    }

    // As with the exponent, a mark with nothing fitting behind it stays unread. A minus is enough
    // here, so 3J- gets as far as read_part and fails there.
    bool imaginary_follows() const {
        if (left() < 2 || !contains(syntax.complex, *at)) return false;
        return is_digit(at[1]) || syntax.is_minus(at[1]) || (left() >= 3 && syntax.is_point(at[1]) && is_digit(at[2]));
    }

    double part_as_float() { return text_to_float(text.view(), error); }
};

// Programs take one of these for the other: narrow and fixed blanks, and apostrophes.
std::u32string all_marks(const std::u32string& mark) {
    for (const std::u32string_view alike : {U"\u202F\u00A0\u2009", U"\u2019'"})
        if (!mark.empty() && contains(alike, mark[0])) return std::u32string(alike);
    return mark;
}

} // namespace

const num_syntax& num_syntax_of_user() {
    // Built once, on the first call, in the order in which they depend on each other. A later
    // change of the user's settings goes unnoticed.
    static const user_locale user = os_user_locale();
    static const std::u32string point = utf32_from_utf8(user.point), group = all_marks(utf32_from_utf8(user.thousands));
    static const num_syntax syntax{U"-", point, U"Ee", group, U"Jj", U"+", user.inner_group};
    return syntax;
}

template <class Char>
num_record io_scan_number(const num_syntax& syntax, const Char* chars, std::size_t count, num_mode mode) {
    const bool decimal = mode == num_mode::decimal;
    // Two records are kept so that a failure in the second part returns nothing of the first: none
    // has the error and a zero, out collects the values.
    num_record none, out;
    none.type = out.type = decimal ? element_type::decf_bid : element_type::float64;
    none.decimal = dec_zero;
    none.error = EINVAL;

    scanner<Char> scan(syntax, chars, count);
    if (!scan.read_part()) {
        none.consumed = scan.at - chars;
        return none;
    }
    if (decimal)
        out.decimal = text_to_decimal(scan.text.view(), scan.error);
    else
        out.re = scan.part_as_float();

    if (scan.imaginary_follows()) {
        ++scan.at;
        if (!scan.read_part()) {
            none.consumed = scan.at - chars;
            return none;
        }
        out.im = scan.part_as_float();
        // With an imaginary part of 0, as in 3J0, the number stays real, and a decimal keeps its
        // digits. Otherwise the decimal real part is turned into a double to go with the imaginary
        // one, which is a double in both modes.
        if (out.im != 0) {
            if (decimal) out.re = dec_to_double(out.decimal);
            out.type = element_type::cmpx;
        }
    }
    out.consumed = scan.at - chars;
    out.error = scan.error;
    return out;
}

// The template's body is in this file, so a further character type needs a line here to link.
template num_record io_scan_number(const num_syntax&, const std::uint8_t*, std::size_t, num_mode);
template num_record io_scan_number(const num_syntax&, const char16_t*, std::size_t, num_mode);
template num_record io_scan_number(const num_syntax&, const char32_t*, std::size_t, num_mode);

// Sets error only on overflow, so callers must clear it beforehand, and an overflow in the real
// part outlasts a good imaginary one.
double text_to_float(std::string_view text, int& error) {
    double value = 0;
    const auto [stop, status] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (status == std::errc{}) return value;
    // from_chars doesn't tell an overflow from an underflow.
    static const double_conversion::StringToDoubleConverter converter(0, 0.0, 0.0, nullptr, nullptr);
    int used = 0;
    value = converter.StringToDouble(text.data(), int(text.size()), &used);
    // Too small a number ends here as 0 or a tiny value, without an error. 1E400 becomes infinite
    // and goes on to be replaced by the largest double, -1E400 by its negative.
    if (!std::isinf(value)) return value;
    error = ERANGE;
    return std::copysign(std::numeric_limits<double>::max(), value);
}

decimal_value text_to_decimal(std::string_view text, int& error) {
    const decimal_value value = dec_from_text(text);
    // Only an infinity gets past this line, so what follows deals with overflow alone.
    if (dec_is_finite(value) || dec_is_nan(value)) return value;
    error = ERANGE;
    return dec_is_negative(value) ? -dec_largest : dec_largest;
}

} // namespace zalvor
