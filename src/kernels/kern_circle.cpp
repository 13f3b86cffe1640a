// Sine, cosine and hyperbolic tangent.
#include "kernels/kern_elementary.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

// A quarter of a turn in three parts. Products of the first two with up to 20 bits are exact.
constexpr double quarter_high = 0x1.921fb544p0, quarter_middle = 0x1.0b4611a6p-34, quarter_low = 0x1.3198a2e037073p-69;
constexpr double quarters_per_unit = 0x1.45f306dc9c883p-1;
constexpr double close_to_quarter = 0x1p-40; // as part of the angle's square: nearer ones need more of π, and so do all
                                             // angles beyond 2*20

// The angle less whole quarters, as high + low; the quarters stand in the low bits.
struct reduced_angle {
    doubles high, low;
    words quarters;
};
inline reduced_angle reduce(doubles x, words& doubts) {
    const doubles moved = x * quarters_per_unit + round_to_whole, k = moved - round_to_whole;
    const doubles near = less_exact_product(x, k, all(quarter_high));
    const doubles middle = less_exact_product(near, k, all(quarter_middle));
    const doubles rest = less_exact_product(near - middle, k, all(quarter_middle)) - k * quarter_low;
    const doubles high = middle + rest;
    doubts = words(size_of(high) - x * x * close_to_quarter);
    return {high, middle - high + rest, words(moved)};
}

// Best polynomials for angles up to an eighth of a turn.
inline doubles sine_of_reduced(const reduced_angle& r, doubles square) {
    constexpr double s3 = -0x1.5555555555549p-3, s5 = 0x1.111111110f8a5p-7, s7 = -0x1.a01a019c15d94p-13,
                     s9 = 0x1.71de357acaf15p-19, s11 = -0x1.ae5e684e9807p-26, s13 = 0x1.5d9388d184623p-33;
    const doubles cube = square * r.high, fourth = square * square;
    const doubles series = (s5 + square * s7) + fourth * ((s9 + square * s11) + fourth * s13);
    return r.high + (cube * s3 + (r.low - square * (0.5 * r.low - cube * series)));
}
inline doubles cosine_of_reduced(const reduced_angle& r, doubles square) {
    constexpr double c4 = 0x1.5555555555555p-5, c6 = -0x1.6c16c16c168c9p-10, c8 = 0x1.a01a019f37f9bp-16,
                     c10 = -0x1.27e4fa02931fcp-22, c12 = 0x1.1eeb5780e018p-29, c14 = -0x1.90734b3d67cbbp-37;
    const doubles half = 0.5 * square, fourth = square * square;
    const doubles series = (c4 + square * c6) + fourth * ((c8 + square * c10) + fourth * (c12 + square * c14));
    const doubles high = 1 - half;
    return high + ((1 - high - half) + (fourth * series - r.high * r.low));
}

// The cosine is the sine a quarter later.
template <unsigned QuartersAhead> inline doubles sine_after(words& doubts, doubles x) {
    const reduced_angle r = reduce(x, doubts);
    const doubles square = r.high * r.high;
    const words quarters = r.quarters + QuartersAhead;
    const doubles value = (quarters & 1) != 0 ? cosine_of_reduced(r, square) : sine_of_reduced(r, square);
    return doubles(words(value) ^ (quarters << 62 & sign_bit));
}

// (e*2x)-1 over that and 2, where e*2x is 2*k times e*r.
inline doubles tangent(words&, doubles x) {
    constexpr double one_from = 40; // for 2x from there on the result is 1
    constexpr double steps_per_unit = 0x1.71547652b82fep0, step_high = 0x1.62e42fee00000p-1,
                     step_low = 0x1.a39ef35793c76p-33; // ⍟2
    // Best polynomial for (e*r)-1+r, over r*2.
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
    return doubles(words(result) | (words(x) & sign_bit));
}

void sine(double* out, const double* items, size_t n) {
    each_register(out, n, sine_after<0>, [](double x) { return __builtin_sin(x); }, array_of<double>{items});
}
void cosine(double* out, const double* items, size_t n) {
    each_register(out, n, sine_after<1>, [](double x) { return __builtin_cos(x); }, array_of<double>{items});
}
void hyperbolic_tangent(double* out, const double* items, size_t n) {
    each_register(out, n, tangent, [](double x) { return __builtin_tanh(x); }, array_of<double>{items});
}

} // namespace

extern const circle_rows circle;
constinit const circle_rows circle = {sine, cosine, hyperbolic_tangent};

} // namespace zalvor::kernels::KERNEL_SET
