// The functions of circles and hyperbolas.
#include "kernels/elementary/kern_hyperbola.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

// A quarter of a turn in three parts. Products of the first two with up to 20 bits are exact.
constexpr double quarter_high = 0x1.921fb544p0, quarter_middle = 0x1.0b4611a6p-34, quarter_low = 0x1.3198a2e037073p-69;
constexpr double quarters_per_unit = 0x1.45f306dc9c883p-1;
constexpr double close_to_quarter = 0x1p-40; // as part of the angle's square: nearer ones need more of π, and so do all
                                             // angles beyond 2²⁰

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

inline two_parts chosen(vector_of<std::int64_t> which, two_parts a, two_parts b) {
    return {which ? a.first : b.first, which ? a.second : b.second};
}

// Best polynomials for angles up to an eighth of a turn.
inline two_parts sine_of_reduced(const reduced_angle& r, doubles square) {
    constexpr double s3 = -0x1.5555555555549p-3, s5 = 0x1.111111110f8a5p-7, s7 = -0x1.a01a019c15d94p-13,
                     s9 = 0x1.71de357acaf15p-19, s11 = -0x1.ae5e684e9807p-26, s13 = 0x1.5d9388d184623p-33;
    const doubles cube = square * r.high, fourth = square * square;
    const doubles series = (s5 + square * s7) + fourth * ((s9 + square * s11) + fourth * s13);
    return {r.high, cube * s3 + (r.low - square * (0.5 * r.low - cube * series))};
}
inline two_parts cosine_of_reduced(const reduced_angle& r, doubles square) {
    constexpr double c4 = 0x1.5555555555555p-5, c6 = -0x1.6c16c16c168c9p-10, c8 = 0x1.a01a019f37f9bp-16,
                     c10 = -0x1.27e4fa02931fcp-22, c12 = 0x1.1eeb5780e018p-29, c14 = -0x1.90734b3d67cbbp-37;
    const doubles half = 0.5 * square, fourth = square * square;
    const doubles series = (c4 + square * c6) + fourth * ((c8 + square * c10) + fourth * (c12 + square * c14));
    const doubles high = 1 - half;
    return {high, (1 - high - half) + (fourth * series - r.high * r.low)};
}

// The cosine is the sine a quarter later.
template <unsigned QuartersAhead> inline doubles sine_after(words& doubts, doubles x) {
    const reduced_angle r = reduce(x, doubts);
    const doubles square = r.high * r.high;
    const words quarters = r.quarters + QuartersAhead;
    const doubles value = (quarters & 1) != 0 ? cosine_of_reduced(r, square).sum() : sine_of_reduced(r, square).sum();
    return doubles(words(value) ^ (quarters << 62 & sign_bit));
}

// The sine over the cosine; after an odd number of quarters they have changed places and one sign.
inline doubles sine_over_cosine(words& doubts, doubles x) {
    const reduced_angle r = reduce(x, doubts);
    const doubles square = r.high * r.high;
    const two_parts sine = sine_of_reduced(r, square).normal(), cosine = cosine_of_reduced(r, square).normal();
    const auto odd = (r.quarters & 1) != 0;
    const doubles result = quotient_of(chosen(odd, cosine, sine), chosen(odd, sine, cosine)).sum();
    return doubles(words(result) ^ r.quarters << 63);
}

// The angle, up to a quarter of a turn, whose tangent is above÷below. It is that of a small tangent, from one of the
// axes or from the diagonal between them.
inline two_parts angle_of(two_parts above, two_parts below) {
    constexpr double steep = 0x1.a827999fcef32p-2; // halfway to the diagonal
    constexpr double quarter = 0x1.921fb54442d18p0, quarter_rest = 0x1.1a62633145c07p-54;
    // Best polynomial for t less its angle, over t³, by t².
    constexpr double a3 = 0x1.5555555555555p-2, a5 = -0x1.9999999999953p-3, a7 = 0x1.249249248d7e6p-3,
                     a9 = -0x1.c71c71c3045bap-4, a11 = 0x1.745d165de250bp-4, a13 = -0x1.3b1392d7e8f74p-4,
                     a15 = 0x1.110e87e6a8722p-4, a17 = -0x1.e19a10824a50bp-5, a19 = 0x1.ac7a7bd8f05c0p-5,
                     a21 = -0x1.74dd67f0d3109p-5, a23 = 0x1.1b32a3266af2ep-5, a25 = -0x1.0ad10221730d6p-6;
    const auto swap = above.first > below.first;
    const two_parts less = chosen(swap, below, above), more = chosen(swap, above, below);
    const auto diagonal = less.first > steep * more.first;
    const doubles difference = more.first - less.first, sum = more.first + less.first;
    const two_parts apart{difference, (more.first - difference - less.first) + (more.second - less.second)};
    const two_parts together{sum, (more.first - sum + less.first) + (more.second + less.second)};
    two_parts t = quotient_of(chosen(diagonal, apart, less), chosen(diagonal, together, more));
    const words sign = words(swap ^ diagonal) & sign_bit;
    t = {doubles(words(t.first) ^ sign), doubles(words(t.second) ^ sign)};

    const doubles t2 = t.first * t.first, t4 = t2 * t2, t8 = t4 * t4;
    const doubles series = ((a3 + t2 * a5) + t4 * (a7 + t2 * a9)) + t8 * ((a11 + t2 * a13) + t4 * (a15 + t2 * a17)) +
                           t8 * t8 * ((a19 + t2 * a21) + t4 * (a23 + t2 * a25));
    const doubles of_axis = swap ? all(1) : all(0), quarters = diagonal ? all(0.5) : of_axis;
    const doubles from = quarters * quarter, high = from + t.first;
    return {high, (from - high + t.first) + (quarters * quarter_rest + (t.second - t.first * t2 * series))};
}
inline two_parts root_of_one_less_square(doubles x) {
    const doubles square = x * x, rest = 1 - square, root = square_root(rest), again = root * root;
    const doubles lost = 1 - rest - square - lost_of_product(x, x, square);
    const doubles second = 0.5 * (rest - again - lost_of_product(root, root, again) + lost) / root;
    return {root, root == 0 ? root : second};
}

inline doubles angle_of_tangent(words&, doubles x) {
    const doubles angle = angle_of({size_of(x), all(0)}, {all(1), all(0)}).sum();
    return doubles(words(angle) | (words(x) & sign_bit));
}
inline doubles angle_of_sine(words& doubts, doubles x) {
    const doubles size = size_of(x);
    doubts = words(1 - size);
    return doubles(words(angle_of({size, all(0)}, root_of_one_less_square(x)).sum()) | (words(x) & sign_bit));
}
inline doubles angle_of_cosine(words& doubts, doubles x) {
    constexpr double half_turn = 0x1.921fb54442d18p1, half_turn_rest = 0x1.1a62633145c07p-53;
    const doubles size = size_of(x);
    doubts = words(1 - size);
    const two_parts angle = angle_of(root_of_one_less_square(x), {size, all(0)});
    const doubles other = half_turn - angle.first;
    return x < 0 ? other + (half_turn - other - angle.first + (half_turn_rest - angle.second)) : angle.sum();
}

// √(1-x²) and √(1+x²).
inline doubles other_leg(words& doubts, doubles x) {
    doubts = words(1 - size_of(x));
    return square_root((1 - x) * (1 + x));
}
inline doubles hypotenuse(words&, doubles x) {
    constexpr double large = 1e10; // the 1 is nothing beside it
    const doubles size = size_of(x);
    return size >= large ? size : square_root(x * x + 1);
}

using function = doubles (*)(words& doubts, doubles x);
double library_sine(double x) { return __builtin_sin(x); }
double library_cosine(double x) { return __builtin_cos(x); }
double library_tangent(double x) { return __builtin_tan(x); }
double library_sine_of_hyperbola(double x) { return __builtin_sinh(x); }
double library_cosine_of_hyperbola(double x) { return __builtin_cosh(x); }
double library_argument_of_sine(double x) { return __builtin_asinh(x); }
double library_argument_of_cosine(double x) { return __builtin_acosh(x); }
double library_argument_of_tangent(double x) { return __builtin_atanh(x); }
double none(double x) { return x; } // there are no doubts

template <function Function, double (*Library)(double) = none> bool of_any(double* out, const double* items, size_t n) {
    each_register(out, n, Function, Library, array_of<double>{items});
    return true;
}
// Beyond 1 the result is complex.
template <function Function> bool within_one(double* out, const double* items, size_t n) {
    bool real = true;
    const auto note_complex = [&real](double x) {
        real = false;
        return x;
    };
    each_register(out, n, Function, note_complex, array_of<double>{items});
    return real;
}
// What is out of range for the library, too, is complex or too large.
template <function Function, double (*Library)(double)> bool in_range(double* out, const double* items, size_t n) {
    bool finite = true;
    const auto watched = [&finite](double x) {
        const double r = Library(x);
        finite &= __builtin_fabs(r) <= largest;
        return r;
    };
    each_register(out, n, Function, watched, array_of<double>{items});
    return finite;
}

} // namespace

extern const circle_rows circle;
constinit const circle_rows circle = {{
    in_range<argument_of_tangent, library_argument_of_tangent>, // ¯7
    in_range<argument_of_cosine, library_argument_of_cosine>, in_range<argument_of_sine, library_argument_of_sine>,
    nullptr,
    of_any<angle_of_tangent>, // ¯3
    within_one<angle_of_cosine>, within_one<angle_of_sine>,
    within_one<other_leg>, // 0
    of_any<sine_after<0>, library_sine>, of_any<sine_after<1>, library_cosine>,
    of_any<sine_over_cosine, library_tangent>, // 3
    of_any<hypotenuse>, in_range<sine_of_hyperbola, library_sine_of_hyperbola>,
    in_range<cosine_of_hyperbola, library_cosine_of_hyperbola>,
    of_any<tangent_of_hyperbola>, // 7
}};

} // namespace zalvor::kernels::KERNEL_SET
