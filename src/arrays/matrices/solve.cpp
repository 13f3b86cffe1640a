#include "arrays/matrices/solve.h"

#include "codes/err.h"
#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "numeric/z.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

namespace zalvor {

namespace {

double root(double x) { return std::sqrt(x); }
decimal_value root(decimal_value x) { return dec_sqrt(x); }
complex_value operator/(complex_value a, complex_value b) { return scal_complex_divide(a, b, false); }

// What magnitudes are measured with.
template <class M> struct measure;
template <> struct measure<double> {
    static constexpr double zero = 0, one = 1, largest = std::numeric_limits<double>::max();
    static constexpr double negligible = 1e-14;     // a pivot beside the entries above it
    static constexpr double spread = 100 * 0x1p-52; // the smallest pivot beside the largest
    static constexpr double rough = 1e-10;          // what is left of a column
    static double smallest() { return 0x1p-1024; }
    static double count(word n) { return double(n); }
};
template <> struct measure<decimal_value> {
    static constexpr decimal_value zero = dec_zero, one = dec_one, largest = dec_largest;
    static constexpr decimal_value negligible = dec_make(1, -14), spread = dec_make(1, -31);
    static constexpr decimal_value rough = dec_zero; // they have digits enough
    static decimal_value smallest() { return dec_one / dec_largest; }
    static decimal_value count(word n) { return dec_from_u64(n); }
};

template <class T> class linear_system {
    using M = decltype(magnitude(T()));
    using in = measure<M>;

    T* const items;
    const word n, width;
    M least = in::largest, greatest = in::zero;  // of the pivots
    M least_left = in::one, next_left = in::one; // of columns, without what those before them explain

    T* row(word i) { return items + i * width; }

    void note_pivot(M size) {
        if (size < least) least = size;
        if (size > greatest) greatest = size;
    }
    bool pivots_differ_too_much() const { return least < greatest * in::spread; }

    void subtract(T* from, T factor, const T* line, word first, word end) {
        for (word c = first; c < end; ++c) from[c] = from[c] - factor * line[c];
    }
    void pack() {
        T* to = items;
        for (word r = 0; r < n; ++r) to = std::copy(row(r) + n, row(r) + width, to);
    }

    bool is_lower_triangular() {
        for (word r = 0; r + 1 < n; ++r) {
            ws_work_on();
            if (!std::all_of(row(r) + r + 1, row(r) + n, [](T x) { return is_zero(x); })) return false;
        }
        return true;
    }

    // The size of each row's coefficients. Where squares would overflow their roots are kept, and divided by twice.
    std::vector<M> weights;
    bool weights_are_roots = false;

    M weighed(M size, word r) const {
        const M once = size / weights[r];
        return weights_are_roots ? once / weights[r] : once;
    }
    void weigh_rows() {
        weights.resize(n);
        M all = in::zero;
        for (word r = 0; r < n; ++r) {
            ws_work_on();
            M most = in::zero;
            for (word c = 0; c < n; ++c)
                if (const M size = magnitude(row(r)[c]); size > most) most = size;
            weights[r] = most;
            if (most > all) all = most;
        }
        weights_are_roots = !(all < root(in::largest) / in::count(n));
        const M floor = weights_are_roots ? root(in::smallest()) : in::smallest();
        for (word r = 0; r < n; ++r) {
            const M most = weights[r], unit = weights_are_roots ? most : in::one;
            M squares = in::zero;
            if (!is_zero(most))
                for (word c = 0; c < n; ++c) {
                    const M size = magnitude(row(r)[c]) / unit;
                    squares = squares + size * size;
                }
            const M norm = root(squares), weight = weights_are_roots ? root(norm) * root(most) : norm;
            weights[r] = weight < floor ? floor : weight;
        }
    }

    bool choose_pivot(word k, word first) { // and brings it to row k, with the columns from the first on
        M best = in::zero, above = in::zero;
        word pivot = k;
        for (word r = 0; r < n; ++r) {
            const M size = weighed(magnitude(row(r)[k]), r);
            if (r < k) {
                if (size > above) above = size;
            } else if (size > best) {
                best = size;
                pivot = r;
            }
        }
        if (is_zero(best)) return false;
        if (!is_zero(above)) {
            const M left = best / above;
            if (left < in::negligible) return false;
            next_left = std::min(next_left, std::max(left, least_left));
            least_left = std::min(least_left, left);
        }
        if (pivot != k) {
            std::swap_ranges(row(k) + first, row(k) + width, row(pivot) + first);
            std::swap(weights[k], weights[pivot]);
        }
        return true;
    }

    // Floats are eliminated a block of columns at a time. All columns behind it are then changed by products of
    // matrices, which subtract the same numbers in the same order as if each column had been eliminated from all.
    static constexpr word block = 32;
    std::vector<T> pivots;

    bool eliminate(word first, word end, word limit) { // the columns up to the limit are changed
        pivots.clear();
        for (word k = first; k < end; ++k) {
            ws_work_on();
            if (!choose_pivot(k, first)) return false;
            T* const line = row(k);
            const T pivot = pivots.emplace_back(line[k]);
            const M size = magnitude(pivot);
            note_pivot(size);
            // The row is divided by its pivot below, so its weight is, too. The pivot is then 1, the weight no less.
            const M weight = weights[k] / (weights_are_roots ? root(size) : size);
            weights[k] = weight < in::one ? in::one : weight;
            for (word c = k; c < limit; ++c) line[c] = line[c] / pivot;
            for (word r = k + 1; r < n; ++r) // the factor stays in its place
                if (const T factor = row(r)[k]; !is_zero(factor)) subtract(row(r), factor, line, k + 1, limit);
        }
        return true;
    }

    struct span {
        word first, end;
        word size() const { return end - first; }
    };
    // Subtracts multiples of the lines from these rows, in all columns from `first` on. How much of each line is
    // subtracted from a row stands in the row itself, in `columns`.
    void subtract_products(span rows, span columns, bool backwards, double* lines, word lines_step, word first) {
        constexpr word rows_between_interrupts = 256;
        std::vector<double> factors(std::min(rows.size(), rows_between_interrupts) * columns.size());
        for (word done = rows.first, some; done < rows.end; done += some) {
            ws_work_on();
            some = std::min(rows.end - done, rows_between_interrupts);
            double* to = factors.data();
            for (word r = done; r < done + some; ++r)
                for (word i = 0; i < columns.size(); ++i)
                    *to++ = -items[r * width + (backwards ? columns.end - 1 - i : columns.first + i)];
            kernels::kern_table.add_products({row(done) + first, width}, {factors.data(), columns.size()},
                                             {lines, lines_step}, some, columns.size(), width - first);
        }
    }

    void change_columns_behind(span done) {
        double* const lines = row(done.first) + done.end;
        for (word r = done.first; r < done.end; ++r) {
            if (r != done.first) subtract_products({r, r + 1}, {done.first, r}, false, lines, width, done.end);
            for (word c = done.end; c < width; ++c) row(r)[c] = row(r)[c] / pivots[r - done.first];
        }
        if (done.end != n) subtract_products({done.end, n}, done, false, lines, width, done.end);
    }

    void substitute_back(span rows) { // among themselves
        for (word i = rows.end; i-- > rows.first;) {
            ws_work_on();
            for (word r = rows.first; r < i; ++r)
                if (const T factor = row(r)[i]; !is_zero(factor)) subtract(row(r), factor, row(i), n, width);
        }
    }
    void substitute_in_rows_above(span done) {
        std::vector<double> solved; // the last row first
        for (word r = done.end; r-- > done.first;) solved.insert(solved.end(), row(r) + n, row(r) + width);
        subtract_products({0, done.first}, done, true, solved.data(), width - n, n);
    }

    bool solve_in_blocks() {
        for (word first = 0; first < n; first += block) {
            const span columns{first, std::min(first + block, n)};
            if (!eliminate(columns.first, columns.end, columns.end)) return false;
            change_columns_behind(columns);
        }
        if (pivots_differ_too_much()) return false;
        for (word end = n; end != 0;) {
            const span rows{end > block ? end - block : 0, end};
            substitute_back(rows);
            if (rows.first != 0) substitute_in_rows_above(rows);
            end = rows.first;
        }
        pack();
        return true;
    }

  public:
    linear_system(T* items, word n, word width) : items(items), n(n), width(width) {}

    // By forward substitution; false, and nothing changed, when there is something right of the diagonal.
    bool solve_triangular() {
        if (!is_lower_triangular()) return false;
        for (word r = 0; r < n; ++r) {
            if (is_zero(row(r)[r])) return false;
            note_pivot(magnitude(row(r)[r]));
        }
        if (n != 0 && pivots_differ_too_much()) return false;
        for (word r = 0; r < n; ++r) {
            ws_work_on();
            T* const line = row(r);
            const T d = line[r];
            for (word c = n; c < width; ++c) line[c] = line[c] / d;
            for (word k = 0; k < r; ++k)
                if (const T factor = line[k] / d; !is_zero(factor)) subtract(line, factor, row(k), n, width);
        }
        pack();
        return true;
    }

    bool solve() { // elimination, then back substitution
        least = in::largest;
        greatest = in::zero;
        weigh_rows();
        if constexpr (std::is_same_v<T, double>) {
            if (n > block) return solve_in_blocks();
        }
        if (!eliminate(0, n, width) || pivots_differ_too_much()) return false;
        substitute_back({0, n});
        pack();
        return true;
    }

    // When rows have changed places, what is left of one column shows in two.
    bool is_rough() const { return least_left * next_left < in::rough; }
};

template <class T> solved solve(T* items, word n, word width) {
    linear_system<T> system(items, n, width);
    if (!system.solve_triangular() && !system.solve()) return solved::no;
    return system.is_rough() ? solved::roughly : solved::well;
}

} // namespace

solved mat_solve(double* system, word n, word width) { return solve(system, n, width); }
solved mat_solve(complex_value* system, word n, word width) { return solve(system, n, width); }
solved mat_solve(decimal_value* system, word n, word width) { return solve(system, n, width); }

} // namespace zalvor
