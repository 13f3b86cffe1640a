// Enter in code: the new line stands where its structure will have it, and a line that ends a block, or goes on with
// it, moves back under its beginning. Whatever the user has placed otherwise stays.
#pragma once

#include "session/colouring/source_colours.h"

namespace zalvor {

void src_enter_in_code(edited_text& text, source_colours& code);
void src_end_typing(edited_text& text, source_colours& code); // the last line moves, too

} // namespace zalvor
