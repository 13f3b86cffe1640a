// Trains and compositions that call defined functions. They are called like functions: for each kind there is a routine
// that applies the parts in turn. It has no names, so what it calls sees those of its caller.
#include "core/bytecode/arrays/bc_functions.h"
#include "core/bytecode/bc_machine.h"
#include "core/parse.h"
#include "operators/op.h"
#include "operators/train.h"

#include <array>

namespace zalvor {

namespace {

enum part : std::uint16_t { left_part, middle_part, right_part };
held part_of(const code_cell* cell, unsigned which) {
    static constexpr std::array places{&code_cell::left, &code_cell::code, &code_cell::right};
    return exec_unwrapped(cell->*places[which]);
}

namespace compositions {

// Their windows.
constexpr bc_cell function = bc_window::first_free, first = function + 1, second = first + 1;
constexpr bc_operand none{}, x_answer{first, false}, y_answer{second, false};
constexpr bc_operand omega{bc_window::omega, false}, alpha{bc_window::alpha, false}; // for the last time
constexpr bc_operand kept(bc_operand o) { return {o.cell, true}; }

constexpr bc_instruction fetch(part which, bc_cell to = function) {
    bc_instruction in{bc_op::part};
    in.function = which;
    in.to = to;
    return in;
}
constexpr bc_instruction apply(bc_operand x, bc_operand y, bc_cell to = second) { // the function fetched right before
    bc_instruction in{bc_op::call};
    in.x = x;
    in.y = y;
    in.f = {function, false};
    in.to = to;
    return in;
}
constexpr bc_instruction apply_last(bc_operand x, bc_operand y) {
    bc_instruction in = apply(x, y);
    in.wanted = bc_wanted::as_by_caller;
    return in;
}
constexpr bc_instruction copy_omega(bc_cell to) {
    bc_instruction in{bc_op::copy};
    in.y = kept(omega);
    in.to = to;
    return in;
}
constexpr bc_instruction answer() {
    bc_instruction in{bc_op::result};
    in.y = y_answer;
    return in;
}

template <std::size_t steps> struct composition {
    std::array<bc_instruction, steps> code;
    bc_routine routine{.program = nullptr, .entry = code.data(), .cells = second + 1, .direct = true, .composes = true};
};

// x is none where there is no left argument.
constexpr auto fork(bc_operand x) {
    return std::array{fetch(right_part),  apply(kept(x), kept(omega)),    fetch(left_part), apply(x, omega, first),
                      fetch(middle_part), apply_last(x_answer, y_answer), answer()};
}
constexpr auto fork_with_array(bc_operand x) {
    return std::array{
        fetch(right_part), apply(x, omega), fetch(left_part, first), fetch(middle_part), apply_last(x_answer, y_answer),
        answer()};
}
constexpr auto atop(bc_operand x, part last) {
    return std::array{fetch(last), apply(x, omega), fetch(left_part), apply_last(none, y_answer), answer()};
}

// By whether there is a left argument.
constinit composition<7> forks[]{{fork(none)}, {fork(alpha)}};
constinit composition<6> forks_with_array[]{{fork_with_array(none)}, {fork_with_array(alpha)}};
constinit composition<5> atops[]{{atop(none, middle_part)}, {atop(alpha, middle_part)}};
constinit composition<5> atops_by_operator[]{{atop(none, right_part)}, {atop(alpha, right_part)}};
constinit composition<4> commuted_alone{{copy_omega(first), fetch(left_part), apply_last(x_answer, omega), answer()}};
constinit composition<3> commuted{{fetch(left_part), apply_last(omega, alpha), answer()}};
constinit composition<5> beside{
    {fetch(right_part), apply(none, omega), fetch(left_part), apply_last(alpha, y_answer), answer()}};
constinit composition<7> over{{fetch(right_part), apply(none, omega), fetch(right_part), apply(none, alpha, first),
                               fetch(left_part), apply_last(x_answer, y_answer), answer()}};
constinit composition<4> bound_left{
    {fetch(left_part, first), fetch(right_part), apply_last(x_answer, omega), answer()}};
constinit composition<4> bound_right{
    {fetch(right_part, second), fetch(left_part), apply_last(omega, y_answer), answer()}};

} // namespace compositions

const bc_routine* routine_of_jot(const code_cell* cell, bool dyadic) {
    using namespace compositions;
    const bool left_function = exec_is_function(cell->left), right_function = exec_is_function(cell->right);
    if (left_function && right_function) return dyadic ? &beside.routine : &atops_by_operator[0].routine;
    if (dyadic || !(left_function || right_function)) return nullptr;
    return left_function ? &bound_right.routine : &bound_left.routine;
}

const bc_routine* routine_of(const code_cell* cell, bool dyadic) {
    using namespace compositions;
    if (cell->type & code_cell::train) {
        if (cell->right.empty()) return &atops[dyadic].routine;
        return exec_is_function(cell->left) ? &forks[dyadic].routine : &forks_with_array[dyadic].routine;
    }
    switch (cell->code.bits) {
    case token::commute:
        if (!exec_is_function(cell->left)) return nullptr;
        return dyadic ? &commuted.routine : &commuted_alone.routine;
    case token::jot: return routine_of_jot(cell, dyadic);
    case token::over: return dyadic ? &over.routine : &atops_by_operator[0].routine;
    case token::rank_operator: return exec_is_function(cell->right) ? &atops_by_operator[dyadic].routine : nullptr;
    default: return nullptr;
    }
}

bool is_apply(const bc_instruction* in) { return in->op == bc_op::call; }
bool is_last(const bc_instruction* call) { return call[1].op == bc_op::result; }

// Without a call an operator does it all at once, and better.
bool calls_without_frames(const bc_routine* routine, const code_cell* cell) {
    bool calls = false;
    for (const bc_instruction* in = routine->entry; in->op != bc_op::result; ++in) {
        if (!is_apply(in)) continue;
        const held function = part_of(cell, in[-1].function);
        if (function.empty()) return false;
        if (bc_is_pure(function)) continue;
        if (!bc_callee(in, function)) return false;
        calls = true;
    }
    return calls;
}

// The composition in the function register.
void let_wait(const code_cell* cell, bool right_is_there) {
    if (cell->type & code_cell::train) return op_train_go_on(right_is_there);
    if (cell->code.bits == token::over) return op_over_go_on(right_is_there);
    if (cell->code.bits == token::rank_operator) return op_rank_atop_go_on();
    op_jot_go_on();
}

} // namespace

const bc_routine* bc_composition(const bc_instruction* call, held function) {
    constexpr unsigned deepest = 6;
    static unsigned depth = 0;
    if (depth == deepest || !function.is(pocket_class::code_cell)) return nullptr;
    const auto cell = function.as<code_cell>();
    const bc_routine* const routine = routine_of(cell, call->x.present());
    if (!routine) return nullptr;
    ++depth;
    const bool runs = calls_without_frames(routine, cell);
    --depth;
    return runs ? routine : nullptr;
}

held bc_last_part(const bc_routine* routine, held function) {
    const bc_instruction* in = routine->entry;
    while (!(is_apply(in) && is_last(in))) ++in;
    return part_of(function.as<code_cell>(), in[-1].function);
}

void bc_fetch_part(const bc_instruction* in, const bc_activation* a) {
    const held part = part_of(exec_unwrapped(a->called->boxed()).as<code_cell>(), in->function);
    const bool is_array = part.is_pocket() && part->is_array();
    a->window[in->to] = is_array ? bc_read(part.get()) : bc_value::of(pock_share(part));
}

// Its frame comes to wait while this part of it runs, whose function and arguments are then in their registers.
void bc_stand_in_composition(const bc_activation* a, const bc_instruction* at) {
    const auto give = [&](slot& s, bc_operand o) { s.set(bc_box(bc_share(a->window[o.cell]))); };
    using namespace compositions;
    const bool begins = at == a->routine->entry, right_is_there = at->to == first;
    held composition = pock_share(exec_unwrapped(a->called->boxed()));
    std::swap(reg.function, composition);
    pock_release(composition);
    if (begins || !is_last(at)) {
        give(reg.left, alpha);
        give(reg.right, omega);
    }
    if (begins) return;
    if (!is_last(at)) {
        if (right_is_there) give(reg.result, y_answer);
        let_wait(reg.function.as<code_cell>(), right_is_there);
    }
    give(reg.left, at->x);
    give(reg.right, at->y);
    held part = pock_share(a->window[at->f.cell].boxed());
    std::swap(reg.function, part);
    pock_release(part);
}

} // namespace zalvor
