// Who gets the keys where a desktop activates our windows by itself. Each does so at other moments; here we play it.
#include "codes/event.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/event_watching.h"
#include "gui/events/lost_control.h"
#include "gui/events/session_events.h"
#include "gui/events/signalling.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_windows.h"
#include "platform/windows/pump.h"
#include "platform/windows/screen.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window_record.h"
#include "runtime/clocks.h"
#include "runtime/text/utf.h"
#include "spaces/wsinit.h"
#include "typed_line.h"

#include <gtest/gtest.h>

#include <map>
#include <sstream>

namespace zalvor {
namespace {

// Plays the user and the desktop on real windows and records who hears each key. Windows go by one
// letter: open makes one whose procedure adds its name, the letter and a space to told, so "ca cb
// " means that c got a and then b. type and queue_input only fill the queue;
// os_dispatch_until_idle delivers. A test can therefore change the windows between the moment a
// key is pressed and the moment it is handed out. The first window opened plays the session and is
// named s.
class WhoGetsKeys : public testing::Test {
  protected:
    std::string told; // of each key the window and the letter

    void SetUp() override {
        // The skip returns before the session's window opens, so opened is empty and TearDown has
        // nothing to destroy.
        if (os_display() == display::no_qt) GTEST_SKIP() << "built without Qt";
        open('s');
    }
    void TearDown() override {
        // A window that a test has destroyed by itself is still listed, so its id is given to
        // os_destroy_window a second time here.
        for (const window_id window : opened) os_destroy_window(window);
    }

    // Dispatches before it returns, so keys typed earlier may be handed out inside this call.
    // Without comes_forward the window is created invisible and shown only afterwards, which is
    // the ~ of the lives below.
    window_id open(char name, bool comes_forward = true) {
        const window_plan plan{.kind = window_kind::plain, .place = {0, 0, 90, 90}, .visible = comes_forward};
        opened.push_back(os_create_window(plan, [this, name](message& m) {
            // Needs a key that has text, since front() is taken without a check. The message is
            // passed on after it is noted.
            if (const auto* const press = m.as<msg::key_down>()) told += {name, char(press->text.front()), ' '};
            return m.pass();
        }));
        os_show_window(opened.back(), false);
        os_dispatch_until_idle();
        return opened.back();
    }
    // The control is not listed in opened and its procedure records nothing, so a letter only
    // shows up under the name of a window made by open.
    window_id open_control(window_id in) {
        const window_plan plan{.kind = window_kind::plain, .parent = in, .place = {0, 0, 9, 9}, .visible = true};
        return os_create_window(plan, [](message& m) { return m.pass(); });
    }
    // Runs the callback as the program's answer to something he did in the window: the release of
    // Enter is queued, and a procedure pushed on the window calls the callback when it arrives.
    // What the callback opens, hides or activates thus happens while his act is being answered,
    // and dispatching inside it is nested in the outer dispatch. The procedure is not taken off
    // again, so it keeps its own copy of the callback.
    void act(window_id in, const std::function<void()>& callback) {
        os_push_procedure(in, [callback](message& m) { return m.is<msg::key_up>() ? callback(), 0 : m.pass(); });
        queue_input({.top_level = in, .what = msg::key_up{key::enter}});
        os_dispatch_until_idle();
    }
    // Works in two steps, as the activation of the platform's window and the message that tells of
    // it are separate things. With none no window is found, and only the message is queued.
    void desktop_activates(window_id now) { // none: another program's
        if (const window_record* const window = find_window(now)) window->peer->activate();
        os_dispatch_until_idle();
        queue_input({.what = raw_input::activated{.now = now, .in_another_program = now == window_id::none}});
        os_dispatch_until_idle();
    }
    // The key is addressed to the window that is active when it is typed, and nothing is
    // dispatched. Where a test goes on to open or hide a window, the key is still waiting and may
    // have to go elsewhere.
    void type(char32_t letter, bool repeated = false) {
        queue_input({.top_level = loaded_backend()->active_window(),
                     .what = msg::key_down{.code = key::none, .text = {letter}, .repeated = repeated}});
    }

    std::vector<window_id> opened; // the session's first
};

TEST_F(WhoGetsKeys, TheFormThatAMenuOpensThoughTheOneThatWaitedIsActivated) {
    const window_id home = open('h');
    // While h is disabled the desktop goes to another program and back to h, where a is typed.
    // Only then does c open, and b follows. Both letters belong to c, because his act in h has led
    // there.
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
        // The word that h is active again comes after c has opened, and the key is even addressed
        // to h. It still goes to c, the form that his act has opened.
        queue_input({.what = raw_input::activated{.now = home}});
        queue_input({.top_level = home, .what = msg::key_down{key::none, U"a"}});
    });
    EXPECT_EQ(told, "ca ");
}

TEST_F(WhoGetsKeys, NoOtherFormThanTheOneInWhichAKeyIsHeld) {
    const window_id home = open('h');
    type('a');
    type('a', true);
    // Three times a is typed, but it is told only twice. The last is a repeat of the key held in h
    // and is still queued when c opens, so neither window is told of it. The fresh b goes to c.
    act(home, [&] {
        type('a', true);
        type('b');
        open('c');
    });
    EXPECT_EQ(told, "ha ha cb ");
}

TEST_F(WhoGetsKeys, WhoeverTypesHereIsInNoOtherProgram) {
    act(open('h'), [&] {
        // Nothing is dispatched between these lines, so the answer must come from what is queued:
        // first the departure to another program, then the letter that shows him to be back.
        queue_input({.what = raw_input::activated{.now = window_id::none, .in_another_program = true}});
        EXPECT_TRUE(os_user_has_gone_on());
        type('a');
        EXPECT_FALSE(os_user_has_gone_on());
    });
}

TEST_F(WhoGetsKeys, TheOneThatIsHiddenForAMomentThoughAnotherIsActivated) {
    // place_id::none stands for no act, so what follows is not the program's answer to anything he
    // did.
    const os_answering nobody(place_id::none);
    const window_id other = open('o'), home = open('h');
    desktop_activates(home);
    os_hide_window(home);
    desktop_activates(other);
    // o is active as he types, but the letter is not dispatched until h shows again and
    // os_return_to_shown has gone back to it.
    type('a');
    os_show_window(home, false);
    EXPECT_TRUE(os_return_to_shown());
    os_dispatch_until_idle();
    EXPECT_EQ(told, "ha ");
}

TEST_F(WhoGetsKeys, TheOneBehindADialogThatHeHasClickedUnlessTheDialogStays) {
    // Lets a press on whatever window wait, here the click on the disabled h. The hook is global
    // and would outlast the test, hence the reset at the end.
    os_press_may_wait = [](window_id) { return true; };
    for (const bool stays : {false, true}) {
        told.clear();
        const window_id home = open('h');
        // h opens c and stays disabled behind it, which makes c its dialog.
        act(home, [&] {
            os_enable_window(home, false);
            open('c');
        });
        os_simulate_click(home, {9, 9});
        os_dispatch_until_idle();
        type('a'); // the dialog is active still
        // Asking the active dialog to close would be an act at another place than the latest one,
        // which is the click on h.
        EXPECT_NE(place_of({.top_level = os_active_window(), .what = msg::close_asked{}}, window_id::none), os_here());
        // The && makes the call in the second round only, and the call itself changes what
        // follows: after it c keeps the letter when h is enabled again, without it the letter
        // follows the click to h.
        EXPECT_EQ(stays && os_stays_before(os_here()), stays);
        os_enable_window(home, true);
        os_dispatch_until_idle();
        EXPECT_EQ(told, stays ? "ca " : "ha ");
    }
    os_press_may_wait = nullptr;
}

TEST_F(WhoGetsKeys, TheOneThatHisActOpensBehindADialog) {
    // Here only a disabled form lets a press wait.
    os_press_may_wait = [](window_id form) { return !os_is_enabled(form); };
    const window_id other = open('o'), home = open('h');
    os_simulate_click(home, {9, 9});
    act(home, [&] {
        os_enable_window(home, false);
        open('c');
        os_enable_window(home, true);
        // The program's own activation has the last word: o becomes active although c opened
        // later, as the answer to his act in h.
        os_activate(other);
    });
    EXPECT_EQ(os_active_window(), other);
    os_press_may_wait = nullptr;
}

TEST_F(WhoGetsKeys, TheOneBeforeAFormThatClosesWhenItIsActiveNoMore) {
    // The acts are nested: c opens as the answer to an act in h and closes as the answer to one in
    // c itself. He types a while another program is active and b after c is destroyed; both end at
    // h, the form before it.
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
        // He clicks on h and leaves, and while he is away h is disabled and c opens. When the
        // desktop activates h on his return, the disabled form must hand over to its dialog.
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
        // His latest click is on o, though the act being answered is in h. o is destroyed before
        // the desktop activates h, so that click leads nowhere any more, and the dialog c gets the
        // keyboard.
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
    // The message names its window itself; the second argument serves messages that name none, as
    // in the test with the ten thousand clicks.
    const auto place = [&](auto what) { return place_of({.top_level = home, .what = what}, window_id::none); };
    // The list is complete before the loop begins, so the seven results are compared with one
    // latest place: acts of different kinds in the same window share it.
    for (const place_id act :
         {place(msg::key_down{}), place(msg::key_up{}), place(msg::mouse_down{}), place(msg::mouse_up{}),
          place(msg::close_asked{}), place(msg::files_dropped{}), place(msg::text_dropped{})})
        EXPECT_EQ(act, os_here());
    // Moving the mouse is no act and has no place.
    EXPECT_EQ(place(msg::mouse_move{}), place_id::none);
    EXPECT_FALSE(os_stays_before(os_here())) << "it lies behind no dialog";
    EXPECT_FALSE(os_is_typed_since_act(place_id::none)) << "nobody acts";
    const window_id gone = open('g', false);
    os_destroy_window(gone);
    // Even a message that counts as an act has no place once its window is gone.
    EXPECT_EQ(place_of({.top_level = gone, .what = msg::key_up{}}, window_id::none), place_id::none);
    for (const window_id window : {home, opened.front()}) os_hide_window(window); // a box may be the only one left
    EXPECT_EQ(place_of({.what = msg::key_down{}}, window_id::none), os_here());
    EXPECT_EQ(place_of({.what = msg::mouse_move{}}, window_id::none), place_id::none);
}

TEST_F(WhoGetsKeys, TheFormThatHisControlHasMovedTo) {
    const window_id control = open_control(open('h'));
    os_simulate_click(control, {5, 5});
    os_dispatch_until_idle();
    // The control remains the same window and only its parent changes. After the second click the
    // letter must go to the form in which it lies now, the session, and not to h, where he clicked
    // on it first.
    os_set_parent(control, opened.front());
    os_simulate_click(control, {5, 5});
    os_dispatch_until_idle();
    type('a');
    os_dispatch_until_idle();
    EXPECT_EQ(told, "sa ");
}

TEST_F(WhoGetsKeys, WhoeverHasClickedTenThousandTimesSince) {
    const window_id home = open('h');
    const place_id first = os_here();
    // The presses fall on s and h in turn, so that each is at another window than the one before.
    // The last i is 9,999, which is odd, so the latest place is at h, while the first one no
    // longer names a window.
    for (int i = 0; i < 10'000; ++i) place_of({.what = msg::mouse_down{}}, i % 2 == 0 ? opened.front() : home);
    EXPECT_EQ(os_top_level_at(first), window_id::none) << "it is forgotten";
    EXPECT_EQ(os_top_level_at(os_here()), home);
}

// A step is the letter of a window, s for the session, and what happens to it: + it opens, ~ or stays behind, - closes,
// < is hidden, > shows again, 0 is disabled, 1 enabled, /s is docked in s. The user clicks on it *, on another control
// in it ., or in a guest's window there :, and types a letter there ?. The desktop activates it !, or tells late @ that
// the program has; that does so by ^. Between ( and ) the program answers a key that he has pressed there. In the end
// he types one letter more.
TEST_F(WhoGetsKeys, WhoeverLivesThroughThis) {
    const os_answering nobody(place_id::none);
    for (const window_id other : os_top_level_windows())
        if (other != opened.front()) os_hide_window(other); // of earlier tests
    // Static, because the hook is a lambda without captures.
    static bool is_at_work;                                 // what may close a dialog
    std::map<char, window_id> windows;
    char32_t letter;
    // Plays steps up to a closing parenthesis or the end of the text. A ( calls live again on the
    // same stream from inside act, so the nested call uses up the steps through its ) and the
    // outer one goes on behind it. In "h+ h( c+ ) c-" the window c opens while h answers a key,
    // and closes when that answer is over.
    const std::function<void(std::istream&)> live = [&](std::istream& steps) {
        for (std::string step; steps >> step && step != ")";) {
            // The lookup adds an empty entry for a letter not met before, such as the a of away;
            // those steps make no use of it.
            const window_id window = windows[step.front()];
            // Whole words are steps too: away takes him to another program, return calls
            // os_return_to_shown, and refuse activates the window of his latest act if
            // os_return_to_dialog agrees. Between work and rest a press on a disabled window may
            // wait.
            if (step == "away") desktop_activates(window_id::none);
            if (step == "return") os_return_to_shown();
            if (step == "refuse" && os_return_to_dialog()) os_activate(os_top_level_at(os_here()));
            if (step == "work" || step == "rest") is_at_work = step == "work";
            if (step.size() == 3 && step[1] == '/') os_set_parent(window, windows[step.back()]);
            // The words are longer than two characters and do not get here, so the last character
            // alone can decide.
            if (step.size() < 3) switch (step.back()) {
                case '+':
                case '~': windows[step.front()] = open(step.front(), step.back() == '+'); break;
                case '-': os_destroy_window(window); break;
                case '<': os_hide_window(window); break;
                case '>': os_show_window(window, false); break;
                case '0':
                case '1': os_enable_window(window, step.back() == '1'); break;
                case '*': os_simulate_click(window, {9, 9}); break;
                case '.': os_simulate_click(open_control(window), {5, 5}); break;
                case ':': queue_input({.top_level = window, .what = raw_input::press_in_guest{window}}); break;
                // Takes the next letter, so that the keys of one life can be told apart; the one
                // typed at the very end continues the row.
                case '?': queue_input({.top_level = window, .what = msg::key_down{key::none, {letter++}}}); break;
                case '!': desktop_activates(window); break;
                // Only the message is queued; unlike with !, the platform's window is not
                // activated.
                case '@': queue_input({.what = raw_input::activated{.now = window, .was_asked = true}}); break;
                case '^': os_activate(window); break;
                case '(': act(window, [&] { live(steps); }); break;
                }
        }
    };
    os_press_may_wait = [](window_id form) { return is_at_work && !os_is_enabled(form); };
    // In "h+ o+ h( c+ ) c-" the act in h opens c, c closes, and the final a goes to h although o
    // opened after it. In "h+ h( h- ) h?" the window closes itself: a is addressed to a window
    // that is gone and reaches s, as does the final b. In "h+ h* h( h0 c+ ) c( work h* h1 ) refuse
    // c?" the a typed in c stays there, and the final b goes to h, which he has clicked on.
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
             {"h+ h. h< away", "sa "},
             {"h+ s( o+ ) h* h/s", "sa "},
             // it only hides
             {"h+ return", "ha "},
             {"h+ h< return", "sa "},
             {"h+ o+ h* h( h< o! ) h> return", "oa "},
             {"o+ h+ s0 o0 h< o1 o* h> return", "oa "},
             {"h+ o+ s0 h( c+ ) h< c( c- ) o! ? h> return h!", "oa hb "},
             {"o+ h+ s0 o0 h< away h> o!", "ha "},
             {"h+ h< h! o+ h> return o*", "oa "},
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
             {"c+ o~ h+ h* o( c^ )", "ca "},
             {"h+ o~ o0 h* o? o!", "hb "},
             {"c~ h+ c?", "ca hb "},
             // a dialog
             {"h+ h( h0 c+ ) h: h!", "ca "},
             {"h+ h* h( h0 c+ ) c( work h* h1 ) refuse c?", "ca hb "},
             {"h+ h* h( h0 c+ ) c( work h* ) rest c( h! )", "ca "},
             {"h+ o+ h( h0 o0 c+ ) c( work h* o* ) refuse", "ca "},
             {"h+ o+ h( h0 c+ ) c( work h* ) o( o^ ) h1", "ha "},
             {"h+ h* h( h0 c+ ) work h* c^ h1", "ha "},
             {"h+ h* h( h0 c+ ) work h* o+ h1", "oa "},
             {"c+ o+ h+ s0 c0 o0 h! work h( h< o1 o! o0 c1 c^ )", "ca "},
             {"h+ c+ h* s* s< refuse", "ca "},
         }) {
        windows = {{'s', opened.front()}};
        // Each life begins with the session active, the letter a and no work going on, so the rows
        // do not depend on their order.
        desktop_activates(opened.front());
        letter = 'a';
        is_at_work = false;
        std::istringstream steps(life);
        live(steps);
        os_dispatch_until_idle();
        type(letter);
        os_dispatch_until_idle();
        EXPECT_EQ(told, keys) << life;
        // TearDown destroys the windows of this life but leaves them in the list, hence the clear.
        // The session opened for the next life is destroyed by the fixture if there is none.
        TearDown();
        opened.clear();
        told.clear();
        open('s');
    }
    os_press_may_wait = nullptr;
}

// A program has the form f with the fields a, b and c, a tall button n, and the default button ok, which ends its ⎕DQ.
// make'g' makes another one, with a, b and ok. F5 in a field calls `new`, as n does.
class WhoGetsKeysOfAProgram : public testing::Test {
  protected:
    // The program queues this event with ⎕NQ't' 1002, and the watcher takes it as the sign for his
    // next turn.
    static constexpr gui_event::number his_turn{1002};
    // The turns still to be played, divided by semicolons. Static, as the watcher captures nothing
    // and calls he_acts without an object.
    static inline std::istringstream turns;

    void SetUp() override {
        if (os_display() == display::no_qt) GTEST_SKIP() << "built without Qt";
        for (const window_id other : os_top_level_windows()) os_hide_window(other); // of earlier tests
        evt_ws_event(ws_event::initialised);
        // Looks at the moment as well as the number, so that the event plays a turn only when it
        // is reported as coming from ⎕NQ. The watcher is static because evt_watcher keeps its
        // address after SetUp has returned.
        constexpr static event_watcher watcher{[](object_number, gui_event::number event, event_moment when) {
                                                   if (event == his_turn && when == event_moment::from_nq) he_acts();
                                                   return false;
                                               },
                                               nullptr};
        evt_watcher = &watcher;
    }
    void TearDown() override {
        // These are global and would otherwise still be set in the tests that follow.
        evt_watcher = nullptr;
        os_press_may_wait = nullptr;
        os_is_of_a_program = nullptr;
        os_awaits_more = nullptr;
    }

    static object_number named(const std::string& name) { return pock_lookup_object_name(utf16_from_utf8(name)); }

    // Up to the next semicolon. He clicks on a control*, presses a Key, or types letters: those behind a ~ when he has
    // long seen what has happened. Or he goes away to another program, or the Timer t calls `late`.
    static void he_acts(bool before_the_wait = false) {
        // Steps are looked up here before they are taken for letters: Tab is one key, but kx would
        // be two presses. Home and F5 carry no text.
        static const std::map<std::string, msg::key_down> keys{{"Enter", {key::enter, U"\r"}},
                                                               {"Tab", {key::tab, U"\t"}},
                                                               {"BackTab", {key::tab, U"\t", {.shift = true}}},
                                                               {"Space", {key::space, U" "}},
                                                               {"Home", {.code = key::home}},
                                                               {"F5", {.code = key::f5}}};
        // Read once, at the start of the turn: his keys go to the window that he has before him
        // now, even if another opens before they arrive. Only a click changes it, and only to a
        // form that is enabled.
        window_id active = loaded_backend()->active_window();
        const auto press = [&](const msg::key_down& key) { queue_input({.top_level = active, .what = key}); };
        std::string turn;
        // When no turn is left the text is empty, and he does nothing.
        std::getline(turns, turn, ';');
        std::istringstream steps(turn);
        for (std::string step; steps >> step;)
            if (step == "late") {
                // In the first turn no ⎕DQ is running yet, so the clicks and keys before `late`
                // are dispatched here; otherwise the Timer's event would overtake them.
                if (before_the_wait) os_dispatch_until_idle();
                const os_answering nobody(place_id::none);
                evt_signal_event({gui_event::timer, named("t")});
            } else if (step == "away") {
                queue_input({.what = raw_input::activated{.in_another_program = true}});
            } else if (step.back() == '*') {
                const window_id control = gui_object_hwnd(named(step.substr(0, step.size() - 1)));
                // Nine pixels from the left and nine from the bottom. In a form with 300 pixels
                // inside that is 291, well below ok, which ends at 160 + 24 = 184, so f* hits the
                // bare form.
                os_simulate_click(control, {9, os_client_rect(control).height() - 9});
                if (os_is_enabled(os_top_level(control))) active = os_top_level(control);
            } else if (step.front() == '~') {
                // The key is signalled straight to the form of his latest act, with a time 600 ms
                // ahead, as if he had paused that long. Only one letter behind the ~ is used.
                constexpr double long_ms = 600;
                const object_number form = gui_object_of_window(os_top_level_at(os_here()));
                evt_signal_event({gui_event::key_press, form, {step[1], 0, 0, 0, rt_elapsed_ms() + long_ms}});
            } else if (const auto key = keys.find(step); key != keys.end()) {
                press(key->second);
            } else {
                for (const char letter : step) press({key::none, {char32_t(letter)}});
            }
    }

    // The texts, and the forms that show: the foremost last, and then who has the keyboard if it is another one. A ?
    // stands at the end while text would wait for a field.
    static std::string outcome() {
        std::string all, forms;
        // Names fields that many of the programs never make; they yield no text and are left out,
        // as empty ones are.
        for (const std::string field : {"f.a", "f.b", "f.c", "g.a", "g.b", "h.a", "h.b"})
            if (const std::string text = utf8_from_utf32(os_text(gui_object_hwnd(named(field)))); !text.empty())
                all += field + "=" + text + " ";
        const auto name_of = [](window_id form) {
            const std::string name = utf8_from_utf16(pock_object_space_name(gui_object_of_window(form)));
            // The min keeps substr from throwing where the name is shorter than two characters.
            return name.substr(std::min<std::size_t>(name.size(), 2)); // behind #.
        };
        for (const window_id form : os_top_level_windows())
            if (os_is_showing(form)) forms += name_of(form);
        // With f and g showing and g foremost, the text ends in fg if g has the keyboard, in fg!f
        // if f has it, and in fg! if no form does.
        const std::string active = name_of(os_active_window());
        if (active.empty() || !forms.ends_with(active)) forms += "!" + active;
        return all + forms + (evt_seconds_for_lost_field() > 0 ? "?" : "");
    }
};

// The program calls `he` when he has his next turn, and some moments before that to look: a busy machine may take one.
// What waits for a form is `dialog`, and `brief` until a Timer ends it.
TEST_F(WhoGetsKeysOfAProgram, WhoeverUsesIt) {
    // make builds a form on which event 1001 and the button ok have the action 1, which ends the
    // ⎕DQ that waits for it. `he` pauses three times for 3 ms and then queues 1002; `wait` gives
    // him that turn and waits for a form, and `end` waits until the Timer s fires after 20 ms.
    // `key` lets keys through with 1, except that F5 calls `new` instead.
    constexpr const char* begin[] = {
        "key←{'F5'≢3⊃⍵:1 ⋄ new 0} ⋄ field←{0⊣⍺⎕WC'Edit' ''(⍵ 10)(24 200)('Event' 'KeyPress' 'key')}",
        "make←{_←⍵⎕WC'Form' ''(0 0)(300 300)('Coord' 'Pixel')('Event' 1001 1) ⋄ _←(⍵∘,¨'.a' '.b' '.c')field¨10 40 70"
        " ⋄ 0⊣(⍵,'.ok')⎕WC'Button' 'OK'(160 10)(24 200)('Default' 1)('Event' 'Select' 1)}",
        "_←make'f' ⋄ _←'f.n'⎕WC'Button' 'New'(100 10)(50 200)('Event' 'Select' 'new')",
        "_←'t'⎕WC'Timer' 0('Event' 'Timer' 'late') ⋄ _←'s'⎕WC'Timer' 20('Active' 0)('Event' 'Timer' 1)",
        "_←'z'⎕WC'Timer' 5000('Event' 'Timer' 1)", // ends a ⎕DQ that nothing else does
        "he←{_←⎕DL¨3⍴0.003 ⋄ ⎕NQ't' 1002} ⋄ wait←{_←he⍬ ⋄ ⎕DQ,¨⍵,'z'} ⋄ dialog←{_←make⍵ ⋄ wait⍵}",
        "brief←{_←make⍵ ⋄ end⍵} ⋄ end←{s.Active←1 ⋄ _←⎕DQ,¨⍵'s' ⋄ s.Active←0}",
    };
    // A row has the program, his turns and the outcome. In the first he clicks on f.a and types k;
    // `late` then disables f.a and gives him the next turn. His x comes before he can have seen
    // that and lands in no field. After a click on f.c the y goes there, and Enter presses ok.
    // Time matters with the button n: when it is disabled under him, an x at once is dropped, but
    // ~x, long after, goes to the field he used before and gives "f.a=kx f".
    for (const auto& [program, steps, expected] : std::initializer_list<std::array<const char*, 3>>{
             // his field has gone: he types on before he can see it, or long after
             {"late←{f.a.Active←0 ⋄ _←he⍬}", "f.a* k late ; x f.c* y Enter", "f.a=k f.c=y f"},
             {"late←{f.a.Active←0 ⋄ _←he⍬}", "f.a* k late ; ~x f.c* y Enter", "f.a=k f.c=y f"},
             {"_←'f.g'⎕WC'Grid'(1 1⍴⊂'')(200 10)(60 200) ⋄ late←{f.g.Active←0 ⋄ _←he⍬}", "f.g* late ; ~x f.c* y Enter",
              "f.c=y f"},
             {"late←{f.a.Active←0 ⋄ s.Active←1 ⋄ _←he⍬} ⋄ s.onTimer←'soon' ⋄ soon←{s.Active←0 ⋄ f.a.Active←1}",
              "f.a* k Home late ; x Enter", "f.a=xk f"},
             {"key←{'x'≢⊃3⊃⍵:1 ⋄ f.a.Active←0 ⋄ 1}", "f.a* k x y f.ok*", "f.a=k f"},
             {"f.onMouseDown←'new' ⋄ new←{f.b.Active←0 ⋄ 0}", "f.b* k f* Tab x Enter", "f.b=k f.c=x f"},
             {"look←{f.b.Active←0 ⋄ 1} ⋄ f.a.onChange←'look'", "f.a* k Tab x Enter", "f.a=k f.c=x f"},
             {"look←{f.a.Active←0 ⋄ 1} ⋄ f.b.onChange←'look'", "f.b* k BackTab x Enter", "f.b=k f.c=x f"},
             {"f.(b c).Active←0 ⋄ new←{f.a.Active←0 ⋄ _←he⍬ ⋄ 0} ⋄ late←{f.a.Active←1}", "f.a* k F5 x Enter ; late",
              "f.a=kx f"},
             {"late←{f.c.Active←0 ⋄ ⎕NQ'f' 1001}", "f.a* k late", "f.a=k f"},
             {"f.onKeyPress←'own' ⋄ own←{f.b.Text,←'+' ⋄ _←⎕NQ'f' 1001 ⋄ 0} ⋄ late←{f.a.Active←0 ⋄ _←he⍬}",
              "f.a* k late ; x", "f.a=k f.b=+ f?"},
             // a button
             {"late←{f.n.Active←0 ⋄ _←he⍬} ⋄ new←{0}", "f.a* k f.n* late ; x Enter", "f.a=k f"},
             {"late←{f.n.Active←0 ⋄ _←he⍬} ⋄ new←{0}", "f.a* k f.n* late ; ~x Enter", "f.a=kx f"},
             {"new←{f.b.Text,←'+' ⋄ _←⎕EX'f.n' ⋄ _←'f.n'⎕WC'Button' 'New'(100 10)(50 200)('Event' 'Select' 'new') ⋄ 0}",
              "f.n* Space f.ok*", "f.b=++ f"},
             // it comes back
             {"_←make'g' ⋄ new←{g.a.Active←0 ⋄ g.a.Active←1 ⋄ 0}", "f.a* g.a* k F5 x Enter", "g.a=kx fg"},
             {"new←{f.Visible←0 ⋄ _←he⍬ ⋄ 0} ⋄ late←{f.a.Active←0 ⋄ f.Visible←1 ⋄ _←he⍬}", "f.a* k F5 ; late ; x Enter",
              "f.a=k f.b=x f"},
             {"new←{f.Visible←0 ⋄ _←he⍬ ⋄ 0} ⋄ late←{f.Visible←1 ⋄ _←he⍬ ⋄ ⎕NQ'f' 1001}", "f.a* k F5 ; away late",
              "f.a=k f!"},
             {"late←{f.Visible←0 ⋄ f.Visible←1 ⋄ _←he⍬ ⋄ ⎕NQ'f' 1001}", "f.a* k away late", "f.a=k f!?"},
             {"f.onMouseDown←'new' ⋄ late←{f.a.Active←0 ⋄ f.a.Active←1 ⋄ _←he⍬} ⋄ new←{f.a.Active←0 ⋄ _←he⍬ ⋄ 0}",
              "f.a* k late ; f* ; x Enter", "f.a=k f.b=x f"},
             {"f.onMouseDown←'new' ⋄ late←{f.a.Active←0 ⋄ f.a.Active←1 ⋄ _←he⍬} ⋄ new←{f.c.Active←0 ⋄ _←he⍬ ⋄ _←⎕DL "
              "0.001 ⋄ f.a.Active←0 ⋄ 0}",
              "f.a* k late ; f* ; x f.ok*", "f.a=k f"},
             // it is made anew
             {"new←{_←⎕EX'f.a' ⋄ _←'f.a'⎕WC'Edit' 'old'(10 10)(24 200) ⋄ 0}", "f.a* k F5 x Enter", "f.a=oldx f"},
             {"new←{_←⎕EX'f.a' ⋄ _←'f.a'⎕WC'Button' 'old'(10 10)(24 200) ⋄ 0}", "f.a* k F5 x Enter", "f.a=old f.b=x f"},
             {"new←{again 0} ⋄ again←{_←make'f' ⋄ f.b.Text←'old' ⋄ 0}", "f.b* k F5 y Enter", "f.b=oldy f"},
             {"f.ok.onSelect←'again' ⋄ again←{_←make'f' ⋄ f.b.Text←'old' ⋄ 0}", "f.b* k Enter y Enter",
              "f.a=y f.b=old f"},
             {"_←make'g' ⋄ new←{again 0} ⋄ again←{make'f'}", "f.b* k g.a* F5 y Enter", "f.a=y gf"},
             {"_←make'g' ⋄ key←{'x'≡⊃3⊃⍵:gone 0 ⋄ 'F5'≡3⊃⍵:make'f' ⋄ 1} ⋄ gone←{_←⎕EX'f' ⋄ _←he⍬ ⋄ 0}",
              "f.b* x ; g.a* F5 y Enter", "f.a=y gf"},
             {"new←{f.Visible←0 ⋄ _←make'g' ⋄ g.ok.onSelect←'ok' ⋄ 0} ⋄ ok←{g.Visible←0 ⋄ f.Visible←1}",
              "f.b* k Home F5 x Enter y Enter", "f.b=yk g.a=x f?"},
             // forms that open
             {"_←make¨'ghi' ⋄ (g h i).Visible←0 ⋄ new←{h.Visible←1 ⋄ g.Visible←1 ⋄ i.Visible←1 ⋄ 0}",
              "f.a* k F5 x Enter", "f.a=k fhgi"},
             {"new←{_←make¨'ghijk' ⋄ _←⎕EX'k' ⋄ h.Active←0 ⋄ i.Visible←0 ⋄ j.State←1 ⋄ 0}", "f.a* k F5 x Enter",
              "f.a=k g.a=x fhjg"},
             {"_←make'g' ⋄ new←{g.Visible←1 ⋄ 0}", "f.a* k F5 x Enter", "f.a=kx gf"},
             {"_←make¨'gh' ⋄ g.Visible←0 ⋄ new←{g.Visible←1 ⋄ 0}", "h.a* k F5 h.b* y Enter", "h.a=k h.b=y gfh"},
             {"late←{make'g'}", "f.a* k late x Enter", "f.a=kx fg!f"},
             {"f.Visible←0 ⋄ late←{_←make'g' ⋄ _←he⍬ ⋄ 0}", "late ; x Enter", "g.a=x g"},
             // dialogs that stay open
             {"new←{_←dialog'g' ⋄ _←dialog'h' ⋄ _←he⍬ ⋄ 0}", "f.a* k F5 ; x Enter ; z Enter ; y Enter",
              "f.a=ky g.a=x h.a=z ghf"},
             {"new←{_←dialog'g' ⋄ _←make'h' ⋄ _←⎕DQ,¨'hfz' ⋄ _←he⍬ ⋄ 0}", "f.a* k F5 ; x Enter z Enter ; y Enter",
              "f.a=k g.a=x h.a=zy fgh"},
             {"new←{_←brief'g' ⋄ _←brief'h' ⋄ _←he⍬ ⋄ 0}", "f.a* k F5 x ; y Enter", "f.a=ky g.a=x ghf"},
             {"new←{_←brief'g' ⋄ _←⎕EX'f.a' ⋄ _←brief'h' ⋄ _←he⍬ ⋄ 0}", "f.a* k F5 x ; y Enter", "g.a=xy fhg?"},
             {"new←{_←make'h' ⋄ _←he⍬ ⋄ _←brief'g' ⋄ _←⎕EX'g' ⋄ _←end'h' ⋄ _←he⍬ ⋄ 0}", "f.a* k F5 ; ; y Enter",
              "f.a=ky hf"},
             {"new←{_←make'g' ⋄ _←he⍬ ⋄ _←end'g' ⋄ _←⎕NQ't' 1002 ⋄ _←he⍬ ⋄ 0}", "f.a* k F5 ; ; x ; y Enter",
              "f.a=ky g.a=x gf"},
             {"new←{_←make'g' ⋄ g.ok.onSelect←'ok' ⋄ _←wait'g' ⋄ _←he⍬ ⋄ 0} ⋄ ok←{f.Visible←0 ⋄ ⎕NQ'g' 1001}",
              "f.a* k F5 ; x Enter ; y Enter", "f.a=k g.a=xy g?"},
             {"new←{_←make'g' ⋄ g.ok.onSelect←'ok' ⋄ _←wait'g' ⋄ _←he⍬ ⋄ 0} ⋄ ok←{_←make'g.h' ⋄ _←⎕DL 0.005 ⋄ "
              "g.h.Active←0 ⋄ ⎕NQ'g' 1001}",
              "f.a* k F5 ; x Enter ; y Enter", "f.a=ky g.a=x gg.hf"},
             {"new←{_←make¨'gh' ⋄ g.ok.onSelect←'all' ⋄ _←wait'gh' ⋄ 0} ⋄ all←{(g h f).Visible←0 ⋄ (g h f).Visible←1}",
              "f.a* k F5 ; g.a* x Enter y Enter Enter", "f.a=k g.a=x h.a=y ghf"},
             {"new←{_←make¨'igh' ⋄ i.Visible←0 ⋄ h.ok.onSelect←'more' ⋄ _←wait'gh' ⋄ 0} ⋄ more←{i.Visible←1}",
              "f.a* k F5 ; h.b* x Enter g.a* Enter y Enter", "f.a=k g.a=y h.b=x fihg"},
             // and one that closes, when he has clicked ahead
             {"_←make'h' ⋄ new←{_←make'g' ⋄ g.ok.onSelect←'ok' ⋄ _←he⍬ ⋄ _←⎕DQ'g' ⋄ 0} ⋄ ok←{_←he⍬ ⋄ ⎕NQ'g' 'Close'}",
              "f.a* k F5 ; x Enter ; h.a* y Enter", "f.a=k h.a=y fh"},
         }) {
        // Names of the row before must not be found by this one.
        ws_clear_workspace();
        EXPECT_FALSE(evt_has_lost_control());
        const os_answering nobody(place_id::none);
        // The last 1 comes back from run as JSON; a line that fails gives the word error and a
        // number instead, and the comparison shows which line it was.
        for (const std::string line : begin) EXPECT_EQ(run(line + " ⋄ 1"), "1") << line;
        // ⎕DQ⍬ handles what is pending, so that he starts on forms that have settled.
        EXPECT_EQ(run(program + std::string(" ⋄ _←⎕DQ⍬ ⋄ 1")), "1") << program;
        // Some programs hide f from the start, and then it must not be activated.
        if (const window_id form = gui_object_hwnd(named("f")); os_is_showing(form)) os_activate(form);
        os_dispatch_until_idle();
        turns = std::istringstream(steps);
        // The first turn is played before the wait, so that its input is there when ⎕DQ'.' begins.
        // The program asks for the later ones through `he`.
        he_acts(true);
        run("_←⎕DQ'.'");
        // Must be read before the forms are erased below.
        EXPECT_EQ(outcome(), expected) << program << "\n" << steps;
        EXPECT_FALSE(evt_is_typed_blindly(named("f"))) << "no key has its turn";
        // Removes the forms f to j and handles what that has caused before the next row begins.
        run("_←⎕EX⍪'fghij' ⋄ _←⎕DQ⍬");
    }
}

} // namespace
} // namespace zalvor
