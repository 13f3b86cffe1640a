#include "spaces/sysvars/random.h"

#include <gtest/gtest.h>
#include <random>

using namespace zalvor;

TEST(random, the_twister_is_the_published_one) {
    mersenne_twister ours;
    ours.seed(5489);
    for (unsigned i = 0; i < mersenne_twister::size; ++i) ours.next(); // the seeded words themselves come first
    std::mt19937_64 published;
    for (int i = 0; i < 1000; ++i) ASSERT_EQ(ours.next(), published());
}
