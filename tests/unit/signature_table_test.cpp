// A member's signature while it is edited: parameters that may be left out always stand at the end.
#include "ide/properties/signature_table.h"

#include <gtest/gtest.h>

using namespace zalvor;

namespace {

signature_table with_parameters(int count) {
    std::vector<signature_row> rows{{U"Result", U"VT_VOID"}};
    for (int i = 0; i < count; ++i) rows.push_back({std::u32string(1, char32_t(U'a' + i)), U"VT_I4"});
    return signature_table(signature_kind::method, rows);
}

// "ab[c][d]"
std::string shown(const signature_table& table) {
    std::string text;
    for (const signature_row& row : table.rows())
        if (&row != &table.rows().front()) {
            const std::string name(row.name.begin(), row.name.end());
            text += row.optional ? "[" + name + "]" : name;
        }
    return text;
}

void set_optional(signature_table& table, int row, bool on) {
    signature_row changed = table.rows()[std::size_t(row)];
    changed.optional = on;
    table.change(row, changed);
}

TEST(signature_table, optional_parameters_stand_at_the_end) {
    signature_table table = with_parameters(5);
    set_optional(table, 3, true);
    EXPECT_EQ(shown(table), "ab[c][d][e]");
    set_optional(table, 4, false);
    EXPECT_EQ(shown(table), "abcd[e]");
    EXPECT_EQ(table.move(5, -1), 4);
    EXPECT_EQ(shown(table), "abc[e][d]");
    EXPECT_EQ(table.insert_behind(4), 5);
    EXPECT_EQ(shown(table), "abc[e][Param6][d]");
    EXPECT_EQ(table.move(1, -1), 1); // the result stays where it is
    table.remove(0);
    table.remove(2);
    EXPECT_EQ(shown(table), "ac[e][Param6][d]");
    for (int steps = 5; steps > 0; --steps) table.undo();
    EXPECT_EQ(shown(table), "abcde");
    EXPECT_FALSE(table.can_undo());
}

} // namespace
