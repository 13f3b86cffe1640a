// The two halves of a path.
#pragma once

#include <string>
#include <string_view>

namespace zalvor {

// With its slash at the end; empty where there is none.
inline std::string os_folder_of(std::string_view path) { return std::string(path.substr(0, path.rfind('/') + 1)); }
inline std::u32string os_folder_of(std::u32string_view path) {
    return std::u32string(path.substr(0, path.rfind(U'/') + 1));
}

inline std::string_view os_leaf_of(std::string_view path) { return path.substr(path.rfind('/') + 1); }
inline std::u32string_view os_leaf_of(std::u32string_view path) { return path.substr(path.rfind(U'/') + 1); }

} // namespace zalvor
