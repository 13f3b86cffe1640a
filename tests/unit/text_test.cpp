/*
 * Pins down the helpers for text with literal inputs and exact results: formatting, comparison
 * without regard to case, categories of characters and extensions of names. The tests share no
 * state and may run in any order.
 */
#include "runtime/text/name_text.h"
#include "runtime/text/text.h"
#include "runtime/text/unicode.h"

#include <gtest/gtest.h>

using namespace zalvor;

TEST(text, messages_take_their_arguments) {
    EXPECT_EQ(rt_qprintf(u"%QIO=%d", 1), u"⎕IO=1");
    // An unknown conversion such as %s or %lQ is copied as it stands and uses up no argument, so
    // "ab" is left for %ls. A lone % at the end stays too.
    EXPECT_EQ(rt_qprintf(u"%s %ls 100%% %lQ%", u"ab"), u"%s ab 100% %lQ%");
    EXPECT_EQ(rt_qprintf(u"%i %u %ld %lu", -1, -1, -1L, -1L), u"-1 4294967295 -1 18446744073709551615");
    // Conversions without an argument left print nothing.
    EXPECT_EQ(rt_qprintf(u"a%lsb%d"), u"ab");
}

TEST(text, case_is_ignored_in_every_script) {
    EXPECT_EQ(rt_wcsicmp(u"ÀßΩa", u"àßωA"), 0);
    // Shows which way case is folded: _ is 0x5F, below a (0x61) but above A (0x41).
    EXPECT_EQ(rt_wcsicmp(u"_", u"A"), -1);
    EXPECT_EQ(rt_wcsicmp(u"abc", u"AB"), 1);
}

TEST(unicode, categories_and_atomic_vector) {
    const struct {
        char32_t c;
        uc_category category;
    } cases[] = {{U'A', uc_category::Lu},
                 {U'0', uc_category::Nd},
                 {U' ', uc_category::Zs},
                 {0x4E01, uc_category::Lo},
                 {0xE123, uc_category::Co},
                 {0x100000, uc_category::unassigned},
                 {0x1F972, uc_category::unassigned},
                 {0x10FFFF, uc_category::unassigned}};
    for (const auto& t : cases) EXPECT_EQ(uc_general_category(t.c), t.category) << std::hex << std::uint32_t(t.c);
}

TEST(text, only_names_without_an_extension_get_one) {
    // A dot in a directory's name does not count as an extension.
    for (const auto name : {U"ws", U"dir.x\\ws", U"a.b/ws"}) EXPECT_EQ(text_extension_to_add(name, U".zws"), U".zws");
    for (const auto name : {U"", U"ws.old", U"C:", U"dir/"}) EXPECT_EQ(text_extension_to_add(name, U".zws"), U"");
    EXPECT_EQ(trans_name_extension(U"CONTINUE"), U"");
    EXPECT_EQ(trans_name_extension(U"continue"), U".");
    EXPECT_EQ(trans_compare_nocase(U"abc", U"ABD", 3), -1);
    EXPECT_EQ(trans_compare_nocase(U"Abc", U"aBC", 3), 0);
}
