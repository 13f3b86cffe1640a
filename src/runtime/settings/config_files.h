// Configuration files: JSON5-like text, { settings: { MAXWS: '64M', }, extend: 'other.zcfg' }. Layer 0 belongs to the
// application and is asked before the environment, layer 1 to the user and is asked after it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace zalvor {

enum config_layer : unsigned { application_layer, user_layer };

void cfg_load_config_files(config_layer layer);

// The value with its [REFERENCES] to other settings replaced; `file` receives the name of the file that defines it.
std::optional<std::string> cfg_lookup_in_config_layer(config_layer layer, std::string_view name,
                                                      std::string* file = nullptr);

// The problems met while reading, to be shown once. After an error no file answers any lookup.
std::string cfg_take_config_report();

struct config_row {
    std::string name;
    unsigned layer;
    std::string file, value;
};
std::vector<config_row> cfg_list_config(); // the settings in effect

} // namespace zalvor
