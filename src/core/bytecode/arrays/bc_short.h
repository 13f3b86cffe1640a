// Short vectors of whole numbers or of characters, the small change of most programs. On these a primitive's
// preparations cost more than its work, so the commonest ones are done here on unpacked items. Whatever is not so
// simple, and every error, is answered with none and left to the primitive.
#pragma once

#include "core/bytecode/unboxed.h"

#include <span>

namespace zalvor {

struct bc_short {
    static constexpr word most = 24; // no more than 32: the bits of two joined vectors are packed into one word

    std::int32_t items[2 * most]; // two may be joined
    word count = 0;
    bool is_scalar = false, is_text = false;

    bool read(bc_value value); // false: it is no such vector or scalar
    bc_value packed() const;   // in the narrowest type; allocates
    std::span<std::int32_t> all() { return {items, count}; }
};

// The arguments stay their owners'. ⎕IO and ⎕ML are those in force.
bc_value bc_short_scalar_function(unsigned function, bc_value x, bc_value y); // x none: monadic
bc_value bc_short_monadic(unsigned function, bc_value y);
bc_value bc_short_dyadic(unsigned function, bc_value x, bc_value y);
bc_value bc_short_index(bc_value vector, bc_value indices);

} // namespace zalvor
