#include "runtime/settings/settings.h"

#include "platform/process.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/config_files.h"
#include "runtime/text/casemap.h"
#include "runtime/text/utf.h"
#include "zalvor.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

namespace zalvor {

namespace {

struct built_in {
    const char *name, *value;
};
// Some, such as MAPCHARS, are there only for programs that ask by GetEnvironment. WSEXT and CFEXT are lists with colons
// between: the second extension is empty, so a file without one is found, too.
constexpr built_in built_in_defaults[] = {
    {"MAXWS", "256M"},   {"LOG_SIZE", "800"},
    {"TMP", ""},         {"MAPCHARS", "ee6ecdc2aaf23cd6"},
    {"APLNID", "0"},     {"CONFIRM_SESSION_DELETE", "1"},
    {"TERM", "WIN"},     {"WSPATH", "."},
    {"AUTOFORMAT", "1"}, {"WSEXT", ".zws:"},
    {"CFEXT", ".zcf:"},
};

const char* default_of(std::string_view name) {
    for (const auto& row : built_in_defaults)
        if (name == row.name) return row.value;
    return nullptr;
}

char upper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; }

// The form for places where a backslash is awkward: Editor\MatchAlpha is also EDITOR_MATCHALPHA.
std::string alternate_name(std::string_view name) {
    constexpr std::size_t longest = 254; // that is looked for in another form
    std::string other(name);
    if (name.size() <= longest)
        for (char& c : other) c = c == '\\' ? '_' : upper(c);
    return other;
}

std::optional<std::string> find_argument(std::string_view name) {
    for (const std::string_view argument : rt_arguments.settings)
        if (argument.size() > name.size() && argument[name.size()] == '=' &&
            std::equal(name.begin(), name.end(), argument.begin(), [](char a, char b) { return upper(a) == upper(b); }))
            return std::string(argument.substr(name.size() + 1));
    return {};
}

// A name that the user's store lacks has its built-in default there: that comes before what the machine's store has.
std::optional<std::string> in_store(settings_store store, std::string_view name) {
    std::string value = cfg_read_store(store, name);
    // INIFILE names the store's own file. Only graphical sessions write to it, and only they tell where it usually is.
    if (store == settings_store::user && !rt_no_gui && cfg_fold_name(name) == "inifile") return cfg_user_store_file();
    if (store == settings_store::user && value.empty()) {
        if (name == "ZALVOR")
            value = cfg_installation_folder();
        else if (const char* otherwise = default_of(name))
            value = otherwise;
    }
    if (value.empty()) return {};
    return value;
}

} // namespace

std::optional<std::string> cfg_get_setting(std::string_view name, unsigned sources, std::string* source) {
    const std::string other = alternate_name(name);
    std::string unused;
    std::string& told = source ? *source : unused;
    std::optional<std::string> value;
    if (rt_switches.script && !(sources & cfg::despite_script))
        sources &= ~(cfg::environment | cfg::user_store | cfg::machine_store);
    if (rt_host_options & ZALVOR_IGNORE_ENVIRONMENT) sources &= ~cfg::environment;

    if (sources & cfg::command_line) {
        told = "Command line";
        if ((value = find_argument(name)) || (value = find_argument(other))) return value;
    }
    if (sources & cfg::config_files && (value = cfg_lookup_in_config_layer(application_layer, name, &told)))
        return value;
    if (sources & cfg::environment) {
        told = "Environment variable";
        if ((value = os_environment(std::string(name))) || (value = os_environment(other))) return value;
    }
    if (sources & cfg::config_files && (value = cfg_lookup_in_config_layer(user_layer, name, &told))) return value;
    if (sources & cfg::user_store) {
        told = "Registry";
        if ((value = in_store(settings_store::user, name))) return value;
    }
    if (sources & cfg::machine_store) {
        told = "Machine";
        if ((value = in_store(settings_store::machine, name))) return value;
    }
    if (const char* otherwise = default_of(name); otherwise && sources & cfg::defaults) {
        told = "Built-in default";
        return otherwise;
    }
    told = "Not defined";
    return {};
}

std::string cfg_get_text(std::string_view name, unsigned sources) {
    return cfg_get_setting(name, sources).value_or("");
}

std::int32_t cfg_get_int(std::string_view name, std::int32_t otherwise, unsigned sources) {
    const auto value = cfg_get_setting(name, sources);
    if (!value || value->empty()) return otherwise;
    using limits = std::numeric_limits<std::int32_t>;
    return static_cast<std::int32_t>(
        std::clamp<long>(std::strtol(value->c_str(), nullptr, 10), limits::min(), limits::max()));
}

std::string cfg_fold_name(std::string_view name) {
    std::u32string text = utf32_from_utf8(name);
    for (char32_t& c : text) c = case_lower(c);
    return utf8_from_utf32(text);
}

void cfg_init() {
    cfg_load_config_files(user_layer);
    cfg_load_config_files(application_layer);
}

} // namespace zalvor
