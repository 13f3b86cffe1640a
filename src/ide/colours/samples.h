// Sample texts that show a colour scheme: each piece is of one class, and leads there when it is clicked.
#pragma once

#include "ide/colours/scheme_elements.h"

namespace zalvor {

struct sample_piece {
    colour_class of;
    std::u32string_view text;
};
using sample_line = std::vector<sample_piece>;
const std::vector<sample_line>& ide_sample_text(scheme_page page); // it has a piece for every element of the page

} // namespace zalvor
