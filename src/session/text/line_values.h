// Lines of a text as APL values, and back.
#pragma once

#include "memory/regs.h"
#include "session/text/text_lines.h"

namespace zalvor {

std::vector<std::u32string> ed_texts_from_value(const slot& value); // one for each item, or row of a matrix
line_list ed_lines_from_value(const slot& value);
line_list lines_of_texts(std::vector<std::u32string> texts);
std::vector<std::u32string> texts_of_lines(const text_lines& lines, int count = INT32_MAX); // the first ones

// A vector with one text for each line; one reference for the caller. Of long lines and texts only the beginning.
held ed_window_lines(const text_lines& lines, int most_lines = INT32_MAX, int most_characters = INT32_MAX);

// The lines in a character vector are parted by line feeds, or by ⎕AV's new line, a carriage return: by whichever comes
// first in the text.
char32_t ed_line_separator(std::u32string_view text);
std::vector<std::u32string> ed_split_text(std::u32string_view text, char32_t separator);
std::u32string ed_joined_text(const std::vector<std::u32string>& lines, char32_t separator);

} // namespace zalvor
