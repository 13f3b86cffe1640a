#include "numeric/z.h"

#include "codes/err.h"
#include "numeric/elementary.h"
#include "numeric/fphelp.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace zalvor {

namespace {

constexpr double largest_root = 9.480751908109176e153;    // √ of half the largest float
constexpr double smallest_root = 1.4916681462400413e-154; // √ of the smallest normal float
constexpr double log_largest = 709.782712893384;
constexpr double log_nothing = -745.1332191019412; // e to its power is 0
constexpr double first_without_angle = 0x1p56;     // no digit of an angle is left
constexpr double sqrt_2 = 1.4142135623730951;

[[noreturn]] void domain_error(source_place where = source_place::here()) { err_signal(err::domain, 0, where); }

double finite_hypot(double x, double y) {
    const double h = std::hypot(x, y);
    if (std::isinf(h)) domain_error();
    return h;
}

double norm(complex_value z) { return z.re * z.re + z.im * z.im; }

} // namespace

double scal_complex_magnitude(complex_value z) {
    double r;
    const unsigned earlier = scal_take_fp_exceptions();
    kernels::kern_table.complex_magnitude(&r, &z.re, 1);
    scal_take_fp_exceptions(); // of a short way that it tries first: they tell nothing of the result
    scal_raise_fp_exceptions(earlier);
    if (std::isinf(r)) domain_error();
    return r;
}

complex_value scal_complex_divide(complex_value a, complex_value b, bool zero_divisor_gives_zero) {
    if (is_zero(b)) {
        if (zero_divisor_gives_zero) return {0, 0};
        if (is_zero(a)) return {1, 0};
        domain_error();
    }
    if (b.im == 0) return {a.re / b.re, a.im / b.re};
    if (b.re == 0) return {a.im / b.im, -(a.re / b.im)};
    const double m = std::max(std::fabs(b.re), std::fabs(b.im));
    if (m >= smallest_root && m <= largest_root && std::max(std::fabs(a.re), std::fabs(a.im)) <= largest_root) {
        const double d = norm(b);
        return {(a.re * b.re + a.im * b.im) / d, (a.im * b.re - a.re * b.im) / d};
    }
    if (std::fabs(b.im) > std::fabs(b.re)) { // scaled, where the squares would leave the range
        const double r = b.re / b.im, d = b.re * r + b.im;
        return {(a.re * r + a.im) / d, (a.im * r - a.re) / d};
    }
    const double r = b.im / b.re, d = b.im * r + b.re;
    return {(a.re + a.im * r) / d, (a.im - a.re * r) / d};
}

complex_value scal_complex_direction(complex_value z) {
    if (std::fabs(z.im) > std::fabs(z.re)) {
        const double r = z.re / z.im, k = std::copysign(1 / std::sqrt(r * r + 1), z.im);
        return {k * r, k};
    }
    if (z.re == 0) return {0, 0};
    const double r = z.im / z.re, k = std::copysign(1 / std::sqrt(r * r + 1), z.re);
    return {k, k * r};
}

complex_value scal_complex_log(complex_value z) {
    if (z.im == 0) {
        if (z.re > 0) return {scal_real_log(z.re), 0};
        if (z.re < 0) return {scal_real_log(-z.re), M_PI};
        domain_error();
    }
    const bool safe = std::max(std::fabs(z.re), std::fabs(z.im)) <= largest_root;
    const double scale = safe ? 1 : 0.5;
    const double h = finite_hypot(z.re * scale, z.im * scale);
    return {std::log(h) + (safe ? 0 : M_LN2), std::atan2(z.im, z.re)};
}

complex_value scal_complex_exp(complex_value z) {
    if (z.re <= log_nothing) return {0, 0};
    if (std::fabs(z.im) >= first_without_angle) domain_error();
    const double c = std::cos(z.im), s = std::sin(z.im);
    if (z.re <= log_largest) {
        const double e = std::exp(z.re);
        return {e * c, e * s};
    }
    const auto part = [&z](double factor) { // the product may be in range although e to the real part is not
        if (factor == 0) return 0.0;
        const double t = z.re + std::log(std::fabs(factor));
        if (t > log_largest) domain_error();
        return std::copysign(std::exp(t), factor);
    };
    const double re = part(c);
    return {re, part(s)};
}

complex_value scal_exp_pi_complex(complex_value z) {
    if (z.re == 0) {
        constexpr complex_value powers_of_i[4] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
        const double quarters = 2 * std::fmod(z.im, 2);
        if (quarters == std::trunc(quarters)) return powers_of_i[int(quarters) & 3];
    }
    return scal_complex_exp(M_PI * z);
}

namespace {

// The value as a 32-bit integer, when it is one.
bool whole_exponent(double x, std::int32_t& n) {
    if (!(x > -2147483647.5 && x < 2147483647.5) || x != std::trunc(x)) return false;
    n = std::int32_t(x);
    return true;
}

complex_value reciprocal(complex_value b) {
    if (std::fabs(b.im) > std::fabs(b.re)) {
        const double r = b.re / b.im, d = 1 / (b.re * r + b.im);
        return {d * r, -d};
    }
    if (b.re == 0) domain_error();
    const double r = b.im / b.re, d = 1 / (b.im * r + b.re);
    return {d, -d * r};
}

complex_value whole_power(complex_value b, std::int32_t exponent) {
    scal_clear_fp_exceptions(b);
    if (exponent < 0) b = reciprocal(b);
    complex_value p{1, 0};
    for (std::uint32_t n = exponent < 0 ? 0u - exponent : exponent; n != 0;) {
        if (n & 1) p = p * b;
        if ((n >>= 1) != 0) b = b * b;
    }
    if (scal_raised_fp_exceptions(p)) domain_error();
    return p;
}

// A number on an axis turns by whole quarters, however large the exponent. False: it doesn't.
bool power_on_axis(complex_value b, double exponent, complex_value& power) {
    if (b.re != 0 && b.im != 0) return false;
    constexpr double right = 0, up = 1, left = 2, down = 3; // in quarters of a turn
    const double direction = b.re > 0 ? right : left, beside = b.im > 0 ? up : down;
    const double turned = (b.im == 0 ? direction : beside) * std::fmod(exponent, 4);
    if (turned != std::trunc(turned)) return false;
    const double size = scal_real_power(std::fabs(b.re + b.im), exponent);
    if (!std::isfinite(size)) domain_error();
    const complex_value directions[] = {{size, 0}, {0, size}, {-size, 0}, {0, -size}};
    power = directions[int(turned) & 3];
    return true;
}

} // namespace

complex_value scal_complex_power(complex_value b, complex_value e) {
    if (is_zero(b)) {
        if (e.re < 0 && e.im == 0) domain_error();
        return {is_zero(e) ? 1.0 : 0.0, 0};
    }
    if (std::int32_t n; e.im == 0) {
        if (e.re == 0.5) return scal_complex_sqrt(b);
        if (whole_exponent(e.re, n)) return whole_power(b, n);
        if (b.im == 0 && b.re < 0 && whole_exponent(2 * e.re, n)) return whole_power({0, std::sqrt(-b.re)}, n);
        if (complex_value power; power_on_axis(b, e.re, power)) return power;
    }
    return scal_complex_exp(e * scal_complex_log(b));
}

complex_value scal_complex_sqrt(complex_value z) {
    if (z.im == 0) return z.re >= 0 ? complex_value{std::sqrt(z.re), 0} : complex_value{0, std::sqrt(-z.re)};
    if (z.re == 0) {
        const double m = std::sqrt(std::fabs(z.im) * 0.5);
        return {m, std::copysign(m, z.im)};
    }
    const double h = finite_hypot(z.re, z.im);
    if (z.re > 0) {
        const double r = std::sqrt((z.re + h) * 0.5);
        return {r, z.im * 0.5 / r};
    }
    const double t = std::sqrt((h - z.re) * 0.5);
    return {std::fabs(z.im * 0.5 / t), std::copysign(t, z.im)};
}

namespace {

complex_value nearest(complex_value z) { return {scal_round_nearest(z.re), scal_round_nearest(z.im)}; }

// Whether z stands for the Gaussian integer r nearest to it.
bool tolerantly_whole(complex_value z, complex_value r, double t) {
    if (t == 0) return z == r; // the square of a small distance may be 0
    const double x = z.re * t, y = z.im * t;
    if (std::max(std::fabs(x), std::fabs(y)) >= 1) return true;
    const double margin = std::max(t * t, x * x + y * y), distance = norm(z - r);
    if (margin >= distance) return true;
    if (margin * (1 + std::numeric_limits<double>::epsilon()) < distance) return false;
    const double h = finite_hypot(r.re, r.im) * t;
    return h * h >= distance;
}

// The whole number below (sign 1) or above (sign -1) z in both parts, moved on in the direction of the larger rest when
// the rests together make a step. A real number has no second rest: nothing rounds its only one up to a whole step.
complex_value directed_whole(complex_value z, complex_value r, double t, double sign) {
    const auto below = [sign](double whole, double x) { return (whole - x) * sign > 0 ? whole - sign : whole; };
    complex_value f{below(r.re, z.re), below(r.im, z.im)};
    if (z.im == 0) return f;
    const double x = (z.re - f.re) * sign, y = (z.im - f.im) * sign;
    const double margin = std::sqrt(std::max(t * t, z.re * t * z.re * t + z.im * t * z.im * t));
    if (margin + y + x >= 1) (x >= y + margin ? f.re : f.im) += sign;
    return f;
}

} // namespace

complex_value scal_complex_floor(complex_value z, double t) {
    const complex_value r = nearest(z);
    return tolerantly_whole(z, r, t) ? r : directed_whole(z, r, t, 1);
}

complex_value scal_complex_ceiling(complex_value z, double t) {
    const complex_value r = nearest(z);
    return tolerantly_whole(z, r, t) ? r : directed_whole(z, r, t, -1);
}

complex_value scal_complex_residue(complex_value a, complex_value b, double t) {
    if (is_zero(a)) return b;
    const complex_value q = scal_complex_divide(b, a, false), r = nearest(q);
    if (tolerantly_whole(q, r, t)) return {0, 0};
    return b - a * directed_whole(q, r, t, 1);
}

bool scal_complex_tolerant_equal(complex_value a, complex_value b, double t) {
    const double mx = std::max(std::fabs(a.re), std::fabs(b.re)), my = std::max(std::fabs(a.im), std::fabs(b.im));
    const double m = std::max(mx, my);
    constexpr double least_squared = 6.406665904585923e-145, most_squared = 3.351951982485649e153;
    if (m < most_squared && m > least_squared) // the squares stay in the range, also those of what is tolerated
        return std::max(norm({a.re * t, a.im * t}), norm({b.re * t, b.im * t})) >= norm(a - b);

    constexpr double nearly_largest = 8.3711609936427125e298; // beyond it differences may overflow
    if (mx > nearly_largest && (a.re < 0) != (b.re < 0)) return false;
    if (my > nearly_largest && (a.im < 0) != (b.im < 0)) return false;
    const double dr = std::fabs(a.re - b.re), di = std::fabs(a.im - b.im), d = std::max(dr, di);
    if (d > t * sqrt_2 * m) return false;
    if (m * t > d * sqrt_2) return true;
    const double hb = finite_hypot(b.re, b.im), ha = finite_hypot(a.re, a.im);
    return std::max(ha, hb) * t >= std::hypot(dr, di);
}

namespace {

// Turned by quarters until both parts are positive, or the number is real.
complex_value first_quadrant(complex_value z) {
    for (int turn = 0; turn < 3 && !(z.re >= 0 && z.im >= 0); ++turn) z = {-z.im, z.re};
    return z.re == 0 ? complex_value{z.im, 0} : z;
}

// a − b × the Gaussian integer nearest to a÷b. The longer format keeps every product of whole numbers exact.
complex_value remainder(complex_value a, complex_value b) {
    const complex_value q = nearest(scal_complex_divide(a, b, false));
    using exact = long double;
    return {double(exact(a.re) - exact(b.re) * q.re + exact(b.im) * q.im),
            double(exact(a.im) - exact(b.re) * q.im - exact(b.im) * q.re)};
}

} // namespace

complex_value scal_complex_gauss_gcd(complex_value a, complex_value b) {
    a = first_quadrant(a);
    b = first_quadrant(b);
    if (norm(b) > norm(a)) std::swap(a, b);
    while (norm(b) != 0) {
        const complex_value r = remainder(a, b);
        constexpr double least_progress = 0.9; // rounding to the nearest halves it at least
        if (!(norm(r) / norm(b) < least_progress)) domain_error();
        a = b;
        b = r;
    }
    return first_quadrant(a);
}

complex_value scal_complex_gcd(complex_value a, complex_value b, double tolerance) {
    const double parts[4] = {a.re, a.im, b.re, b.im};
    fraction f[4];
    double common = 1, whole[4], high = 0, low = std::numeric_limits<double>::infinity();
    for (int i = 0; i < 4; ++i) {
        f[i] = scal_rationalise(parts[i], tolerance);
        common *= f[i].denominator / scal_real_gcd(common, f[i].denominator);
    }
    for (int i = 0; i < 4; ++i) {
        whole[i] = scal_round_nearest(common / f[i].denominator * f[i].numerator);
        const double m = std::fabs(whole[i]);
        high = std::max(high, m);
        if (m != 0) low = std::min(low, m);
    }
    if (high == 0) return {0, 0};
    // Beyond widest_ratio integers aren't exact. Its product with largest_low is just finite.
    constexpr double largest_low = 1.99584e292, widest_ratio = 9007200000000000.0;
    if (low > largest_low || !(high <= low * widest_ratio)) domain_error();
    const complex_value g = scal_complex_gauss_gcd({whole[0], whole[1]}, {whole[2], whole[3]});
    return {g.re / common, g.im / common};
}

complex_value scal_complex_lcm(complex_value a, complex_value b, double tolerance) {
    return a * scal_complex_divide(b, scal_complex_gcd(a, b, tolerance), true);
}

} // namespace zalvor
