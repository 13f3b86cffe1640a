#include "codes/sysname.h"
#include "core/errors/qem.h"

#include <gtest/gtest.h>

using namespace zalvor;

TEST(errors, numbers_have_names) {
    const std::pair<std::uint32_t, std::u16string> cases[] = {
        {11, u"DOMAIN ERROR"}, {8, u"ERROR 8"},      {1000, u"ERROR 1000"},
        {1001, u""},           {1003, u"INTERRUPT"}, {102, u"FILE ERROR 2 No such file or directory"},
    };
    for (const auto& [number, name] : cases) EXPECT_EQ(sysfn_error_message(number), name) << number;
}

TEST(errors, messages_take_arguments) {
    EXPECT_EQ(dmx_message_text(1, u""), u"Divide by zero");
    EXPECT_EQ(dmx_message_text(89, std::u16string(u"Keyword\0:Foo", 12)), u"Invalid Keyword: \":Foo\"");
    EXPECT_EQ(dmx_message_text(10, u""), u"Unexpected name in signalled ⎕DMX specification");
    EXPECT_EQ(dmx_message_text(0, u"as it is"), u"as it is");
    EXPECT_EQ(dmx_message_place(1).index, 1u);
    EXPECT_EQ(dmx_category_name(dmx_message_place(814).category), dmx_category_name(32));
}

TEST(system_names, are_found_both_ways) {
    EXPECT_EQ(sysfn_name_by_code(0x17, sysname_kind::variable), u"⎕DMX");
    EXPECT_EQ(sysfn_name_by_code(14, sysname_kind::variable), u"");
    EXPECT_EQ(sysfn_find_name(u"NC")->code, 0x76E);
    EXPECT_EQ(sysfn_find_name(u"io"), nullptr);
    EXPECT_EQ(sysfn_find_name(u"io", true)->code, 0x702);
}
