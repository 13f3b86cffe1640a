// The names that completion and the editor find in a text which nobody has fixed yet.
#include "ide/source/own_names.h"
#include "runtime/text/utf.h"

#include <gtest/gtest.h>

using namespace zalvor;

// Holds one text and its colouring. The colouring refers to the lines, so they have to be declared
// before it.
class own_names : public testing::Test {
  protected:
    text_lines lines;
    source_colours code{lines, source_kind::name_space};

    // Replaces all lines of the same text, so a test can read one text after another.
    void read(std::u32string_view text, source_kind kind = source_kind::name_space) {
        lines.replace({0, lines.count(), lines_from_text(text)});
        code.set_kind(kind);
    }
    source_outline outline() { return oo_outline_after_colouring(code, lines); }

    static std::string joined(const std::vector<std::u32string>& names) {
        std::string all;
        for (const std::u32string& name : names) all += utf8_from_utf32(name) + ' ';
        return all;
    }
    static std::string joined(const std::vector<own_name>& members) {
        std::string all;
        for (const own_name& one : members) all += utf8_from_utf32(one.name) + std::to_string(one.line) + ' ';
        return all;
    }
};

// Local are the names in the header, also where it goes on in the next line, and labels, even
// below the line asked for. In braces it is what gets a plain assignment: x[1]←2, s.t←3 and n+←1
// make no new name, nor does anything in quotes or a comment. The half-typed su isn't one either.
TEST_F(own_names, are_local_to_the_function_around) {
    const struct {
        std::u32string_view text;
        int line;
        std::string_view names;
    } cases[] = {
        {U"r←left f right;a;⎕IO\n;b\nr←1\nagain:→again", 2, "a b left r right ⎕IO again "},
        {U"f←{\nn←≢⍵\n(a b)←⍵ ⋄ x[1]←2 ⋄ s.t←3 ⋄ n+←1\n'q←1' ⍝ p←2\nt", 4, "n a b "},
        {U"f←{sum←+/⍵ ⋄ su", 0, "sum "},
        {U"total←3", 0, ""},
    };
    for (const auto& [text, line, names] : cases) {
        read(text, source_kind::function);
        EXPECT_EQ(joined(src_local_names(code, lines, line)), names);
    }
}

TEST_F(own_names, are_members_of_the_definitions_around) {
    read(U":Namespace n\n"  // 0
         U"(pi e)←3 2\n"    // 1
         U"mean←+⌿÷≢\n"     // 2
         U":Class c\n"      // 3
         U":Field own←1\n"  // 4
         U"∇ r←get x;hid\n" // 5
         U"hid←pi\n∇\n"
         U":EndClass\n" // 8
         U":EndNamespace");
    const source_outline blocks = outline();
    // The innermost definition comes first, then the ones around it, and the outermost name last.
    // own is there twice, as a field and by its assignment; duplicates aren't removed. hid is
    // local to get and stays out.
    EXPECT_EQ(joined(src_names_around(code, blocks, lines, 6)), "own4 own4 get5 pi1 e1 mean2 c3 n0 ");
    EXPECT_EQ(joined(src_names_around(code, blocks, lines, 1)), "pi1 e1 mean2 c3 n0 ");
    // The first name is looked for from the innermost definition outwards, and ## goes one up.
    // Above n there is nothing, and get is a function, not a definition, so both give none.
    const struct {
        int line;
        std::u32string_view path;
        int first; // of the definition; -1: none
    } paths[] = {{1, U"c", 3}, {6, U"##", 0}, {6, U"##.c", 3}, {6, U"n.c", 3}, {6, U"##.##", -1}, {6, U"get", -1}};
    for (const auto& [line, path, first] : paths) {
        const outline_block* const found = src_definition_at(blocks, line, path);
        EXPECT_EQ(found ? found->first_line() : -1, first) << line;
    }
}

TEST_F(own_names, are_all_that_a_property_declares) {
    // Simple is a keyword and s,t a comment, so neither adds names, and the function inside the
    // property is no member of the class.
    read(U":Class c\n:Property Simple p, q,r ⍝ s,t\n∇r←get\n∇\n:EndProperty\n:Property one\n:EndProperty\n:EndClass");
    EXPECT_EQ(joined(src_names_around(code, outline(), lines, 7)), "p1 q1 r1 one5 c0 ");
}

TEST_F(own_names, belong_to_their_class_though_something_in_it_has_no_end_yet) {
    for (const std::u32string_view next : {U":EndClass", U"∇ h\n∇\n:EndClass", U":Field late\n:EndClass",
                                           U":Property p\n∇ get\n:EndClass", U"d←{\n{⍵\n:EndClass"}) {
        read(std::u32string(U":Class c\n:Field own\n∇ g\n∇\n∇ f\nown←h\n").append(next));
        const auto around = src_definitions_around(outline(), 5);
        ASSERT_EQ(around.size(), 1) << utf8_from_utf32(next);
        const std::string names = joined(src_names_around(code, outline(), lines, 5));
        // Only the beginning is compared, as some of the texts add members of their own behind f.
        EXPECT_TRUE(names.starts_with("own1 g2 f4 ")) << names;
    }
}

TEST_F(own_names, are_known_before_anything_is_closed) {
    read(U":Namespace n\nk←1\n∇ r←f x;y\nr←k+");
    // n itself isn't listed while its end is missing, unlike in the closed namespace of the test
    // above, where n0 came last.
    EXPECT_EQ(joined(src_names_around(code, outline(), lines, 3)), "k1 f2 ");
    EXPECT_EQ(joined(src_local_names(code, lines, 3)), "r x y ");
}
