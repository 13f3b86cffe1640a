// Eigenvalues, all in complex numbers: elimination down to one diagonal below the main one, shifted QR steps until that
// has faded, and the vectors by back substitution. Each step turns neighbouring rows and columns alone.
#include "memory/heap/long_work.h"
#include "memory/values/heldlist.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "numeric/fphelp.h"
#include "system/matrices/factorise.h"
#include "system/matrices/planes.h"

#include <numeric>
#include <span>
#include <vector>

namespace zalvor {

namespace {

using std::size_t;
using number = complex_value;
using matrix = mat_view<number>;

constexpr double tolerance = 1e-14;
constexpr number zero{}, one{1, 0};

number quotient(number a, number b) { return scal_complex_divide(a, b, false); }
number root(number z) { return scal_complex_power(z, {0.5, 0}); }
double larger_part(number z) { return std::max(std::abs(z.re), std::abs(z.im)); }
number scaled(number z, int exponent) { return {std::ldexp(z.re, exponent), std::ldexp(z.im, exponent)}; }
number nearer(number to, number a, number b) { return size_of(b - to) <= size_of(a - to) ? b : a; }

// What turns rows j and j + 1 of a matrix.
struct turned_rows {
    size_t j;
    mat_plane_pair<number> plane;
};

// Of a matrix with nothing below the diagonal under its main one, which becomes R. Q is what the turns undo.
void mat_cmpx_qr(std::vector<turned_rows>& turns, matrix a) {
    turns.clear();
    for (size_t j = 0; j + 1 < a.rows; ++j) {
        if (a[j + 1][j] == zero) continue;
        const auto plane = mat_plane_pair<number>::annihilate(a[j][j], a[j + 1][j]);
        plane.apply_to_rows(a, j, j + 1, j + 1);
        turns.push_back({j, plane});
    }
}

// left becomes left +.× right, which has nothing below the diagonal under its main one.
void multiply(matrix left, matrix right, std::span<number> row) {
    for (size_t i = 0; i < left.rows; ++i) {
        ws_work_on();
        std::ranges::fill(row, zero);
        for (size_t k = 0; k < row.size(); ++k)
            if (const number x = left[i][k]; x != zero)
                for (size_t j = k == 0 ? 0 : k - 1; j < row.size(); ++j) row[j] = row[j] + x * right[k][j];
        std::ranges::copy(row, left[i]);
    }
}

class eigen_system {
  public:
    eigen_system(matrix a, matrix vectors, matrix work) : n_(a.rows), a_(a), t_(vectors), work_(work), row_(n_) {}

    // Leaves the values as the first items of the matrix.
    bool mat_eigen_cmpx() {
        if (n_ == 0) return true;
        const int exponent = bring_near_one();
        put_in_order();
        for (size_t m = 1; m < n_; ++m) eliminate_below(m);
        const bool converged = iterate();
        for (size_t j = 0; j < n_; ++j) substitute_back(j);
        multiply(t_, work_, row_);
        for (size_t j = 0; j < n_; ++j) {
            normalise(j);
            const number value = scaled(a_[j][j], exponent), real{value.re, 0};
            a_.items[j] = scal_complex_tolerant_equal(value, real, tolerance) ? real : value;
        }
        return converged;
    }

  private:
    // Products of very large or small items would leave the range. Answers the power of two that was taken out.
    int bring_near_one() {
        constexpr int harmless = 20;
        const std::span items(a_.items, n_ * n_);
        int exponent;
        std::frexp(larger_part(std::ranges::max(items, {}, larger_part)), &exponent);
        if (std::abs(exponent) <= harmless) return 0;
        for (number& item : items) item = scaled(item, -exponent);
        return exponent;
    }

    void put_in_order() { // those first whose row outweighs their column
        std::vector<double> excess(n_);
        for (size_t i = 0; i < n_; ++i) {
            double row = 0, column = 0;
            for (size_t j = 0; j < n_; ++j) row += size_of(a_[i][j]), column += size_of(a_[j][i]);
            excess[i] = row - column;
            average_ += row;
        }
        average_ /= double(n_ * n_);
        std::vector<size_t> order(n_);
        std::iota(order.begin(), order.end(), 0);
        std::ranges::stable_sort(order, std::greater(), [&](size_t i) { return excess[i]; });

        std::copy_n(a_.items, n_ * n_, work_.items);
        t_.fill(zero);
        for (size_t i = 0; i < n_; ++i) {
            for (size_t j = 0; j < n_; ++j) a_[i][j] = work_[order[i]][order[j]];
            t_[order[i]][i] = one;
        }
    }

    void eliminate_below(size_t m) { // in column m - 1
        size_t pivot = m;
        for (size_t r = m + 1; r < n_; ++r)
            if (larger_part(a_[r][m - 1]) > larger_part(a_[pivot][m - 1])) pivot = r;
        if (pivot != m) {
            std::swap_ranges(a_[m], a_[m + 1], a_[pivot]);
            for (const matrix each : {a_, t_})
                for (size_t q = 0; q < n_; ++q) std::swap(each[q][m], each[q][pivot]);
        }
        for (size_t r = m + 1; r < n_; ++r) {
            if (a_[r][m - 1] == zero) continue;
            ws_work_on();
            const number y = quotient(std::exchange(a_[r][m - 1], zero), a_[m][m - 1]);
            for (size_t j = m; j < n_; ++j) a_[r][j] = a_[r][j] - y * a_[m][j];
            for (const matrix each : {a_, t_})
                for (size_t q = 0; q < n_; ++q) each[q][m] = each[q][m] + y * each[q][r];
        }
    }

    bool iterate() {
        t_.transpose(); // as the steps want it
        const bool converged = take_steps();
        t_.transpose();
        return converged;
    }

    bool take_steps() {
        constexpr size_t sweeps_per_row = 20, steps_per_sweep = 6;
        size_t open = n_, steps = 0; // rows whose value is not yet known; steps since that changed
        for (size_t sweep = 0; open > 1 && sweep < sweeps_per_row * n_; ++sweep) {
            for (size_t k = 0; k < steps_per_sweep; ++k) take_step(shift(open, sweep, steps++));
            const size_t before = std::exchange(open, deflate());
            if (open != before) steps = 0;
        }
        return open == 1;
    }

    // Any shift leaves the eigenvalues as they are, and a bad one only costs steps. The rules take turns, so that an
    // iteration that is caught by one is freed by the next.
    number shift(size_t open, size_t sweep, size_t steps) const {
        if (steps % 10 == 9) {
            const double nudge = (double(sweep % 11) - 5) * 0.5 + (double(steps % 7) - 3);
            return {nudge * average_ * double(steps / 10 + 1) * 0x1p-40, 0};
        }
        if (steps % 60 < 20) return nearer_value_of_block(open - 2);
        if (steps % 60 < 40 && open >= 4) return root_of_last_determinants(steps % 80 < 40);
        return zero;
    }

    number nearer_value_of_block(size_t k) const {
        const number a = a_[k][k], e = a_[k + 1][k + 1], middle = 0.5 * (a + e);
        const number apart = root(a_[k][k + 1] * a_[k + 1][k] + 0.25 * ((a - e) * (a - e)));
        return nearer(e, middle + apart, middle - apart);
    }

    number root_of_last_determinants(bool the_nearer) const {
        const auto determinant = [this](size_t k) { return a_[k][k] * a_[k + 1][k + 1] - a_[k][k + 1] * a_[k + 1][k]; };
        const number d = determinant(n_ - 3) + determinant(n_ - 2), u = 1.5 * d, w = root(u * u - 4 * (d * d));
        const number plus = 0.5 * (u + w), minus = 0.5 * (u - w), last = a_[n_ - 1][n_ - 1];
        if (the_nearer) return nearer(last, plus, minus);
        return nearer(last, minus, plus) == plus ? minus : plus;
    }

    void take_step(number by) {
        for (size_t i = 0; i < n_; ++i) a_[i][i] = a_[i][i] - by;
        mat_cmpx_qr(turns_, a_);
        a_.transpose();
        for (const matrix each : {a_, t_}) {
            ws_work_on();
            for (const auto& [j, plane] : turns_) plane.record_in(each, j, j + 1);
        }
        a_.transpose();
        for (size_t i = 0; i < n_; ++i) a_[i][i] = a_[i][i] + by;
    }

    size_t deflate() { // how many rows stay open
        size_t k = n_ - 1;
        for (; k != 0 && size_of(a_[k][k - 1]) + size_of(a_[k][k]) - size_of(a_[k][k]) == 0; --k) a_[k][k - 1] = zero;
        return k + 1;
    }

    void substitute_back(size_t j) { // column j of the work matrix becomes an eigenvector of the triangle
        ws_work_on();
        for (size_t k = j; k < n_; ++k) work_[k][j] = k == j ? one : zero;
        for (size_t i = j; i-- != 0;) {
            number sum = zero;
            for (size_t k = i + 1; k <= j; ++k) sum = sum + a_[i][k] * work_[k][j];
            const number gap = a_[j][j] - a_[i][i];
            if (size_of(gap) > tolerance * size_of(a_[j][j])) {
                work_[i][j] = quotient(sum, gap);
            } else if (size_of(sum) < tolerance) {
                work_[i][j] = one;
            } else { // a repeated value with a single vector
                for (size_t k = 0; k <= j; ++k) work_[k][j] = work_[k][i];
                return;
            }
        }
    }

    void normalise(size_t j) { // to length 1, its largest item real and positive
        double norm = 0;
        number largest = zero;
        for (size_t k = 0; k < n_; ++k) {
            norm = std::hypot(norm, size_of(t_[k][j]));
            if (size_of(t_[k][j]) > size_of(largest)) largest = t_[k][j];
        }
        if (norm == 0) return;
        const number divisor = norm * over(largest, size_of(largest));
        for (size_t k = 0; k < n_; ++k) {
            number& v = t_[k][j] = quotient(t_[k][j], divisor);
            if (scal_complex_tolerant_equal(one, {1, v.im}, tolerance)) v.im = 0;
        }
    }

    const size_t n_;
    const matrix a_, t_, work_; // t_ takes the basis of a_ back to that of the argument
    std::vector<number> row_;
    std::vector<turned_rows> turns_;
    double average_ = 0;
};

word order_of(const pocket* square) {
    if (square->rank() > 2) err_signal(err::rank);
    const word n = square->rank() == 2 ? square->shape()[0] : std::min<word>(square->item_count(), 1);
    if (square->rank() == 2 ? square->shape()[1] != n : square->item_count() > 1) err_signal(err::domain);
    if (n != 0 && !square->is_numeric()) err_signal(err::domain);
    return n;
}

} // namespace

action mat_eigen_ibeam() {
    constexpr element_type cmpx = element_type::cmpx;
    pock_require_array(reg.right);
    const word n = order_of(reg.right.get());
    temp_entry values{pock_new(cmpx, 1, n * n)}, vectors{pock_new_matrix(cmpx, n, n)},
        work{pock_new_matrix(cmpx, n, n)};
    if (n != 0) pock_copy_items(values, 0, reg.right, 0, n * n);

    const auto view = [n](const slot& s) { return matrix{s->data<number>(), n, n}; };
    scal_take_fp_exceptions();
    bool converged = eigen_system(view(values), view(vectors), view(work)).mat_eigen_cmpx();
    if (scal_raised_fp_exceptions(converged)) err_signal(err::domain);
    pock_shrink_vector(values.get(), n);

    held_list answers;
    answers.push(values);
    answers.push(vectors);
    if (n != 0 || reg.right->rank() == 2) answers.push(pock_bool(converged));
    return give(answers.finish());
}

} // namespace zalvor
