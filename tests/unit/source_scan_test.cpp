// Lines of source as colours, completion and the editor see them.
#include "syntax/source/source_header.h"
#include "syntax/source/source_scan.h"

#include <gtest/gtest.h>
#include <string>
#include <vector>

using namespace zalvor;

namespace {

using enum scan_token_kind;

// Holds the text in place of start and length, so that a row can be read and a wrong extent still
// shows up as another text.
struct seen_token {
    scan_token_kind kind;
    std::u32string text;
    // Rows that give no value therefore expect 0, not just any value.
    unsigned value = 0;
    bool operator==(const seen_token&) const = default;
};

// GoogleTest finds this by the type's namespace, so it has to stay in the same one as seen_token.
void PrintTo(const seen_token& token, std::ostream* out) {
    *out << int(token.kind) << ':' << token.value << " '";
    // Characters beyond ASCII come out as '?', so a failed "X←1" shows its arrow as '?'; kind and
    // value still tell the tokens apart.
    for (const char32_t c : token.text) *out << (c < 128 ? char(c) : '?');
    *out << '\'';
}

// Idioms lie over the ordinary tokens of the same characters, so a call gives either the idioms or
// all the others. Blanks are left out of both.
std::vector<seen_token> tokens_of(std::u32string_view line, bool idioms, std::uint16_t braces = 0) {
    std::vector<seen_token> tokens;
    scan_state state(line);
    // Must be set before the scan: it says how many braces are open where the line begins.
    state.braces = braces;
    scan_line(state, [&](const scan_token& token, scan_state&) {
        if (token.kind == blanks || (token.kind == idiom) != idioms) return;
        tokens.push_back({token.kind, std::u32string(line.substr(token.start, token.length)), token.value});
    });
    return tokens;
}

} // namespace

// Many rows come in pairs that differ in their surroundings: ":If" is a keyword at the start but a
// bad one after "a b", and "⋄" is a separator between statements but an error within parentheses.
TEST(source_scan, tells_what_each_token_is) {
    const struct {
        std::u32string_view line;
        std::vector<seen_token> tokens;
        // With 1 the line lies inside a function in braces: there "::" is one keyword, and without
        // it two bad ones.
        std::uint16_t braces = 0;
    } cases[] = {
        {U"L1: X←1", {{label, U"L1"}, {label_colon, U":"}, {name, U"X"}, {symbol, U"←"}, {number, U"1", 4}}},
        {U":If a ⋄ :else", {{keyword, U":If", 0}, {name, U"a"}, {separator, U"⋄"}, {keyword, U":else", 4}}},
        {U"a b :If", {{name, U"a"}, {name, U"b"}, {bad_keyword, U":If"}}},
        {U":Else b", {{bad_keyword, U":Else"}, {name, U"b"}}},
        {U"::", {{bad_keyword, U":"}, {bad_keyword, U":"}}},
        {U"::1:If", {{keyword, U"::", 34}, {number, U"1", 4}, {keyword, U":", 28}, {name, U"If"}}, 1},
        {U"1 2 ¯3.5E2 0 .5 ¯1", {{number, U"1 2 ¯3.5E2 0 .5 ¯1"}}},
        {U"0 1e999x", {{number, U"0 1e999"}, {name, U"x"}}},
        {U"+.×.", {{symbol, U"+"}, {symbol, U"."}, {symbol, U"×"}, {error, U"."}}},
        {U"'it''s' 'open ⍝", {{text, U"'it''s'"}, {unclosed_text, U"'open ⍝"}}},
        {U"⎕io ⎕XYZ ⎕ ⎕FIX ⎕QUAD ⍞",
         {{system_variable, U"⎕io", 2},
          {bad_system_name, U"⎕XYZ"},
          {system_variable, U"⎕", 11},
          {system_function, U"⎕FIX", 0x23},
          {bad_system_name, U"⎕QUAD"},
          {system_variable, U"⍞", 12}}},
        {U"⍺⍺⍵⍵⍵∇", {{special_name, U"⍺⍺"}, {bad_special_name, U"⍵⍵⍵"}, {special_name, U"∇"}}, 1},
        {U"∇⍵", {{keyword, U"∇", 61}, {bad_special_name, U"⍵"}}},
        {U"(1⋄2)", {{symbol, U"("}, {number, U"1", 4}, {error, U"⋄"}, {number, U"2"}, {symbol, U")"}}},
        {U"##.#.###", {{space, U"##"}, {symbol, U"."}, {space, U"#"}, {symbol, U"."}, {bad_space, U"###"}}},
    };
    for (const auto& c : cases) EXPECT_EQ(tokens_of(c.line, false, c.braces), c.tokens);
}

// A longer idiom is told in addition to the shorter one that it begins with: "⊃⌽,V" gives "⊃⌽" and
// then "⊃⌽,". The quoted blank in "+/^\\' '=" belongs to the idiom, and a name in between, as in
// "⊃ a⌽", prevents one.
TEST(source_scan, finds_idioms_and_their_longer_forms) {
    const struct {
        std::u32string_view line;
        std::vector<std::u32string> idioms;
    } cases[] = {
        {U"⊃⌽,V", {U"⊃⌽", U"⊃⌽,"}},  {U"0=⍴X", {U"0=⍴"}},
        {U"⌊0.5+x", {U"⌊0.5+"}},     {U"+/^\\' '=x", {U"+/^\\", U"+/^\\' '="}},
        {U"{⍵[⍋⍵]}x", {U"{⍵[⍋⍵]}"}}, {U"⊃ a⌽", {}},
    };
    for (const auto& c : cases) {
        std::vector<std::u32string> found;
        for (const seen_token& token : tokens_of(c.line, true)) found.push_back(token.text);
        EXPECT_EQ(found, c.idioms);
    }
}

// A line that is no header gives flags 0 and an empty name, as "R←A+B" and the unclosed "(A F" do.
// "F←{" has the same flags as "F←{⍵+1}", so a function whose body goes on below is known by its
// first line.
TEST(source_scan, reads_headers) {
    const struct {
        std::u32string_view line;
        std::uint32_t flags;
        std::u32string_view name;
    } cases[] = {
        {U"F", 0x0401, U"F"},
        {U"R←A F B", 0x042D, U"F"},
        {U" ∇ {R}←{A}F B;L1;", 0x047D, U"F"},
        {U"R←{A}F B ⍝ of A", 0x043D, U"F"},
        {U"(R1 R2)←F B", 0x1425, U"F"},
        {U"R←A (LO OP RO) B", 0x05AD, U"OP"},
        {U"F←{⍵+1}", 0x063D, U"F"},
        {U"F←{X+⍵}", 0x063D, U"F"},
        {U"F←{", 0x063D, U"F"},
        {U"R←A+B", 0, U""},
        {U"((A)) F", 0, U""},
        {U"(A F", 0, U""},
        {U"", 0, U""},
    };
    for (const auto& c : cases) {
        const scanned_header found = scan_header(c.line);
        EXPECT_EQ(found.flags, c.flags);
        EXPECT_TRUE(found.name(c.line) == c.name);
    }
}
