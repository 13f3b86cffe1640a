// Numbers as other programs write them: with a minus sign, and a choice of the marks between the digits.
#pragma once

#include "data/text/text_buffer.h"

#include <optional>

namespace zalvor {

struct number_marks {
    char decimal = '.';
    char32_t thousands = 0; // 0: none
};

// Nothing unless the whole text is a number that a float can hold. There is no plus sign, in the exponent either.
std::optional<double> csv_parse_number(std::string_view text, number_marks marks);

// As many digits as it takes to read the same number back, and fewer where that makes it fit a width. False when
// nothing does.
bool csv_format_number(double x, text_buffer& out, number_marks marks = {}, std::size_t width = 0);

} // namespace zalvor
