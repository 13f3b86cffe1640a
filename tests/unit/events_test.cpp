// What window procedures do with events, under heap stress. A Timer without an interval stands in for their object.
#include "core/doors/callin.h"
#include "core/threads/scheduler.h"
#include "gui/classes/codes/frame_codes.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/net_codes.h"
#include "gui/classes/codes/picker_codes.h"
#include "gui/classes/codes/scroll_codes.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/activation.h"
#include "gui/events/signalling.h"
#include "gui/events/sync_callbacks.h"
#include "gui/input/mouse_events.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_windows.h"
#include "ide/event_viewer/event_filter.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "platform/windows/desktop/gesture.h"
#include "platform/windows/input.h"
#include "platform/windows/pump.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"
#include "spaces/wsinit.h"
#include "typed_line.h"

#include <gtest/gtest.h>

using namespace zalvor;

namespace {

// Gives each test an empty workspace with two Timers. Action 1 for event 0 makes the events of aa
// end a ⎕DQ with their message, event 34 excepted; bb has no bindings until a test sets them.
class events : public testing::Test {
  protected:
    object_number a = 0, b = 0;

    void SetUp() override {
        ws_clear_workspace();
        ws_set_stress(1);
        run("_←'aa'⎕WC'Timer' 0('Event'(0 1)(34 0)) ⋄ _←'bb'⎕WC'Timer' 0");
        a = pock_lookup_object_name(u"aa");
        b = pock_lookup_object_name(u"bb");
    }
    // Stress ends before the workspace is cleared. Emptying gui_windows takes away the conversion
    // that a test may have put in, and the stack must be back at its bottom, so a callback that
    // left a frame behind fails here.
    void TearDown() override {
        ws_set_stress(0);
        gui_windows = {};
        EXPECT_EQ(si_top()->frame_class(), frame_kind::bottom);
        ws_clear_workspace();
    }

    // Raises the event and reads its message back through ⎕DQ, less the object's name. The event
    // points to value, a local, so it has to be taken from the queue before this returns.
    std::string message(raised_event event, const std::string& extra = {}) {
        const temp_entry value{extra.empty() ? held{} : exec_execute_c_string(extra)};
        event.extra = &value;
        EXPECT_TRUE(evt_signal_event(event));
        return run("1↓⎕DQ'aa'");
    }
    // Makes reply the callback for the events of aa, with the message as m. The expression stands
    // inside an APL string, so a quote in it would have to be doubled.
    void answer_with(const std::string& expression) {
        run("_←⎕FX'r←reply m' 'r←" + expression + "' ⋄ _←'aa'⎕WS'Event' 0 'reply'");
    }
};

} // namespace

TEST_F(events, messages_follow_their_layouts) {
    using namespace gui_event;
    // Halves each measure, so the expected messages show which numbers are converted: of 10 21 2 1
    // in the mouse event the first two become 5 and 10.5, while 2 and 1 stay.
    gui_windows.to_units = [](object_number, rect r, measured) {
        return unit_rect{r.top / 2.0, r.left / 2.0, r.height() / 2.0, r.width() / 2.0};
    };
    EXPECT_EQ(message({mouse_down, a, {10, 21, 2, 1}}), "[1,5,10.5,2,1]");
    EXPECT_EQ(message({drag_drop, a, {2, 4, 6, 8, 1}, b}), R"([11,"bb",1,2,3,4,1])");
    // Events count cells from 0 and messages from 1, so 0 4 becomes 1 5, and -1 2 becomes 0 3.
    EXPECT_EQ(message({cell_change, a, {0, 4, -1, 2}}, "'new'"), R"([150,1,5,"new","",0,3])");
    EXPECT_EQ(message({cell_move, a, {1, 2, 0, 1, 0}}), "[151,2,3,0,1,0,0,[]]");
    EXPECT_EQ(message({drop_files, a, {-1, 0}}, "'ab' 'cd'"), R"([450,["ab","cd"],-1,0])");
    // The two places in the extra value are moved up by one, and the strings after them are
    // gathered into one item.
    EXPECT_EQ(message({grid_cut, a}, "(0 1)(2 3)'in' 'out'"), R"([190,[1,2],[3,4],["in","out"]])");
    // Same extra value as for the cut, but here the strings stay apart and come first, and the
    // event's own number goes last.
    EXPECT_EQ(message({grid_paste_error, a, {9}}, "(0 1)(2 3)'in' 'out'"), R"([194,"in","out",[1,2],[3,4],9])");
    EXPECT_EQ(message({dock_move, a, {9, 4, 6}, b}), R"([481,"bb","Bottom",2,3,""])");
    // A date of -1 -1 means none and arrives as an empty vector.
    EXPECT_EQ(message({date_time_change, a, {-1, -1}}), "[267,[]]");
    EXPECT_EQ(message({color_change, a, {1, 2, 3}}), "[430,[1,2,3]]");
    EXPECT_EQ(message({tcp_recv, a}, "'data' 'host' 80"), R"([373,"data","host",80])");
}

TEST_F(events, the_binding_tells_the_window_whether_to_act) {
    // Nothing is bound to bb yet, so the window is left to act for itself.
    EXPECT_FALSE(evt_signal_event({gui_event::select, b}));
    // True keeps the window from acting: for ¯1, and for a function, which runs only later from
    // the queue. That is also why f need not exist here. An expression to execute does not hold
    // the window back.
    for (const auto& [action, held_back] : {std::pair{"¯1", true}, {"'⍎1'", false}, {"'f'", true}, {"'f&'", true}}) {
        run(std::string("_←'bb'⎕WS'Event' 30 ") + action);
        EXPECT_EQ(evt_signal_event({gui_event::select, b}), held_back) << action;
    }
}

TEST_F(events, a_destroyed_object_takes_its_mention_and_all_drops_along) {
    // Queues a drop, then a leave that mentions bb, and puts the select in front of both.
    evt_signal_event({gui_event::drag_drop, a});
    evt_signal_event({gui_event::mouse_leave, a, {}, b});
    evt_signal_event_front({gui_event::select, a});
    run("_←⎕EX'bb' ⋄ _←'bb'⎕WC'Timer' 0");
    // APL runs the right ⎕DQ first and ,⍨ puts its message first. The select comes out, then the
    // leave with an empty name, although a new object is called bb by now; the drop is gone.
    EXPECT_EQ(run("(⎕DQ'aa'),⍨⎕DQ'aa'"), R"(["aa",30,"aa",7,""])");
}

TEST_F(events, a_key_goes_to_the_focus_of_its_turn) {
    const window_id form = os_create_window({.kind = window_kind::plain, .visible = true}, {});
    // Makes a child window for the object and links the two both ways, record to window and window
    // to object, before it takes the focus.
    const auto give_focus = [&](object_number to) {
        const window_id window = os_create_window({.kind = window_kind::plain, .parent = form, .visible = true}, {});
        win_belongs_to(pock_object_record(to).window = window, to);
        os_set_focus(window);
    };
    give_focus(b);
    // Raised while bb has the focus, but read after the focus has moved, so the message names aa.
    // 120 and 88 are the codes of x and X.
    EXPECT_TRUE(evt_signal_event({gui_event::key_press, b, {'x', 'X', 0}}));
    give_focus(a);
    EXPECT_EQ(run("⊢⎕DQ'aa'"), R"(["aa",22,"",120,88,0])");
    // The child windows go with the form, so the records must let go of them first.
    for (const object_number one : {a, b}) pock_object_record(one).window = window_id::none;
    os_destroy_window(form);
}

TEST_F(events, a_synchronous_callback_answers_refuses_or_fails) {
    rect place = rect::at({1, 2}, {3, 4});
    // Keeps the object and event of the message and multiplies the numbers by 10. The caller's
    // place is changed through its reference, from 1 2 3 4 to 10 20 30 40.
    answer_with("m[1 2],10×2↓m");
    EXPECT_EQ(evt_configure_now(a, place), verdict::go_on);
    EXPECT_EQ(place, rect::at({10, 20}, {30, 40}));
    int code = 1, position = 7;
    EXPECT_EQ(evt_ask_two_ints(a, gui_event::scroll, code, position), verdict::go_on);
    EXPECT_EQ(position, 70);

    std::u32string tip = U"tip";
    // Keeps the first four items and turns round the fifth, the text of the tip.
    answer_with("(4↑m),⊂⌽5⊃m");
    EXPECT_TRUE(evt_get_tip_text(a, 0, 0, tip));
    EXPECT_EQ(tip, U"pit");

    // An answer of 0 stops the window's own action, for a question as for a plain event.
    answer_with("0");
    EXPECT_EQ(evt_configure_now(a, place), verdict::stop);
    EXPECT_FALSE(evt_handle_event_action({gui_event::select, a}));

    answer_with("÷0");
    temp_entry result;
    EXPECT_EQ(evt_run_callback_now({gui_event::select, a}, result), callback_outcome::failed);
    // Here the callback destroys its own object, so the window must stop whatever ⎕EX returned. It
    // has to be the last case, as a is no longer there.
    answer_with("⎕EX⊃m");
    EXPECT_EQ(evt_configure_now(a, place), verdict::stop);
}

TEST_F(events, a_thread_goes_on_waiting_after_a_synchronous_callback_that_waited_too) {
    struct poke {};
    callback_outcome outcomes[2];
    const window_id window = os_create_window({}, [&](zalvor::message& m) {
        return m.handle([&](poke&) {
            temp_entry result;
            // Both calls come while the thread waits in its ⎕DL. With refuse the callback does not
            // run; without it the callback runs on top of the wait and waits there itself.
            outcomes[0] = evt_run_callback_now({gui_event::select, a}, result, when_busy::refuse);
            outcomes[1] = evt_run_callback_now({gui_event::select, a}, result);
        });
    });
    answer_with("⎕DL 0.001");
    os_post(window, poke{});
    // The message was posted before, so it is handled during this wait, which must still last its
    // full time.
    EXPECT_EQ(run("0.1≤⎕DL 0.1"), "1");
    EXPECT_EQ(outcomes[0], callback_outcome::refused);
    EXPECT_EQ(outcomes[1], callback_outcome::ran);
    os_destroy_window(window);
}

TEST_F(events, a_callback_may_bring_what_its_thread_waits_for) {
    struct poke {};
    const window_id window = os_create_window({}, [&](zalvor::message& m) {
        return m.handle([&](poke&) {
            temp_entry result;
            evt_run_callback_now({gui_event::select, a}, result);
        });
    });
    // In the second case APL goes from right to left: the callback puts 6, waits for that token
    // itself, then puts 5. The 99 is a time limit, so an answer of 5 shows that the token came,
    // not that time ran out.
    const std::pair<const char*, const char*> cases[] = {
        {"⎕TPUT 5", "⊢99 ⎕TGET 5"},
        {"⎕TPUT 5⊣⎕TGET 6⊣⎕TPUT 6", "⊢99 ⎕TGET 5"},
    };
    for (const auto& [callback, wait] : cases) {
        answer_with(callback);
        os_post(window, poke{});
        EXPECT_EQ(run(wait), "5") << callback;
    }
    os_destroy_window(window);
}

TEST_F(events, fingers_and_dropped_names_reach_their_object) {
    if (os_display() == display::no_qt) GTEST_SKIP() << "built without Qt";
    // note adds the event number and the items after it to log, and answers 0.
    run("_←⎕FX'r←note m' 'log,←(2⊃m),∊2↓m ⋄ r←0' ⋄ _←'f'⎕WC'Form' 'F'(50 50)(400 400)('Coord' 'Pixel')");
    run("_←'f.b'⎕WC'Label' 'B'(10 10)(300 300) ⋄ _←'f'⎕WS'Event'(493 494 495 496 497)'note' ⋄ _←⎕DQ⍬");
    const window_id form = gui_object_hwnd(pock_lookup_object_name(u"f"));
    // Ends the touches with one that has no fingers, 50 ms after the last, so that the gesture
    // finishes. The log is rounded to two decimals, which makes a quarter turn 1.57.
    const auto log_of = [&](std::vector<touch> touches) { // on the label, which leaves them to the form
        run("log←⍬");
        touches.push_back({{}, touches.back().milliseconds + 50});
        for (const touch& now : touches) os_simulate_touch(form, now);
        os_dispatch_until_idle();
        return run("⍕0.01×⌊0.5+100×log");
    };
    // Fingers are given as x, y, but the log has y before x. Among its states 1 begins a gesture,
    // 0 goes on with it and 4 ends it; 5 is a gesture told in one message.
    const touch one{{{100, 100}}}, two{{{100, 100}, {200, 100}}};
    // A move of 3 pixels is still no gesture.
    EXPECT_EQ(log_of({one, {{{103, 100}}}}), R"("")");
    EXPECT_EQ(log_of({one, {{{100, 150}}}}), R"("494 1 100 100 0 0 494 0 150 100 0 0 494 4 150 100 0 0")");
    // The fingers part from 100 to 140 pixels around an unmoved centre, x 150 and y 100.
    EXPECT_EQ(log_of({one, two, {{{80, 100}, {220, 100}}}}),
              R"("493 1 100 150 100 0 493 0 100 150 140 0 493 4 100 150 140 0")");
    EXPECT_EQ(log_of({two, {{{150, 150}, {150, 50}}}}), R"("495 1 100 150 0 495 0 100 150 1.57 495 4 100 150 1.57")");
    EXPECT_EQ(log_of({one, two, one}), R"("496 5 100 150 100 0")");
    // The second finger is told as its distance from the first: 20 down and 40 to the left.
    EXPECT_EQ(log_of({one, {{{100, 100}, {60, 120}}, 900}}), R"("497 5 100 100 0 20 ¯40")");

    run("_←'f'⎕WS'Event' 'DropObjects' 1");
    os_send(form, msg::objects_dropped{{{U"one", U"two"}, {5, 5}, {.control = true}}});
    EXPECT_EQ(run("⎕DQ'f'"), R"(["f","DropObjects",["one","two"],-1,2])");
}

TEST_F(events, a_watcher_reads_them_and_leaves_them_as_they_are) {
    // Static, because the watcher's functions are plain ones without captures and can reach no
    // local variable.
    static std::vector<event_line> seen;
    constexpr static event_watcher watcher{
        [](object_number, gui_event::number, event_moment when) { return when != event_moment::in_queue; },
        [](const slot& item) { seen.push_back(evt_describe_item(item)); }};
    evt_watcher = &watcher;
    EXPECT_EQ(message({gui_event::cell_change, a, {0, 4, -1, 2}}, "'new'"), "[150,1,5,\"new\",\"\",0,3]");
    run("'bb'⎕WS'Event' 30 'f&'");
    EXPECT_TRUE(evt_signal_event({gui_event::select, b}));
    // Nothing is bound to this event, yet the watcher sees it, with action 0.
    EXPECT_FALSE(evt_signal_event({gui_event::timer, b}));
    run("⎕NQ'aa' 1001(2 2⍴⍳4)");
    // Taken away before the first ASSERT, which would leave the test and keep the watcher for
    // later tests.
    evt_watcher = nullptr;

    ASSERT_EQ(seen.size(), 5u); // the first when it was raised, and when the ⎕DQ came to it
    EXPECT_EQ(seen[0].object_name, U"#.aa");
    EXPECT_EQ(seen[0].object_type, U"Timer");
    EXPECT_EQ(seen[0].event_name, U"CellChange");
    EXPECT_EQ(seen[0].action, U"1");
    EXPECT_EQ(seen[0].parameters, (std::vector<std::u32string>{U"1 5  new    0 3"}));
    EXPECT_EQ(seen[1].id, seen[0].id);
    EXPECT_EQ(seen[2].action, U"#.f &");
    EXPECT_EQ(seen[3].action, U"0");
    EXPECT_TRUE(seen[4].made_by_nq);
    // The matrix is described row by row, one string for each.
    EXPECT_EQ(seen[4].parameters, (std::vector<std::u32string>{U" 1 2 ", U" 3 4 "}));
    EXPECT_TRUE(evt_is_queued(seen[4].id));
    // No ⎕DQ has taken the event from ⎕NQ, so it stays queued until it is discarded here.
    evt_discard_queued(seen[4].id);
    EXPECT_FALSE(evt_is_queued(seen[4].id));
}

TEST_F(events, the_event_viewer_records_what_its_settings_say) {
    const auto timer = std::size_t(gui_class::timer);
    // The filter is asked about a select just raised on each Timer. Watching #.aa with no flags
    // records aa alone; by thread it takes in bb, which shares the thread, and by class both, as
    // both are Timers. A watched name that no object has records neither.
    const struct {
        const char* about;
        bool a, b; // are recorded
        std::function<void()> set;
    } cases[] = {
        {"at first", true, true, [] {}},
        {"paused", false, false, [] { spy.paused = true; }},
        {"another moment", false, false, [] { spy.mode = event_moment::acted_on; }},
        {"another event", false, false, [] { spy.events[gui_event::select] = false; }},
        {"one object", true, false, [] { spy.flags = 0, spy.watched = u"#.aa"; }},
        {"its thread", true, true, [] { spy.flags = spy_settings::same_thread, spy.watched = u"#.aa"; }},
        {"one that has gone", false, false, [] { spy.flags = spy_settings::same_thread, spy.watched = u"#.cc"; }},
        {"its class", true, true, [] { spy.flags = spy_settings::by_class; }},
        {"other classes", false, false, [=] { spy.flags = spy_settings::by_class, spy.classes[timer] = false; }},
    };
    for (const auto& c : cases) {
        // Starts each case from the default settings, so that none depends on the one before.
        spy = {};
        c.set();
        EXPECT_EQ(spy_capture_filter(a, gui_event::select, event_moment::raised), c.a) << c.about;
        EXPECT_EQ(spy_capture_filter(b, gui_event::select, event_moment::raised), c.b) << c.about;
    }
    spy = {};
}
