// The rules of the scalar functions for one pair of items in each type of number. A rule answers false when its result
// does not fit the type; the driver then computes in the next wider one. Errors are signalled. Real numbers in a
// complex array go by the rule for real ones, so that they have the digits that they would have alone.
#pragma once

#include "codes/err.h"
#include "numeric/factor.h"
#include "numeric/z.h"
#include "scalar/scal.h"

namespace zalvor::rule {

apl_error no_numbers(); // characters, where only numbers will do

template <class T>
concept whole_number = std::is_integral_v<T>;

// a|b, with the sign of a.
struct residue {
    template <whole_number T> static bool apply(T a, T b, const scal_mode&, T& r) {
        if (a == 0)
            r = b;
        else if (a == T(-1))
            r = 0;
        else {
            r = T(b % a);
            if (r != 0 && (r < 0) != (a < 0)) r = T(r + a);
        }
        return true;
    }
    static bool apply(double a, double b, const scal_mode& m, double& r);
    static bool apply(decimal_value a, decimal_value b, const scal_mode& m, decimal_value& r);
    static bool apply(complex_value a, complex_value b, const scal_mode& m, complex_value& r);
};

// Zero divisors as ⎕DIV says; DOMAIN ERROR for quotients out of range.
struct quotient {
    // Programs try to divide by zero, and trap that. Who can do without a throw asks first; refuse_zero throws.
    static bool fails(double a, double b);
    static apl_error failure();
    [[gnu::cold]] static void refuse_zero(double a, double b);

    static bool apply(std::int32_t a, std::int32_t b, const scal_mode& m, std::int32_t& r); // exact ones only
    static bool apply(double a, double b, const scal_mode& m, double& r);
    static bool apply(decimal_value a, decimal_value b, const scal_mode& m, decimal_value& r);
    static bool apply(complex_value a, complex_value b, const scal_mode& m, complex_value& r);
};

struct gcd {
    static bool apply(std::int32_t a, std::int32_t b, const scal_mode& m, std::int32_t& r);
    static bool apply(double a, double b, const scal_mode& m, double& r);
    static bool apply(decimal_value a, decimal_value b, const scal_mode& m, decimal_value& r);
    static bool apply(complex_value a, complex_value b, const scal_mode& m, complex_value& r);
};
struct lcm {
    static bool apply(std::int32_t a, std::int32_t b, const scal_mode& m, std::int32_t& r);
    static bool apply(double a, double b, const scal_mode& m, double& r);
    static bool apply(decimal_value a, decimal_value b, const scal_mode& m, decimal_value& r);
    static bool apply(complex_value a, complex_value b, const scal_mode& m, complex_value& r);
};

// A fraction within the tolerance of x, its sign in the numerator.
struct decimal_fraction {
    decimal_value numerator, denominator;
};
decimal_fraction rationalise(decimal_value x, decimal_value tolerance);

// Real arguments whose result is complex don't fit. While complex results are switched off, ¯8*÷3 is the real root ¯2,
// and what has none is a DOMAIN ERROR: see powers.h.
struct power {
    static bool apply(double a, double b, const scal_mode& m, double& r);
    static bool apply(decimal_value a, decimal_value b, const scal_mode& m, decimal_value& r);
    static bool apply(complex_value a, complex_value b, const scal_mode& m, complex_value& r);
};
struct power_of_pi_times { // a*○b
    static bool apply(double a, double b, const scal_mode& m, double& r);
    static bool apply(decimal_value a, decimal_value b, const scal_mode& m, decimal_value& r);
    static bool apply(complex_value a, complex_value b, const scal_mode& m, complex_value& r);
};
struct logarithm { // of b to the base a
    static bool apply(double a, double b, const scal_mode& m, double& r);
    static bool apply(decimal_value a, decimal_value b, const scal_mode& m, decimal_value& r);
    static bool apply(complex_value a, complex_value b, const scal_mode& m, complex_value& r);
};
struct circle { // function a of b
    static bool apply(double a, double b, const scal_mode& m, double& r);
    static bool apply(decimal_value a, decimal_value b, const scal_mode& m, decimal_value& r);
    static bool apply(complex_value a, complex_value b, const scal_mode& m, complex_value& r);
};
struct binomial {
    template <class T> static bool apply(T a, T b, const scal_mode&, T& r) {
        r = fact_binomial(a, b);
        return true;
    }
};

// Sum, difference and product are for floats, decimal and complex numbers: the vector kernels take the integers. They
// always answer true, since an overflow shows in the exception flags.
struct sum {
    template <class T> static bool apply(T a, T b, const scal_mode&, T& r) {
        r = a + b;
        return true;
    }
};
struct difference {
    template <class T> static bool apply(T a, T b, const scal_mode&, T& r) {
        r = a - b;
        return true;
    }
};
struct product {
    template <class T> static bool apply(T a, T b, const scal_mode&, T& r) {
        r = a * b;
        return true;
    }
};
struct larger {
    template <class T> static bool apply(T a, T b, const scal_mode&, T& r) {
        r = a > b ? a : b;
        return true;
    }
};
struct smaller {
    template <class T> static bool apply(T a, T b, const scal_mode&, T& r) {
        r = a < b ? a : b;
        return true;
    }
};

// Tolerant comparisons.
bool equals(double a, double b, const scal_mode& m);
bool equals(decimal_value a, decimal_value b, const scal_mode& m);
bool equals(complex_value a, complex_value b, const scal_mode& m);
inline bool equals(char32_t a, char32_t b, const scal_mode&) { return a == b; }

struct equal {
    template <class T> static bool apply(T a, T b, const scal_mode& m, bool& r) {
        r = equals(a, b, m);
        return true;
    }
};
struct not_equal {
    template <class T> static bool apply(T a, T b, const scal_mode& m, bool& r) {
        r = !equals(a, b, m);
        return true;
    }
};
struct less {
    template <class T> static bool apply(T a, T b, const scal_mode& m, bool& r) {
        r = a < b && !equals(a, b, m);
        return true;
    }
};
struct less_equal {
    template <class T> static bool apply(T a, T b, const scal_mode& m, bool& r) {
        r = a <= b || equals(a, b, m);
        return true;
    }
};
struct greater_equal {
    template <class T> static bool apply(T a, T b, const scal_mode& m, bool& r) {
        return less_equal::apply(b, a, m, r);
    }
};
struct greater {
    template <class T> static bool apply(T a, T b, const scal_mode& m, bool& r) { return less::apply(b, a, m, r); }
};

} // namespace zalvor::rule
