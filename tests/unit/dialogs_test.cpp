// Dialogs from tables, and the option sheet's pages and checks, on the offscreen platform.
#include "ide/colours/colour_dialog.h"
#include "ide/dialogs/dialog_table.h"
#include "ide/dialogs/folder_list.h"
#include "ide/options/option_checks.h"
#include "ide/options/option_page_items.h"
#include "ide/options/print_pages.h"
#include "parts/dialogs/guided_keys.h"
#include "parts/event_pump.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/controls/hot_key_field.h"
#include "platform/windows/desktop/clipboard.h"
#include "platform/windows/desktop/unseen_question.h"
#include "platform/windows/input.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "spaces/wsinit.h"

#include <gtest/gtest.h>

namespace zalvor {
namespace {

// Opens dialogs from tables, works most of them by simulated keys, and compares the windows, bound
// variables and lists that come of it. Each test begins with a cleared workspace and a started
// pump. The helpers dispatch after each key until nothing waits, so the statement behind a key
// sees its whole effect. A dialog that no key closes is destroyed by its test, and TearDown lets
// what is still queued run out before the next one. The option tests also ask the checks and the
// pages directly, without keys.
class Dialogs : public testing::Test {
  protected:
    void SetUp() override {
        ws_clear_workspace();
        evt_start_pump();
    }
    void TearDown() override { os_dispatch_until_idle(); }

    static void type(key code, std::u32string text = {}, shift_state shift = {}) {
        os_simulate_key(code, std::move(text), shift);
        os_dispatch_until_idle();
    }
    // Each character is a press of its own with no key code, so a field can refuse one and take
    // the rest: "4x2" leaves 42 in a field for numbers.
    static void type(std::u32string_view text) {
        for (const char32_t c : text) type(key::none, {c});
    }
    static void press_alt(char letter) { type(key_of(letter), {char32_t(letter)}, {.alt = true}); }
};

TEST_F(Dialogs, AllWorksByKeys) {
    enum : int { name = 10, count, ticked, first, second, more };
    std::u32string text = U"old";
    int number = 7, presses = 0;
    bool tick = false, one = true, two = false;
    // The items are bound to the variables above, and these get their new values when the dialog
    // is accepted. All five dialogs of this test come from this one table, so what the first has
    // stored is there for the later ones.
    const dialog_table table{
        .title = U"Test",
        .contents = item::column({item::grid({item::pair(U"Name", item::of(item_kind::field, name).bound(text)),
                                              item::pair(U"Number", item::number(count).bound(number))}),
                                  item::of(item_kind::check_box, ticked, U"Note").bound(tick),
                                  item::group(U"Kind", {item::of(item_kind::radio_button, first, U"One").bound(one),
                                                        item::of(item_kind::radio_button, second, U"Two").bound(two)}),
                                  item::buttons({item::button(more, U"&More"), item::ok(), item::cancel()})})};
    // For other messages the pointer is null and nothing is added. Passing the message on lets the
    // dialog act on it as well; without that, OK could not close it.
    const procedure counting = [&](message& m) {
        const auto* const it = m.as<msg::clicked>();
        presses += it && os_window_number(it->from) == more;
        return m.pass();
    };

    window_id dialog = dlg_open(window_id::none, table, counting);
    EXPECT_EQ(os_focus(), dlg_item(dialog, name)); // with all of its text selected
    type(U"new");
    type(key::tab);
    type(U"4x2");   // a letter is no part of a number
    press_alt('O'); // the letters N, U and M are taken: Note has another
    EXPECT_TRUE(dlg_checked(dialog, ticked));
    // Two is chosen by its letter, and One goes out because both stand in one group.
    press_alt('T');
    EXPECT_FALSE(dlg_checked(dialog, first));
    press_alt('M');
    EXPECT_EQ(presses, 1);
    type(key::tab);
    // Enter accepts the dialog: it closes, and the bound variables have the new values from here
    // on.
    type(key::enter);
    EXPECT_FALSE(os_is_window(dialog));
    EXPECT_EQ(text, U"new");
    EXPECT_EQ(number, 42);
    EXPECT_TRUE(tick && two && !one);

    // Blanks and line ends around a pasted number are dropped: " 7\n" gives 7. Text that is no
    // number changes nothing, so "line" leaves the 42.
    for (const auto& [pasted, expected] : {std::pair(U"3 ", 3), std::pair(U"line", 42), std::pair(U" 7\n", 7)}) {
        // Set anew in each round; otherwise a refused paste would show the number of the round
        // before.
        number = 42;
        dialog = dlg_open(window_id::none, table, counting);
        type(key::tab);
        os_set_clipboard({.text = pasted});
        type(key_of('V'), {}, {.control = true});
        type(key::enter);
        EXPECT_EQ(number, expected);
    }

    dialog = dlg_open(window_id::none, table, counting);
    type(U"lost");
    // Escape closes without storing: the variable still has "new" from the first dialog, not
    // "lost".
    type(key::escape);
    EXPECT_FALSE(os_is_window(dialog));
    EXPECT_EQ(text, U"new");
}

TEST_F(Dialogs, AKeyFieldKeepsItsKeyWhileAltLeadsElsewhere) {
    enum : int { field = 10, box };
    const window_id dialog = dlg_open(
        window_id::none,
        {U"Test", item::column({item::of(item_kind::hot_key, field), item::of(item_kind::check_box, box, U"&Note")})});
    os_set_focus(dlg_item(dialog, field));
    type(key::f8);
    // The field has the focus and takes keys as its value, so two things could go wrong here: Alt
    // alone could wipe out F8, or the field could swallow Alt+N before it reaches the check box.
    type(key::alt);
    press_alt('N');
    EXPECT_EQ(ctl_hotkey_get(dlg_item(dialog, field)), keystroke{key::f8});
    EXPECT_TRUE(dlg_checked(dialog, box));
    os_destroy_window(dialog);
}

TEST_F(Dialogs, WhatDropsDownHasTheKeysUntilItIsClosed) {
    const dialog_table table{.title = U"Test",
                             .contents = item::column({item::of(item_kind::colour_button, 1), item::ok()})};
    int picked = 0;
    const window_id dialog = dlg_open(window_id::none, table, [&](message& m) {
        picked += m.is<msg::colour_picked>();
        return m.pass();
    });
    // The button is the first item and has the focus already. Space drops its colours down, Right
    // goes to another, and the first Enter picks that one without reaching OK. Only the second
    // Enter is for the dialog and closes it.
    type(key::space);
    type(key::right);
    type(key::enter);
    EXPECT_EQ(picked, 1);
    EXPECT_TRUE(os_is_window(dialog));
    type(key::enter);
    EXPECT_FALSE(os_is_window(dialog));
}

TEST_F(Dialogs, AQuestionThatHeHasAskedForTakesStepsAndAnswersAtOnceButNoText) {
    // The presses differ in what the question may make of them. The held one is Enter again, but
    // with its last member set, and does not count even in a question that was asked for.
    const msg::key_down enter{key::enter, U"\r"}, held{key::enter, U"\r", {}, true}, tab{key::tab, U"\t"},
        right{key::right}, letter{key_of('N'), U"n"}, blank{key::space, U" "};
    // Each row has a press, whether the user asked for the question, and whether the press counts.
    // Enter counts in the first row and not in the seventh, where the question came unasked.
    for (const auto& [press, is_asked_for, counts] : {std::tuple(enter, true, true),
                                                      {held, true, false},
                                                      {tab, true, true},
                                                      {right, true, true},
                                                      {letter, true, false},
                                                      {blank, true, false},
                                                      {enter, false, false},
                                                      {right, false, false}}) {
        unseen_question question(is_asked_for);
        question.shows();
        // What is ignored is the opposite of what counts, hence the test for inequality. The
        // letter N, for example, does not count, so it must be ignored, and the Enter right behind
        // it too.
        EXPECT_NE(question.ignores(press), counts);
        EXPECT_NE(question.ignores(enter), counts) << "he has to rest behind one that was thrown away";
    }
}

TEST_F(Dialogs, OneThatWasMadeLargerCanBeSmallAgain) {
    enum : int { folders = 10, beside };
    const dialog_item row = item::row({item::of(item_kind::folder_list, folders), item::button(beside, U"Beside")});
    // One button stands beside the list and the other below it, so their places show what room the
    // list takes.
    const window_id dialog = dlg_open(window_id::none, {U"Test", item::column({row, item::ok()})});
    const rect before = os_window_rect(dialog);
    const auto places_now = [&] {
        return std::pair(os_window_rect(dlg_item(dialog, beside)), os_window_rect(dlg_item(dialog, dialog_button::ok)));
    };
    const auto places = places_now();
    // The corner stays and both sides are doubled, so that the items move because of the new size
    // and not because the dialog went elsewhere.
    os_place_window(dialog, rect::at(before.corner(), {2 * before.width(), 2 * before.height()}));
    // Without this a layout that leaves everything where it was would pass the last check too.
    EXPECT_NE(places_now(), places);
    os_place_window(dialog, before);
    EXPECT_EQ(places_now(), places);
    os_destroy_window(dialog);
}

TEST_F(Dialogs, AFolderListAddsByEnterAndMovesWhatIsChosen) {
    // There is no OK here, and Enter adds the typed folder to the list.
    const dialog_table table{.title = U"Test", .contents = item::of(item_kind::folder_list, 1)};
    const window_id dialog = dlg_open(window_id::none, table), folders = dlg_item(dialog, 1);
    const auto now = [&] { return cfg_lines_to_text(dirlist_folders(folders)); };
    // The empty entry between the two semicolons is dropped, and on the way back each folder ends
    // with a semicolon.
    dirlist_set_folders(folders, cfg_text_to_lines(U"/a;;/b"));
    EXPECT_EQ(now(), U"/a;/b;");
    type(U"/C");
    type(key::enter);
    type(U"/a"); // is there already, and becomes the chosen one
    type(key::enter);
    EXPECT_EQ(now(), U"/a;/b;/C;");
    // Moves the chosen /a down: first /b;/a;/C; and then /b;/C;/a; while the third press finds it
    // at the end and changes nothing.
    press_alt('D');
    press_alt('D');
    press_alt('D'); // it is the last now
    EXPECT_EQ(now(), U"/b;/C;/a;");
    // The moved folder is still the chosen one, so it is /a that goes.
    press_alt('R');
    EXPECT_EQ(now(), U"/b;/C;");
    os_destroy_window(dialog);
}

TEST_F(Dialogs, TheOptionSheetRefusesWhatCannotBe) {
    // The entries of a row are separated by blanks, so none can have a blank in it. Many pairs
    // stand on both sides of a limit: 4M is taken but 4000K is not, as 4M is 4096K. 16E is 2 to
    // the 64th and the long row of nines is larger still, so both must be refused rather than wrap
    // round to something small.
    struct {
        const char *name, *good, *bad;
    } const cases[] = {
        {"maxws", "64M 64MB 64mb 262144 2G 1E 4M", "3M 4000K 64MX M64 1.5G 16E 99999999999999999999999"},
        {"log_size", "80 1M", "79"},
        {"default_fr", "645 1287", "700 2000"},
        {"default_io", "0 1", "2"},
        {"Printing\\MarginLeft", "0 2.54 1000", "1000.5 -1 x"},
        {"TabStops", "1 32", "0 33 4x"},
        {"APL_CODE_E_MAGNITUDE", "-1 2 34", "1 35"},
    };
    const auto each = [](const std::string& entries, auto check) {
        std::istringstream words(entries);
        for (std::string entry; words >> entry;) check(entry);
    };
    for (const auto& [name, good, bad] : cases) {
        // The result is used unchecked, so each name above must be one that the table of options
        // has.
        const option_row& row = *cfg_option_by_name(name);
        // An empty answer means that there is no fault; any other text is the complaint.
        each(good, [&](const std::string& entry) { EXPECT_EQ(cfg_fault_in_entry(row, entry), "") << entry; });
        each(bad, [&](const std::string& entry) { EXPECT_NE(cfg_fault_in_entry(row, entry), "") << name << entry; });
    }
}

TEST_F(Dialogs, EveryPageShowsItsOptionsAsTheyAreKept) {
    option_values values;
    const window_id sheet = os_create_window({.kind = window_kind::plain}, {});
    // Goes through the pages by number. A page put between these two is covered by itself, but one
    // behind print_device is not.
    for (int page = int(option_page::general); page <= int(option_page::print_device); ++page) {
        const window_id made = cfg_page_make(sheet, option_page(page), values, [](const option_row&) { return true; });
        for (const option_row& row : cfg_option_rows()) {
            // Asked before the rows of other pages are skipped, so it has to bear those too; what
            // it gives for them is not looked at.
            const window_id control = cfg_page_control(made, row);
            if (row.page != option_page(page) || row.kind == option_kind::heading) continue;
            EXPECT_NE(control, window_id::none) << row.name;
            // An option that is merely shown has a control but nothing to read back. Its value is
            // compared with itself, which leaves the control as the one thing checked.
            const bool has_value = row.kind != option_kind::shown_only;
            EXPECT_EQ(has_value ? cfg_page_read(made, row) : values[row], values[row]) << row.name;
        }
        os_destroy_window(made);
    }
    os_destroy_window(sheet);
}

TEST_F(Dialogs, UnlessToldOtherwiseTheSessionPrintsItsOwnLog) {
    option_values values;
    // Nothing has been set in these values, so the choice rests on what they are from the start.
    cfg_print_choose_part(values, false);
    EXPECT_EQ(values[*cfg_option_by_name("Printing\\PrintThisLog")], "1");
}

TEST_F(Dialogs, KeysTurnThePagesOfTheColours) {
    ide_colours_dialog(window_id::none);
    const window_id dialog = os_active_window();
    // Finds the label by how its text begins, as its number is not known here. If none of the
    // numbers 1 to 49 has such a text, the last one read is returned, and the comparisons for a
    // change of page then fail.
    const auto chosen_element = [dialog] {
        std::u32string text;
        constexpr int ids = 50;
        for (int id = 1; id < ids && !text.starts_with(U"Colour for "); ++id) text = dlg_text(dialog, id);
        return text;
    };
    const std::u32string first = chosen_element();
    type(key::tab, {}, {.control = true});
    const std::u32string second = chosen_element();
    EXPECT_NE(second, first);
    type(key::page_down, {}, {.control = true});
    EXPECT_NE(chosen_element(), second);
    // Two steps back undo the two forward, one by each pair of keys, so the first page must be
    // there again.
    type(key::page_up, {}, {.control = true});
    type(key::tab, {}, {.shift = true, .control = true});
    EXPECT_EQ(chosen_element(), first);
    os_destroy_window(dialog);
}

} // namespace
} // namespace zalvor
