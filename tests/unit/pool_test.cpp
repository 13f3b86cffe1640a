#include "memory/compact.h"
#include "memory/constants.h"
#include "memory/tables/avl.h"
#include "memory/tables/pool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <vector>

using namespace zalvor;

namespace {

class pool : public testing::Test {
  protected:
    void SetUp() override { ws_init_heap_constants(); }
};

held number(std::int32_t n) {
    pocket* p = pock_new(element_type::int32, 0, 1);
    *p->data<std::int32_t>() = n;
    return p;
}

} // namespace

TEST_F(pool, equal_values_share_one_node_until_nobody_uses_it) {
    const word before = pool_bytes();
    temp_entry a(number(70000)), b(number(70000));
    temp_entry node(pock_share(held(pool_intern(pool_mode::insert, a))));
    EXPECT_EQ(pool_intern(pool_mode::insert, b), node.get());
    EXPECT_EQ(pool_intern(pool_mode::find, b), node.get());
    EXPECT_GT(pool_bytes(), before);
    node.release();
    EXPECT_EQ(pool_bytes(), before);
    EXPECT_EQ(pool_intern(pool_mode::find, b), nullptr);
}

TEST_F(pool, spare_bits_do_not_tell_values_apart) {
    temp_entry clean(pock_new(element_type::boolean, 1, 3)), dirty(pock_new(element_type::boolean, 1, 3));
    clean->words()[4] = 0xA0;
    dirty->words()[4] = 0xBF | 0xFF00;
    EXPECT_EQ(pool_intern(pool_mode::insert, clean), pool_intern(pool_mode::insert, dirty));
}

TEST_F(pool, stays_in_order_through_any_insertions_and_removals) {
    constexpr int n = 2000;
    std::vector<int> order(n);
    for (int i = 0; i < n; ++i) order[i] = 100000 + i * 7919;
    std::mt19937 random(1);
    std::shuffle(order.begin(), order.end(), random);
    const word before = pool_bytes();
    temp_entry nodes(pock_new(element_type::nested, 1, n));
    for (int i = 0; i < n; ++i) {
        temp_entry value(number(order[i]));
        const held node = pool_intern(pool_mode::insert, value);
        nodes->items()[i] = pock_share(node);
    }
    pool_check_order();
    for (int i = 0; i < n; i += 2) {
        pock_release(nodes->items()[i]);
        if (i % 100 == 0) pool_check_order();
    }
    EXPECT_EQ(pool_bytes(), before + n / 2 * sizeof(pool_node));
    ws_compact();
    for (int i = 1; i < n; i += 2) {
        temp_entry value(number(order[i]));
        EXPECT_EQ(held(pool_intern(pool_mode::find, value)), nodes->items()[i]);
    }
}

TEST_F(pool, shared_constants_are_the_pools_values) {
    temp_entry one(ws_constant(constant::one));
    EXPECT_EQ(one.value, reg.scalar_one);
    EXPECT_EQ(reg.small_integers->item_count(), 256u);
    EXPECT_EQ(reg.small_integers->items()[128], reg.scalar_zero);
    EXPECT_EQ(reg.small_integers->items()[129], reg.scalar_one);
}
