// Tokenised code that comes from a file or a peer: whether its lines, tokens, links and names stay within it. This
// finds damage. Whoever can make code that passes could as well have written any APL.
#pragma once

#include "memory/layouts.h"

namespace zalvor {

// The code of a function or a single line, with its table of names. `first_statement` is only for a direct function:
// the `body` of its dfn_frame, the place of the delimiter that ends its first statement.
bool tok_code_is_sound(held code, held names, word first_statement = 0);

bool tok_names_symbol(held names, word index); // a name stands there, no constant

// Places in code count from the start of its pocket, whose head is shorter by so many bytes where words have 32 bits.
int tok_narrow_difference(const pocket* code);
// Adds to every such place: the difference for code that has come from such a system, and minus the difference for code
// that goes there. Code that is not sound stays within its pocket, and unsound.
void tok_shift_offsets(pocket* code, int by);

} // namespace zalvor
