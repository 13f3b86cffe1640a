// Complex numbers, pairs of floats: the kernels of `complex_rows` in kern_table.h. The results are those of the rules
// for single ones in scalar/rules.h. Unusual numbers, such as very large ones, are left to these: a quotient or
// comparison that has them gets a bit in the word `doubts`, so these two take no more than 64 numbers at a time.
#include "kernels/elementary/kern_elementary.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

// Within these bounds squares, and sums of two of them, keep all their digits.
constexpr double least = 0x1p-450, most = 0x1p500;
inline words is_usual(doubles size) { return words(size > least) & words(size < most); }

// Registers of real and of imaginary parts.
struct parts {
    doubles re, im;
};
struct even {
    static constexpr int of(size_t lane) { return int(2 * lane); }
};
struct odd {
    static constexpr int of(size_t lane) { return int(2 * lane + 1); }
};
struct low_by_turns {
    static constexpr int of(size_t lane) { return int(lane / 2 + (lane % 2 != 0 ? lanes : 0)); }
};
struct high_by_turns {
    static constexpr int of(size_t lane) { return low_by_turns::of(lane) + int(lanes / 2); }
};

// Up to a register of numbers; after the last one come ones.
inline parts load_parts(const double* items, size_t count) {
    double rest[2 * lanes];
    if (count < lanes) [[unlikely]] {
        for (size_t i = 0; i < 2 * lanes; ++i) rest[i] = i < 2 * count ? items[i] : 1;
        items = rest;
    }
    const doubles first = load_vector(items), second = load_vector(items + lanes);
    return {shuffled<even>(first, second), shuffled<odd>(first, second)};
}
inline void store_parts(double* out, parts z, size_t count) {
    double rest[2 * lanes];
    double* const to = count < lanes ? rest : out;
    store_vector(to, shuffled<low_by_turns>(z.re, z.im));
    store_vector(to + lanes, shuffled<high_by_turns>(z.re, z.im));
    if (count < lanes) [[unlikely]]
        __builtin_memcpy(out, rest, count * 2 * sizeof(double));
}

// Calls step(a, b, place, count) for all registers.
template <class Step>
inline void each_pair(const double* left, const double* right, size_t n, repeats single, Step step) {
    const parts first_left{all(left[0]), all(left[1])}, first_right{all(right[0]), all(right[1])};
    for (size_t i = 0; i < n; i += lanes) {
        const parts a = single == repeats::left ? first_left : load_parts(left + 2 * i, n - i);
        const parts b = single == repeats::right ? first_right : load_parts(right + 2 * i, n - i);
        step(a, b, i, n - i);
    }
}

inline doubles larger(doubles a, doubles b) { return keep_larger::apply(a, b); }
inline doubles larger_part(parts z) { return larger(size_of(z.re), size_of(z.im)); }
inline doubles norm(parts z) { return z.re * z.re + z.im * z.im; }

void multiply(double* out, const double* left, const double* right, size_t n, repeats single) {
    each_pair(left, right, n, single, [out](parts a, parts b, size_t i, size_t count) {
        store_parts(out + 2 * i, {a.re * b.re - a.im * b.im, a.re * b.im + a.im * b.re}, count);
    });
}

std::uint64_t divide(double* out, const double* left, const double* right, size_t n, repeats single) {
    std::uint64_t doubts = 0;
    each_pair(left, right, n, single, [&](parts a, parts b, size_t i, size_t count) {
        const doubles divisor = norm(b);
        const words usual =
            is_usual(larger_part(b)) & words(larger_part(a) < most) & words(b.re != 0) & words(b.im != 0);
        doubts |= std::uint64_t(sign_bits(doubles(~usual))) << i;
        store_parts(out + 2 * i, {(a.re * b.re + a.im * b.im) / divisor, (a.im * b.re - a.re * b.im) / divisor}, count);
    });
    return doubts;
}

std::uint64_t equal(const double* left, const double* right, size_t n, repeats single, double tolerance,
                    std::uint64_t& doubts) {
    std::uint64_t answers = 0;
    doubts = 0;
    each_pair(left, right, n, single, [&](parts a, parts b, size_t i, size_t) {
        const doubles margin =
            larger(norm({a.re * tolerance, a.im * tolerance}), norm({b.re * tolerance, b.im * tolerance}));
        doubts |= std::uint64_t(sign_bits(doubles(~is_usual(larger(larger_part(a), larger_part(b)))))) << i;
        answers |= std::uint64_t(sign_bits(doubles(margin >= norm({a.re - b.re, a.im - b.im})))) << i;
    });
    return mirror_each_byte(answers);
}

// The root of the sum of the squares, and what rounding took from these.
inline doubles root_of_squares(words& doubts, parts z) {
    const doubles re2 = z.re * z.re, im2 = z.im * z.im, large = larger(re2, im2), small = keep_smaller::apply(re2, im2);
    const doubles sum = large + small,
                  lost = large - sum + small + (lost_of_product(z.re, z.re, re2) + lost_of_product(z.im, z.im, im2));
    const doubles root = square_root(sum), square = root * root,
                  rest = sum - square - lost_of_product(root, root, square) + lost;
    doubts |= ~is_usual(larger_part(z));
    return root + rest / (root + root);
}

void magnitude(double* out, const double* items, size_t n) {
    for (size_t i = 0; i < n; i += lanes) {
        const parts z = load_parts(items + 2 * i, n - i);
        words doubts{};
        doubles r = root_of_squares(doubts, z);
        if (sign_bits(doubles(doubts)) != 0) [[unlikely]]
            r = mended(r, doubts, [](double re, double im) { return __builtin_hypot(re, im); }, z.re, z.im);
        if (n - i >= lanes)
            store_vector(out + i, r);
        else
            __builtin_memcpy(out + i, &r, (n - i) * sizeof(double));
    }
}

} // namespace

extern const complex_rows complex;
constinit const complex_rows complex = {multiply, divide, equal, magnitude};

} // namespace zalvor::kernels::KERNEL_SET
