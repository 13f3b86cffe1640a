/*
 * Exercises the workspace heap from allocation to compaction, with blocks built by hand and counts
 * read back from them. Before and after a test the heap is set up anew, so what one test leaves
 * behind does not reach the next. Blocks are held through temp_entry objects, which compaction
 * updates when it moves a block, while bare pointers in these tests serve to tell old places from
 * new ones. The tests lean on the heap's shared state: its rover, its step counter and its
 * registers.
 */
#include "codes/err.h"
#include "memory/compact.h"
#include "memory/heap/memory1.h"
#include "memory/heap/region.h"
#include "memory/heap/release.h"
#include "memory/heapcheck.h"

#include <gtest/gtest.h>

using namespace zalvor;

namespace {

// For every test of this program: one of them fills the workspace.
const bool small_workspace = (ws_size = 64 << 20, true);

class heap : public testing::Test {
  protected:
    void SetUp() override { ws_heap_init(); }
    // Stress goes off first, and the registers let go of their blocks while the heap that holds
    // them still exists; the stress test leaves one in reg.result.
    void TearDown() override {
        ws_set_stress(0);
        ws_clear_registers();
        ws_heap_init();
    }
};

held vector_of(std::initializer_list<std::int64_t> items) {
    pocket* p = pock_new(element_type::int64, 1, items.size());
    std::copy(items.begin(), items.end(), p->data<std::int64_t>());
    return p;
}

// The inner array is taken by reference and given up only after the allocation, because an
// allocation may move blocks; a pointer fetched before it could be stale.
held enclose(temp_entry& inner) {
    pocket* p = pock_new(element_type::nested, 0, 1);
    p->items()[0] = inner.give();
    return p;
}

word blocks_in_use() {
    // The lambda captures nothing and reaches n only because it is static, hence the reset for
    // each count. It returns the next block, which lies -length words on, as a block in use holds
    // its length negated.
    static word n;
    n = 0;
    ws_for_each_block([](pocket* b) { return ++n, ws_after(b, -b->length); });
    return n;
}

} // namespace

TEST_F(heap, array_lengths) {
    using enum element_type;
    // A vector has 4 words before its items and a scalar 3. So 65 booleans need 4 + 2 words, an
    // empty nested vector still has room for one item, and a complex scalar takes 3 + 2.
    const struct {
        element_type type;
        unsigned rank;
        word count;
        std::int64_t words;
    } cases[] = {
        {boolean, 1, 0, 4}, {boolean, 1, 64, 5}, {boolean, 1, 65, 6},
        {nested, 1, 0, 5},  {nested, 0, 1, 4},   {cmpx, 0, 1, 5},
    };
    for (const auto& c : cases) EXPECT_EQ(pock_words_needed(c.type, c.rank, c.count), c.words);
    EXPECT_EQ(err_guard([] { pock_new(cmpx, 1, word(1) << 62); }), err::limit);
    // The first two lengths alone multiply to 2^80, beyond a word. A zero anywhere makes the count
    // 0 all the same, so it has to be considered before overflow is reported.
    const word empty[] = {word(1) << 40, word(1) << 40, 0}, huge[] = {word(1) << 40, word(1) << 40, 1};
    EXPECT_EQ(pock_shape_count(3, empty), 0u);
    EXPECT_EQ(err_guard([&] { (void)pock_shape_count(3, huge); }), err::limit);
}

TEST_F(heap, freed_neighbours_are_used_as_one) {
    // This block and the one named after enclose the two freed ones, so the 9 words asked for
    // below can only be 5 + 4 joined.
    temp_entry keep(vector_of({1}));
    pocket* a = ws_alloc(5);
    a->count = 1;
    a->type = 0xF;
    pocket* b = ws_alloc(4);
    b->count = 1;
    b->type = 0xF;
    temp_entry after(vector_of({2}));
    ws_free(a);
    ws_free(b);
    ws_heap.rover = a;
    EXPECT_EQ(ws_alloc(9), a);
    a->type = 0xF;
}

TEST_F(heap, a_large_block_below_many_others_draws_few_searches_past_them) {
    constexpr word large = 40000, others = 50000;
    constexpr int rounds = 10;
    temp_entry room(pock_new(element_type::int64, 1, large)), small(pock_new(element_type::nested, 1, others));
    for (word i = 0; i < others; ++i) small->items()[i] = vector_of({1});
    ws_compact();
    room.release();
    // The counter runs downwards, so steps taken are the earlier value minus the later. Ten rounds
    // that each walked past 50000 blocks would take 500000 steps; 100000 are allowed.
    const std::int64_t before = ws_search_steps;
    for (int i = 0; i < rounds; ++i) {
        temp_entry below(pock_new(element_type::int64, 1, large)), above(pock_new(element_type::int64, 1, large / 2));
        EXPECT_LT(below.get(), small.get());
        EXPECT_GT(above.get(), small.get());
    }
    EXPECT_LT(before - ws_search_steps, 2 * others);
    temp_entry as_many_words(pock_new(element_type::int64, 1, others + large / 4));
    temp_entry below(pock_new(element_type::int64, 1, large));
    EXPECT_LE(ws_heap.rover, small.get()); // the next search begins behind it again
    small.release();
    temp_entry packs_the_heap(pock_new(element_type::int64, 1, ws_distance(ws_heap.start, ws_heap.top)));
    EXPECT_EQ(ws_crowded_words, 0);
}

TEST_F(heap, deep_nesting_is_released_in_constant_stack) {
    const word before = blocks_in_use();
    {
        temp_entry t(vector_of({7}));
        // The new outer array takes over the reference to the inner one, so the counts stay at 1.
        // Releasing t then sets off a chain 100001 blocks long, too deep for one stack frame per
        // level.
        for (int i = 0; i < 100000; ++i) t.set(enclose(t));
        ws_compact();
        EXPECT_EQ(blocks_in_use(), before + 100001);
    }
    EXPECT_EQ(blocks_in_use(), before);
}

TEST_F(heap, compaction_frees_cycles_and_keeps_counts_right) {
    temp_entry a(pock_new(element_type::nested, 1, 2)), b(pock_new(element_type::nested, 1, 2)),
        c(vector_of({1, 2, 3}));
    a->items()[0] = pock_share(b.value);
    b->items()[0] = pock_share(a.value);
    a->items()[1] = pock_share(c.value);
    b->items()[1] = pock_share(c.value);
    EXPECT_EQ(ws_count_unreachable(), 0u);
    // Afterwards a and b are held only by each other, each with count 1, so counting alone cannot
    // free them. Compaction must also take their two references off c, from 3 down to 1.
    a.release();
    b.release();
    EXPECT_EQ(ws_count_unreachable(), 2u);
    ws_compact();
    EXPECT_EQ(ws_count_unreachable(), 0u);
    EXPECT_EQ(c->count, 1u);
    EXPECT_EQ(c->data<std::int64_t>()[2], 3);
}

TEST_F(heap, moved_decimals_stay_aligned_and_interior_addresses_follow) {
    // Lies in front of the decimals, so that its release leaves a hole for compaction to move them
    // into.
    temp_entry gap(pock_new(element_type::int64, 0, 1));
    temp_entry d(pock_new(element_type::decf_bid, 1, 3));
    d.companion = d->data() + 16;
    gap.release();
    const pocket* before = d.get();
    ws_compact();
    EXPECT_NE(d.get(), before);
    EXPECT_EQ(reinterpret_cast<word>(d->data()) % 16, 0u);
    EXPECT_EQ(d.companion, d->data() + 16);
}

TEST_F(heap, a_full_workspace_says_so_and_goes_on) {
    // The loop ends only through the error of a failed allocation, which err_guard returns. Each
    // link holds a ballast vector and the chain so far, so that releasing the chain frees them
    // all.
    const auto fill = [](slot& chain) {
        return err_guard([&] {
            for (;;) {
                temp_entry ballast(pock_new(element_type::int64, 1, 1000));
                ballast->type |= type_flag::keep_type;
                pocket* p = pock_new(element_type::nested, 1, 2);
                p->items()[0] = ballast.give();
                p->items()[1] = chain.give();
                chain.set(p);
            }
        });
    };
    for (int round = 0; round < 3; ++round) {
        {
            temp_entry chain;
            EXPECT_EQ(fill(chain), err::ws_full);
            EXPECT_EQ(err_guard([] { pock_new(element_type::int64, 1, 1000); }), err::ws_full);
            // While this lives, the request that has just failed succeeds.
            const ws_reserve room;
            temp_entry for_the_error(pock_new(element_type::int64, 1, 1000));
        }
        EXPECT_EQ(blocks_in_use(), 0u);
        temp_entry large(pock_new(element_type::int64, 1, ws_size / 8 / 10 * 9));
    }
}

TEST_F(heap, resizing_keeps_items_and_shares) {
    temp_entry v(vector_of({1, 2, 3}));
    temp_entry other(pock_share(v.value));
    // The block is shared, so growing has to make a new one and leave the other holder the old one
    // with count 1.
    pock_grow_vector(v, 2);
    EXPECT_NE(v.get(), other.get());
    EXPECT_EQ(other->count, 1u);
    EXPECT_EQ(v->item_count(), 5u);
    EXPECT_EQ(v->data<std::int64_t>()[2], 3);
    EXPECT_EQ(v->data<std::int64_t>()[4], 0);
    pock_shrink_vector(v.get(), 1);
    EXPECT_EQ(v->length, -5);
    // The arguments describe the whole array wanted: 3 items make 4 + 3 = 7 words.
    EXPECT_TRUE(pock_try_grow(v.get(), element_type::int64, 1, 3)); // into what was just given back
    EXPECT_EQ(v->length, -7);
    EXPECT_FALSE(pock_try_grow(v.get(), element_type::int64, 1, ws_size));
    v.share(other.value);
    EXPECT_FALSE(pock_try_grow(v.get(), element_type::int64, 1, 4));
}

TEST_F(heap, stress_moves_everything_and_hides_the_old_place) {
    ws_set_stress(1);
    temp_entry v(vector_of({5, 6}));
    v.companion = v->data() + 8;
    reg.result.share(v.value);
    const pocket* stale = v.get();
    for (int i = 0; i < 5; ++i) {
        temp_entry t(vector_of({i}));
        t.set(enclose(t));
        EXPECT_NE(v.get(), stale);
    }
    EXPECT_EQ(reg.result.get(), v.get());
    EXPECT_EQ(v.companion, v->data() + 8);
    EXPECT_EQ(v->data<std::int64_t>()[1], 6);
    // The volatile read cannot be dropped by the compiler, and it must end the process because the
    // old place is no longer readable.
    EXPECT_DEATH((void)*const_cast<const volatile word*>(&stale->count), "");
}

TEST_F(heap, a_wrong_count_is_found) {
    temp_entry v(vector_of({1}));
    ws_check_heaps();
    ++v->count;
    EXPECT_DEATH((setenv("MAXDIZODUVS", "0", 1), ws_check_heaps()), "count 2, references 1");
    // The death happened in a child process, so here the count is still 2 and must be put right
    // before v is released.
    --v->count;
}
