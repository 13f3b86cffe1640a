// Trains and compositions that call defined functions, and operators that others call with such an operand: f¨ in f¨¨
// or f¨/, f/ in f/¨, f\ 2 f/ f⍤k f.g ∘.f and f@i. They are called like functions: for each kind there is a routine that
// applies the parts in turn. It has no names, so what it calls sees those of its caller.
//
// With f←{⍵×2}, g←{⍵+1} and h←{⍺+⍵} the routine of a fork runs for (f h g)3. ⍵ has its cell, and the others hold after
// each instruction, save what is used up:
//
//     instruction                function   first   second
//     fetch(right_part)          g
//     apply: g 3                                    4
//     fetch(left_part)           f                  4
//     apply: f 3                            6       4
//     fetch(middle_part)         h          6       4
//     apply_last: 6 h 4                             10
//     answer                     10 goes to the caller
//
// Where the operand is called for each item, the answers gather in a cell. The next one counts them, and the one behind
// it takes the last. f¨ is called for (5 6) in f¨¨(3 4)(5 6):
//
//     instruction                function   answers   count   latest
//     fetch(left_part)           f
//     each_begin                 f          _ _       0
//     apply_to_items: f 5, f 6   f          10 _      1       12
//     next_item                             10 12     2
//     answer                     10 12 goes to the caller
#include "core/bytecode/arrays/bc_functions.h"
#include "core/bytecode/arrays/bc_items.h"
#include "core/bytecode/bc_machine.h"
#include "core/doors/bytecode.h"
#include "core/parse.h"
#include "memory/heap/mapped.h"
#include "operators/at.h"
#include "operators/op.h"
#include "operators/train.h"

#include <array>

namespace zalvor {

namespace {

enum part : std::uint16_t { left_part, middle_part, right_part };
// The order of places has to match the enum, as the part's number is the index: right_part is 2
// and gives cell->right.
held part_of(const code_cell* cell, unsigned which) {
    static constexpr std::array places{&code_cell::left, &code_cell::code, &code_cell::right};
    return exec_unwrapped(cell->*places[which]);
}

namespace compositions {

// Their windows.
constexpr bc_cell function = bc_window::first_free, first = function + 1, second = first + 1;
// Counted from function as 0, first is 1, second 2, answers 3 to 5, met 6 and 7, folded 6 to 8,
// and end is 9. met and folded share cells, so a routine can use only one of them.
constexpr bc_cell answers = second + 1, met = answers + 3; // of f¨ and its kin, and the two arrays whose items it meets
constexpr bc_cell folded = met, end = folded + 3;          // what f/ makes of answers
constexpr bc_operand none{}, x_answer{first, false}, y_answer{second, false}, used_function{function, false};
constexpr bc_operand omega{bc_window::omega, false}, alpha{bc_window::alpha, false}; // for the last time
// Only the flag changes, so kept(none) still means that there is no left argument.
constexpr bc_operand kept(bc_operand o) { return {o.cell, true}; }

// Here the function field carries a part's number, while in fold_step and to_cells it carries an
// operator's token.
constexpr bc_instruction fetch(part which, bc_cell to = function) {
    bc_instruction in{bc_op::part};
    in.function = which;
    in.to = to;
    return in;
}
// The function is marked as used up unless the caller sets f anew, which the loops do to call it
// again.
constexpr bc_instruction step(bc_op op, bc_operand x, bc_operand y, bc_cell to = second) {
    bc_instruction in{op};
    in.x = x;
    in.y = y;
    in.f = used_function;
    in.to = to;
    return in;
}
// The callee lies in the function cell, but the part's number is noted as well:
// calls_without_frames and bc_last_part look at the instructions when there is no window to read.
constexpr bc_instruction apply(part which, bc_operand x, bc_operand y, bc_cell to = second) { // which has been fetched
    bc_instruction in = step(bc_op::call, x, y, to);
    in.function = which;
    return in;
}
// What the caller wants of the answer is passed on to this call, since its answer becomes that of
// the whole composition.
constexpr bc_instruction apply_last(part which, bc_operand x, bc_operand y) {
    bc_instruction in = apply(which, x, y);
    in.wanted = bc_wanted::as_by_caller;
    return in;
}
// Arguments and function are kept because the next item needs them again. The next_item that
// follows has them without that mark, so they can go when the loop is over.
constexpr bc_instruction apply_to_items(part which, bc_operand x, bc_operand y) {
    bc_instruction in = apply_last(which, kept(x), kept(y));
    in.f = kept(used_function);
    in.to = answers;
    in.repeated = bc_repeated::for_each;
    return in;
}
constexpr bc_instruction next_item(bc_operand x, bc_operand y) {
    bc_instruction in = step(bc_op::each_next, x, y, answers);
    in.wanted = bc_wanted::as_by_caller;
    return in;
}
// Between the items of an array, for the left part.
constexpr bc_instruction fold_step(bc_op op, bc_operand items, bc_cell to) {
    bc_instruction in = step(op, none, items, to);
    in.function = token::slash;
    in.wanted = bc_wanted::as_by_caller;
    return in;
}
// Both operands name the same array, for the two sides of f come from its items. The answer goes
// to the cell that reduce_begin and reduce_next also use, so the three must be given the same one.
constexpr bc_instruction apply_between(bc_operand items, bc_cell to) {
    bc_instruction in = apply_last(left_part, kept(items), kept(items));
    in.f = kept(used_function);
    in.to = to;
    in.repeated = bc_repeated::reduce;
    return in;
}
constexpr bc_instruction copy_omega(bc_cell to) {
    bc_instruction in{bc_op::copy};
    in.y = kept(omega);
    in.to = to;
    return in;
}
constexpr bc_instruction answer(bc_cell from = second) {
    bc_instruction in{bc_op::result};
    in.y = {from, false};
    return in;
}

// The routine points into the code of its own object, so a copy would still run the code of the
// first one. That is why these are static objects handed out by address. code stands before
// routine because entry is made from it.
template <std::size_t steps> struct composition {
    std::array<bc_instruction, steps> code;
    bc_routine routine{.program = nullptr, .entry = code.data(), .cells = end, .direct = true, .composes = true};
};

// x is none where there is no left argument.
constexpr auto fork(bc_operand x) {
    // The first call keeps ⍺ and ⍵ for the second, which may use them up. The left side answers
    // into first because second already holds the right side.
    return std::array{fetch(right_part),
                      apply(right_part, kept(x), kept(omega)),
                      fetch(left_part),
                      apply(left_part, x, omega, first),
                      fetch(middle_part),
                      apply_last(middle_part, x_answer, y_answer),
                      answer()};
}
constexpr auto fork_with_array(bc_operand x) {
    // The array needs no call and goes straight into first, so the single call of g may use up
    // both arguments. (10 h g)3 has 4 in second, 10 in first and answers 14.
    return std::array{fetch(right_part),
                      apply(right_part, x, omega),
                      fetch(left_part, first),
                      fetch(middle_part),
                      apply_last(middle_part, x_answer, y_answer),
                      answer()};
}
constexpr auto atop(bc_operand x, part last) {
    // last names the part that meets the arguments: the middle one in a train of two, the right
    // one under an operator. The left part then gets that answer alone.
    return std::array{fetch(last), apply(last, x, omega), fetch(left_part), apply_last(left_part, none, y_answer),
                      answer()};
}

// By whether there is a left argument.
constinit composition<7> forks[]{{fork(none)}, {fork(alpha)}};
constinit composition<6> forks_with_array[]{{fork_with_array(none)}, {fork_with_array(alpha)}};
constinit composition<5> atops[]{{atop(none, middle_part)}, {atop(alpha, middle_part)}};
constinit composition<5> atops_by_operator[]{{atop(none, right_part)}, {atop(alpha, right_part)}};
// ⍵ is needed on both sides, so a copy serves as left argument and ⍵ itself is used up as the
// right one: h⍨3 is 3 h 3 and answers 6.
constinit composition<4> commuted_alone{
    {copy_omega(first), fetch(left_part), apply_last(left_part, x_answer, omega), answer()}};
// The arguments change places: 10 f⍨ 3 calls 3 f 10.
constinit composition<3> commuted{{fetch(left_part), apply_last(left_part, omega, alpha), answer()}};
constinit composition<5> beside{{fetch(right_part), apply(right_part, none, omega), fetch(left_part),
                                 apply_last(left_part, alpha, y_answer), answer()}};
// The right part is fetched twice since a call uses up its function. 2 h⍥g 3 puts 4 in second,
// then 3 in first, and answers 7.
constinit composition<7> over{{fetch(right_part), apply(right_part, none, omega), fetch(right_part),
                               apply(right_part, none, alpha, first), fetch(left_part),
                               apply_last(left_part, x_answer, y_answer), answer()}};
constinit composition<4> bound_left{
    {fetch(left_part, first), fetch(right_part), apply_last(right_part, x_answer, omega), answer()}};
// The array lands in second, where y_answer looks for it, and ⍵ becomes the left argument: f∘10
// called with 3 is 3 f 10.
constinit composition<4> bound_right{
    {fetch(right_part, second), fetch(left_part), apply_last(left_part, omega, y_answer), answer()}};

// By whether there is a left argument.
constexpr auto to_items(bc_operand x) {
    return std::array{fetch(left_part), step(bc_op::each_begin, x, omega, answers), apply_to_items(left_part, x, omega),
                      next_item(x, omega), answer(answers)};
}
constexpr auto to_cells(bc_operand x, unsigned by, part which) {
    // cells_begin and cells_end work on ⍺ and ⍵ whole, the item loop between them on the arrays in
    // met and the cell behind it. Without ⍺ the left operand stays absent here too.
    const bc_operand left{x.present() ? met : bc_cell(bc_window::nothing), false}, right{met + 1, false};
    bc_instruction begin = step(bc_op::cells_begin, x, omega, answers), end = step(bc_op::cells_end, x, omega, answers);
    begin.function = end.function = std::uint16_t(by);
    // Jumps count from the instruction itself: begin is at 1 and end at 5.
    begin.target = 4; // the end
    bc_instruction each = step(bc_op::each_begin, left, right, answers), next = next_item(left, right);
    // The function is fetched just once, before the cells are begun, so the inner loop must not
    // use it up. cells_end has it without the mark.
    each.f = next.f = kept(used_function);
    return std::array{fetch(which), begin, each, apply_to_items(which, left, right), next, end, answer(answers)};
}
constinit composition<5> each[]{{to_items(none)}, {to_items(alpha)}};
constinit composition<7> by_rank[]{{to_cells(none, token::rank_operator, left_part)},
                                   {to_cells(alpha, token::rank_operator, left_part)}};
// The left operand of ∘.f is the jot, so the function called is the right part.
constinit composition<7> outer_product{to_cells(alpha, token::product_dot, right_part)};

constinit composition<7> neighbours{to_cells(alpha, token::slash, left_part)}; // 2 f/
constinit composition<5> reduction{{fetch(left_part), fold_step(bc_op::reduce_begin, omega, answers),
                                    apply_between(omega, answers), fold_step(bc_op::reduce_next, omega, answers),
                                    answer(answers)}};

// f\ : what f/ makes of each beginning is the next answer. power_next leaves it as it is; reduce_next would
// enclose an array.
constexpr auto to_beginnings() {
    bc_instruction begin = step(bc_op::each_begin, none, omega, answers);
    begin.flag = true; // it declines unless ⍵ is a vector
    // This is the cell from which next_item takes an answer, so each finished fold is gathered
    // like the answer of a plain call. With h, h\1 2 3 folds 1, then 1 2, then 1 2 3, and gathers
    // 1 3 6.
    constexpr bc_cell latest = answers + 2;
    bc_instruction next_call = fold_step(bc_op::power_next, kept(omega), latest), next = next_item(none, omega);
    next_call.f = kept(used_function);
    // next is at 5, so 3 back is 2, where the following beginning is made. The unsigned value
    // wraps round when it is added.
    next.target = std::uint32_t(-3); // the next beginning
    return std::array{fetch(left_part),
                      begin,
                      fold_step(bc_op::beginning, omega, latest),
                      apply_between(omega, latest),
                      next_call,
                      next,
                      answer(answers)};
}
constinit composition<7> scan{to_beginnings()};

// f.g of vectors
constexpr auto to_products() {
    // The first loop gathers what g makes of the pairs and the second folds it with f. 1 2
    // {⍺+⍵}.{⍺×⍵} 3 4 has 3 8 in answers and then 11 in folded. The fold needs cells of its own
    // because it reads answers while it runs.
    bc_instruction begin = step(bc_op::each_begin, alpha, omega, answers);
    begin.flag = true;
    constexpr bc_operand products{answers, false};
    return std::array{fetch(right_part),
                      begin,
                      apply_to_items(right_part, alpha, omega),
                      next_item(alpha, omega),
                      fetch(left_part),
                      fold_step(bc_op::reduce_begin, products, folded),
                      apply_between(products, folded),
                      fold_step(bc_op::reduce_next, products, folded),
                      answer(folded)};
}
constinit composition<9> inner_product{to_products()};

// f@g. In the end it needs the mask, and the index origin that was in force.
constexpr bc_cell laid_aside = answers;
// In these steps target is a cell and not a jump: the mask lies there and the origin behind it.
// The items pass through second, which at_begin fills, f replaces and at_end reads.
constexpr bc_instruction at_step(bc_op op) {
    bc_instruction in = step(op, x_answer, omega);
    in.f = y_answer;
    in.target = laid_aside;
    return in;
}
constexpr bc_instruction need_array() {
    bc_instruction in{bc_op::need_array};
    in.y = kept(omega);
    return in;
}
constexpr auto at_places_given(bc_operand x) {
    // With index origin 1, {⍵×2}@2 on 5 6 7 has 2 in first and 6 in second. f turns that into 12,
    // and at_end makes 5 12 7. ⍺ goes to f alone.
    return std::array{need_array(),     fetch(right_part, first),      at_step(bc_op::at_begin),
                      fetch(left_part), apply(left_part, x, y_answer), at_step(bc_op::at_end),
                      answer()};
}
constexpr auto at_places_found(bc_operand x) {
    // g gets ⍵ without ⍺ and must leave it in place, as the items are picked from it afterwards.
    // Its answer in first is a mask, which bc_begin_at moves to its proper place.
    return std::array{need_array(),
                      fetch(right_part),
                      apply(right_part, none, kept(omega), first),
                      at_step(bc_op::at_begin),
                      fetch(left_part),
                      apply(left_part, x, y_answer),
                      at_step(bc_op::at_end),
                      answer()};
}
constinit composition<7> at_given[]{{at_places_given(none)}, {at_places_given(alpha)}};
constinit composition<8> at_found[]{{at_places_found(none)}, {at_places_found(alpha)}};

} // namespace compositions

const bc_routine* routine_of_jot(const code_cell* cell, bool dyadic) {
    using namespace compositions;
    const bool left_function = exec_is_function(cell->left), right_function = exec_is_function(cell->right);
    // With one argument f∘g is f g ⍵, the same as the atop, so that routine serves both.
    if (left_function && right_function) return dyadic ? &beside.routine : &atops_by_operator[0].routine;
    // A function bound to an array takes one argument only, and two arrays make no function to
    // call.
    if (dyadic || !(left_function || right_function)) return nullptr;
    return left_function ? &bound_right.routine : &bound_left.routine;
}

const bc_routine* routine_of(const code_cell* cell, bool dyadic) {
    using namespace compositions;
    // This comes before the switch because code holds a function of the train here, and its bits
    // must not be taken for an operator.
    if (cell->type & code_cell::train) {
        // A train of two has its functions in left and code, which is why atops apply the middle
        // part first.
        if (cell->right.empty()) return &atops[dyadic].routine;
        return exec_is_function(cell->left) ? &forks[dyadic].routine : &forks_with_array[dyadic].routine;
    }
    switch (cell->code.bits) {
    case token::commute:
        if (!exec_is_function(cell->left)) return nullptr;
        return dyadic ? &commuted.routine : &commuted_alone.routine;
    case token::jot: return routine_of_jot(cell, dyadic);
    case token::over: return dyadic ? &over.routine : &atops_by_operator[0].routine;
    case token::rank_operator:
        // With a function on the right this is an atop. Otherwise the right operand tells the rank
        // and f is called for cells.
        return exec_is_function(cell->right) ? &atops_by_operator[dyadic].routine : &by_rank[dyadic].routine;
    case token::each: return &each[dyadic].routine;
    case token::product_dot:
        if (!dyadic) return nullptr;
        return cell->left == held::immediate(token::jot) ? &outer_product.routine : &inner_product.routine;
    case token::slash:
    case token::slash_first: return dyadic ? &neighbours.routine : &reduction.routine;
    case token::backslash:
    case token::backslash_first: return dyadic ? nullptr : &scan.routine;
    case token::at:
        if (!exec_is_function(cell->left)) return nullptr;
        return exec_is_function(cell->right) ? &at_found[dyadic].routine : &at_given[dyadic].routine;
    default: return nullptr;
    }
}

bool is_apply(const bc_instruction* in) { return in->op == bc_op::call; }
// This may look one ahead because a routine ends with result, so a call always has a successor.
bool is_last(const bc_instruction* call) { return call[1].op == bc_op::result; }

// Without a call an operator does it all at once, and better.
bool calls_without_frames(const bc_routine* routine, const code_cell* cell) {
    // Stays false when the called parts are all pure, and then the composition is left to its
    // operator. One defined function among them is enough: in ({⍵×2}+{⍵+1}) the + is passed over
    // and the other two count.
    bool calls = false;
    for (const bc_instruction* in = routine->entry; in->op != bc_op::result; ++in) {
        if (!is_apply(in)) continue;
        const held function = part_of(cell, in->function);
        if (!exec_is_function(function)) return false;
        if (bc_is_pure(function)) continue;
        // An untranslated function has no callee to offer, but it is still accepted where it is
        // called for each item.
        const bool may_reckon = in->repeated == bc_repeated::for_each && bc_is_untranslated(function);
        // One part that cannot be called this way rules out the whole routine, whatever the others
        // are.
        if (!may_reckon && !bc_callee(in, function)) return false;
        calls = true;
    }
    return calls;
}

// In f.g, which is f/⍤(g¨) here.
void stand_in_inner_product(const bc_instruction* at, bc_value* window) {
    const auto give = [&](slot& s, bc_operand o) { s.set(bc_box(bc_share(window[o.cell]))); };
    // Only the folding steps read answers as their right operand. The call of g reads ⍵, so this
    // tells which half has been reached.
    const bool products_are_there = at->y.cell == compositions::answers;
    op_inner_as_atop();
    // While g¨ runs, the atop has to wait in order to apply f/ to the products. Once they are
    // there f/ is all that is left, and nothing waits.
    if (!products_are_there) op_rank_atop_go_on();
    const auto atop = reg.function.as<code_cell>();
    // The part gets its own share before the atop is released, which might be its last holder.
    held part = pock_share(products_are_there ? atop->left : atop->right);
    std::swap(reg.function, part);
    pock_release(part);
    // f/ takes the products alone, so the left argument must not remain in its register.
    if (products_are_there) reg.left.release();
    give(reg.right, at->y);
    // At reduce_begin the fold has not started, and f/ can begin from its register. Within a loop
    // the items done so far have to be handed over too.
    if (is_apply(at)) bc_stand_in_repeated_call(at, window);
}

// The composition in the function register.
void let_wait(const code_cell* cell, bool right_is_there) {
    // Reached only from calls that are not the last. f⍨ and functions bound to an array make a
    // single call, so they never come here, and what is left for the last line is f∘g.
    if (cell->type & code_cell::train) return op_train_go_on(right_is_there);
    if (cell->code.bits == token::over) return op_over_go_on(right_is_there);
    if (cell->code.bits == token::rank_operator) return op_rank_atop_go_on();
    op_jot_go_on();
}

} // namespace

const bc_routine* bc_composition(const bc_instruction* call, held function) {
    // The count is static so that it spans calls that come back here while a part is being looked
    // at. Six levels are examined, and a seventh gets nullptr.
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
    // Stops at the instruction before result. That is the middle part's call in a fork, but
    // next_item in f¨, which is no call and so gives an empty held.
    const bc_instruction* in = routine->entry;
    while (in[1].op != bc_op::result) ++in;
    return is_apply(in) ? part_of(function.as<code_cell>(), in->function) : held{};
}

held bc_composed(const bc_activation* a) { return exec_unwrapped(a->called->boxed()); }

void bc_fetch_part(const bc_instruction* in, const bc_activation* a) {
    const held part = part_of(bc_composed(a).as<code_cell>(), in->function);
    const bool is_array = part.is_pocket() && part->is_array();
    // The cell gets its own share of a function, so using it up does not take it away from the
    // composition. Arrays are read into the form that window values have.
    a->window[in->to] = is_array ? bc_read(part.get()) : bc_value::of(pock_share(part));
}

namespace {

void take_places(at_places& p, const bc_instruction* in, bc_value* window) {
    // The values are moved out and the cells left empty, so whoever goes on with the routine
    // afterwards must fill them again, as bc_begin_at does.
    const auto take = [&](slot& s, bc_cell cell) { s.set(bc_box(std::exchange(window[cell], bc_none))); };
    take(p.array, in->y.cell);
    take(p.indices, in->x.cell);
    take(p.mask, bc_cell(in->target));
    p.origin = word(window[in->target + 1].integer());
}

// While g or f runs.
void let_at_wait(const bc_instruction* call, bc_value* window) {
    at_places p;
    // While g runs there are no indices or mask yet, just the array, and that is shared because g
    // still reads ⍵. While f runs, the next instruction is at_end, whose operands name the cells
    // to take.
    if (call->function == right_part)
        p.array.set(bc_box(bc_share(window[bc_window::omega])));
    else
        take_places(p, call + 1, window);
    op_at_go_on(p);
}

} // namespace

void bc_begin_at(const bc_instruction* in, const bc_activation* a) {
    bc_value* const window = a->window;
    const held places = part_of(bc_composed(a).as<code_cell>(), right_part);
    const bool by_mask = exec_is_function(places);
    if (!by_mask) op_at_check_indices(places);
    window[in->target] = bc_none;
    // The origin is noted before f is called, since f may change it and the indices were meant
    // under this one.
    window[in->target + 1] = bc_value::whole(bc.origin);
    // The short way for one number in a vector. An empty cell afterwards means that it did not
    // apply, and the general way follows.
    if (!by_mask) window[in->to] = bc_number_in_vector(window[in->y.cell], window[in->x.cell]);
    map_meet_lost_page();
    if (!by_mask && !window[in->to].empty()) return;
    at_places p;
    take_places(p, in, window);
    if (by_mask) {
        // g's answer came in the cell for indices. It has to become the mask before op_at_find can
        // work on it, and that must happen before the items are selected.
        p.mask.take(p.indices);
        op_at_find(p);
    }
    op_at_select(p);
    map_meet_lost_page();
    window[in->to] = bc_unbox(reg.right.give());
    // take_places has emptied these cells, and bc_end_at or let_at_wait will look for the values
    // there once f is called.
    window[in->y.cell] = bc_unbox(p.array.give());
    window[in->x.cell] = bc_unbox(p.indices.give());
    window[in->target] = bc_unbox(p.mask.give());
}

void bc_end_at(const bc_instruction* in, const bc_activation* a) {
    bc_value* const window = a->window;
    // The short way is not told an origin, so it is taken only if the origin is still the same. An
    // index 2 given under origin 1 means the second item, but under origin 0 the third.
    const bool is_simple = window[in->target].empty() && window[in->target + 1].integer() == bc.origin;
    if (is_simple && bc_put_into_vector(window[in->y.cell], window[in->x.cell], window[in->f.cell])) {
        // The replacement was made in the array itself, which therefore moves on as the answer.
        window[in->to] = std::exchange(window[in->y.cell], bc_none);
        return;
    }
    at_places p;
    take_places(p, in, window);
    temp_entry items{bc_box(std::exchange(window[in->f.cell], bc_none))};
    op_at_replace(p, items);
    map_meet_lost_page();
    window[in->to] = bc_unbox(reg.result.give());
}

// Its frame comes to wait while this part of it runs, whose function and arguments are then in their registers.
void bc_stand_in_composition(const bc_activation* a, const bc_instruction* at) {
    const auto give = [&](slot& s, bc_operand o) { s.set(bc_box(bc_share(a->window[o.cell]))); };
    using namespace compositions;
    const bool products_are_there = at->op == bc_op::reduce_begin && at->y.cell == answers;
    // In a fork and in f⍥g the right side is worked out first. The call for the left side answers into `first`.
    const bool begins = !is_apply(at) && !products_are_there, right_is_there = at->to == first;
    held composition = pock_share(exec_unwrapped(a->called->boxed()));
    std::swap(reg.function, composition);
    pock_release(composition);
    // Before a last call nothing of the composition has to wait, so its own arguments are not
    // needed in the registers.
    if (begins || !is_last(at)) {
        give(reg.left, alpha);
        give(reg.right, omega);
    }
    if (begins) return;
    // Must come before the test for repeated calls: the loops of f.g are repeated too, but need
    // the operator recast as an atop first.
    if (a->routine == &inner_product.routine) return stand_in_inner_product(at, a->window);
    if (at->repeated != bc_repeated::no) return bc_stand_in_repeated_call(at, a->window);
    if (reg.function.as<code_cell>()->code == held::immediate(token::at)) {
        let_at_wait(at, a->window);
    } else if (!is_last(at)) {
        // The finished right side goes to the waiting frame by way of the result register.
        if (right_is_there) give(reg.result, y_answer);
        let_wait(reg.function.as<code_cell>(), right_is_there);
    }
    // Only now may the registers take the part's own arguments, because the waiting frame was made
    // from ⍺, ⍵ and the composition that they held until here.
    give(reg.left, at->x);
    give(reg.right, at->y);
    held part = pock_share(a->window[at->f.cell].boxed());
    std::swap(reg.function, part);
    pock_release(part);
}

} // namespace zalvor
