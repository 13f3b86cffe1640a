// The grammar of the headers of traditional functions, over items that any scanner of lines can give.
#pragma once

#include "syntax/scan.h"

#include <span>

namespace zalvor {

struct header_item {
    unsigned code;  // of the token; all names have first_name
    unsigned value; // the same number for the same name; operand of a ⎕ name, keyword code of a control token
};

header_analysis hdr_read(std::span<const header_item> items);
header_analysis hdr_read_call(std::span<const header_item> items); // leaves out the local names behind the call
local_line hdr_check_locals(std::span<const header_item> items);   // ;name;name and nothing else

} // namespace zalvor
