// The kernels that move items, in every instruction set, against plain loops.
#include "kernels/kern_table.h"

#include <cstring>
#include <gtest/gtest.h>
#include <random>
#include <vector>

using namespace zalvor::kernels;

namespace {

using bytes = std::vector<std::uint8_t>;
// Chosen around 8 and 64, where whole bytes and words end and a remainder begins.
constexpr std::size_t lengths[] = {0, 1, 7, 8, 9, 63, 64, 65, 130, 4000};

// A fixed seed, so that a failure comes back on the next run.
std::mt19937 random_bits(1);
bytes random_bytes(std::size_t n) {
    bytes b(n);
    for (auto& x : b) x = std::uint8_t(random_bits());
    return b;
}
// The first item is the highest bit of its byte, so bit 0 is found by a shift of 7.
bool bit(const bytes& b, std::size_t i) { return b[i / 8] >> (7 - i % 8) & 1; }
void set_bit(bytes& b, std::size_t i, bool v) { b[i / 8] = (b[i / 8] & ~(0x80 >> i % 8)) | (v ? 0x80 >> i % 8 : 0); }
// For example, 65 bits need two words, 16 bytes.
std::size_t room(std::size_t bits) { return (bits + 63) / 64 * 8; } // data come in whole words

class move_kernels : public testing::TestWithParam<kernel_set> {
  protected:
    void SetUp() override {
        if (!kern_set_runs(GetParam())) GTEST_SKIP();
    }
    // Fetched when the test object is made, before SetUp can skip, so also for a set that this
    // processor does not run.
    const move_rows& rows = kern_rows_of(GetParam());
};

TEST_P(move_kernels, items_reversed_and_picked) {
    for (const std::size_t n : lengths)
        for (unsigned log2 = 0; log2 < 5; ++log2) {
            const std::size_t size = std::size_t(1) << log2;
            const bytes items = random_bytes(n * size), mask = random_bytes(room(n) + 1);
            // The extra byte 0xA5 stands guard behind the result.
            bytes reversed, picked, out(n * size + 1, 0xA5);
            std::size_t kept = 0;
            for (std::size_t i = 0; i < n; ++i) {
                // Puts whole items in front of those before, so their order turns round but not
                // the bytes within an item.
                reversed.insert(reversed.begin(), items.begin() + i * size, items.begin() + (i + 1) * size);
                if (!bit(mask, i)) continue;
                picked.insert(picked.end(), items.begin() + i * size, items.begin() + (i + 1) * size);
                ++kept;
            }
            reversed.push_back(0xA5); // nothing beyond is written
            picked.push_back(0xA5);
            rows.reverse[log2](out.data(), items.data(), n);
            EXPECT_EQ(out, reversed) << n << " items of " << size;
            // Sized for the kept items alone, so the guard follows directly behind the last of
            // them and a full-width store at the end would show.
            out.assign(kept * size + 1, 0xA5);
            rows.compress[log2](out.data(), items.data(), mask.data(), n, kept);
            EXPECT_EQ(out, picked) << n << " items of " << size;
        }
}

TEST_P(move_kernels, bits_keep_their_surroundings) {
    for (const std::size_t n : lengths)
        for (const std::size_t first : {0, 5, 64, 77}) {
            const bytes bits = random_bytes(room(first + n) + 8), mask = random_bytes(room(n) + 8);
            const bytes around = random_bytes(room(first + n) + 8);
            // Both begin with the same random bits, so a kernel that changes anything before or
            // behind its own stretch is found out.
            bytes out = around, expected = around;
            for (std::size_t i = 0; i < n; ++i) set_bit(expected, first + i, bit(bits, first + n - 1 - i));
            rows.reverse_bits(out.data(), bits.data(), first, n);
            EXPECT_EQ(out, expected) << n << " bits from " << first;

            out = expected = around;
            // The result begins at bit 3 while the source begins at 0, 5, 64 or 77, so the kernel
            // has to shift between unlike positions.
            for (std::size_t i = 0, at = 3; i < n; ++i)
                if (bit(mask, i)) set_bit(expected, at++, bit(bits, first + i));
            rows.compress_bits(out.data(), 3, bits.data(), first, mask.data(), n);
            EXPECT_EQ(out, expected) << n << " bits from " << first;
        }
}

TEST_P(move_kernels, matrices_of_bits) {
    for (const std::size_t n : {1, 3, 8, 64, 65, 100})
        for (const std::size_t m : {1, 7, 64, 130}) {
            const bytes left = random_bytes(room(n * m)), right = random_bytes(room(n * 5));
            bytes out(room(n * m)), expected(room(n * m));
            // Bit j of row i goes to bit i of row j, and the new rows are n long. The whole words
            // are compared, so the bits behind the last item must be 0.
            for (std::size_t i = 0; i < n; ++i)
                for (std::size_t j = 0; j < m; ++j) set_bit(expected, j * n + i, bit(left, i * m + j));
            rows.transpose_bits(out.data(), 0, n, left.data(), 0, m, n, m);
            EXPECT_EQ(out, expected) << n << " by " << m;

            out.assign(room(n * (m + 5)), 0);
            expected = out;
            // Each row of the result is m bits from the left followed by 5 from the right; the odd
            // width puts most row ends inside a byte.
            for (std::size_t i = 0; i < n; ++i)
                for (std::size_t j = 0; j < m + 5; ++j)
                    set_bit(expected, i * (m + 5) + j, j < m ? bit(left, i * m + j) : bit(right, i * 5 + j - m));
            rows.interleave_bits(out.data(), left.data(), m, m, right.data(), 5, 5, n);
            EXPECT_EQ(out, expected) << n << " rows of " << m;
        }
}

INSTANTIATE_TEST_SUITE_P(sets, move_kernels, testing::Values(kernel_set::baseline, kernel_set::avx2));

} // namespace
