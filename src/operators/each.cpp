// f¨: the operand meets corresponding items; an argument of one item goes with every item of the other.
#include "arrays/mixed.h"
#include "arrays/select/selassi.h"
#include "codes/function_codes.h"
#include "core/bytecode/unboxed.h"
#include "core/doors/bytecode.h"
#include "core/doors/external.h"
#include "core/parse.h"
#include "memory/heap/long_work.h"
#include "memory/values/acc.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "operators/fast/each_fast.h"
#include "operators/op.h"
#include "operators/operands/whole_arrays.h"

#include <bit>

namespace zalvor {

namespace {

each_frame* frame() { return si_top<each_frame>(); }

bool has_items(const slot& s) { return s.empty() || s->item_count() != 0; }

// Scalar functions reach every item by themselves. Their tokens go from + to ≠. Some have but one scalar form:
// ?y ⎕C y ~y, and x≠y.
bool reaches_items(held operand) {
    static const held maps_case = held::immediate(sysfn_function_code(u"C"));
    if (operand == held::immediate(token::roll) || operand == maps_case) return reg.left.empty();
    if (!operand.is_immediate() || operand.bits > token::not_equal) return false;
    if (operand.bits == token::tilde || operand.bits == token::not_equal)
        return reg.left.empty() == (operand.bits == token::tilde);
    return operand.bits >= token::plus;
}

void load_operand() { // and its next arguments
    const word i = frame()->index;
    reg.right.share(frame()->right);
    reg.right.set(pock_item_at(reg.right, i));
    if (!frame()->left.empty()) {
        reg.left.share(frame()->left);
        reg.left.set(pock_item_at(reg.left, i));
    }
    reg.function = pock_share(frame()->operand());
}

// Whether bytecode is asked to make the calls that remain. It is before the first one, and again when 1, 2, 4, 8 and so
// on are done, since the operand may have become hot meanwhile.
bool may_go_without_frames() {
    return frame()->items > 1 && (frame()->index == 0 || std::has_single_bit(frame()->index));
}

action op_each_loop(bool operand_done) {
    for (;; operand_done = false) {
        if (!operand_done) {
            if (may_go_without_frames()) {
                const answer<bool> complete = bc_try_each();
                PASS_ON(complete.go);
                if (complete.value) {
                    si_drop_top();
                    return action::act_none;
                }
            }
            ws_work_on();
            load_operand();
            PASS_ON(exec_apply_function(false));
        }
        frame()->result->items()[frame()->index] = reg.result.give();
        if (++frame()->index >= frame()->items) return op_finish_collect();
    }
}

// Native functions mostly answer whole numbers, which need no pockets while they wait. Answers how many there were;
// then comes an item that has not been given to the function yet, or whose answer is in the result register.
word collect_whole_answers(const slot& wholes) {
    const word items = frame()->items;
    for (word i = 0; i < items; ++i) {
        ws_work_on();
        reg.right.share(frame()->right);
        reg.right.set(pock_item_at(reg.right, i));
        reg.function = pock_share(frame()->cell.as<code_cell>()->left);
        const bool called = ap_call_at_once();
        pock_release(reg.function);
        reg.right.release();
        const bc_value answer = called ? bc_number_in(reg.result.get()) : bc_none;
        if (!answer.is_whole() || reg.result->element() > element_type::int32) return i;
        wholes->data<std::int32_t>()[i] = std::int32_t(answer.integer());
        reg.result.release();
    }
    return items;
}

action each_external() {
    temp_entry answers;
    pock_new_like(answers, element_type::int32, temp_entry{pock_share(frame()->right)});
    const word done = frame()->index = collect_whole_answers(answers);
    if (done == frame()->items) {
        pock_squeeze(answers.get());
        reg.result.take(answers);
        si_drop_top();
        return action::act_none;
    }
    const held nested = op_nested_like(answers);
    frame()->result = nested;
    for (word i = 0; i < done; ++i) {
        const held item = pock_item_at(answers, i);
        frame()->result->items()[i] = item;
    }
    return op_each_loop(!reg.result.empty());
}

bool suits_each_external() {
    const external_function* const operand = exec_external_function(reg.function.as<code_cell>()->left);
    return operand && operand->header_flags() & header::right && !bc_watchers && reg.left.empty() &&
           reg.right->is_plain() && reg.right->item_count() > 1;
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

// A∘g¨y is (⊂A)g¨y, where a scalar function can reach every item by itself.
void undo_binding() {
    const code_cell* const bound = op_derived_by(reg.function.as<code_cell>()->left, token::jot);
    if (!bound || !reg.left.empty() || !bound->left.is_pocket() || !bound->left->is_array()) return;
    const held g = exec_unwrapped(bound->right);
    if (!op_is_scalar_dyadic(g)) return;
    reg.left.share(bound->left);
    op_replace_operand(&code_cell::left, g);
    prim_enclose_in_slot(reg.left);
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
        undo_binding();
        const held operand = exec_unwrapped(reg.function.as<code_cell>()->left);
        if (reaches_items(operand)) {
            if (reg.right->rank() == 0) pock_simplify(reg.right); // a reference that pock_require_nested enclosed
            pock_release(reg.function);
            reg.function = operand;
            return exec_apply_function(false);
        }
        if (op_each_fast(operand)) return action::act_none;
    } else if (op_each_without_items(exec_unwrapped(reg.function.as<code_cell>()->left))) {
        return action::act_none;
    }
    slot& shaped = reg.left && op_each_conform() ? reg.left : reg.right;
    if (suits_each_external()) {
        const word items = shaped->item_count();
        op_push_frame<each_frame>(token::each)->items = items;
        return each_external();
    }
    reg.result.set(op_nested_like(shaped));
    return op_each_pairs(token::each);
}

action op_each_pairs(unsigned token) {
    const word items = reg.result->item_count();
    op_push_frame<each_frame>(token)->items = items;
    return op_each_loop(false);
}

void op_each_go_on_at(word index) {
    const word items = reg.result->item_count();
    op_push_frame<each_frame>(unsigned(reg.function.as<code_cell>()->code.bits))->items = items;
    frame()->index = index;
    load_operand();
}

action op_each_resume() { return op_each_loop(true); }

} // namespace zalvor
