// The transfer form of a value: eight bytes that say how long its stream is and who wrote it, then the stream. The
// eight bytes are two big-endian numbers of 32 bits. The first is the low half of the length; the second has the
// architecture in its lowest byte, and the rest of the length from bit 11 on. In this form values go to the clipboard,
// through a TCPSocket that sends arrays, and to native code as ⎕NA's type Z.
#pragma once

#include "data/serial/swap.h"

#include <cstring>

namespace zalvor {

struct transfer_header {
    word length; // for native code with the header, through a TCPSocket without it, on the clipboard 0
    std::uint8_t writer = architecture::ours;

    static constexpr word bytes = 8;

    void write(std::uint8_t* to) const {
        const word both = __builtin_bswap64(length << 32 | length >> 32 << high_part_position | writer);
        std::memcpy(to, &both, bytes);
    }
    static transfer_header read(const std::uint8_t* from) {
        word both;
        std::memcpy(&both, from, bytes);
        both = __builtin_bswap64(both);
        return {word(std::uint32_t(both) >> high_part_position) << 32 | both >> 32, std::uint8_t(both)};
    }

  private:
    static constexpr unsigned high_part_position = 11;
};

} // namespace zalvor
