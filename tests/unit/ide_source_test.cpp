// What the editor knows of a source beside its colours: blocks, links, and the colours of JSON and XML.
#include "ide/help/help_topics.h"
#include "ide/source/markup.h"
#include "ide/source/outline_queries.h"
#include "ide/source/script_format.h"
#include "ide/source/text_links.h"
#include "spaces/wsinit.h"
#include "syntax/keywords.h"

#include <gtest/gtest.h>

using namespace zalvor;

namespace {

text_lines lines_of(std::u32string_view text) {
    text_lines lines;
    lines.replace({0, 0, lines_from_text(text)});
    return lines;
}

// The codes of markup as the letters that they are numbered by.
std::string letters(const markup_codes& codes) {
    // A slash ends each line, so the codes of two lines of one character look like H/K/.
    std::string text;
    for (const auto& line : codes) {
        for (const colour_code code : line) text += char(code);
        text += '/';
    }
    return text;
}

TEST(help, the_word_at_the_cursor_is_whole) {
    // A column just behind a word still finds it: in r←⎕NGET'a' column 7 is the quote. Behind the
    // first digit of ⍳25 the function before the number is found, and further in the sign for
    // negative numbers. In a message the part before the colon counts even with the cursor after
    // it, and between two blanks there is no word.
    const struct {
        std::u32string line;
        std::size_t column;
        std::u32string word;
    } cases[] = {
        {U"r←⎕NC'x'", 3, U"⎕NC"},
        {U"r←⎕NC'x'", 2, U"⎕NC"},
        {U":If total", 0, U":If"},
        {U":If total", 5, U"total"},
        {U")SAVE", 5, U")SAVE"},
        {U"{⍺⍺ ⍵}", 2, U"⍺⍺"},
        {U"{⍺⍺ ⍵}", 1, U"⍺⍺"},
        {U"⌽x", 0, U"⌽"},
        {U"a∘.×b", 3, U"×"},
        {U"{x:y}", 3, U"y"},
        {U"p(1200⌶)d", 2, U"1200⌶"},
        {U"p(1200⌶)d", 6, U"1200⌶"},
        {U"f⍵:⎕", 4, U"⎕"},
        {U"DOMAIN ERROR: Divide by zero", 8, U"DOMAIN ERROR"},
        {U"DOMAIN ERROR: Divide by zero", 16, U"DOMAIN ERROR"},
        {U"⍎SYNTAX ERROR", 13, U"SYNTAX ERROR"},
        {U"Not saved, this ws is CLEAR WS", 20, U"Not saved"},
        {U"r←⎕NGET'a'", 7, U"⎕NGET"},
        {U"r←total⍴5", 7, U"⍴"},
        {U"⍳25", 1, U"⍳"},
        {U"⍳25", 2, U"¯"},
        {U"{0::1}", 3, U"::"},
        {U"a  b", 2, U""},
        {U"", 0, U""},
    };
    for (const auto& [line, column, word] : cases) EXPECT_EQ(win_help_word(line, column), word) << column;
}

} // namespace

// One script with every kind of block the tests ask about. The numbers at its right are line
// numbers from 0, and the tests name blocks by them, so a line put in or taken out shifts what
// they expect.
class outline : public testing::Test {
  protected:
    text_lines lines = lines_of(U":Namespace n\n"        // 0
                                U" :Class Outer\n"       // 1
                                U"  :Field Public f←1\n" // 2
                                U"  ∇ make x;a\n"        // 3
                                U"  ;b\n"                // 4
                                U"   :Access Public\n"   // 5
                                U"   :Implements Constructor\n"
                                U"   :Select x\n" // 7
                                U"   :Case 1\n"
                                U"   :Else\n" // 9
                                U"   :EndSelect\n"
                                U"  ∇\n"                    // 11
                                U"  :Class Inner\n"         // 12
                                U"   ∇ fn\n"                // 13
                                U"   ∇\n"                   // 14
                                U"  :EndClass\n"            // 15
                                U"  :Property Simple p,q\n" // 16
                                U"   ∇ r←get\n"             // 17
                                U"   ∇\n"                   // 18
                                U"  :EndProperty\n"         // 19
                                U" :EndClass\n"             // 20
                                U" ⍝ one\n"                 // 21
                                U"\n"
                                U" ⍝ two\n" // 23
                                U" dfn←{\n" // 24
                                U"   ⍵}\n"
                                U":EndNamespace"); // 26
    // Declared after lines and before blocks, since members are initialised in the order of their
    // declaration and each of these is made from those before it.
    source_colours colours{lines, source_kind::name_space};
    source_outline blocks = oo_outline_after_colouring(colours, lines);

    // The line must be one where a block begins, because the result of the search is dereferenced
    // as it is.
    const outline_block& at(int line) {
        return *std::ranges::find_if(blocks, [=](const outline_block& b) { return b.first_line() == line; });
    }
};

TEST_F(outline, has_a_block_for_all_that_opens_and_closes) {
    // Two comments with an empty line between them make one block, 21 to 23, without a name. A
    // field is a block of a single line, and a property that declares p,q goes by its first name.
    const struct {
        int first, last;
        std::u32string_view name;
    } expected[] = {{0, 26, U"n"},      {1, 20, U"Outer"}, {2, 2, U"f"},     {3, 11, U"make"}, {7, 10, U""},
                    {12, 15, U"Inner"}, {16, 19, U"p"},    {17, 18, U"get"}, {21, 23, U""},    {24, 25, U"dfn"}};
    for (const auto& e : expected) {
        EXPECT_EQ(at(e.first).last_line(), e.last);
        EXPECT_TRUE(at(e.first).name == e.name) << e.first;
    }
    // The parts are :Case and :Else; the opening :Select is not counted as one.
    EXPECT_EQ(at(7).parts.size(), 2u);
    EXPECT_TRUE(at(3).member & outline_flag::constructor);
    // Asks for all the bits of the accessor mask, where a test for non-zero would be content with
    // one.
    EXPECT_EQ(at(17).member & outline_flag::accessor, std::uint32_t(outline_flag::accessor));
    EXPECT_TRUE(at(21).is_region);
    // Going over the same colours a second time must not add blocks to those found before.
    EXPECT_TRUE(oo_outline_after_colouring(colours, lines).size() == blocks.size());
}

TEST_F(outline, answers_what_lies_around_a_line) {
    EXPECT_EQ(oo_outline_closer_at(blocks, {10, 5}), &at(7));
    EXPECT_EQ(oo_outline_closer_at(blocks, {10, 13}), nullptr);
    EXPECT_EQ(oo_outline_segment_at(blocks, {9, 4}).block, &at(7));
    EXPECT_EQ(oo_outline_keyword_at(blocks, {1, 1}), &at(1));
    EXPECT_EQ(oo_outline_innermost(blocks, 13, class_like_block), &at(12));
    EXPECT_EQ(oo_outline_first_member_line(blocks, 5, control::definition, class_like_block), 3);
    EXPECT_EQ(oo_outline_find_path(blocks, lines.count(), U"n.Outer.Inner.fn").block->first_line(), 13);
    // A path has to name every level: fn belongs to Inner, not directly to Outer, and a path that
    // leads nowhere gives a null block.
    EXPECT_EQ(oo_outline_find_path(blocks, lines.count(), U"n.Outer.fn").block, nullptr);
}

TEST(text_links, end_where_the_text_around_them_goes_on) {
    // Closing brackets belong to a link only if they were opened in it, so c_(d) keeps its own and
    // drops the outer one with the comma. A scheme directly behind a letter, as in xhttp, starts
    // no link, and a blank ends one even between quotes.
    const struct {
        std::u32string_view line;
        std::size_t column;
        std::u32string_view link;
    } cases[] = {
        {U"see (http://a.b/c_(d)), or", 6, U"http://a.b/c_(d)"},
        {U"xhttp://a www.b.c", 3, U""},
        {U"xhttp://a www.b.c", 12, U"www.b.c"},
        {U"a mailto:x@y.z 'file:///tmp/a b'", 20, U"file:///tmp/a"},
        {U"a mailto:x@y.z", 1, U""},
    };
    for (const auto& c : cases) {
        const text_link link = ed_link_at(c.line, c.column);
        EXPECT_TRUE(c.line.substr(link.start, link.length) == c.link) << c.column;
    }
}

TEST(markup, colours_json_and_what_is_wrong_in_it) {
    // K marks what is wrong. A list that is not closed turns wrong as a whole, except for its
    // blanks, and so does a second value after the first. Single quotes, names without quotes and
    // a comma before the closing bracket are accepted. A key and its colon share the code E.
    const struct {
        std::u32string_view text;
        std::string letters;
    } cases[] = {
        {U"{\"a\": 1}", "DEEEELHD/"}, {U"[1, 2", "KKKLK/"}, {U"[true,\nnull,'x', -1.5e3]", "DGGGGD/JJJJDFFFDLHHHHHHD/"},
        {U"[{a:1},]", "DDEEHDDD/"},   {U"1\n2", "H/K/"},    {U"[\"open]", "KKKKKKK/"},
    };
    for (const auto& c : cases) EXPECT_EQ(letters(json_colour_markup(lines_of(c.text))), c.letters);
}

TEST(markup, colours_xml) {
    // The comment stays open over the line end, and the tag inside it gets the comment's code M
    // like the rest.
    EXPECT_EQ(letters(json_xml_colour_markup(lines_of(U"<a href=\"x\">t</a>\n<!-- <b>\n -->"))),
              "NORNNNNNPPPNTNNON/MMMMMMMM/MMMM/");
}

TEST(markup, indents_json_and_changes_nothing_else) {
    const std::vector<std::u32string> typed = {U"{\"a\": [", U"1.0,  \"}]\",", U"      {}", U"], \"b\": {", U"}}",
                                               U"  "};
    // Four blanks for each bracket still open, after those that begin the line have closed theirs:
    // the second line has two open, so 8, and the fourth closes one first, so 4. Brackets inside
    // the string do not count, 1.0 and the inner blanks stay, and a line of blanks becomes empty.
    const std::vector<std::u32string> wanted = {
        U"{\"a\": [", U"        1.0,  \"}]\",", U"        {}", U"    ], \"b\": {", U"}}", U""};
    EXPECT_EQ(json_indented(typed), wanted);
}

TEST(script_format, indents_definitions_and_lists_functions) {
    ws_init_workspace();
    const std::vector<std::u32string> typed = {
        U":class A",    U":field public x←1", U":class B", U"      ∇  r←f  x", U":if x", U"r ← x+ 1", U":endif",
        U"∇",           U":endclass",         U"⍝ stays",  U"g←{⍵+1}",         U"h←{",   U"a←⍵  +1",  U"}",
        U"  :endclass", U":Access public",    U"∇ never",
    };
    // Statements in functions lose needless blanks, and their keywords get capitals, so :endif
    // turns into :EndIf, while :endclass outside a function stays as typed. The comment keeps its
    // column. The last two lines show that a keyword outside the class and a function without an
    // end are left alone.
    const std::vector<std::u32string> wanted = {
        U":class A",         U"    :field public x←1",
        U"    :class B",     U"        ∇ r←f x",
        U"          :If x",  U"              r←x+1",
        U"          :EndIf", U"        ∇",
        U"    :endclass",    U"⍝ stays",
        U"    g←{⍵+1}",      U"     h←{",
        U"          a←⍵+1",  U"      }",
        U":endclass",        U":Access public",
        U"∇ never",
    };
    EXPECT_EQ(oo_script_autoformat(typed), wanted);
}
