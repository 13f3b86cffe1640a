// What stands beside the tree for a node of the type libraries: tables of libraries, types, members and constants.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace zalvor {

struct fact_table {
    bool operator==(const fact_table&) const = default;
    std::vector<std::u32string> titles;
    std::vector<int> widths; // for 96 dots to the inch
    std::vector<std::vector<std::u32string>> rows;
};
fact_table tlib_table_of(std::u16string_view path, int kind); // for the tree's node there; `kind` is its type_node

} // namespace zalvor
