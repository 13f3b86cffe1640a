// Matrix products. Every item of the result adds its products in the order of the inner axis, whatever the tiling, so
// that all instruction sets give the same digits.
#include "kernels/kern_loops.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

#ifdef __AVX2__
constexpr size_t lanes = 4;
#else
constexpr size_t lanes = 2;
#endif
// The casts below may land on any double of a row, so the type asks for no more than a double's
// alignment, and may_alias lets it read and write plain doubles.
typedef double vec __attribute__((vector_size(lanes * 8), aligned(8), may_alias));

constexpr size_t panel_vecs = 3, panel = panel_vecs * lanes; // columns done at once
constexpr size_t tile_rows = 4;                              // 4 × 3 sums fill the registers
constexpr size_t depth = 256;                                // of a panel, which stays in the first-level cache

// out[r][0..panel) += left[r][k] × right[k][0..panel) for a tile of rows.
template <size_t Rows>
void tile(double* out, size_t out_step, const double* left, size_t left_step, const double* right, size_t right_step,
          size_t n) {
    // The sums start from what out holds, so a later slice of the inner axis goes on where the one
    // before stopped. Nothing is written until the last k, and out must not overlap left or right.
    vec sum[Rows][panel_vecs];
    for (size_t r = 0; r < Rows; ++r)
        for (size_t v = 0; v < panel_vecs; ++v) sum[r][v] = *reinterpret_cast<vec*>(out + r * out_step + v * lanes);
    for (size_t k = 0; k < n; ++k, right += right_step) {
        vec b[panel_vecs];
        for (size_t v = 0; v < panel_vecs; ++v) b[v] = *reinterpret_cast<const vec*>(right + v * lanes);
        for (size_t r = 0; r < Rows; ++r) {
            const double a = left[r * left_step + k];
            // Each lane belongs to a different column, so no sum is split over lanes and the width
            // of a register doesn't change the order of its additions.
            for (size_t v = 0; v < panel_vecs; ++v) sum[r][v] += a * b[v];
        }
    }
    for (size_t r = 0; r < Rows; ++r)
        for (size_t v = 0; v < panel_vecs; ++v) *reinterpret_cast<vec*>(out + r * out_step + v * lanes) = sum[r][v];
}

void tiles(double* out, size_t out_step, const double* left, size_t left_step, const double* right, size_t right_step,
           size_t rows, size_t n) {
    for (; rows >= tile_rows; rows -= tile_rows, out += tile_rows * out_step, left += tile_rows * left_step)
        tile<tile_rows>(out, out_step, left, left_step, right, right_step, n);
    for (; rows != 0; --rows, out += out_step, left += left_step)
        tile<1>(out, out_step, left, left_step, right, right_step, n);
}

// Several rows at a time, as each sum waits for its last addition.
void times_vector(double* out, const double* left, const double* right, size_t rows, size_t n) {
    constexpr size_t together = 8;
    for (; rows >= together; rows -= together, out += together, left += together * n) {
        double sum[together] = {};
        // The inner axis is the outer loop, so each of the eight sums takes its products in the
        // same order as the single rows below.
        for (size_t k = 0; k < n; ++k)
            for (size_t r = 0; r < together; ++r) sum[r] += left[r * n + k] * right[k];
        for (size_t r = 0; r < together; ++r) out[r] = sum[r];
    }
    for (; rows != 0; --rows, left += n) {
        double sum = 0;
        for (size_t k = 0; k < n; ++k) sum += left[k] * right[k];
        *out++ = sum;
    }
}

void add_products(matrix_view to, matrix_view from, matrix_view by, size_t rows, size_t n, size_t columns) {
    // An inner axis of 600 is taken as 256, 256 and 88. The slices must come in rising order, or
    // the sums would add their products in another order.
    for (size_t start = 0; start < n; start += depth) {
        const size_t part = n - start < depth ? n - start : depth;
        const double *const left = from.items + start, *const b = by.items + start * by.step;
        for (size_t j = 0; j < columns; j += panel) {
            const size_t width = columns - j < panel ? columns - j : panel;
            double* const out = to.items + j;
            if (width == panel && rows < 2 * tile_rows) { // not worth a copy
                tiles(out, to.step, left, from.step, b + j, by.step, rows, part);
                continue;
            }
            alignas(32) double packed[depth * panel];
            // Of 30 columns in panels of 12, the third panel has a width of 6: the test keeps the
            // reads within the row of b, and zeros fill the other six.
            for (size_t k = 0; k < part; ++k)
                for (size_t c = 0; c < panel; ++c) packed[k * panel + c] = c < width ? b[k * by.step + j + c] : 0;
            if (width == panel) {
                tiles(out, to.step, left, from.step, packed, panel, rows, part);
                continue;
            }
            // A tile writes whole panels, which here would run past the last column of the result,
            // so each row goes through a buffer and only its width comes back.
            for (size_t i = 0; i < rows; ++i) {
                double row[panel] = {};
                for (size_t c = 0; c < width; ++c) row[c] = out[i * to.step + c];
                tile<1>(row, panel, left + i * from.step, from.step, packed, panel, part);
                for (size_t c = 0; c < width; ++c) out[i * to.step + c] = row[c];
            }
        }
    }
}

void times_matrix(double* out, const double* left, const double* right, size_t rows, size_t n, size_t columns) {
    if (columns == 1) return times_vector(out, left, right, rows, n);
    // The products are added to what is there, so the result must start from zeros, which are also
    // the answer when n is 0.
    for (size_t i = 0; i < rows * columns; ++i) out[i] = 0;
    add_products({out, columns}, {const_cast<double*>(left), n}, {const_cast<double*>(right), columns}, rows, n,
                 columns);
}

// With c = 0 and s = 1 the pair 3, 5 becomes 5, -3, or 5, 3 when reflected. The rows x and y must
// not overlap, as the compiler is told that no step depends on another.
void turn(double* x, double* y, size_t n, double c, double s, bool reflected) {
    const double of_x = reflected ? s : -s, of_y = reflected ? -c : c;
#pragma GCC ivdep
    for (size_t i = 0; i < n; ++i) {
        const double first = c * x[i] + s * y[i];
        y[i] = of_x * x[i] + of_y * y[i];
        x[i] = first;
    }
}

} // namespace

extern const product_rows products;
const product_rows products = {add_products, times_matrix, turn};

} // namespace zalvor::kernels::KERNEL_SET
