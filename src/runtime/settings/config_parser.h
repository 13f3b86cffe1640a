// The text of a configuration file, read piece by piece: JSON5-like, { settings: { MAXWS: '64M' }, extend: 'other.zcfg'
// }.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace zalvor {

enum class config_trouble { none, warning, error, fatal };

// settings: { Keys: { Help: 'F1' } } defines "Keys\Help". That is `raw`, and "keys\help" is `folded`.
struct config_name {
    std::string folded, raw;
};

struct config_listener {
    std::function<void(const config_name& name, std::string value, unsigned line)> define;
    std::function<void(config_trouble how_bad, const std::string& message, unsigned line)> complain;
};

struct config_fault {}; // thrown where reading cannot go on; the listener knows why

std::optional<std::string> cfg_parse_config(std::string_view text, const config_listener& listener); // what it extends

} // namespace zalvor
