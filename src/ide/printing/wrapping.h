// Breaks a line of source that is longer than the page is wide, where it reads best.
#pragma once

#include "session/coloured_line.h"

namespace zalvor {

struct wrap_rules {
    int width = 0;          // of a page, in characters
    int lead = 0;           // characters that are printed before each piece but the first
    bool is_header = false; // of a function, where the semicolons divide names
};

// Where each piece of the line begins. Empty: the lead leaves no room.
std::vector<int> sprn_pieces(std::u32string_view line, const std::vector<colour_code>* codes, const wrap_rules& rules);

} // namespace zalvor
