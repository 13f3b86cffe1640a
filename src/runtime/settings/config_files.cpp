#include "runtime/settings/config_files.h"

#include "platform/files.h"
#include "platform/paths.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/settings.h"
#include "runtime/text/code_points.h"
#include "runtime/text/unicode.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <map>
#include <tuple>
#include <utility>

namespace zalvor {

namespace {

constexpr unsigned most_nested = 16, most_references = 1000;

struct entry {
    std::string raw_name, value;
    unsigned file;  // position in `files`
    unsigned order; // of definition
};

enum class level { none, warning, error, fatal };

struct {
    std::map<std::string, entry> layers[2]; // by folded name
    std::vector<std::string> files;         // as opened, over both layers
    std::string report;
    level worst = level::none;
    unsigned defined = 0;
    unsigned reference_depth = 0, references = 0; // settings may refer to each other in circles
} store;

struct config_fault {}; // reading cannot go on; the message is in the report

// With the name of the file and the line, when there are any.
void complain(level l, const std::string& message, const std::string* file = nullptr, unsigned line = 0) {
    if (store.report.empty()) store.report = "There were problems processing configuration files:\n";
    store.report += (l == level::warning ? "Warning: " : "Error: ") + message;
    if (file) store.report += (line ? ", in line " + std::to_string(line) + " of \"" : ", in \"") + *file + '"';
    store.report += ".\n";
    store.worst = std::max(store.worst, l);
}

std::string folder_of(const std::string& path) { // with its slash
    return os_folder_of(path);
}

std::string resolve(const std::string& name, const std::string& against) {
    return !name.empty() && name[0] == '/' ? name : folder_of(against) + name;
}

// Settings that say where the files are must not change once they have been used for that.
using guarded_names = std::vector<std::string>;

constexpr char32_t end_of_file = invalid_char - 1;

bool is_line_end(char32_t c) { return c == '\n' || c == '\r' || c == 0x2028 || c == 0x2029; }
bool is_blank(char32_t c) {
    return c == '\t' || c == '\v' || c == '\f' || c == ' ' || c == 0xA0 || c == 0xFEFF ||
           (c < end_of_file && uc_general_category(c) == uc_category::Zs);
}
bool is_hex_digit(char32_t c) { return is_digit(c) || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F'); }

bool starts_name(char32_t c) {
    if (c == '$' || c == '_') return true;
    if (c >= end_of_file) return false;
    const uc_category k = uc_general_category(c);
    return (k >= uc_category::Lu && k <= uc_category::Lo) || k == uc_category::Nl;
}
bool continues_name(char32_t c) {
    if (starts_name(c) || c == 0x200C || c == 0x200D) return true;
    if (c >= end_of_file) return false;
    const uc_category k = uc_general_category(c);
    return k == uc_category::Mn || k == uc_category::Mc || k == uc_category::Nd || k == uc_category::Pc;
}

class config_parser {
    const std::string text;
    const std::string file;
    const unsigned file_number, layer;
    const guarded_names& guarded;
    const char* at = text.data();
    const char* const end = at + text.size();
    unsigned line = 1;

    struct full_name {
        std::string folded, raw;
    };

    [[noreturn]] void fail(const std::string& message) {
        complain(level::fatal, message, &file, line);
        throw config_fault();
    }
    [[noreturn]] void fail_expected(const std::string& what) { fail("expected " + what); }

    char32_t peek_at(const char*& position) {
        if (position == end) return end_of_file;
        const char32_t c = rt_utf8_decode(position, end);
        if (c == 0 || !is_unicode_scalar(c)) fail("invalid character");
        return c;
    }
    char32_t peek() {
        const char* position = at;
        return peek_at(position);
    }
    char32_t peek_second() {
        const char* position = at;
        return peek_at(position) == end_of_file ? end_of_file : peek_at(position);
    }
    char32_t next() {
        const char32_t c = peek_at(at);
        if (c == end_of_file) fail("unexpected end of file");
        line += c == '\n';
        return c;
    }
    bool take(char32_t c) {
        if (peek() != c) return false;
        next();
        return true;
    }

    void skip_blanks() {
        for (;;) {
            const char32_t c = peek();
            if (is_blank(c) || is_line_end(c))
                next();
            else if (c == '/' && peek_second() == '/')
                while (peek() != end_of_file && !is_line_end(peek())) next();
            else if (c == '/' && peek_second() == '*')
                skip_comment();
            else
                return;
        }
    }
    void skip_comment() {
        next(), next();
        for (char32_t before = 0, c;; before = c) {
            if (peek() == end_of_file) fail("unterminated comment");
            c = next();
            if (before == '*' && c == '/') return;
        }
    }

    char32_t read_hex(int digits) {
        char32_t value = 0;
        for (; digits > 0; --digits) {
            const char32_t c = next();
            if (!is_hex_digit(c)) fail("invalid hex character");
            value = value * 16 + (is_digit(c) ? c - '0' : (c | 0x20) - 'a' + 10);
        }
        return value;
    }
    char32_t read_unicode_escape() {
        const char32_t high = read_hex(4);
        if (is_low_surrogate(high)) fail("invalid surrogate in hex value");
        if (!is_high_surrogate(high)) return high;
        if (!take('\\') || !take('u')) fail_expected("\\u");
        const char32_t low = read_hex(4);
        if (!is_low_surrogate(low)) fail("invalid surrogate in hex value");
        return join_surrogates(high, low);
    }

    // A \[ in a value keeps its backslash: the [ that it guards starts no reference.
    std::string read_string(bool is_value = false) {
        const char32_t quote = next();
        std::string result;
        for (char32_t c; (c = next()) != quote;) {
            if (is_line_end(c)) fail("missing string delimiter");
            if (c != '\\') {
                utf8_append(result, c);
                continue;
            }
            c = next();
            if (is_line_end(c)) {
                if (c == '\r') take('\n');
                continue;
            }
            constexpr std::u32string_view letters = U"bfnrtv", controls = U"\b\f\n\r\t\v";
            if (const auto k = letters.find(c); k != letters.npos)
                c = controls[k];
            else if (c == 'x' || c == 'u') {
                c = c == 'x' ? read_hex(2) : read_unicode_escape();
                if (c == 0) fail("invalid character");
            } else if (is_digit(c))
                fail("invalid escape sequence");
            else if (c == '[' && is_value)
                result += '\\';
            utf8_append(result, c);
        }
        return result;
    }
    bool at_string() { return peek() == '"' || peek() == '\''; }

    std::string read_name() {
        std::string name;
        if (at_string()) {
            name = read_string();
            if (name.empty()) complain(level::error, "empty name", &file, line);
        } else {
            if (!starts_name(peek())) fail("invalid name");
            while (continues_name(peek())) utf8_append(name, next());
        }
        skip_blanks();
        if (!take(':')) fail_expected("':'");
        skip_blanks();
        return name;
    }

    std::string read_number() {
        const char* const start = at;
        const bool is_signed = take('+') || take('-');
        const char* const digits = at;
        if (take('0') && (peek() | 0x20) == 'x') {
            next();
            while (is_hex_digit(peek())) next();
        } else {
            if (at != digits && is_digit(peek())) fail("invalid number");
            while (is_digit(peek())) next();
            if (take('.'))
                while (is_digit(peek())) next();
            if (at == digits) fail(is_signed ? "invalid number" : "invalid value");
            if ((peek() | 0x20) == 'e') {
                next();
                if (!take('+')) take('-');
                if (!is_digit(peek())) fail("invalid number");
                while (is_digit(peek())) next();
            }
        }
        const char32_t after = peek();
        if (!is_blank(after) && !is_line_end(after) && after != ',' && after != '}' && after != ']' &&
            after != end_of_file)
            fail("invalid number");
        return std::string(start, at);
    }

    // Calls read_item for each item up to the closing character; a comma may stand before it.
    template <class F> void read_list(char32_t closing, F read_item) {
        next();
        for (skip_blanks(); !take(closing); skip_blanks()) {
            read_item();
            skip_blanks();
            if (!take(',') && peek() != closing)
                fail(std::string("expected ',' or '") + static_cast<char>(closing) + '\'');
        }
    }

    std::string read_array(const full_name& name) {
        static const std::map<std::string, char> separators = {{"wspath", ';'}, {"wsext", ':'}, {"cfext", ':'}};
        const auto separator = separators.find(name.folded);
        if (separator == separators.end())
            complain(level::error, "array value for \"" + name.raw + "\" not permitted", &file, line);
        std::string joined;
        bool first = true;
        read_list(']', [&] {
            if (!at_string()) fail("string expected");
            if (!std::exchange(first, false) && separator != separators.end()) joined += separator->second;
            joined += read_string(true);
        });
        return joined;
    }

    std::string read_value(const full_name& name) {
        if (at_string()) return read_string(true);
        return peek() == '[' ? read_array(name) : read_number();
    }

    void define_member(const full_name* parent, unsigned depth) {
        full_name name;
        name.raw = read_name();
        name.folded = cfg_fold_name(name.raw);
        if (parent) name = {parent->folded + '\\' + name.folded, parent->raw + '\\' + name.raw};

        if (peek() == '{') {
            if (depth > most_nested) fail("namespaces nested too deeply");
            read_list('}', [&] { define_member(&name, depth + 1); });
            return;
        }
        std::string value = read_value(name);
        if (std::find(guarded.begin(), guarded.end(), name.folded) != guarded.end()) {
            complain(level::warning,
                     "ignored \"" + name.raw +
                         "\" because it would otherwise override a setting which "
                         "has already been used to determine the location of the configuration files",
                     &file, line);
            return;
        }
        auto& entries = store.layers[layer];
        if (const auto found = entries.find(name.folded); found != entries.end()) {
            if (found->second.file == file_number)
                complain(level::warning, "ignored redefined \"" + name.raw + '"', &file, line);
            return;
        }
        if (name.folded == "load") value = resolve(value, file);
        entries[name.folded] = {name.raw, value, file_number, store.defined++};
    }

    std::string read_extend() {
        if (!at_string()) fail("string expected");
        const std::string name = read_string();
        for (const char c : name) {
            if (static_cast<unsigned char>(c) < ' ') fail("invalid character in filename");
            if (std::string_view("\"*<>?|").find(c) != std::string_view::npos)
                fail(std::string("invalid character in filename: '") + c + '\'');
            if (c == '\\') fail("'\\' in filename - use '/'");
        }
        return name;
    }

  public:
    config_parser(std::string text_, std::string file_, unsigned number, unsigned layer_, const guarded_names& guarded_)
        : text(std::move(text_)), file(std::move(file_)), file_number(number), layer(layer_), guarded(guarded_) {}

    std::optional<std::string> parse() { // the file that this one extends
        std::optional<std::string> extended;
        bool has_settings = false;
        skip_blanks();
        if (peek() == end_of_file) return extended;
        if (peek() != '{') fail_expected("'{'");
        read_list('}', [&] {
            const std::string name = read_name(), folded = cfg_fold_name(name);
            if (folded == "settings") {
                if (std::exchange(has_settings, true))
                    complain(level::warning, "repeated \"" + name + '"', &file, line);
                if (peek() != '{') fail_expected("'{'");
                read_list('}', [&] { define_member(nullptr, 1); });
            } else if (folded == "extend") {
                if (extended) fail("repeated \"" + name + '"');
                extended = read_extend();
            } else
                fail("unexpected name: \"" + name + '"');
        });
        skip_blanks();
        if (peek() != end_of_file) fail("trailing characters beyond end of object");
        return extended;
    }
};

// The whole text; nothing when the file cannot be opened or has been read in this layer.
std::optional<std::string> read_file(const std::string& path, std::size_t layer_start, bool must_exist,
                                     const std::string* extending) {
    if (std::find(store.files.begin() + static_cast<std::ptrdiff_t>(layer_start), store.files.end(), path) !=
        store.files.end()) {
        complain(level::warning, "file loop detected", extending);
        return {};
    }
    const int file = os_open(path, open_for::reading);
    if (file < 0) {
        if (must_exist)
            complain(level::warning, "failed to open \"" + path + "\" (" + os_error_text(os_error()) + ')', extending);
        return {};
    }
    store.files.push_back(path);
    std::string text;
    char buffer[4096];
    std::ptrdiff_t count;
    while ((count = os_read(file, buffer, sizeof buffer)) > 0) text.append(buffer, static_cast<std::size_t>(count));
    const int error = count < 0 ? os_error() : 0;
    os_close(file);
    if (error != 0) {
        complain(level::fatal, "read error (" + os_error_text(error) + ')', &path, 1);
        throw config_fault();
    }
    return text;
}

// The path without its extension; the dot that begins a file's name starts none.
std::string without_extension(const std::string& path) {
    const std::size_t name = folder_of(path).size(), dot = path.rfind('.');
    return dot == path.npos || dot <= name || path.substr(name) == ".." ? path : path.substr(0, dot);
}

// The workspace that the program was asked to start with, where its name leads along WSPATH.
std::string find_workspace(const std::string& name) {
    const auto split = [](const std::string& list, char separator) {
        std::vector<std::string> parts{""};
        for (const char c : list)
            if (c == separator)
                parts.emplace_back();
            else
                parts.back() += c;
        return parts;
    };
    auto folders = split(cfg_get_setting("WSPATH").value_or("."), ';');
    if (name.find('/') != name.npos) folders = {""};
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

first_file choose_user_file() {
    first_file f;
    if (!cfg_get_setting("USERCONFIGFILE", cfg::command_line | cfg::environment)) f.guarded = {"userconfigfile"};
    f.path = cfg_get_text("USERCONFIGFILE");
    f.must_exist = true;
    return f;
}

first_file choose_application_file() {
    first_file f;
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
        guard("WSEXT", "wsext");
        guard("WSPATH", "wspath");
        start = find_workspace(rt_switches.first_workspace);
    }
    if (!start.empty() && cfg_fold_name(start.substr(without_extension(start).size())) != ".zcfg")
        f.path = without_extension(start) + ".zcfg";
    return f;
}

std::string expand(const std::string& raw) {
    std::string result;
    for (std::size_t i = 0; i < raw.size(); ++i) {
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
        if (store.reference_depth == 0) store.references = 0;
        if (store.reference_depth < most_nested && store.references++ < most_references) {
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
    if (store.worst >= level::error) return;
    const std::size_t layer_start = store.files.size();
    const first_file first = layer == user_layer ? choose_user_file() : choose_application_file();
    if (first.path.empty()) return;
    try {
        std::string path = first.path;
        auto text = read_file(path, layer_start, first.must_exist, nullptr);
        while (text) {
            const auto number = static_cast<unsigned>(store.files.size() - 1);
            const auto extended = config_parser(std::move(*text), path, number, layer, first.guarded).parse();
            if (!extended) break;
            const std::string extending = std::exchange(path, resolve(*extended, path));
            text = read_file(path, layer_start, true, &extending);
        }
    } catch (const config_fault&) {
    }
}

std::optional<std::string> cfg_lookup_in_config_layer(config_layer layer, std::string_view name, std::string* file) {
    if (store.worst >= level::error || store.layers[layer].empty()) return {};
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
    const auto bucket = [&](const std::string& folded) {
        const std::u16string name = utf16_from_utf8(folded);
        std::uint32_t hash = 1999999973;
        for (std::size_t i = 0; i < name.size(); ++i)
            hash ^= multipliers[i % 64] * (i % 2 ? name[i / 2] >> 8 : name[i / 2] & 0xFF);
        return hash % 127;
    };
    struct place {
        std::uint32_t bucket;
        unsigned layer, newest_first;
    };
    std::vector<std::pair<place, config_row>> rows;
    if (store.worst < level::error)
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
