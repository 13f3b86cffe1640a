// The operands of ⎕R and ⎕S, checked and taken out of the workspace.
#pragma once

#include "data/regex/rx_options.h"

#include <vector>

namespace zalvor {

enum class rx_code { offset, length, block_number, pattern_number };

struct rx_operands {
    enum class kind { strings, codes, function };

    std::vector<std::string> patterns;
    kind transformation = kind::function;
    std::vector<std::string> strings; // one for all patterns, or one for each
    std::vector<rx_code> codes;
    bool scalar = false; // the array of strings or codes

    rx_operands(held left, held right, bool replacing);
};

// Plain strings that become plain strings need no regular expressions. Why this call does, or nothing.
std::u16string_view rx_why_not_literal(const rx_operands& operands, const rx_options& options, held input,
                                       bool to_file);

} // namespace zalvor
