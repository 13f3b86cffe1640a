// Who gets the keys where a desktop activates our windows by itself. Each does so at other moments; here we play it.
#include "platform/windows/pump.h"
#include "platform/windows/screen.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window_record.h"

#include <gtest/gtest.h>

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

  private:
    std::vector<window_id> opened;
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

} // namespace
} // namespace zalvor
