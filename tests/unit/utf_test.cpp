/*
 * Checks the conversions between UTF-8, UTF-16 and UTF-32, and the reader that turns redirected
 * input of unknown encoding into UTF-8 with plain line ends. Malformed input is part of each
 * table, since it must give a defined result rather than stop the conversion.
 */
#include "runtime/text/textin.h"
#include "runtime/text/utf.h"

#include <gtest/gtest.h>

using namespace zalvor;

TEST(utf, decodes_long_forms_and_refuses_malformed_ones) {
    // Zero in two bytes is accepted though it is longer than needed, but A written as C1 81 is
    // not. A surrogate and a form of six bytes are decoded; a stray continuation byte, a sequence
    // cut short and the lead byte FE are refused.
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
    // Half of a surrogate pair is kept as it is.
    EXPECT_EQ(utf32_from_utf16(u"\xD83Dx"), U"\xD83Dx");
    // One mark replaces a whole sequence cut short, and the z behind it is not swallowed.
    EXPECT_EQ(utf32_from_utf8("a\xFFz\xE2\x82z"), U"a\xFFFDz\xFFFDz");
}

TEST(utf, redirected_text_comes_in_any_encoding) {
    const struct {
        std::string_view bytes;
        bool file;
        std::string_view expected;
    } cases[] = {
        {{"\xFF\xFE"
          "A\0\r\0\n\0\x3D\xD8\x00\xDE",
          12},
         true,
         "A\n😀"},
        {{"\xFE\xFF\0A", 4}, true, "A"},
        {{"\xFF\xFE\0\0A\0\0\0", 8}, true, "A"},
        {{"\0\0\xFE\xFF\0\0\x23\x73", 8}, true, "⍳"},
        {"\xEF\xBB\xBF⍳3", true, "⍳3"},
        {"\xEF\xBB\xBF⍳3", false, "\xEF\xBB\xBF⍳3"},
        {"a\rb\nc\r\nd\fe\xC2\x85"
         "f\xE2\x80\xA8g\r",
         true, "a\nb\nc\nd\ne\nf\ng\n"},
        {"a\xE2\x8Dz\xFF\xE2", true, "a\xEF\xBF\xBDz\xEF\xBF\xBD\xEF\xBF\xBD"},
    };
    for (const auto& t : cases)
        for (const std::size_t step : {1, 3, 100}) { // however it is cut on its way
            // Small steps split characters, marks of byte order and CR LF between two calls, so
            // the reader must hold back what it cannot decide yet. FF FE, for one, begins both
            // UTF-16 and UTF-32. Only input from a file loses its mark.
            rt_text_input input(t.file);
            std::string text;
            for (std::size_t i = 0; i < t.bytes.size(); i += step) input.feed(t.bytes.substr(i, step), text);
            // Tells the reader that no more will come; an unfinished E2 at the end becomes a
            // replacement mark.
            input.finish(text);
            EXPECT_EQ(text, t.expected);
        }
}
