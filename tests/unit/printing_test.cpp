// How texts are laid out on paper.
#include "ide/printing/page_layout.h"
#include "ide/printing/wrapping.h"

#include <gtest/gtest.h>

namespace zalvor {
namespace {

TEST(printing, headings_are_filled_in) {
    const print_facts facts{.workspace = U"demo", .object = U"f", .page = 2, .pages = 7};
    const struct {
        std::u32string form;
        std::vector<heading_line> lines;
    } cases[] = {
        {U"{WSNAME}{RJ}page { CP } of {TP}", {{U"demo", U"page 2 of 7"}}},
        {U"{OBJNAME}{CR}{HL}\nlast", {{U"f", U""}, {U"", U"", true}, {U"last", U""}}},
        {U"{{WS} {unknown}{", {{U"{WS} {", U""}}},
    };
    for (const auto& [form, lines] : cases) EXPECT_EQ(sprn_expand_text(form, facts), lines);
}

TEST(printing, long_lines_break_where_they_read_best) {
    const struct {
        std::u32string line;
        wrap_rules rules;
        std::vector<int> starts;
    } cases[] = {
        {U"short", {.width = 10}, {0}},
        {U"one two three four", {.width = 10}, {0, 8}},          // after a blank in the right half
        {U"abcdefgh(ijk)lmn", {.width = 10, .lead = 2}, {0, 8}}, // before a bracket
        {U"r←f x;aa;bb;cc;dd", {.width = 10, .is_header = true}, {0, 9}},
        {U"abcdefghijklmnop", {.width = 6}, {0, 6, 12}},    // nowhere
        {U"abcdefghijklmnop", {.width = 6, .lead = 6}, {}}, // no room behind the lead
    };
    for (const auto& [line, rules, starts] : cases) EXPECT_EQ(sprn_pieces(line, nullptr, rules), starts) << line.size();

    std::vector<colour_code> codes(12, colour_code::name);
    codes[5] = colour_code::primitive;
    EXPECT_EQ(sprn_pieces(U"abcde+ghijkl", &codes, {.width = 8}), (std::vector<int>{0, 6})); // names stay whole
}

TEST(printing, an_object_that_fits_a_page_is_not_divided) {
    const auto text = [](int lines) {
        return printed_text{.kind = printed_kind::function, .lines = std::vector<printed_line>(std::size_t(lines))};
    };
    const printed_text first = text(3), second = text(3), third = text(7);
    const std::vector<printed_page> pages =
        sprn_layout({{{}, &first}, {{{U"separator"}}, &second}, {{}, &third}}, {.columns = 20, .rows = 5});
    std::vector<std::size_t> rows;
    for (const printed_page& page : pages) rows.push_back(page.size());
    EXPECT_EQ(rows, (std::vector<std::size_t>{3, 5, 5, 1})); // the third is longer than a page and follows at once
}

} // namespace
} // namespace zalvor
