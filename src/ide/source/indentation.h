// Enter in code: the new line stands where its structure will have it, and a line that ends a block, or goes on with
// it, moves back under its beginning. Whatever the user has placed otherwise stays.
#pragma once

#include "session/colouring/source_colours.h"

namespace zalvor {

void src_enter_in_code(edited_text& text, source_colours& code);
// Before the text is fixed: the line that was typed last moves back, too, though no Enter came after it.
void src_end_typing(edited_text& text, source_colours& code);

} // namespace zalvor
