// Named settings, looked up in the ordered sources: command line, application's configuration file, environment,
// user's configuration file, user's settings store, machine-wide store, built-in defaults. The first that knows the
// name answers.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace zalvor {

namespace cfg {
enum source : unsigned {
    command_line = 1,
    environment = 2,
    user_store = 4,
    machine_store = 8,
    config_files = 16,
    defaults = 32,
    despite_script = 64, // a script ignores the environment and the stores, unless asked like this
};
} // namespace cfg
constexpr unsigned cfg_usual_sources =
    cfg::command_line | cfg::environment | cfg::user_store | cfg::config_files | cfg::defaults;

// The source is told by name: a configuration file's path, "Environment variable", "Not defined" and so on.
std::optional<std::string> cfg_get_setting(std::string_view name, unsigned sources = cfg_usual_sources,
                                           std::string* source = nullptr);
std::string cfg_get_text(std::string_view name, unsigned sources = cfg_usual_sources); // empty where it is not set
std::int32_t cfg_get_int(std::string_view name, std::int32_t otherwise, unsigned sources = cfg_usual_sources);

void cfg_init();                                  // reads the configuration files
std::string cfg_fold_name(std::string_view name); // configuration files and stores know names without their case

} // namespace zalvor
