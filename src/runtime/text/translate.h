// Bytes of 8-bit text and places in ⎕AV, each as the other.
#pragma once

#include <array>
#include <cstdint>

namespace zalvor {

using byte_table = std::array<std::uint8_t, 256>;

struct nf_translation {
    byte_table write, read; // the byte for each place; the place for each byte

    constexpr explicit nf_translation(const byte_table& bytes) : write(bytes), read{} {
        for (unsigned i = 256; i-- > 0;) read[write[i]] = std::uint8_t(i); // the first place wins
    }
};
extern const nf_translation nf_default_translation;

} // namespace zalvor
