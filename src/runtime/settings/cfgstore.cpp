#include "runtime/settings/cfgstore.h"

#include "platform/process.h"
#include "runtime/settings/settings.h"

#include <fstream>
#include <map>

namespace zalvor {

namespace {

std::string_view trimmed(std::string_view text) {
    constexpr std::string_view blanks = " \t\r";
    const auto first = text.find_first_not_of(blanks);
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

std::map<std::string, std::string> read_file(const std::string& path) {
    std::map<std::string, std::string> values;
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) {
        const auto equals = line.find('=');
        const std::string_view name = trimmed(std::string_view(line).substr(0, equals));
        if (equals != line.npos && !name.empty() && name[0] != '#')
            values[cfg_fold_name(name)] = trimmed(std::string_view(line).substr(equals + 1));
    }
    return values;
}

} // namespace

std::string cfg_user_store_file() {
    return cfg_get_setting("INIFILE", cfg::command_line | cfg::environment)
        .value_or(os_user_settings_folder() + "/settings");
}

std::string cfg_read_store(settings_store store, std::string_view name) {
    static const auto user = read_file(cfg_user_store_file()), machine = read_file("/etc/zalvor/settings");
    const auto& values = store == settings_store::user ? user : machine;
    const auto found = values.find(cfg_fold_name(name));
    return found == values.end() ? std::string() : found->second;
}

std::string cfg_installation_folder() {
    const std::string program = os_program_path();
    return program.substr(0, program.rfind('/'));
}

} // namespace zalvor
