// On the offscreen platform, whose screen has 1920 × 1080 pixels.
#include "parts/monitor_fit.h"

#include "parts/drop_shadow.h"
#include "platform/windows/drawing/canvas.h"

#include <gtest/gtest.h>

namespace zalvor {
namespace {

TEST(MonitorFit, AShadowFollowsItsWindow) {
    const window_id top = os_create_window({.kind = window_kind::plain, .place = {0, 0, 99, 99}}, {});
    const window_id note = os_create_window({.kind = window_kind::plain, .parent = top}, {});
    // Looks at the picture of the parent, since the shadow falls outside the note.
    const auto is_dark = [&](point at) { return os_snapshot(top)->at(at) == colours::black; };
    win_add_drop_shadow(note);
    os_place_window(note, {10, 10, 50, 50});
    EXPECT_FALSE(is_dark({51, 12}));
    os_show_window(note);
    // The note ends before 50, and the shadow covers the two pixels 50 and 51 beyond it. It starts
    // two below the top, at 12, so 11 is still free.
    EXPECT_TRUE(is_dark({51, 12}) && is_dark({12, 51}) && !is_dark({51, 11}) && !is_dark({52, 30}));
    os_destroy_window(note);
    EXPECT_TRUE(os_children(top).empty());
    os_destroy_window(top);
}

TEST(MonitorFit, ATipStaysOnTheMonitorAndOffThePointer) {
    // Gives the corner of a tip of 100 × 40 that is wanted at the pointer. At 1070 it would end at
    // 1110, so it moves up to 1080 - 40 = 1040. At 1900 it moves left to 1820, and then goes above
    // the pointer, 500 - 40 = 460. At a height of 20 there is no room above, so it goes below, 20
    // + 16 = 36.
    const auto corner = [](point at) { return win_fit_rect_to_monitor(at, rect::at(at, {100, 40}), 16).corner(); };
    EXPECT_EQ(corner({10, 1070}), (point{10, 1040}));
    EXPECT_EQ(corner({1900, 500}), (point{1820, 460}));
    EXPECT_EQ(corner({1900, 20}), (point{1820, 36}));
}

} // namespace
} // namespace zalvor
