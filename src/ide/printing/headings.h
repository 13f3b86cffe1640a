// The texts at the top and the bottom of printed pages and between objects. What stands in braces is filled in:
// "{WSNAME}{RJ}page {CP} of {TP}" has the workspace at the left and the page at the right.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace zalvor {

struct print_facts {
    std::u32string workspace = {}, object = {}, space = {}, author = {};
    std::u32string print_date = {}, print_time = {}, fix_date = {}, fix_time = {};
    int page = 1, pages = 1;
};

struct heading_line {
    std::u32string left = {}, right = {}; // the latter ends at the margin
    bool is_ruled = false;                // a line is drawn across the page there
    bool operator==(const heading_line&) const = default;
};
std::vector<heading_line> sprn_expand_text(std::u32string_view form, const print_facts& facts);

} // namespace zalvor
