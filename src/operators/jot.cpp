// f∘g, f∘B, A∘g and f⍨.
#include "arrays/search/search.h"
#include "codes/handlers.h"
#include "codes/messages/general_messages.h"
#include "core/parse.h"
#include "operators/op.h"
#include "operators/train.h"

namespace zalvor {

namespace {

// held_words counts cell and left; result_expected is a plain number and has to stay behind them.
struct jot_frame : slots_frame {
    held cell, left;      // words 5, 6 of the frame
    word result_expected; // 7
    static constexpr unsigned held_words = 2;
};

// An operand leaves its cell when nobody else needs the cell.
held take_operand(held code_cell::* which) {
    code_cell* cell = reg.function.as<code_cell>();
    // Moving the operand out of an unshared cell leaves an empty place there, so the cell must not
    // be applied again.
    return cell->count == 1 ? std::exchange(cell->*which, held{}) : pock_share(cell->*which);
}

// The operand no longer depends on the cell when this is called, so the cell can be released
// before the function runs.
action apply_instead_of_cell(held function) {
    std::swap(reg.function, function);
    pock_release(function);
    return exec_apply_function(false);
}

action compose() {
    // The frame takes the left argument away, so g runs with one argument. For 10(+∘÷)4, ÷4 gives
    // 0.25 here and op_jot_resume computes 10+0.25.
    op_jot_go_on();
    reg.function = pock_share(si_top<jot_frame>()->cell.as<code_cell>()->right);
    PASS_ON(exec_apply_function(false));
    return op_jot_resume();
}

// A named function that searches in an array bound to it, like names∘⍳, keeps the table for the next time.
bool is_bound_search(const code_cell* cell, bool array_left) {
    const held array = array_left ? cell->left : cell->right;
    const held function = exec_unwrapped(array_left ? cell->right : cell->left);
    const auto is = [=](token::code code) { return function == held::immediate(code); };
    const bool searches = array_left ? is(token::iota) || is(token::unique)
                                     : is(token::epsilon) || is(token::intersection) || is(token::tilde);
    // A count above 1 means that something besides reg.function holds the cell, such as a name,
    // and may use the table again. Short arrays aren't worth one.
    return searches && cell->count > 1 && array.is_pocket() && array->is_array() &&
           array->item_count() >= kept_search_table::shortest_array;
}

action search_bound_array(bool array_left) {
    const auto function = [=]() -> held& {
        code_cell* const cell = reg.function.as<code_cell>();
        return array_left ? cell->right : cell->left;
    };
    // In f∘B the argument stands on the left, so it moves before B takes the right side.
    if (!array_left) reg.left.take(reg.right);
    slot& array = array_left ? reg.left : reg.right;
    array.share(array_left ? reg.function.as<code_cell>()->left : reg.function.as<code_cell>()->right);
    const held primitive = exec_unwrapped(function());
    temp_entry memory, bound{pock_share(array.value)};
    // A pocket here is the wrapper from an earlier call, with the table as its right operand.
    if (function().is_pocket()) memory.share(function().as<code_cell>()->right);
    {
        const kept_search_table keep(memory, bound);
        PASS_ON(handler_table[primitive.bits].dyadic());
        // A table that was used as it stood is already in the cell; just a new one needs a
        // wrapper.
        if (!keep.renewed()) return action::act_none;
    }
    code_cell* const wrapper = op_new_code_cell(held{});
    wrapper->type |= code_cell::with_search_table | code_cell::complete;
    wrapper->left = primitive;
    wrapper->right = memory.give();
    // The wrapper takes the place of the function inside the bound cell. exec_unwrapped still
    // finds the primitive on its left, so the next call is recognised as a search again.
    held old = std::exchange(function(), held(wrapper));
    pock_release(old);
    return action::act_none;
}

} // namespace

void op_jot_go_on() {
    const auto frame = pock_push_frame<jot_frame>(token::jot);
    frame->cell = std::exchange(reg.function, held{});
    frame->left = reg.left.give();
    // The result of g is needed whatever the caller expects of the whole; the old setting returns
    // in op_jot_resume before f runs.
    frame->result_expected = std::exchange(exec.modes.result_expected, 1);
}

action op_jot_start() {
    const code_cell* cell = reg.function.as<code_cell>();
    if (cell->left.empty()) err_signal(err::syntax);
    const bool assigns = cell->right == held::immediate(token::assign); // x∘← : the place may look like a function
    const bool left_function = !assigns && exec_is_function(cell->left), right_function = exec_is_function(cell->right);
    if (left_function && right_function) return compose();
    if (!left_function && !right_function) err_signal(err::syntax);
    if (!reg.left.empty()) err_signal(err::syntax, why::function_does_not_take_left_argument);
    // Exactly one operand is a function by now, so right_function also says that the array is on
    // the left.
    if (is_bound_search(cell, right_function)) return search_bound_array(right_function);
    if (left_function) { // f∘B
        // *∘2 applied to 3 becomes 3*2, or 9, while 2∘* below gives 2*3, or 8.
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
    // The frame goes last, after the left argument, the setting and f have been read from it.
    si_drop_top();
    return exec_apply_function(false);
}

action op_commute() {
    const held operand = reg.function.as<code_cell>()->left;
    if (operand.empty()) err_signal(err::syntax);
    // A⍨ gives A whatever the arguments are, so they are released unused.
    if (!exec_is_function(operand)) {
        reg.result.set(take_operand(&code_cell::left));
        reg.left.release();
        reg.right.release();
        pock_release(reg.function);
        return action::act_none;
    }
    // With one argument f gets it on both sides: +⍨3 is 3+3.
    if (reg.left.empty())
        reg.left.share(reg.right.value);
    else
        std::swap(reg.left.value, reg.right.value);
    return apply_instead_of_cell(take_operand(&code_cell::left));
}

} // namespace zalvor
