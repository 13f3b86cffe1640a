// Who gets the keys where a desktop activates our windows by itself. Each does so at other moments; here we play it.
#include "platform/windows/pump.h"
#include "platform/windows/screen.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window_record.h"

#include <gtest/gtest.h>

#include <map>
#include <sstream>

namespace zalvor {
namespace {

class WhoGetsKeys : public testing::Test {
  protected:
    std::string told; // of each key the window and the letter

    void SetUp() override {
        if (os_display() == display::no_qt) GTEST_SKIP() << "built without Qt";
        open('s');
    }
    void TearDown() override {
        for (const window_id window : opened) os_destroy_window(window);
    }

    window_id open(char name) {
        const window_plan plan{.kind = window_kind::plain, .place = {0, 0, 90, 90}, .visible = true};
        opened.push_back(os_create_window(plan, [this, name](message& m) {
            if (const auto* const press = m.as<msg::key_down>()) told += {name, char(press->text.front()), ' '};
            return m.pass();
        }));
        os_dispatch_until_idle();
        return opened.back();
    }
    window_id open_control(window_id in) {
        const window_plan plan{.kind = window_kind::plain, .parent = in, .place = {0, 0, 9, 9}, .visible = true};
        return os_create_window(plan, [](message& m) { return m.pass(); });
    }
    void act(window_id in, const std::function<void()>& callback) {
        os_push_procedure(in, [callback](message& m) { return m.is<msg::key_up>() ? callback(), 0 : m.pass(); });
        queue_input({.top_level = in, .what = msg::key_up{key::enter}});
        os_dispatch_until_idle();
    }
    void desktop_activates(window_id now) { // none: another program's
        if (const window_record* const window = find_window(now)) window->peer->activate();
        os_dispatch_until_idle();
        queue_input({.what = raw_input::activated{.now = now, .in_another_program = now == window_id::none}});
        os_dispatch_until_idle();
    }
    void type(char32_t letter, bool repeated = false) {
        queue_input({.top_level = loaded_backend()->active_window(),
                     .what = msg::key_down{.code = key::none, .text = {letter}, .repeated = repeated}});
    }

    std::vector<window_id> opened; // the session's first
};

TEST_F(WhoGetsKeys, TheFormThatAMenuOpensThoughTheOneThatWaitedIsActivated) {
    const window_id home = open('h');
    act(home, [&] {
        os_enable_window(home, false); // for as long as the menu's choice is carried out
        desktop_activates(window_id::none);
        desktop_activates(home);
        type('a');
        os_enable_window(home, true);
        open('c');
        type('b');
    });
    EXPECT_EQ(told, "ca cb ");
}

TEST_F(WhoGetsKeys, WhereHisActHasLedHimWhenTheKeyboardComesBackFromAMenu) {
    const window_id home = open('h');
    desktop_activates(home);
    act(home, [&] {
        queue_input({.what = raw_input::activated{}}); // the menu itself
        open('c');
        queue_input({.what = raw_input::activated{.now = home}});
        queue_input({.top_level = home, .what = msg::key_down{key::none, U"a"}});
    });
    EXPECT_EQ(told, "ca ");
}

TEST_F(WhoGetsKeys, NoOtherFormThanTheOneInWhichAKeyIsHeld) {
    const window_id home = open('h');
    type('a');
    type('a', true);
    act(home, [&] {
        type('a', true);
        type('b');
        open('c');
    });
    EXPECT_EQ(told, "ha ha cb ");
}

TEST_F(WhoGetsKeys, WhoeverTypesHereIsInNoOtherProgram) {
    act(open('h'), [&] {
        queue_input({.what = raw_input::activated{.now = window_id::none, .in_another_program = true}});
        EXPECT_TRUE(os_user_has_gone_on());
        type('a');
        EXPECT_FALSE(os_user_has_gone_on());
    });
}

TEST_F(WhoGetsKeys, TheOneThatIsHiddenForAMomentThoughAnotherIsActivated) {
    const os_answering nobody(place_id::none);
    const window_id other = open('o'), home = open('h');
    desktop_activates(home);
    os_hide_window(home);
    desktop_activates(other);
    type('a');
    os_show_window(home, false);
    EXPECT_TRUE(os_return_to_shown());
    os_dispatch_until_idle();
    EXPECT_EQ(told, "ha ");
}

TEST_F(WhoGetsKeys, TheOneBehindADialogThatHeHasClickedUnlessTheDialogStays) {
    os_press_may_wait = [](window_id) { return true; };
    for (const bool stays : {false, true}) {
        told.clear();
        const window_id home = open('h');
        act(home, [&] {
            os_enable_window(home, false);
            open('c');
        });
        os_simulate_click(home, {9, 9});
        os_dispatch_until_idle();
        type('a'); // the dialog is active still
        EXPECT_NE(place_of({.top_level = os_active_window(), .what = msg::close_asked{}}, window_id::none), os_here());
        EXPECT_EQ(stays && os_stays_before(os_here()), stays);
        os_enable_window(home, true);
        os_dispatch_until_idle();
        EXPECT_EQ(told, stays ? "ca " : "ha ");
    }
    os_press_may_wait = nullptr;
}

TEST_F(WhoGetsKeys, TheOneBeforeAFormThatClosesWhenItIsActiveNoMore) {
    act(open('h'), [&] {
        const window_id client = open('c');
        act(client, [&] {
            desktop_activates(window_id::none);
            type('a');
            os_destroy_window(client);
            type('b');
        });
    });
    EXPECT_EQ(told, "ha hb ");
}

TEST_F(WhoGetsKeys, ADialogThatHasOpenedWhileHeWasInAnotherProgram) {
    const window_id home = open('h');
    act(home, [&] {
        os_simulate_click(home, {9, 9});
        desktop_activates(window_id::none);
        os_enable_window(home, false);
        const window_id client = open('c');
        desktop_activates(home);
        EXPECT_EQ(os_active_window(), client);
    });
}

TEST_F(WhoGetsKeys, ADialogThatHasOpenedWhileHeWasInAWindowThatHasGoneSince) {
    const window_id other = open('o'), home = open('h');
    act(home, [&] {
        os_simulate_click(other, {9, 9});
        os_dispatch_until_idle();
        const window_id client = open('c');
        os_enable_window(home, false);
        os_destroy_window(other);
        desktop_activates(home);
        EXPECT_EQ(os_active_window(), client);
    });
}

TEST_F(WhoGetsKeys, WhoeverHasDoneSomethingAtAPlace) {
    const window_id home = open('h');
    const auto place = [&](auto what) { return place_of({.top_level = home, .what = what}, window_id::none); };
    for (const place_id act : {place(msg::key_down{}), place(msg::key_up{}), place(msg::mouse_up{}),
                               place(msg::close_asked{}), place(msg::files_dropped{}), place(msg::text_dropped{})})
        EXPECT_EQ(act, os_here());
    EXPECT_EQ(place(msg::mouse_move{}), place_id::none);
    EXPECT_FALSE(os_stays_before(os_here())) << "it lies behind no dialog";
    for (const window_id window : {home, opened.front()}) os_hide_window(window); // a box may be the only one left
    EXPECT_EQ(place_of({.what = msg::key_down{}}, window_id::none), os_here());
    EXPECT_EQ(place_of({.what = msg::mouse_move{}}, window_id::none), place_id::none);
}

// A step is the letter of a window, s for the session, and what happens to it: + it opens, - closes, < is hidden, >
// shows again, 0 is disabled, 1 enabled. The user clicks on it *, on another control in it ., or in a guest's window
// there :, and types a letter there ?. The desktop activates it !, or tells late @ that the program has; that does so
// by ^. Between ( and ) the program answers a key that he has pressed there. In the end he types one letter more.
TEST_F(WhoGetsKeys, WhoeverLivesThroughThis) {
    const os_answering nobody(place_id::none);
    for (const window_id other : os_top_level_windows())
        if (other != opened.front()) os_hide_window(other); // of earlier tests
    static bool is_at_work;                                 // what may close a dialog
    std::map<char, window_id> windows;
    char32_t letter;
    const std::function<void(std::istream&)> live = [&](std::istream& steps) {
        for (std::string step; steps >> step && step != ")";) {
            const window_id window = windows[step.front()];
            if (step == "away") desktop_activates(window_id::none);
            if (step == "return") os_return_to_shown();
            if (step == "refuse" && os_return_to_dialog()) os_activate(os_top_level_at(os_here()));
            if (step == "work" || step == "rest") is_at_work = step == "work";
            if (step.size() < 3) switch (step.back()) {
                case '+': windows[step.front()] = open(step.front()); break;
                case '-': os_destroy_window(window); break;
                case '<': os_hide_window(window); break;
                case '>': os_show_window(window, false); break;
                case '0':
                case '1': os_enable_window(window, step.back() == '1'); break;
                case '*': os_simulate_click(window, {9, 9}); break;
                case '.': os_simulate_click(open_control(window), {5, 5}); break;
                case ':': queue_input({.top_level = window, .what = raw_input::press_in_guest{window}}); break;
                case '?': queue_input({.top_level = window, .what = msg::key_down{key::none, {letter++}}}); break;
                case '!': desktop_activates(window); break;
                case '@': queue_input({.what = raw_input::activated{.now = window, .was_asked = true}}); break;
                case '^': os_activate(window); break;
                case '(': act(window, [&] { live(steps); }); break;
                }
        }
    };
    os_press_may_wait = [](window_id form) { return is_at_work && !os_is_enabled(form); };
    for (const auto& [life, keys] : std::initializer_list<std::pair<const char*, const char*>>{
             // a window goes, and he is back where he was
             {"h+ o+ h( c+ ) c-", "ha "},
             {"h+ h( away c+ c- )", "ha "},
             {"h+ h( h- ) h?", "sa sb "},
             {"h+ c+ h( c< )", "ha "},
             {"h+ o+ o- h<", "sa "},
             {"h+ h0 c+ c-", "sa "},
             {"h+ o+ h( c+ ) away c<", "oa "},
             {"h+ c+ c( o+ ) o( o- ? h^ )", "ha hb "},
             {"c+ h+ s0 c0 h! h( h< away c1 c^ )", "ca "},
             // it only hides
             {"h+ return", "ha "},
             {"h+ h< return", "sa "},
             {"h+ o+ h* h( h< o! ) h> return", "oa "},
             {"o+ h+ s0 o0 h< o1 o* h> return", "oa "},
             {"h+ o+ s0 h( c+ ) h< c( c- ) o! ? h> return h!", "oa hb "},
             {"o+ h+ s0 o0 h< away h> o!", "ha "},
             // the program is still at work, and he has gone on by himself
             {"h+ c+ h* c( h^ c^ )", "ha "},
             {"h+ c+ h* h( h. c^ )", "ha "},
             {"h+ h* h( c+ ) h*", "ha "},
             {"h+ h( c+ h! c^ )", "ha "},
             {"c+ h+ h* h( h* c^ )", "ca "},
             {"h+ o+ h( c+ ) c( o* c- h^ )", "oa "},
             {"o+ h+ h* o^ h@", "oa "},
             {"h+ away ? h* o+", "ha hb "},
             {"c+ h+ h! h( away h0 c^ h1 ) h! h?", "ha hb "},
             // a dialog
             {"h+ h( h0 c+ ) h: h!", "ca "},
             {"h+ h* h( h0 c+ ) c( work h* h1 ) refuse", "ha "},
             {"h+ h* h( h0 c+ ) c( work h* ) rest c( h! )", "ca "},
             {"h+ o+ h( h0 o0 c+ ) c( work h* o* ) refuse", "ca "},
             {"h+ o+ h( h0 c+ ) c( work h* ) o( o^ ) h1", "ha "},
             {"h+ h* h( h0 c+ ) work h* c^ h1", "ha "},
             {"h+ h* h( h0 c+ ) work h* o+ h1", "oa "},
             {"c+ o+ h+ s0 c0 o0 h! work h( h< o1 o! o0 c1 c^ )", "ca "},
             {"h+ c+ h* s* s< refuse", "ca "},
         }) {
        windows = {{'s', opened.front()}};
        desktop_activates(opened.front());
        letter = 'a';
        is_at_work = false;
        std::istringstream steps(life);
        live(steps);
        os_dispatch_until_idle();
        type(letter);
        os_dispatch_until_idle();
        EXPECT_EQ(told, keys) << life;
        TearDown();
        opened.clear();
        told.clear();
        open('s');
    }
    os_press_may_wait = nullptr;
}

} // namespace
} // namespace zalvor
