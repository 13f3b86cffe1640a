// Patterns for the names in a folder: * stands for any characters, ? for one.
#pragma once

#include <string>
#include <string_view>

namespace zalvor {

struct glob_pattern {
    std::u32string text;
    bool wildcards = false; // with them case doesn't count; without, the pattern matches only itself
};
glob_pattern glob_compile(std::string_view leaf, bool wildcards);
bool pff_match_leaf(const glob_pattern& pattern, std::string_view name);

} // namespace zalvor
