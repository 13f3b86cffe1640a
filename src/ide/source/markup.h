// Colours for JSON and XML in a text window. Nothing of APL runs for them, so they can be made while painting.
#pragma once

#include "session/coloured_line.h"
#include "session/text/text_lines.h"

namespace zalvor {

using markup_codes = std::vector<std::vector<colour_code>>; // one for each character of each line

markup_codes json_colour_markup(const text_lines& lines); // whatever belongs to no well-formed value is an error
markup_codes json_xml_colour_markup(const text_lines& lines);

// By four blanks for each brace or bracket that is open where a line begins. Nothing else is changed.
std::vector<std::u32string> json_indented(const std::vector<std::u32string>& lines);

} // namespace zalvor
