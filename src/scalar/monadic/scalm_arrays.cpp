/*
 * Computes the monadic scalar functions for a whole array, with the argument in reg.right and the
 * answer in reg.result. scal_monadic_array first tries shortcuts for few distinct values, then
 * settles the number type, then branches by function code to a routine that uses a kernel or an
 * item-by-item loop. The routines get their output from new_result, which may move the argument's
 * own pocket into reg.result, so the item count and type must be read before that call. Where a
 * kernel reports that a result does not fit, the routine starts again with a wider type.
 */
#include "scalar/monadic/scalm_arrays.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "kernels/kern_table.h"
#include "memory/values/number_types.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "numeric/decmath.h"
#include "numeric/factor.h"
#include "numeric/fphelp.h"
#include "numeric/z.h"
#include "scalar/by_range.h"
#include "scalar/parallel.h"
#include "scalar/rules.h"
#include "scalar/scald_arrays.h"
#include "scalar/scalsource.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace zalvor {

using kernels::kern_table;

namespace {

using enum element_type;

// Relies on the order of element_type, where the whole types stand together from boolean to int32.
constexpr bool is_whole(element_type t) { return t >= boolean && t <= int32; }
constexpr double nearly_zero = 1e-14;

word count() { return reg.right->item_count(); }
element_type type() { return reg.right->element(); }

unsigned kernel_row() { return kernel_row(type()); }

void argument_is_result() { reg.result.take(reg.right); }

// The result's data and the argument's. An unshared argument of the right type gives its own pocket.
struct data_pair {
    void* out;
    const void* in;
};
// After a reuse, reg.right no longer holds the argument and both pointers are the same, so a
// kernel overwrites its input as it goes. Without reuse reg.right is untouched, and a caller can
// still fall back on it.
data_pair new_result(element_type result, bool reuse = true) {
    if (reuse && result == type() && pock_is_private(reg.right.get())) {
        reg.result.take(reg.right);
        // These flags were set for the old values, and the pocket is about to get new ones.
        reg.result->type &= ~(type_flag::squeezed | type_flag::keep_type);
        return {reg.result->data(), reg.result->data()};
    }
    pocket* const made = pock_new_like(reg.result, result, reg.right);
    return {made->data(), reg.right->data()};
}

// One number with each of n items of the type. False: a result does not fit it.
bool combine(unsigned operation, element_type type_of_one, const void* one, element_type type_of_items, data_pair items,
             word n) {
    constexpr unsigned no_wider_result = 0;
    const auto& kernels = kern_table.single_arith[operation][kernel_row(type_of_one)][kernel_row(type_of_items)];
    return kernels[no_wider_result](items.out, one, items.in, n);
}

// R and A must match the element types of result and argument. Working in place is sound because
// out[i] depends on in[i] alone. Large arrays are shared among threads, so f must not change
// anything outside its item.
template <class R, class A, class F> void map_items(element_type result, F f) {
    const word n = count();
    const data_pair d = new_result(result);
    const A* const in = static_cast<const A*>(d.in);
    R* const out = static_cast<R*>(d.out);
    scal_in_rounds(n, [&](word start, word some) {
        for (word i = start; i < start + some; ++i) out[i] = f(in[i]);
        return true;
    });
}
template <class F> void map_floats(F f) { map_items<double, double>(float64, f); }
template <class F> void map_decimals(F f) { map_items<decimal_value, decimal_value>(decf_bid, f); }
template <class F> void map_complex(F f) { map_items<complex_value, complex_value>(cmpx, f); }

// Real numbers other than whole ones are floats or decimals as ⎕FR wants; complex ones that are real become so.
void settle_argument(bool whole_too) {
    if (type() == cmpx) pock_squeeze(reg.right.get());
    const element_type real = decimal_arithmetic() ? decf_bid : float64;
    if (type() == float64 || type() == decf_bid || (whole_too && is_whole(type())))
        scal_convert_argument(reg.right, real);
}

// Runs the computation and turns any exception that it raised into DOMAIN ERROR.
template <class F> void guarded(F f) {
    // Flags left over from earlier work are cleared, or they would be blamed on f.
    scal_take_fp_exceptions();
    dec_take_errors();
    f();
    if (scal_take_fp_exceptions() || dec_take_errors()) err_signal(err::domain);
}

// The lowest number of a type cannot be negated in it.
bool holds_lowest_number() {
    // The shift gives the minimum for the item size: one byte shifts INT32_MIN by 24 to -128, two
    // bytes shift it by 16 to -32768, and four bytes leave it as it is.
    return scal_whole_extreme(reg.right.get(), lowest) == INT32_MIN >> (32 - 8 * info_of(type()).bytes);
}
void widen_for_negation() {
    // Relies on element_type listing each whole type just before the next wider one, with float64
    // after int32. Under decimal arithmetic that last step goes to decimals instead.
    const element_type wider = element_type(unsigned(type()) + 1);
    scal_convert_argument(reg.right, wider == float64 && decimal_arithmetic() ? decf_bid : wider);
}

void negate() {
    if (type() == boolean) {
        // A bit selects its own negation, 0 or -1, so the result needs int8.
        constexpr std::int8_t choice[2] = {0, -1};
        const word n = count();
        const data_pair d = new_result(int8);
        return kern_table.bool_select[0](d.out, static_cast<const std::uint8_t*>(d.in), choice, n);
    }
    // Whoever takes the argument's place looks first; for others a result that does not fit is soon enough.
    if (is_whole(type()) && pock_is_private(reg.right.get()) && holds_lowest_number()) widen_for_negation();
    if (type() == decf_bid) return map_decimals([](decimal_value x) { return dec_zero - x; });
    const std::int8_t zero = 0;
    const bool complex = type() == cmpx; // pairs of float64
    const element_type part = complex ? float64 : type();
    // A complex item counts as two float64 numbers, and both parts are negated: 3 items make 6
    // numbers.
    const word n = count() << complex;
    const data_pair d = new_result(type());
    if (combine(kernels::op_single_reversed_minus, int8, &zero, part, d, n)) return;
    // Only a shared argument gets here with whole numbers, so reg.right still has the original
    // values. An int8 array with -128 becomes int16, and the second pass stores 128.
    reg.result.release();
    widen_for_negation();
    negate();
}

void magnitude() {
    if (type() == boolean) return argument_is_result();
    if (type() == cmpx) {
        const word n = count();
        const data_pair d = new_result(float64);
        double* const out = static_cast<double*>(d.out);
        kern_table.complex_magnitude(out, static_cast<const double*>(d.in), n);
        // The magnitude can exceed the float64 range although both parts are finite.
        if (!std::all_of(out, out + n, [](double r) { return std::isfinite(r); })) err_signal(err::domain);
        return;
    }
    if (type() == decf_bid) return map_decimals(dec_abs);
    const word n = count();
    const unsigned row = kernel_row();
    const data_pair d = new_result(type());
    if (kern_table.magnitude[row](d.out, d.in, n)) return;
    // In place, the argument must go back to reg.right for the second pass. With int8 items -3 and
    // -128, the -3 may already be 3, whose magnitude is 3 again.
    if (d.out == d.in) // other magnitudes in the argument's place change nothing
        reg.right.take(reg.result);
    else
        reg.result.release();
    widen_for_negation();
    magnitude();
}

void direction() {
    if (type() == boolean) return argument_is_result();
    if (type() == cmpx) return map_complex(scal_complex_direction);
    if (type() == decf_bid)
        map_items<std::int8_t, decimal_value>(int8, [](decimal_value x) { return (x > dec_zero) - (x < dec_zero); });
    else {
        const word n = count();
        const unsigned row = kernel_row();
        // Tries for a boolean result first, which is enough when no item is negative. The argument
        // is not boolean here, so its pocket is not reused and stays intact for the int8 attempt
        // below.
        const data_pair bits = new_result(boolean);
        if (kern_table.positive[row](bits.out, bits.in, n)) return;
        const data_pair d = new_result(int8);
        kern_table.direction[row](d.out, d.in, n);
    }
}

void require_all_ones(std::uint32_t message) {
    // The search for a 0 bit answers the item count when there is none.
    if (pock_find_bit(reg.right->data(), 0, count(), false) != count()) err_signal(err::domain, message);
}

void reciprocal() {
    const bool zero_for_zero = quad_div();
    if (type() == boolean) { // 1÷1 is 1, and 1÷0 is 0 if it is anything
        if (!zero_for_zero) require_all_ones(why::divide_by_zero);
        return argument_is_result();
    }
    const scal_mode mode = scal_mode_in_force();
    if (type() == cmpx && count() >= scal_few_items) {
        // Larger complex arrays go through the dyadic division with 1 on the left, which needs
        // reg.left for the time of the call only.
        reg.left.set(pock_from_int(1));
        static_cast<void>(scal_simple_arrays(token::divide)); // plain data: no APL code runs
        return reg.left.release();
    }
    // Makes the function that divides the given one by an item, for either complex or decimal
    // numbers. It holds mode by reference, so it must not outlive this call.
    const auto one_over = [&mode]<class T>(T one) {
        return [&mode, one](T x) {
            T r;
            rule::quotient::apply(one, x, mode, r);
            return r;
        };
    };
    if (type() == cmpx) return map_complex(one_over(complex_value{1, 0}));
    if (type() == decf_bid) return map_decimals(one_over(dec_one));
    const std::int8_t one = 1;
    const word n = count();
    const unsigned row = kernel_row();
    const data_pair d = new_result(float64);
    double* const out = static_cast<double*>(d.out);
    // The kernel reports trouble only through the floating-point flags, so old ones have to go
    // first.
    scal_take_fp_exceptions();
    kern_table.divide[kernels::divide_single_left][kernel_row(int8)][row](out, &one, d.in, n, zero_for_zero);
    if (!scal_take_fp_exceptions()) return;
    if (!zero_for_zero) err_signal(err::domain, why::divide_by_zero);
    // With ⎕DIV set, a quotient that is not finite becomes 0: items 4 and 0 give 0.25 and 0.
    std::replace_if(out, out + n, [](double x) { return !std::isfinite(x); }, 0.0);
}

// Steps down from the rounded number unless x lies within the tolerance below it. For 2.7 the
// candidate is 3, and with a tolerance of 1E-10 the gap 0.3 exceeds 3E-10, so the answer is 2. The
// tolerance scales with the size of the number, but with no less than 1.
decimal_value tolerant_floor(decimal_value x, decimal_value tolerance) {
    const decimal_value n = dec_round(x);
    if (n <= x) return n;
    const decimal_value size = std::max({dec_one, n, -x}, [](auto a, auto b) { return a < b; });
    return n - x > tolerance * size ? n - dec_one : n;
}

// Attempts an int32 result. The argument is float64 here, so it is never overwritten, and on
// failure round can use it again for a float64 result. ⎕CT is read once, before the work is shared
// out.
bool round_to_integers(bool up) {
    const data_pair d = new_result(int32);
    const bool fits = scal_in_shares(count(), [=, tolerance = quad_ct()](word i, word n) {
        return kern_table.round_to_whole[up](static_cast<std::int32_t*>(d.out) + i,
                                             static_cast<const double*>(d.in) + i, n, tolerance);
    });
    if (!fits) reg.result.release();
    return fits;
}

// With half set, 0.5 is added before the floor, so 2.5 gives 3 and -2.5 gives -2.
void round(bool up, bool half) {
    if (is_whole(type())) return argument_is_result();
    if (type() == cmpx) {
        const double t = scal_mode_in_force().tolerance;
        return map_complex([=](complex_value z) {
            if (half) z.re += 0.5;
            return up ? scal_complex_ceiling(z, t) : scal_complex_floor(z, t);
        });
    }
    if (type() == decf_bid) {
        const decimal_value t = quad_dct();
        return map_decimals([=](decimal_value x) {
            if (half) x = x + dec_make(5, -1);
            // A ceiling is the negated floor of the negated number: 2.3 goes to -2.3, then -3,
            // then 3.
            return up ? -tolerant_floor(-x, t) : tolerant_floor(x, t);
        });
    }
    if (!half && round_to_integers(up)) return;
    const word n = count();
    const data_pair d = new_result(float64);
    double* const out = static_cast<double*>(d.out);
    const double* in = static_cast<const double*>(d.in);
    // The sums land in the output, so the rounding kernel must then read from there and work in
    // place.
    if (half) {
        constexpr double one_half = 0.5;
        combine(kernels::op_single_plus, float64, &one_half, float64, d, n);
        in = out;
    }
    const kernels::round_kernel kernel = up ? kern_table.ceiling : kern_table.floor;
    scal_in_shares(n, [=, tolerance = quad_ct()](word i, word some) {
        kernel(out + i, in + i, some, tolerance);
        return true;
    });
}

// Expects float64, decimal or complex items, which settle_argument has arranged for the codes that
// lead here.
void exponential() {
    if (type() == cmpx) return guarded([] { map_complex(scal_complex_exp); });
    if (type() == decf_bid) return guarded([] { map_decimals(dec_exp); });
    const word n = count();
    const data_pair d = new_result(float64);
    const bool finite = scal_in_shares(n, [=](word i, word some) {
        return kern_table.exponential(static_cast<double*>(d.out) + i, static_cast<const double*>(d.in) + i, some);
    });
    if (!finite) err_signal(err::domain);
}

void logarithm() {
    if (type() == boolean) {
        // The logarithm of 1 is 0 and 0 has none, so an array of ones gives all zeros and any 0 is
        // an error.
        require_all_ones(0);
        return scal_fill_bits(false);
    }
    const word n = count();
    if (type() == decf_bid) {
        const decimal_value* const x = reg.right->data<decimal_value>();
        if (std::all_of(x, x + n, [](decimal_value v) { return v > dec_zero; }))
            return guarded([] { map_decimals(dec_ln); });
    } else if (type() == float64) {
        // The smallest item decides for the whole array: one that is zero or negative sends all
        // items to the complex routine below.
        if (scal_extreme<double>(reg.right.get(), lowest) > 0) {
            const data_pair d = new_result(float64);
            scal_in_rounds(n, [=](word i, word some) {
                kern_table.logarithm(static_cast<double*>(d.out) + i, static_cast<const double*>(d.in) + i, some);
                return true;
            });
            return;
        }
    }
    if (rt_complex_as_v12) err_signal(err::domain);
    scal_convert_argument(reg.right, cmpx);
    map_complex(scal_complex_log);
}

void factorial() {
    if (type() == cmpx) return guarded([] { map_complex([](complex_value z) { return fact_factorial(z); }); });
    if (type() == decf_bid) return guarded([] { map_decimals([](decimal_value x) { return fact_factorial(x); }); });
    guarded([] { map_floats([](double x) { return fact_factorial(x); }); });
}

constexpr double pi = 3.141592653589793;

void pi_times() {
    if (type() == decf_bid) return guarded([] { map_decimals([](decimal_value x) { return x * dec_pi; }); });
    guarded([] {
        // Multiplying a complex number by a real one scales both parts alike, so its parts are
        // treated as twice as many floats.
        const word n = count() << (type() == cmpx);
        const data_pair d = new_result(type());
        combine(kernels::op_single_times, float64, &pi, float64, d, n);
    });
}

// Accepts 1.000000000000001 as 1, while 0.5 is a DOMAIN ERROR.
bool tolerant_bit(double x) { // within a fixed distance of 0 or 1
    if (std::fabs(x) <= nearly_zero) return false;
    if (std::fabs(x - 1) <= nearly_zero) return true;
    err_signal(err::domain);
}

void logical_not() {
    const word n = count();
    if (type() == boolean) {
        const data_pair d = new_result(boolean);
        const word* const in = static_cast<const word*>(d.in);
        constexpr unsigned not_the_first = 0b1100; // a truth table
        // Both operands are the same words, so only the table's entries for equal bits matter.
        // Whole words are processed: 65 items take two.
        return kern_table.bool_pair[not_the_first](static_cast<word*>(d.out), in, in, (n + 63) / 64);
    }
    if (!is_whole(type())) {
        // No type was settled for this function beforehand, so decimals and complex numbers are
        // brought to float64 here.
        scal_convert_argument(reg.right, float64);
        const data_pair d = new_result(boolean);
        const double* const in = static_cast<const double*>(d.in);
        std::uint8_t* const out = static_cast<std::uint8_t*>(d.out);
        for (word i = 0; i < n; ++i) set_bit_at(out, i, !tolerant_bit(in[i]));
        return;
    }
    const unsigned row = kernel_row();
    const data_pair d = new_result(boolean);
    // The kernel refuses when an item is neither 0 nor 1.
    if (!kern_table.bool_not[row](d.out, d.in, n)) err_signal(err::domain);
}

// Few values among many items: each is computed once.
bool by_table(unsigned code) {
    if (code == token::log) return scal_by_range(1, [] { scal_monadic_array(token::log); });
    const bool costly = code == token::power || code == token::circle || code == token::factorial;
    if (!costly || !is_whole(type()) || count() < scal_few_items) return false;
    if (type() != boolean)
        return code == token::factorial && scal_by_range(0, [] { scal_monadic_array(token::factorial); });
    if (code == token::factorial) {
        // The factorials of 0 and 1 are both 1.
        scal_fill_bits(true);
        return true;
    }
    temp_entry items, table;
    items.take(reg.right);
    // The first turn leaves the result for 0 in reg.result, the second moves it to table and
    // computes the result for 1. For the circle function these are 0 and 3.14159…, and the
    // argument's bits then choose between them.
    for (const bool bit : {false, true}) {
        table.take(reg.result);
        reg.right.set(pock_bool(bit));
        scal_monadic_array(code);
    }
    const temp_entry one{reg.result.give()};
    scal_choose_by_bits(items, table, one);
    return true;
}

} // namespace

double scal_tolerant_floor(double x, double tolerance) {
    double r;
    kernels::kern_table.floor(&r, &x, 1, tolerance);
    return r;
}

void scal_fill_bits(bool value) {
    const word n = count();
    // Fills whole bytes, so 9 items set 2 bytes, including the unused bits of the last.
    std::memset(pock_new_like(reg.result, boolean, reg.right)->data(), value ? 0xFF : 0, (n + 7) / 8);
}

void scal_monadic_array(unsigned code) {
    if (code == token::roll) return scal_roll_array();
    if (by_table(code)) return;
    // These functions need floats or decimals even for whole numbers. Booleans are left alone for
    // the logarithm, which has its own answer for them.
    const bool elementary = code == token::power || (code == token::log && type() != boolean) ||
                            code == token::factorial || code == token::circle || code == scal_exp_pi;
    // The division kernel yields float64, so whole numbers must become decimals first when decimal
    // arithmetic is in force.
    const bool decimal_quotient = code == token::divide && type() != boolean && decimal_arithmetic();
    if (code != token::plus && code != token::tilde) settle_argument(elementary || decimal_quotient);
    switch (code) {
    case token::plus:
        if (type() == cmpx)
            map_complex([](complex_value z) { return complex_value{z.re, -z.im}; });
        else
            argument_is_result();
        return;
    case token::minus: return negate();
    case token::times: direction(); break;
    case token::divide: reciprocal(); break;
    case token::ceiling: round(true, false); break;
    case token::floor: round(false, false); break;
    case token::power: exponential(); break;
    case token::log: logarithm(); break;
    case token::stile: magnitude(); break;
    case token::factorial: factorial(); break;
    case token::circle: pi_times(); break;
    case scal_exp_pi:
        if (type() == cmpx)
            guarded([] { map_complex(scal_exp_pi_complex); });
        else {
            pi_times();
            // The product becomes the argument of the exponential, which reads reg.right.
            reg.right.take(reg.result);
            exponential();
        }
        break;
    case token::tilde: return logical_not();
    case scal_round_half: round(false, true); break;
    default: err_signal(err::syntax, why::function_requires_left_argument);
    }
    // Reached only by the branches that break; conjugate, negation and logical not return before
    // it.
    pock_squeeze(reg.result.get());
}

} // namespace zalvor
