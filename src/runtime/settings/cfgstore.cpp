/*
 * Keeps the settings of the user and the machine in maps by folded name, filled from their files
 * at first use. Lookups search the maps under in_use. Changes go through rewrite(), which reads
 * the user's file afresh, exchanges lines, replaces the file and only then renews the map. Before
 * that, the setters check that each line they have built reads back under its own name.
 */
#include "runtime/settings/cfgstore.h"

#include "platform/process.h"
#include "runtime/files/file_io.h"
#include "runtime/files/replacement.h"
#include "runtime/settings/settings.h"

#include <algorithm>
#include <charconv>
#include <fstream>
#include <map>
#include <mutex>

namespace zalvor {

namespace {

using lines = std::vector<std::string>;

struct stored_setting {
    std::string name, value; // no name: the line is a comment, or means nothing
};
using values = std::map<std::string, stored_setting>; // by folded name

constexpr std::string_view hex_mark = ":hex", hex_digits = "0123456789abcdef";
constexpr int hex_base = 16;

std::string_view trimmed(std::string_view text) {
    constexpr std::string_view blanks = " \t\r";
    const auto first = text.find_first_not_of(blanks);
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

// Two digits make a byte: 0a00ff gives 10, 0 and 255. One pair that isn't hex empties the whole
// value, and a single digit left at the end is dropped.
std::string bytes_of_hex(std::string_view digits) {
    std::string bytes;
    for (std::uint8_t byte = 0; digits.size() >= 2; digits.remove_prefix(2)) {
        if (std::from_chars(digits.data(), digits.data() + 2, byte, hex_base).ptr != digits.data() + 2) return {};
        bytes += char(byte);
    }
    return bytes;
}

// The first equals sign divides, so A=b=c gives A the value b=c. Without one, equals + 1 wraps to
// 0, which keeps the cut in range until the check below.
stored_setting setting_in(std::string_view line) {
    const auto equals = line.find('=');
    const std::string_view name = trimmed(line.substr(0, equals)), value = trimmed(line.substr(equals + 1));
    if (equals == line.npos || name.starts_with('#')) return {};
    if (!name.ends_with(hex_mark)) return {std::string(name), std::string(value)};
    return {std::string(name.substr(0, name.size() - hex_mark.size())), bytes_of_hex(value)};
}

// Blanks at the ends would be lost in setting_in(), and a line feed would break the line. A tab in
// the middle is refused too, as a control byte; bytes from 128 up pass, since they are compared
// unsigned.
bool fits_a_line(std::string_view text) {
    return text == trimmed(text) && std::ranges::none_of(text, [](std::uint8_t byte) { return byte < ' '; });
}

// A value that doesn't fit is spelled out byte by byte: under X, an a with a line feed behind it
// becomes X:hex=610a.
std::string line_for(std::string_view name, std::string_view value) {
    std::string line(name);
    if (fits_a_line(value)) return line.append("=").append(value);
    line.append(hex_mark) += '=';
    for (const std::uint8_t byte : value) line += {hex_digits[byte / hex_base], hex_digits[byte % hex_base]};
    return line;
}

std::optional<lines> read_lines(const std::string& path) { // nothing: it is there, but cannot be read
    std::ifstream file(path);
    // A file that isn't there counts as empty, so that the first change can create it.
    if (!file && os_status(path)) return {};
    lines all;
    for (std::string line; std::getline(file, line);) all.push_back(line);
    return file.bad() ? std::nullopt : std::optional(all);
}

// Where several lines have the same folded name, the last one counts.
values values_in(const lines& all) {
    values found;
    for (const std::string& line : all)
        if (stored_setting s = setting_in(line); !s.name.empty()) found[cfg_fold_name(s.name)] = std::move(s);
    return found;
}

// Guards both maps; callers of values_of() hold it as long as they use the reference.
std::mutex in_use;

values& values_of(settings_store store) {
    static values user = values_in(read_lines(cfg_user_store_file()).value_or(lines())),
                  machine = values_in(read_lines("/etc/zalvor/settings").value_or(lines()));
    return store == settings_store::user ? user : machine;
}

// The new lines take the place of the first that goes.
template <class Test> bool rewrite(Test goes, const lines& new_lines = {}) {
    const std::string path = cfg_user_store_file();
    for (std::size_t slash = 0; (slash = path.find('/', slash + 1)) != path.npos;)
        os_make_folder(path.substr(0, slash));
    // Held until the function returns, so that sessions take turns over the whole way from reading
    // to commit.
    const open_file turn = lock_folder_of(path);
    std::optional<lines> all = read_lines(path);
    // Going on without the old lines would replace the file with the new ones alone.
    if (!all) return false;
    // Comments arrive here with an empty name, so a test must answer false for that, or they would
    // be deleted too.
    const auto is_gone = [&](const std::string& line) { return goes(cfg_fold_name(setting_in(line).name)); };
    // Found before the erasing, and still right after it, as nothing in front of the first match
    // goes. With B replaced in A, B, C, place is 1 and the new line lands between A and C. Without
    // a match it is the end, and the new lines are appended.
    const auto place = std::ranges::find_if(*all, is_gone) - all->begin();
    std::erase_if(*all, is_gone);
    all->insert(all->begin() + place, new_lines.begin(), new_lines.end());

    std::string text;
    for (const std::string& line : *all) text.append(line) += '\n';
    file_replacement replacement;
    if (!replacement.begin(path) || nf_write_all(replacement.file(), text.data(), text.size()) != std::ssize(text) ||
        !replacement.commit())
        return false;
    // Taken only now, so that lookups don't wait for the disk. A write that failed has returned
    // above and left the map alone.
    const std::lock_guard lock(in_use);
    values_of(settings_store::user) = values_in(*all);
    return true;
}

bool failed(std::string_view verb, std::string_view name, std::string_view preposition) {
    if (cfg_report_failure)
        cfg_report_failure("Could not " + std::string(verb) + ' ' + std::string(name) + ' ' + std::string(preposition) +
                           " the registry section " + cfg_user_store_file() + '.');
    return false;
}

auto is_named(std::string_view name) {
    return [folded = cfg_fold_name(name)](const std::string& other) { return !other.empty() && other == folded; };
}
// The backslash keeps the group Editor from taking in Editor2\Size, or a setting that is itself
// called Editor.
auto is_inside(std::string_view group) {
    return [start = cfg_fold_name(group) + '\\'](const std::string& name) { return name.starts_with(start); };
}

// Catches names that the file format would change: A=B would come back as A, one that begins with
// # as a comment. An empty name is refused as well.
bool reads_back(const std::string& line, std::string_view name) {
    return fits_a_line(name) && is_named(name)(cfg_fold_name(setting_in(line).name));
}

} // namespace

std::string cfg_user_store_file() {
    // Asks no store: this also runs inside values_of() while in_use is held, and cfg_read_store()
    // would wait for that same lock.
    return cfg_get_setting("INIFILE", cfg::command_line | cfg::environment)
        .value_or(os_user_settings_folder() + "/settings");
}

void cfg_read_again() {
    // If the file can't be read, the values from before stay.
    const std::optional<lines> all = read_lines(cfg_user_store_file());
    const std::lock_guard lock(in_use);
    if (all) values_of(settings_store::user) = values_in(*all);
}

std::string cfg_read_store(settings_store store, std::string_view name) {
    const std::lock_guard lock(in_use);
    const values& all = values_of(store);
    const auto found = all.find(cfg_fold_name(name));
    return found == all.end() ? std::string() : found->second.value;
}

std::vector<std::string> cfg_names_in(std::string_view group) {
    const std::string start = cfg_fold_name(group) + '\\';
    std::vector<std::string> names;
    const std::lock_guard lock(in_use);
    for (const auto& [folded, one] : values_of(settings_store::user)) {
        if (!folded.starts_with(start)) continue;
        // Asked for Editor, the name Editor\Font\Size gives Font. The cut uses the group's length
        // as it was passed in, and so relies on folding to keep lengths.
        std::string name = one.name.substr(group.size() + 1);
        name.resize(std::min(name.size(), name.find('\\')));
        if (names.empty() || cfg_fold_name(names.back()) != cfg_fold_name(name)) names.push_back(std::move(name));
    }
    return names;
}

std::string cfg_installation_folder() {
    const std::string program = os_program_path();
    return program.substr(0, program.rfind('/'));
}

bool cfg_set_string(std::string_view name, std::string_view value) {
    // Answers false without a report, unlike a change that was tried and failed.
    if (rt_no_gui) return false;
    const std::string line = line_for(name, value);
    return (reads_back(line, name) && rewrite(is_named(name), {line})) || failed("add", name, "to");
}

bool cfg_set_int(std::string_view name, std::int32_t value) { return cfg_set_string(name, std::to_string(value)); }

bool cfg_delete_value(std::string_view name) {
    return !rt_no_gui && (rewrite(is_named(name)) || failed("delete", name, "from"));
}

bool cfg_delete_subkey(std::string_view group) {
    return !rt_no_gui && (rewrite(is_inside(group)) || failed("delete", group, "from"));
}

bool cfg_replace_subkey(std::string_view group, const std::vector<named_value>& settings) {
    if (rt_no_gui) return false;
    lines written;
    // Every line is built and checked before the file is touched, so a single bad name leaves the
    // group as it was. An empty list removes the group's settings.
    for (const named_value& one : settings) {
        const std::string name = std::string(group) + '\\' + one.name;
        written.push_back(line_for(name, one.value));
        if (!reads_back(written.back(), name)) return failed("add", name, "to");
    }
    return rewrite(is_inside(group), written) || failed("change", group, "in");
}

} // namespace zalvor
