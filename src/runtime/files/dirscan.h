// The one walker of folders. Nothing stays open while the visitor runs, so it may scan, delete and fail as it likes.
#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace zalvor {

struct scan_rules {
    bool include_hidden = true; // names that begin with a dot
    bool quiet = false;         // a folder that cannot be read is empty, where it else is a FILE ACCESS ERROR
};

// Visits the entries in the order of their names, without . and ..; `path` is the folder followed by `name`. The empty
// folder name is the current folder, and one that is missing has no entries. LIMIT ERROR for a path that is too long,
// which bounds the depth of nested scans.
using entry_visitor = std::function<void(const std::string& path, std::string_view name)>;
void expl_scan_directory(const std::string& folder, scan_rules rules, const entry_visitor& visit);

inline bool expl_is_hidden(std::string_view name) { return name.starts_with('.') && name != "." && name != ".."; }
inline std::string expl_with_separator(const std::string& folder) {
    return folder.empty() || folder.ends_with('/') ? folder : folder + '/';
}

} // namespace zalvor
