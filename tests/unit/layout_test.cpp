/*
 * Builds small arrays by hand and compares their printed picture with an expected string. A value
 * made by one of the helpers goes to shown, which has disp_layout build it and then fetches the
 * picture row by row from the top. Each row is closed with a bar, so that blanks at its end, empty
 * rows and a picture without rows can be told apart in the expected text.
 */
#include "session/display/layout.h"

#include "memory/constants.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"

#include <gtest/gtest.h>

using namespace zalvor;

namespace {

class layout : public testing::Test {
  protected:
    // Runs before each test body, so the constants stand before a value is made there.
    void SetUp() override { ws_init_heap_constants(); }
};

using shape = std::vector<word>;

// Without a shape the result is a vector as long as the items. With one, the number of items must
// be the product of its extents, as six for {2, 3} or none for {3, 0}; this is not checked. T has
// to be the type in which the elements of that element type are stored.
template <class T> held numbers(element_type type, std::initializer_list<T> items, shape s = {}) {
    pocket* p = pock_new(type, s.empty() ? 1 : unsigned(s.size()), items.size());
    std::copy(s.begin(), s.end(), p->shape());
    std::copy(items.begin(), items.end(), p->data<T>());
    return p;
}
held ints(std::initializer_list<std::int32_t> items, shape s = {}) { return numbers(element_type::int32, items, s); }
held floats(std::initializer_list<double> items, shape s = {}) { return numbers(element_type::float64, items, s); }
held complexes(std::initializer_list<complex_value> items, shape s = {}) {
    return numbers(element_type::cmpx, items, s);
}
template <class T> held scalar(element_type type, T x) {
    pocket* p = pock_new(type, 0, 1);
    *p->data<T>() = x;
    return p;
}
held operator""_n(unsigned long long x) { return scalar(element_type::int32, std::int32_t(x)); }
held operator""_c(char x) { return scalar(element_type::wchar8, x); }
held operator""_t(const char* s, std::size_t n) { return pock_from_bytes({s, n}); }
held nest(std::initializer_list<held> items, shape s = {}) { return numbers(element_type::nested, items, s); }

// Gives "?" if the layout cannot be built. The value is held until the last row has been drawn.
std::string shown(held value, int precision = 10) {
    disp_layout l(precision);
    if (!l.build(value.get())) return "?";
    std::string out;
    std::u32string row;
    for (auto rows = l.rows(); rows > 0; --rows) {
        // Made blank again for each row, so nothing of the row above remains where next_row writes
        // nothing.
        row.assign(l.width(), U' ');
        l.next_row(row.data());
        out += utf8_from_utf32(row) + "|";
    }
    return out;
}

} // namespace

TEST_F(layout, simple_arrays) {
    EXPECT_EQ(shown(ints({1, 2, 3, 4, 5, 6}, {2, 3})), "1 2 3|4 5 6|");
    EXPECT_EQ(shown(ints({1, -20, 300, 4}, {2, 2})), "  1 ¯20|300   4|");
    EXPECT_EQ(shown(ints({0, 1, 2, 3, 4, 5, 6, 7}, {2, 2, 2})), "0 1|2 3|   |4 5|6 7|");
    // One blank row parts the matrices, and two stand where the first axis moves on.
    EXPECT_EQ(shown(ints({0, 1, 2, 3, 4, 5, 6, 7}, {2, 2, 2, 1})), "0|1| |2|3| | |4|5| |6|7|");
    EXPECT_EQ(shown("ab"_t), "ab|");
    EXPECT_EQ(shown(""_t), "|");
    EXPECT_EQ(shown(ints({}, {3, 0})), "|||");
    EXPECT_EQ(shown(ints({}, {0, 3})), "");
}

TEST_F(layout, numbers_line_up_in_their_column) {
    EXPECT_EQ(shown(floats({1, 2.5, 10}, {3, 1})), " 1  | 2.5|10  |");
    // The first number has twelve digits before its point and the precision is ten, so the whole
    // column takes the exponent form, with 1 filled up to eight decimals.
    EXPECT_EQ(shown(floats({123456789012, 1}, {2, 1})), "1.23456789E11|1.00000000E0 |");
    EXPECT_EQ(shown(floats({1e-6, 1e-7, -0.5, 5e-324, 0.1 + 0.2, 1e9, 1e10})),
              "0.000001 1E¯7 ¯0.5 5E¯324 0.3 1000000000 1E10|");
    // With one digit, 0.15 goes down because the stored double lies just below it, while the exact
    // halves 0.25 and 2.5 go up. 99.5 becomes 100, which has more digits than allowed and so turns
    // to 1E2.
    EXPECT_EQ(shown(floats({0.15, 0.25, 2.5, 99.5}), 1), "0.1 0.3 3 1E2|");
    EXPECT_EQ(shown(complexes({{1.5, 1}, {2.25, 10}, {3, 0}}, {3, 1})), "1.50J01|2.25J10|3      |");
    EXPECT_EQ(shown(complexes({{0, -1}, {3, 0}, {1e20, 0.5}})), "0J¯1 3 1E20J0.5|");
    // Seventeen digits would turn 0.1 into 0.10000000000000001; expected is the shorter text that
    // still reads back as the same double.
    EXPECT_EQ(shown(floats({0.1, 1.0 / 3}), 17), "0.1 0.3333333333333333|");
}

TEST_F(layout, nested_arrays) {
    EXPECT_EQ(shown(nest({"ab"_t, "cd"_t})), " ab  cd |");
    EXPECT_EQ(shown(nest({1_n, ints({2, 3})})), "1  2 3 |");
    EXPECT_EQ(shown(nest({ints({1, 2}), 3_n})), " 1 2  3|");
    EXPECT_EQ(shown(nest({ints({1, 2}), ints({3, 4, 5})})), " 1 2  3 4 5 |");
    EXPECT_EQ(shown(nest({1_n, 'a'_c, 'b'_c, 2_n})), "1 ab 2|");
    EXPECT_EQ(shown(nest({ints({1, 2, 3, 4}, {2, 2}), 5_n})), " 1 2  5| 3 4   |");
    EXPECT_EQ(shown(nest({1_n, ints({2, 3}), 10_n, 4_n}, {2, 2})), " 1  2 3 |10    4 |");
    EXPECT_EQ(shown(nest({nest({"a"_t, "bc"_t})})), "  a  bc  |");
    // The 5 stands above the 2 of 2.25, so a single number lines up by its decimal point with the
    // last number of a vector below it.
    EXPECT_EQ(shown(nest({5_n, floats({1, 2.25})}, {2, 1})), "   5    | 1 2.25 |");
    EXPECT_EQ(shown(nest({'x'_c, 12_n}, {2, 1})), " x|12|");
    EXPECT_EQ(shown(nest({""_t}, {0})), "");
    EXPECT_EQ(shown(nest({"a"_t, "b"_t, "c"_t, "d"_t}, {2, 2, 1})), " a | b |   | c | d |");
    EXPECT_EQ(shown(nest({1_n, "abc"_t, floats({2.5}), ints({3, 4})}, {2, 2})), " 1    abc | 2.5  3 4 |");
    // An array without rows still takes its width: three columns and two gaps make five, the
    // blanks at its sides seven, and one more parts it from the 7.
    EXPECT_EQ(shown(nest({ints({}, {0, 3}), 7_n})), "        7|");
}
