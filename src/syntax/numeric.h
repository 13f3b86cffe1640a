// The one syntax of numbers: source lines, field validation, format specifications, command options and delimited
// text all read them here, each with its own characters for minus, point, exponent, digit groups and complex parts.
#pragma once

#include "codes/sysname.h"
#include "memory/values/acc.h"
#include "runtime/text/unicode.h"

#include <cstddef>
#include <string>
#include <string_view>

namespace zalvor {

struct num_syntax {
    std::u32string_view minus, point, exponent, group, complex;
    std::u32string_view exponent_plus = {};
    int inner_group = 3; // digits between two marks: in India two

    bool is_minus(char32_t c) const { return minus.find(c) != minus.npos; }
    bool is_point(char32_t c) const { return point.find(c) != point.npos; }
};
constexpr num_syntax num_syntax_apl = {U"¯", U".", U"Ee", U"", U"Jj"};
constexpr num_syntax num_syntax_real = {U"¯", U".", U"Ee", U"", U""};
constexpr num_syntax num_syntax_delimited = {U"-", U".", U"Ee", U",", U""};
const num_syntax& num_syntax_of_user(); // as the programs of his desktop write numbers

enum class num_mode { float64 = binary_floats, decimal = decimal_floats }; // the two values of ⎕FR

struct num_record {
    element_type type = element_type::float64; // float64, cmpx or decf_bid
    double re = 0, im = 0;
    decimal_value decimal{};
    std::size_t consumed = 0;
    int error = 0; // EINVAL: no number; ERANGE: cut to the largest finite one
};

// Reads one number from the start of the text. Marks between groups belong to it only where they part the digits in
// front of the point by threes, or as the syntax has it: 1,2 and 0.123 are no numbers for whoever writes 1,234 or
// 1.234. Char is std::uint8_t, char16_t or char32_t.
template <class Char>
num_record io_scan_number(const num_syntax& syntax, const Char* text, std::size_t count, num_mode mode);

inline num_record io_scan_number(const num_syntax& syntax, std::u32string_view text, num_mode mode) {
    return io_scan_number(syntax, text.data(), text.size(), mode);
}

// Text of the plain C form ("-1.5E-3"), already known to be a number. Overflow gives the largest finite value of
// its sign and ERANGE.
double text_to_float(std::string_view text, int& error);
decimal_value text_to_decimal(std::string_view text, int& error);

// What a number's text says, whatever its size: its digits, without the zeros at both ends.
std::string significant_digits(auto number) {
    std::string digits;
    for (const char32_t c : number)
        if (is_digit(c) && !(digits.empty() && c == U'0')) digits += char(c);
    return digits.erase(digits.find_last_not_of('0') + 1);
}

} // namespace zalvor
