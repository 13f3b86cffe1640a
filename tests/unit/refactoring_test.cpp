// Lines that become a function: what is proposed, and what the user's changes make of it.
#include "ide/refactoring/extracted_function.h"
#include "ide/refactoring/move_to_class.h"
#include "runtime/text/utf.h"

#include <gtest/gtest.h>

namespace zalvor {
namespace {

TEST(refactoring, proposes_a_header_and_a_call_from_what_lines_assign_and_use) {
    const struct {
        std::vector<std::u32string> lines;
        std::string header, call;
    } cases[] = {
        {{U"a←b+c", U"d←a×2"}, "d←get_d (b c);a", "d←get_d b c"},
        {{U"x←y ⋄ z←x 'y' ⍝ w"}, "z←get_z y;x", "z←get_z y"},
        {{U"total←+/prices"}, "total←get_total prices", "total←get_total prices"},
        {{U"s←x.y+#.z"}, "s←get_s x", "s←get_s x"},
        {{U"⎕←'nothing'"}, "do_this", "do_this"},
    };
    for (const auto& c : cases) {
        const extracted_function made(c.lines);
        EXPECT_EQ(utf8_from_utf32(made.text().front()), c.header);
        EXPECT_EQ(utf8_from_utf32(made.call_line()), c.call);
    }
}

TEST(refactoring, new_names_stand_in_the_function_and_old_ones_in_the_call) {
    extracted_function made({U"a←b+c", U"d←'a b',⍕a.b+b ⍝ b"});
    made.function_name = U"join";
    for (mapped_name& one : made.names) {
        if (one.name == U"b") one.renamed = U"left", one.role = name_role::left_argument;
        if (one.name == U"a") one.role = name_role::result;
    }
    const std::vector<std::u32string> expected{U"(a d)←left join c", U"a←left+c", U"d←'a b',⍕a.b+left ⍝ b"};
    EXPECT_EQ(made.text(), expected);
    EXPECT_EQ(made.call_line(), U"a d←b join c");
}

TEST(refactoring, a_method_says_who_may_call_it_below_all_its_local_names) {
    std::vector<std::u32string> lines{U" r←f x;a", U"⍝ and", U" ;b", U"⍝ It works.", U" r←x"};
    refac_wrap_as_member(lines);
    const std::vector<std::u32string> expected{U"∇ r←f x;a",   U"⍝ and", U" ;b", U" :Access Public",
                                               U"⍝ It works.", U" r←x",  U"∇"};
    EXPECT_EQ(lines, expected);
}

TEST(refactoring, a_name_that_is_taken_is_refused) {
    const std::vector<std::u32string> functions{U"Area", U"Sum"};
    const struct {
        std::u32string function, d;
        std::string fault;
    } cases[] = {
        {U"get_d", U"total", ""},
        {U"get_d", U"b", "Two things would have the name \"b\""},
        {U"get_d", U"2d", "\"2d\" can't be a name"},
        {U"Sum", U"d", "There is a function \"Sum\" already"},
    };
    for (const auto& c : cases) {
        extracted_function made({U"a←b+c", U"d←a×2"});
        made.function_name = c.function;
        made.names.back().renamed = c.d;
        EXPECT_EQ(utf8_from_utf32(made.naming_fault(functions)), c.fault);
    }
}

} // namespace
} // namespace zalvor
