// The command line: words, NAME=value settings and a script with its arguments; and the few start-up values that
// must be read before there is a workspace.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace zalvor {

struct command_line {
    std::vector<std::string> words;    // the program first, then "-C" unless +s is there, then all that is no setting
    std::vector<std::string> settings; // NAME=value
    std::vector<std::string> given;    // all, as they came
    std::vector<std::string> browser_switches = {}; // the word after each -cef, and all after -cef_all
};
extern command_line rt_arguments;
void rt_keep_arguments(int argc, char** argv);
extern unsigned rt_host_options; // option bits of zalvor.h

enum class first_window { session, explorer, editor };

// The switches among the words.
struct startup_switches {
    std::uint8_t quiet = 2;                     // 0: -q, input from a file goes on after an error; 1: +q; 2: not said
    bool run_latent = true;                     // -x turns it off
    std::uint32_t debug_flags = 0;              // -D and letters
    std::string first_workspace;                // the last word without a sign
    std::optional<std::string> script;          // -script FILE; its own arguments follow in the words
    bool window = false;                        // +s: the session opens one, where there is a display; -C: none
    first_window opens = first_window::session; // -Navigate, -EDITONLY FILE: what shows in place of the session
    bool embedded = false;                      // -Embedding: it serves its objects to other programs, and nobody types
    bool help = false;                          // --help: it tells its switches, and ends
    bool preview = false;                       // -PREVIEW: the file shows in a window, and there is no session
};
extern startup_switches rt_switches;
constexpr char embedding_switch[] = "-Embedding";
void rt_read_switches();

namespace debug_flag {
enum : std::uint32_t {
    log_keys = 0x8,
    check_heap = 0x40 | 0x80,
    free_dead_references = 0x100 | 0x200, // between two lines
};
}

// 4M, 64KB, 2G # with a comment; digits alone are kilobytes. Nothing for a text that is no size.
std::optional<std::uint64_t> rt_parse_size(std::string_view text);
std::uint64_t rt_startup_size(std::uint64_t minimum, std::uint64_t otherwise, const char* setting);
std::string rt_format_size(std::uint64_t bytes);

void rt_setup_std_streams(); // one that is closed, or not to be used, leads nowhere

} // namespace zalvor
