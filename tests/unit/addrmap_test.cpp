#include "memory/heap/addrmap.h"
#include "memory/heap/compact.h"
#include "memory/heap/memory1.h"

#include <gtest/gtest.h>

using namespace zalvor;

namespace {

held scalar(double value) {
    pocket* p = pock_new(element_type::float64, 0, 1);
    *p->data<double>() = value;
    return p;
}

void keep(slot&) {}
void replace_by_copy(slot& s) { s.set(scalar(*s->data<double>() + 1)); }

} // namespace

TEST(addrmap, meets_each_pocket_once_and_lets_go_of_everything) {
    ws_heap_init();
    constexpr int n = 500;
    temp_entry all(pock_new(element_type::nested, 1, n));
    for (int i = 0; i < n; ++i) {
        const held item = scalar(i + 0.5);
        all->items()[i] = item;
    }
    for (int round = 0; round < 2; ++round)
        for (int i = 0; i < n; ++i) {
            temp_entry s(pock_share(all->items()[i]));
            EXPECT_EQ(pock_addr_map_lookup(replace_by_copy, s), round == 0 ? -1 : n - 1 - i);
            EXPECT_EQ(*s->data<double>(), i + 1.5);
            if (i % 100 == 0) ws_compact();
        }
    EXPECT_EQ(pock_addr_map_by_age(0)->key, all->items()[n - 1]);
    EXPECT_EQ(pock_addr_map_by_age(n), nullptr);

    const held copy = pock_addr_map_find(all->items()[7].get())->value;
    temp_entry other(scalar(0));
    EXPECT_NE(pock_addr_map_rekey_value(copy.get(), other.value), nullptr);
    EXPECT_TRUE(pock_addr_map_has_value(other.get()));

    pock_addr_map_clear();
    EXPECT_EQ(all->items()[7]->count, 1u);
    EXPECT_EQ(other->count, 1u);
    EXPECT_EQ(pock_addr_map_find(all->items()[7].get()), nullptr);
    temp_entry again(pock_share(all->items()[7]));
    EXPECT_EQ(pock_addr_map_lookup(keep, again), -1);
    pock_addr_map_clear();
    all.release();
    EXPECT_EQ(ws_count_unreachable(), 0u);
}
