// Compression of bytes and of whole arrays. Bytes are vectors of 8-bit integers. A compressed block begins with a
// header that names its library; component files and the sources of scripts store such blocks.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

#include <optional>

namespace zalvor {

enum class zip_library { from_header, lz4, zlib, gzip };

enum class zip_form {
    bare,      // the compressed bytes alone
    block,     // header and bytes in one vector; any array may be compressed so, in its serialised form
    two_items, // the header, and the bytes
};

void zip_compress(slot& source, slot& into, zip_library library, zip_form form, std::optional<int> level = {});
void zip_expand(slot& source, slot& into, zip_library library, zip_form form, std::optional<word> size = {});

// Makes a block, or expands one when the library is from_header. 0, or the number of the error; then `into` is as it
// was.
std::uint32_t zip_with_trap(slot& source, slot& into, zip_library library);

// 219⌶. Compresses when ⍺ is a library, or a library and a level. Expands when ⍺ is 0 (then ⍵ has the header, too), a
// negated library, or a negated library and the expanded size.
action ibeam_zip_bytes();

} // namespace zalvor
