// The settings stores: one file for the user, one for the machine, with a line NAME=value for each setting and # for
// comments. Names of groups are joined by backslashes: Editor\MatchAlpha=1.
#pragma once

#include <string>
#include <string_view>

namespace zalvor {

enum class settings_store { user, machine };
std::string cfg_read_store(settings_store store, std::string_view name); // empty when it isn't there
std::string cfg_user_store_file();
std::string cfg_installation_folder();

} // namespace zalvor
