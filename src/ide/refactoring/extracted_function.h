// Some lines of code as a function of their own: what the names in them become, how its header reads, and how it is
// called where the lines stood.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace zalvor {

enum class name_role { unknown, local, global, result, left_argument, right_argument };

struct mapped_name {
    std::u32string name, renamed;
    name_role role = name_role::unknown;
};

struct extracted_function {
    std::vector<std::u32string> lines;
    std::vector<mapped_name> names; // in the order in which they are met
    std::u32string function_name;

    explicit extracted_function(std::vector<std::u32string> selected); // proposes all of that

    std::vector<std::u32string> text() const; // header and lines, with the new names
    std::u32string call_line() const;         // with the names as they are around it

    // Why the new names can't be used beside the functions that are there; empty: they can.
    std::u32string naming_fault(std::span<const std::u32string> functions) const;
};

} // namespace zalvor
