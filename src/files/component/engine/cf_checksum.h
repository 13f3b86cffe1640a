// The checksum of blocks and journal records: two running sums of the 16-bit halves of each word, folded now and then.
// Stored files rely on just when that happens, so no library's routine can stand in for it.
#pragma once

#include <cstddef>
#include <cstdint>

namespace zalvor {

class cf_checksum {
  public:
    static constexpr std::uint32_t of_block = 0xFFFF, of_journal = 0; // how the sums begin
    explicit cf_checksum(std::uint32_t start) : low(start), high(start) {}

    void add(const std::uint8_t* bytes, std::size_t count); // whole words of 4 bytes
    std::uint32_t stored() const;                           // as it lies in a file

  private:
    static constexpr std::size_t period = 181; // words between folds; the first comes one earlier
    std::uint32_t low, high;
    std::size_t until_fold = period - 1;
};

} // namespace zalvor
