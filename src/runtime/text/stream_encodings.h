// The encodings and line ends that a program has chosen for the standard streams. A terminal is always spoken to in
// UTF-8; so is a file or a pipe, with LF, until something else is chosen.
#pragma once

#include "runtime/text/textin.h"

#include <optional>

namespace zalvor {

enum class line_end_style { unknown, lf, cr_lf, nel, none };

// For a descriptor, or with -1 for all. False: there is no such descriptor, name or style.
bool rt_stdio_select_encoding(int descriptor, std::string_view name, int style);

std::optional<rt_text_input::encoding> rt_stdio_chosen_encoding(int descriptor);
void rt_stdio_append(int descriptor, std::string& bytes, std::u32string_view text); // '\n' ends a line

} // namespace zalvor
