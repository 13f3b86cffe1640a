// The window layer, on Qt's offscreen platform: input is put into our queue, and single pixels are read.
#include "platform/process.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/controls/hot_key_field.h"
#include "platform/windows/controls/lines_control.h"
#include "platform/windows/desktop/clipboard.h"
#include "platform/windows/desktop/dialog.h"
#include "platform/windows/desktop/overlay.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/menu.h"
#include "platform/windows/pump.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <thread>

namespace zalvor {
namespace {

using enum window_kind;
using texts = std::vector<std::string>;
constexpr colour red = colour::hex(0xFF0000), blue = colour::hex(0x0000FF);

// Qt reads the variable when its application starts, so it must be set before the first test opens
// a window. It replaces a value the caller's shell may have set. The display is closed once, after
// the last test.
struct offscreen : testing::Environment {
    void SetUp() override { setenv("QT_QPA_PLATFORM", "offscreen", true); }
    void TearDown() override { os_close_display(); }
};
// The initialiser runs before main, which is early enough for the environment to be registered.
// GoogleTest owns the object and deletes it.
const auto* const environment = testing::AddGlobalTestEnvironment(new offscreen);

struct letter {
    int number;
};

// A window whose procedure writes down what it is sent. The procedure holds a pointer to the
// fixture, so told is declared before box, and the destructor ends the window while told still
// exists.
class Mailbox : public testing::Test {
  protected:
    texts told;
    window_id box = os_create_window({}, [this](message& m) {
        // What a handler returns is the answer that os_send gives to the sender, hence the number
        // after the comma. The other two handlers return nothing.
        return m.handle([&](letter& it) { return told.push_back("letter " + std::to_string(it.number)), it.number; },
                        [&](msg::timer& it) { told.push_back("timer " + std::to_string(it.id)); },
                        [&](msg::descriptor_ready& it) { told.push_back(it.readable ? "readable" : "writable"); });
    });
    // This also runs after a test that destroyed the box itself, so destroying a window that is
    // gone has to do nothing.
    ~Mailbox() override { os_destroy_window(box); }
    // Forgets the earlier notes, then dispatches until count new ones are there. If they never
    // come the loop does not end, so count must not exceed what the test has set going.
    void take(int count) {
        for (told.clear(); int(told.size()) < count;) os_wait_and_dispatch({}, -1);
    }
};

TEST_F(Mailbox, ProceduresPassDownAndMayDestroyTheirWindow) {
    // The procedure pushed last is asked first and may hand a changed message to the one below.
    // Letter 5 goes down as 10, comes back as 10, and 1 is added: 11.
    const layer_id doubler = os_push_procedure(
        box, [](message& m) { return m.handle([&](letter& it) { return m.pass(letter{2 * it.number}) + 1; }); });
    EXPECT_EQ(os_send(box, letter{5}), 11);
    os_drop_procedure(box, doubler);
    EXPECT_EQ(os_send(box, letter{5}), 5);

    os_data<std::string>(box) = "kept until the procedure ends";
    os_push_procedure(box, [](message& m) {
        // The reference is used after the window has been destroyed, so the data must live until
        // the running procedure returns. With the window gone, pass yields 0, and the answer is
        // the 29 characters of the string.
        const std::string& kept = os_data<std::string>(m.to);
        return m.handle([&](letter&) { return os_destroy_window(m.to), m.pass() + kept.size(); });
    });
    // Still in the queue when the box dies. The loop below shows that it is not handed out for a
    // window that no longer exists.
    os_post(box, letter{1});
    EXPECT_EQ(os_send(box, letter{5}), 29);
    // Other windows may still have messages, and timers that are always due; this one has none.
    for (int left = 1000; left > 0; --left) EXPECT_NE(os_next_message({}, 0).taken.to, box);
    EXPECT_EQ(os_data<std::string>(box), "");
}

// The timer is set first and the letter posted last, yet the letter comes first: the kind of
// message decides, not the order of the calls.
TEST_F(Mailbox, PostedThenDescriptorsThenTimers) {
    int ends[2];
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
    os_set_timer(box, 7, 0);
    // A fresh socket has room to write, so this descriptor is ready at each look, just as the
    // timer of 0 is due at each look. Neither may crowd out the other, so they take turns.
    os_watch_descriptor(box, ends[0], {.writable = true});
    os_post(box, letter{1});
    take(5);
    EXPECT_EQ(told, (texts{"letter 1", "writable", "timer 7", "writable", "timer 7"}));
    os_kill_timer(box, 7);
    // A second call for the same descriptor replaces what is watched for. Nothing has been written
    // to the other end, and the timer is gone, so a wait of 0 must run out.
    os_watch_descriptor(box, ends[0], {.readable = true});
    EXPECT_EQ(os_next_message({}, 0).is, wait_answer::time_over);
    // The end of the stream makes this end readable, although no byte was ever sent.
    close(ends[1]);
    take(1);
    EXPECT_EQ(told, texts{"readable"});
    // An empty set of wishes ends the watch. It comes before the close, since the system may give
    // the same number to the next descriptor that is opened.
    os_watch_descriptor(box, ends[0], {});
    close(ends[0]);
}

TEST_F(Mailbox, AFloodStarvesNobodyAndAnotherThreadWakes) {
    // Each letter posts its successor before it is handled, so the queue of posted messages never
    // runs empty. A loop that served timers only when that queue is empty would not note a single
    // "timer 7" in 1000 notes.
    const layer_id flood = os_push_procedure(box, [](message& m) {
        if (const auto* const it = m.as<letter>()) os_post(m.to, *it);
        return m.pass();
    });
    os_post(box, letter{1});
    os_set_timer(box, 7, 0);
    take(1000);
    EXPECT_GT(std::ranges::count(told, "timer 7"), 0);
    // Both sources must stop first, or dispatching until idle would not return. That call then
    // uses up the last letter of the flood, which would otherwise be counted below.
    os_drop_procedure(box, flood);
    os_kill_timer(box, 7);
    os_dispatch_until_idle();

    // The thread posts while this one may be asleep in its wait, so a post has to wake it. Letters
    // of one thread keep their order, hence 1000 is the last. The jthread joins at the end of the
    // test, before the fixture destroys the box.
    const std::jthread other([&] {
        for (int i = 1; i <= 1000; ++i) os_post(box, letter{i});
    });
    take(1000);
    EXPECT_EQ(told.back(), "letter 1000");
}

// A form that notes what it and its children are told.
class Window : public testing::Test {
  protected:
    // Each note begins with the number of the window that was told. The form is 0 and later
    // windows count from 1, so "0 text" means that the form was notified of a change in one of its
    // controls.
    texts told;
    window_id form = window_id::none;

    // Without Qt the tests are skipped, and form stays none. GoogleTest runs TearDown even then,
    // so that has to cope with none. The last call throws away what the creation of the form
    // caused.
    void SetUp() override {
        if (os_display() == display::no_qt) GTEST_SKIP() << "built without Qt";
        form = add(plain, {100, 100, 400, 300});
        news();
    }
    void TearDown() override { os_destroy_window(form); }

    // While the form itself is being made, form is still none, so it gets no parent and becomes a
    // top-level window. Later windows become its children unless another parent is given.
    window_id add(window_kind kind, rect place, window_id parent = window_id::none) {
        return os_create_window({.kind = kind,
                                 .parent = parent == window_id::none ? form : parent,
                                 .place = place,
                                 .id = count++,
                                 .visible = true},
                                [this](message& m) { return note(m), m.pass(); });
    }
    // Input that a test simulates waits in the queue until this runs. If a procedure throws, the
    // exception leaves before the exchange, so the notes so far are kept for the next call.
    texts news() {
        os_dispatch_until_idle();
        return std::exchange(told, {});
    }
    // Puts one key press for each character into the queue and dispatches nothing, so a whole word
    // can be waiting before its first letter is handled.
    void type(std::u32string_view text) {
        for (const char32_t c : text) os_simulate_key(key::none, {c});
    }
    // The new procedure lies above the one that takes notes and answers 0 without passing M on. So
    // a message handled this way leaves no note, unless then calls pass itself.
    template <class M, class F> void on(window_id window, F then) {
        os_push_procedure(window, [=](message& m) { return m.as<M>() ? (then(m, *m.as<M>()), 0) : m.pass(); });
    }

  private:
    int count = 0;

    void note(message& m) {
        // Joins the window's number, the word and the further numbers with spaces, as in "1 sized
        // 82 46".
        const auto say = [&](std::string what, auto... numbers) {
            told.push_back(std::to_string(os_window_number(m.to)) + " " +
                           (what + ... + (" " + std::to_string(numbers))));
        };
        if (auto* it = m.as<msg::sized>()) say("sized", it->to.width, it->to.height);
        if (auto* it = m.as<msg::mouse_down>()) say("down", it->at.x, it->at.y);
        if (auto* it = m.as<msg::scrolled>()) say("scrolled", int(it->action), it->proposed);
        if (auto* it = m.as<msg::menu_chosen>()) say("chosen", it->id);
        if (m.is<msg::focus_gained>()) say("focus");
        if (m.is<msg::focus_lost>()) say("lost");
        if (m.is<msg::destroying>()) say("destroying");
        if (m.is<msg::gone>()) say("gone");
        if (m.is<msg::clicked>()) say("clicked");
        if (m.is<msg::text_changed>()) say("text");
        if (m.is<msg::selection_changed>()) say("selected");
        if (m.is<msg::menu_closed>()) say("closed");
    }
};

TEST_F(Window, AHotKeyFieldTakesEveryKey) {
    const window_id field = ctl_hotkey_create(form, {10, 10, 210, 34}, 1);
    os_simulate_click(field, {5, 5});
    news();
    // The cases run in turn on one field. Backspace alone empties it, but with Control it counts
    // as a key like others; Tab does not move the focus. The last case leaves Tab in the field for
    // the steps that follow.
    const std::pair<keystroke, std::u32string> cases[] = {
        {{key_of('A'), {.shift = true, .control = true}}, U"Control+Shift+A"},
        {{key::f4, {.alt = true}}, U"Alt+F4"},
        {{key::shift}, U"Shift+"},
        {{key::backspace}, U"(None)"},
        {{key::backspace, {.control = true}}, U"Control+Back"},
        {{key::tab}, U"Tab"}};
    for (const auto& [pressed, shown] : cases) {
        os_simulate_key(pressed.code, {}, pressed.shift);
        EXPECT_EQ(news(), texts{"0 text"});
        EXPECT_EQ(os_text(field), shown);
    }

    // The field still holds Tab; this command adds Control to it.
    os_send(field, msg::menu_chosen{2});
    EXPECT_EQ(ctl_hotkey_get(field), (keystroke{key::tab, {.control = true}}));
    // The field is 200 wide, and the cross lies at its right end. It acts only if press and
    // release both fall on it, so 190 to 20 changes nothing and a click at 190 empties the field.
    os_simulate_mouse(field, msg::mouse_down{{190, 10}});
    os_simulate_mouse(field, msg::mouse_up{{20, 10}});
    EXPECT_EQ(news(), texts{}); // neither the menu nor a click that leaves the cross
    os_simulate_click(field, {190, 10});
    EXPECT_EQ(news(), texts{"0 text"});
    EXPECT_EQ(ctl_hotkey_get(field), keystroke{});
}

TEST_F(Window, PlacesReadBackAtOnceAndCanBeRefused) {
    const window_id inner = add(plain, {10, 20, 110, 70});
    os_hide_window(inner);
    os_set_style(inner, {.edge = border::sunken, .vertical_bar = true});
    // told is read without dispatching, so the size must have been told during the call. The edge
    // takes 2 on each side and the bar 14: 100 - 4 - 14 = 82 and 50 - 4 = 46.
    EXPECT_EQ(told, texts{"1 sized 82 46"});
    // 100 of the form, 10 and 20 of the place and 2 of the edge make 112 and 122.
    EXPECT_EQ(os_to_screen(inner, {}), (point{112, 122}));
    os_set_state(inner, window_state::maximised);
    EXPECT_EQ(os_window_rect(inner), os_client_rect(form));
    // Brings back the place from before it was maximised. The last line of the test relies on this
    // as well as on the refusal.
    os_set_state(inner, window_state::normal);
    on<msg::placing>(inner, [](message&, msg::placing& it) { it.refused = it.to.left < 0; });
    EXPECT_FALSE(os_place_window(inner, {-1, 0, 5, 5}));
    EXPECT_EQ(os_window_rect(inner), (rect{10, 20, 110, 70}));
}

TEST_F(Window, ADyingWindowGivesUpTheFocusAndGoesWhateverIsThrown) {
    const window_id group = add(plain, {0, 0, 99, 99}), edit = add(line_edit, {0, 0, 50, 20}, group);
    os_set_focus(edit);
    EXPECT_EQ(news(), (texts{"0 lost", "2 focus"}));
    // The window is taken down in spite of the exception, which reaches the caller only
    // afterwards. This handler also keeps "2 destroying" out of the notes.
    on<msg::destroying>(edit, [](message&, auto&) { throw 1; });
    EXPECT_THROW(os_destroy_window(group), int);
    // The form gets the focus back before the edit is gone, and a child goes before its parent.
    EXPECT_EQ(news(), (texts{"1 destroying", "2 lost", "0 focus", "2 gone", "1 gone"}));
    EXPECT_TRUE(os_children(form).empty());
}

TEST_F(Window, TheTargetIsChosenWhenInputIsTaken) {
    const window_id first = add(line_edit, {0, 0, 90, 20}), second = add(line_edit, {0, 30, 90, 50});
    // A procedure may change a key's text before passing it on, as with b, or keep the key to
    // itself, as with x and the tab.
    on<msg::key_down>(first, [=](message& m, msg::key_down& it) {
        if (it.text == U"b") it.text = U"𝔹";
        it.text == U"\t" ? os_set_focus(second) : void(it.text == U"x" || m.pass());
    });
    os_simulate_click(first, {5, 5});
    // All five keys are queued before the first is handled. The c still reaches the second field,
    // because the focus is looked up when a key is taken from the queue, not when it is put in.
    type(U"axb\tc");
    news();
    EXPECT_EQ(os_text(first), U"a𝔹");
    EXPECT_EQ(os_text(second), U"c");
    // 𝔹 takes two UTF-16 units in Qt's strings but counts as one character here, so the caret is
    // at 2 and not at 3.
    EXPECT_EQ(os_control<edit_control>(first)->selection(), (text_range{2, 2}));

    os_enable_window(first, false);
    os_simulate_click(first, {5, 6});
    // A disabled child lets the press through to its parent, in the parent's coordinates. With the
    // capture set, the point is turned into those of the second field instead: 100 - 30 = 70.
    EXPECT_EQ(news(), texts{"0 down 5 6"});
    os_set_capture(second);
    os_simulate_click(form, {200, 100});
    EXPECT_EQ(news(), texts{"2 down 200 70"});
}

TEST_F(Window, APressHeldBackBeyondItsReleaseStillClicks) {
    const window_id box = add(check_box, {0, 0, 90, 20});
    msg::mouse_down held;
    // The press is stored and not passed on, so the control sees a release without a press and
    // must not click. When the press is let through afterwards, the click has to follow although
    // no further release comes.
    os_push_procedure(box, [&](message& m) {
        return m.handle([&](msg::mouse_down& it) { held = it; },
                        [&](msg::released<msg::mouse_down>& it) { return m.pass(it.input); });
    });
    os_simulate_click(box, {5, 10});
    EXPECT_EQ(news(), texts{});
    os_send(box, msg::released<msg::mouse_down>{held});
    EXPECT_EQ(news().back(), "0 clicked");
    // The box tells of the click but does not tick itself; that is left to the program.
    EXPECT_FALSE(os_control<button_control>(box)->checked());
}

TEST_F(Window, ARowShowsTheDotsOfACapitalLetter) {
    const window_id items = add(list, {0, 0, 90, 90});
    os_control<list_control>(items)->set_items({U"U", U"Ü"});
    const image shown = os_snapshot(items);
    // Counts the dark pixels of a row. Both rows show the same letter, so more ink in the second
    // can only come from the dots; if the row cut them off, the counts would be equal.
    const auto ink_in = [&](int row) {
        constexpr int half = 128;
        const rect place = os_control<list_box_control>(items)->item_rect(row);
        int dark = 0;
        for (int y = place.top; y < place.bottom; ++y)
            for (int x = place.left; x < place.right; ++x) dark += shown->at({x, y}).green < half;
        return dark;
    };
    EXPECT_GT(ink_in(1), ink_in(0));
}

TEST_F(Window, SoDoButtonsAndFieldsAsLowAsTheirLine) {
    const int line = os_usual_font()->metrics().height;
    const auto ink_at = [&](window_kind kind, int height) {
        const window_id control = add(kind, {0, 0, 90, height});
        // The spaces move the letter past the circle of the radio button, and the count starts one
        // line height from the left, so that only the letter is measured.
        os_set_text(control, U"      Ü");
        const image shown = os_snapshot(control);
        int dark = 0;
        for (int y = 0; y < height; ++y)
            for (int x = line; x < 90; ++x) dark += shown->at({x, y}).green < 128;
        return dark;
    };
    // A control of twice the height has room to spare and serves as the measure: equal ink means
    // that the low one cuts nothing off.
    for (const window_kind kind : {radio_button, line_edit}) EXPECT_EQ(ink_at(kind, line), ink_at(kind, 2 * line));
}

TEST_F(Window, ANotificationMayDestroyItsControlAndThrow) {
    const window_id items = add(list, {0, 0, 90, 90});
    os_control<list_control>(items)->set_items({U"a", U"b"});
    on<msg::selection_changed>(form, [](message&, msg::selection_changed& it) {
        // The control must already give the new selection while its parent is being told.
        EXPECT_EQ(os_control<list_control>(it.from)->selected(), std::vector{1});
        os_destroy_window(it.from);
        throw 1;
    });
    os_simulate_click(items, os_control<list_box_control>(items)->item_rect(1).centre());
    EXPECT_THROW(news(), int);
    // The first call ended at the exception. This one handles what was still queued, some of which
    // may be meant for the list that no longer exists.
    news();
    EXPECT_FALSE(os_is_window(items));
}

TEST_F(Window, EditsCountCharactersAndKeepToTheirLimit) {
    for (const window_kind kind : {line_edit, text_edit}) {
        const window_id id = add(kind, {0, 0, 90, 50});
        edit_control& edit = *os_control<edit_control>(id);
        edit.set_options({.longest = 6});
        // Four characters: the letter outside the basic plane is one, and the no-break space must
        // come back as itself, though Qt's plain text of a document turns it into an ordinary
        // space.
        os_set_text(id, U"𝔸\u00A0cd");
        EXPECT_EQ(news(), texts{"0 text"});
        os_set_focus(id);
        edit.select({2, 3});
        // Losing the focus must not drop the selection, since the paste that follows replaces it.
        os_set_focus(form);
        EXPECT_EQ(edit.selection(), (text_range{2, 3}));
        os_set_clipboard({.text = U"12345"});
        // Three characters stay beside the selected c, so 6 - 3 = 3 of the pasted five fit: 123.
        // The typed 6 then finds the text full, and because nothing changes, nothing is told; the
        // one note is the paste's.
        edit.perform(edit_command::paste);
        os_set_focus(id);
        type(U"6");
        EXPECT_EQ(std::ranges::count(news(), "0 text"), 1);
        EXPECT_EQ(os_text(id), U"𝔸\u00A0123d");
    }
}

TEST_F(Window, ALongTextComesWholeOrNotAtAll) {
    const window_id id = add(text_edit, {0, 0, 90, 50});
    lines_control& edit = *os_control<lines_control>(id);
    std::u32string lines;
    for (int i = 0; i < 30'000; ++i) lines += U"a line of text\n";
    os_set_text(id, U"short");
    // The second text begins with what the field already holds, so it could be filled by
    // appending. A failure halfway must bring back the old text in that case too.
    for (const std::u32string& text : {lines, U"short" + lines}) {
        // The callback runs while a long text is being filled in, and throwing from it breaks the
        // filling off. It must be taken out again before the text can be set.
        edit.call_while_filling([] { throw 1; });
        EXPECT_THROW(os_set_text(id, text), int);
        EXPECT_EQ(os_text(id), U"short");
        edit.call_while_filling(nullptr);
        os_set_text(id, text);
        // Compared inside EXPECT_TRUE, because EXPECT_EQ would print both texts of 450,000
        // characters on a failure.
        EXPECT_TRUE(os_text(id) == text);
        os_set_text(id, U"short");
    }
    os_set_text(id, lines);
    edit.select_in_lines({{20'000, 2}, {20'000, 6}});
    os_set_focus(id);
    type(U"L");
    news();
    EXPECT_TRUE(os_text(id).substr(20'000 * 15, 13) == U"a L of text\na");
    EXPECT_TRUE(edit.can_undo());
}

TEST_F(Window, AFewLinesOfALongTextChangeInTheirPlace) {
    std::u32string text;
    for (int i = 0; i < 30'000; ++i) text += U"a line of 😀\n";
    for (const window_kind kind : {text_edit, rich_edit}) {
        const window_id id = add(kind, {0, 0, 90, 50});
        lines_control& edit = *os_control<lines_control>(id);
        os_set_text(id, text);
        // Set after the first filling, so any later refilling would throw. The changes below must
        // therefore be made in place.
        edit.call_while_filling([] { throw 1; });
        const int line = 12, middle = 15'000 * line, end = text.size();
        const struct {
            int at, size;
            // The changes add up, so each offset applies to the text as the earlier ones left it.
            // The two smileys share their first UTF-16 unit, and a comparison by units would split
            // the pair. At the fifth change the text has 359,995 characters; 359,987 leaves 8, and
            // replace shortens the count of 12 to those.
            std::u32string_view with;
        } changes[]{{middle, 1, U"A"},
                    {0, line, U""},
                    {middle + 10, 1, U"😁"},
                    {0, 0, U"first\n\n"},
                    {end - line - 1, line, U"last"},
                    {middle, 5 * line, U""},
                    {middle, 0, U"a line of 😀\n"}};
        for (const auto& [at, size, with] : changes) {
            text.replace(at, size, with);
            os_set_text(id, text);
            EXPECT_TRUE(os_text(id) == text) << at;
            EXPECT_FALSE(edit.can_undo());
        }
    }
}

TEST_F(Window, TheLinesOfALongTextBehaveLikeThoseOfAShortOne) {
    constexpr int width = 300;
    // Uses a text with the given numbers of filler lines around four special ones and returns what
    // was seen. Line numbers are taken relative to before, so that a short and a long text can be
    // compared directly.
    const auto lines_after_use = [&](int before, int after) {
        const window_id id = add(text_edit, {0, 0, width, 200});
        lines_control& edit = *os_control<lines_control>(id);
        std::u32string text;
        for (int i = 0; i < before; ++i) text += U"a line of text\n";
        text += U"12 34\n\u05D0\u05D1 12\n12 34\nanother line\n";
        for (int i = 0; i < after; ++i) text += U"a line of text\n";
        os_set_text(id, text);
        os_set_focus(id);
        edit.select_in_lines({{before + 10, 0}, {before + 10, 0}});
        os_place_window(id, {0, 0, width + 20, 200}); // all that Qt knew of the lines goes
        news();

        // The text before the character at the upper left corner of the view; its line ends give
        // the number of the first line in view.
        const std::u32string above = text.substr(0, edit.position_at({9, 12}));
        std::vector<int> seen{int(std::ranges::count(above, U'\n')) - before};
        const auto go_to = [&](int line) { edit.select_in_lines({{before + line, 0}, {before + line, 0}}); };
        for (int line = 0; line < 9; ++line) go_to(line), seen.push_back(edit.caret_rect().left);
        // A press, a double press and another press make a triple click, whose selection is read
        // below.
        for (const bool twice : {false, true, false}) {
            os_simulate_mouse(id, msg::mouse_down{edit.caret_rect().centre(), button::left, {}, twice});
            os_simulate_mouse(id, msg::mouse_up{edit.caret_rect().centre()});
        }
        news();
        const range_in_lines thrice = edit.selection_in_lines();
        seen.insert(seen.end(), {thrice.from.line - before, thrice.to.line - before, thrice.to.column});
        go_to(16);
        os_simulate_key(key_of('K'), U"\v", {.control = true});
        type(U"\u05D0");
        news();
        seen.push_back(edit.caret_rect().left);
        // Read before the undo steps, which have to lead back to exactly the first text.
        const std::u32string now = os_text(id);
        for (int i = 0; i < 3; ++i) edit.perform(edit_command::undo);
        EXPECT_TRUE(os_text(id) == text);
        os_destroy_window(id);
        // A filler line has 15 characters, so the piece begins at the first special line, whatever
        // before is.
        return std::pair(seen, now.substr(before * 15, 250));
    };
    const auto few = lines_after_use(20, 30), many = lines_after_use(20'000, 20'000);
    EXPECT_EQ(many.first, few.first);
    EXPECT_TRUE(many.second == few.second);
    // Keeps the comparison from passing for a wrong reason: the caret at the start of the Hebrew
    // line must stand further right than in the line above it.
    EXPECT_GT(few.first[2], few.first[1]); // from right to left
}

TEST_F(Window, SizingALongTextLeavesItsFirstLineInView) {
    std::u32string text;
    for (int i = 0; i < 5'000; ++i) text += U"a line that is broken at another word with each width of the window\n";
    const window_id id = add(text_edit, {0, 0, 300, 200});
    lines_control& edit = *os_control<lines_control>(id);
    os_set_text(id, text);
    edit.select_in_lines({{2'500, 0}, {2'500, 0}});
    // Counts line ends in the text, not the rows into which a line is broken. With each width the
    // rows above change in number, so the view has to follow the line and not keep its offset in
    // pixels.
    const auto first_line = [&] {
        news();
        return std::ranges::count(text.substr(0, edit.position_at({9, 12})), U'\n');
    };
    const auto before = first_line();
    for (const int width : {200, 400, 150, 300}) {
        os_place_window(id, {0, 0, width, 200});
        EXPECT_EQ(first_line(), before) << width;
    }
}

TEST_F(Window, KeysDoTheSameInATextThatCameAtOnceAsInOneThatGrew) {
    std::u32string text;
    while (text.size() < 270'000) text += U"some words  \n  (more)\n\n";
    // Fills the field in two steps and returns the state after each key. With an empty first text
    // the whole comes at once; with 200,000 characters the rest is added to a text that is already
    // there.
    const auto seen = [&](std::u32string_view first) {
        const window_id id = add(text_edit, {0, 0, 300, 200});
        lines_control& edit = *os_control<lines_control>(id);
        os_set_text(id, first);
        os_set_text(id, text);
        os_set_focus(id);
        std::vector<std::array<int, 5>> states;
        const auto press = [&](key code, std::u32string typed = {}, shift_state shift = {}) {
            os_simulate_key(code, typed, shift);
            news();
            const range_in_lines at = edit.selection_in_lines();
            constexpr int line_height = 10; // or less than that: Qt rounds it for each paragraph
            states.push_back({int(os_text(id).size()), at.from.line, at.from.column, at.to.column,
                              edit.caret_rect().centre().y / line_height});
        };
        const shift_state control{.control = true}, both{.shift = true, .control = true};
        const auto undo = [&] { press(key_of('Z'), U"\x1a", control); };
        const auto redo = [&] { press(key_of('Z'), U"\x1a", both); };
        // The pattern repeats after three lines, so in the untouched text these numbers are the
        // starts of "some words" lines. The two backspaces of each round shift the text for the
        // next one, in both runs alike.
        for (const int line : {3000, 6000, 9000}) {
            edit.select_in_lines({{line, 0}, {line, 0}});
            for (int i = 0; i < 7; ++i) press(key::right, {}, control);
            for (int i = 0; i < 4; ++i) press(key::left, {}, both);
            for (int i = 0; i < 5; ++i) press(key::up);
            press(key::home);
            press(key::backspace, U"\b");
            press(key::backspace, U"\b");
        }
        for (int i = 0; i < 4; ++i) undo();
        for (int i = 0; i < 2; ++i) redo();
        for (const bool twice : {false, true, false}) {
            os_simulate_mouse(id, msg::mouse_down{edit.caret_rect().centre(), button::left, {}, twice});
            os_simulate_mouse(id, msg::mouse_up{edit.caret_rect().centre()});
        }
        // The clicks above record no state, so this key, which leaves the text alone, shows their
        // selection before the x replaces it.
        press(key_of('C'), U"\x03", control);
        press(key::none, U"x");
        // More steps than there were edits, six backspaces and the x. The surplus must do nothing,
        // and above all must not take back the setting of the text.
        for (int i = 0; i < 9; ++i) edit.perform(edit_command::undo);
        EXPECT_TRUE(os_text(id) == text);
        os_destroy_window(id);
        return states;
    };
    const auto at_once = seen(U""), grown = seen(text.substr(0, 200'000));
    // The loop indexes both lists by the length of one, so a difference must end the test here.
    ASSERT_EQ(at_once.size(), grown.size());
    for (int i = 0; i < std::ssize(grown); ++i) EXPECT_EQ(at_once[i], grown[i]) << i;
}

TEST_F(Window, ListsAreSilentAndSelectNothingByThemselves) {
    for (const window_kind kind : {list, drop_list, drop_edit, edit_with_list}) {
        SCOPED_TRACE(int(kind));
        const window_id id = add(kind, {0, 0, 90, 90});
        list_control& items = *os_control<list_control>(id);
        items.set_items({U"a", U"b", U"c"});
        EXPECT_TRUE(items.selected().empty());
        items.select({1});
        // An empty range inserts. The selection stays with the item b, which moves from 1 to 2,
        // and nobody is told, as the program did it.
        items.replace_items(0, 0, {U"z"});
        EXPECT_EQ(items.selected(), std::vector{2});
        EXPECT_EQ(os_text(id), kind == list ? U"" : U"b");
        EXPECT_EQ(news(), texts{});
        os_set_focus(id);
        news();
        os_simulate_key(key::down);
        EXPECT_EQ(news(), texts{"0 selected"});
        EXPECT_EQ(items.item(items.selected().at(0)), U"c");
        // Takes out item 3, the c that was just chosen. The selection goes with it and does not
        // pass to a neighbour.
        items.replace_items(3, 4, {});
        EXPECT_TRUE(items.selected().empty());
    }
}

TEST_F(Window, DownChoosesTheFirstItemWhereNoneWasChosenElseTheNext) {
    const window_id id = add(list, {0, 0, 90, 90});
    list_box_control& items = *os_control<list_box_control>(id);
    items.set_items({U"a", U"b", U"c", U"d"});
    os_activate(form);
    os_set_focus(id);
    const auto chosen_by_down = [&] {
        os_simulate_key(key::down);
        news();
        return items.selected();
    };
    EXPECT_EQ(chosen_by_down(), std::vector{0});
    EXPECT_EQ(chosen_by_down(), std::vector{1});
    items.select({}); // the program has dealt with it
    // Though nothing is selected any more, the list remembers where the last choice was, so Down
    // goes on from 1 to 2 and does not start again at 0.
    EXPECT_EQ(chosen_by_down(), std::vector{2});
}

TEST_F(Window, APressInAListGoesOnWhileThatOrItsFormIsDisabledForAMoment) {
    const window_id id = add(list, {0, 0, 90, 90});
    list_box_control& items = *os_control<list_box_control>(id);
    items.set_options({.several = true});
    items.set_items({U"a", U"b", U"c"});
    os_simulate_mouse(id, msg::mouse_down{items.item_rect(0).centre()});
    news();
    // Switches the form and then the list off and on again while the button is down. The move that
    // follows must still stretch the selection from the first row.
    for (const window_id disabled : {form, id})
        for (const bool enabled : {false, true}) os_enable_window(disabled, enabled);
    os_simulate_mouse(id, msg::mouse_move{items.item_rect(2).centre()});
    news();
    os_enable_window(id, false);
    // The list is disabled when the button comes up, yet the release ends the press and tells the
    // form. Enabling it again must not tell it twice.
    os_simulate_mouse(id, msg::mouse_up{items.item_rect(2).centre()});
    EXPECT_EQ(news(), texts{"0 selected"});
    EXPECT_EQ(items.selected(), (std::vector{0, 1, 2}));
    os_enable_window(id, true);
    EXPECT_EQ(news(), texts{});
}

TEST_F(Window, TheWheelMovesAComboOnlyWhereHeIs) {
    const window_id id = add(drop_list, {0, 0, 90, 24}), other = add(line_edit, {0, 30, 90, 54});
    list_control& items = *os_control<list_control>(id);
    items.set_items({U"a", U"b", U"c"});
    items.select({0});
    os_activate(form);
    // The pointer is over the combo both times. Without the focus the notch does nothing; with it
    // the choice moves by one, so 1 is the end result, not 2.
    for (const window_id focus : {other, id}) {
        os_set_focus(focus);
        news();
        os_simulate_mouse(id, msg::mouse_wheel{{10, 10}, -msg::mouse_wheel::notch});
        EXPECT_EQ(news(), focus == id ? texts{"0 selected"} : texts{});
    }
    EXPECT_EQ(items.selected(), std::vector{1});
}

TEST_F(Window, ADroppedListKeepsTheKeysAndMayBeFilledLate) {
    const window_id id = add(drop_edit, {0, 0, 90, 24});
    // The items come only when the list is about to open. Filling it then must leave the typed
    // text as it is.
    on<msg::dropping_down>(
        form, [](message&, msg::dropping_down& it) { os_control<list_control>(it.from)->set_items({U"a", U"b"}); });
    os_set_text(id, U"typed");
    // The box is 90 wide, so 84 hits the arrow at its right end.
    os_simulate_click(id, {84, 12});
    news();
    EXPECT_TRUE(os_pop_up_is_open());
    EXPECT_EQ(os_text(id), U"typed");
    // The keys go to the open list and not to the field: End reaches the last item, and Enter
    // takes it and closes the list.
    os_simulate_key(key::end);
    os_simulate_key(key::enter);
    EXPECT_EQ(news(), texts{"0 selected"});
    EXPECT_EQ(os_text(id), U"b");
    EXPECT_FALSE(os_pop_up_is_open());
}

TEST_F(Window, AScrollBarOnlyProposes) {
    const window_id id = add(scroll_bar, {0, 0, 200, 14});
    range_control& bar = *os_control<range_control>(id);
    bar.set_range({1, 100'000, 10'000, 5});
    // The bar stays at 1 throughout, so each proposal is reckoned from there: 1 + 5 = 6 for the
    // arrow and 1 + 10,000 = 10,001 for the click beside the thumb. The drag ends past the bar's
    // 200 pixels and is held at 100,000.
    os_simulate_click(id, {195, 7});
    os_simulate_click(id, {150, 7});
    os_simulate_mouse(id, msg::mouse_down{{20, 7}});
    os_simulate_mouse(id, msg::mouse_move{{205, 7}});
    os_simulate_mouse(id, msg::mouse_up{{205, 7}});
    texts proposals = news();
    // Leaves only what the form was told; the bar's own notes of the presses begin with 1.
    std::erase_if(proposals, [](const std::string& line) { return line[0] != '0'; });
    EXPECT_EQ(proposals, (texts{"0 scrolled 1 6", "0 scrolled 2 10001", "0 scrolled 4 100000", "0 scrolled 0 100000"}));
    EXPECT_EQ(bar.position(), 1);
}

TEST_F(Window, AFrameOfOursIsDraggedAndSized) {
    const window_id child = add(plain, {10, 10, 110, 110});
    on<msg::measure_frame>(child, [](message&, msg::measure_frame& it) { it.widths = {4, 20, 4, 4}; });
    // Ordinary hit testing just says frame; the handler divides it into the caption, the upper 20
    // pixels, and an edge for sizing.
    on<msg::hit_test>(child, [](message&, msg::hit_test& it) {
        if (it.is == zone::frame) it.is = it.at.y < 20 ? zone::caption : zone::left;
    });
    // Needed for the new widths to be asked for, as the window was made before the handler was
    // there.
    os_frame_changed(child);
    os_set_size_limits(child, {50, 50});
    // The first press is 5 below the child's top, in the caption, and moves it by 10 and 20. The
    // second is 1 from its left edge and would push that edge past the right one at 120; the least
    // width of 50 stops it at 70.
    for (const auto& [from, to] : {std::pair<point, point>{{50, 15}, {60, 35}}, {{21, 80}, {200, 90}}}) {
        os_simulate_mouse(form, msg::mouse_down{from});
        os_simulate_mouse(form, msg::mouse_up{to});
    }
    news();
    EXPECT_EQ(os_window_rect(child), (rect{70, 30, 120, 130}));
}

TEST_F(Window, MenusAreReadWhenTheyOpenAndDialogsAnswer) {
    const menu commands = std::make_shared<menu_items>();
    os_set_menu_bar(form, std::make_shared<menu_items>(0, std::vector<menu_item>{{0, U"&File", commands}}));
    EXPECT_EQ(os_frame_widths(form).top, os_metric(metric::menu_bar_height));
    // The menu is empty until it opens. Alt+F must have filled it before the S is looked up,
    // though both keys are queued together.
    on<msg::menu_opening>(form,
                          [](message&, msg::menu_opening& it) { it.which->items = {{7, U"&Open"}, {8, U"&Save"}}; });
    news();
    os_simulate_key(key_of('F'), U"f", {.alt = true});
    os_simulate_key(key_of('S'), U"s");
    EXPECT_EQ(news(), (texts{"0 chosen 8", "0 closed"}));
    ASSERT_TRUE(os_pop_up_menu(form, commands, {}));
    os_simulate_key(key::escape);
    EXPECT_EQ(news(), texts{"0 closed"});

    // The box returns at once and is answered later through the queue, so the loop has to run
    // until it has ended.
    const auto box = os_message_box(form, {.title = {}, .text = {}, .buttons = {U"A", U"B", U"C"}, .escape_button = 2});
    os_simulate_key(key::escape);
    while (!box->ended) os_wait_and_dispatch({}, -1);
    EXPECT_EQ(box->choice->button, 2);
}

TEST_F(Window, PixelsAreKeptAndPaintedWhereInvalid) {
    rect painted;
    on<msg::paint>(form, [&](message&, msg::paint& it) { painted = it.area.bounds(); });
    // Drawn outside of painting. The red row must outlast the painting below, which touches only
    // the invalid rows 190 to 200; a new background then covers it.
    os_draw(form)->fill({0, 0, 300, 1}, red);
    os_invalidate(form, {0, 190, 300, 200});
    news();
    EXPECT_EQ(painted, (rect{0, 190, 300, 200}));
    EXPECT_EQ(os_snapshot(form)->at({5, 0}), red);
    os_set_background(form, brush{blue});
    EXPECT_EQ(os_snapshot(form)->at({5, 0}), blue);

    const window_id page = add(plain, {0, 0, 10, 10}); // painted when it shows, and not before
    int paints = 0;
    on<msg::paint>(page, [&](message&, msg::paint&) { ++paints; });
    os_hide_window(page);
    news();
    EXPECT_EQ(paints, 0);
    os_show_window(page);
    news();
    EXPECT_EQ(paints, 1);

    // A million pixels each way are too many to keep in memory, yet a point in the middle must be
    // painted once it comes into view. 500,000 - 499,990 = 10 puts it just outside the page above.
    const window_id vast = add(plain, {0, 0, 1'000'000, 1'000'000});
    on<msg::paint>(vast, [&](message&, msg::paint& it) { it.on.fill(rect::at({500'000, 500'000}, {1, 1}), red); });
    news();
    os_place_window(vast, os_window_rect(vast).moved({-499'990, -499'990}));
    EXPECT_EQ(os_snapshot(form)->at({10, 10}), red);
}

TEST_F(Window, ASeeThroughWindowLeavesItsParentAndComesBack) {
    os_set_background(form, brush{blue});
    // It paints a single pixel, so the others must show the blue of whatever lies behind, as the
    // last line checks at 11, 11.
    const window_id pane = os_create_window(
        {.kind = plain, .parent = form, .place = {10, 10, 50, 50}, .style = {.see_through = true}, .visible = true},
        [](message& m) { return m.handle([](msg::paint& it) { it.on.fill({0, 0, 1, 1}, red); }); });
    os_set_parent(pane, window_id::none);
    EXPECT_EQ(os_top_level(pane), pane);
    EXPECT_EQ(os_snapshot(form)->at({10, 10}), blue);
    os_set_parent(pane, form);
    os_set_parent(form, pane); // refused: a ring
    EXPECT_EQ(os_top_level(pane), form);
    EXPECT_EQ(os_snapshot(form)->at({10, 10}), red);
    EXPECT_EQ(os_snapshot(form)->at({11, 11}), blue);
}

TEST_F(Window, AnOverlayLiesAboveChildrenAndLetsTheMouseThrough) {
    const window_id pane = add(plain, {10, 10, 50, 50});
    os_set_background(pane, brush{blue});
    for (const window_id over : {form, window_id::none}) {
        overlay outline(over);
        // With an owner the overlay is drawn in the form's coordinates, without one in those of
        // the screen. The origin makes both cover the same pixels.
        const point origin = over == form ? point{} : os_to_screen(form, {});
        outline.show(rect::at(origin, {40, 40}), [&](canvas& on) { on.outline(rect::at(origin, {30, 30}), red); });
        outline.move_by({1, 1});
        EXPECT_EQ(os_window_at(os_to_screen(form, {30, 20})), pane);
        // The outline's right edge is column 29, and the move brings it to 30 in the form. An
        // overlay without an owner is a top-level window of its own, whose snapshot moves along,
        // so the column there stays 29.
        EXPECT_EQ(os_snapshot(os_top_level_windows().back())->at(over == form ? point{30, 20} : point{29, 19}), red);
        EXPECT_EQ(os_snapshot(form)->at({20, 20}), blue);
    }
    // The overlay goes at the end of each round, and the pixels beneath must come back.
    EXPECT_EQ(os_snapshot(form)->at({30, 20}), blue);
    EXPECT_EQ(os_top_level_windows().back(), form);
}

TEST_F(Window, BoxesGiveBackWhatTheyWereGivenOrEndWithTheirOwner) {
    const auto fonts = os_font_box(form, {{.face = U"Liberation Mono", .height = 19, .italic = true}});
    os_simulate_key(key::enter);
    news();
    ASSERT_TRUE(fonts->choice);
    // Enter accepts the plan unchanged, except that fixed is now filled in from the face that was
    // found.
    EXPECT_EQ(*fonts->choice, (font_plan{.face = U"Liberation Mono", .height = 19, .italic = true, .fixed = true}));
    const auto colours = os_colour_box(form, red);
    os_destroy_window(form);
    EXPECT_TRUE(colours->ended && !colours->choice);
}

TEST_F(Window, EachPixelOfAnOutlineIsDrawnOnce) {
    const image pixels = os_make_image({6, 5}, colours::white);
    const auto on = os_draw(pixels);
    // Inverting shows a pixel drawn twice, since it turns white again. The corners of the outline
    // would be the first to be missing.
    on->mix(raster_op::invert);
    on->outline({0, 0, 4, 3}, colours::black);
    // The last point of a line is not drawn: column 5 is black in rows 3, 2 and 1 but not in row
    // 0. The next line starts far outside and must be clipped to columns 0 to 2.
    on->line({5, 3}, {5, 0}, {});
    on->line({-1'000'000'000, 4}, {3, 4}, {});
    texts rows(5);
    for (int y = 0; y < 5; ++y)
        for (const colour pixel : pixels->row(y)) rows[y] += pixel == colours::black ? '#' : '.';
    EXPECT_EQ(rows, (texts{"####..", "#..#.#", "####.#", ".....#", "###..."}));
    EXPECT_EQ(os_decode_image(os_encode_image(pixels, image_format::png))->at({0, 1}), colours::black);
}

TEST_F(Window, AFontHasTheHeightThatWasAskedFor) {
    for (int height = 8; height < 40; ++height) {
        // The face does not exist, so a substitute is used, and that too must keep to the height
        // and to one width for all characters.
        const font face = os_make_font({.face = U"No such face", .height = height, .fixed = true});
        EXPECT_EQ(face->plan().height, height);
        EXPECT_LT(face->metrics().em, height);
        EXPECT_EQ(face->width(U"iiii"), face->width(U"MMMM"));
    }
}

TEST_F(Window, ACharacterOfAnotherFontIsWholeInItsCell) {
    constexpr extent cell{8, 16};
    constexpr char32_t wide_box = U'\U0001F030'; // the back of a domino tile
    const font face = os_make_font({.face = U"DejaVu Sans Mono", .height = cell.height, .fixed = true});
    const image pixels = os_make_image({2 * cell.width, cell.height}, colours::white);
    os_draw(pixels)->cells({}, {&wide_box, 1}, cell.width, {.face = face});
    // Sums how much darker than white the columns are, so that faint edge pixels count by their
    // strength.
    const auto ink = [&](int first, int last) {
        int sum = 0;
        for (int y = 0; y < cell.height; ++y)
            for (int x = first; x < last; ++x) sum += colours::white.green - pixels->at({x, y}).green;
        return sum;
    };
    const int left = ink(0, cell.width / 2), right = ink(cell.width / 2, cell.width);
    // Without this, a character that was not drawn at all would pass the comparison of the halves,
    // 0 against 0.
    EXPECT_GT(left, 0);
    EXPECT_NEAR(left, right, left / 10); // as the tile is: nothing is cut off
    // The image is two cells wide to catch ink that runs over into the next cell.
    EXPECT_EQ(ink(cell.width, 2 * cell.width), 0);
}

} // namespace
} // namespace zalvor
