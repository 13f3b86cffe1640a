#include "memory/pocket.h"

#include <gtest/gtest.h>

using namespace zalvor;

TEST(pocket, type_words_name_rank_type_and_class) {
    EXPECT_EQ(array_type_word(element_type::float64, 2), 0x52Fu);
    EXPECT_EQ(array_type_word(element_type::nested, 1), 0x617u);
    EXPECT_EQ(array_type_word(element_type::decf_dpd, 0), 0xE0Fu);
}
