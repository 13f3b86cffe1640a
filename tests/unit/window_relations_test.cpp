// On the offscreen platform, whose screen has 1920 × 1080 pixels.
#include "gui/windows/window_relations.h"

#include <gtest/gtest.h>

namespace zalvor {
namespace {

// The third entry of a row says what the first window is to the second: top is the parent of pane.
// Two windows without a parent are siblings.
TEST(WindowRelations, WhatOneWindowIsToAnother) {
    using enum window_relation;
    const auto make = [](window_id in) { return os_create_window({.kind = window_kind::plain, .parent = in}, {}); };
    const window_id top = make({}), other = make({}), pane = make(top), field = make(pane);
    for (const auto& [a, b, is] : {std::tuple{top, top, same},
                                   {top, pane, parent},
                                   {pane, top, child},
                                   {top, other, sibling},
                                   {top, field, ancestor},
                                   {field, top, descendant},
                                   {field, other, none}})
        EXPECT_EQ(win_window_relation(a, b), is);
    os_destroy_window(top);
    EXPECT_EQ(win_window_relation(top, other), none);
    os_destroy_window(other);
}

TEST(WindowRelations, ATipStaysOnTheMonitorAndOffThePointer) {
    const auto corner = [](point at) { return win_fit_rect_to_monitor(at, rect::at(at, {100, 40}), 16).corner(); };
    EXPECT_EQ(corner({10, 1070}), (point{10, 1040}));
    // 1900 + 100 passes the edge at 1920, so the left becomes 1820, and the tip goes above the
    // pointer: 500 - 40 = 460. From y 20 there is no room above, so it goes 16 below, to 36.
    EXPECT_EQ(corner({1900, 500}), (point{1820, 460}));
    EXPECT_EQ(corner({1900, 20}), (point{1820, 36}));
}

} // namespace
} // namespace zalvor
