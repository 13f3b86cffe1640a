/*
 * Picks a first configuration file for a layer, follows the chain of files it extends, and keeps
 * what they define in one shared store. cfg_load_config_files drives this: the parser hands over
 * settings and problems through a listener, and they land in the store. Lookups replace references
 * only when a value is asked for, which can lead back into another lookup. The first definition in
 * a layer stands, so a file overrides the one it extends. Once an error is recorded, loading,
 * lookup and listing give nothing.
 */
#include "runtime/settings/config_files.h"

#include "platform/files.h"
#include "platform/paths.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/config_parser.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <map>
#include <tuple>
#include <utility>

namespace zalvor {

namespace {

// Depth alone is no sufficient limit: two references in each value, 16 levels deep, would ask for
// tens of thousands of settings.
constexpr unsigned deepest_reference = 16, most_references = 1000;

struct entry {
    std::string raw_name, value;
    unsigned file;  // position in `files`
    unsigned order; // of definition
};

// Entries hold positions in `files`, so names are appended there and not removed or reordered.
// `worst` does not fall again, even after the report has been taken.
struct {
    std::map<std::string, entry> layers[2]; // by folded name
    std::vector<std::string> files;         // as opened, over both layers
    std::string report;
    config_trouble worst = config_trouble::none;
    unsigned defined = 0;
    unsigned reference_depth = 0, references = 0; // settings may refer to each other in circles
} store;

// With the name of the file and the line, when there are any.
void complain(config_trouble how_bad, const std::string& message, const std::string* file = nullptr,
              unsigned line = 0) {
    if (store.report.empty()) store.report = "There were problems processing configuration files:\n";
    store.report += (how_bad == config_trouble::warning ? "Warning: " : "Error: ") + message;
    if (file) store.report += (line ? ", in line " + std::to_string(line) + " of \"" : ", in \"") + *file + '"';
    store.report += ".\n";
    store.worst = std::max(store.worst, how_bad);
}

std::string folder_of(const std::string& path) { // with its slash
    return os_folder_of(path);
}

// A relative name counts from the folder of the file that mentions it: "base.zcfg" in
// "/etc/app/a.zcfg" means "/etc/app/base.zcfg".
std::string resolve(const std::string& name, const std::string& against) {
    return !name.empty() && name[0] == '/' ? name : folder_of(against) + name;
}

// Settings that say where the files are must not change once they have been used for that.
using guarded_names = std::vector<std::string>;

// What a file says of one setting. The first file to name it has its way.
void define(unsigned layer, unsigned file_number, const guarded_names& guarded, const config_name& name,
            std::string value, unsigned line) {
    const std::string& file = store.files[file_number];
    if (std::ranges::find(guarded, name.folded) != guarded.end()) {
        complain(config_trouble::warning,
                 "ignored \"" + name.raw +
                     "\" because it would otherwise override a setting which "
                     "has already been used to determine the location of the configuration files",
                 &file, line);
        return;
    }
    auto& entries = store.layers[layer];
    // A second definition in the same file is worth a warning; one from a file further down the
    // chain is an ordinary override and is dropped silently.
    if (const auto found = entries.find(name.folded); found != entries.end()) {
        if (found->second.file == file_number)
            complain(config_trouble::warning, "ignored redefined \"" + name.raw + '"', &file, line);
        return;
    }
    // This has to happen while the defining file is known, since later users of LOAD see just the
    // value.
    if (name.folded == "load") value = resolve(value, file);
    entries[name.folded] = {name.raw, std::move(value), file_number, store.defined++};
}

// The whole text; nothing when the file cannot be opened or has been read in this layer.
std::optional<std::string> read_file(const std::string& path, std::size_t layer_start, bool must_exist,
                                     const std::string* extending) {
    // The search begins at this layer's first file, so both layers may read the same file, but one
    // chain may not come back to it.
    if (std::find(store.files.begin() + static_cast<std::ptrdiff_t>(layer_start), store.files.end(), path) !=
        store.files.end()) {
        complain(config_trouble::warning, "file loop detected", extending);
        return {};
    }
    const int file = os_open(path, open_for::reading);
    if (file < 0) {
        if (must_exist)
            complain(config_trouble::warning, "failed to open \"" + path + "\" (" + os_error_text(os_error()) + ')',
                     extending);
        return {};
    }
    // The loader takes the last position as the number of this file, so the name is added only
    // after a successful opening.
    store.files.push_back(path);
    std::string text;
    char buffer[4096];
    std::ptrdiff_t count;
    while ((count = os_read(file, buffer, sizeof buffer)) > 0) text.append(buffer, static_cast<std::size_t>(count));
    // The error is fetched before os_close, which could replace it.
    const int error = count < 0 ? os_error() : 0;
    os_close(file);
    if (error != 0) {
        complain(config_trouble::fatal, "read error (" + os_error_text(error) + ')', &path, 1);
        throw config_fault();
    }
    return text;
}

// The path without its extension; the dot that begins a file's name starts none.
std::string without_extension(const std::string& path) {
    // `name` is where the file's name begins, so a dot in a folder does not count: "/a.b/run"
    // stays whole, "/a/.zcfg" too, and "/a/run.x" becomes "/a/run".
    const std::size_t name = folder_of(path).size(), dot = path.rfind('.');
    return dot == path.npos || dot <= name || path.substr(name) == ".." ? path : path.substr(0, dot);
}

// The workspace that the program was asked to start with, where its name leads along WSPATH.
std::string find_workspace(const std::string& name) {
    const auto split = [](const std::string& list, char separator) {
        // Empty parts are kept: ".x:" gives ".x" and "", and the latter tries the name as it
        // stands.
        std::vector<std::string> parts{""};
        for (const char c : list)
            if (c == separator)
                parts.emplace_back();
            else
                parts.back() += c;
        return parts;
    };
    auto folders = split(cfg_get_setting("WSPATH").value_or("."), ';');
    // A name with a slash is not searched for along WSPATH; the one empty folder adds no prefix.
    if (name.find('/') != name.npos) folders = {""};
    // All extensions are tried in one folder before the next: with "/a;/b" and ".x:" the order is
    // /a/n.x, /a/n, /b/n.x, /b/n. The first regular file wins.
    for (const std::string& folder : folders)
        for (const std::string& extension : split(cfg_get_text("WSEXT"), ':')) {
            const std::string path = (folder.empty() ? "" : folder + '/') + name + extension;
            if (const auto status = os_status(path); status && status->kind == file_kind::regular) return path;
        }
    return "";
}

struct first_file {
    std::string path;
    bool must_exist;
    guarded_names guarded;
};

// The user layer is asked after the environment, so a value from there or from the command line
// cannot be overridden by this file and needs no guard.
first_file choose_user_file() {
    first_file f;
    if (!cfg_get_setting("USERCONFIGFILE", cfg::command_line | cfg::environment)) f.guarded = {"userconfigfile"};
    f.path = cfg_get_text("USERCONFIGFILE");
    f.must_exist = true;
    return f;
}

first_file choose_application_file() {
    first_file f;
    // The application layer comes before the environment, so here just a value on the command line
    // makes the guard unnecessary.
    const auto guard = [&](const char* setting, const char* folded) {
        if (!cfg_get_setting(setting, cfg::command_line)) f.guarded.emplace_back(folded);
    };
    guard("USERCONFIGFILE", "userconfigfile");
    guard("CONFIGFILE", "configfile");
    f.path = cfg_get_text("CONFIGFILE");
    f.must_exist = true;
    if (!f.path.empty()) return f;

    // None named: the one beside the file that the program starts with, if there is one.
    f.must_exist = false;
    guard("LOAD", "load");
    std::string start;
    if (rt_switches.script)
        start = *rt_switches.script;
    else if (const auto load = cfg_get_setting("LOAD"))
        start = *load;
    else if (!rt_switches.first_workspace.empty()) {
        // These two are guarded in this branch alone, because only the search for a workspace uses
        // them.
        guard("WSEXT", "wsext");
        guard("WSPATH", "wspath");
        start = find_workspace(rt_switches.first_workspace);
    }
    // "/w/run.x" leads to "/w/run.zcfg". A start file that is itself a .zcfg is left out, as it
    // would name itself as its own configuration.
    if (!start.empty() && cfg_fold_name(start.substr(without_extension(start).size())) != ".zcfg")
        f.path = without_extension(start) + ".zcfg";
    return f;
}

// Replaces each [NAME] by that setting's value. An unknown name, or a bracket that is not closed,
// stays as written, and inserted text is not scanned again here.
std::string expand(const std::string& raw) {
    std::string result;
    for (std::size_t i = 0; i < raw.size(); ++i) {
        // The parser leaves the backslash in a value for this test; it goes away here, so a\[b]
        // comes out as a[b].
        if (raw[i] == '\\' && i + 1 < raw.size() && raw[i + 1] == '[') {
            result += '[';
            ++i;
            continue;
        }
        const std::size_t closing = raw[i] == '[' ? raw.find(']', i) : raw.npos;
        if (closing == raw.npos) {
            result += raw[i];
            continue;
        }
        std::optional<std::string> value;
        // Depth 0 means the outermost value: each of its references starts a new count, which
        // everything nested below shares.
        if (store.reference_depth == 0) store.references = 0;
        // Past either limit the reference stays as text. A setting A with the value "[A]" thus
        // goes 16 levels down and ends as "[A]".
        if (store.reference_depth < deepest_reference && store.references++ < most_references) {
            ++store.reference_depth;
            value = cfg_get_setting(std::string_view(raw).substr(i + 1, closing - i - 1));
            --store.reference_depth;
        }
        result += value ? *value : raw.substr(i, closing - i + 1);
        i = closing;
    }
    return result;
}

} // namespace

void cfg_load_config_files(config_layer layer) {
    if (store.worst >= config_trouble::error) return;
    const std::size_t layer_start = store.files.size();
    const first_file first = layer == user_layer ? choose_user_file() : choose_application_file();
    if (first.path.empty()) return;
    // A fault needs no handling beyond stopping, because the problem was recorded as fatal before
    // the throw. Definitions already stored remain, but `worst` hides them from lookups.
    try {
        std::string path = first.path;
        auto text = read_file(path, layer_start, first.must_exist, nullptr);
        while (text) {
            const auto number = static_cast<unsigned>(store.files.size() - 1);
            config_listener store_it;
            // `number` differs for each file, so the listener is built anew in each round. `path`
            // is captured by reference and must not change until parsing is over.
            store_it.define = [&](const config_name& name, std::string value, unsigned line) {
                define(layer, number, first.guarded, name, std::move(value), line);
            };
            store_it.complain = [&](config_trouble how_bad, const std::string& message, unsigned line) {
                complain(how_bad, message, &path, line);
            };
            const auto extended = cfg_parse_config(*text, store_it);
            if (!extended) break;
            // The new name is resolved against the old path before the exchange; the old path is
            // kept to say in a complaint which file asked for it.
            const std::string extending = std::exchange(path, resolve(*extended, path));
            // A file named by `extend` must exist, even where the first one was optional.
            text = read_file(path, layer_start, true, &extending);
        }
    } catch (const config_fault&) {
    }
}

std::optional<std::string> cfg_lookup_in_config_layer(config_layer layer, std::string_view name, std::string* file) {
    if (store.worst >= config_trouble::error || store.layers[layer].empty()) return {};
    const auto found = store.layers[layer].find(cfg_fold_name(name));
    if (found == store.layers[layer].end()) return {};
    std::string value = expand(found->second.value);
    if (file) *file = store.files[found->second.file];
    return value;
}

std::string cfg_take_config_report() { return std::exchange(store.report, {}); }

std::vector<config_row> cfg_list_config() {
    // Rows come in the order of the hash table that lists of settings have always been shown in.
    constexpr std::uint32_t multipliers[64] = {
        9167311,  10935329, 10910981, 15981821, 4451543,  11101837, 1599421,  3187973,  7359551,  473089,  9234509,
        1925881,  5786141,  2915527,  2769631,  11401657, 13413733, 10905403, 1917197,  13433507, 534629,  4608521,
        7490423,  5873159,  12970429, 6273593,  13137851, 13242169, 6412181,  12481529, 1476329,  9321547, 7808873,
        15822439, 14131919, 7548427,  14890459, 5007467,  13279463, 42169,    7476319,  15310501, 6659693, 10910201,
        9296179,  9353831,  15146161, 2729501,  15266579, 11061031, 5294297,  5787829,  6230069,  7927037, 2707319,
        4656563,  14195063, 9591809,  5100877,  6734183,  9078313,  2195047,  631619,   4661651};
    // `i` counts bytes, low before high, but stops at the number of UTF-16 units, so the first
    // half of a name decides: "maxws" is hashed by m, a and x. Any change here reorders the list.
    const auto bucket = [&](const std::string& folded) {
        const std::u16string name = utf16_from_utf8(folded);
        std::uint32_t hash = 1999999973;
        for (std::size_t i = 0; i < name.size(); ++i)
            hash ^= multipliers[i % 64] * (i % 2 ? name[i / 2] >> 8 : name[i / 2] & 0xFF);
        return hash % 127;
    };
    // The sort keys, in order of weight. `newest_first` is the complement of the definition order,
    // so a later definition gets the smaller number and comes first within its bucket and layer.
    struct place {
        std::uint32_t bucket;
        unsigned layer, newest_first;
    };
    // A user setting gets a row only if the application layer does not define the same folded
    // name. Values are listed with their references unreplaced.
    std::vector<std::pair<place, config_row>> rows;
    if (store.worst < config_trouble::error)
        for (const unsigned layer : {application_layer, user_layer})
            for (const auto& [folded, e] : store.layers[layer])
                if (layer == application_layer || !store.layers[application_layer].contains(folded))
                    rows.push_back(
                        {{bucket(folded), layer, ~e.order}, {e.raw_name, layer, store.files[e.file], e.value}});
    std::sort(rows.begin(), rows.end(), [](const auto& a, const auto& b) {
        return std::tie(a.first.bucket, a.first.layer, a.first.newest_first) <
               std::tie(b.first.bucket, b.first.layer, b.first.newest_first);
    });
    std::vector<config_row> list;
    for (auto& row : rows) list.push_back(std::move(row.second));
    return list;
}

} // namespace zalvor
