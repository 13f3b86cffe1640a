// The pieces of windows that know no GUI objects, on the offscreen platform.
#include "parts/dialogs/guided_keys.h"
#include "parts/dialogs/page_sheet.h"
#include "parts/event_pump.h"
#include "parts/strips/status_strip.h"
#include "parts/strips/tool_strip.h"
#include "parts/views/view_input.h"
#include "platform/windows/input.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "spaces/wsinit.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace zalvor {
namespace {

using enum window_kind;
using texts = std::vector<std::string>;

// Gives a test a form that writes down what its children tell it, as a word and a number. Tests
// act through after and compare the list it returns, so both missing and surplus messages are
// found.
class Parts : public testing::Test {
  protected:
    texts told;
    window_id form = window_id::none;

    void SetUp() override {
        ws_clear_workspace();
        evt_start_pump();
        form = os_create_window({.kind = plain, .place = {0, 0, 400, 300}}, [this](message& m) {
            // The result of the handler is the answer to the sender: true for an expanding item
            // forbids it. The comma writes the message down first.
            return m.handle([&](msg::clicked& it) { say("clicked", os_window_number(it.from)); },
                            [&](strip_msg::tool_chosen& it) { say("tool", it.id); },
                            [&](strip_msg::status_pressed& it) { say("status", it.id); },
                            [&](view_msg::expanding& it) {
                                return say(it.opens ? "opens" : "closes", it.item), it.item == refused;
                            },
                            [&](view_msg::label_edited& it) { say("edited", it.item); },
                            [&](view_msg::item_activated& it) { say("activated", it.item); });
        });
    }
    // What is still waiting is dispatched while the fixture exists, since the form's handler
    // writes to it.
    void TearDown() override { os_destroy_window(form), os_dispatch_until_idle(); }

    static constexpr int refused = 2;
    void say(std::string what, int number) { told.push_back(what + " " + std::to_string(number)); }

    window_id add(window_id parent, window_kind kind, int line, std::u32string text = {}) {
        return os_create_window({.kind = kind,
                                 .parent = parent,
                                 .place = rect::at({10, 10 + 30 * line}, {100, 25}),
                                 .id = line,
                                 .text = text,
                                 .visible = true},
                                {});
    }
    // Forgets what was told before, runs the inputs from left to right and returns only what they
    // caused.
    texts after(auto... inputs) {
        told.clear();
        (inputs(), ...);
        os_dispatch_until_idle();
        return told;
    }
    // Gives back an input to be run later; nothing is pressed until after calls it.
    static auto type(key code, std::u32string text = {}, shift_state shift = {}) {
        return [=] { os_simulate_key(code, text, shift), os_dispatch_until_idle(); };
    }
    static auto click(window_id window, point at) {
        return [=] { os_simulate_click(window, at), os_dispatch_until_idle(); };
    }
};

TEST_F(Parts, KeysGoRoundADialogAndPressItsButtons) {
    // The ids run from 0 to 6 in this order, so clicked 5 is OK and clicked 6 is Cancel.
    const window_id name = add(form, line_edit, 0, U"typed"), label = add(form, plain, 1, U"&Size"),
                    size = add(form, line_edit, 2), red = add(form, radio_button, 3, U"&Red"),
                    blue = add(form, radio_button, 4, U"&Blue"), ok = add(form, push_button, 5, U"OK"),
                    cancel = add(form, push_button, 6, U"&Cancel");
    os_control<button_control>(blue)->set_checked(true);
    // The first of the two is pressed by Enter and the second by Escape, wherever the focus is.
    keys_guide(form, {ok, cancel});
    os_show_window(form);
    os_dispatch_until_idle();
    EXPECT_EQ(os_focus(), name);
    // The first field gets the focus with its whole text selected, all 5 letters of it.
    EXPECT_EQ(os_control<edit_control>(name)->selection(), (text_range{0, 5}));

    std::vector<window_id> met;
    // The label is passed over, and the run of radio buttons is entered at blue, which is the
    // checked one.
    for (int i = 0; i < 5; ++i) after(type(key::tab)), met.push_back(os_focus());
    EXPECT_EQ(met, (std::vector{size, blue, ok, cancel, name})); // a run of radio buttons is one stop
    after(type(key::tab, {}, {.shift = true}));
    EXPECT_EQ(os_focus(), cancel);

    // A label can't have the focus, so its letter leads to the control behind it, and nothing is
    // clicked.
    EXPECT_EQ(after(type(key_of('S'), U"s", {.alt = true})), texts{});
    EXPECT_EQ(os_focus(), size);
    EXPECT_EQ(after(type(key::enter)), texts{"clicked 5"});
    EXPECT_EQ(after(type(key::escape)), texts{"clicked 6"});
    EXPECT_EQ(after(type(key_of('R'), U"r", {.alt = true})), texts{"clicked 3"});
    // An arrow key moves on within the run and clicks the button it comes to.
    EXPECT_EQ(after(type(key::down)), texts{"clicked 4"});
    after(type(key_of('S'), U"s")); // without Alt a letter finds a caption only where none can be typed
    EXPECT_EQ(os_focus(), size);
    // Now the focus is in a field, so the same letter is typed.
    after(type(key_of('S'), U"s"));
    EXPECT_EQ(os_text(size), U"s");
    EXPECT_FALSE(os_text(label).empty() || os_focus() == red);
}

TEST_F(Parts, StripsTellWhichToolOrPartWasPressed) {
    // Counts on from 1, so tool 3 is wrap and status 6 is position.
    enum { cut = 1, never, wrap, state, middle, position };
    const window_id field = add(form, line_edit, 0);
    const window_id tools = strip_create_tools(form, {{.id = cut, .caption = U"Cut"},
                                                      {.id = never, .caption = U"Never", .enabled = false},
                                                      {.kind = tool_kind::separator},
                                                      {.kind = tool_kind::control, .control = field},
                                                      {.id = wrap, .kind = tool_kind::check, .caption = U"Wrap"}});
    os_place_window(tools, {0, 0, 400, strip_thickness(tools, 400)});
    os_show_window(form);
    // A control given to the strip becomes its child, though it was made as a child of the form.
    EXPECT_EQ(os_parent(field), tools);
    EXPECT_GT(strip_thickness(tools, 60), strip_thickness(tools, 400)); // it breaks into lines
    const int y = os_client_rect(tools).centre().y;
    EXPECT_EQ(after(click(tools, {8, y})), texts{"tool 1"});
    // The places of the tools depend on the widths of their captions, so the two around the field
    // are found from its edges.
    EXPECT_EQ(after(click(tools, {os_window_rect(field).left - 20, y})), texts{}); // the disabled one
    EXPECT_EQ(after(click(tools, {os_window_rect(field).right + 8, y})), texts{"tool 3"});
    os_set_focus(tools);
    // The key passes over the disabled tool and the field, and Enter then presses wrap.
    EXPECT_EQ(after(type(key::right), type(key::enter)), texts{"tool 3"});

    // The part with a fixed width ends at the right edge, at 400, and the stretching one takes all
    // that is free up to it.
    const window_id status = strip_create_status(
        form, {{.id = state, .text = U"Ready"}, {.id = middle, .stretches = true}, {.id = position, .columns = 8}});
    os_place_window(status, {0, 270, 400, 270 + strip_status_height(status)});
    strip_set_status(status, position, U"12:40");
    EXPECT_EQ(strip_status(status, position), U"12:40");
    EXPECT_EQ(strip_status_rect(status, position).right, 400);
    EXPECT_EQ(strip_status_rect(status, middle).right, strip_status_rect(status, position).left);
    EXPECT_EQ(after(click(status, {395, 8})), texts{"status 6"});
    os_place_window(status, {0, 270, 30, 290}); // no part lies on another
    EXPECT_TRUE((strip_status_rect(status, position) & strip_status_rect(status, state)).empty());
}

TEST_F(Parts, ASheetMakesPagesWhenTheyAreTurnedToAndAppliesWhatChanged) {
    bool may_apply = false;
    // Both functions of a page tell when they are called. The page looks at may_apply by
    // reference, so the sheet has to be closed before the test ends.
    const auto page = [&](std::u32string title, int number) {
        return sheet_page{.title = title,
                          .create =
                              [=, this](window_id sheet) {
                                  say("made", number);
                                  const window_id made = os_create_window({.kind = plain, .parent = sheet}, {});
                                  add(made, line_edit, number);
                                  return made;
                              },
                          .apply = [&, number] { return say("applied", number), may_apply; }};
    };
    const auto open = [&] {
        return sheet_open({.title = U"Sheet",
                           .owner = form,
                           .page_size = {300, 200},
                           .pages = {page(U"&First", 0), page(U"&Second", 1)},
                           .closed = [this] { say("closed", 0); }});
    };
    os_show_window(form);
    window_id sheet = open();
    os_dispatch_until_idle();
    // Only the page in front exists so far; the second is made when it is turned to.
    EXPECT_EQ(told, texts{"made 0"});
    EXPECT_EQ(os_client_rect(sheet_page_window(sheet, 0)).size(), (extent{300, 200}));
    EXPECT_TRUE(os_contains(sheet_page_window(sheet, 0), os_focus()));
    EXPECT_EQ(after(type(key::tab, {}, {.control = true})), texts{"made 1"});
    EXPECT_TRUE(os_contains(sheet_page_window(sheet, 1), os_focus()));
    // Marks the page that holds the focus, the second, as changed. The first is never marked, so
    // it isn't applied below.
    sheet_note_change(os_focus());
    after(type(key_of('F'), U"f", {.alt = true}));
    EXPECT_EQ(sheet_current_page(sheet), 0);
    EXPECT_EQ(after(type(key::enter)), texts{"applied 1"}); // refused: the sheet turns there and stays
    EXPECT_EQ(sheet_current_page(sheet), 1);
    may_apply = true;
    // A page that refused is still marked, so the next Enter tries it again, and the sheet closes
    // only once it agrees.
    EXPECT_EQ(after(type(key::enter)), (texts{"applied 1", "closed 0"}));
    EXPECT_FALSE(os_is_window(sheet));
    sheet = open();
    // Escape closes the sheet without applying a page.
    EXPECT_EQ(after(type(key::escape)), texts{"closed 0"});
}

TEST_F(Parts, ATreeOpensAndEditsItsItems) {
    const window_id view = os_create_window(
        {.kind = tree_view, .parent = form, .place = {0, 0, 300, 280}, .visible = true}, view_procedure);
    os_data<view_habits>(view).edits_labels = true;
    auto& tree = *os_control<tree_control>(view);
    // The number behind a text is its depth. Items are counted through the whole tree, so one is
    // 0, its child 1 and two is 2, the one that the form refuses to open.
    tree.insert(no_item, 0, {{U"one"}, {U"below", 1}, {U"two"}, {U"below", 1}});
    os_show_window(form);
    os_set_focus(view);
    tree.select({0});
    EXPECT_EQ(after(type(key::right)), texts{"opens 0"});
    EXPECT_TRUE(tree.state(0).expanded);
    tree.select({refused});
    EXPECT_EQ(after(type(key::right)), texts{"opens 2"});
    EXPECT_FALSE(tree.state(refused).expanded);
    EXPECT_EQ(after(type(key::enter)), texts{"activated 2"});
    view_edit_label(view, 1);
    // The old label is replaced by the first letter typed, Enter takes the new one, and the focus
    // goes back to the tree.
    EXPECT_EQ(after(type(key_of('N'), U"n"), type(key::enter)), texts{"edited 1"});
    EXPECT_EQ(tree.label(1), U"n");
    EXPECT_EQ(os_focus(), view);
}

TEST_F(Parts, AnItemThatMayOpenGetsItsChildrenWhenItDoes) {
    const window_id view = os_create_window(
        {.kind = tree_view, .parent = form, .place = {0, 0, 300, 280}, .visible = true}, [&](message& m) {
            // The handler finds the tree by the message and otherwise uses only the fixture,
            // because the window is destroyed after the variables of the test are gone.
            auto& tree = *os_control<tree_control>(m.to);
            const auto* const it = m.as<view_msg::expanding>();
            // The child is put in before view_serve goes on with the message, so it is there when
            // the item opens. It gets the number behind its parent, and the items below move down
            // by one.
            if (it && it->opens && tree.label(it->item) == U"full") tree.insert(it->item, it->item + 1, {{U"below"}});
            if (it && it->opens && tree.label(it->item) == U"empty") tree.set_may_open(it->item, false);
            if (m.is<view_msg::selection_moved>()) say("selected", tree.current());
            return view_serve(m, {.tells_selection = true});
        });
    auto& tree = *os_control<tree_control>(view);
    tree.insert(no_item, 0, {{.text = U"full", .may_open = true}, {.text = U"empty", .may_open = true}});
    os_show_window(form);
    os_set_focus(view);
    tree.select({0});
    EXPECT_EQ(after(type(key::right)), texts{"opens 0"});
    EXPECT_EQ(tree.count(), 3);
    EXPECT_TRUE(tree.state(0).expanded);
    // With the new child at 1, the empty item is now 2.
    EXPECT_EQ(after(type(key::down), type(key::down)), (texts{"selected 1", "selected 2"}));
    EXPECT_EQ(after(type(key::right)), texts{"opens 2"});
    EXPECT_FALSE(tree.state(2).expanded);
    EXPECT_EQ(after(type(key::right)), texts{}); // it has shown that there is nothing
    const auto mouse = [&](auto input) { return [=] { os_simulate_mouse(view, input), os_dispatch_until_idle(); }; };
    const point pressed = tree.label_rect(0).centre(), released = tree.label_rect(1).centre();
    EXPECT_EQ(after(mouse(msg::mouse_down{pressed}), mouse(msg::mouse_move{released}), mouse(msg::mouse_up{released})),
              (texts{"selected 0", "selected 1"})); // he has slipped
    // Moves the selection while the button is held down and no mouse move comes; letting go then
    // tells nothing more.
    const auto scroll_on = [&] { tree.select({1}); };
    EXPECT_EQ(after(mouse(msg::mouse_down{pressed}), scroll_on, mouse(msg::mouse_up{released})),
              (texts{"selected 0", "selected 1"}));
}

TEST_F(Parts, AListSaysWhichOfItsRowsNeedDetails) {
    static int times; // the window outlives the test
    times = 0;
    const window_id view = os_create_window(
        {.kind = list_view, .parent = form, .place = {0, 0, 300, 280}, .visible = true}, [&](message& m) {
            // Counts how often the view says that other rows have come into sight, which is when a
            // caller would fetch their details.
            times += m.is<msg::other_items_in_view>();
            return view_serve(m, {});
        });
    auto& list = *os_control<list_view_control>(view);
    list.set_options({{}, list_layout::report});
    list.set_columns({{U"Name"}, {U"Size"}, {U"Date"}});
    list.set_items(std::vector<std::u32string>(100'000, U"row"));
    os_show_window(form);
    os_dispatch_until_idle();
    const std::vector<int> first = list.items_in_view();
    ASSERT_FALSE(first.empty());
    EXPECT_EQ(first.front(), 0);
    // Out of 100,000 rows only those in sight are named, so details are never needed for all of
    // them.
    EXPECT_LT(first.back(), 100);
    // The first showing may have been counted already, and only the jump is to be measured.
    times = 0;
    list.reveal(50'000);
    os_dispatch_until_idle();
    EXPECT_GT(times, 0);
    // A binary search needs the rows in rising order.
    EXPECT_TRUE(std::ranges::binary_search(list.items_in_view(), 50'000));
    list.set_column_order({0, 2, 1});
    EXPECT_EQ(list.column_order(), (std::vector{0, 2, 1}));
}

} // namespace
} // namespace zalvor
