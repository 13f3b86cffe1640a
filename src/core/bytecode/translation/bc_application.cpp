/*
 * Turns the application of a function form to its arguments into instructions of a bc_writer, and
 * answers where the value will be. bc_write_application picks the way by the kind of the form,
 * whether there is a left argument and whether the answer is wanted; composed forms come back to
 * it part by part. The arguments have been written before, so some helpers look at the last
 * instruction and change it to do less work. Cells are released after the instructions that read
 * them, and operands marked as kept outlive the instruction that reads them. A form that has no
 * translation here throws bc_gives_up.
 */
#include "core/bytecode/translation/bc_application.h"

#include "codes/function_codes.h"
#include "core/bytecode/translation/bc_form_kinds.h"
#include "core/bytecode/translation/bc_last_uses.h"
#include "scalar/scal.h"

namespace zalvor {

namespace {

using form_kind = bc_form::kind;

// Primitives.

// 0=≡y, ⊃⌽y, ⊃⍋y and ⊃⍒y need only a part of what the function before them answers.
void ask_for_part(bc_writer& w, unsigned function, const bc_list_item& x, const bc_list_item& y) {
    // The last instruction may change only if it is a monadic primitive that has just made y. If y
    // is kept, others may still read it, so it must be made whole.
    bc_instruction& last = w.program.instructions.back();
    if (last.op != bc_op::primitive || last.x.present() || y.operand.kept || last.to != y.operand.cell) return;
    // For depth, the left argument must be the constant 0: 0=≡y sets the flag, 1=≡y clears it.
    if (last.function == token::depth)
        last.flag = function == token::equal && x.constant.bits == bc_value::whole(0).bits;
    else if (last.function == token::reverse || last.function == token::grade_up || last.function == token::grade_down)
        last.flag = function == token::disclose && !x.operand.present();
}

// The tacks need no instruction: one argument is itself the answer and the other is dropped.
// Without a left argument, ⊣y answers y, just as ⊢y does.
bc_list_item apply_primitive(bc_writer& w, unsigned function, const bc_list_item& x, const bc_list_item& y) {
    if (function == token::right_tack || function == token::left_tack) {
        const bool gives_left = function == token::left_tack && x.operand.present();
        w.drop(gives_left ? y : x);
        return gives_left ? x : y;
    }
    ask_for_part(w, function, x, y);
    bc_instruction in = w.instruction(bc_primitive_op(function, x.operand.present()), y);
    in.function = std::uint16_t(function);
    return bc_finish_application(w, in, x);
}

// Nothing reads y here: the instruction finds the class by itself, so the argument is dropped
// unused.
bc_list_item find_class_of_alpha(bc_writer& w, const bc_list_item& y) { // ⎕NC'⍺'
    const bc_list_item its_class = w.emit_value(w.instruction(bc_op::class_of_alpha));
    w.drop(y);
    return its_class;
}

bc_list_item apply_derived(bc_writer& w, const bc_form& f, const bc_list_item& x, const bc_list_item& y) {
    if (!bc_may_be_pure(f)) throw bc_gives_up{};
    bc_instruction in = w.instruction(bc_op::derived, y);
    const bool reduces = f.is_derived_by(token::slash) || f.is_derived_by(token::slash_first);
    // A monadic reduction by a scalar dyadic primitive, such as +/y, becomes a fold that carries
    // the code of +. Others stay bc_op::derived and rely on the form kept in the list, which a
    // fold gets too.
    if (reduces && !x.operand.present() && f.parts[0].is == form_kind::code && scal_is_dyadic(f.parts[0].code)) {
        in.op = bc_op::fold;
        in.function = f.parts[0].code;
    }
    in.list = w.keep_form(f);
    const bc_list_item value = bc_finish_application(w, in, x);
    bc_drop_parts(w, f);
    return value;
}

// A bound array takes the free side: 2∘- gives 2-y, and -∘2 gives y-2. A jot between functions
// gives x f (g y), and a fork gives (x f y) g (x h y).
bc_list_item apply_parts(bc_writer& w, const bc_form& f, const bc_list_item& x, const bc_list_item& y) {
    const auto apply = [&](const bc_form& part, const bc_list_item& left, const bc_list_item& right) {
        return bc_write_application(w, part, left, right, bc_wanted::yes);
    };
    const bc_form &first = f.parts.front(), &last = f.parts.back();
    if (first.is == form_kind::array) return apply(last, first.value, y);
    if (last.is == form_kind::array) return apply(first, y, last.value);
    if (f.is_derived_by(token::jot)) return apply(first, x, apply(last, {}, y));
    // The right branch has its own statement because C++ leaves the order of evaluating arguments
    // open, and its instructions must come before those of the left one.
    const bc_list_item right = apply(last, x, y);
    return apply(f.parts[1], apply(first, x, y), right);
}

// Works on a copy, so the caller's form retains its own marks, by which apply_in_parts later drops
// the parts.
bc_form with_kept_parts(bc_form f) {
    f.value.operand.kept = true;
    for (bc_form& part : f.parts) part = with_kept_parts(std::move(part));
    return f;
}

// Any part of a fork or a composition may decline or fail, and then the whole begins again: so all that it needs is
// kept to the end.
bc_list_item apply_in_parts(bc_writer& w, const bc_form& f, const bc_list_item& x, const bc_list_item& y) {
    bc_list_item value = apply_parts(w, with_kept_parts(f), bc_kept(x), bc_kept(y));
    // Tacks can hand an argument straight through: x ⊢∘⊢ y answers y itself, still marked as kept.
    // The copy gives the answer a cell of its own before y is dropped.
    if (value.operand.kept) value = w.emit_value(w.instruction(bc_op::copy, value));
    bc_drop_parts(w, f);
    w.drop(x);
    w.drop(y);
    return value;
}

// Defined functions.

// The call, between the instructions that bring its next arguments and collect its answers.
void emit_repeated(bc_writer& w, bc_instruction call, bc_repeated how) {
    // Indexed by the value of bc_repeated, so a change in that enumeration must be matched here.
    // The first entry is empty, and the two kinds for f⍣g have none, since apply_until writes that
    // loop.
    static constexpr struct {
        bc_op begin, next;
    } steps[] = {{}, // in the order of bc_repeated
                 {bc_op::each_begin, bc_op::each_next},
                 {bc_op::power_begin, bc_op::power_next},
                 {bc_op::reduce_begin, bc_op::reduce_next}};
    const auto [begin, next] = steps[unsigned(how)];
    // Copied before the call's operands are marked as kept, so the steps before and after the call
    // have the original marks.
    bc_instruction step = call;
    step.op = begin;
    w.emit(step);
    call.repeated = how;
    if (how == bc_repeated::reduce) call.x = call.y; // it has a left argument
    // The same call runs once for each round, so it must leave its operands for the next one.
    call.x.kept = call.y.kept = call.f.kept = true;
    w.emit(call);
    step.op = next;
    step.target = 0; // back by one instruction, to the call
    w.emit(step);
}

// Wraps the loop of an each in cells_begin and cells_end. With call.to = 10, the answer is in 10,
// the loop works in 11 and 12, the keys are in 13 and the groups in 14.
bc_list_item apply_to_groups(bc_writer& w, bc_instruction call, bc_list_item x) { // f⌸
    // Counted from cells_begin: the begin step, the call and the next step follow it, so cells_end
    // is 4 instructions on.
    constexpr unsigned cells = 5, to_the_end = 4; // the last cells are for the keys and their groups
    w.give_left(call, x);
    call.to = w.new_cells(cells);
    bc_instruction step = call;
    step.op = bc_op::cells_begin;
    step.function = token::key;
    step.target = to_the_end;
    w.emit(step);
    call.x = {bc_cell(call.to + cells - 2), false};
    call.y = {bc_cell(call.to + cells - 1), false};
    // The function belongs to the outer pair of steps, so the loop's own steps must not give it up
    // either. This has to be set before emit_repeated copies the call.
    call.f.kept = true;
    emit_repeated(w, call, bc_repeated::for_each);
    step.op = bc_op::cells_end;
    w.emit(step);
    w.free_cells({step.x, step.y, step.f});
    for (bc_cell cell = call.to + 1; cell != call.to + cells; ++cell) w.free_cell({cell, false});
    return bc_in_cell(call.to);
}

bc_list_item apply_repeated(bc_writer& w, const bc_form& f, bc_instruction call, bc_list_item x) {
    if (f.is_derived_by(token::key)) return apply_to_groups(w, call, x);
    constexpr unsigned cells = 3; // the answers, their number, and an item on its way
    const bool by_power = f.is_derived_by(token::power_operator), reduces = bc_reduces_call(f);
    const bc_repeated over_items = reduces ? bc_repeated::reduce : bc_repeated::for_each;
    // The power loop is written only for calls whose answer may be used.
    if (by_power && call.wanted == bc_wanted::no) throw bc_gives_up{};
    w.give_left(call, x);
    call.to = w.new_cells(cells);
    if (by_power) call.list = w.keep_list({f.parts[1].value});
    if (reduces) call.function = f.code;
    emit_repeated(w, call, by_power ? bc_repeated::power : over_items);
    // emit_repeated took the call by value, so the operands here still have their first marks. Of
    // the three cells, the one with the answers stays.
    w.free_cells({call.x, call.y, call.f, {call.counter(), false}, {call.latest(), false}});
    return bc_in_cell(call.to);
}

// Once braces have become a cell, the form has no parts left, and the recursion ends there.
void write_closures(bc_writer& w, bc_form& within) {
    bc_write_closure(w, within);
    for (bc_form& part : within.parts) write_closures(w, part);
}

bc_list_item apply_call(bc_writer& w, const bc_form& f, const bc_list_item& x, const bc_list_item& y,
                        bc_wanted wanted) {
    // A reduction loops only without a left argument. When the call repeats, the operand parts[0]
    // is what gets called, and f itself just says how.
    const bool repeats = bc_repeats_call(f) || (bc_reduces_call(f) && !x.operand.present());
    bc_form called = repeats ? f.parts[0] : f;
    const bool composed = bc_composes_calls(called), made = composed || called.is == form_kind::operated;
    // The closures must exist before bc_write_function, whose instruction refers to the cells they
    // are put in. They are written into the copy `called`, not into f.
    if (composed) write_closures(w, called);
    bc_instruction in = w.instruction(made || called.is == form_kind::cell ? bc_op::call : bc_op::call_inner, y);
    in.f = made ? bc_write_function(w, called) : called.value.operand;
    in.flag = called.is == form_kind::self;
    in.target = called.routine;
    in.wanted = wanted;
    // Limited to a single direct call with a left argument whose answer goes on as the caller
    // wants it. Then the join that made y may be put off.
    if (bc_is_call(f) && !made && wanted == bc_wanted::as_by_caller && x.operand.present())
        bc_let_join_wait(w.program.instructions, y.operand.cell);
    const bc_list_item value = repeats ? apply_repeated(w, f, in, x) : bc_finish_application(w, in, x);
    // The count of f⍣n is not part of `called`, so it needs its own drop.
    if (f.is_derived_by(token::power_operator)) w.drop(f.parts[1].value);
    // For a made function, the call released the cell of the function but not those of its parts.
    // Otherwise the call's operand was the form's own value, and dropping it here would release it
    // twice.
    if (made) bc_drop_parts(w, called);
    return value;
}

// f⍣g: both calls leave their arguments, since a hand-over between them gives these to the operator's frame.
bc_list_item apply_until(bc_writer& w, const bc_form& f, bc_list_item x, const bc_list_item& y, bc_wanted wanted) {
    const auto call_of = [&](const bc_form& part, bc_repeated how) {
        bc_instruction call = w.instruction(part.is == form_kind::braces ? bc_op::call_inner : bc_op::call);
        call.f = part.is == form_kind::code ? bc_write_function(w, part) : part.value.operand;
        call.target = part.routine;
        call.wanted = wanted;
        call.repeated = how;
        return call;
    };
    bc_instruction call = call_of(f.parts[0], bc_repeated::until);
    bc_instruction test = call_of(f.parts[1], bc_repeated::until_test);
    w.give_left(call, x);
    // Saved before the calls mark their functions as kept, so that the drops at the end see the
    // original marks.
    const bc_operand functions[] = {call.f, test.f};
    // The rounds work on a copy, so y itself is intact if a hand-over needs it.
    const bc_list_item current = w.emit_value(w.instruction(bc_op::copy, bc_kept(y)));
    call.y = bc_kept(current).operand;
    call.to = w.new_cells();
    call.x.kept = call.f.kept = true;
    w.emit(call);
    // The test gets the new value on its left and the one before it on its right.
    test.x = {call.to};
    test.y = call.y;
    test.to = w.new_cells();
    test.f.kept = true;
    w.emit(test);
    test.op = bc_op::until_next;
    // The order is call, test, until_next, so the way back is two instructions; as an unsigned
    // number, -2 wraps round to 4294967294.
    test.target = std::uint32_t(-2); // the call
    w.emit(test);
    for (const bc_operand done : {x.operand, y.operand, functions[0], functions[1]}) w.drop({done});
    w.free_cell(current.operand);
    w.free_cell({test.to, false});
    return bc_in_cell(call.to);
}

// ⎕NEW

// The strand of a class and its argument need not be made when the next instruction would take it apart.
void mark_pair_for_new(bc_program& program, const bc_list_item& y) {
    if (program.instructions.empty()) return;
    bc_instruction& strand = program.instructions.back();
    if (strand.op != bc_op::strand || strand.to != y.operand.cell || y.operand.kept) return;
    const bc_list_item* const items = &program.lists[strand.list];
    // Exactly two items, both single, may stay apart. Only the op changes, so the list and the
    // cell of the strand remain as they were.
    if (items[0].single && items[1].single && items[1].last) strand.op = bc_op::pair_for_new;
}

// With making.to = 7, the instance is in 7, the constructor in 8 and its argument in 9.
bc_list_item apply_new(bc_writer& w, const bc_list_item& y, bc_wanted wanted) {
    constexpr unsigned cells = 3; // the instance, its constructor, and the argument of that
    bc_instruction making = w.instruction(bc_op::new_instance, y), call = w.instruction(bc_op::construct);
    making.wanted = wanted;
    making.to = w.new_cells(cells);
    call.wanted = bc_wanted::no;
    call.f = {bc_cell(making.to + 1), false};
    call.y = {bc_cell(making.to + 2), false};
    // The constructor's answer is not wanted, so it may go over its argument, in a cell that is
    // released anyway.
    call.to = call.y.cell;
    // Must come before `making` is emitted, while the strand is still the last instruction.
    mark_pair_for_new(w.program, y);
    w.emit(making);
    w.emit(call);
    w.free_cells({making.y, call.f, call.y});
    return bc_in_cell(making.to);
}

} // namespace

bc_list_item bc_write_application(bc_writer& w, const bc_form& f, const bc_list_item& x, const bc_list_item& y,
                                  bc_wanted wanted) {
    const bool dyadic = x.operand.present();
    // With a left argument, or when no answer is wanted, such a reduction is no loop of calls and
    // falls through to the later cases.
    const bool reduces = bc_reduces_call(f) && !dyadic && wanted != bc_wanted::no;
    if (bc_is_called(f) || bc_repeats_call(f) || reduces) return apply_call(w, f, x, y, wanted);
    if (bc_repeats_until(f) && wanted != bc_wanted::no) return apply_until(w, f, x, y, wanted);
    // Swapping the arguments is enough here: 2-⍨5 is written as 5-2.
    if (f.is_derived_by(token::commute) && f.parts[0].is == form_kind::code && dyadic)
        return bc_write_application(w, f.parts[0], y, x, wanted);
    if (f.is != form_kind::code)
        return bc_goes_in_parts(f, dyadic) ? apply_in_parts(w, f, x, y) : apply_derived(w, f, x, y);
    // Functions with their own op are taken only without a left argument, and a slash used as a
    // function only with one.
    if (bc_has_own_op(f) ? dyadic : bc_is_slash(f.code) && !dyadic) throw bc_gives_up{};
    if (bc_is_new(f)) return apply_new(w, y, wanted);
    if (bc_has_own_op(f)) {
        bc_op op = f.is_code(token::execute) ? bc_op::execute : bc_op::new_space;
        if (f.is_code(sysfn_function_code(u"SIGNAL"))) op = bc_op::signal;
        return bc_finish_application(w, w.instruction(op, y), x);
    }
    return f.asks_for_alpha && !dyadic ? find_class_of_alpha(w, y) : apply_primitive(w, f.code, x, y);
}

bc_list_item bc_finish_application(bc_writer& w, bc_instruction in, bc_list_item x) {
    w.give_left(in, x);
    const bc_list_item value = w.emit_value(in);
    // Released after the emit, because the instruction still reads these cells. If it lengthens
    // its argument, they stay taken, so that later values cannot overwrite what a delayed join has
    // yet to read.
    if (!bc_lengthens_argument(in)) w.free_cells({in.x, in.y, in.f}); // a join may run later: see bc_last_uses.h
    return value;
}

// Changes f in place into a form that names the cell of the new closure; forms other than braces
// are left alone.
void bc_write_closure(bc_writer& w, bc_form& f) {
    if (f.is != form_kind::braces) return;
    bc_instruction in = w.instruction(bc_op::closure);
    in.function = f.code;
    in.target = f.routine;
    f = {.is = form_kind::cell, .value = w.emit_value(in)};
}

// The instruction reads the cells of the form's parts, so the caller must drop those parts
// afterwards, not before.
bc_operand bc_write_function(bc_writer& w, const bc_form& f) {
    if (f.has(bc_needs_frame)) throw bc_gives_up{};
    bc_instruction in = w.instruction(bc_op::function);
    in.list = w.keep_form(f);
    return w.emit_value(in).operand;
}

// Goes through nested parts too, so a form must be dropped once only, and not again part by part.
void bc_drop_parts(bc_writer& w, const bc_form& f) {
    for (const bc_form& part : f.parts) bc_drop_parts(w, part);
    w.drop(f.value);
}

} // namespace zalvor
