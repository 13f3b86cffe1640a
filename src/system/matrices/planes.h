// The one step from which the orthogonal and unitary factorisations are made: a transform of two rows or columns that
// takes a pair of numbers (a, b) to (r, 0). Matrices are real or complex, lie row after row, and do not move meanwhile.
// Factors gather their transforms in columns; they are transposed until the end, so that these lie side by side.
#pragma once

#include "codes/err.h"
#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "numeric/z.h"

#include <algorithm>
#include <cmath>

namespace zalvor {

template <class T> struct mat_view {
    T* items;
    std::size_t rows, columns;

    T* operator[](std::size_t row) const { return items + row * columns; }
    void fill(T x) const { std::fill_n(items, rows * columns, x); }
    void transpose() const { // a square matrix
        for (std::size_t i = 0; i < rows; ++i)
            for (std::size_t j = 0; j < i; ++j) std::swap((*this)[i][j], (*this)[j][i]);
    }
    void make_identity() const;
};

template <class T> constexpr T mat_number(double x) {
    if constexpr (std::is_same_v<T, double>)
        return x;
    else
        return {x, 0};
}
template <class T> void mat_view<T>::make_identity() const {
    fill({});
    for (std::size_t i = 0; i < rows; ++i) (*this)[i][i] = mat_number<T>(1);
}

inline double conjugate(double x) { return x; }
inline complex_value conjugate(complex_value z) { return {z.re, -z.im}; }
inline double real_part_of(double x) { return x; }
inline double real_part_of(complex_value z) { return z.re; }
inline double over(double x, double r) { return x / r; }
inline complex_value over(complex_value z, double r) { return scal_complex_divide(z, {r, 0}, false); }
inline double size_of(double x) { return std::abs(x); }
inline double size_of(complex_value z) {
    const double size = std::hypot(z.re, z.im);
    if (std::isinf(size)) err_signal(err::domain);
    return size;
}

enum class plane_form { reflection, rotation };

template <class T> struct mat_plane_pair {
    T c, s;
    plane_form form = plane_form::reflection;

    // Takes the pair where it stands to (r, 0); b must not be 0.
    static mat_plane_pair annihilate(T& a, T& b) {
        const double r = std::hypot(size_of(a), size_of(b));
        const mat_plane_pair plane{over(a, r), over(b, r)};
        a = conjugate(plane.c) * a + conjugate(plane.s) * b;
        b = {};
        return plane;
    }

    void apply(T& x, T& y) const {
        const T first = conjugate(c) * x + conjugate(s) * y;
        y = form == plane_form::reflection ? s * x - c * y : c * y - s * x;
        x = first;
    }
    void apply(T* x, T* y, std::size_t count) const {
        if constexpr (std::is_same_v<T, double>)
            kernels::kern_table.turn(x, y, count, c, s, form == plane_form::reflection);
        else
            for (std::size_t k = 0; k < count; ++k) apply(x[k], y[k]);
    }
    void apply_to_rows(mat_view<T> m, std::size_t j, std::size_t i, std::size_t first_column = 0) const {
        apply(m[j] + first_column, m[i] + first_column, m.columns - first_column);
    }
    void apply_to_columns(mat_view<T> m, std::size_t j, std::size_t i) const {
        for (std::size_t k = 0; k < m.rows; ++k) apply(m[k][j], m[k][i]);
    }

    // After rows j and i of a matrix were transformed: the factor to its left changes so that their product doesn't.
    void record_in(mat_view<T> transposed_factor, std::size_t j, std::size_t i) const {
        mat_plane_pair{conjugate(c), conjugate(s), form}.apply_to_rows(transposed_factor, j, i);
    }
};

// Zeros below the diagonal in column j of a.
template <class T> void mat_clear_column(mat_view<T> transposed_factor, mat_view<T> a, std::size_t j) {
    for (std::size_t i = j + 1; i < a.rows; ++i) {
        if (a[i][j] == T{}) continue;
        ws_work_on();
        const auto plane = mat_plane_pair<T>::annihilate(a[j][j], a[i][j]);
        plane.apply_to_rows(a, j, i, j + 1);
        plane.record_in(transposed_factor, j, i);
    }
}

} // namespace zalvor
