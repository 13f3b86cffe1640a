// Named settings, looked up in the ordered sources: command line, configuration file, environment, user's
// configuration file, settings store, machine-wide store, built-in defaults.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace zalvor {

constexpr unsigned cfg_usual_sources = 55;

std::optional<std::string> cfg_get_setting(std::string_view name, unsigned sources = cfg_usual_sources,
                                           std::string* source = nullptr);
std::int32_t cfg_get_int(std::string_view name, std::int32_t otherwise, unsigned sources = cfg_usual_sources);

} // namespace zalvor
