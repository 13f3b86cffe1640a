// The pattern's text as the library behind ⎕R and ⎕S gets it. Its versions differ in what they refuse and in what
// braces mean; patterns go on meaning what they always have.
#pragma once

#include "data/regex/rx_pattern.h"

namespace zalvor {

std::string rx_library_text(std::string_view pattern, rx_syntax syntax);

} // namespace zalvor
