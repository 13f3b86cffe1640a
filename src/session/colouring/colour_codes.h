// The codes of coloured characters, and what a colour scheme calls them.
#pragma once

#include "codes/action.h"
#include "session/coloured_line.h"

namespace zalvor {

colour_class sess_colour_class(colour_code code);

// `count` characters of a line from `first` on, as they are painted. Behind the last one a comment or a command goes
// on in its colour, and all else is `fill`.
std::vector<colour_class> sess_colour_map_line(const std::vector<colour_code>& codes, std::size_t first,
                                               std::size_t count, colour_class fill);

action sess_colour_code_table(); // a row for each code: group, code, name, class

constexpr bool is_keyword_code(colour_code code) {
    return code >= colour_code::first_keyword && code < colour_code::first_unmatched;
}
constexpr bool is_unmatched_code(colour_code code) {
    return code >= colour_code::first_unmatched && code < colour_code::error;
}

} // namespace zalvor
