/*
 * Runs compositions whose parts may have to be left and resumed. A frame keeps the arguments still
 * needed, the answers so far and the caller's result_expected while the earlier parts run; the
 * resume and continue routines tell from it which step is next. The last part is called once the
 * frame has been dropped. The start routines begin a composition from its cell, while the go_on
 * routines build the frame as it stands halfway, for a call that is already under way.
 */
#include "operators/train.h"

#include "core/parse.h"
#include "operators/fast/compfast.h"
#include "operators/op.h"

namespace zalvor {

namespace {

// The numbers are those of the words in a frame. They are fixed, since saved workspaces hold frames.
struct train_frame : slots_frame {
    // The held words stand before the plain ones, and held_words counts them, the unused one
    // included.
    held cell;            // 5   f, g and h are its left, code and right; f g has no right
    held unused;          // 6
    held right, left;     // 7, 8   the arguments, while h runs
    held right_result;    // 9
    word state;           // 10  how many of the parts have been called
    word result_expected; // 11
    static constexpr unsigned held_words = 5;
};
struct atop_frame : slots_frame {
    held function;        // 5
    word result_expected; // 6
    static constexpr unsigned held_words = 1;
};
struct over_frame : slots_frame {
    held outer, inner;       // 5, 6   the inner one goes with its last application
    held left, right_result; // 7, 8
    word result_expected;    // 9
    static constexpr unsigned held_words = 4;
};

// Every component but the last must give a result.
template <class Frame> void require_result(Frame* frame) {
    // Saved before it is overwritten; apply_last puts it back for the part whose result the caller
    // sees.
    frame->result_expected = exec.modes.result_expected;
    exec.modes.result_expected = 1;
}

// The last component runs after the frame is gone: its result is the composition's.
action apply_last(held function, word result_expected) {
    // The function must come with a reference of its own, since dropping the frame can release the
    // cell it was read from. The arguments are evaluated before the drop, so callers may read them
    // from the frame.
    reg.function = function;
    exec.modes.result_expected = std::uint8_t(result_expected);
    si_drop_top();
    return exec_apply_function(false);
}

action apply(held function) {
    reg.function = function;
    return exec_apply_function(false);
}

train_frame* train() { return si_top<train_frame>(); }
code_cell* tines() { return train()->cell.as<code_cell>(); }

action train_atop() {
    if (train()->state == 0) {
        // Set before the call: if the call has to be left, op_train_resume enters here again, and
        // state 1 sends it on to the answer in the result register.
        train()->state = 1;
        require_result(train());
        PASS_ON(apply(pock_share(tines()->code)));
    }
    reg.right.take(reg.result);
    return apply_last(pock_share(tines()->left), train()->result_expected);
}

action train_fork() {
    if (train()->state == 0) {
        // Kept for f, because h is called first with the same arguments. In 3 (+×-) 2, h gives 3-2
        // = 1 and f gives 3+2 = 5; then g gets 5 on the left and 1 on the right, which makes 5.
        train()->left = pock_share(reg.left.value);
        train()->right = pock_share(reg.right.value);
        train()->state = 1;
        require_result(train());
        PASS_ON(apply(pock_share(tines()->right)));
    }
    if (train()->state == 1) {
        // Put away before f runs, as f answers in the same register.
        train()->right_result = reg.result.give();
        train()->state = 2;
        // This is the last use of the arguments, so they move out of the frame instead of being
        // shared.
        reg.left.take(train()->left);
        reg.right.take(train()->right);
        PASS_ON(apply(pock_share(tines()->left)));
    }
    reg.left.take(reg.result);
    reg.right.take(train()->right_result);
    return apply_last(pock_share(tines()->code), train()->result_expected);
}

action train_fork_array() {
    if (train()->state == 0) {
        train()->state = 1;
        require_result(train());
        PASS_ON(apply(pock_share(tines()->right)));
    }
    reg.right.take(reg.result);
    // Shared and not taken: the array belongs to the cell, which may be applied again.
    reg.left.share(tines()->left);
    return apply_last(pock_share(tines()->code), train()->result_expected);
}

} // namespace

action op_train_resume() {
    // The cell alone decides, on the first entry and on later ones alike. Without a right part it
    // is f g; with a function on the left, f g h; otherwise the left part is an array that becomes
    // the left argument of g.
    if (tines()->right.empty()) return train_atop();
    return exec_is_function(tines()->left) ? train_fork() : train_fork_array();
}

action op_train_start() {
    const code_cell* const cell = reg.function.as<code_cell>();
    if (cell->right.empty() ? op_atop_fast(cell->left, cell->code) : op_fork_fast(cell->left, cell->code, cell->right))
        return action::act_none;
    // Nothing here sets the state: the steps rely on a new frame having 0 there.
    auto frame = pock_push_frame<train_frame>(op_train_entry);
    frame->cell = std::exchange(reg.function, held{});
    return op_train_resume();
}

void op_train_go_on(bool right_is_there) {
    const auto frame = pock_push_frame<train_frame>(op_train_entry);
    frame->cell = std::exchange(reg.function, held{});
    require_result(frame);
    // At 2 the right part has answered and the left one is running; at 1 the right part itself is
    // running. The next answer then meets the step that expects it.
    frame->state = right_is_there ? 2 : 1;
    if (right_is_there) {
        frame->right_result = reg.result.give();
    } else if (!tines()->right.empty() && exec_is_function(tines()->left)) {
        // Kept just for a fork with a function on the left, which has yet to be called with them.
        frame->left = reg.left.give();
        frame->right = reg.right.give();
    }
}

void op_rank_atop_go_on() {
    const auto frame = pock_push_frame<atop_frame>(token::rank_operator);
    frame->function = pock_share(reg.function.as<code_cell>()->left);
    require_result(frame);
}

action op_rank_atop_start() {
    const code_cell* cell = reg.function.as<code_cell>();
    if (!exec_is_function(cell->right)) return op_rank_start();
    if (cell->left.empty()) err_signal(err::syntax);
    if (op_atop_fast(cell->left, cell->right)) return action::act_none;
    op_rank_atop_go_on();
    // The frame already holds f. The right function gets its own reference before that of the cell
    // is released, which may be the last one.
    held cell_reference = std::exchange(reg.function, pock_share(reg.function.as<code_cell>()->right));
    pock_release(cell_reference);
    PASS_ON(exec_apply_function(false));
    return op_rank_atop_resume();
}

action op_rank_atop_resume() {
    if (si_top<slots_frame>()->slots == 0) return op_rank_finish(); // a frame of f⍤k; one of f⍤g holds f
    reg.right.take(reg.result);
    const auto frame = si_top<atop_frame>();
    return apply_last(std::exchange(frame->function, held{}), frame->result_expected);
}

action op_over_start() {
    if (reg.function.as<code_cell>()->left.empty()) err_signal(err::syntax);
    auto frame = pock_push_frame<over_frame>(token::over);
    // Read again after the push, which allocates and may move the cell.
    const code_cell* cell = reg.function.as<code_cell>();
    frame->outer = pock_share(cell->left);
    frame->inner = pock_share(cell->right);
    frame->left = reg.left.give();
    require_result(frame);
    pock_release(reg.function);
    frame = si_top<over_frame>();
    // The left argument has gone into the frame, so g gets the right one alone. Without a left
    // argument this is the last application of g, and the emptied inner tells op_over_continue so.
    PASS_ON(apply(frame->left.empty() ? std::exchange(frame->inner, held{}) : pock_share(frame->inner)));
    return op_over_continue();
}

void op_over_go_on(bool right_is_there) {
    const auto frame = pock_push_frame<over_frame>(token::over);
    const code_cell* const cell = reg.function.as<code_cell>();
    frame->outer = pock_share(cell->left);
    require_result(frame);
    // If g ⍵ is there, inner stays empty and the next answer counts as g ⍺. If there is no left
    // argument either, right_result stays empty too, and the next answer goes to f alone.
    if (right_is_there) {
        frame->right_result = reg.result.give();
    } else if (!reg.left.empty()) {
        frame->inner = pock_share(cell->right);
        frame->left = reg.left.give();
    }
    pock_release(reg.function);
}

action op_over_continue() {
    // Not called here: each frame() below looks up the top of the stack anew, because the frame
    // may move during a call.
    auto frame = si_top<over_frame>;
    if (!frame()->inner.empty()) { // g ⍵ is there; now g ⍺
        // In ¯3 +⍥| 4 this first answer is 4. It waits here while g turns the left argument into
        // 3; f then gets 3 on the left and 4 on the right, which makes 7.
        frame()->right_result = reg.result.give();
        reg.right.take(frame()->left);
        PASS_ON(apply(std::exchange(frame()->inner, held{})));
    }
    if (frame()->right_result.empty()) {
        reg.right.take(reg.result);
    } else {
        reg.left.take(reg.result);
        reg.right.take(frame()->right_result);
    }
    return apply_last(std::exchange(frame()->outer, held{}), frame()->result_expected);
}

} // namespace zalvor
