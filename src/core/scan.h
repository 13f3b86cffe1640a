// From source text to tokenised lines.
#pragma once

#include "core/code.h"

#include <string_view>

namespace zalvor {

enum class scan_result { done = 0, too_many_names = -2, keyword_refused = -4 };

// Tokenises a line: the tokens go to reg.code, the names to the line name table in reg.name_table (made when empty).
// `header` carries the brace depth and flags from line to line; null for a line of its own.
scan_result tok_scan_line(std::u32string_view text, line_header* carried = nullptr);

unsigned tok_char_token(char32_t c);                              // token code or class of a character
std::size_t tok_name_length(std::u32string_view text);            // of the APL name at its start, or 0
int tok_sysvar_index(std::u16string_view name);                   // without the ⎕; -1: none
void exec_unwrap_temp_cells();                                    // undoes what scanning leaves on names

void sym_new_line_table();
void sym_free_line_table();
void sym_trim_line_table();

struct header_analysis { std::uint32_t flags; std::uint32_t name_token; std::uint32_t idiom; };
header_analysis sym_analyse_header(const pocket* tokenised_line);
int sym_check_local_line(const pocket* tokenised_line);

} // namespace zalvor
