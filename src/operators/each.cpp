// f¨: the operand meets corresponding items; an argument of one item goes with every item of the other.
#include "arrays/nest.h"
#include "arrays/select/selassi.h"
#include "core/parse.h"
#include "memory/values/acc.h"
#include "memory/values/unshare.h"
#include "operators/op.h"
#include "session/display/fmt.h"

namespace zalvor {

namespace {

struct each_frame : op_frame {
    word index, items; // 9, 10
};
each_frame* frame() { return si_top<each_frame>(); }

bool has_items(const slot& s) { return s.empty() || s->item_count() != 0; }

// Scalar functions reach every item by themselves.
bool reaches_items(held operand) {
    if (!operand.is_immediate() || operand.bits > token::not_equal) return false;
    if (operand.bits == token::tilde || operand.bits == token::not_equal)
        return reg.left.empty() == (operand.bits == token::tilde);
    return operand.bits >= token::plus;
}

action each_loop(bool operand_done) {
    for (;; operand_done = false) {
        if (!operand_done) {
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

} // namespace

action op_each_start() {
    const held operand = exec_unwrapped(reg.function.as<code_cell>()->left);
    if (operand.empty()) err_signal(err::syntax);
    if (selassi_is_proxy(reg.right)) return op_selective_each();
    pock_require_nested(reg.right);
    if (!reg.left.empty()) pock_require_nested(reg.left);
    if (reaches_items(operand) && has_items(reg.left) && has_items(reg.right)) {
        pock_release(reg.function);
        reg.function = operand;
        return exec_apply_function(false);
    }
    if (operand == held::immediate(token::format) && reg.left.empty() && reg.right->is_numeric() &&
        reg.right->rank() == 1 && has_items(reg.right)) { // one text, cut at its blanks
        reg.result.set(disp_format_each_vector(reg.right));
        return action::act_none;
    }
    if (operand == held::immediate(token::tally) && reg.left.empty() && has_items(reg.right)) {
        prim_item_lengths(1);
        return action::act_none;
    }
    const bool left_governs = !reg.left.empty() && op_governing(reg.right.get(), reg.left.get()) == reg.left.get();
    slot& shaped = left_governs ? reg.left : reg.right;
    const word items = shaped->item_count();
    reg.result.set(op_nested_like(shaped));
    op_push_frame<each_frame>(token::each)->items = items;
    return each_loop(false);
}

action op_each_resume() { return each_loop(true); }

} // namespace zalvor
