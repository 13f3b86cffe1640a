/*
 * Solves Y·R = X for the right argument Y and the left argument X, or inverts Y when there is no
 * X. The arguments are converted to one type, and the result is allocated large enough to hold the
 * coefficients with the right sides beside them. mat_solve reduces that system in place and packs
 * the answer to its front, and the surplus is trimmed at the end. Square systems are solved as
 * they stand, taller ones through the normal equations, which are refined when the solver reports
 * a rough outcome. The steps share their data through reg.
 */
#include "arrays/matrices/matdiv.h"

#include "arrays/matrices/solve.h"
#include "codes/err.h"
#include "memory/heap/long_work.h"
#include "numeric/fphelp.h"
#include "numeric/z.h"
#include "scalar/scalsource.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <span>
#include <vector>

namespace zalvor {

namespace {

using enum element_type;

struct matrix_size {
    word rows = 1, columns = 1; // a vector is one column
    explicit matrix_size(const pocket* p) {
        if (p->rank() > 0) rows = p->shape()[0];
        if (p->rank() > 1) columns = p->shape()[1];
    }
};

void require_matrix(slot& s) {
    pock_require_array(s);
    if (!s->is_numeric()) err_signal(err::domain);
    if (s->rank() > 2) err_signal(err::rank);
}

// Complex goes before decimal: one complex argument decides it, whatever the arithmetic in force.
element_type working_type() {
    if (reg.right->element() == cmpx || (reg.left && reg.left->element() == cmpx)) return cmpx;
    return decimal_arithmetic() ? decf_bid : float64;
}

// The result's shape, with room for a whole system of equations behind it.
pocket* new_result(element_type type, word n, word width, word columns) {
    // The shape describes the answer alone, while the count covers the system. For Y of 5 by 2 and
    // X of 5 by 3 the shape is 2 3, but there is room for 2 rows of 5 items. A vector on either
    // side drops its axis, though the inverse of a vector keeps one as long as the vector.
    word shape[2];
    unsigned rank = 0;
    if (reg.right->rank() == 2) shape[rank++] = n;
    if (reg.left ? reg.left->rank() == 2 : reg.right->rank() != 0) shape[rank++] = columns;
    pocket* const p = pock_new(type, rank, pock_mul_count(n, width));
    std::copy_n(shape, rank, p->shape());
    return p;
}

double conjugate(double x) { return x; }
decimal_value conjugate(decimal_value x) { return x; }
complex_value conjugate(complex_value z) { return {z.re, -z.im}; }

template <class T> constexpr T zero{};
template <class T> constexpr T one{1};
template <> constexpr decimal_value zero<decimal_value> = dec_zero;
template <> constexpr decimal_value one<decimal_value> = dec_one;
template <> constexpr complex_value one<complex_value> = {1, 0};

// The equations Y·R = X; without X it is the identity.
template <class T> void put_equations(word n, word columns) {
    const T *const coefficients = reg.right->data<T>(), *const given = reg.left ? reg.left->data<T>() : nullptr;
    for (word i = 0; i < n; ++i) {
        ws_work_on();
        // copy_n returns the end of what it wrote, which is where the right side of this row
        // begins.
        T* const right_side = std::copy_n(coefficients + i * n, n, reg.result->data<T>() + i * (n + columns));
        if (given) {
            std::copy_n(given + i * columns, columns, right_side);
        } else {
            std::fill_n(right_side, columns, zero<T>);
            right_side[i] = one<T>;
        }
    }
}

// With more digits where the processor has them.
template <class T> using precise = std::conditional_t<std::is_same_v<T, double>, long double, T>;

// The equations Yᴴ·Y·R = Yᴴ·X. With a solution, X is what that leaves of it.
template <class T> void put_normal_equations(matrix_size y, word columns, const std::vector<T>& solution = {}) {
    // Sums are built up one row of Y at a time, so that Y is read in the order it lies in memory.
    // Y with rows 1 2, 3 4 and 5 6 and X of 1 2 3 give the system 35 44 22 and 44 56 28.
    const word m = y.rows, n = y.columns, width = n + columns;
    const T *const coefficients = reg.right->data<T>(), *given = reg.left ? reg.left->data<T>() : nullptr;
    T* const system = reg.result->data<T>();
    std::vector<T> left(solution.empty() ? 0 : columns);
    std::fill_n(system, n * width, zero<T>);
    for (word k = 0; k < m; ++k) {
        ws_work_on();
        const T* const line = coefficients + k * n;
        const T* right_side = given ? given + k * columns : nullptr;
        // A solution may be passed only when there is an X, since its rows are read here without a
        // check.
        if (!solution.empty()) {
            for (word c = 0; c < columns; ++c) {
                // The rest is a small difference of nearly equal numbers, so it is worked out with
                // the extra digits and rounded once at the end.
                precise<T> rest = right_side[c];
                for (word i = 0; i < n; ++i) rest = rest - precise<T>(line[i]) * solution[i * columns + c];
                left[c] = T(rest);
            }
            right_side = left.data();
        }
        for (word i = 0; i < n; ++i) {
            const T factor = conjugate(line[i]);
            T* const sums = system + i * width;
            // Only the diagonal and what is right of it are summed. The product equals its own
            // conjugate transpose, so the loop at the end fills in the other half.
            for (word j = i; j < n; ++j) sums[j] = sums[j] + factor * line[j];
            // Row k of the identity has its single 1 in column k, so without X the factor itself
            // is the whole sum there.
            if (right_side)
                for (word c = 0; c < columns; ++c) sums[n + c] = sums[n + c] + factor * right_side[c];
            else
                sums[n + k] = factor;
        }
    }
    for (word i = 0; i < n; ++i)
        for (word j = 0; j < i; ++j) system[i * width + j] = conjugate(system[j * width + i]);
}

template <class T> auto greatest_magnitude(const T* items, word count) {
    auto greatest = magnitude(zero<T>);
    for (const T item : std::span(items, count))
        if (const auto size = magnitude(item); greatest < size) greatest = size;
    return greatest;
}

// Yᴴ·Y has twice as many digits as Y, and those that a number has no room for are lost. Where that shows, what the
// solution leaves of X is solved in turn, as long as this comes to less each time.
template <class T> void refine(matrix_size y, word columns) {
    constexpr int most_times = 5;
    const word n = y.columns, count = n * columns;
    T* const result = reg.result->data<T>();
    // The solution needs a place of its own, because each round builds a new system over the
    // result.
    std::vector<T> solution(result, result + count);
    auto latest = greatest_magnitude(result, count);
    for (int i = 0; i < most_times; ++i) {
        put_normal_equations(y, columns, solution);
        // The coefficients are the ones already solved once, so the outcome isn't asked for again.
        // The front of the result now holds a correction instead of a solution.
        mat_solve(result, n, n + columns);
        const auto change = greatest_magnitude(result, count);
        // Written with a negation so that a NaN ends the loop, too. A correction that is no
        // smaller than the last is dropped, not added.
        if (!(change < latest)) break;
        latest = change;
        for (word at = 0; at < count; ++at) solution[at] = solution[at] + result[at];
    }
    std::ranges::copy(solution, result);
}

template <class T> bool solve(matrix_size y, word columns) {
    const bool is_square = y.rows == y.columns;
    if (is_square)
        put_equations<T>(y.rows, columns);
    else
        put_normal_equations<T>(y, columns);
    const solved how = mat_solve(reg.result->data<T>(), y.columns, y.columns + columns);
    // Refining needs X to compare with, so an inverse is left as it came out.
    if (how == solved::roughly && !is_square && reg.left) refine<T>(y, columns);
    return how != solved::no;
}

bool solve_in(element_type type, matrix_size y, word columns) {
    switch (type) {
    case float64: return solve<double>(y, columns);
    case cmpx: return solve<complex_value>(y, columns);
    default: return solve<decimal_value>(y, columns);
    }
}

} // namespace

action mat_divide() {
    require_matrix(reg.right);
    if (reg.left) require_matrix(reg.left);
    // Without X, Y stands in for it, so the test of equal rows holds by itself.
    const matrix_size y(reg.right.get()), x(reg.left ? reg.left.get() : reg.right.get());
    if (x.rows != y.rows || y.columns > y.rows) err_signal(err::length);
    const element_type type = working_type();
    scal_convert_argument(reg.right, type);
    if (reg.left) scal_convert_argument(reg.left, type);

    // The identity has as many columns as Y has rows, so the inverse of a 5 by 2 matrix is 2 by 5.
    const word columns = reg.left ? x.columns : y.rows;
    reg.result.set(new_result(type, y.columns, y.columns + columns, columns));
    // Whatever earlier steps, such as the conversions, have left is taken away here, so that the
    // test below sees only what the solving raised.
    scal_take_fp_exceptions();
    dec_take_errors();
    if (y.columns != 0 && !solve_in(type, y, columns)) err_signal(err::domain); // without unknowns, however many rows
    // A single bar calls both, so neither leaves an error behind for later work.
    if (scal_take_fp_exceptions() | dec_take_errors()) err_signal(err::domain);
    pock_trim(reg.result.get());
    return action::act_none;
}

} // namespace zalvor
