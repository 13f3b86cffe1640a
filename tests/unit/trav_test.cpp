/*
 * Checks the walk over nested arrays, which calls one visitor on the way down and another on the
 * way up. The visitors get the slot itself and may replace what is in it, and the flags they
 * return let the walk go on. A visitor can also return an action, which ends the call; a later
 * call with the resume flag carries on from there.
 */
#include "codes/err.h"
#include "memory/constants.h"
#include "memory/heap/memory1.h"
#include "memory/heapcheck.h"
#include "memory/values/trav.h"

#include <gtest/gtest.h>

using namespace zalvor;

namespace {

// The classes of arrays that the walk may enter, as a mask; without this bit a nested array is
// visited but its items are not.
constexpr word nested = traverse_flag::class_bit(pocket_class::nested);

class traversal : public testing::Test {
  protected:
    void SetUp() override { ws_init_heap_constants(); }
    // Stress is switched off even if a test stopped halfway, and then the heaps are checked for
    // damage that the test may have left.
    void TearDown() override {
        ws_set_stress(0);
        ws_check_heaps();
    }
};

held number(double n) {
    pocket* p = pock_new(element_type::float64, 0, 1);
    *p->data<double>() = n;
    return p;
}

// ((0 1) (1 1) (2 1) ...) and so on, the given number of levels deep
void make_tree(slot& out, unsigned levels) {
    // Starts from a single number and wraps it once for each level. A level adds a pair and a
    // number, so the tree has 2 × levels + 1 arrays.
    out.set(number(0.25));
    for (unsigned i = 0; i < levels; ++i) {
        temp_entry pair(pock_new(element_type::nested, 1, 2));
        const held other = number(i + 0.25);
        pair->items()[0] = other;
        // The tree built so far is moved into the pair, and the pair then takes its place in out.
        pair->items()[1] = out.give();
        out.take(pair);
    }
}

struct log_of {
    word down, up, deepest;
    double sum;
};

answer<word> count_down(slot& s, word depth, word flags, void* user) {
    auto log = static_cast<log_of*>(user);
    ++log->down;
    log->deepest = std::max(log->deepest, depth);
    if (s.is_pocket() && s->is_plain()) {
        log->sum += *s->data<double>();
        // Replaces the array under the walk, which must go on with the new one. The doubling makes
        // the replacement visible to a second walk.
        s.set(number(*s->data<double>() * 2));
    }
    return flags;
}
answer<word> count_up(slot&, word, word flags, void* user) {
    if (user) ++static_cast<log_of*>(user)->up;
    return flags;
}

} // namespace

TEST_F(traversal, visits_and_replaces_every_item_at_any_depth) {
    // With three levels there are 7 visits, the deepest at 3, and the numbers add up to 0.25 +
    // 0.25 + 1.25 + 2.25 = 4; the second walk finds 8. A hundred thousand levels would strain a
    // walk that calls itself for each one.
    for (const unsigned levels : {0u, 3u, 100000u}) {
        if (levels < 100) ws_set_stress(1);
        temp_entry tree;
        make_tree(tree, levels);
        log_of log{};
        EXPECT_EQ(ws_traverse(count_down, count_up, tree, nested, &log), action::act_none);
        EXPECT_EQ(log.down, 2 * levels + 1);
        EXPECT_EQ(log.up, log.down);
        EXPECT_EQ(log.deepest, levels);
        const double sum = log.sum;
        log = {};
        EXPECT_EQ(ws_traverse(count_down, count_up, tree, nested, &log), action::act_none);
        EXPECT_EQ(log.sum, 2 * sum);
        ws_set_stress(0);
    }
}

TEST_F(traversal, an_empty_array_shows_its_prototype_and_a_closed_class_is_not_entered) {
    temp_entry empty(pock_new(element_type::nested, 1, 0));
    // An empty nested array still has one item slot, which holds its prototype, so the walk makes
    // two visits here.
    empty->items()[0] = pock_bool_zero();
    log_of log{};
    const auto look = [](slot&, word, word flags, void* user) -> answer<word> {
        ++static_cast<log_of*>(user)->down;
        return flags;
    };
    EXPECT_EQ(ws_traverse(look, count_up, empty, nested, &log), action::act_none);
    EXPECT_EQ(log.down, 2u);
    log = {};
    EXPECT_EQ(ws_traverse(look, count_up, empty, 0, &log), action::act_none);
    EXPECT_EQ(log.down, 1u);
    EXPECT_EQ(log.up, 1u);
}

TEST_F(traversal, a_visitor_may_leave_and_come_back) {
    temp_entry tree;
    make_tree(tree, 4);
    const auto leave_at_numbers = [](slot& s, word, word flags, void* user) -> answer<word> {
        ++static_cast<log_of*>(user)->down;
        // Without the comparison with 77.5 the visitor would leave again at the item just
        // replaced, and the loop would not end.
        if (s.is_pocket() && s->is_plain() && *s->data<double>() != 77.5) return action::act_start_line;
        return flags;
    };
    log_of log{};
    word flags = nested;
    unsigned left = 0;
    while (ws_traverse(leave_at_numbers, count_up, tree, flags, &log) == action::act_start_line) {
        ++left;
        flags = nested | traverse_flag::resume;
        // While the walk is interrupted, tree holds the item at which it stopped. Resuming visits
        // that item again, so four levels with 9 arrays and 5 numbers make 14 visits down.
        tree.set(number(77.5));
    }
    EXPECT_EQ(left, 5u);
    EXPECT_EQ(log.down, 9u + left);
    EXPECT_EQ(*tree->items()[1]->items()[1]->items()[0]->data<double>(), 77.5);
    // The finished walk has left nothing on the stack.
    EXPECT_TRUE(reg.si_top.empty());
}
