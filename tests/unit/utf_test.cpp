#include "runtime/utf.h"

#include <gtest/gtest.h>

using namespace zalvor;

TEST(utf, decodes_long_forms_and_refuses_malformed_ones) {
    const struct {
        std::string bytes;
        char32_t expected;
    } cases[] = {
        {std::string("\xC0\x80"), 0}, {"\xC1\x81", invalid_char},
        {"\xED\xA0\x80", 0xD800},     {"\xFC\x84\x80\x80\x80\x80", 0x4000000},
        {"\x80", invalid_char},       {"\xE2\x82", invalid_char},
        {"\xE2\x8D\xB5", U'⍵'},       {"\xFE\x80\x80\x80\x80\x80\x80", invalid_char},
    };
    for (const auto& c : cases) {
        const char* at = c.bytes.data();
        EXPECT_EQ(rt_utf8_decode(at, at + c.bytes.size()), c.expected) << testing::PrintToString(c.bytes);
    }
}

TEST(utf, texts_convert_between_all_forms) {
    const std::u32string text = U"a←⍳3 é 😀";
    EXPECT_EQ(utf32_from_utf8(utf8_from_utf32(text)), text);
    EXPECT_EQ(utf32_from_utf16(utf16_from_utf32(text)), text);
    EXPECT_EQ(utf8_from_utf16(utf16_from_utf8("a←⍳3 é 😀")), "a←⍳3 é 😀");
    EXPECT_EQ(utf32_from_utf16(u"\xD83Dx"), U"\xD83Dx");
    EXPECT_EQ(utf32_from_utf8("a\xFFz\xE2\x82z"), U"a\xFFFDz\xFFFDz");
}
