// f⍣n and f⍣g.
#include "codes/messages/general_messages.h"
#include "core/cells/resolve.h"
#include "core/doors/bytecode.h"
#include "core/parse.h"
#include "core/safepoint.h"
#include "memory/heap/long_work.h"
#include "memory/values/acc.h"
#include "memory/values/pockutil.h"
#include "operators/inverse.h"
#include "operators/op.h"

namespace zalvor {

namespace {

power_frame* frame() { return si_top<power_frame>(); }

void push_frame() {
    auto f = pock_push_frame<power_frame>(token::power_operator);
    f->cell = std::exchange(reg.function, held{});
    f->left = reg.left.give();
    f->state = power_frame::apply_function;
    f->result_expected = exec.modes.result_expected;
}

std::int32_t count_operand() {
    temp_entry count{pock_share(reg.function.as<code_cell>()->right)};
    if (!count->is_numeric()) err_signal(err::domain);
    if (count->rank() != 0) err_signal(err::rank);
    local_acc reader(count, value_type::signed64);
    reader.next();
    // 2147483648 would come back from the narrower type as ¯2147483648, so it signals a limit
    // error.
    if (reader.int64 != std::int32_t(reader.int64)) err_signal(err::limit);
    return std::int32_t(reader.int64);
}

// f⍣¯1 becomes what is applied several times.
void repeat_inverse() {
    // f⍣¯3 turns into (f⍣¯1)⍣3: each pass applies the inner cell, which comes to op_power_start
    // with ¯1 and so to op_inverse. The outer cell gets no count here, since op_power_start puts
    // it into the frame.
    temp_entry once{pock_from_int(-1)};
    temp_entry inverse{op_new_code_cell(held::immediate(token::power_operator))};
    inverse.value.as<code_cell>()->left = pock_share(reg.function.as<code_cell>()->left);
    inverse.value.as<code_cell>()->right = once.give();
    code_cell* const repeated = op_new_code_cell(held::immediate(token::power_operator));
    repeated->left = inverse.give();
    held old = std::exchange(reg.function, held(repeated));
    pock_release(old);
}

// A primitive operand passes no safe point, and there may be no end of it: now and then other threads get their turn.
action apply_operand() {
    // count_down lowers `remaining` first, so f⍣513 is the shortest that can meet 512 here, in its
    // first pass.
    constexpr word passes_in_one_go = 1024;
    // Half way, since `remaining` is 0 in the last pass of every f⍣n, however short.
    if (frame()->remaining % passes_in_one_go == passes_in_one_go / 2 && rt_attention.raised())
        return exec_safe_point(action::act_apply_then_resume);
    return exec_apply_function(false);
}

void load_operand() { // of a count, with its left argument
    reg.left.share(frame()->left);
    reg.function = pock_share(frame()->cell.as<code_cell>()->left);
    // Every pass but the last must give a result, since the next one takes it as its argument; the
    // last one only if the caller wants it.
    exec.modes.result_expected = frame()->remaining != 0 || frame()->result_expected;
}

// The function may have run so often by now that it is hot: it gets bytecode, which repeats it without frames.
constexpr word passes_between = 32;
// Asked before `remaining` is lowered: f⍣100 may change over at 96, 64 and 32.
bool may_go_without_frames() {
    return frame()->remaining > 1 && frame()->remaining % passes_between == 0 && frame()->result_expected;
}

// Whenever the loop begins, reg.result holds the value so far. At first that is the right
// argument, which no function has given, hence `function_done` is false; op_power_resume enters
// with true. f⍣2 lowers `remaining` from 2 to 1 and applies f, from 1 to 0 and applies f again,
// then finds 0 and stops.
action count_down(bool function_done) {
    for (;; function_done = true) {
        if (function_done && exec.modes.result_expected && reg.result.empty()) err_signal(err::value);
        if (may_go_without_frames()) PASS_ON(bc_try_power());
        if (frame()->remaining-- == 0) break;
        ws_work_on();
        reg.right.take(reg.result);
        load_operand();
        PASS_ON(apply_operand());
    }
    exec.modes.result_expected = std::uint8_t(frame()->result_expected);
    si_drop_top();
    return action::act_none;
}

bool test_holds() {
    temp_entry answer;
    answer.take(reg.result);
    if (answer.empty()) err_signal(err::value, why::right_operand_no_result);
    if (!answer->is_array() || answer->item_count() != 1) err_signal(err::length);
    local_acc reader(answer, value_type::boolean, why::right_operand_not_boolean);
    reader.next();
    return reader.boolean;
}

void load_function() { // of f⍣g
    reg.right.share(frame()->current);
    reg.left.share(frame()->left);
    reg.function = pock_share(frame()->cell.as<code_cell>()->left);
    frame()->state = power_frame::take_answer;
}

// g gets the newest value on the left and the one before it on the right, but not the left
// argument of f. Both are shared, since the frame needs them whatever g answers.
void load_test() {
    reg.left.share(frame()->latest);
    reg.right.share(frame()->current);
    reg.function = pock_share(frame()->cell.as<code_cell>()->right);
    frame()->state = power_frame::take_test;
}

// Both functions may have become hot since.
bool may_repeat_without_frames() { return frame()->remaining % passes_between == 0; }

// The state is in the frame before either function is called, so op_power_resume can enter here
// again and go on at the right step. {⌊⍵÷2}⍣= 5 goes through 2, 1, 0 and 0, and stops because 0=0.
action repeat_until() {
    exec.modes.result_expected = 1;
    const auto next = [] { return frame()->state; };
    for (;;) {
        if (next() == power_frame::apply_function && may_repeat_without_frames()) PASS_ON(bc_try_until());
        if (next() == power_frame::apply_function) {
            load_function();
            --frame()->remaining;
            PASS_ON(apply_operand());
        }
        if (next() == power_frame::take_answer) {
            if (reg.result.empty()) err_signal(err::value);
            frame()->latest = reg.result.give();
            load_test();
            PASS_ON(exec_apply_function(false));
        }
        if (next() == power_frame::finished) break; // bc_try_until has done the rest
        // If this has to be resumed, the state is still take_test, so g isn't called a second
        // time.
        PASS_ON(exec_resolve_register(reg.result, action::act_resume_operator));
        if (test_holds()) break;
        ws_work_on();
        pock_release(frame()->current);
        // The reference moves, which leaves `latest` empty: the next answer is written over it
        // without a release.
        frame()->current = std::exchange(frame()->latest, held{});
        frame()->state = power_frame::apply_function;
    }
    reg.result.take(frame()->latest);
    exec.modes.result_expected = std::uint8_t(frame()->result_expected);
    si_drop_top();
    return action::act_none;
}

} // namespace

action op_power_start() {
    const code_cell* cell = reg.function.as<code_cell>();
    if (cell->left.empty()) err_signal(err::syntax);
    if (exec_is_function(cell->right)) {
        push_frame();
        frame()->current = reg.right.give();
        return repeat_until();
    }
    const std::int32_t count = count_operand();
    if (count == -1) return op_inverse();
    if (count < 0) repeat_inverse();
    if (count == 1) {
        // Counted before the cell is released, which may hold the last reference to it.
        held function = pock_share(reg.function.as<code_cell>()->left);
        std::swap(reg.function, function);
        pock_release(function);
        return exec_apply_function(false);
    }
    reg.result.take(reg.right);
    if (count == 0) return action::act_none;
    push_frame();
    // Widened first, since ¯2147483648 has no positive counterpart in 32 bits.
    frame()->remaining = word(std::abs(std::int64_t(count)));
    return count_down(false);
}

// Loads a pass without applying it; `remaining` counts the passes that follow that one. The
// argument must already be in reg.right, and op_power_resume goes on from the result.
void op_power_go_on(word remaining) {
    push_frame();
    frame()->remaining = remaining;
    load_operand();
}

// With `test`, reg.result holds the newest answer of f, which g has yet to judge. Without it
// reg.result must be empty, since repeat_until overwrites `latest` without a release.
void op_power_go_on_until(bool test) {
    push_frame();
    frame()->current = reg.right.give();
    frame()->latest = reg.result.give();
    exec.modes.result_expected = 1;
    test ? load_test() : load_function();
}

action op_power_resume() {
    if (exec_is_function(frame()->cell.as<code_cell>()->right)) return repeat_until();
    return count_down(true);
}

} // namespace zalvor
