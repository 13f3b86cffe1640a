/*
 * Runs ⎕FMT and dyadic format on typed numbers and compares the text of their answers. The helpers
 * put the arguments into the left and right registers, call the function and read the result
 * register, so a test needs a workspace. Rows come back ended by a bar, which shows trailing
 * blanks, and an APL error comes back as its number, so good and wrong arguments are tested alike.
 */
#include "session/fmt.h"

#include "core/err.h"
#include "memory/pockutil.h"
#include "memory/wsinit.h"
#include "runtime/utf.h"
#include "session/numeric.h"

#include <gtest/gtest.h>

using namespace zalvor;

namespace {

class fmt : public testing::Test {
  protected:
    static void SetUpTestSuite() { ws_init_workspace(); }
    // The workspace serves the whole suite, so the registers are emptied after each test.
    void TearDown() override { ws_clear_registers(); }
};

// Numbers as they would be typed; the shape is a vector's unless rows are given.
held numbers(std::u32string_view text, word rows = 0) {
    // Each scan takes one number and then the blank after it; min covers the last number, which
    // has none. With rows given, the count of items must be a multiple of it: 1 2 3 4 with 2 rows
    // makes a 2 by 2 matrix.
    std::vector<double> items;
    while (!text.empty()) {
        const num_record n = io_scan_number(num_syntax_apl, text, num_mode::float64);
        items.push_back(n.re);
        text.remove_prefix(std::min(n.consumed + 1, text.size()));
    }
    pocket* p = rows == 0 ? pock_new(element_type::float64, 1, items.size())
                          : pock_new_matrix(element_type::float64, rows, items.size() / rows);
    std::copy(items.begin(), items.end(), p->data<double>());
    return p;
}

std::string answer_of(action (*function)()) {
    try {
        EXPECT_EQ(function(), action::act_none);
    } catch (const apl_error& e) {
        return "error " + std::to_string(e.number);
    }
    const pocket* p = reg.result.get();
    const std::u32string text = pock_to_u32(p);
    // The last axis is the width of a row, so a vector is one row and a matrix is cut into its
    // rows.
    const word width = p->shape()[p->rank() - 1];
    std::string out;
    for (word at = 0; at < text.size(); at += width) out += utf8_from_utf32(text.substr(at, width)) + "|";
    return out;
}

std::string formatted(std::u32string_view specification, held data) {
    reg.right.set(data);
    reg.left.set(pock_from_u32str(specification));
    return answer_of(fmt_quad_fmt);
}

} // namespace

TEST_F(fmt, fields) {
    // A number that does not fit fills its field with stars: 12,345,678 needs 10 places and has 9.
    // Digits past the sixteenth are shown as underscores. Rounding can lengthen the exponent, as
    // when 9.996E99 becomes 1.0E100. K2 multiplies by 100, so 0.25 gives 25%.
    const struct {
        const char32_t *specification, *data;
        const char* expected;
    } cases[] = {
        {U"F8.2", U"3.14159 ¯3.14159 0 0.005 0.5", "    3.14|   ¯3.14|    0.00|    0.01|    0.50|"},
        {U"CF12.2", U"1234567.891", "1,234,567.89|"},
        {U"ZI5", U"42", "00042|"},
        {U"LI5", U"42", "42   |"},
        {U"BI3", U"0 1", "   |  1|"},
        {U"M<(>N<)>F8.2", U"¯1.5 1.5", "  (1.50)|    1.50|"},
        {U"I3", U"1234 ¯12 ¯123", "***|¯12|***|"},
        {U"F25.2", U"1E20", " 1000000000000000_____.__|"},
        {U"E10.3", U"12345 ¯0.00012 0", "  1.23E4  | ¯1.20E¯4 |  0.00E0  |"},
        {U"E11.5", U"9.99996E99", " 1.0000E100|"},
        {U"E7.5", U"9.996E99", "1.0E100|"},
        {U"G<99/99/99>", U"10522", "01/05/22|"},
        {U"G<ZZ9.99>", U"5 12345 123456", "  0.05|123.45|******|"},
        {U"O<none>I6", U"0 5", "  none|     5|"},
        {U"R<.>I5", U"42", "...42|"},
        {U"K2I5,<%>", U"0.25", "   25%|"},
        {U"S<*#>I2", U"100", "##|"},
        {U"CLI9,<|>", U"1234 12345678", "1,234    ||*********||"},
    };
    for (const auto& t : cases)
        EXPECT_EQ(formatted(t.specification, numbers(t.data)), t.expected) << utf8_from_utf32(t.specification);
}

TEST_F(fmt, phrases_meet_columns) {
    EXPECT_EQ(formatted(U"I3,⊂ + ⊃,I2", numbers(U"1 2 3 4", 2)), "  1 +  2|  3 +  4|");
    EXPECT_EQ(formatted(U"I3", numbers(U"1 2 3 4 5 6", 2)), "  1  2  3|  4  5  6|");
    // The group serves two columns and I4 the third; the fourth starts the specification again
    // with I2.
    EXPECT_EQ(formatted(U"2(I2,<;>),I4", numbers(U"1 2 3 4", 1)), " 1; 2;   3 4;|");
    EXPECT_EQ(formatted(U"T10,I3", numbers(U"5")), "           5|");
    // T0 goes to the end of what is written, so the x follows the 5. X¯2 in the next case goes
    // back two places and the x replaces a blank.
    EXPECT_EQ(formatted(U"I3,T0,<x>", numbers(U"5")), "  5x|");
    EXPECT_EQ(formatted(U"I3,X¯2,<x>", numbers(U"5")), " x5|");
    // Among these are clashing qualifiers, missing widths, open brackets and texts, lower case and
    // an empty specification.
    for (const char32_t* wrong :
         {U"X¯2,I3", U"LZI5", U"BAI5", U"<abc>", U"E8.0", U"E8.7", U"I", U"0I3", U"(I3", U"I3)", U"I3 I4", U"BBI3",
          U"K I3", U"<abcI3", U"i3", U"S<.,>I3", U"S<9>G<99>", U"I99999", U""})
        EXPECT_EQ(formatted(wrong, numbers(U"1 2")), "error 7") << utf8_from_utf32(wrong);
}

TEST_F(fmt, width_and_precision) {
    const auto format = [](std::u32string_view left, held right) {
        reg.right.set(right);
        reg.left.set(numbers(left));
        return answer_of(fmt_dyadic_format);
    };
    // One number is the precision, with the width found from the data; two are width and
    // precision. Width 0 also lets the data decide, and a negative precision asks for exponent
    // form: ¯3 gives three digits, 1.23E3.
    EXPECT_EQ(format(U"2", numbers(U"1.234 ¯5")), " 1.23 ¯5.00|");
    EXPECT_EQ(format(U"6 2", numbers(U"1.234")), "  1.23|");
    EXPECT_EQ(format(U"0 ¯3", numbers(U"1234")), " 1.23E3|");
    EXPECT_EQ(format(U"5 0", numbers(U"12345678 ¯12")), "*****  ¯12|");
    // Two pairs serve four columns by starting again at the third.
    EXPECT_EQ(format(U"4 0 6 1", numbers(U"1 2 3 4 5 6 7 8", 2)), "   1   2.0   3   4.0|   5   6.0   7   8.0|");
    EXPECT_EQ(format(U"0", numbers(U"0 10 ¯100")), " 0 10 ¯100|");
    // Three numbers make no whole pairs. A negative width and a width too small for the exponent
    // form give errors of their own.
    EXPECT_EQ(format(U"1 2 3", numbers(U"1 2 3")), "error 5");
    EXPECT_EQ(format(U"¯3 1", numbers(U"1")), "error 11");
    EXPECT_EQ(format(U"4 ¯3", numbers(U"1")), "error 7");
}
