/*
 * Reduces simple arrays in compiled loops, from the right register to the result register.
 * op_reduce_fast chooses the way by function and element type: vector sums, logic or counts on
 * booleans, kernels for + - × ⌈ ⌊, complex sums as pairs of floats, and last the rows of the
 * scalar functions' table. Where a way returns false, the next one or the caller starts over from
 * the argument, which stays in the right register but may have been converted meanwhile.
 * op_fold_vector makes similar choices for one vector, but hands back a number or nothing instead
 * of filling a register.
 */
#include "operators/reduce/fold_fast.h"

#include "arrays/transpose.h"
#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "memory/values/movs.h"
#include "memory/values/number_types.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "numeric/fphelp.h"
#include "operators/reduce/bits.h"
#include "operators/reduce/vecsum.h"
#include "scalar/by_kernel.h"
#include "scalar/scalrows.h"
#include "scalar/scalsource.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace zalvor {

namespace {

using enum element_type;
using namespace kernels;

bool is_extreme(fold_op op) { return op == fold_maximum || op == fold_minimum; }

// The array is in the result register before the kernel fills it. A way that gives up therefore
// leaves a half-made result there, to be released or replaced by the next call of this.
std::uint8_t* new_result(element_type type, unsigned axis) {
    reg.result.set(op_new_reduced(type, axis));
    return reg.result->data();
}

bool sum_vector(const axis_layout& l) {
    vector_total total;
    if (!op_vector_sum(reg.right->element(), reg.right->data(), 0, l.items, total)) return false;
    switch (total.type) {
    case int32: reg.result.set(pock_from_int(total.int32)); break;
    case float64:
        if (!std::isfinite(total.float64)) err_signal(err::domain);
        reg.result.set(pock_from_float(total.float64));
        pock_squeeze_slot(reg.result);
        break;
    case cmpx: reg.result.set(pock_from_complex(total.cmpx)); break;
    default: reg.result.set(pock_from_decimal(total.decf_bid)); break;
    }
    return true;
}

// ---- Numbers ----

element_type type_of_short_fold(fold_op op, element_type type) {
    // An extreme is one of the items, so it fits their type. Sums get a wider type where there is
    // one; int32 sums stay int32 and rely on the kernel's answer in fold_short_rows.
    if (is_extreme(op)) return type;
    if (type == float64 || op == fold_times) return float64;
    return type == int8 ? int16 : int32;
}

bool fold_short_rows(fold_op op, const axis_layout& l, unsigned axis) {
    const element_type type = reg.right->element();
    std::uint8_t* const out = new_result(type_of_short_fold(op, type), axis);
    // On false, fold_numbers does the whole work again with fold_long_rows, whose new_result
    // replaces this one.
    return kern_table.short_rows[op][kernel_row(type)](out, reg.right->data(), l.blocks, l.items);
}

void fold_long_rows(fold_op op, const axis_layout& l, unsigned axis) {
    const element_type type = reg.right->element();
    // Sums of whole numbers are added by a kernel of their own and turned into a double once, at
    // the end. Extremes keep the argument's type, which is why `bytes` serves as the step through
    // the result too.
    std::uint8_t* const out = new_result(is_extreme(op) ? type : float64, axis);
    const unsigned t = kernel_row(type), bytes = info_of(type).bytes;
    const std::uint8_t* x = reg.right->data();
    double* const floats = reinterpret_cast<double*>(out);
    for (word i = 0; i < l.blocks; ++i, x += l.items * bytes)
        if (is_extreme(op))
            kern_table.extreme[op - fold_maximum][t](out + i * bytes, x, l.items);
        else if (op == fold_plus && type != float64)
            floats[i] = double(kern_table.sum[t](x, l.items));
        else
            floats[i] = kern_table.fold[op][t](x, l.items);
}

// Folds the rows of matrices, from the last one up.
class column_folder {
  public:
    column_folder(fold_op op, element_type type, word rows) : op(op), type(type) {
        // The longest columns whose sum surely fits an int32: 2^24 rows of int8, as 2^24 × 128 is
        // 2^31, or 2^16 rows of int16. The lowest sum is then just -2^31, and the highest stays
        // below 2^31.
        const bool small_sums = op == fold_plus && type < int32 && rows <= word(1) << (32 - 8 * info_of(type).bytes);
        result = small_sums ? int32 : float64;
        if (is_extreme(op)) result = type;
        kernel = small_sums ? kern_table.whole_columns[kernel_row(type)] : kern_table.columns[op][kernel_row(type)];
        // 2^22 items of a size up to 2^31 add up to at most 2^53, and to there a double holds
        // whole numbers exactly. Regrouping can't change such a sum; a sum of floats depends on
        // its order, and a difference on its alternating signs.
        constexpr word exact_int32_sums = 1 << 22;
        any_order =
            is_extreme(op) || (op == fold_plus && (type < int32 || (type == int32 && rows <= exact_int32_sums)));
    }

    void fold(std::uint8_t* out, const std::uint8_t* x, word rows, word n) const {
        // 1000 rows of 5 columns: 102 rows go together as one of 510 items, which makes 9 wide
        // rows out of 918. The other 82 rows, 410 items, are folded onto the front of the wide
        // row, and its 102 narrow rows are then folded into one.
        const word together = any_order ? wide_row / n : 0;
        if (together < 2 || rows < 4 * together) return fold_in_order(out, x, rows, n);
        alignas(32) std::uint8_t wide[wide_row * sizeof(double)]; // narrow rows count as one, as many as fit
        const word groups = rows / together;
        fold_in_order(wide, x, groups, together * n);
        kernel(wide, x + groups * together * n * info_of(type).bytes, 1, rows % together * n);
        // A folder for int32 arguments would write doubles, but `out` holds int32 here. add_up
        // stays in int32, and can't overflow since the limit on small sums was set for the full
        // number of rows.
        if (result == int32 && !is_extreme(op)) return add_up(out, wide, together, n);
        column_folder(op, result, together).fold_in_order(out, wide, together, n);
    }

    element_type result;

  private:
    static constexpr word wide_row = 512;

    void fold_in_order(std::uint8_t* out, const std::uint8_t* x, word rows, word n) const {
        // The last row is the starting value, converted because the result may be wider than the
        // argument. The kernel then takes the other rows - 1 rows into it.
        cursor_acc to(result, out), last(type, x, (rows - 1) * n);
        pock_convert_run(to, last, n);
        kernel(out, x, rows - 1, n);
    }
    static void add_up(std::uint8_t* out, const std::uint8_t* sums, word rows, word n) {
        std::copy_n(sums, n * sizeof(std::int32_t), out);
        for (word i = 1; i < rows; ++i)
            kern_table.direct[op_plus][unsigned(int32) - 1][kernel_row(int32)](out, out,
                                                                               sums + i * n * sizeof(std::int32_t), n);
    }

    fold_op op;
    element_type type;
    rows_kernel kernel;
    bool any_order; // the result is exact
};

void fold_columns(fold_op op, const axis_layout& l, unsigned axis) {
    const element_type type = reg.right->element();
    const column_folder folder(op, type, l.items);
    std::uint8_t* const out = new_result(folder.result, axis);
    for (word block = 0; block < l.blocks; ++block)
        folder.fold(out + block * l.step * info_of(folder.result).bytes,
                    reg.right->data() + block * l.items * l.step * info_of(type).bytes, l.items, l.step);
}

bool fold_numbers(fold_op op, const axis_layout& l, unsigned axis) {
    const bool whole = reg.right->element() != float64 && op != fold_times;
    // In decimal arithmetic, floats may serve for extremes, and for whole sums that turn out small
    // enough below; other results have to be decimals from the start.
    if (decimal_arithmetic() && !whole && !is_extreme(op)) return false;
    if (l.step != 1)
        fold_columns(op, l, axis);
    else if ((l.items > longest_short_row && (whole || is_extreme(op))) || !fold_short_rows(op, l, axis))
        fold_long_rows(op, l, axis);
    // These results are doubles in each of the ways above, which the cast needs. It comes before
    // squeezing, which may change the type.
    if (!whole && !is_extreme(op)) op_require_finite(reg.result->data<double>(), l.blocks * l.step);
    pock_squeeze_slot(reg.result);
    if (!decimal_arithmetic() || is_extreme(op) || reg.result->element() != float64) return true;
    reg.result.release(); // beyond the integers: these have to be decimals
    return false;
}

// Sums and differences of complex numbers are those of their parts, which lie side by side.
void fold_parts(fold_op op, const axis_layout& l, unsigned axis) {
    // A row of l.step complex numbers is folded as 2 × l.step floats, so even a vector is a matrix
    // of two columns here.
    const column_folder folder(op, float64, l.items);
    std::uint8_t* const out = new_result(cmpx, axis);
    const word row = l.step * sizeof(complex_value);
    for (word block = 0; block < l.blocks; ++block)
        folder.fold(out + block * row, reg.right->data() + block * l.items * row, l.items, 2 * l.step);
    op_require_finite(reg.result->data<double>(), 2 * l.blocks * l.step);
    pock_squeeze_slot(reg.result);
}

// False when a result does not fit the row's type.
bool fold_by_row(const scal_row& row, const axis_layout& l, unsigned axis) {
    const scal_mode mode = scal_mode_in_force();
    scal_convert_argument(reg.right, row.argument);
    // The same slice size steps through the argument and the result, so a row is suitable only if
    // both have items of one size.
    const word slice = l.step * info_of(row.result).bytes;
    std::uint8_t* out = new_result(row.result, axis);
    // Clears what earlier work left behind, so that the check at the end judges this fold alone.
    scal_take_fp_exceptions();
    dec_take_errors();
    for (word block = 0; block < l.blocks; ++block, out += slice) {
        const std::uint8_t* const x = reg.right->data() + block * l.items * slice;
        // `out` starts as the last slice and is then both the right argument and the destination
        // of each step.
        std::copy_n(x + (l.items - 1) * slice, slice, out);
        for (word i = l.items - 1; i-- != 0;) {
            ws_work_on();
            if (!row.run({out, x + i * slice, out, l.step, false, false, mode})) return false;
        }
    }
    scal_check_exceptions(row);
    pock_squeeze_slot(reg.result);
    return true;
}

// The greatest common divisor of whole numbers in each row. Most often it soon is 1, and stays so.
template <class T> bool common_divisors(const axis_layout& l, unsigned axis) {
    std::int32_t* const out = reinterpret_cast<std::int32_t*>(new_result(int32, axis));
    const T* row = reg.right->data<T>();
    // Negating as unsigned also works for the lowest int32, whose size 2147483648 has no int32 of
    // its own.
    const auto size = [](T x) { return x < 0 ? 0 - std::uint32_t(x) : std::uint32_t(x); };
    std::uint32_t largest = 0;
    for (word i = 0; i < l.blocks; ++i, row += l.items) {
        std::uint32_t divisor = size(row[l.items - 1]);
        for (word k = l.items - 1; k-- != 0 && divisor != 1;) {
            // Euclid's steps: divisor 12 and other 18 go to 18 and 12, 12 and 6, then 6 and 0. A 0
            // changes nothing, since the divisor of 0 and x is the size of x.
            std::uint32_t other = size(row[k]);
            while (other != 0) other = std::exchange(divisor, other) % other;
        }
        out[i] = std::int32_t(divisor);
        largest = std::max(largest, divisor);
    }
    // Happens when a row holds nothing but 0 and the lowest int32, at least once the latter: its
    // divisor 2^31 doesn't fit. The table's rows then take over.
    if (largest > INT32_MAX) {
        reg.result.release();
        return false;
    }
    pock_squeeze_slot(reg.result);
    return true;
}
bool fold_divisors(const axis_layout& l, unsigned axis) {
    switch (reg.right->element()) {
    case int8: return common_divisors<std::int8_t>(l, axis);
    case int16: return common_divisors<std::int16_t>(l, axis);
    case int32: return common_divisors<std::int32_t>(l, axis);
    default: return false;
    }
}

// Numbers without a kernel, for the functions whose results are of their arguments' kind.
bool fold_by_rows(unsigned function, const axis_layout& l, unsigned axis) {
    const element_type type = reg.right->element();
    if (function == token::or_ && l.step == 1 && l.items > 1 && fold_divisors(l, axis)) return true;
    const bool divisors = (function == token::or_ || function == token::and_) && type <= int32;
    if (!divisors && !op_fold_kernel(function)) return false;
    // The loop has no bound of its own: rows are tried in turn until one can hold the results, and
    // the argument stays converted from one try to the next.
    for (const scal_row* row = scal_find_row(function, type, type, decimal_arithmetic());; ++row)
        if (fold_by_row(*row, l, axis)) return true;
}

// ---- Booleans ----

void count_bits(const axis_layout& l, unsigned axis) {
    if (l.items <= longest_bit_row) {
        auto* const counts = reinterpret_cast<std::int8_t*>(new_result(int8, axis));
        return kern_table.count_rows(counts, reg.right->data(), l.blocks, l.items);
    }
    auto* const counts = reinterpret_cast<std::int32_t*>(new_result(int32, axis));
    for (word i = 0; i < l.blocks; ++i)
        counts[i] = std::int32_t(kern_table.count_ones(reg.right->data(), i * l.items, l.items));
    pock_squeeze_slot(reg.result);
}

void fold_bits(bit_fold f, const axis_layout& l, unsigned axis) {
    if (f.suits_columns(l.items, l.step)) {
        std::uint8_t* const out = new_result(boolean, axis);
        return f.reduce_columns(out, reg.right->data(), l.blocks, l.items, l.step);
    }
    if (l.step != 1) {
        // The axis goes last, so that its items lie side by side: 2 3 4 along the second axis
        // becomes 2 4 3. `l` still describes the old layout, but blocks × step, here 8, is the
        // number of rows now, and the items per row are the same.
        prim_move_axes_last(axis, 1);
        reg.right.take(reg.result);
        axis = reg.right->rank() - 1;
    }
    std::uint8_t* const out = new_result(boolean, axis);
    f.reduce_rows(out, reg.right->data(), l.blocks * l.step, l.items);
    // Others know a scalar 0 or 1 by its address, :If for example.
    if (reg.result->rank() == 0) reg.result.set(pock_bool(bit_at(out, 0)));
}

} // namespace

void op_require_finite(const double* items, word count) {
    // Adding one to the exponent reaches the sign bit just for infinities and NaNs: 0x7FF plus 1
    // is 0x800, while the largest finite exponent 0x7FE gives 0x7FF. The mask drops the number's
    // own sign, and gathering the carries needs one test for the whole array.
    constexpr std::uint64_t exponent = 0x7FF0000000000000, its_last_bit = 0x0010000000000000;
    word carries = 0; // into the sign, from an exponent of all ones
    for (word i = 0; i < count; ++i) carries |= (std::bit_cast<word>(items[i]) & exponent) + its_last_bit;
    if (std::int64_t(carries) < 0) err_signal(err::domain);
}

std::optional<fold_op> op_fold_kernel(unsigned function) {
    switch (function) {
    case token::plus: return fold_plus;
    case token::minus: return fold_minus;
    case token::times: return fold_times;
    case token::ceiling: return fold_maximum;
    case token::floor: return fold_minimum;
    default: return {};
    }
}

std::optional<double> op_fold_vector(unsigned function, const pocket* vector) {
    const element_type type = vector->element();
    const word count = vector->shape()[0];
    const std::uint8_t* const data = vector->data();
    const std::optional<fold_op> op = op_fold_kernel(function);
    if (type == boolean && op != fold_plus) {
        const unsigned truth = scal_truth_table(function);
        return truth ? std::optional<double>(bit_fold(truth).reduce(data, 0, count)) : std::nullopt;
    }
    if (!op || type < boolean || type > float64) return {};
    const bool may_leave_integers = type == float64 || *op == fold_times;
    if (may_leave_integers && !is_extreme(*op) && decimal_arithmetic()) return {};
    double answer;
    if (*op == fold_plus) {
        vector_total total;
        op_vector_sum(type, data, 0, count, total);
        if (total.type > float64) return {};
        answer = total.type == int32 ? total.int32 : total.float64;
    } else if (is_extreme(*op)) {
        // The kernel writes an item of the vector's own type. Being one of the items, it needs
        // none of the range checks below.
        alignas(8) std::uint8_t item[8];
        kern_table.extreme[*op - fold_maximum][kernel_row(type)](item, data, count);
        return scal_number_at(type, item);
    } else {
        answer = kern_table.fold[*op][kernel_row(type)](data, count);
    }
    // Two items of 2000000000 add up to 4000000000, beyond int32, which decimal arithmetic wants
    // as a decimal: no answer. An infinite one gives none too, where sum_vector signals an error.
    const bool is_decimal = std::abs(answer) > INT32_MAX && decimal_arithmetic();
    return std::isfinite(answer) && !is_decimal ? std::optional(answer) : std::nullopt;
}

bool op_reduce_fast(unsigned function, const axis_layout& l, unsigned axis) {
    if (function == token::plus && reg.right->rank() == 1) return sum_vector(l);
    // Numbers that are merely stored wide, such as 0 and 1 as integers, can then take the quicker
    // ways below.
    if (reg.right->element() == cmpx || (function >= token::or_ && function <= token::nand))
        pock_squeeze(reg.right.get());
    const std::optional<fold_op> op = op_fold_kernel(function);
    if (reg.right->element() == boolean) {
        if (const unsigned truth = scal_truth_table(function)) {
            fold_bits(bit_fold(truth), l, axis);
            return true;
        }
        // The counts are at most l.items and are kept in int32, hence the limit.
        if (op == fold_plus && l.step == 1 && l.items <= INT32_MAX) {
            count_bits(l, axis);
            return true;
        }
        // The number kernels are used from int8 up, so booleans are widened for what neither logic
        // nor counting has settled.
        if (op) pock_coerce_slot(reg.right, int8);
    }
    const element_type type = reg.right->element();
    if (!is_numeric(type) || type == boolean) return false;
    if (op && type <= float64 && fold_numbers(*op, l, axis)) return true;
    if (type == cmpx && (op == fold_plus || op == fold_minus)) {
        fold_parts(*op, l, axis);
        return true;
    }
    return fold_by_rows(function, l, axis);
}

} // namespace zalvor
