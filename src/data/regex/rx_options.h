// The options of ⎕R and ⎕S.
#pragma once

#include "data/regex/rx_pattern.h"
#include "data/text/encodings.h"

namespace zalvor {

enum class rx_result_text { simple, nested, implied };
enum class rx_optimise { never, if_possible, always };

struct rx_options {
    rx_syntax syntax;
    bool line_mode = true;
    bool literal_transformations = false;
    bool normalise_endings = false; // every line ending of the input counts as eol
    bool overlapping = false;
    line_ending eol = line_ending::crlf;
    std::int32_t match_limit = 0; // in each block: so many matches; if negative, only the one of that number
    rx_result_text result_text = rx_result_text::implied;
    rx_optimise optimise = rx_optimise::if_possible;
    text_encoding input{encoding_code::utf8}, output;
};

rx_options rx_read_options(bool replacing);

} // namespace zalvor
