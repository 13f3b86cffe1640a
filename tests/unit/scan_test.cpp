#include "codes/err.h"
#include "memory/constants.h"
#include "memory/heap/memory1.h"
#include "spaces/symtab.h"
#include "syntax/scan.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

using namespace zalvor;

namespace {

class names : public testing::Test {
  protected:
    void SetUp() override {
        ws_init_heap_constants();
        reg.current_table = pock_share(held(sym_new_table()));
        reg.space_variables = pock_new(element_type::nested, 1, 12);
        for (unsigned i = 0; i < 12; ++i) {
            temp_entry value(pock_new(element_type::int32, 0, 1));
            *value->data<std::int32_t>() = 645; // ⎕FR is the last one
            reg.space_variables->items()[i] = value.give();
        }
    }
    void TearDown() override {
        ws_set_stress(0);
        reg.code.release();
        sym_free_line_table();
    }
};
using scanner = names;

std::u16string in_order() {
    std::u16string all;
    for (symtab_entry* e = sym_next_entry(nullptr); e; e = sym_next_entry(e)) all += std::u16string(e->text()) + u' ';
    return all;
}

std::vector<unsigned> tokens_of(std::u32string_view line) {
    sym_new_line_table();
    EXPECT_EQ(tok_scan_line(line), scan_result::done);
    const std::uint8_t* const data = reg.code->data();
    return {data + sizeof(line_header), data + reg.code->item_count()};
}

scanned_line scanned(std::u32string_view text) {
    scan_carry carry;
    scanned_line line;
    sym_new_line_table();
    EXPECT_EQ(tok_scan(text, carry, line), scan_result::done);
    return line;
}

std::uint32_t header_flags(std::u32string_view line) { return sym_analyse_header(scanned(line).tokens).flags; }

} // namespace

TEST_F(names, are_found_again_in_order_and_go_when_nobody_needs_them) {
    ws_set_stress(1);
    std::vector<std::u16string> words;
    for (char16_t a = u'a'; a <= u'z'; ++a)
        for (char16_t b = u'a'; b <= u'f'; ++b) words.push_back({a, b});
    temp_entry kept[200];
    for (std::size_t i = 0; i < words.size(); ++i) // ascending: the tree must rebalance
        kept[i].value = pock_share(held(sym_lookup(words[i], insert::yes)));
    std::size_t entries = 0;
    for (symtab_entry* e = sym_next_entry(nullptr); e; e = sym_next_entry(e)) ++entries;
    EXPECT_EQ(entries, words.size());
    for (std::size_t i = 0; i < words.size(); ++i) EXPECT_EQ(sym_lookup(words[i], insert::no), kept[i].get());

    EXPECT_EQ(sym_lookup(u"a", insert::no), nullptr);
    EXPECT_EQ(sym_lookup(u"abc", insert::no), nullptr);
    std::u16string expected;
    for (std::size_t i = 0; i < words.size(); ++i) {
        if (i * 7 % 10 < 8)
            kept[i].release();
        else
            expected += words[i] + u' ';
    }
    EXPECT_EQ(in_order(), expected);

    pock_release(reg.current_table); // entries outlive their table while something refers to them
    EXPECT_EQ(kept[5].is_pocket() ? kept[5].get()->count : 1, 1u);
}

TEST_F(scanner, writes_tokens) {
    using namespace token;
    constexpr unsigned single = token::constant;
    const struct {
        const char32_t* text;
        std::vector<unsigned> tokens;
    } cases[] = {
        {U"", {line_start}},
        {U"a←1 2.5 ¯3", {line_start, 112, assign, 1, numeric_vector}},
        {U"x+5 x", {line_start, 112, plus, 1, single, 112}},
        {U"'it''s'", {line_start, 0, single}},
        {U"'abc", {line_start, 0, 0, unrecognised}},
        {U"1.2.3", {line_start, 0, 0, unrecognised, 1, single}},
        {U"1E400 1J2", {line_start, 0, 0, unrecognised}},
        {U"⎕IO ⎕io ⎕ ⎕XYZ", {line_start, 2, system_variable, 2, system_variable, quad, 0, 0, unrecognised}},
        {U"L: x", {line_start, 112, label_end, 113}},
        {U"()", {line_start, 0, 0, unrecognised, close_parenthesis}},
        {U"a.b.c", {line_start, 112, 0, 1, reference_dot, 113, 0, 1, reference_dot, 114, 0, 1, reference_end}},
        {U"+.×", {line_start, plus, product_dot, times}},
        {U"a.(b).c",
         {line_start, 112, 0, 1, reference_dot, open_parenthesis, 113, close_parenthesis, 0, 3, reference_dot, 114, 0,
          1, reference_end}},
        {U"a[1].b",
         {line_start, 112, open_bracket, 1, single, close_bracket, 0, 5, reference_dot, 114, 0, 1, reference_end}},
        {U"a.", {line_start, 112, 0, 1, reference_dot}},
        {U"a.5", {line_start, 112, 1, single}},
        {U"⋄", {line_start, 0, 0, separator, 0, 0, separator}},
        {U"a ⋄ b", {line_start, 112, 1, 0, separator, 113, 1, 0, separator}},
        {U"a  ⍝ b ", {line_start, 112, 2, comment_blanks, 0, 1, comment}},
        {U"{⍺⍺ ⍵}",
         {line_start, 0, 0, 0, control::open_brace, token::control, 3, special_name, 1, special_name, 0, 0, 52,
          control::close_monadic_operator, token::control}},
        {U"{⍺←1:",
         {line_start, 0, 0, 0, 27, 111, 0, 0, 52, 33, 111, 0, single, 0, 0, 57, 28, 111, 0, 0, 0, 0, 64, 35, 111}},
        {U":If a", {line_start, 0, 0, 0, 0, 111, 112}},
        {U":if :endif a", {line_start, 0, 0, 0, 0, 111, 0, 0, unrecognised, 113}},
        {U":ElseIf a⋄b", {line_start, 0, 0, 0, 3, 111, 112, 0, 0, 52, 17, 111, 11, 0, separator, 113, 1, 0, separator}},
        {U"##.#", {line_start, parent_space, 0, 1, reference_dot, root_space, 0, 1, reference_end}},
        {U"€", {line_start, 0, 0, unrecognised}},
    };
    for (const unsigned stress : {0, 1}) {
        ws_set_stress(stress);
        for (const auto& c : cases) {
            const std::u32string_view text(c.text);
            EXPECT_EQ(tokens_of(text), c.tokens) << std::string(text.begin(), text.end());
        }
    }
}

TEST_F(scanner, constants_have_their_type) {
    const struct {
        const char32_t* text;
        element_type type;
        unsigned rank;
    } cases[] = {
        {U"1 2 3", element_type::int8, 1},       {U"1.5", element_type::float64, 0},
        {U"1 1E400", element_type::decf_bid, 1}, {U"1 2J3 4", element_type::cmpx, 1},
        {U"'a'", element_type::wchar8, 0},       {U"'ab'", element_type::wchar8, 1},
        {U"'⍵⍵'", element_type::wchar16, 1},
    };
    for (const auto& c : cases) {
        tokens_of(c.text);
        const held value = (*reg.name_table.as<pocket_list>())[0].as<symtab_entry>()->value;
        EXPECT_EQ(value->element(), c.type);
        EXPECT_EQ(value->rank(), c.rank);
    }
}

TEST_F(scanner, names_beyond_one_byte_and_too_many) {
    std::u32string text;
    for (unsigned i = 0; i < 5000; ++i) {
        text += U"n";
        for (const char c : std::to_string(i)) text += char32_t(c);
        text += U' ';
        if (i == 299) {
            const std::vector<unsigned> tokens = tokens_of(text);
            EXPECT_EQ(tokens[144], 255u);
            EXPECT_TRUE(std::equal(tokens.end() - 4, tokens.end(), std::vector<unsigned>{112, 1, 43, 95}.begin()));
        }
    }
    sym_new_line_table();
    EXPECT_EQ(tok_scan_line(text), scan_result::too_many_names);
    EXPECT_TRUE(reg.code.empty());
}

TEST_F(scanner, headers) {
    using namespace header;
    constexpr std::uint32_t fixed = valid | always, dfn = 0x67D;
    const struct {
        const char32_t* text;
        std::uint32_t flags;
    } cases[] = {
        {U"f", fixed},
        {U"r←f w ⍝ note", fixed | result | right},
        {U"{r}←{a} f w;x;⎕IO", fixed | result | shy | left | left_optional | right},
        {U"r←f w;w", fixed | result | right | locals_out_of_order},
        {U"r←a(f op g)w", fixed | result | left | right | left_operand | right_operand},
        {U"(f op)w", fixed | right | left_operand},
        {U"(a b)←f(c d)", fixed | result | result_strand | right | right_strand},
        {U"f←{⍵}", dfn},
        {U"f←{⍺⍺ ⍵}", dfn | left_operand},
        {U"f←{", dfn},
        {U"r←a(f op f)w", 0},
        {U"f w;⎕SE", 0},
        {U"f w x y", 0},
        {U"f 1", 0},
        {U"", 0},
        {U"r←", 0},
        {U"f x;", 0},
        {U"g←f←x", 0},
    };
    for (const auto& c : cases) {
        const std::u32string_view text(c.text);
        EXPECT_EQ(header_flags(text), c.flags) << std::string(text.begin(), text.end());
    }

    const struct {
        const char32_t* text;
        local_line answer;
    } lines[] = {
        {U";a;⎕IO;b", local_line::yes},
        {U";a;b;a", local_line::repeated},
        {U";a+b", local_line::no},
        {U";⎕SE", local_line::no},
    };
    for (const auto& l : lines) {
        EXPECT_EQ(sym_check_local_line(scanned(l.text).tokens), l.answer);
    }
}
