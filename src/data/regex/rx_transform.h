// Transformation strings: what a match of ⎕R or ⎕S becomes, told by text with & % \1 \u and their like.
#pragma once

#include "data/regex/rx_pattern.h"
#include "data/text/text_buffer.h"

#include <vector>

namespace zalvor {

struct rx_piece {
    enum class kind { text, numbered, named, block }; // block: for %, the line or text around the match
    kind what = kind::text;
    std::string text; // or the name
    int number = 0;
    char32_t (*change_case)(char32_t) = nullptr;
};
using rx_transformation = std::vector<rx_piece>;

rx_transformation rx_transform_parse(std::string_view text, bool literal); // literal: & % and \ stand for themselves

// The pattern is asked only about names.
void rx_apply_transform(const rx_transformation& pieces, std::string_view block, const rx_match& match,
                        const rx_pattern* pattern, text_buffer& out);

} // namespace zalvor
