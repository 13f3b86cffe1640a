// Where workspace files are: the search along WSPATH, and the file that the active workspace came from.
#pragma once

#include "platform/files.h"

#include <string>
#include <vector>

namespace zalvor {

std::vector<std::u32string> wsfile_search_folders();

struct found_workspace {
    std::u32string name; // as the search spelled it
    std::string path;
    open_file file;
};
std::optional<found_workspace> wsfile_open_on_path(std::u32string_view name); // with each extension in turn

std::string wsfile_saved_time(const std::string& path); // "Sat Dec 26 12:00:00 2026" and a line end

void wsfile_note_file(const std::string& path);                      // it has just been loaded or saved
inline void (*wsfile_noted_hook)(const std::string& path) = nullptr; // the session keeps a list of them
bool wsfile_changed_since_noted(const std::string& path);            // so somebody else has saved it meanwhile
const std::string& wsfile_last_path();                               // in full; empty before the first load or save

} // namespace zalvor
