// What the exact lookups of cells and records share. Programs can ask for their hashes and tables, so these are fixed.
#pragma once

#include "memory/heap/long_work.h"
#include "memory/heap/stretches.h"

#include <algorithm>
#include <span>
#include <vector>

namespace zalvor {

using byte_run = std::span<const std::uint8_t>;

constexpr std::uint32_t hash_seed = 1999999973;
std::uint32_t hash_bytes_mul(std::uint32_t seed, byte_run bytes);
std::uint32_t hash_bytes_crc(std::uint32_t seed, byte_run bytes);  // filled up with zeros to whole words of 32 bits
std::uint32_t hash_stream_crc(std::uint32_t seed, byte_run bytes); // not filled up

// usual and crc do the same. Only itix_operation::plan tells which of them was asked for.
enum class hash_variant : unsigned { usual, crc, portable };
bool hash_has_crc(); // the processor's instruction, which the two hashes above need
inline bool hash_uses_crc(hash_variant variant) { return variant != hash_variant::portable && hash_has_crc(); }

// For tests: tables so small that cells collide.
inline std::uint8_t itix_tuning_switches = 0;
enum ix_test_flag : std::uint8_t { ix_small_cell_tables = 4, ix_small_row_tables = 8 };

// The items of a simple array as bytes of a type that holds them, such that equal values have equal bytes: ¯0 is 0.
// Where they have to change for that, they lie in the room.
byte_run lookup_bytes(const pocket* array, element_type type, std::vector<std::uint8_t>& room);

// Open addressing, in the items of a vector of int32: a slot holds the first position of a cell.
class lookup_table {
  public:
    // A power of 2, unless it is to be small: see itix_tuning_switches. LIMIT ERROR when positions don't fit.
    static word size_for(word cells, bool small = false);

    lookup_table(pocket* slots, std::int32_t empty)
        : slots_(slots->data<std::int32_t>()), size_(slots->item_count()), empty_(empty) {
        ws_fill(slots_, size_, empty);
    }

    // For each i below the count, found(i, slot) with the slot of the cell for which same(its position, i), or else
    // with the empty one where cell i belongs.
    template <class Hash, class Same, class Found> void probe_each(word count, Hash hash, Same same, Found found) {
        constexpr word batch = 32; // their slots are on the way from memory together
        word homes[batch];
        for (word first = 0; first < count; first += batch) {
            const word n = std::min(batch, count - first);
            for (word k = 0; k < n; ++k) __builtin_prefetch(slots_ + (homes[k] = hash(first + k) & (size_ - 1)));
            for (word k = 0; k < n; ++k) {
                ws_work_on();
                word at = homes[k];
                while (slots_[at] != empty_ && !same(word(slots_[at]), first + k)) at = at + 1 == size_ ? 0 : at + 1;
                found(first + k, slots_[at]);
            }
        }
    }
    void enter(word position, std::int32_t& slot) const {
        if (slot == empty_) slot = std::int32_t(position);
    }

  private:
    std::int32_t* slots_;
    word size_;
    std::int32_t empty_;
};

} // namespace zalvor
