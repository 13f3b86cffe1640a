#include "operators/stencil/stencil_sums.h"

#include "arrays/runs.h"
#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "memory/values/number_types.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "numeric/fphelp.h"
#include "operators/operands/whole_arrays.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace zalvor {

namespace {

using enum element_type;
using kernels::kern_table;

kernels::arith_kernel add_kernel(element_type t) {
    return kern_table.direct[kernels::op_plus][unsigned(t) - unsigned(boolean)][kernel_row(t)];
}

// No item is larger, either way. Floats get a bound that no integer holds.
double stencil_magnitude_bound(const pocket* array) {
    constexpr double beyond_integers = 1e12;
    return array->element() == float64 ? beyond_integers : op_largest_magnitude(array);
}

// Item i of the array becomes the sum of the `size` items that lie `stride` apart from i on; answers how many such sums
// there are. Sums of 2k items are made of two sums of k, so a window of any size takes a few passes over the array, and
// nothing is ever subtracted, which would ruin floats.
word sum_along(slot& array, word count, word size, word stride) {
    const element_type type = array->element();
    const word bytes = info_of(type).bytes;
    temp_entry sums{pock_share(array.value)}, spare;
    word summed = 1;
    const auto add = [&](const slot& more, word items) {
        if (spare.empty() || spare.value == array.value) spare.set(pock_new(type, 1, count));
        count -= items * stride;
        add_kernel(type)(spare->data(), sums->data(), more->data() + summed * stride * bytes, count);
        summed += items;
        std::swap(sums.value, spare.value);
    };
    for (word bit = std::bit_floor(size) / 2; bit != 0; bit /= 2) {
        add(sums, summed);
        if (size & bit) add(array, 1);
    }
    array.take(sums);
    return count;
}

// The sums stand where their windows begin, in rows as long as those of the padded array.
void gather_sums(const stencil_geometry& g) {
    word shape[max_rank];
    g.result_shape(shape);
    item_place to(pock_new_shaped(reg.result, reg.right->element(), unsigned(g.axes), shape));
    for (word row = 0, rows = g.axes == 2 ? shape[0] : 1; row < rows; ++row) {
        item_place from(reg.right.get(), row * g.axis[0].stride);
        items_copy(to, from, shape[g.axes - 1]);
    }
}

// For some windows that lie side by side. Each sum adds its products in the order of the window's items.
constexpr word windows_at_once = 512;
void weigh_windows(double* sums, word count, const stencil_geometry& g, word corner, const double* weights) {
    const element_type type = reg.right->element();
    const auto times = kern_table.single_arith[kernels::op_single_times][kernel_row(float64)][kernel_row(type)][0];
    double products[windows_at_once];
    std::fill_n(sums, count, 0.0);
    for (word row = 0; row < g.axis[0].size; ++row) {
        ws_work_on();
        for (word column = 0; column < g.axis[1].size; ++column, ++weights) {
            if (*weights == 0) continue;
            const word first = corner + row * g.axis[0].stride + column;
            times(products, weights, reg.right->data() + first * info_of(type).bytes, count);
            add_kernel(float64)(sums, sums, products, count);
        }
    }
}

} // namespace

bool stencil_sum(stencil_geometry& g) {
    const double bound = stencil_magnitude_bound(reg.right.get()) * double(g.window_size());
    const element_type type = std::max(type_for_numbers_up_to(bound), reg.right->element());
    if (type == float64 && decimal_arithmetic()) return false;
    stencil_pad(g);
    pock_coerce_slot(reg.right, type);
    scal_take_fp_exceptions();
    word count = reg.right->item_count();
    for (word a = 0; a < g.axes; ++a) count = sum_along(reg.right, count, g.axis[a].size, g.axis[a].stride);
    if (scal_take_fp_exceptions()) err_signal(err::domain);
    gather_sums(g);
    return true;
}

bool stencil_weighted_sum(stencil_geometry& g, slot& weights) {
    const word size = g.window_size(), planes = weights->item_count() / size;
    const double bound =
        stencil_magnitude_bound(reg.right.get()) * stencil_magnitude_bound(weights.get()) * double(size);
    if (type_for_numbers_up_to(bound) == float64 && decimal_arithmetic()) return false;
    pock_coerce_slot(weights, float64);
    stencil_pad(g);
    pock_coerce_slot(reg.right, std::max(reg.right->element(), int8));
    const word shape[] = {g.axis[0].windows, g.axis[1].windows, planes};
    double* out = pock_new_shaped(reg.result, float64, weights->rank(), shape)->data<double>();
    scal_take_fp_exceptions();
    for (word row = 0; row < shape[0]; ++row)
        for (word column = 0; column < shape[1]; column += windows_at_once) {
            const word count = std::min(windows_at_once, shape[1] - column);
            for (word plane = 0; plane < planes; ++plane) {
                double sums[windows_at_once];
                weigh_windows(sums, count, g, row * g.axis[0].stride + column, weights->data<double>() + plane * size);
                for (word i = 0; i < count; ++i) out[i * planes + plane] = sums[i];
            }
            out += count * planes;
        }
    if (scal_take_fp_exceptions()) err_signal(err::domain);
    pock_squeeze(reg.result.get());
    return true;
}

} // namespace zalvor
