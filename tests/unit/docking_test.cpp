// Docking of windows that are no objects, on the offscreen platform.
#include "gui/docking/dock_store.h"
#include "parts/docking/dock_focus.h"
#include "parts/docking/dock_menus.h"
#include "parts/docking/dock_site.h"
#include "parts/event_pump.h"
#include "parts/splits/split_layout.h"
#include "parts/splits/split_saving.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "spaces/wsinit.h"

#include <gtest/gtest.h>

namespace zalvor {
namespace {

// Docks plain windows in a frame of 800 by 600 and lets them float again, and checks places,
// owners, menus and focus. SetUp registers two records and then opens the frame, a site with a
// text in it. A record makes its window when that is wanted and outlives it, so tests go from the
// id to the window of the moment. Most expected numbers follow from the size of the frame and
// change with it.
constexpr dock_id frame_id = session_docks, stack_id = session_docks | 2, status_id = session_docks | 4;

window_id make_window(window_id in, rect place = {}, std::u32string text = {}) {
    return os_create_window({.kind = window_kind::plain, .parent = in, .place = place, .text = text, .visible = true},
                            {});
}

class Docking : public testing::Test {
  protected:
    window_id frame, text;

    // Can be called again once the old frame is destroyed: the new one then becomes the session's
    // frame, and both members name the new windows.
    void open_frame() {
        frame = ctl_dock_session_frame = make_window({}, {0, 0, 800, 600});
        text = make_window(frame);
        ctl_dock_make_site(frame, {.id = frame_id, .client_child = text});
    }
    // Needs a registered id. The answer is none while the record has no window, as after the frame
    // was destroyed with the window docked in it.
    static window_id window_of(dock_id id) { return ctl_dock_find(id)->window; }

    void SetUp() override {
        ws_clear_workspace();
        win_dock_clear(root_object);
        // Each function that makes a window keeps its own copy of the title, because it is called
        // long after this loop has ended.
        for (const auto& [id, title] : {std::pair{stack_id, U"Stack"}, {status_id, U"Status"}})
            ctl_dock_register({.id = id,
                               .flags = dock_flag::usual,
                               .create = [name = title](window_id site) { return make_window(site, {}, name); },
                               .title = title});
        open_frame();
    }
    void TearDown() override {
        os_destroy_window(frame);
        // The window is looked up through its record, so it must go before the record does. The
        // frame has gone by now, so this concerns the windows that were floating.
        for (const dock_id id : {stack_id, status_id}) os_destroy_window(window_of(id)), ctl_dock_remove_record(id);
        os_dispatch_until_idle();
    }
};

TEST_F(Docking, AWindowIsMadeWhenItIsWantedAndFloatsWhereItDidBefore) {
    // An empty site means that the window floats.
    const window_id status = ctl_dock_move({}, status_id), stack = ctl_dock_move({}, stack_id);
    EXPECT_EQ(os_window_rect(status).size(), (extent{700, 400}));
    EXPECT_LT(os_window_rect(status).top, os_window_rect(stack).top); // each shows its caption
    // Both the place and the state are set before docking, as both have to come back when the
    // window floats again.
    os_place_window(status, {10, 20, 310, 220});
    os_set_state(status, window_state::maximised);

    EXPECT_EQ(ctl_dock_move(frame, status_id), status);
    // Docking keeps the same window and gives it the whole width and the lowest 153 rows. The text
    // ends above row 447, not at it, which leaves room for the bar between them.
    EXPECT_EQ(os_window_rect(status), (rect{0, 447, 800, 600}));
    EXPECT_LT(os_window_rect(text).bottom, 447);

    ctl_dock_move({}, status_id);
    EXPECT_EQ(os_state(status), window_state::maximised);
    // The maximised window still knows the place it had before, so making it normal would bring it
    // back there.
    EXPECT_EQ(os_normal_rect(status), (rect{10, 20, 310, 220}));
    EXPECT_EQ(os_window_rect(text), os_client_rect(frame));
}

TEST_F(Docking, ANewSiteGetsTheWindowsAndTheLayoutOfTheLast) {
    ctl_dock_move(frame, status_id);
    // The names are written in another case than the titles and are found all the same. Stack gets
    // the right 200 of the strip that Status had, so it begins at 800 - 200 = 600.
    ctl_dock_beside(U"stack", U"STATUS", split_edge::right, 200, window_state::normal);
    const auto places = [&] {
        return std::array{os_window_rect(text), os_window_rect(window_of(status_id)),
                          os_window_rect(window_of(stack_id))};
    };
    const auto before = places();
    EXPECT_EQ(before[2], (rect{600, 447, 800, 600}));
    os_destroy_window(frame);
    // The docked window went with its frame, but the record stays, and from that the next site
    // makes it anew.
    EXPECT_EQ(window_of(stack_id), window_id::none);
    open_frame();
    EXPECT_EQ(places(), before);
}

TEST_F(Docking, ALayoutThatIsCutOrForgedLeavesOneTree) {
    ctl_dock_move(frame, status_id), ctl_dock_move(frame, stack_id);
    // Panes are saved under their window ids, which will do because the bytes are read back while
    // the same windows live.
    const std::string bytes =
        split_save_layout(frame, {[](window_id pane) { return std::uint32_t(pane); }, [](int) { return 0; }});
    const split_finding find{[](std::uint32_t name) { return window_id(name); }, [](std::uint32_t) { return 0; }};
    // Tries each shorter beginning, the empty one included, and three wrong values for each byte.
    // Each attempt starts from whatever the last one left, so damage would add up.
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        split_restore_layout(frame, bytes.substr(0, i), find);
        for (const char forged : {'\1', '\x7F', '\xFF'}) {
            std::string changed = bytes;
            changed[i] = forged;
            split_restore_layout(frame, changed, find);
            // Whatever was read, the nodes in the frame must still form one tree. The test stops
            // at the first that do not, since later rounds would build on them.
            ASSERT_TRUE(split_tree::of(split_tree_of(frame).nodes()));
        }
    }
    split_restore_layout(frame, bytes, find);
    // Three panes and the two bars between them.
    EXPECT_EQ(os_children(frame).size(), 5u); // no bar is left over
}

TEST_F(Docking, TheEdgesOfAPaneAreTargetsUnlessABarIsHeldThere) {
    using enum split_edge;
    const auto edge_at = [&](point at) {
        const split_hit hit = split_dock_hit_test(frame, {}, at);
        return hit.is_target ? hit.edge : none;
    };
    // The edges reach 30 inwards: 30 is a target and 31 is not, and on the right 800 - 30 = 770 is
    // one. In a corner the nearer edge wins: {20, 590} is 20 from the left but 10 from the bottom,
    // while {5, 590} is nearer to the left.
    for (const auto& [at, edge] : {std::pair{point{30, 300}, left},
                                   {{31, 300}, none},
                                   {{770, 300}, right},
                                   {{400, 30}, top},
                                   {{20, 590}, bottom},
                                   {{5, 590}, left},
                                   {{900, 300}, none}})
        EXPECT_EQ(edge_at(at), edge);
    ctl_dock_min_max(ctl_dock_move(frame, status_id), window_state::minimised);
    EXPECT_EQ(edge_at({400, 598}), none);
    // With the docked window named as the one that moves, its own strip does not count, and the
    // whole client area is the target.
    EXPECT_EQ(split_dock_hit_test(frame, window_of(status_id), {400, 598}).pane, os_client_rect(frame));
}

TEST_F(Docking, APaneKeepsItsLimitsBesideItsCaption) {
    const window_id status = ctl_dock_move({}, status_id);
    os_push_procedure(status, [](message& m) {
        return m.handle([](dock_msg::size_limits& limits) { limits = {.least = {0, 40}, .most = {0, 200}}; });
    });
    ctl_dock_move(frame, status_id);
    // The caption goes to the bottom, so the frame has no width at the top. The heights below are
    // of the client area, without the caption.
    ctl_dock_set_flags(status, ctl_dock_record_of(status)->flags | dock_flag::far_caption);
    EXPECT_EQ(os_frame_widths(status).top, 0);
    EXPECT_GT(os_frame_widths(status).bottom, 0);
    // Asks for no size at all and gets the least height, 40. Minimising goes below that limit,
    // down to 0, but maximising stops at 200 although the frame has more room.
    split_size_pane(status, {});
    EXPECT_EQ(os_client_rect(status).height(), 40);
    ctl_dock_min_max(status, window_state::minimised);
    EXPECT_EQ(os_client_rect(status).height(), 0);
    ctl_dock_min_max(status, window_state::maximised);
    EXPECT_EQ(os_client_rect(status).height(), 200);
}

TEST_F(Docking, AboveSessionGivesAFloatingWindowItsOwner) {
    const window_id status = ctl_dock_move({}, status_id);
    const rect place = os_window_rect(status);
    menu_items docker;
    ctl_dock_add_menu_items(status, docker);
    const int toggle = std::ranges::find(docker.items, U"&Above Session", &menu_item::text)->id;
    // The same command is given twice: the first time the frame becomes the owner, the second time
    // nobody is. A change of owner must not move the window.
    for (const window_id owner : {frame, window_id::none}) {
        ctl_dock_command(status, toggle);
        EXPECT_EQ(os_owner(status), owner);
        EXPECT_EQ(os_window_rect(status), place);
    }
}

TEST_F(Docking, WhatComesByItselfTakesItsRoomFromTheTextButLeavesItAThird) {
    const auto dock = [&](dock_id id, split_edge edge, int wanted) {
        return ctl_dock_place(ctl_dock_find(id), frame, ctl_dock_newcomers_place(frame, edge, wanted));
    };
    // 700 of the 800 would leave the text 100, so the newcomer gets less and the text keeps its
    // third, about 267.
    dock(stack_id, split_edge::right, 700);
    EXPECT_EQ(os_window_rect(text).right, 267);
    const window_id status = ctl_dock_move(frame, status_id); // below the text, not below its neighbour
    EXPECT_EQ(os_window_rect(status).right, os_window_rect(text).right);
    os_destroy_window(status);
    // The text is at its third already, so these 200 come from the stack at the right edge: 800 -
    // 200 = 600.
    dock(status_id, split_edge::right, 200); // the text has no more to give
    EXPECT_EQ(os_window_rect(window_of(status_id)), (rect{600, 0, 800, 600}));
    EXPECT_EQ(os_window_rect(text).right, 267);
}

TEST_F(Docking, TheFrameShowsTheMenuOfTheWindowWithTheFocus) {
    const menu own = ctl_dock_site_of(frame)->bar = std::make_shared<menu_items>();
    const menu lent = ctl_dock_find(status_id)->bar = std::make_shared<menu_items>();
    const window_id status = ctl_dock_move(frame, status_id);
    EXPECT_EQ(os_menu_bar(frame), lent);
    int chosen = 0;
    os_push_procedure(status, [&](message& m) { return m.handle([&](msg::menu_chosen& item) { chosen = item.id; }); });
    // A choice in the frame's menu goes on to the window whose menu is shown there.
    os_send(frame, msg::menu_chosen{7});
    EXPECT_EQ(chosen, 7);

    queued_message ctrl_tab = queued_message::of(status, msg::key_down{key::tab, {}, {.control = true}});
    evt_start_pump();
    os_dispatcher(ctrl_tab);
    EXPECT_EQ(os_focus(), text);
    EXPECT_EQ(os_menu_bar(frame), own);

    // Filled twice to show that the entries are replaced: there must be two and not four.
    ctl_dock_window_menu(frame, *own), ctl_dock_window_menu(frame, *own);
    ASSERT_EQ(own->items.size(), 2u);
    os_send(frame, msg::menu_chosen{own->items.back().id});
    EXPECT_EQ(os_focus(), status);
}

} // namespace
} // namespace zalvor
