/*
 * Checks the reader of numbers by the record it returns: the element type, the value, how many
 * characters were consumed and an error code from errno.h. The same scanner is run with APL
 * syntax, with commas between groups of three digits, and in decimal mode, where digits and
 * exponents go beyond what a double can hold. A number may be followed by other text, so stopping
 * early is a normal result and not an error in itself.
 */
#include "syntax/numeric.h"

#include "numeric/decimal.h"

#include <cerrno>
#include <gtest/gtest.h>

using namespace zalvor;

TEST(numeric, reads_one_number_and_tells_where_it_stopped) {
    constexpr auto f = element_type::float64, c = element_type::cmpx;
    constexpr double largest = std::numeric_limits<double>::max();
    // An E or J with no number behind it is left unread, so 1E stops after 1 character, but 1E¯ is
    // an error after 3. The character that spoils a number is consumed with it: 1.2.3 stops after
    // 4. An imaginary part of 0 leaves a real number. Too large a value becomes the largest double
    // with ERANGE, too small a one plain 0 without an error.
    const struct {
        const char32_t* text;
        element_type type;
        double re, im;
        std::size_t consumed;
        int error;
    } cases[] = {
        {U"¯1.5E¯3J2", c, -0.0015, 2, 9, 0},
        {U"1E", f, 1, 0, 1, 0},
        {U"1Ex", f, 1, 0, 1, 0},
        {U"1E¯", f, 0, 0, 3, EINVAL},
        {U".5", f, 0.5, 0, 2, 0},
        {U"5.", f, 5, 0, 2, 0},
        {U".", f, 0, 0, 1, EINVAL},
        {U"1J0", f, 1, 0, 3, 0},
        {U"1.2.3", f, 0, 0, 4, EINVAL},
        {U"1¯2", f, 0, 0, 2, EINVAL},
        {U"1,234", f, 1, 0, 1, 0},
        {U"1E400", f, largest, 0, 5, ERANGE},
        {U"¯1E400", f, -largest, 0, 6, ERANGE},
        {U"1E¯400", f, 0, 0, 6, 0},
        {U"5E¯324", f, 5e-324, 0, 6, 0},
        {U"2J.5x", c, 2, 0.5, 4, 0},
        {U"2J.x", f, 2, 0, 1, 0},
        {U"3J1J2", c, 3, 1, 3, 0},
        {U"", f, 0, 0, 0, EINVAL},
        {U"x", f, 0, 0, 0, EINVAL},
        {U"1J2.3.4", f, 0, 0, 6, EINVAL},
    };
    for (const auto& t : cases) {
        const num_record r = io_scan_number(num_syntax_apl, t.text, num_mode::float64);
        const std::u32string_view text(t.text);
        // Only for the messages of failures; ¯ turns into a single byte here.
        const std::string shown(text.begin(), text.end());
        EXPECT_EQ(r.type, t.type) << shown;
        EXPECT_EQ(r.re, t.re) << shown;
        EXPECT_EQ(r.im, t.im) << shown;
        EXPECT_EQ(r.consumed, t.consumed) << shown;
        EXPECT_EQ(r.error, t.error) << shown;
    }
    // The first group has one to three digits and doesn't start with 0, the others have exactly
    // three, and no comma counts after the point. So 1,234,5678 ends after 1,234, which is 5
    // characters, and 1,234.5,678 after 7.
    for (const auto& [text, consumed] : {std::pair(U"-1,234,567.5", 12),
                                         {U"1,2", 1},
                                         {U"0,123", 1},
                                         {U"1234,567", 4},
                                         {U"1,234,5678", 5},
                                         {U",123", 0},
                                         {U"1,234.5,678", 7}})
        EXPECT_EQ(io_scan_number(num_syntax_delimited, text, num_mode::float64).consumed, std::size_t(consumed));
}

TEST(numeric, reads_decimals_exactly) {
    // An exclamation mark behind the digits shows that the record had an error.
    const auto read = [](std::u32string_view text) {
        const num_record r = io_scan_number(num_syntax_apl, text, num_mode::decimal);
        return dec_to_text(r.decimal) + (r.error != 0 ? "!" : "");
    };
    EXPECT_EQ(read(U"1E400"), "1E+400");
    EXPECT_EQ(read(U"0.1"), "1E-1");
    EXPECT_EQ(read(U"¯1E99999999999"), "-9999999999999999999999999999999999E+6111!");
    EXPECT_EQ(read(U"1E¯99999999999"), "0E-6176");
    // 34 digits are kept, and the other 300 - 34 = 266 go into the exponent.
    EXPECT_EQ(read(std::u32string(300, U'1')), "1111111111111111111111111111111111E+266");
    // A number with an imaginary part becomes complex even where decimals are asked for.
    EXPECT_EQ(io_scan_number(num_syntax_apl, U"1J2", num_mode::decimal).type, element_type::cmpx);
}
