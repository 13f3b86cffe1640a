// Values as plain text for other programs: tabs between the cells of a row, CR LF after it, a zero at the end, and
// numbers with the marks of the user's locale. Cells that hold tabs or line ends themselves stand in quotes. Readers
// also take a lone CR or LF, and text without the zero.
#pragma once

#include "data/text/text_buffer.h"
#include "memory/regs.h"
#include "syntax/numeric.h"

#include <array>
#include <functional>

namespace zalvor {

held sv_value_from_text(std::u32string_view text, const num_syntax& numbers = num_syntax_of_user());
held sv_value_from_cell(std::u32string_view text, const num_syntax& numbers); // 12 is a number, 007 a text
std::array<word, 2> sv_table_shape(std::u32string_view text);
// Always a matrix. The function makes the value of a cell from its row, column and text.
held sv_table_from_text(std::u32string_view text, const std::function<held(word, word, std::u32string_view)>& value);
std::u32string sv_text_from_value(slot& value); // without the zero

held sv_read_text(std::string_view latin1);
void sv_write_text(slot& value, text_buffer& out); // DOMAIN ERROR for a character beyond 8 bits
held sv_read_unicode_text(std::string_view utf16);
void sv_write_unicode_text(slot& value, text_buffer& out);

} // namespace zalvor
