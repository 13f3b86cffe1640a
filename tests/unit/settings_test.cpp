// Settings, configuration files and start-up values.
#include "memory/heap/memory1.h"
#include "program/engine.h"
#include "runtime/core_names.h"
#include "runtime/exits.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/config_files.h"
#include "runtime/settings/settings.h"
#include "runtime/syserror.h"
#include "zalvor.h"

#include <cstdlib>
#include <cstring>
#include <dlfcn.h>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

using namespace zalvor;

namespace {

// Settings are read once for each process, so each case starts the test program anew, with these files in one folder.
class settings : public testing::Test {
  protected:
    static constexpr const char* folder_variable = "SETTINGS_TEST_FOLDER";
    std::filesystem::path folder;

    void SetUp() override {
        const auto new_folder = std::filesystem::temp_directory_path() / ("settings" + std::to_string(getpid()));
        setenv(folder_variable, new_folder.c_str(), 0);
        folder = std::getenv(folder_variable);
        std::filesystem::create_directory(folder);
        std::filesystem::current_path(folder);
        for (const char* name : {"A", "B", "C", "MAXWS", "WSPATH", "CONFIGFILE", "USERCONFIGFILE", "LOAD"})
            unsetenv(name);
        setenv("XDG_CONFIG_HOME", folder.c_str(), 1);
    }
    void TearDown() override {
        std::filesystem::current_path("/");
        std::filesystem::remove_all(folder);
        unsetenv(folder_variable);
    }
    void file(const std::string& name, const std::string& text) {
        std::filesystem::create_directories((folder / name).parent_path());
        std::ofstream(folder / name) << text;
    }
};

void start(std::vector<std::string> arguments) {
    arguments.insert(arguments.begin(), "zalvor");
    std::vector<char*> argv;
    for (auto& a : arguments) argv.push_back(a.data());
    rt_keep_arguments(static_cast<int>(argv.size()), argv.data());
    rt_read_switches();
    cfg_init();
}

std::string lookup(const char* name, unsigned sources = cfg_usual_sources) {
    std::string source;
    const auto value = cfg_get_setting(name, sources, &source);
    return value ? *value + " from " + source : source;
}

// Runs the body in a child process and compares what it returns.
#define EXPECT_IN_CHILD(expected, ...)                                                                                 \
    EXPECT_EXIT(                                                                                                       \
        {                                                                                                              \
            const std::string got = [&]() -> std::string { __VA_ARGS__ }();                                            \
            if (got != expected) std::fprintf(stderr, "got: %s\n", got.c_str());                                       \
            std::_Exit(got != expected);                                                                               \
        },                                                                                                             \
        testing::ExitedWithCode(0), "")

TEST_F(settings, the_first_source_that_knows_the_name_answers) {
    file("app.zcfg", "{settings:{A:'app',B:'app'}}");
    file("user.zcfg", "{settings:{A:'user',B:'user',C:'user',D:'user',Editor:{MatchAlpha:1}}}");
    file("zalvor/settings", "# mine\nD = store\ne=store\nMAXWS=\n");
    for (const char* name : {"A", "B", "C"}) setenv(name, "environment", 1);
    const std::vector<std::string> arguments = {"CONFIGFILE=app.zcfg", "USERCONFIGFILE=user.zcfg", "a=line", "AX=1"};

    EXPECT_IN_CHILD("line from Command line", start(arguments); return lookup("A"););
    EXPECT_IN_CHILD("app from app.zcfg", start(arguments); return lookup("B"););
    EXPECT_IN_CHILD("environment from Environment variable", start(arguments); return lookup("C"););
    EXPECT_IN_CHILD("user from user.zcfg", start(arguments); return lookup("d"););
    EXPECT_IN_CHILD("store from Registry", start(arguments); return lookup("E"););
    EXPECT_IN_CHILD("256M from Registry", start(arguments); return lookup("MAXWS"););
    EXPECT_IN_CHILD("256M from Built-in default", start(arguments); return lookup("MAXWS", cfg::defaults););
    EXPECT_IN_CHILD("Not defined", start(arguments); return lookup("F"););
    EXPECT_IN_CHILD("1 from user.zcfg", start(arguments); return lookup("Editor\\MatchAlpha"););
    EXPECT_IN_CHILD("2 from Command line", start({"EDITOR_MATCHALPHA=2"}); return lookup("Editor\\MatchAlpha"););
    EXPECT_IN_CHILD("user from user.zcfg", start(arguments); rt_host_options = ZALVOR_IGNORE_ENVIRONMENT;
                    return lookup("C"););
    // A script sees neither the environment nor the stores, unless the lookup insists.
    EXPECT_IN_CHILD("Not defined", start({"-script", "s.apl", "C=3"}); return lookup("C"););
    EXPECT_IN_CHILD("environment from Environment variable", start({"-script", "s.apl"});
                    return lookup("C", cfg_usual_sources | cfg::despite_script););
}

TEST_F(settings, configuration_files) {
    struct {
        const char *text, *name, *expected;
    } cases[] = {
        {"// nothing", "A", "Not defined"},
        {"{settings:{MAXWS:'64M',},}", "maxws", "64M from a"},
        {"{'settings':{\"A\":\"x\\u00e9\\x41\\\n\\t\",}}", "A", "xéA\t from a"},
        {"{settings:{WSPATH:['a','b',]}}", "WSPATH", "a;b from a"},
        {"{settings:{A:'[B]/sub [C] \\[B]', B:'b'}}", "A", "b/sub [C] [B] from a"},
        {"{settings:{A:'[A]'}}", "A", "[A] from a"},
        {"{settings:{A:'[A][A][A][A][A][A][A][A]'}}", "B", "Not defined"},
        {"{settings:{A:0x1F,B:-.5e+3 /**/}}", "A", "0x1F from a"},
        {"{settings:{A:0x1F,B:-.5e+3 /**/}}", "B", "-.5e+3 from a"},
        {"{settings:{A:1,A:2}}", "A", "1 from a"},
        {"{extend:'b',settings:{A:1}}", "A", "1 from a"},
        {"{extend:'b',settings:{A:1}}", "X", "x from b"},
        {"{extend:'a',settings:{A:1}}", "A", "1 from a"},
        {"{settings:{ConfigFile:'c'}}", "CONFIGFILE", "a from Command line"},
        {"{settings:{LOAD:'sub/w'}}", "LOAD", "sub/w from a"},
    };
    file("b", "{settings:{A:'no',X:'x'}}");
    for (const auto& c : cases) {
        file("a", c.text);
        SCOPED_TRACE(c.text);
        EXPECT_IN_CHILD(c.expected, start({"CONFIGFILE=a"}); return lookup(c.name););
    }
}

TEST_F(settings, faulty_configuration_files_are_reported_and_ignored) {
    struct {
        const char *text, *message;
    } cases[] = {
        {"{settings:{A:01}}", "Error: invalid number, in line 1"},
        {"{settings:{A:1,\n\nB:true}}", "Error: invalid value, in line 3"},
        {"{settings:{A:['a']}}", "Error: array value for \"A\" not permitted, in line 1"},
        {"{settings:{A:'x", "Error: unexpected end of file, in line 1"},
        {"{settings:{A:'x\n'}}", "Error: missing string delimiter, in line 2"},
        {"{settings:{A:'\xff'}}", "Error: invalid character, in line 1"},
        {"{settings:{A:1 B:2}}", "Error: expected ',' or '}', in line 1"},
        {"{settings:{A:1}} x", "Error: trailing characters beyond end of object, in line 1"},
        {"{other:1}", "Error: unexpected name: \"other\", in line 1"},
        {"{extend:'a\\\\b'}", "Error: '\\' in filename - use '/', in line 1"},
        {"/* ", "Error: unterminated comment, in line 1"},
    };
    for (const auto& c : cases) {
        file("a", c.text);
        SCOPED_TRACE(c.text);
        const std::string report = "There were problems processing configuration files:\n" + std::string(c.message) +
                                   " of \"a\".\n/Not defined";
        EXPECT_IN_CHILD(report, start({"CONFIGFILE=a"}); const auto got = cfg_take_config_report();
                        return got + '/' + lookup("A"););
    }
    // Only warnings: the rest counts.
    file("a", "{settings:{A:1}, extend:'a'}");
    EXPECT_IN_CHILD("There were problems processing configuration files:\nWarning: file loop detected, in \"a\".\n",
                    start({"CONFIGFILE=a"});
                    return cfg_take_config_report(););
    EXPECT_IN_CHILD("There were problems processing configuration files:\n"
                    "Warning: failed to open \"none\" (No such file or directory).\n",
                    start({"CONFIGFILE=none"});
                    return cfg_take_config_report(););
    std::string deep;
    for (int i = 0; i < 20; ++i) deep += "a:{";
    file("a", "{settings:{" + deep);
    EXPECT_IN_CHILD("There were problems processing configuration files:\n"
                    "Error: namespaces nested too deeply, in line 1 of \"a\".\n",
                    start({"CONFIGFILE=a"});
                    return cfg_take_config_report(););
}

TEST_F(settings, the_configuration_beside_a_script_is_its_own) {
    file("s.zcfg", "{settings:{A:1}}");
    EXPECT_IN_CHILD("1 from s.zcfg", start({"-script", "s.apl"}); return lookup("A"););
}

TEST_F(settings, numbered_core_files) {
    file("core1", ""), file("core7", ""), file("core2", ""), file("my.core9", ""), file("core3x", "");
    const auto now = std::filesystem::file_time_type::clock::now();
    std::filesystem::last_write_time("core7", now - std::chrono::hours(2));
    std::filesystem::last_write_time("core2", now - std::chrono::hours(1));
    std::filesystem::last_write_time("core1", now);
    EXPECT_IN_CHILD("core3", start({"DIZODUVNAME=core*"}); return fatal_dizoduv_name();); // 2 is in use
    EXPECT_IN_CHILD("core3 ", start({"DIZODUVNAME=core*", "MAXDIZODUVS=3"});
                    const std::string name = fatal_dizoduv_name();
                    return name + (std::filesystem::exists("core7") ? " kept" : " "););
    EXPECT_TRUE(std::filesystem::exists("my.core9") && std::filesystem::exists("core3x"));
    EXPECT_IN_CHILD("core1.dmp", start({"DIZODUVNAME=core*.dmp"}); return fatal_dizoduv_name(););
    EXPECT_IN_CHILD("dizoduv", start({"DIZODUVNAME=a*b*c"}); return fatal_dizoduv_name(););
}

TEST_F(settings, a_broken_interpreter_leaves_a_core_file) {
    file("not a folder", "");
    const auto break_down = [](std::vector<std::string> arguments) {
        start(std::move(arguments));
        ws_heap_init();
        fatal_syserror(123, 7);
    };
    EXPECT_EXIT(break_down({"DIZODUVNAME=core"}), testing::ExitedWithCode(3),
                "Syserror: 123 code: 7\nAn dizoduv file \"core\" has been created.");
    std::ifstream in("core", std::ios::binary);
    const std::string core{std::istreambuf_iterator<char>(in), {}};
    ASSERT_GT(core.size(), 64u);
    std::uint64_t heap_bytes, register_bytes;
    std::memcpy(&heap_bytes, &core[16], 8), std::memcpy(&register_bytes, &core[24], 8);
    const auto number_at = [&core](std::size_t offset, std::size_t bytes = 8) {
        std::uint64_t number = 0;
        std::memcpy(&number, &core.at(offset), bytes);
        return number;
    };
    std::size_t section = 64 + register_bytes + heap_bytes;
    EXPECT_EQ(number_at(36, 4), 2u);
    EXPECT_EQ(number_at(section + 32 + 6 * 8), 123u);
    for (const unsigned kind : {49, 50}) { // the machine stack, the temporaries
        ASSERT_EQ(number_at(section + 4, 2), kind);
        section += 32 + number_at(section + 16);
    }
    const std::string report = core.substr(section);
    EXPECT_TRUE(report.starts_with("\n\n========================== Interesting Information\n!DFLAGS:")) << report;
    EXPECT_NE(report.find("!msg: Syserror: 123 code: 7\n"), report.npos);

    EXPECT_EXIT(break_down({"DIZODUVNAME=not a folder/core"}), testing::ExitedWithCode(3), "Dizoduv was not created");
    EXPECT_EXIT(break_down({"MAXDIZODUVS=0"}), testing::ExitedWithCode(3), "Dizoduv was not created");
    EXPECT_FALSE(std::filesystem::exists("dizoduv"));
}

} // namespace

TEST_F(settings, a_host_may_run_the_session_on_a_thread_of_its_own) {
    file("lines", "2+3\n⎕OFF 5\n");
    const auto host = [] {
        const auto library = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "libzalvor.so";
        void* const start = dlsym(dlopen(library.c_str(), RTLD_NOW), "engine_start");
        if (!start || !std::freopen("lines", "r", stdin) || !std::freopen("shown", "w", stdout)) std::_Exit(99);
        if (reinterpret_cast<decltype(&engine_start)>(start)() == 1) pause();
    };
    EXPECT_EXIT(host(), testing::ExitedWithCode(5), "");
    std::ifstream shown("shown");
    int sum = 0;
    EXPECT_TRUE(shown >> sum && sum == 5);
}

TEST_F(settings, a_start_block_tells_how_the_first_load_went) {
    const auto host = [](std::uint32_t load) {
        rt_start_block block{.flags = ZALVOR_CONSOLE | rt_start_block::enter_loop | load, .path = "missing"};
        if (!std::freopen("shown", "w", stdout)) std::_Exit(99);
        std::_Exit(rt_engine_start_block(block) ? block.result : 99);
    };
    EXPECT_EXIT(host(rt_start_block::load_workspace), testing::ExitedWithCode(err::domain), "");
    EXPECT_EXIT(host(rt_start_block::load_address), testing::ExitedWithCode(err::nonce), "");
}

TEST(startup_values, sizes) {
    struct {
        const char* text;
        std::optional<std::uint64_t> bytes;
    } cases[] = {
        {"256M", 268435456},
        {"2G  # enough", 2147483648},
        {"4096", 4194304},
        {"64KB", 65536},
        {" 8 m ", 8388608},
        {"1X", {}},
        {"1x5M", {}},
        {"64B", {}},
        {"M", {}},
        {"", {}},
        {"-4M", {}},
        {"16E", {}},
        {"99999999999999999999", {}},
        {"000000000000000000001M", {}},
    };
    for (const auto& c : cases) EXPECT_EQ(rt_parse_size(c.text), c.bytes) << c.text;
    EXPECT_EQ(rt_format_size(3ull << 30), "3072 MB");
    EXPECT_EQ(rt_format_size(12ull << 30), "12 GB");
    EXPECT_EQ(rt_format_size(512 << 10), "512 KB");
}

TEST(exit_handlers, run_once_and_latest_first) {
    static std::string ran;
    const exit_handler a = [] { ran += 'a'; }, b = [] { ran += 'b'; };
    static const exit_handler late = [] { ran += '!'; };
    const exit_handler c = [] {
        ran += 'c';
        rt_on_exit(late);
    };
    EXPECT_TRUE(rt_on_exit(a) && rt_on_exit(c) && rt_on_exit(b));
    EXPECT_FALSE(rt_on_exit(a));
    rt_run_exit_handlers();
    rt_run_exit_handlers();
    EXPECT_EQ(ran, "bc!a");
}
