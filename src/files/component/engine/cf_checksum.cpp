/*
 * Adds up big-endian halves in a low sum and a high one, in the manner of Fletcher, and folds both
 * at fixed distances to keep them in 32 bits. The count of words until the next fold runs on
 * between calls of `add`, so a block may be given in several pieces.
 */
#include "files/component/engine/cf_checksum.h"

#include "codes/err.h"
#include "codes/messages/component_messages.h"

#include <algorithm>
#include <cstring>

namespace zalvor {

namespace {

constexpr std::size_t word_bytes = 4, half_bytes = 2;

// Keeps the sum modulo 65535: 0x12345 becomes 0x2345 + 1 = 0x2346.
std::uint32_t fold(std::uint32_t sum) { return (sum & 0xFFFF) + (sum >> 16); }

} // namespace

void cf_checksum::add(const std::uint8_t* bytes, std::size_t count) {
    if (count % word_bytes != 0) err_signal(err::file_system, why::unable_to_checksum_invalid_block_length);
    for (std::size_t words = count / word_bytes; words != 0;) {
        if (until_fold == 0) {
            low = fold(low);
            high = fold(high);
            until_fold = period;
        }
        // The high sum takes the low one after every half. Told as a weighted sum, the halves can be done side by side.
        const std::size_t run = std::min(words, until_fold);
        const auto halves = std::uint16_t(2 * run);
        std::uint32_t sum = 0, weighted = 0;
        std::uint16_t weight = halves;
        for (std::size_t i = 0; i < halves; ++i, --weight) {
            std::uint16_t half;
            std::memcpy(&half, bytes + i * half_bytes, half_bytes);
            half = std::uint16_t(half << 8 | half >> 8);
            sum += half;
            weighted += std::uint32_t(half) * weight;
        }
        // Halves a and b after a low sum L add (L + a) + (L + a + b) = 2L + 2a + b, so `low` must
        // still be the old one here.
        high += halves * low + weighted;
        low += sum;
        bytes += run * word_bytes;
        words -= run;
        until_fold -= run;
    }
}

std::uint32_t cf_checksum::stored() const { return __builtin_bswap32(fold(high) << 16 | fold(low)); }

} // namespace zalvor
