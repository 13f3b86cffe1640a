/*
 * Sorts the command line into words, settings and browser switches, and reads the session's
 * switches out of the words. rt_keep_arguments() has to run before rt_read_switches(), which sees
 * only what was kept. A script and its arguments end up behind -script, where no more switches are
 * read. The rest turns sizes into bytes and back, and prepares the standard streams as the
 * settings ask.
 */
#include "runtime/settings/cmdline.h"

#include "platform/process.h"
#include "runtime/settings/refused_settings.h"
#include "runtime/settings/settings.h"

#include <algorithm>

namespace zalvor {

command_line rt_arguments;
unsigned rt_host_options = 0;
startup_switches rt_switches;

namespace {

// Bits without a name in debug_flag do nothing, but the report of a crash shows them. A wrong letter voids all.
void read_debug_flags(std::string_view letters) {
    struct flag {
        char letter;
        std::uint32_t bits;
    };
    // Case matters, and 1 and d set the same bit: -DdW gives 0x41.
    constexpr flag flags[] = {{'1', 0x1},  {'d', 0x1},  {'c', 0x2},  {'4', 0x4},   {'K', 0x8},  {'M', 0x10},
                              {'S', 0x20}, {'W', 0x40}, {'w', 0x80}, {'h', 0x100}, {'H', 0x200}};
    for (const char letter : letters) {
        const auto found = std::find_if(std::begin(flags), std::end(flags), [&](flag f) { return f.letter == letter; });
        if (found == std::end(flags)) {
            // This also drops what an earlier -D word has set, since the flags of all such words
            // gather here.
            rt_switches.debug_flags = 0;
            return;
        }
        rt_switches.debug_flags |= found->bits;
    }
}

// Where the arguments of a script begin, with itself: behind -script, or at the first file that is named like one,
// unless a switch says what else to do with it.
int first_of_script(int argc, char** argv) {
    // Behind one of these, a name that ends in .apl no longer makes a script; an explicit -script
    // further on still does.
    constexpr std::string_view with_other_use[] = {"+s", "-c", "-cef_all", "-PREVIEW", "-EDITONLY"};
    for (int i = 1; i < argc; ++i) {
        const std::string_view argument = argv[i];
        if (argument == "-script") return i;
        if (std::ranges::find(with_other_use, argument) != std::end(with_other_use)) break;
        // The next argument belongs to -cef and must not be taken for a file.
        if (argument == "-cef") ++i;
        const bool is_file =
            !argument.starts_with('-') && !argument.starts_with('+') && argument.find('=') == argument.npos;
        if (argument.ends_with(".apl") && is_file) return i;
        // Only the first file can be the script: in "work a.apl", a.apl is an ordinary argument.
        if (is_file) break;
    }
    // Gives argc when there is no -script. The start is limited so that it stays in range when
    // argc is 0.
    return int(std::find(argv + std::min(argc, 1), argv + argc, std::string_view("-script")) - argv);
}

} // namespace

void rt_keep_arguments(int argc, char** argv) {
    rt_arguments = {{argc > 0 ? argv[0] : ""}, {}, {argv, argv + argc}};
    std::vector<std::string>& words = rt_arguments.words;
    const int script = first_of_script(argc, argv);
    // Having no window is the default: unless +s stands before the script, -C is added as if it
    // had been typed.
    if (std::find(argv, argv + script, std::string_view("+s")) == argv + script) words.emplace_back("-C");
    for (int i = 1; i < script; ++i) {
        const std::string_view argument = argv[i];
        // All that follows goes to the browser, even a -script, so nothing is left to sort.
        if (argument == "-cef_all") {
            rt_arguments.browser_switches.insert(rt_arguments.browser_switches.end(), argv + i + 1, argv + argc);
            return;
        }
        if (argument == "-cef" && i + 1 < argc) {
            rt_arguments.browser_switches.emplace_back(argv[++i]);
            continue;
        }
        (argument.find('=') == argument.npos ? words : rt_arguments.settings).emplace_back(argument);
    }
    // A script found by its file name gets the switch in front, so that rt_read_switches() has one
    // form to know: a.apl x becomes -script a.apl x.
    if (script < argc && std::string_view(argv[script]) != "-script") words.emplace_back("-script");
    words.insert(words.end(), argv + script, argv + argc); // what follows belongs to the script
}

void rt_read_switches() {
    const auto& words = rt_arguments.words;
    for (std::size_t i = 1; i < words.size(); ++i) {
        const std::string& word = words[i];
        if (word == "-c") return; // what follows is for the APL program
        if (word == "-script") {
            rt_switches.script = i + 1 < words.size() ? words[i + 1] : "";
            return;
        }
        // Later words win, so +q -q ends as not quiet, and the last word without a sign names the
        // workspace. A word with a sign that fits no branch is passed over silently.
        if (word == "+q" || word == "-q")
            rt_switches.quiet = word == "+q";
        else if (word == "+s" || word == "-C")
            rt_switches.window = word == "+s";
        else if (word == embedding_switch)
            rt_switches.embedded = true;
        else if (word == "--help")
            rt_switches.help = true;
        else if (word == "-PREVIEW")
            rt_switches.preview = true;
        else if (word == "-EDITONLY")
            rt_switches.opens = first_window::editor;
        else if (cfg_fold_name(word) == cfg_fold_name("-Navigate"))
            rt_switches.opens = first_window::explorer;
        else if (word == "-x")
            rt_switches.run_latent = false;
        else if (word.starts_with("-D"))
            read_debug_flags(std::string_view(word).substr(2));
        else if (!word.starts_with('-') && !word.starts_with('+'))
            rt_switches.first_workspace = word;
    }
    // Comes after the loop because the editor and the explorer override the -C that stands among
    // the words by default.
    if (rt_switches.opens == first_window::session) return;
    rt_switches.window = true;
    rt_switches.run_latent = false;
}

// Reads digits with an optional unit and B, in either case; blanks are skipped, and # or a line
// end stops the reading. A plain number counts in KB, so 64, 64K and 64 kb all give 65536. Nothing
// is answered for empty text, a sign, a B without a unit as in 64B, or a size beyond 64 bits.
std::optional<std::uint64_t> rt_parse_size(std::string_view text) {
    std::string significant;
    for (const char c : text) {
        if (c == '#' || c == '\n' || c == '\r') break;
        if (c != ' ' && c != '\t') significant += c;
    }
    if (significant.empty() || significant.size() > 20) return {};

    constexpr std::string_view units = "KMGTPE";
    constexpr auto upper = [](char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; };
    const bool bytes_said = upper(significant.back()) == 'B';
    if (bytes_said) significant.pop_back();
    unsigned shift = 10;
    if (!significant.empty()) {
        if (const auto unit = units.find(upper(significant.back())); unit != units.npos) {
            shift = 10 * static_cast<unsigned>(unit + 1);
            significant.pop_back();
        } else if (bytes_said)
            return {};
    }

    std::uint64_t value = 0;
    if (significant.empty()) return {};
    for (const char c : significant)
        if (c < '0' || c > '9' || __builtin_mul_overflow(value, 10u, &value) ||
            __builtin_add_overflow(value, static_cast<unsigned>(c - '0'), &value))
            return {};
    // Shifting back shows whether bits fell off the top: 15E fits, while 16E would need bit 64 and
    // is refused.
    if (value << shift >> shift != value) return {};
    return value << shift;
}

// Only a size that could be read is raised to the minimum; otherwise is answered as it stands, for
// a setting that is missing or empty and also for a bad one, which is reported first.
std::uint64_t rt_startup_size(std::uint64_t minimum, std::uint64_t otherwise, const char* setting) {
    const auto text = cfg_get_setting(setting);
    if (!text || text->empty()) return otherwise;
    const auto size = rt_parse_size(*text);
    if (!size) rt_refuse_settings({std::string("of a bad startup value for ") + setting});
    return size ? std::max(minimum, *size) : otherwise;
}

// Rounds down, and changes the unit only above 10 GB and above 1 MB: exactly 10 GB reads 10240 MB,
// exactly 1 MB reads 1024 KB, and 1023 bytes read 0 KB.
std::string rt_format_size(std::uint64_t bytes) {
    if (bytes > 0x280000000) return std::to_string(bytes >> 30) + " GB";
    if (bytes > 0x100000) return std::to_string(bytes >> 20) + " MB";
    return std::to_string(bytes >> 10) + " KB";
}

// ZALVOR_NO_STDIO cuts off all three streams, ZALVOR_NO_STDIN just the input. A stream that the
// host left closed is made null too, since the next file to be opened would otherwise get its
// number, and output meant for the terminal would land in that file.
void rt_setup_std_streams() {
    const bool no_output = cfg_get_int("ZALVOR_NO_STDIO", 0) == 1;
    const bool no_input = no_output || cfg_get_int("ZALVOR_NO_STDIN", 0) == 1;
    for (int stream = 0; stream < 3; ++stream)
        if ((stream == 0 ? no_input : no_output) || !os_stream_is_open(stream)) os_make_stream_null(stream);
}

} // namespace zalvor
