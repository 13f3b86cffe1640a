// Writing the settings store, and the window for years of two digits.
#include "parts/kept_places.h"
#include "parts/scaling.h"
#include "platform/files.h"
#include "platform/process.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/remembered.h"
#include "runtime/settings/settings.h"
#include "runtime/settings/yywindow.h"
#include "runtime/text/unicode.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <set>

using namespace zalvor;

namespace {

class cfgstore : public testing::Test {
  protected:
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("cfgstore" + std::to_string(os_process_id()));
    const std::string path = folder / "not yet there" / "settings";

    void SetUp() override {
        setenv("INIFILE", path.c_str(), 1);
        rt_no_gui = false;
    }
    void TearDown() override {
        rt_no_gui = true;
        unsetenv("INIFILE");
        std::filesystem::remove_all(folder);
    }

    void put(const std::string& text) {
        std::filesystem::create_directories(std::filesystem::path(path).parent_path());
        std::ofstream(path) << text;
    }
    std::string content() {
        std::ifstream file(path);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    static std::string writer(const std::string& environment) { // a command for the shell
        return environment + " '" + os_program_path() +
               "' --gtest_also_run_disabled_tests --gtest_filter=cfgstore_child.* >/dev/null 2>&1";
    }
};

} // namespace

TEST(cfgstore_child, DISABLED_writes_one_setting) {
    rt_no_gui = false;
    ASSERT_TRUE(cfg_set_string(os_environment("SETTING").value(), "new"));
}

TEST_F(cfgstore, changes_leave_the_other_lines_alone) {
    put("# mine\nfirst = 1\nGroup\\A=2\nlast=3\nFIRST=4\nGroups=5\n");
    EXPECT_TRUE(cfg_set_int("First", -7));
    EXPECT_TRUE(cfg_set_string("odd", " a\nb=c"));
    EXPECT_TRUE(cfg_delete_subkey("group"));
    EXPECT_TRUE(cfg_delete_value("never there"));
    for (const char* name : {"", "#a", "a=b", "a\nb", " a", "a:hex"}) EXPECT_FALSE(cfg_set_string(name, "1")) << name;
    rt_no_gui = true;
    EXPECT_FALSE(cfg_set_string("last", "0") || cfg_delete_value("last"));
    EXPECT_EQ(content(), "# mine\nFirst=-7\nlast=3\nGroups=5\nodd:hex=20610a623d63\n");
    EXPECT_EQ(cfg_get_int("FIRST", 0), -7);
    EXPECT_EQ(cfg_get_setting("odd"), " a\nb=c");
}

TEST_F(cfgstore, a_kill_or_a_full_disk_at_any_step_leaves_the_old_settings_or_the_new) {
    const std::string before = "kept=1\nA=old\n", after = "kept=1\nA=new\n";
    for (const std::string fault : {"stop", "tear", "full"}) {
        int step = 1;
        for (;; ++step) {
            put(before);
            const bool told_of_success =
                std::system(writer("SETTING=A ZALVOR_FAULT=" + fault + ':' + std::to_string(step)).c_str()) == 0;
            EXPECT_TRUE(content() == after || (content() == before && !told_of_success)) << fault << step;
            if (told_of_success) break;
            ASSERT_LT(step, 20);
        }
        EXPECT_GT(step, 3) << "write, sync and rename are steps";
    }
}

TEST_F(cfgstore, sessions_that_write_at_once_lose_nothing) {
    ASSERT_EQ(std::system(("for n in a b c d e f g h; do " + writer("SETTING=$n") + " & done; wait").c_str()), 0);
    for (char name = 'a'; name <= 'h'; ++name) EXPECT_NE(content().find(name + std::string("=new\n")), path.npos);
}

TEST_F(cfgstore, the_session_remembers_its_windows_and_answers) {
    window_edges edges{};
    cfg_save_window_rect({-1, 2, 300, 400}, "Editor");
    EXPECT_TRUE(cfg_load_window_rect("Editor", edges));
    cfg_set_string("WindowRects\\Editor", "10,20");
    EXPECT_FALSE(cfg_load_window_rect("Editor", edges));
    EXPECT_EQ(edges, (window_edges{10, 20, 300, 400}));

    win_choose_dpi_percentage(100);
    win_keep_place({10, 20, 300, 400}, "Editor");
    win_choose_dpi_percentage(200); // a denser screen
    EXPECT_EQ(win_kept_place("Editor"), (rect{20, 40, 600, 800}));
    win_choose_dpi_percentage(0);

    const column_layout layout{{1, 0}, {0x20202020, 10}};
    cfg_save_listview_columns(layout, "List");
    EXPECT_EQ(cfg_restore_listview_columns("List").order, layout.order);
    EXPECT_EQ(cfg_restore_listview_columns("List").widths, layout.widths);

    cfg_save_sort_state({"Key", true});
    EXPECT_TRUE(cfg_load_sort_state().value().descending);
    cfg_set_confirmation("Close", 6);
    EXPECT_EQ(cfg_get_confirmation("Close"), 6);
    cfg_set_confirmation("Close", -1);
    EXPECT_FALSE(cfg_get_confirmation("Close"));
}

TEST(yywindow, two_digits_find_their_century) {
    constexpr int now = 2024;
    const struct {
        const char* setting;
        int digits, year;
    } cases[] = {{"1950", 49, 2049},     {"1950", 50, 1950},   {"-50", 73, 2073},     {" - 50 ", 74, 1974},
                 {"1950,2000", 0, 2000}, {"1950,2000", 1, 0},  {"-30,-10", 14, 2014}, {"-30,-10", 15, 0},
                 {"2010,2000", 5, 0},    {"1920,1980", 19, 0}, {"1990, 10", 34, 2034}};
    for (const auto& c : cases) EXPECT_EQ(yy_window::parse(c.setting, now).value().expand(c.digits, now), c.year);
    for (const char* bad : {"1900,2000", "1950x", "19500", ",1950", "1950,,2000", "1950,2000,", "1950,2000-", "1 2 3"})
        EXPECT_FALSE(yy_window::parse(bad, now)) << bad;
}
