// The options that a user can change, as the settings store has them and as the session obeys them.
#include "ide/options/option_checks.h"
#include "platform/process.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/option_rows.h"

#include <filesystem>
#include <gtest/gtest.h>

using namespace zalvor;

namespace {

// Gives a test a settings file of its own, named after the process so that runs side by side don't
// meet. The session's options are global, so a copy is taken before the test and put back after
// it.
class options : public testing::Test {
  protected:
    const std::filesystem::path store =
        std::filesystem::temp_directory_path() / ("options" + std::to_string(os_process_id()));
    const session_options before = cfg_options;

    void SetUp() override {
        setenv("INIFILE", store.c_str(), 1);
        rt_no_gui = false;
        cfg_delete_value("none"); // reads this store, which is empty
    }
    // The order matters: the file goes first, so that the call after it reads an empty store while
    // INIFILE still names this one. That call may write the file again, hence the second removal.
    void TearDown() override {
        std::filesystem::remove(store);
        cfg_delete_value("none");
        std::filesystem::remove(store);
        rt_no_gui = true;
        unsetenv("INIFILE");
        cfg_options = before;
    }
    // The name must be one of a known row, as the pointer isn't checked. A failed assertion leaves
    // only this function, and the test goes on.
    static void keep(const char* name, const std::string& value) {
        ASSERT_TRUE(cfg_store_option(*cfg_option_by_name(name), value)) << name;
    }
    static std::string kept(const char* name) { return cfg_option_stored(*cfg_option_by_name(name)); }
};

} // namespace

TEST_F(options, whatever_is_stored_the_session_obeys_something_sensible) {
    // Empty, no number, too large for 32 bits in both directions, and two plain values. They are
    // written past the checks of the dialog, as a user could do by editing the file.
    for (const char* const stored : {"", "nonsense", "99999999999999", "-99999999999999", "1", "0"})
        for (const option_row& row : cfg_option_rows()) {
            // Rows without a field in the session's options have nothing to compare.
            if (!row.obeyed) continue;
            ASSERT_TRUE(cfg_set_string(row.setting(), stored));
            cfg_load_trace_options();
            EXPECT_GE(cfg_options.*row.obeyed, row.least) << row.name << '=' << stored;
            EXPECT_LE(cfg_options.*row.obeyed, row.most) << row.name << '=' << stored;
        }
}

TEST_F(options, each_limit_is_taken_obeyed_and_there_again_and_nothing_beyond) {
    using enum option_kind;
    for (const option_row& row : cfg_option_rows()) {
        const bool is_typed = row.kind == whole_number || row.kind == zero_or_one;
        // Other kinds of rows have no pair of limits that could be tried as numbers.
        if (!is_typed && row.kind != check_box) continue;
        for (const std::int32_t limit : {row.least, row.most}) {
            ASSERT_TRUE(cfg_store_option(row, std::to_string(limit)));
            cfg_load_trace_options();
            EXPECT_EQ(cfg_option_stored(row), std::to_string(limit)) << row.name;
            // Where no field obeys the row, the limit is compared with itself and the check
            // passes.
            EXPECT_EQ(row.obeyed ? cfg_options.*row.obeyed : limit, limit) << row.name;
        }
        // Widened first, because one less than the smallest 32-bit number, or one more than the
        // largest, would overflow.
        const std::string below = std::to_string(std::int64_t(row.least) - 1),
                          above = std::to_string(std::int64_t(row.most) + 1);
        // A refused entry gets a text that says why, so an empty answer would mean it was taken.
        // Check boxes can't be typed into and get a fixed text that passes.
        for (const std::string& refused : {below, above, std::string(), std::string("nonsense"), std::string("1 1")})
            EXPECT_NE(is_typed ? cfg_fault_in_entry(row, refused) : "a box takes no text", "")
                << row.name << '=' << refused;
    }
}

TEST_F(options, check_boxes_can_share_a_setting_or_stand_for_a_text) {
    cfg_set_string("SkipLines", "5");
    // The boxes are bits of one number: 5 is 1 + 4, so the first and third are on. Turning on the
    // second adds 2 and keeps the others, which gives 7.
    EXPECT_EQ(kept("skip1") + kept("skip2") + kept("skip3"), "101");
    keep("skip2", "1");
    EXPECT_EQ(cfg_read_store(settings_store::user, "SkipLines"), "7");

    cfg_set_string("ZALVOR_PIXEL_TYPE", "scaledpixel");
    EXPECT_EQ(kept("ZALVOR_PIXEL_TYPE"), "1");
    // Turning the box off leaves an empty text in the store, not a 0.
    keep("ZALVOR_PIXEL_TYPE", "0");
    EXPECT_EQ(cfg_read_store(settings_store::user, "ZALVOR_PIXEL_TYPE"), "");

    // Nothing has been stored yet, so the first box is on by default. The second adds 2 to that 1,
    // and both are kept as 3 under the first one's name.
    EXPECT_EQ(kept("DMXOutputOnError") + kept("DMXOutputInStatus"), "10");
    keep("DMXOutputInStatus", "1");
    EXPECT_EQ(cfg_read_store(settings_store::user, "DMXOutputOnError"), "3");
}

TEST_F(options, a_box_that_shares_a_setting_is_obeyed_under_its_own_name_too) {
    cfg_set_string("SkipLines", "5");
    setenv("AUTO_PAUSE_THREADS", "1", 1);
    // The variable switches off just its own bit of the stored 5, which leaves 4.
    setenv("SKIP1", "0", 1);
    cfg_load_trace_options();
    // The environment belongs to the whole process, so both are removed as soon as the options
    // have been loaded.
    unsetenv("AUTO_PAUSE_THREADS");
    unsetenv("SKIP1");
    EXPECT_EQ(cfg_options.thread_flags, 2);
    EXPECT_EQ(cfg_options.skip_lines, 4);
}

TEST_F(options, other_programs_reach_only_one_by_name) {
    // With 5 the bits on both sides of this option's 2 are set, so a call that touched them would
    // show: 5 becomes 7 and then 5 again. The refused value 2 changes nothing in between.
    cfg_options.thread_flags = 5;
    EXPECT_EQ(cfg_set_option_by_name("auto_pause_threads", "1"), option_answer::done);
    EXPECT_EQ(cfg_options.thread_flags, 7);
    EXPECT_EQ(cfg_get_option_by_name("AUTO_PAUSE_THREADS").value, 1);
    EXPECT_EQ(cfg_set_option_by_name("AUTO_PAUSE_THREADS", "2"), option_answer::bad_value);
    EXPECT_EQ(cfg_set_option_by_name("AUTO_PAUSE_THREADS", "0"), option_answer::done);
    EXPECT_EQ(cfg_options.thread_flags, 5);
    // An option that exists but isn't open to other programs gets a different answer from a name
    // that doesn't exist.
    EXPECT_EQ(cfg_get_option_by_name("TabStops").result, option_answer::not_offered);
    EXPECT_EQ(cfg_get_option_by_name("nothing").result, option_answer::unknown);
}
