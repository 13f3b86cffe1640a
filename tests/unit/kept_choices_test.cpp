// What users choose for keys and for the language bar comes back from the settings.
#include "ide/language_bar/bar_layout.h"
#include "platform/process.h"
#include "runtime/settings/cfgstore.h"
#include "session/keys/shortcut_store.h"

#include <filesystem>
#include <gtest/gtest.h>

using namespace zalvor;

// Gives each process a settings file of its own, named by the process number, so that test
// programs running side by side do not meet and the user's own settings stay untouched.
class kept_choices : public testing::Test {
  protected:
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("choices" + std::to_string(os_process_id()));

    void SetUp() override {
        setenv("INIFILE", (folder / "settings").c_str(), 1);
        rt_no_gui = false;
    }
    // The keys are deleted while INIFILE still points at this folder; only then are the variable
    // and the folder removed.
    void TearDown() override {
        cfg_delete_subkey("KeyboardShortcuts");
        rt_no_gui = true;
        unsetenv("INIFILE");
        std::filesystem::remove_all(folder);
    }
};

TEST_F(kept_choices, of_keys_for_commands_and_characters) {
    const keystroke ctrl_delete{key::del, {.control = true}}, alt_i{key_of('I'), {.alt = true}};
    sess_choose_key(keycmd::cut, ctrl_delete);
    // The key now belongs to cut, so asking for copy names cut as the conflict, while cut does not
    // conflict with itself. Ctrl+C was not chosen here and is found as copy's own.
    EXPECT_TRUE(sess_shortcuts_conflicts(keycmd::copy, ctrl_delete).starts_with(U"CT:"));
    EXPECT_TRUE(sess_shortcuts_conflicts(keycmd::cut, ctrl_delete) == U"<nothing>");
    EXPECT_TRUE(sess_shortcuts_conflicts(keycmd::cut, {key_of('C'), {.control = true}}).starts_with(U"CP:"));
    EXPECT_TRUE(sess_shortcuts_help_text().find(U"CT:") != std::u32string::npos);
    sess_save_shortcuts();
    // Written by hand under the code of ⍳. The length is given because the value contains zero
    // bytes, at which a plain C string would end. It has to read back as Alt+I.
    ASSERT_TRUE(cfg_set_string("KeyboardShortcuts\\chars\\0x2373", std::string("I\4\0\0", 4)));

    // Forgets the choice in memory, so that what the load brings back can only come from the
    // settings.
    sess_choose_key(keycmd::cut, {});
    sess_load_shortcuts();
    EXPECT_EQ(sess_command_for_key(ctrl_delete), keycmd::cut);
    ASSERT_TRUE(sess_charkey_for_key(alt_i));
    EXPECT_EQ(sess_charkey_for_key(alt_i)->code, key_code(U'⍳'));

    sess_choose_key(keycmd::cut, {});
    sess_save_shortcuts();
    // Saving also removes the entry of a key that is no longer chosen, rather than leaving the old
    // one to return at the next load.
    EXPECT_TRUE(cfg_names_in("KeyboardShortcuts\\keys").empty());
    charkey_table.clear();
}

TEST_F(kept_choices, of_symbols_in_the_language_bar) {
    langbar_items items = sess_langbar_read();
    const std::size_t built_in = items.size();
    ASSERT_GT(built_in, 50u);
    const langbar_item first = items[0];
    // Three kinds of change at once: an item removed, two exchanged and one shown differently.
    items.erase(items.begin());
    std::swap(items[0], items[2]);
    items[0].display = U":If";
    sess_langbar_write(items);
    const langbar_items again = sess_langbar_read();
    ASSERT_EQ(again.size(), items.size());
    for (std::size_t i = 0; i < items.size(); ++i) {
        EXPECT_TRUE(again[i].name == items[i].name && again[i].display == items[i].display) << i;
        EXPECT_TRUE(again[i].help == items[i].help && again[i].symbol == items[i].symbol) << i;
    }
    lb_reset_from_machine();
    EXPECT_TRUE(sess_langbar_read()[0].name == first.name);
}

TEST(language_bar, wraps_before_its_end_and_lets_items_change_places) {
    langbar_items items;
    for (const std::u32string_view shown : {U"+", U":If", U"", U"×"}) {
        items.emplace_back();
        items.back().display = shown;
    }
    // An item is 8 wide per character plus 2 on both sides, so + takes 12 and :If takes 28. The
    // keyboard needs 20 at the right, from 75 - 2 - 20 = 53, so items must end by 51. The last one
    // does not fit there and begins a second row at 21, on the border of the first.
    const langbar_places places = sess_langbar_layout(items, 75, {{8, 16}, {20, 16}, 2, 2});
    EXPECT_EQ(places.items[0], (rect{2, 2, 14, 22}));
    EXPECT_EQ(places.items[1], (rect{13, 2, 41, 22})); // they share a border
    EXPECT_EQ(places.items[2], (rect{40, 2, 51, 22})); // a blank takes what is left: the keyboard's place begins there
    EXPECT_EQ(places.items[3], (rect{2, 21, 14, 41}));
    EXPECT_EQ(places.keyboard, (rect{53, 2, 73, 22}));
    EXPECT_EQ(places.height, 43);

    langbar_items groups = items; // those between two blanks stay together
    groups[1].display = U"";
    groups[2].display = U"÷";
    // Items must end by 68 - 2 - 20 - 2 = 44 here. The ÷ alone would fit behind the blank but ×
    // would not, so both go to the next row.
    EXPECT_EQ(sess_langbar_layout(groups, 68, {{8, 16}, {20, 16}, 2, 2}).items[2], (rect{2, 21, 14, 41}));

    // The place to move to is counted before the item is taken out: moving item 0 before item 3
    // lands it at index 2.
    const auto order_after = [&](int moved, int before) {
        langbar_items changed = items;
        sess_langbar_move(changed, moved, before);
        std::u32string order;
        for (const langbar_item& item : changed) order += item.is_blank() ? U'_' : item.display[0];
        return order;
    };
    EXPECT_TRUE(order_after(0, 3) == U":_+×");
    EXPECT_TRUE(order_after(0, 4) == U":_×+"); // behind the last
    EXPECT_TRUE(order_after(3, 1) == U"+×:_");
    EXPECT_TRUE(order_after(2, 2) == U"+:_×");
}
