#include "operators/fast/each_fast.h"

#include "arrays/nest.h"
#include "arrays/search/match.h"
#include "core/parse.h"
#include "kernels/kern_table.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "operators/fast/formula.h"
#include "operators/fast/run_folds.h"
#include "operators/op.h"
#include "operators/operands/operand_body.h"
#include "operators/operands/whole_arrays.h"
#include "scalar/scal.h"
#include "session/display/fmt.h"

#include <algorithm>
#include <bit>
#include <climits>

namespace zalvor {

namespace {

struct result_shape {
    unsigned rank;
    word lengths[max_rank];

    result_shape() {
        const slot& governing = reg.left && op_each_conform() ? reg.left : reg.right;
        rank = governing->rank();
        std::copy_n(governing->shape(), rank, lengths);
    }
};

bool extend(const slot& argument) {
    const result_shape shape;
    reg.result.share(argument.value);
    op_reshape(reg.result, shape.rank, shape.lengths);
    return true;
}

bool fill_with(held item) {
    const result_shape shape;
    op_fill_result(item, shape.rank, shape.lengths);
    return true;
}

bool op_each_match_fast(bool negate) {
    if (reg.left->is_plain() != reg.right->is_plain()) return false;
    const result_shape shape;
    if (reg.left->is_plain()) {
        reg.result.set(op_compute(negate ? token::not_equal : token::equal, reg.left, reg.right));
        return true;
    }
    if (shape.rank == 0) return false;
    pocket* const bits = pock_new_shaped(reg.result, element_type::boolean, shape.rank, shape.lengths);
    const word left_step = reg.left->item_count() != 1, right_step = reg.right->item_count() != 1;
    const held *left = reg.left->items(), *right = reg.right->items();
    for (word i = 0, n = bits->item_count(); i < n; ++i, left += left_step, right += right_step)
        set_bit_at(bits->data(), i, prim_match_values(*left, *right) != negate);
    return true;
}

bool apply_formula(held function) {
    const result_shape shape;
    return op_apply_formula(function, shape.rank, shape.lengths);
}

bool format_numbers() { // one text, cut at its blanks
    if (!reg.right->is_numeric() || reg.right->rank() != 1) return false;
    reg.result.set(disp_format_each_vector(reg.right));
    return true;
}

// Words and other short lists: the call of ⌽ would cost several times what reversing them does.
bool reverse_lists() {
    const auto is_list = [](held item) {
        return item->is_plain() && item->rank() == 1 && item->element() != element_type::boolean;
    };
    if (!reg.right->is_nested() || !std::ranges::all_of(pock_span<held>(reg.right.get()), is_list)) return false;
    pock_new_like(reg.result, element_type::nested, reg.right);
    for (word i = 0, n = reg.right->item_count(); i < n; ++i) {
        const auto list = [i] { return reg.right->items()[i]; };
        const element_type type = list()->element();
        const word length = list()->shape()[0];
        pocket* const reversed = pock_new(type, 1, length);
        reg.result->items()[i] = reversed;
        if (info_of(type).bytes == 1 && length != 0 && length <= sizeof(word)) { // data take whole words
            *reversed->data<word>() = __builtin_bswap64(*list()->data<word>()) >> CHAR_BIT * (sizeof(word) - length);
        } else {
            kernels::kern_table.reverse[std::countr_zero(info_of(type).bytes)](reversed->data(), list()->data(),
                                                                               length);
        }
    }
    return true;
}

bool monadic(held operand) {
    switch (operand.bits) {
    case token::left_tack:
    case token::right_tack: return extend(reg.right);
    case token::enclose:
    case token::disclose: return reg.right->is_plain() && extend(reg.right);
    case token::format: return reg.right->is_character() ? extend(reg.right) : format_numbers();
    case token::reverse: return reverse_lists();
    case token::tally: prim_item_lengths(1); return true;
    }
    const code_cell* const reduction = op_derived_by(operand, token::slash);
    if (!reduction) return false;
    const held function = exec_unwrapped(reduction->left);
    return op_is_scalar_dyadic(function) && op_each_reduce_fast(unsigned(function.bits));
}

bool dyadic(held operand) {
    switch (operand.bits) {
    case token::depth: return op_each_match_fast(false);
    case token::tally: return op_each_match_fast(true);
    case token::left_tack: return extend(reg.left);
    case token::right_tack: return extend(reg.right);
    default: return false;
    }
}

} // namespace

bool op_each_fast(held operand) {
    if (const held constant = op_constant_of(operand)) return fill_with(constant);
    if (op_direct_idiom(operand) == idiom::zero) return fill_with(reg.scalar_zero);
    if (is_dfn(operand)) return apply_formula(operand);
    return reg.left ? dyadic(operand) : monadic(operand);
}

bool op_each_without_items(held operand) {
    const bool compares = reg.left && operand.bits == token::depth;
    if (compares || operand.bits == token::tally || op_direct_idiom(operand) == idiom::zero)
        return fill_with(reg.scalar_zero);
    if (operand.bits == token::right_tack) return extend(reg.right);
    return operand.bits == token::left_tack && extend(reg.left ? reg.left : reg.right);
}

} // namespace zalvor
