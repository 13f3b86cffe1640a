// Hyperbolic sine, cosine and tangent, and their inverses: argument_of_sine and so on. Items that they mark in
// `doubts`, by the sign bit, are left to the library: see each_register.
#pragma once

#include "kernels/elementary/kern_elementary.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

inline doubles with_sign_of(doubles x, doubles size) { return doubles(words(size) | (words(x) & sign_bit)); }

// With a whole k and x = k·log(2) + r:
//     sinh(x) = (growing + fading)·sinh(r) + (growing - fading)·cosh(r)
//     cosh(x) = (growing - fading)·sinh(r) + (growing + fading)·cosh(r)
// where `growing` is half of 2^k, and `fading` half of 2^-k. For sizes below `small` the sine is that of x itself.
struct hyperbola {
    doubles sine, cosine_less_one, growing, fading; // the first two of r
};
inline hyperbola hyperbola_of(words& doubts, doubles size, double small) {
    constexpr double last = 700; // beyond it results begin to be out of range
    constexpr double steps_per_unit = 0x1.71547652b82fep0, step_high = 0x1.62e42fee00000p-1,
                     step_low = 0x1.a39ef35793c76p-33; // ⍟2
    constexpr double s3 = 1.0 / 6, s5 = s3 / 20, s7 = s5 / 42, s9 = s7 / 72, s11 = s9 / 110, s13 = s11 / 156,
                     s15 = s13 / 210, s17 = s15 / 272, s19 = s17 / 342;
    constexpr double c2 = 0.5, c4 = c2 / 12, c6 = c4 / 30, c8 = c6 / 56, c10 = c8 / 90, c12 = c10 / 132;
    doubts = words(last - size);
    const doubles moved = size * steps_per_unit + round_to_whole, k = moved - round_to_whole;
    const doubles high = size - k * step_high, low = k * step_low, near = high - low;
    const auto is_small = size < small;
    const doubles r = is_small ? size : near, rest = is_small ? all(0) : high - near - low;
    const doubles r2 = r * r, r4 = r2 * r2, r8 = r4 * r4;
    const doubles odd =
        ((s3 + r2 * s5) + r4 * (s7 + r2 * s9)) + r8 * ((s11 + r2 * s13) + r4 * ((s15 + r2 * s17) + r4 * s19));
    const doubles even = ((c2 + r2 * c4) + r4 * (c6 + r2 * c8)) + r8 * (c10 + r2 * c12);
    const words exponent = words(moved) & 0x7FF;
    return {r + (rest + r * r2 * odd), r2 * even + r * rest, power_of_two(exponent - 1), power_of_two(~exponent)};
}
inline doubles sine_of_hyperbola(words& doubts, doubles x) {
    constexpr double small = 1;
    const doubles size = size_of(x);
    const hyperbola h = hyperbola_of(doubts, size, small);
    const doubles more = h.growing + h.fading, less = h.growing - h.fading, lost = h.growing - less - h.fading;
    const doubles sine = less + (more * h.sine + (less * h.cosine_less_one + lost));
    return with_sign_of(x, size < small ? h.sine : sine);
}
inline doubles cosine_of_hyperbola(words& doubts, doubles x) {
    const hyperbola h = hyperbola_of(doubts, size_of(x), 0);
    const doubles less = h.growing - h.fading, more = h.growing + h.fading, lost = h.growing - more + h.fading;
    return more + (less * h.sine + (more * h.cosine_less_one + lost));
}

// (exp(2x) - 1) / (exp(2x) + 1), where exp(2x) is 2^k·exp(r).
inline doubles tangent_of_hyperbola(words&, doubles x) {
    constexpr double one_from = 40; // for 2x from there on the result is 1
    constexpr double steps_per_unit = 0x1.71547652b82fep0, step_high = 0x1.62e42fee00000p-1,
                     step_low = 0x1.a39ef35793c76p-33; // ⍟2
    // Best polynomial for (exp(r) - 1 - r) / r².
    constexpr double e2 = 0x1p-1, e3 = 0x1.5555555555557p-3, e4 = 0x1.5555555555552p-5, e5 = 0x1.1111111110055p-7,
                     e6 = 0x1.6c16c16c18932p-10, e7 = 0x1.a01a01ac1b399p-13, e8 = 0x1.a01a0197bcc57p-16,
                     e9 = 0x1.71de01b5a8f2fp-19, e10 = 0x1.27e500e02d3b1p-22, e11 = 0x1.af4eb929639c7p-26,
                     e12 = 0x1.1f32edc5d5271p-29;
    const doubles twice = keep_smaller::apply(2 * size_of(x), all(one_from));
    const doubles moved = twice * steps_per_unit + round_to_whole, k = moved - round_to_whole;
    const doubles high = twice - k * step_high, low = k * step_low, r = high - low, rest = high - r - low;
    const doubles r2 = r * r, r4 = r2 * r2;
    const doubles from_3 = (e3 + r * e4) + r2 * (e5 + r * e6);
    const doubles from_7 = ((e7 + r * e8) + r2 * (e9 + r * e10)) + r4 * (e11 + r * e12);
    const doubles less_one = r + (rest + r2 * (e2 + r * (from_3 + r4 * from_7)));
    const doubles power = power_of_two(words(moved) & 0xFF), grown = power * less_one;
    const doubles less = power - 1, more = power + 1, above = less + grown, below = more + grown;
    const doubles above_lost = less - above + grown + (power - less - 1);
    const doubles below_lost = more - below + grown + (power - more + 1);
    const doubles reciprocal = 1 / below, quotient = above * reciprocal;
    const doubles result = quotient + (above_lost - quotient * below_lost) * reciprocal;
    return with_sign_of(x, result);
}

constexpr double large = 0x1p500, very_large = 0x1p1000; // the last squares and sums that are in range
constexpr double alone = 0x1p60;                         // a 1 beside it is nothing

// ⍟1+x+y of numbers not below 0.
inline doubles logarithm_beside_one(words& doubts, doubles x, doubles y) {
    const doubles first = x + y, second = x > y ? x - first + y : y - first + x;
    const doubles sum = 1 + first, other = sum - first;
    return natural(doubts, sum, (1 - other) + (first - (sum - other)) + second);
}
inline doubles argument_of_sine(words& doubts, doubles x) { // ⍟x+√1+x*2
    const doubles size = size_of(x), some = keep_smaller::apply(size, all(large)), square = some * some;
    const doubles root_less_one = square / (1 + square_root(1 + square));
    doubts = words(very_large - size);
    return with_sign_of(x, logarithm_beside_one(doubts, size, size > alone ? size : root_less_one));
}
inline doubles argument_of_cosine(words& doubts, doubles x) { // ⍟x+√¯1+x*2
    const doubles less_one = x - 1, some = keep_smaller::apply(less_one, all(large));
    const doubles root = square_root(some * (some + 2));
    doubts = words(very_large - x) | words(less_one);
    return logarithm_beside_one(doubts, less_one, x > alone ? x : root);
}
inline doubles argument_of_tangent(words& doubts, doubles x) { // half of ⍟(1+x)÷1-x
    constexpr double last = 0x1.fffffffffffffp-1, small = 0.15625;
    constexpr double a3 = 1.0 / 3, a5 = 1.0 / 5, a7 = 1.0 / 7, a9 = 1.0 / 9, a11 = 1.0 / 11, a13 = 1.0 / 13,
                     a15 = 1.0 / 15, a17 = 1.0 / 17, a19 = 1.0 / 19;
    const doubles size = size_of(x), more = 1 + size, less = 1 - size;
    const two_parts ratio = quotient_of({more, 1 - more + size}, {less, 1 - less - size});
    const doubles half = 0.5 * natural(doubts, ratio.first, ratio.second);
    doubts = words(last - size); // instead of those about the ratio
    const doubles r2 = size * size, r4 = r2 * r2, r8 = r4 * r4;
    const doubles series =
        ((a3 + r2 * a5) + r4 * (a7 + r2 * a9)) + r8 * ((a11 + r2 * a13) + r4 * ((a15 + r2 * a17) + r4 * a19));
    return with_sign_of(x, size < small ? size + size * r2 * series : half);
}

} // namespace
} // namespace zalvor::kernels::KERNEL_SET
