// What a reduction gives where it has no items.
#include "arrays/mixed.h"
#include "arrays/prototypes.h"
#include "arrays/replicate.h"
#include "core/parse.h"
#include "memory/values/pockutil.h"
#include "operators/reduce/fold.h"
#include "scalar/axis.h"
#include "scalar/scal.h"
#include "spaces/sysvars/quadvar.h"

#include <limits>

namespace zalvor {

namespace {

// The primitive inside an operand, and what stood around it.
struct bare_operand {
    held function, axis;
    bool outer = false;

    // Peels one cell at a time until a primitive is left: ∘.+ sets `outer` and goes on with its
    // right side, ,[1] notes the axis and goes on with the comma. An outer product is accepted
    // around scalar functions alone.
    explicit bare_operand(held operand) : function(exec_unwrapped(operand)) {
        while (function.is_pocket()) function = exec_unwrapped(inside(function));
        if (outer && !scal_is_dyadic(unsigned(function.bits))) err_signal(err::domain);
    }

  private:
    held inside(held derived) {
        if (derived->kind() != pocket_class::code_cell || derived->type & code_cell::train) err_signal(err::domain);
        const code_cell* const cell = derived.as<code_cell>();
        switch (cell->code.bits) {
        case token::product_dot:
            if (cell->left != held::immediate(token::jot)) err_signal(err::domain);
            outer = true;
            return cell->right;
        case token::open_bracket:
            // A second axis around the same function is an error. The one noted is still owned by
            // its cell.
            if (axis) err_signal(err::syntax);
            axis = cell->right;
            return cell->left;
        case cell_code::in_space:
        case cell_code::operand: return cell->left;
        default: err_signal(err::domain);
        }
    }
};

// The prototype in the right register without any items along the axis of the join.
void nothing_to_join(bool last_axis) {
    prim_enclose_ref_in_slot(reg.right);
    const unsigned axis = prim_axis_single(reg.right->rank(), last_axis);
    // Replicating by 0 empties the axis and keeps the others: from a prototype of shape 2 3, a
    // join along the last axis gives 2 0, and one along the first 0 3.
    reg.left.set(pock_bool_zero());
    prim_replicate_expand(axis, false);
}

// The prototype in the right register with the item in place of every number and character.
void spread_over_prototype(const slot& item) {
    reg.left.share(reg.right.value);
    // First zeros in the whole structure, then the item added to each: for × a prototype of 0 (0
    // 0) stays as it is and becomes 1 (1 1). The answer is left in the result register.
    static_cast<void>(scal_dyadic(scal_zero)); // plain data: no APL code runs
    reg.right.take(reg.result);
    reg.left.share(item.value);
    static_cast<void>(scal_dyadic(token::plus));
}

} // namespace

held op_identity_item(held operand) {
    if (!operand.is_immediate()) err_signal(err::domain);
    const auto largest = [](bool negative) {
        constexpr double most = std::numeric_limits<double>::max();
        if (decimal_arithmetic()) return pock_from_decimal(negative ? -dec_largest : dec_largest);
        return pock_from_float(negative ? -most : most);
    };
    // Some of these hold on one side only: x-0 is x, but 0|x is x.
    switch (operand.bits) {
    case token::plus:
    case token::minus:
    case token::stile:
    case token::or_:
    case token::less:
    case token::greater:
    case token::not_equal:
    case token::reverse:
    case token::reverse_first:
    case token::encode: return pock_bool_zero();
    case token::times:
    case token::divide:
    case token::power:
    case token::factorial:
    case token::and_:
    case token::less_equal:
    case token::equal:
    case token::greater_equal:
    case token::slash:
    case token::slash_first:
    case token::backslash:
    case token::backslash_first: return pock_bool_one();
    // The lowest number for ⌈ and the highest for ⌊, so that it gives way to whatever finite item
    // it meets.
    case token::ceiling: return largest(true);
    case token::floor: return largest(false);
    case token::comma:
    case token::table:
    case token::unique: return pock_empty_numeric();
    default: err_signal(err::domain);
    }
}

held op_reduce_identity(held operand) {
    const bare_operand bare(operand);
    const temp_entry axis{pock_share(bare.axis)};
    const bool joins = bare.function == held::immediate(token::comma) || bare.function == held::immediate(token::table);
    // Signals its errors while the registers are still untouched.
    temp_entry identity{op_identity_item(bare.function)};
    if (axis && !joins) err_signal(err::domain);
    // A simple argument has scalar items, so the bare identity will do. Joins go on regardless, as
    // their empty array takes its shape and type from the prototype.
    if (bare.outer || (!joins && !reg.right->is_nested())) return identity.give();

    // The registers are needed for the work below. The argument waits here and goes back at the
    // end, since reduce_empty still takes the result's shape from it.
    const temp_entry argument{reg.right.give()};
    reg.right.set(prim_prototype(argument));
    if (joins) {
        reg.axis.share(axis.value);
        nothing_to_join(bare.function == held::immediate(token::comma));
    } else if (reg.right->is_simple_scalar()) {
        reg.result.take(identity);
    } else {
        spread_over_prototype(identity);
    }
    reg.left.release();
    reg.right.share(argument.value);
    return reg.result.give();
}

} // namespace zalvor
