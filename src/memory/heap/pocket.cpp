/*
 * Creates array pockets and works out how many words and items they take. A request goes from an
 * item count, multiplied out of a shape with overflow checks, to a length in words and then to the
 * heap. The pocket comes back with one reference, its type word and the first word of its shape
 * set. Later words of the shape are left to the caller.
 */
#include "memory/pocket.h"

#include "codes/err.h"
#include "memory/heap/memory1.h"

#include <array>
#include <cstring>

namespace zalvor {

namespace {

constexpr unsigned ranks = max_rank + 1;

// One row of max_rank + 1 words for each type, so pock_new finds type t with rank r at t * ranks +
// r.
constexpr auto type_words = [] {
    std::array<word, element_type_count * ranks> table{};
    for (unsigned t = 0; t < element_type_count; ++t)
        for (unsigned r = 0; r < ranks; ++r) table[t * ranks + r] = array_type_word(element_type(t), r);
    return table;
}();

// Ctrl+C doesn't wait for gigabytes.
void clear_items(pocket* p, word* first, std::size_t words) {
    constexpr std::size_t piece = 1 << 21;
    for (; words > piece; first += piece, words -= piece) {
        std::memset(first, 0, piece * sizeof(word));
        try {
            ws_meet_interrupt();
        } catch (const apl_error&) {
            // Nobody else knows the pocket yet, so the error would leave it in use for good.
            ws_free(p);
            throw;
        }
    }
    std::memset(first, 0, words * sizeof(word));
}

} // namespace

std::int64_t pock_words_needed(element_type type, unsigned rank, word count) {
    const int log2_words = info_of(type).log2_bits - 6;
    word data;
    // Items smaller than a word are rounded up without adding to count first, which could
    // overflow. Nine items of 8 bits give 9 >> 3 = 1, and the remainder adds 1.
    if (log2_words < 0) {
        data = (count >> -log2_words) + ((count & ((word(1) << -log2_words) - 1)) != 0);
    } else {
        data = count << log2_words;
        // Shifting back shows whether bits were lost at the top.
        if (std::int64_t(data) < 0 || data >> log2_words != count) err_signal(err::limit);
    }
    if (type == element_type::nested && count == 0) data = 1; // the prototype
    const auto words = std::int64_t(data + rank + 3);
    if (words < 0) err_signal(err::limit);
    return words;
}

pocket* pock_new(element_type type, unsigned rank, word count) {
    const element_info& info = info_of(type);
    constexpr word surely_possible = word(1) << 48;
    if (info.alignment < 2 && !info.zero_filled && count < surely_possible) [[likely]] { // as below, in fewer steps
        pocket* const p = ws_alloc(std::int64_t(((count << info.log2_bits) + 63) / 64 + rank + 3));
        p->count = 1;
        p->type = type_words[unsigned(type) * ranks + rank];
        p->shape()[0] = count; // in a scalar this is the place of its item, which is written later
        return p;
    }
    const std::int64_t words = pock_words_needed(type, rank, count);
    pocket* p = info.alignment < 2 ? ws_alloc(words) : ws_alloc_aligned(words, rank, info.alignment);
    p->count = 1;
    p->type = type_words[unsigned(type) * ranks + rank];
    p->shape()[0] = count;
    if (info.zero_filled) clear_items(p, p->words() + 3 + rank, std::size_t(words - 3 - rank));
    return p;
}

pocket* pock_new_matrix(element_type type, word rows, word columns) {
    pocket* p = pock_new(type, 2, pock_mul_count(rows, columns));
    p->shape()[0] = rows;
    p->shape()[1] = columns;
    return p;
}

word pock_shape_count(unsigned n, const word* shape) {
    word count = 1;
    for (unsigned i = 0; i < n; ++i)
        if (__builtin_mul_overflow(count, shape[i], &count)) {
            // A later 0 still makes the array empty: 2^40, 2^40, 0 overflows at the second factor,
            // yet the answer is 0.
            for (++i; i < n; ++i)
                if (shape[i] == 0) return 0;
            err_signal(err::limit);
        }
    return count;
}

word pock_mul_count(word a, word b) {
    word product;
    if (__builtin_mul_overflow(a, b, &product)) err_signal(err::limit);
    return product;
}

} // namespace zalvor
