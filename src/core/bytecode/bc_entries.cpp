// The ways into the bytecode executor: a statement that is about to begin, a function that is called, and what an
// operator has to do with it.
#include "core/bytecode/arrays/bc_functions.h"
#include "core/bytecode/bc_cache.h"
#include "core/bytecode/bc_machine.h"
#include "core/bytecode/translation/bc_translate.h"
#include "core/cells/resolve.h"
#include "core/doors/bytecode.h"
#include "core/functions/dfn.h"
#include "core/parse.h"
#include "core/statements.h"
#include "memory/heap/region.h"
#include "memory/values/pockutil.h"
#include "operators/op.h"
#include "operators/reduce/fold.h"
#include "runtime/attention.h"

namespace zalvor {

namespace {

// Where errors have used up the room that is kept for them, calls have to fail, and those without frames would not.
bool is_overfull() { return !ws_may_grow_by(std::uint64_t(-1)); } // not even by ¯1 word: it is too large already

bool may_translate() {
    const exec_modes& m = exec.modes;
    return !(bc_watchers | bc_running | m.target | m.trace_into | m.member_context) && !exec_cells_abound() &&
           !rt_attention.raised() && !is_overfull();
}

const bc_program* translation_of(word body) {
    bc_cache_entry* entry = bc_find_program(reg.code.value, body);
    if (!entry) {
        if (!bc_has_become_hot(reg.code.value, body)) return nullptr;
        entry = &bc_keep_program(reg.code.value, body);
        bc_set_program(*entry, bc_translate(body, nullptr));
    }
    if (entry->program && entry->program->has_worn_out())
        bc_set_program(*entry, bc_translate(body, entry->program.get()));
    return entry->program.get();
}

// The calls that the executor is asked for from outside: function and arguments stand in cells of the first window.
namespace outside {
constexpr bc_cell function = bc_window::first_free, answer = function + 1, count = answer + 1, latest = count + 1,
                  last_answer = latest + 1, test = last_answer + 1, truth = test + 1;
constexpr bc_routine routine{.program = nullptr, .cells = truth + 1};
constexpr bc_instruction call_with(bc_cell left, bc_repeated how = bc_repeated::no, bc_op op = bc_op::call) {
    const bool comes_again = how != bc_repeated::no && op == bc_op::call;
    bc_instruction call{op};
    call.repeated = how;
    call.wanted = bc_wanted::as_by_caller;
    call.to = answer;
    call.x = {left, comes_again || left == bc_window::nothing};
    call.y = {bc_window::omega, comes_again};
    call.f = {function, comes_again};
    return call;
}
constexpr bc_cell left = bc_window::alpha, no_left = bc_window::nothing;
bc_instruction monadic[] = {call_with(no_left), {bc_op::finish}}, dyadic[] = {call_with(left), {bc_op::finish}};

constexpr auto each = bc_repeated::for_each;
bc_instruction monadic_each[] = {call_with(no_left, each), call_with(no_left, each, bc_op::each_next), {bc_op::finish}},
               dyadic_each[] = {call_with(left, each), call_with(left, each, bc_op::each_next), {bc_op::finish}};

constexpr auto power = bc_repeated::power, reduce = bc_repeated::reduce;
constexpr bc_instruction next_of_power = call_with(no_left, power, bc_op::power_next); // which will do for f/ too
bc_instruction monadic_power[] = {call_with(no_left, power), next_of_power, {bc_op::finish}},
               dyadic_power[] = {call_with(left, power), next_of_power, {bc_op::finish}},
               between_items[] = {call_with(bc_window::omega, reduce), next_of_power, {bc_op::finish}};

// f⍣g, where g is the test. What f is applied to is in the cell of ⍵, and what it gives in the one for answers.
constexpr bc_instruction test_call(bc_op op = bc_op::call) {
    bc_instruction call = call_with(answer, bc_repeated::until_test);
    call.op = op;
    call.f = {test};
    call.to = truth;
    call.target = std::uint32_t(-2); // from until_next back to the call of f
    return call;
}
constexpr bc_instruction end_of_until() {
    bc_instruction move{bc_op::copy};
    move.y = {answer, false};
    move.to = last_answer;
    return move;
}
bc_instruction monadic_until[] = {call_with(no_left, bc_repeated::until),
                                  test_call(),
                                  test_call(bc_op::until_next),
                                  end_of_until(),
                                  {bc_op::finish}},
               dyadic_until[] = {call_with(left, bc_repeated::until),
                                 test_call(),
                                 test_call(bc_op::until_next),
                                 end_of_until(),
                                 {bc_op::finish}};
} // namespace outside

// The executor rests again, also where there is no room for an answer.
struct rest_afterwards {
    ~rest_afterwards() { bc_rest(); }
};

// bc_call has declined after all: the argument doesn't fit the header of a defined function, say, like three items for
// f(a b). So the function is called with a frame, and finds all in the registers again.
answer<bool> take_call_back() {
    reg.function = std::exchange(bc.cells[outside::function], bc_none).boxed();
    reg.right.value = bc_box(std::exchange(bc.cells[bc_window::omega], bc_none));
    reg.left.value = bc_box(std::exchange(bc.cells[bc_window::alpha], bc_none));
    bc_rest();
    return false;
}

// What f¨ has collected so far, without pockets if those are numbers. Counted.
held answers_so_far() {
    const auto frame = si_top<each_frame>;
    const word done = frame()->index;
    const auto number = [&](word i) { // none: there is no answer, or another one
        const held answer = frame()->result->items()[i];
        return answer ? bc_number_in(answer.get()) : bc_none;
    };
    bool all_whole = true, all_numbers = true;
    for (word i = 0; i < done && all_numbers; ++i) {
        all_whole &= number(i).is_whole();
        all_numbers = number(i).is_number();
    }
    if (!all_numbers) return std::exchange(frame()->result, held{});
    temp_entry numbers;
    pock_new_like(numbers, all_whole ? element_type::int32 : element_type::float64,
                  temp_entry{pock_share(frame()->result)});
    for (word i = 0; i < done; ++i)
        if (all_whole)
            numbers->data<std::int32_t>()[i] = std::int32_t(number(i).integer());
        else
            numbers->data<double>()[i] = number(i).real();
    return numbers.give();
}

void leave_each_to_operator() {
    const auto frame = si_top<each_frame>;
    frame()->index = word(bc.cells[outside::count].integer());
    bc_nest_answers(bc.cells[outside::answer], frame()->index);
    held answers = std::exchange(bc.cells[outside::answer], bc_none).boxed();
    std::swap(frame()->result, answers);
    pock_release(answers);
}

// Calls of which each gets what the last one has given. The frame on top says how many are to come. The argument that
// they share, or of which each gets an item, is counted.
template <class Frame> action try_chain(const bc_instruction* call, slot& latest, held argument()) {
    const auto frame = si_top<Frame>;
    const auto function = [&] { return frame()->cell.template as<code_cell>()->left; };
    if (!may_translate() || !latest.is_pocket() || frame()->remaining > INT32_MAX || !bc_callee(call, function()))
        return action::act_none;
    temp_entry shared{argument()};
    bc_begin(&outside::routine);
    bc.top->wanted = true;
    bc.cells[outside::function] = bc_value::of(pock_share(function()));
    bc.cells[bc_window::alpha] = bc_unbox(shared.give());
    bc.cells[bc_window::omega] = bc_share(bc.cells[bc_window::alpha]); // the array of f/; f⍣n looks at its latest value
    bc.cells[outside::latest] = bc_unbox(latest.give());
    bc.cells[outside::count] = bc_value::whole(std::int32_t(frame()->remaining));
    PASS_ON(bc_execute(call));
    const rest_afterwards done;
    const bc_cell value = bc.cells[outside::answer].empty() ? outside::latest : outside::answer;
    frame()->remaining = word(bc.cells[outside::count].integer());
    latest.value = bc_box(std::exchange(bc.cells[value], bc_none));
    return action::act_none;
}

} // namespace

action bc_run_statement() {
    if (!may_translate()) return action::act_none;
    const si_frame* const top = si_statements_on_top() ? si_top()->below() : si_top();
    const auto direct = is_dfn(reg.si_top) ? si_top<dfn_frame>() : nullptr;
    if (direct) {
        if (direct->flags & (dfn_frame::level | dfn_frame::runs_bytecode | dfn_frame::alpha_is_function))
            return action::act_none;
    } else if (top->is_context(entry::session_line)) {
        // A typed line with a single statement runs only once. In a line that is typed while a direct function is
        // suspended, ⍵ and ∇ are that function's.
        if (top == si_top() || exec_running_dfn()) return action::act_none;
    } else if (!top->is_context(entry::running)) {
        return action::act_none;
    }
    const bc_program* const program = translation_of(direct ? direct->body : 0);
    if (!program) return action::act_none;
    const word offset = word(token_pointer() - code_start()) - program->lowest_offset;
    if (offset >= program->entries.size() || program->entries[offset] == 0) return action::act_none;

    if (top != si_top()) si_drop_top(); // the list of statements: bc_hand_over opens it again
    bc_begin(program->routines.data());
    if (direct) {
        bc.top->wanted = direct->caller_modes.result_expected;
        bc.top->enclosed = dfn_static_link(direct) != nullptr;
        bc.cells[bc_window::omega] = bc_unbox(pock_share(direct->omega));
        bc.cells[bc_window::alpha] = bc_unbox(pock_share(direct->alpha));
    } else {
        bc.top->structures = std::exchange(si_top<context_frame>()->structures, held{});
    }
    return bc_execute(&program->instructions[program->entries[offset]]);
}

answer<bool> bc_try_call() {
    const bc_instruction* const call = reg.left.empty() ? outside::monadic : outside::dyadic;
    if (!may_translate() || !reg.right.is_pocket() || !bc_callee(call, reg.function)) return false;
    const bool caller_went = is_dfn(reg.function) && dfn_end_callers(dfn_call_ends_statement());
    if (rt_attention.raised()) return false; // it comes before the call begins
    bc_begin(&outside::routine);
    bc.top->wanted = bc.result_expected;
    bc.cells[bc_window::omega] = bc_unbox(reg.right.give());
    bc.cells[bc_window::alpha] = bc_unbox(reg.left.give());
    bc.cells[outside::function] = bc_value::of(std::exchange(reg.function, held{}));
    try {
        if (!bc_call(call)) return take_call_back();
    } catch (...) {
        bc_rest();
        throw;
    }
    PASS_ON(bc_execute(bc.top->routine->entry));
    const bc_value result = std::exchange(bc.cells[outside::answer], bc_none);
    bc_rest();
    reg.result.value = bc_box(result);
    if (caller_went) return action::act_check_result;
    return true;
}

// A call that needs a frame isn't made here: the operator makes it, and goes on from there.
answer<bool> bc_try_each() {
    const auto frame = si_top<each_frame>;
    bc_instruction* const call = frame()->left.empty() ? outside::monadic_each : outside::dyadic_each;
    const held function = frame()->operand();
    if (!may_translate() || frame()->items > INT32_MAX || !bc_callee(call, function)) return false;
    temp_entry answers{answers_so_far()};
    bc_begin(&outside::routine);
    bc.top->wanted = bc.result_expected;
    call[1].wanted = bc.result_expected ? bc_wanted::yes : bc_wanted::no;
    bc.cells[outside::function] = bc_value::of(pock_share(frame()->operand()));
    bc.cells[bc_window::omega] = bc_unbox(pock_share(frame()->right));
    bc.cells[bc_window::alpha] = bc_unbox(pock_share(frame()->left));
    bc.cells[outside::answer] = bc_value::of(answers.give());
    bc.cells[outside::count] = bc_value::whole(std::int32_t(frame()->index));
    PASS_ON(bc_execute(call));
    const rest_afterwards done;
    const bool complete = word(bc.cells[outside::count].integer()) == frame()->items;
    if (complete)
        reg.result.value = bc_box(std::exchange(bc.cells[outside::answer], bc_none));
    else
        leave_each_to_operator();
    return complete;
}

action bc_try_power() {
    const auto frame = si_top<power_frame>;
    return try_chain<power_frame>(frame()->left ? outside::dyadic_power : outside::monadic_power, reg.result,
                                  [] { return pock_share(si_top<power_frame>()->left); });
}

action bc_try_reduce() { return try_chain<fold_frame>(outside::between_items, reg.right, op_items_to_fold); }

namespace {

void give_to_power_frame(held power_frame::* place, bc_cell cell) {
    held value = bc_box(std::exchange(bc.cells[cell], bc_none));
    std::swap(si_top<power_frame>()->*place, value);
    pock_release(value);
}

void leave_until_to_operator(word next) {
    give_to_power_frame(&power_frame::current, bc_window::omega);
    if (next == power_frame::take_test) give_to_power_frame(&power_frame::latest, outside::answer);
    si_top<power_frame>()->state = next;
}

} // namespace

action bc_try_until() {
    const auto frame = si_top<power_frame>;
    const auto functions = [&] { return frame()->cell.as<code_cell>(); };
    const bc_instruction* const call = frame()->left ? outside::dyadic_until : outside::monadic_until;
    if (!may_translate() || !bc_callee(call, functions()->left)) return action::act_none;
    if (!bc_callee(call + 1, functions()->right) && !bc_is_pure(functions()->right)) return action::act_none;
    bc_begin(&outside::routine);
    bc.top->wanted = true;
    bc.cells[outside::function] = bc_value::of(pock_share(functions()->left));
    bc.cells[outside::test] = bc_value::of(pock_share(functions()->right));
    bc.cells[bc_window::alpha] = bc_unbox(pock_share(frame()->left));
    bc.cells[bc_window::omega] = bc_unbox(pock_share(frame()->current));
    for (const bc_cell empty : {outside::answer, outside::truth, outside::last_answer}) bc.cells[empty] = bc_none;
    PASS_ON(bc_execute(call));
    const rest_afterwards done;
    const auto has = [](bc_cell cell) { return !bc.cells[cell].empty(); };
    word next = power_frame::apply_function;
    if (has(outside::last_answer)) {
        give_to_power_frame(&power_frame::latest, outside::last_answer);
        frame()->state = power_frame::finished;
        return action::act_none;
    }
    if (has(outside::answer)) next = has(outside::truth) ? power_frame::take_test : power_frame::take_answer;
    if (next != power_frame::apply_function)
        reg.result.value =
            bc_box(std::exchange(bc.cells[has(outside::truth) ? outside::truth : outside::answer], bc_none));
    leave_until_to_operator(next);
    return action::act_none;
}

void bc_leave_to_operator(bc_repeated how) {
    if (bc_is_until(how))
        leave_until_to_operator(how == bc_repeated::until ? power_frame::take_answer : power_frame::take_test);
    // The count in the cell includes the call that is under way, unlike the one in the operator's frame.
    const word to_come = how == bc_repeated::no ? 0 : word(bc.cells[outside::count].integer() - 1);
    if (how == bc_repeated::for_each) leave_each_to_operator();
    if (how == bc_repeated::power) si_top<power_frame>()->remaining = to_come;
    if (how == bc_repeated::reduce) si_top<fold_frame>()->remaining = to_come;
}

} // namespace zalvor
