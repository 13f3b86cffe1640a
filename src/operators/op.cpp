/*
 * Builds cells for derived functions, moves registers into an operator's frame and turns collected
 * answers into a finished result. op_fill_frame empties the registers into the frame;
 * op_finish_collect brings the result back, drops the frame and leaves the last checks to
 * op_finish_items. Temporaries hold references across steps that allocate or replace a cell.
 */
#include "operators/op.h"

#include "arrays/prototypes.h"
#include "codes/messages/general_messages.h"
#include "core/parse.h"
#include "memory/heap/memory1.h"
#include "memory/values/acc.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "operators/operands/whole_arrays.h"
#include "scalar/scal.h"
#include "spaces/levels.h"
#include "spaces/shadow.h"
#include "spaces/space.h"

#include <algorithm>

namespace zalvor {

code_cell* op_new_code_cell(held code) {
    temp_entry keep{code};
    auto cell = static_cast<code_cell*>(ws_alloc(code_cell::words_long));
    cell->count = 1;
    cell->type = word(pocket_class::code_cell);
    cell->left = cell->right = {};
    cell->code = keep.give();
    return cell;
}

void op_complete_operands(const code_cell* derived) {
    for (const held operand : {derived->left, derived->right})
        if (operand.is(pocket_class::code_cell)) operand->type |= code_cell::complete;
}

void op_unpack_direct_operator() {
    const auto derived = reg.function.as<code_cell>();
    op_complete_operands(derived);
    reg.left_operand.share(shadow_as_operand(derived->left));
    reg.right_operand.share(shadow_as_operand(derived->right));
    // Comes last: derived points to the cell in this register, and replacing it may free that
    // cell.
    pock_install(reg.function, derived->code);
}

held op_each_of(held function) {
    temp_entry keep{pock_share(function)};
    code_cell* const each = op_new_code_cell(held::immediate(token::each));
    each->left = keep.give();
    return each;
}

void op_fill_frame(op_frame* frame) {
    frame->cell = std::exchange(reg.function, held{});
    frame->result = reg.result.give();
    frame->right = reg.right.give();
    // A fold_frame has only three value slots, so left isn't among them and the argument stays in
    // its register.
    if (frame->slots >= op_frame::held_words) frame->left = reg.left.give();
}

// A one-item argument extends to the other's shape, even an empty one. Of two such, the higher
// rank wins: a one-item vector against a 1 by 1 matrix gives the matrix. Ties and conforming
// shapes give a.
const pocket* op_governing(const pocket* a, const pocket* b) {
    const bool a_single = a->item_count() == 1, b_single = b->item_count() == 1;
    if (a_single) return !b_single || b->rank() > a->rank() ? b : a;
    if (b_single) return a;
    if (!scal_conform(a, b)) throw scal_mismatch(a, b);
    return a;
}

// The right argument goes in first and wins ties: two separate vectors of 3 give false, a vector
// of 3 to the left of a scalar true.
bool op_each_conform() { return op_governing(reg.right.get(), reg.left.get()) == reg.left.get(); }

void op_replace_operand(held code_cell::* which, held operand) {
    // Shared first, because unsharing may replace the cell that the operand was read from. After
    // the swap keep owns the former operand.
    temp_entry keep{pock_share(operand)};
    pock_unshare(reg.function);
    std::swap(reg.function.as<code_cell>()->*which, keep.value);
}

bool op_lift_space() {
    const auto primitive_in_space = [](held operand) {
        const code_cell* const bound = op_derived_by(operand, cell_code::in_space);
        return bound && !bound->right->is_array() && exec_unwrapped(bound->left).is_immediate() ? bound : nullptr;
    };
    const code_cell* const cell = reg.function.as<code_cell>();
    const code_cell *const left = primitive_in_space(cell->left), *const right = primitive_in_space(cell->right);
    if (!left || (cell->right && (!right || ns_deref_space(left->right) != ns_deref_space(right->right)))) return false;
    const held f = exec_unwrapped(left->left), g = right ? exec_unwrapped(right->left) : held{};
    // The replacements below may free the bound cells, so the space needs a reference of its own;
    // the primitives are immediates and need none.
    temp_entry space{pock_share(left->right)};
    op_replace_operand(&code_cell::left, f);
    op_replace_operand(&code_cell::right, g);
    code_cell* const bound = op_new_code_cell(held::immediate(cell_code::in_space));
    bound->left = std::exchange(reg.function, held(bound));
    bound->right = space.give();
    return true;
}

held op_nested_like(const slot& shaped) {
    pocket* result = pock_new(element_type::nested, shaped->rank(), shaped->item_count());
    std::copy_n(shaped->shape(), shaped->rank(), result->shape());
    return result;
}

// The prototype of an empty result is what its only application gave, reduced to zeros and blanks.
void op_fill_empty_result() {
    temp_entry fill{prim_prototype(reg.result)};
    std::swap(*reg.result->items(), fill.value);
    pock_simplify(reg.result);
}

action op_finish_collect() {
    reg.result.take(si_top<op_frame>()->result);
    si_drop_top();
    op_finish_items(exec.modes.result_expected);
    return action::act_none;
}

// An empty result still has one slot, for the trial application. With 3 items and 1 answer
// missing, an expected result is a value error; with all 3 missing there is simply no result.
void op_finish_items(bool expected) {
    const word count = reg.result->item_count(), slots = std::max<word>(count, 1);
    const held* items = reg.result->items();
    const word missing = std::count(items, items + slots, held{});
    if (missing == 0) {
        if (count == 0)
            op_fill_empty_result();
        else
            pock_simplify(reg.result);
    } else {
        if (missing != slots && expected) err_signal(err::value);
        reg.result.release();
    }
}

} // namespace zalvor
