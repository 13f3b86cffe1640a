// Items of arrays as native code has them, and back. A buffer lies outside the workspace and holds the items of one
// argument one after the other, those of structures without gaps.
#pragma once

#include "memory/pocket.h"
#include "native/na_decl.h"

#include <span>

namespace zalvor {

using na_bytes = std::span<std::uint8_t>;

word na_item_count(const na_spec& spec, held argument); // as declared, or as the argument tells
word na_buffer_size(const na_spec& spec, word count);

// The buffer is all zeros before. The argument must have just the items that are wanted, nested in any way. Nothing
// moves.
void na_convert_in(const na_spec& spec, word count, held argument, na_bytes buffer);

// One reference for the caller. Whatever the buffer holds, nothing is read beyond it.
held na_convert_out(const na_spec& spec, word count, na_bytes buffer);

} // namespace zalvor
