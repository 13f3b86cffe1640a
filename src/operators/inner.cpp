// f.g: f between what g gives for the items of a row on the left and a column on the right.
#include "arrays/mixed.h"
#include "arrays/runs.h"
#include "arrays/transpose.h"
#include "codes/messages/general_messages.h"
#include "core/parse.h"
#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "operators/fast/inner_fast.h"
#include "operators/fast/outer_fast.h"
#include "operators/operands/whole_arrays.h"
#include "operators/reduce/bits.h"
#include "operators/reduce/fold.h"
#include "scalar/scal.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <vector>

namespace zalvor {

namespace {

using enum element_type;

// A single item goes with any length.
void stretch(slot& s, word length) {
    if (s->item_count() == 1 && length != 1) op_reshape(s, 1, &length);
}

// The products are made of floats. Other arguments become such in parts: bits would need 64 times their room at once.
constexpr word floats_at_once = 1 << 22;

// Whole numbers whose sums are exact in any order.
bool adds_up_exactly(word length) {
    const auto bits = [](const slot& s) { return 1u << info_of(s->element()).log2_bits; };
    constexpr unsigned exact_bits = 53;
    return reg.left->element() != float64 && reg.right->element() != float64 &&
           bits(reg.left) + bits(reg.right) + std::bit_width(length) <= exact_bits;
}

// Part of a matrix as floats: `count` items of each row, from the one at `first` on.
class float_block {
    const slot& matrix_;
    const word row_length_;
    temp_entry copy_;
    word offset_ = 0;

  public:
    float_block(const slot& matrix, word row_length) : matrix_(matrix), row_length_(row_length) {}

    void load(word row, word rows, word first, word count) {
        offset_ = row * row_length_ + first;
        if (matrix_->element() == float64) return; // read in place, always whole rows: see adds_up_exactly
        copy_.set(pock_new(float64, 1, rows * count));
        temp_entry from{pock_share(matrix_.value)};
        if (count == row_length_) return pock_copy_items(copy_, 0, from, offset_, rows * count);
        for (word i = 0; i < rows; ++i) pock_copy_items(copy_, i * count, from, offset_ + i * row_length_, count);
    }
    const double* data() const { return copy_ ? copy_->data<double>() : matrix_->data<double>() + offset_; }
};

// The length is done in parts only where that changes no digit.
void multiply_matrices(const product_layout& p) {
    constexpr word at_once = 1 << 30; // multiplications between two looks at interrupts
    const word depth = adds_up_exactly(p.length) ? std::clamp<word>(floats_at_once / p.columns, 1, p.length) : p.length;
    const word rows = std::min({p.rows, std::max<word>(1, floats_at_once / std::max(depth, p.columns)),
                                std::max<word>(64, at_once / (depth * p.columns))});
    std::vector<double> sums(depth < p.length ? rows * p.columns : 0);
    float_block left(reg.left, p.length), right(reg.right, p.columns);
    for (word k = 0; k < p.length; k += depth) {
        const word part = std::min(depth, p.length - k);
        right.load(k, part, 0, p.columns);
        for (word i = 0; i < p.rows; i += rows) {
            ws_work_on();
            const word count = std::min(rows, p.rows - i);
            left.load(i, count, k, part);
            double* const out = reg.result->data<double>() + i * p.columns;
            kernels::kern_table.times_matrix(k == 0 ? out : sums.data(), left.data(), right.data(), count, part,
                                             p.columns);
            for (word n = k == 0 ? 0 : count * p.columns; n-- != 0;) out[n] += sums[n];
        }
    }
}

bool matrix_product(const product_layout& p) {
    if (!op_has_real_items(reg.left.get()) || !op_has_real_items(reg.right.get())) return false;
    const bool whole = reg.left->element() != float64 && reg.right->element() != float64;
    if (decimal_arithmetic()) return false;
    pock_new_shaped(reg.result, float64, p.rank, p.shape);
    multiply_matrices(p);
    const double* const r = reg.result->data<double>();
    if (!std::all_of(r, r + p.rows * p.columns, [](double x) { return std::isfinite(x); })) err_signal(err::domain);
    if (whole) pock_squeeze_slot(reg.result);
    return true;
}

// Scalar functions between booleans: a row of the result grows from the rows of the right argument, last one first, 64
// items at a time. What f and g make of an item on the left is one function of the row and what has grown so far.
void combine_bit_rows(unsigned f, unsigned g, const product_layout& p) {
    const word words = (p.columns + 63) / 64;
    std::vector<word> rows(p.length * words), grown(words);
    for (word k = 0; k < p.length; ++k)
        pock_copy_bits(reinterpret_cast<std::uint8_t*>(&rows[k * words]), 0, reg.right->data(), k * p.columns,
                       p.columns);
    // Truth tables have the results for 0 0, 0 1, 1 0 and 1 1: ∨ is 0b0111, and 0b0101 gives the second argument.
    constexpr unsigned keeps = 0b0101;
    unsigned step[2] = {0, 0}, first[2];
    for (const unsigned a : {0u, 1u}) {
        first[a] = 0;
        for (unsigned b = 0; b < 2; ++b) {
            const unsigned term = g >> (3 - 2 * a - b) & 1;
            step[a] |= (f >> (2 - 2 * term) & 3) << (2 - 2 * b);
            first[a] |= (term ? 3 : 0) << (2 - 2 * b);
        }
    }
    pock_new_shaped(reg.result, boolean, p.rank, p.shape);
    for (word i = 0; i < p.rows; ++i) {
        ws_work_on();
        for (word k = p.length; k-- != 0;) {
            const bool a = bit_at(reg.left->data(), i * p.length + k);
            const unsigned truth = k + 1 == p.length ? first[a] : step[a];
            if (truth != keeps)
                kernels::kern_table.bool_pair[truth](grown.data(), &rows[k * words], grown.data(), words);
        }
        pock_copy_bits(reg.result->data(), i * p.columns, reinterpret_cast<std::uint8_t*>(grown.data()), 0, p.columns);
    }
}

// Any two scalar functions: rows of the left argument meet all columns, as many at a time as stay in the cache.
void scalar_products(unsigned f, unsigned g, const product_layout& p) {
    constexpr word at_once = 32768;
    if (reg.right->rank() > 1) {
        prim_move_axes_last(0, 1);
        reg.right.take(reg.result);
    }
    temp_entry left, right;
    left.take(reg.left);
    right.take(reg.right);
    const word batch = std::clamp<word>(at_once / (p.columns * p.length), 1, p.rows);
    result_in_parts result(p.rank, p.shape);
    for (word first = 0; first < p.rows; first += batch) {
        const word rows = std::min(batch, p.rows - first);
        const word shape[2] = {rows * p.columns, p.length};
        pock_new_shaped(reg.left, left->element(), 2, shape);
        item_place to(reg.left.get());
        for (word i = first; i < first + rows; ++i)
            for (word j = 0; j < p.columns; ++j) {
                item_place from(left.get(), i * p.length);
                items_copy(to, from, p.length);
            }
        reg.right.share(right.value);
        prim_reshape_to(2, shape);
        reg.right.take(reg.result);
        static_cast<void>(scal_dyadic(g)); // plain data: no APL code runs
        reg.right.take(reg.result);
        if (p.length == 1)
            prim_reshape_keep_items(1, shape);
        else
            op_reduce_rows(f);
        result.append(reg.result.give());
    }
    result.finish();
}

action scalar_pair(unsigned f, unsigned g, const product_layout& p) {
    if (p.length == 0) {
        reg.right.set(op_identity_item(held::immediate(f)));
        prim_reshape_to(p.rank, p.shape);
        return action::act_none;
    }
    if (p.rows * p.columns == 0) {
        pock_new_shaped(reg.result, boolean, p.rank, p.shape);
        return action::act_none;
    }
    if (op_inner_compare(f, g, p)) return action::act_none;
    stretch(reg.left, p.length);
    stretch(reg.right, p.length);
    if (f == token::plus && g == token::times && matrix_product(p)) return action::act_none;
    constexpr word worth_rows = 32;
    const bool bits = reg.left->element() == boolean && reg.right->element() == boolean;
    if (bits && scal_truth_table(f) && scal_truth_table(g) && p.columns >= worth_rows)
        combine_bit_rows(scal_truth_table(f), scal_truth_table(g), p);
    else
        scalar_products(f, g, p);
    if (p.rank == 0) reg.result.set(pock_item_at(reg.result, 0));
    return action::act_none;
}

// f.≡ and f.≢ between tables of nested items are f.= and f.≠ between numbers that stand for the items.
bool op_inner_match(held g, const product_layout& p) {
    if (g != held::immediate(token::depth) && g != held::immediate(token::tally)) return false;
    if (p.rows < 2 || p.columns < 2 || p.length == 0 || !op_outer_exact_items()) return false;
    op_number_items();
    return true;
}

// The general case, in terms of other operators.
action run_model(const product_layout& p) {
    if (reg.left->rank() <= 1 && reg.right->rank() <= 1 && p.length != 0) {
        op_inner_as_atop();
        return exec_apply_function(false);
    }
    if (reg.right->rank() == 0) return exec_run_apl_source(apl_source::inner_scalar_right, "{⍺⍺/ ⍺ ⍵⍵¨ ⍵}");
    if (reg.left->rank() == 0) return exec_run_apl_source(apl_source::inner_scalar_left, "{⍺⍺⌿ ⍺ ⍵⍵¨ ⍵}");
    if (p.left_length == p.right_length)
        return exec_run_apl_source(apl_source::inner_same_length, "{⍺ (⍺⍺⌿ (⍵⍵¨)⍤¯1)⍤1 255 ⊢ ⍵}");
    if (p.right_length == 1)
        return exec_run_apl_source(apl_source::inner_single_right, "{((¯1↓⍴⍺),1↓⍴⍵)⍴ ⍺ (⍺⍺⌿ (⍵⍵¨)⍤¯1)⍤1 255 ⊢⍬⍴⍵}");
    return exec_run_apl_source(apl_source::inner_single_left, "{((¯1↓⍴⍺),1↓⍴⍵)⍴(⍬⍴⍺) (⍺⍺⌿ (⍵⍵¨)⍤¯1)⍤1 255 ⊢ ⍵}");
}

} // namespace

void op_inner_as_atop() {
    const auto cell = [] { return reg.function.as<code_cell>(); };
    temp_entry fold{op_new_code_cell(held::immediate(token::slash))};
    fold.value.as<code_cell>()->left = pock_share(cell()->left);
    temp_entry each{op_each_of(cell()->right)};
    code_cell* const atop = op_new_code_cell(held::immediate(token::rank_operator));
    atop->left = fold.give();
    atop->right = each.give();
    pock_release(reg.function);
    reg.function = held(atop);
}

action op_inner_product() {
    if (reg.left.empty()) err_signal(err::syntax, why::function_requires_left_argument);
    if (op_lift_space()) return exec_apply_function(false);
    pock_require_nested(reg.left);
    pock_require_nested(reg.right);
    pock_squeeze_slot(reg.left);
    pock_squeeze_slot(reg.right);
    const product_layout p;
    const code_cell* const cell = reg.function.as<code_cell>();
    const held f = exec_unwrapped(cell->left), g = exec_unwrapped(cell->right);
    if (reg.left->is_plain() && reg.right->is_plain() && op_is_scalar_dyadic(f) && op_is_scalar_dyadic(g))
        return scalar_pair(unsigned(f.bits), unsigned(g.bits), p);
    if (op_is_scalar_dyadic(f) && op_inner_match(g, p))
        return scalar_pair(unsigned(f.bits), g.bits == token::depth ? token::equal : token::not_equal, p);
    return run_model(p);
}

} // namespace zalvor
