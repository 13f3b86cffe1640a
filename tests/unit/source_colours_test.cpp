// Colours of whole sources, and how they follow changes.
#include "session/colouring/source_colours.h"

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
        for (int step = 0; step < 2000; ++step) {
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
