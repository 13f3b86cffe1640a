// f∘g, f∘B, A∘g and f⍨.
#include "core/reduce.h"
#include "operators/op.h"
#include "operators/train.h"

namespace zalvor {

namespace {

struct jot_frame : slots_frame {
    held cell, left;      // 5, 6
    word result_expected; // 7
};

// An operand leaves its cell when nobody else needs the cell.
held take_operand(held code_cell::*which) {
    code_cell* cell = reg.function.as<code_cell>();
    return cell->count == 1 ? std::exchange(cell->*which, held{}) : pock_share(cell->*which);
}

action apply_instead_of_cell(held function) {
    std::swap(reg.function, function);
    pock_release(function);
    return exec_apply_function(false);
}

action compose() {
    auto frame = static_cast<jot_frame*>(pock_push_frame(token::jot, 3, 2));
    frame->cell = std::exchange(reg.function, held{});
    frame->left = reg.left.give();
    frame->result_expected = std::exchange(exec.modes.result_expected, 1);
    reg.function = pock_share(frame->cell.as<code_cell>()->right);
    PASS_ON(exec_apply_function(false));
    return op_jot_resume();
}

} // namespace

action op_jot_start() {
    const code_cell* cell = reg.function.as<code_cell>();
    if (cell->left.empty()) err_signal(err::syntax);
    const bool left_function = exec_is_function(cell->left), right_function = exec_is_function(cell->right);
    if (left_function && right_function) return compose();
    if (!left_function && !right_function) err_signal(err::syntax);
    if (!reg.left.empty()) err_signal(err::syntax, msg::function_does_not_take_left_argument);
    if (left_function) { // f∘B
        reg.left.take(reg.right);
        reg.right.set(take_operand(&code_cell::right));
        return apply_instead_of_cell(take_operand(&code_cell::left));
    }
    reg.left.set(take_operand(&code_cell::left));
    return apply_instead_of_cell(take_operand(&code_cell::right));
}

action op_jot_resume() {
    auto frame = si_top<jot_frame>();
    reg.right.take(reg.result);
    reg.left.take(frame->left);
    exec.modes.result_expected = std::uint8_t(frame->result_expected);
    reg.function = pock_share(frame->cell.as<code_cell>()->left);
    si_drop_top();
    return exec_apply_function(false);
}

action op_commute() {
    const held operand = reg.function.as<code_cell>()->left;
    if (operand.empty()) err_signal(err::syntax);
    if (!exec_is_function(operand)) {
        reg.result.set(take_operand(&code_cell::left));
        reg.left.release();
        reg.right.release();
        pock_release(reg.function);
        return action::act_none;
    }
    if (reg.left.empty())
        reg.left.share(reg.right.value);
    else
        std::swap(reg.left.value, reg.right.value);
    return apply_instead_of_cell(take_operand(&code_cell::left));
}

} // namespace zalvor
