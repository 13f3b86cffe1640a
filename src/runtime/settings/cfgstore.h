// The settings stores: one file for the user, one for the machine, with a line NAME=value for each setting and # for
// comments. Names of groups are joined by backslashes: Editor\MatchAlpha=1. A value that no line can hold as it is
// stands as NAME:hex=0a00ff.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace zalvor {

enum class settings_store { user, machine };
void cfg_read_again();                                                   // what other sessions have changed
std::string cfg_read_store(settings_store store, std::string_view name); // text or bytes; empty when it isn't there
std::vector<std::string> cfg_names_in(std::string_view group); // of the user's settings and groups there, as written
std::string cfg_user_store_file();
std::string cfg_installation_folder();

// Changes go into the user's store at once, and leave its other lines as they are, whoever wrote them. A kill leaves
// the old file or the new one. Only the graphical session keeps settings: without it these do nothing. False: nothing
// was changed.
inline bool rt_no_gui = true;
bool cfg_set_string(std::string_view name, std::string_view value); // any bytes
bool cfg_set_int(std::string_view name, std::int32_t value);
bool cfg_delete_value(std::string_view name);
bool cfg_delete_subkey(std::string_view group); // every setting in it and below it
struct named_value {
    std::string name, value;
};
bool cfg_replace_subkey(std::string_view group, const std::vector<named_value>& settings); // all that it has, at once

inline void (*cfg_report_failure)(std::string_view message) = nullptr; // tells the user of a change that failed

} // namespace zalvor
