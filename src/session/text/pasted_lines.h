// Text that is pasted at a prompt. What was copied from a session brings its prompts along: they are no part of the
// source, which stays as it was otherwise.
#pragma once

#include "session/text/text_lines.h"

namespace zalvor {

// On a terminal the further lines of a definition have a longer prompt than the first: `further_prompt` is its length.
line_list lines_without_prompts(std::u32string_view pasted, std::size_t further_prompt);

} // namespace zalvor
