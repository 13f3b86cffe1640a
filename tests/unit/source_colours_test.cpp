// Colours of whole sources, and how they follow changes.
#include "session/colouring/source_queries.h"
#include "session/completion/value_tips.h"

#include <gtest/gtest.h>

#include <random>

using namespace zalvor;

namespace {

text_lines text_of(const std::vector<std::u32string>& lines) {
    text_lines text;
    line_change all;
    for (const auto& line : lines) all.lines.push_back(std::make_unique<text_line>(text_line{line}));
    text.replace(std::move(all));
    return text;
}

std::vector<std::vector<colour_code>> all_codes(source_colours& colours, int count) {
    colours.pair_keywords();
    std::vector<std::vector<colour_code>> codes;
    for (int line = 0; line < count; ++line) codes.push_back(colours.codes(line));
    return codes;
}

} // namespace

TEST(source_colours, follow_any_change_as_if_the_text_were_new) {
    const std::vector<std::u32string> pieces = {
        U":Namespace n", U":EndNamespace", U"∇ r←f x;a;⎕IO", U"∇",        U" a←x ⋄ r←b",     U" L: r←a+⎕io",
        U"g←{",          U"  a←({⍵",       U"  }⍣2)⍵ ⋄ a",   U"}",        U" :If x",         U" :EndIf",
        U" →L",          U" ;b",           U"⍝ a comment {", U"'text {'", U":Class c: base", U":EndClass",
        U"r←h a",
    };
    std::mt19937 random(7);
    const auto below = [&random](std::size_t limit) { return int(random() % limit); };
    for (const source_kind kind : {source_kind::name_space, source_kind::function}) {
        text_lines text = text_of({U""});
        source_colours colours(text, kind);
        for (int step = 0; step < 600; ++step) {
            line_change change{below(text.count()), 0};
            change.count = below(std::min(text.count() - change.first, 2) + 1);
            const int added = std::max(below(4), change.count == text.count() ? 1 : 0);
            for (int i = 0; i < added; ++i)
                change.lines.push_back(std::make_unique<text_line>(text_line{pieces[below(pieces.size())]}));
            const line_range was{change.first, change.count};
            text.replace(std::move(change));
            colours.lines_changed(was, added);
            if (below(3) != 0) { // some changes come together, some are seen in part
                colours.codes(below(text.count()));
                continue;
            }
            std::vector<std::u32string> lines;
            for (int line = 0; line < text.count(); ++line) lines.push_back(text.text(line));
            text_lines anew = text_of(lines);
            source_colours fresh(anew, kind);
            ASSERT_EQ(all_codes(colours, text.count()), all_codes(fresh, text.count())) << step;
        }
    }
}

TEST(source_colours, lead_from_a_bracket_or_keyword_to_its_partners) {
    text_lines text =
        text_of({U"∇ f x", U":If x[1] ⋄ a(b)", U"g←{⍵", U"'{'}", U":ElseIf 0", U":Else", U":EndIf", U"∇"});
    source_colours colours(text, source_kind::name_space);
    const struct {
        text_place cursor;
        std::vector<matching_part> parts;
    } cases[] = {
        {{1, 2}, {{{1, 0}, 3}, {{4, 0}, 7}, {{5, 0}, 5}, {{6, 0}, 6}}},
        {{1, 15}, {{{1, 14}, 1}, {{1, 12}, 1}}},
        {{2, 2}, {{{2, 2}, 1}, {{3, 3}, 1}}},
        {{3, 1}, {}},
    };
    for (const auto& c : cases) EXPECT_EQ(sess_match_at_cursor(colours, text, c.cursor), c.parts) << c.cursor.line;
}

TEST(source_colours, find_the_name_that_is_pointed_at) {
    const std::u32string line = U"a←ns.sub.x+⎕IO,'b' ⍝ c";
    const auto name_at = [&](std::size_t column) {
        const auto span = sess_name_at(line, column);
        return span ? line.substr(span->start, span->end - span->start) : U"";
    };
    EXPECT_EQ(name_at(0), U"a");
    EXPECT_EQ(name_at(3), U"ns");
    EXPECT_EQ(name_at(6), U"ns.sub");
    EXPECT_EQ(name_at(9), U"ns.sub.x");
    for (const std::size_t column : {1, 4, 12, 16, 21, 99}) EXPECT_EQ(name_at(column), U"");

    const std::u32string million(1'000'000, U' '); // such a value isn't read at each key
    EXPECT_FALSE(sess_name_at(million + U"a", million.size()));
    for (std::size_t start = (1 << 16) - 4; start <= 1 << 16; ++start) // where reading ends it cuts no name
        EXPECT_EQ(sess_name_at(million.substr(0, start) + U"name" + million, start)->end, start + 4);
}
