// Singular values: rows and columns in order of size, reflections down to two diagonals, then sweeps without a shift
// that move what is beside the diagonal from one side to the other until it has faded.
#include "codes/messages/general_messages.h"
#include "memory/heap/long_work.h"
#include "memory/values/heldlist.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "numeric/fphelp.h"
#include "spaces/sysvars/quadvar.h"
#include "system/matrices/factorise.h"
#include "system/matrices/planes.h"

#include <numeric>

namespace zalvor {

namespace {

using std::size_t;

template <class T> class decomposition {
  public:
    decomposition(mat_view<T> u, mat_view<T> a, mat_view<T> v) : u_(u), a_(a), v_(v) {}

    bool mat_svd() {
        const bool converged = reduce();
        u_.transpose();
        v_.transpose();
        return converged;
    }

  private:
    using plane = mat_plane_pair<T>;

    bool reduce() {
        const size_t m = a_.rows, n = a_.columns;
        if (m == 0) return true;
        presort(u_, n, [this](size_t line, size_t k) -> T& { return a_[line][k]; });
        presort(v_, m, [this](size_t line, size_t k) -> T& { return a_[k][line]; });
        for (size_t j = 0; j < std::min(m, n); ++j) {
            mat_clear_column(u_, a_, j);
            clear_row(j);
        }
        constexpr size_t spare_lines = 10, sweeps_per_line = 30;
        return mat_bidiag_svd({0, std::min(m - 1, n), std::min(m, n - 1)},
                              (std::min(m, n) + spare_lines) * sweeps_per_line) ||
               finish_by_pairs(std::min(m, n));
    }

    struct band { // pairs of neighbouring rows and of columns that still take part
        size_t first, row_pairs, column_pairs;
        bool parts_converged = true;
    };

    T& diagonal(size_t i) const { return a_[i][i]; }
    T& above(size_t i) const { return a_[i][i + 1]; }
    T& below(size_t i) const { return a_[i + 1][i]; }

    // Puts rows or columns in order of their norms, the largest first; the factor becomes that permutation.
    template <class Item> static void presort(mat_view<T> factor, size_t length, Item item) {
        std::vector<double> norms(factor.rows);
        for (size_t line = 0; line < norms.size(); ++line)
            for (size_t k = 0; k < length; ++k) norms[line] = std::hypot(norms[line], size_of(item(line, k)));
        std::vector<size_t> order(norms.size());
        std::iota(order.begin(), order.end(), 0);
        std::ranges::stable_sort(order, std::greater(), [&](size_t line) { return norms[line]; });

        factor.fill({});
        for (size_t line = 0; line < order.size(); ++line) factor[line][order[line]] = mat_number<T>(1);
        std::vector<T> old(order.size());
        for (size_t k = 0; k < length; ++k) {
            for (size_t line = 0; line < order.size(); ++line) old[line] = item(line, k);
            for (size_t line = 0; line < order.size(); ++line) item(line, k) = old[order[line]];
        }
    }

    // Beyond the item above the diagonal. The columns of a few rows at a time are laid out side by side for it.
    void clear_row(size_t j) {
        const size_t first = j + 1, columns = a_.columns - std::min(a_.columns, first);
        std::vector<std::pair<size_t, plane>> planes;
        for (size_t k = 1; k < columns; ++k) {
            if (a_[j][first + k] == T{}) continue;
            planes.emplace_back(k, plane::annihilate(above(j), a_[j][first + k]));
            planes.back().second.apply_to_rows(v_, first, first + k);
        }
        if (planes.empty()) return;
        constexpr size_t together = 32;
        std::vector<T> beside(together * columns);
        for (size_t i = first; i < a_.rows; i += together) {
            ws_work_on();
            const size_t rows = std::min(together, a_.rows - i);
            for (size_t r = 0; r < rows; ++r)
                for (size_t k = 0; k < columns; ++k) beside[k * together + r] = a_[i + r][first + k];
            for (const auto& [k, p] : planes) p.apply(beside.data(), &beside[k * together], rows);
            for (size_t r = 0; r < rows; ++r)
                for (size_t k = 0; k < columns; ++k) a_[i + r][first + k] = beside[k * together + r];
        }
    }

    // The next diagonal item passes some of itself to the opposite side; the form is the one that keeps it positive.
    void pass_on(plane& p, size_t i, T& opposite) const {
        opposite = conjugate(p.s) * diagonal(i + 1) + conjugate(p.c) * opposite;
        const T kept = p.c * diagonal(i + 1);
        p.form = real_part_of(kept) < 0 ? plane_form::reflection : plane_form::rotation;
        diagonal(i + 1) = p.form == plane_form::reflection ? -kept : kept;
    }

    bool sweep_columns(band& b) { // true: nothing is left below the diagonal
        bool converged = true;
        plane_form form = plane_form::reflection;
        for (size_t i = b.first; i < b.column_pairs; ++i) {
            if (above(i) == T{}) continue;
            ws_work_on();
            plane p = plane::annihilate(diagonal(i), above(i));
            p.form = form; // that of the step before: where no diagonal item follows, either form will do
            if (i < b.row_pairs) {
                pass_on(p, i, below(i));
                converged &= below(i) == T{};
            } else {
                --b.column_pairs;
            }
            form = p.form;
            p.apply_to_rows(v_, i, i + 1);
        }
        return converged;
    }

    bool sweep_rows(band& b, size_t budget) { // true: nothing is left above it
        bool converged = true;
        for (size_t i = b.first; i < b.row_pairs; ++i) {
            if (below(i) == T{}) continue;
            ws_work_on();
            plane p = plane::annihilate(diagonal(i), below(i));
            if (i < b.column_pairs) pass_on(p, i, above(i));
            p.record_in(u_, i, i + 1);
            if (i >= b.column_pairs) {
                --b.row_pairs;
            } else if (!is_negligible(i)) {
                converged = false;
            } else {
                above(i) = {};
                if (i != b.first) b.parts_converged &= mat_bidiag_svd({b.first, i, i}, budget);
                b.first = i + 1;
            }
        }
        return converged;
    }

    bool is_negligible(size_t i) const {
        const double size = size_of(above(i)), before = size_of(diagonal(i)), after = size_of(diagonal(i + 1));
        return after + size - after == 0 && size + before - before == 0;
    }

    bool mat_bidiag_svd(band b, size_t budget) {
        for (; budget != 0; --budget) {
            if (b.row_pairs == b.first + 1 && b.row_pairs == b.column_pairs) {
                mat_svd2(b.first);
                return b.parts_converged;
            }
            if (sweep_columns(b) || sweep_rows(b, budget)) return b.parts_converged;
        }
        return false;
    }

    // The block of rows and columns i and i + 1.
    void mat_svd2(size_t i) {
        if (above(i) == T{}) return;
        if constexpr (std::is_same_v<T, double>) {
            // The formulas may divide by 0, which is no error: by_orthogonal_columns() takes over. What was raised
            // before still counts.
            const unsigned earlier = scal_take_fp_exceptions();
            bool solved = by_closed_form(i);
            scal_raised_fp_exceptions(solved);
            scal_raise_fp_exceptions(earlier);
            if (solved) return;
        }
        by_orthogonal_columns(i, i + 1);
    }

    // With a and d on the diagonal and b above: a reflection of the rows by the direction (t, 1 - t), and one of the
    // columns by (w, 1 - w), shall leave 0 everywhere but on the diagonal. That makes p·t² + q·t = b·d. False, and
    // nothing done, where the formulas lose their digits.
    bool by_closed_form(size_t i) {
        constexpr double tolerance = 1e-14;
        const double a = diagonal(i), b = above(i), d = diagonal(i + 1);
        const double p = -(d + b) * (d - a - b) - (d + b - a) * a, q = (d + b) * d + (d - a - b) * b - (a - b) * a;
        const double t = (std::sqrt(std::max(q * q + 4 * b * d * p, 0.0)) - q) / p * 0.5,
                     w = -(t * a) / (t * (d - a - b) - d);
        const double h1 = std::hypot(t, 1 - t), h2 = std::hypot(w, 1 - w);
        const double c1 = t / h1, s1 = (1 - t) / h1, c2 = w / h2, s2 = (1 - w) / h2;
        const double upper = c1 * b + s1 * d, lower = s1 * b - c1 * d;
        const double left_over = std::abs(c1 * a * s2 - upper * c2) + std::abs(s1 * a * c2 + lower * s2);
        if (!(left_over <= tolerance * std::max({std::abs(a), std::abs(b), std::abs(d)}))) return false;
        diagonal(i) = upper * s2 + c1 * a * c2;
        above(i) = 0;
        diagonal(i + 1) = lower * -c2 + s1 * a * s2;
        plane{c1, s1}.apply_to_rows(u_, i, i + 1);
        plane{c2, s2}.apply_to_rows(v_, i, i + 1);
        return true;
    }

    // Of the block where lines i and j cross: a turn makes its columns orthogonal, the longer one first; after a
    // reflection of the rows only the diagonal is left.
    void by_orthogonal_columns(size_t i, size_t j) {
        const double scale = std::max({size_of(a_[i][i]), size_of(a_[i][j]), size_of(a_[j][i]), size_of(a_[j][j])});
        const T a = over(a_[i][i], scale), b = over(a_[i][j], scale), c = over(a_[j][i], scale),
                d = over(a_[j][j], scale), product = conjugate(a) * b + conjugate(c) * d;
        const auto square = [](T x) { return size_of(x) * size_of(x); };
        const double longer_by = square(a) + square(c) - square(b) - square(d);
        const double angle = std::atan2(2 * size_of(product), longer_by) / 2;
        const T phase = product == T{} ? mat_number<T>(1) : over(product, size_of(product));
        const plane turn{mat_number<T>(std::cos(angle)), std::sin(angle) * phase};
        turn.apply_to_columns(a_, i, j);
        turn.apply_to_rows(v_, i, j);
        if (T top = a_[i][i], bottom = a_[j][i]; bottom != T{}) {
            const plane p = plane::annihilate(top, bottom);
            p.apply_to_rows(a_, i, j, 0);
            p.record_in(u_, i, j);
        }
        a_[i][j] = a_[j][i] = {};
    }

    // The sweeps hardly part singular values that lie close together. Taking all pairs in turn does.
    bool finish_by_pairs(size_t lines) {
        constexpr unsigned most_rounds = 60;
        bool converged = false;
        for (unsigned round = 0; round < most_rounds && !converged; ++round) {
            converged = true;
            for (size_t i = 0; i < lines; ++i)
                for (size_t j = i + 1; j < lines; ++j) {
                    ws_work_on();
                    const double larger = std::max(size_of(a_[i][i]), size_of(a_[j][j]));
                    if (larger + std::max(size_of(a_[i][j]), size_of(a_[j][i])) == larger) {
                        a_[i][j] = a_[j][i] = {};
                    } else {
                        by_orthogonal_columns(i, j);
                        converged = false;
                    }
                }
        }
        return converged;
    }

    const mat_view<T> u_, a_, v_; // u_ and v_ are transposed meanwhile
};

template <class T> action factorise(element_type type, word m, word n) {
    temp_entry s, u, v;
    s.take(reg.right);
    pock_coerce_slot(s, type);
    pock_unshare(s);
    s->type &= ~type_flag::squeezed;
    u.set(pock_new_matrix(type, m, m));
    v.set(pock_new_matrix(type, n, n));

    scal_take_fp_exceptions();
    bool converged = decomposition<T>({u->data<T>(), m, m}, {s->data<T>(), m, n}, {v->data<T>(), n, n}).mat_svd();
    if (scal_raised_fp_exceptions(converged)) err_signal(err::domain);

    held_list factors;
    for (slot* const factor : {&u, &s, &v}) factors.push(*factor);
    factors.push(pock_bool(converged));
    return give(factors.finish());
}

} // namespace

action mat_svd_ibeam() {
    pock_require_array(reg.right);
    const unsigned rank = reg.right->rank();
    if (rank > 2) err_signal(err::rank);
    const word m = rank == 0 ? 1 : reg.right->shape()[0], n = rank == 2 ? reg.right->shape()[1] : 1;
    if ((m == 0) != (n == 0)) err_signal(err::domain);
    pock_squeeze_slot(reg.right);
    if (reg.right->element() == element_type::cmpx) return factorise<complex_value>(element_type::cmpx, m, n);
    if (decimal_arithmetic()) err_signal(err::nonce, why::decf_not_currently_supported);
    if (!reg.right->is_numeric()) err_signal(err::domain);
    return factorise<double>(element_type::float64, m, n);
}

} // namespace zalvor
