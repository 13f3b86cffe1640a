// f¨: the operand meets corresponding items; an argument of one item goes with every item of the other.
#include "arrays/select/selassi.h"
#include "core/parse.h"
#include "memory/heap/memory1.h"
#include "memory/values/acc.h"
#include "memory/values/unshare.h"
#include "operators/fast/each_fast.h"
#include "operators/fast/whole_arrays.h"
#include "operators/op.h"

namespace zalvor {

namespace {

struct each_frame : op_frame {
    word index, items; // 9, 10
};
each_frame* frame() { return si_top<each_frame>(); }

bool has_items(const slot& s) { return s.empty() || s->item_count() != 0; }

// Scalar functions reach every item by themselves.
bool reaches_items(held operand) {
    if (operand == held::immediate(token::roll)) return reg.left.empty();
    if (!operand.is_immediate() || operand.bits > token::not_equal) return false;
    if (operand.bits == token::tilde || operand.bits == token::not_equal)
        return reg.left.empty() == (operand.bits == token::tilde);
    return operand.bits >= token::plus;
}

action op_each_loop(bool operand_done) {
    for (;; operand_done = false) {
        if (!operand_done) {
            ws_meet_interrupt();
            const word i = frame()->index;
            reg.right.share(frame()->right);
            reg.right.set(pock_item_at(reg.right, i));
            if (!frame()->left.empty()) {
                reg.left.share(frame()->left);
                reg.left.set(pock_item_at(reg.left, i));
            }
            reg.function = pock_share(frame()->cell.as<code_cell>()->left);
            PASS_ON(exec_apply_function(false));
        }
        frame()->result->items()[frame()->index] = reg.result.give();
        if (++frame()->index >= frame()->items) return op_finish_collect();
    }
}

// g⍨¨ is g¨ with the arguments the other way round.
void undo_commutes() {
    for (;;) {
        const code_cell* const commute = op_derived_by(reg.function.as<code_cell>()->left, token::commute);
        if (!commute || !exec_is_function(commute->left)) return;
        op_replace_operand(&code_cell::left, commute->left);
        if (reg.left.empty())
            reg.left.share(reg.right.value);
        else
            std::swap(reg.left.value, reg.right.value);
    }
}

} // namespace

action op_each_start() {
    if (reg.function.as<code_cell>()->left.empty()) err_signal(err::syntax);
    if (selassi_is_proxy(reg.right)) return op_each_selective();
    if (selassi_is_proxy(reg.left)) err_signal(err::domain);
    undo_commutes();
    if (op_lift_space()) return exec_apply_function(false);
    pock_require_nested(reg.right);
    if (!reg.left.empty()) pock_require_nested(reg.left);
    if (has_items(reg.left) && has_items(reg.right)) {
        const held operand = exec_unwrapped(reg.function.as<code_cell>()->left);
        if (reaches_items(operand)) {
            if (reg.right->rank() == 0) pock_simplify(reg.right); // a reference, as it came
            pock_release(reg.function);
            reg.function = operand;
            return exec_apply_function(false);
        }
        if (op_each_fast(operand)) return action::act_none;
    }
    slot& shaped = reg.left && op_each_conform() ? reg.left : reg.right;
    const word items = shaped->item_count();
    reg.result.set(op_nested_like(shaped));
    op_push_frame<each_frame>(token::each)->items = items;
    return op_each_loop(false);
}

void op_each_go_on_at(word index) {
    const word items = reg.result->item_count();
    op_push_frame<each_frame>(token::each)->items = items;
    frame()->index = index;
    reg.function = pock_share(frame()->cell.as<code_cell>()->left);
}

action op_each_resume() { return op_each_loop(true); }

} // namespace zalvor
