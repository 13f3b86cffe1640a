// A function that is called again and again, by ¨ ⌸ ⍣ or /: its answers, and when they are complete.
//
// Those of ¨ are collected as the numbers that most of them are: whole ones, or floats. The first that is neither, or
// none at all, makes the collection an array of pockets.
//
// The instructions stand side by side, and these routines count on that:
//
//     f¨                  each_begin, call, each_next
//     f⍣n                 power_begin, call, power_next
//     f⍣g                 call of f, call of g, until_next
//     f/                  reduce_begin, call, reduce_next
//     f\                  each_begin, beginning, call, power_next, each_next
//     f.g                 those of g¨, then those of f/
//     f⌸ f⍤k ∘.f 2 f/     cells_begin, each_begin, call, each_next, cells_end
#include "arrays/nest.h"
#include "core/bytecode/arrays/bc_apply.h"
#include "core/bytecode/arrays/bc_functions.h"
#include "core/bytecode/arrays/bc_items.h"
#include "core/bytecode/bc_machine.h"
#include "memory/heap/mapped.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "operators/fast/formula.h"
#include "operators/key/key.h"
#include "operators/op.h"

namespace zalvor {

namespace {

using enum element_type;

unsigned rank_of(bc_value v) { return v.is_pocket() ? v->rank() : 0; }

void collect_as_floats(bc_value& answers, word so_far) {
    temp_entry whole{std::exchange(answers, bc_none).boxed()};
    temp_entry floats;
    pock_new_like(floats, float64, whole);
    std::copy_n(whole->data<std::int32_t>(), so_far, floats->data<double>());
    answers = bc_value::of(floats.give());
}

// False: the answer is no number, or the others are not.
bool collect_number(bc_value& answers, word index, bc_value answer) {
    if (!answer.is_number() || answers->is_nested()) return false;
    if (!answer.is_whole() && answers->element() == int32) collect_as_floats(answers, index);
    if (answers->element() == int32)
        answers->data<std::int32_t>()[index] = std::int32_t(answer.integer());
    else
        answers->data<double>()[index] = answer.real();
    return true;
}

// An argument's item that needs no new pocket; none: it needs one.
bc_value item_at_hand(bc_value array, word index) {
    if (array.is_number() || array.empty()) return array;
    if (!array->is_array()) return bc_none;
    if (array->item_count() == 1) index = 0;
    return array->is_nested() ? bc_read(array->items()[index].get()) : bc_number_at(array.get(), array->data(), index);
}

// For fewer items it doesn't pay to hand over to an operator that takes them all at once.
constexpr word many = 40;

// What an operator's call leads to, unless that needs a frame or is the routine itself.
const bc_routine* callee_of(const bc_instruction* call, const bc_activation* a) {
    if (call->op != bc_op::call_inner) return bc_callee(call, a->window[call->f.cell].boxed());
    return call->flag ? nullptr : &a->routine->program->routines[call->target];
}

// In which the callee looks up its variables; empty: it is no direct function.
held names_of_callee(const bc_instruction* call, const bc_activation* a) {
    if (call->op == bc_op::call_inner) return a->names;
    const held function = bc_unbound(a->window[call->f.cell].boxed()).function;
    return is_dfn(function) ? function.as<dfn_frame>()->names : held{};
}

// Whether the callee only reckons with single numbers. The operator takes all items at once then.
bool only_reckons(const bc_instruction* call, const bc_activation* a) {
    const bc_routine* const routine = callee_of(call, a);
    if (!routine) return false;
    const held names = names_of_callee(call, a);
    const auto reckons = [](const bc_instruction& in) {
        const bool has_vector = in.constant.is_pocket();
        return in.op >= bc_op::add && in.op <= bc_op::scalar && op_reckons(in.function) && !has_vector;
    };
    const auto reads_number = [=](const bc_instruction& in) {
        if (in.op != bc_op::variable || names.empty()) return false;
        const held value = (*names.as<pocket_list>())[in.name].as<symtab_entry>()->value;
        return value.is_pocket() && bc_number_in(value.get()).is_number();
    };
    const auto is_short_form = [](const bc_instruction& in) {
        return in.op == bc_op::short_function || in.op == bc_op::short_sum;
    };
    const bc_instruction* in = routine->entry;
    while (is_short_form(*in) || reckons(*in) || reads_number(*in)) ++in;
    if (in->op == bc_op::need_value) ++in;
    return in->op == bc_op::result && !in->flag;
}

bool has_numbers(bc_value v) { return v.is_number() || (v->is_plain() && v->element() <= float64); }

// Whether a routine is {⍺,⍵}, or {⍺,x,⍵} with a constant. The operator joins all items at once then.
bool joins_arguments(const bc_routine* routine) {
    const bc_instruction* in = routine->entry;
    bc_cell behind = bc_window::omega;
    const auto joins = [&] {
        return in->op == bc_op::primitive && in->function == token::comma && in->y.cell == behind;
    };
    const bc_cell constant = in->op == bc_op::literal ? in++->to : bc_cell(bc_window::constant);
    if (joins() && in->x.cell == constant) behind = in++->to;
    if (in->op == bc_op::need_value) ++in;
    return joins() && in->x.cell == bc_window::alpha && in[1].op == bc_op::result && in[1].y.cell == in->to;
}

} // namespace

std::optional<bc_next_arguments> bc_next_call(const bc_activation* callee, bc_operand answer) {
    const bc_instruction* const call = callee->call;
    if (bc_is_until(call->repeated)) return {};
    bc_value* const window = callee[-1].window;
    bc_value& count = window[call->counter()];
    const bc_value left = window[call->x.cell], right = window[call->y.cell], value = callee->window[answer.cell];
    if (value.empty()) return {};
    if (call->repeated == bc_repeated::power) {
        if (count.integer() <= 1) return {};
        count = bc_value::whole(std::int32_t(count.integer() - 1));
        return bc_next_arguments{bc_share(left), bc_take(callee->window, answer)};
    }
    if (call->repeated == bc_repeated::reduce) {
        if (count.integer() <= 1) return {};
        const bc_value item = item_at_hand(right, word(count.integer() - 2));
        if (item.empty()) return {};
        count = bc_value::whole(std::int32_t(count.integer() - 1));
        return bc_next_arguments{item, bc_take(callee->window, answer)};
    }
    bc_value& answers = window[call->to];
    const word index = word(count.integer());
    const bool fits = answers->is_nested() ? value.is_pocket()
                                           : value.is_whole() || (value.is_number() && answers->element() == float64);
    if (!fits || index + 1 >= answers->item_count()) return {};
    const bc_next_arguments next{item_at_hand(left, index + 1), item_at_hand(right, index + 1)};
    if (next.right.empty() || next.left.empty() != left.empty()) {
        bc_value given_up[] = {next.left, next.right};
        std::ranges::for_each(given_up, bc_release);
        return {};
    }
    if (value.is_pocket())
        answers->items()[index] = bc_take(callee->window, answer).boxed();
    else
        collect_number(answers, index, value);
    count = bc_value::whole(std::int32_t(index + 1));
    return next;
}

void bc_nest_answers(bc_value& answers, word so_far) {
    if (answers->is_nested()) return;
    const temp_entry numbers{std::exchange(answers, bc_none).boxed()};
    answers = bc_value::of(op_nested_like(numbers));
    for (word i = 0; i < so_far; ++i) {
        const held item = bc_box(bc_number_at(numbers.get(), numbers->data(), i));
        answers->items()[i] = item;
    }
}

bool bc_begin_each(const bc_instruction* in, const bc_activation* a) {
    bc_value* const window = a->window;
    const bc_value x = window[in->x.cell], y = window[in->y.cell];
    if (!y.is_array() || (in->x.present() && !x.is_array())) return false;
    const bc_value shaped = rank_of(y) == 0 && in->x.present() ? x : y;
    if (in->flag && (rank_of(shaped) != 1 || !a->wanted)) return false; // f\ and f.g: each call has to answer
    if (rank_of(shaped) == 0 || shaped->item_count() - 1 >= INT32_MAX) return false;
    if (rank_of(x) != 0 &&
        (x->rank() != shaped->rank() || !std::equal(x->shape(), x->shape() + x->rank(), shaped->shape())))
        return false;
    if (shaped->item_count() > many && has_numbers(y) && (x.empty() || has_numbers(x)) && only_reckons(in + 1, a))
        return false;
    const temp_entry model{pock_share(shaped.boxed())};
    temp_entry answers;
    pock_new_like(answers, int32, model);
    window[in->to] = bc_value::of(answers.give());
    window[in->counter()] = bc_value::whole(0);
    return true;
}

bool bc_next_of_each(const bc_instruction* in, bc_value* window, bool wanted) {
    bc_value &answers = window[in->to], &answer = window[in->latest()];
    const word index = word(window[in->counter()].integer());
    if (!collect_number(answers, index, answer)) {
        bc_nest_answers(answers, index);
        const held boxed = bc_box(std::exchange(answer, bc_none));
        answers->items()[index] = boxed;
    }
    window[in->counter()] = bc_value::whole(std::int32_t(index + 1));
    if (index + 1 < answers->item_count()) return true;
    for (const bc_operand operand : {in->x, in->y, in->f}) bc_done_with(window, operand);
    reg.result.value = std::exchange(answers, bc_none).boxed();
    if (reg.result->is_nested())
        op_finish_items(wanted);
    else
        pock_squeeze_slot(reg.result);
    window[in->to] = bc_value::of(reg.result.give());
    return false;
}

namespace {

unsigned axis_of_neighbours(const bc_activation* a, const pocket* array) {
    return bc_composed(a).as<code_cell>()->code == held::immediate(token::slash) ? array->rank() - 1 : 0;
}

// The arguments are in their registers, and then what the function meets. True: the result is there already.
bool begin_cells(const bc_instruction* in, const bc_activation* a) {
    const held function = a->window[in->f.cell].boxed();
    if (in->function == token::rank_operator) return op_rank_begin(function, bc_composed(a).as<code_cell>()->right);
    if (in->function == token::key) return op_key_begin(function);
    if (in->function == token::product_dot)
        op_outer_begin();
    else
        op_neighbours_begin(axis_of_neighbours(a, reg.right.get()));
    return false;
}

// For 2 f/ and ¯2 f/. Longer windows call f in another order.
bool has_neighbours(const bc_activation* a, bc_value size, bc_value y) {
    return size.is_whole() && std::abs(size.integer()) == 2 && rank_of(y) != 0 &&
           y->shape()[axis_of_neighbours(a, y.boxed().get())] >= 2;
}

} // namespace

bool bc_begin_cells(const bc_instruction* in, const bc_activation* a) {
    bc_value* const window = a->window;
    const bc_instruction* const call = in + 2;
    const bc_value x = window[in->x.cell], y = window[in->y.cell];
    const held function = window[in->f.cell].boxed();
    if (!y.is_array() || (in->x.present() && !x.is_array())) return false;
    if (in->function == token::slash && !has_neighbours(a, x, y)) return false;
    const bool by_key = in->function == token::key;
    if (by_key && !op_key_knows(function) && !bc_is_pure(function) && !bc_callee(call, function)) return false;
    reg.right.value = bc_box(bc_share(y));
    reg.left.value = bc_box(bc_share(window[in->x.cell]));
    const bool complete = begin_cells(in, a);
    map_meet_lost_page();
    const bool is_empty = !complete && reg.right->item_count() == 0; // it has to be called once all the same
    window[in->counter()] = complete ? bc_none : bc_value::whole(0);
    if (complete) {
        window[in->to] = bc_unbox(reg.result.give());
    } else if (!is_empty) {
        if (call->x.present()) window[call->x.cell] = bc_value::of(reg.left.give());
        window[call->y.cell] = bc_value::of(reg.right.give());
    }
    reg.left.release();
    reg.right.release();
    return !is_empty;
}

void bc_end_cells(const bc_instruction* in, bc_value* window) {
    bc_value& answers = window[in->to];
    const bool were_collected = !window[in->counter()].empty();
    const bool mixes = in->function == token::rank_operator || in->function == token::key;
    if (were_collected && !answers.empty() && mixes) {
        reg.right.value = std::exchange(answers, bc_none).boxed();
        prim_mix();
        reg.right.release();
        answers = bc_unbox(reg.result.give());
    }
    for (const bc_operand operand : {in->x, in->y, in->f}) bc_done_with(window, operand);
}

bool bc_begin_power(const bc_instruction* in, const bc_activation* a) {
    const bc_value times = bc_peek(a->window, a->routine->program->lists[in->list]), y = a->window[in->y.cell];
    // When nobody wants the result, the last call may go without an answer, but no other. All are made by the same
    // instruction, so this declines then, and so does f/.
    const bool wanted = in->wanted == bc_wanted::yes || a->wanted;
    if (!times.is_whole() || times.integer() < 1 || y.empty() || !wanted) return false;
    a->window[in->counter()] = times; // the calls that are still to come
    a->window[in->latest()] = bc_share(y);
    return true;
}

namespace {

void take_reduction(const bc_instruction* in, bc_value* window) { // what f/ has come to
    for (const bc_operand operand : {in->y, in->f}) bc_done_with(window, operand);
    bc_value& latest = window[in->latest()];
    if (latest.is_number()) {
        window[in->to] = std::exchange(latest, bc_none);
        return;
    }
    reg.result.set(pock_new(nested, 0, 1));
    reg.result->items()[0] = std::exchange(latest, bc_none).boxed();
    op_finish_items(true);
    window[in->to] = bc_unbox(reg.result.give());
}

} // namespace

bool bc_begin_reduce(const bc_instruction* in, const bc_activation* a) {
    bc_value* const window = a->window;
    window[in->counter()] = bc_none;
    if (in->f.present() && !bc_callee(in + 1, window[in->f.cell].boxed())) {
        held reduction = op_new_code_cell(held::immediate(in->function));
        reduction.as<code_cell>()->left = pock_share(window[in->f.cell].boxed());
        if (bc_is_pure(reduction)) return bc_apply_pure(in, window, reduction);
        pock_release(reduction);
        return false;
    }
    const bc_value y = window[in->y.cell];
    const bool wanted = in->wanted == bc_wanted::yes || a->wanted;
    if (!wanted || !y.is_pocket() || !y->is_array() || y->rank() != 1) return false;
    const word items = y->shape()[0];
    if (items == 0 || items > INT32_MAX) return false;
    if (items == 1) {
        window[in->latest()] = bc_item(window[in->y.cell], 0);
        take_reduction(in, window);
        return true;
    }
    if (items > many)
        if (const bc_routine* const callee = callee_of(in + 1, a); callee && joins_arguments(callee)) return false;
    window[in->latest()] = bc_item(window[in->y.cell], items - 1);
    window[in->counter()] = bc_value::whole(std::int32_t(items - 1));
    return true;
}

bool bc_next_of_reduce(const bc_instruction* in, const bc_activation* a) {
    bc_value& to_come = a->window[in->counter()];
    to_come = bc_value::whole(std::int32_t(to_come.integer() - 1));
    if (to_come.integer() != 0) return true;
    take_reduction(in, a->window);
    return false;
}

// f\y reduces each beginning of y: if y is 1 2 3, these are 1, then 1 2, then 1 2 3.
bool bc_begin_beginning(const bc_instruction* in, bc_value* window) {
    const bc_instruction& next = in[3];
    const bc_value before = window[next.counter()];
    const bc_value item = bc_item(window[in->y.cell], word(before.integer()));
    window[in->counter()] = before;
    window[before.integer() == 0 ? in->to : in->latest()] = item;
    return before.integer() != 0;
}

bool bc_next_of_power(const bc_instruction* in, const bc_activation* a) {
    bc_value& to_come = a->window[in->counter()];
    to_come = bc_value::whole(std::int32_t(to_come.integer() - 1));
    if (to_come.integer() != 0) return true;
    for (const bc_operand operand : {in->x, in->y, in->f}) bc_done_with(a->window, operand);
    a->window[in->to] = std::exchange(a->window[in->latest()], bc_none);
    return false;
}

} // namespace zalvor
