// The loop of the bytecode executor.
#include "classes/oo_ctors.h"
#include "codes/handlers.h"
#include "core/bytecode/arrays/bc_apply.h"
#include "core/bytecode/arrays/bc_assign_items.h"
#include "core/bytecode/arrays/bc_changed_array.h"
#include "core/bytecode/arrays/bc_functions.h"
#include "core/bytecode/arrays/bc_index.h"
#include "core/bytecode/arrays/bc_items.h"
#include "core/bytecode/arrays/bc_known_errors.h"
#include "core/bytecode/arrays/bc_lengthen.h"
#include "core/bytecode/arrays/bc_primitives.h"
#include "core/bytecode/arrays/bc_scalar.h"
#include "core/bytecode/arrays/bc_short.h"
#include "core/bytecode/arrays/bc_strand.h"
#include "core/bytecode/bc_cache.h"
#include "core/bytecode/bc_structures.h"
#include "core/bytecode/stored/bc_stored.h"
#include "core/bytecode/translation/bc_form_kinds.h"
#include "core/bytecode/translation/bc_last_uses.h"
#include "core/doors/bytecode.h"
#include "core/errors/passed_on.h"
#include "core/parse.h"
#include "memory/heap/mapped.h"
#include "memory/heap/memory1.h"
#include "operators/op.h"
#include "runtime/attention.h"
#include "spaces/sysvars/quadvar.h"

#include <cstdlib>

namespace zalvor {

// Calls, cells, bindings and traps share this one static object: bc_begin sets up the bottom
// activation, run moves bc.top with calls and returns, and bc_walk_roots reports the references
// held in it. constinit turns a dynamic initializer into a compile error.
constinit bc_machine_state bc{}; // a megabyte that no start has to touch
bool bc_running = false;
// Set when one of the two variables exists in the environment, even with an empty text. While it
// is set, run declines the calls that stored code makes.
unsigned bc_watchers = std::getenv("ZALVOR_RESUME") || std::getenv("ZALVOR_STEP"); // debug settings

namespace {

// Names.

inline bool load_plain_function(const bc_instruction* in, const bc_activation* a) {
    // A false answer has written nothing to the window, so the same instruction can still go
    // through bc_load_function.
    if (in->path != bc_nowhere || in->to == bc_window::nothing || bc_role(in->function) != bc_role::function)
        return false;
    const symtab_entry* const entry = a->entry(in->name);
    if (!bc_is_here(entry) || entry->classified() != name_class::function) return false;
    const held function = entry->value;
    // A dfn passes as it is, a tfn only with the `right` flag in its header. Another kind of
    // function takes the slower way.
    if (!is_dfn(function) && !(is_tfn(function) && function.as<function_object>()->header_flags() & header::right))
        return false;
    a->window[in->to] = bc_value::of(pock_share(function));
    return true;
}

inline bool is_plain_name(const bc_instruction* in, const bc_activation* a) {
    if (in->path != bc_nowhere) return bc_takes_store_behind_dot(in, a);
    // One mask tests two things at once: an entry without class bits, and one that can't set off a
    // trigger.
    constexpr word unusual = symtab_entry::class_bits | symtab_entry::may_trigger;
    const symtab_entry* const entry = bc_name(a, in->name);
    // In a direct routine such an entry passes without a further question. Otherwise
    // bc_takes_store decides, and a null entry gets there too.
    const bool becomes_local = a->routine->direct && entry && !(entry->type & unusual); // so it is no GUI member
    return becomes_local || bc_takes_store(entry);
}

inline bool load_own(const bc_instruction* in, bc_value* window) {
    const bc_value value = window[in->own];
    // Besides arrays, a pocket passes if its type word is that of a space record. With another
    // content the window stays as it was, and the caller decides whether the symbol table may be
    // asked instead.
    if (!value.is_array() && !(value.is_pocket() && value->whole_type() == space_record::type_word)) return false;
    window[in->to] = bc_share(value);
    return true;
}

inline bool store_own(const bc_instruction* in, bc_value* window) {
    // Asked before bc_take, so that a declined store leaves the operand in its cell for whoever
    // takes over.
    if (!bc_is_storable(window[in->y.cell])) return false;
    bc_assign(window[in->own], bc_take(window, in->y));
    return true;
}

bc_value system_constant(unsigned code) { // tokens from a file may have any code
    // The remainder keeps the lookup within the table whatever the code is: with 10 entries, code
    // 23 would call entry 3. The function called leaves its value in reg.result, and an action
    // other than act_none becomes a nonce error.
    if (niladic_table[code % niladic_table.size()]() != action::act_none) err_signal(err::nonce);
    return bc_unbox(reg.result.give());
}

bc_value one_name_class(name_class is) {
    bc_short answer;
    answer.items[answer.count++] = std::int32_t(is);
    return answer.packed();
}

void store_alpha(const bc_activation* a, bc_value value) {
    a->window[bc_window::alpha] = value;
    if (!bc_has_frame(a)) return;
    // The window keeps `value` itself, so the frame needs a reference of its own. With a frame,
    // alpha stands in two places, and both have to change together.
    const held boxed = bc_box(bc_share(value));
    bc.frame.as<dfn_frame>()->alpha = boxed;
}

// Control.

// Once a loop has begun, it pays to look up the function's names and to put them back in the end.
inline void count_jump(bc_activation* a) {
    // A count of 0 means that nobody is counting. From the 8 that bc_begin sets, seven jumps just
    // count down and the eighth takes the names into the window.
    if (a->jumps_to_go != 0 && --a->jumps_to_go == 0) [[unlikely]]
        bc_take_own_names(a);
}

// 0 or 1; none when the condition is no simple one.
bc_value truth_of(bc_value condition) {
    // A plain array of one item stands for that item, whatever its rank. So a vector holding just
    // 1 gives 1, while a single 2 or the pair 1 1 gives none.
    if (condition.is_pocket() && condition->is_plain() && condition->item_count() == 1) {
        condition = bc_number_at(condition.get(), condition->data(), 0);
        // The item may have come from a mapped file, so this check has to follow the read and come
        // before the number is used.
        map_meet_lost_page();
    }
    return condition.is_truth() ? condition : bc_none;
}

// Null: declined.
const bc_instruction* branch_target(const bc_instruction* in, bc_activation* a) {
    bc_value line = a->window[in->y.cell];
    if (line.is_pocket()) {
        // Of the arrays only plain vectors are taken. An empty one doesn't jump and goes on with
        // the next instruction; of a longer one the first item counts and the rest is ignored.
        if (!line->is_plain() || line->rank() != 1) return nullptr;
        if (line->shape()[0] == 0) return in + 1;
        line = bc_number_at(line.get(), line->data(), 0);
        map_meet_lost_page();
    }
    if (!line.is_whole()) return nullptr;
    const bc_routine& routine = *a->routine;
    const word number = word(line.integer()) < routine.line_count ? word(line.integer()) : 0;
    const bool leaves_none = number == 0 || number - in->list < in->target;
    if (!leaves_none && !bc_leave_by_jump(a, number)) return nullptr;
    // line_starts serves the whole program; routine.lines is where the part of this routine begins
    // in it.
    return &routine.program->instructions[routine.program->line_starts[routine.lines + number]];
}

bc_outcome enter_structure(const bc_instruction* in, bc_activation* a) {
    if (in->op == bc_op::next_pass) return bc_next_pass(in, a);
    if (in->op == bc_op::begin_loop) return bc_begin_loop(in, a);
    // The single-value form goes first. Only when it declines is the general one tried, so an
    // outcome that it did settle is not worked out twice.
    const bc_outcome outcome = bc_try_single_case(in, a);
    return outcome == bc_outcome::declined ? bc_try_case(in, a) : outcome;
}

bool is_small(bc_value v) {
    constexpr word most_items = 32;
    // 32 items pass and 33 don't. Whatever is no array, an empty cell included, counts as small.
    return !v.is_pocket() || !v->is_array() || v->item_count() <= most_items;
}

// Functions.

inline bool apply_to_wholes(const bc_instruction* in, bc_value* window) {
    const bc_value x = window[in->x.cell], y = window[in->y.cell];
    if (!bc_both_whole(x, y) || bc.decimal) return false;
    const bc_value answer = bc_of_wholes(in->function, x.integer(), y.integer());
    // The target is written on success only, so that bc_combine_vectors and bc_apply_scalar can
    // start from untouched cells after a refusal.
    if (!answer.empty()) window[in->to] = answer;
    return !answer.empty();
}

inline bool add_reals(const bc_instruction* in, bc_value* window) {
    const bc_value x = window[in->x.cell], y = window[in->y.cell];
    // Two whole numbers get here as well when their sum overflowed in `add`. While bc.decimal is
    // set, the sum is left to bc_apply_scalar.
    if (!x.is_number() || !y.is_number() || bc.decimal) return false;
    const bc_value sum = bc_real(x.real() + y.real());
    if (!sum.empty()) window[in->to] = sum;
    return !sum.empty();
}

// Short forms.

inline bc_value reckon(const bc_instruction* in, const bc_value* window) {
    // Unlike apply_to_wholes this writes nothing, because a short form must first find out whether
    // its target cell may be overwritten.
    const bc_value x = window[in->x.cell], y = window[in->y.cell];
    return bc_both_whole(x, y) && !bc.decimal ? bc_of_wholes(in->function, x.integer(), y.integer()) : bc_none;
}

// Destructors may wait, and a mapped file may have lost the items that were read.
inline bool takes_number(bc_value cell) { return (cell.empty() || cell.is_number()) && !rt_attention.raised(); }
inline bool takes_vector(bc_value cell) {
    // A short form writes a number straight over the target, which would lose the reference of a
    // pocket there. A plain pocket is let through here because bc_combine_vectors does the writing
    // then. With attention raised both tests refuse, and the short form goes on at in + 1 instead
    // of in->next.
    return !cell.is_pocket() ? takes_number(cell) : cell->is_plain() && !rt_attention.raised();
}

bool apply_form(const bc_instruction* in, const bc_activation* a) {
    bc_program& program = *a->routine->program;
    held& lasting = program.functions[in->list];
    // bc_apply_pure takes over the reference it is given, so the table's own one has to be shared
    // first.
    if (lasting) return bc_apply_pure(in, a->window, pock_share(lasting));
    held function = bc_make_function(program.forms[in->list], a->window);
    if (bc_is_pure(function)) {
        // Only a form that lasts() may be kept for later runs. Another one is made anew from the
        // window each time it is applied.
        if (program.forms[in->list].lasts()) lasting = pock_share(function);
        return bc_apply_pure(in, a->window, function);
    }
    // Nobody has taken the function over on this path, so its reference must be given back here.
    pock_release(function);
    return false;
}

// In stored code a name without a value is an empty cell.
bool has_all_it_needs(const bc_instruction* call, const bc_value* window) {
    // empty() and present() have to differ: the left cell must be filled if the call has a left
    // argument and empty if it has none.
    return !window[call->y.cell].empty() && window[call->x.cell].empty() != call->x.present() &&
           !window[call->f.cell].is_number();
}

// f holds no function that could be called without a frame.
bool apply_held(const bc_instruction* in, bc_value* window) {
    const held function = window[in->f.cell].boxed();
    // bits and pockets are both possible here. An array can't be applied, and a function that
    // isn't pure needs a frame, so both are refused before an operand is touched.
    if (function.empty() || !bc_is_pure(function) || (function.is_pocket() && function->is_array())) return false;
    if (!in->x.present() && exec_is_hybrid(function)) return false;
    if (function.is_immediate() && bc_is_primitive(unsigned(function.bits))) {
        // The copy carries the primitive as if the code had named it, so the ordinary ways for
        // scalar functions and primitives can be used. The program's own instruction must stay as
        // it is, for f may hold another function next time.
        bc_instruction written = *in;
        written.function = std::uint16_t(function.bits);
        const bool is_scalar = bc_primitive_op(written.function, in->x.present()) != bc_op::primitive;
        return is_scalar ? bc_apply_scalar(&written, window) : bc_apply_primitive(&written, window);
    }
    // The cell of f keeps its reference; bc_apply_pure gets one of its own.
    return bc_apply_pure(in, window, pock_share(function));
}

bool apply_held_to_each(const bc_instruction* in, bc_value* window) {
    const held function = window[in->f.cell].boxed();
    // Pure functions can be applied without a frame. Untranslated ones are let in too, since f¨
    // may work them out as a formula.
    if (!bc_is_pure(function) && !bc_is_untranslated(function)) return false;
    bc_release(window[in->to]);
    return bc_apply_pure(in + 1, window, op_each_of(function)); // each_next, since the call itself keeps its operands
}

bool apply_without_call(const bc_instruction* in, bc_value* window) {
    // A step of `until`, or its test, is a single application like a plain call, because
    // until_next does the looping. The kinds of repetition not listed are declined.
    switch (in->repeated) {
    case bc_repeated::no:
    case bc_repeated::until:
    case bc_repeated::until_test: return apply_held(in, window);
    case bc_repeated::for_each: return apply_held_to_each(in, window);
    default: return false;
    }
}

// The caller is on top again; its next instruction.
inline const bc_instruction* return_from(bc_activation* callee, bc_value result) {
    // Read before bc_leave gives the activation up. The answer's cell is looked up afterwards, in
    // the window of the caller. Whoever calls this must then set its own copies of the activation
    // and the window.
    const bc_instruction* const call = callee->call;
    bc_leave(callee);
    bc.top->window[bc_cell_of_answer(call)] = result;
    return call + 1;
}

struct stop {
    // Where another executor is to take over. It is null after `finish`, when there is nothing to
    // hand over.
    const bc_instruction* at;
    bc_reason why;
};

// Before the token that follows. After `attention` a program goes on where a statement begins. So within a statement
// the next instruction counts as declined, and the token executor takes over. Stored code can go on anywhere.
stop stop_behind(const bc_instruction* in, const bc_activation* a) {
    const bool resumes_anywhere = in->ends_statement || a->routine->stored;
    // next_token counts instructions, so 3 leads to in + 3. The macros below come here only when
    // it isn't 0.
    return {in + in->next_token, resumes_anywhere ? bc_reason::attention : bc_reason::declined};
}

// One instruction after the other, until one declines. `failing` is the one at work when an error leaves.
[[gnu::always_inline]] inline stop run(const bc_instruction* in, const bc_instruction*& failing) {
    // `a` and `w` are copies of bc.top and its window. A case that enters or leaves a function has
    // to set both again before it touches a cell; x() and y() follow by themselves, as they
    // capture by reference.
    bc_activation* a = bc.top;
    bc_value* w = a->window;
    const auto x = [&] { return w[in->x.cell]; };
    const auto y = [&] { return w[in->y.cell]; };
    const auto list = [&] { return &a->routine->program->lists[in->list]; };
    // The cast makes the offset signed, so a target may also lie behind: 0xFFFFFFFD leads to in -
    // 3.
    const auto target = [&] { return in + std::int32_t(in->target); };
    // With two simple numbers there is no vector to combine, and the call is saved.
    const auto combine = [&] { return (x().is_pocket() || y().is_pocket()) && bc_combine_vectors(in, w); };
    // Each case ends with `continue` when it has set `in`, with `break` for the next one, or declines.
#define OR_DECLINE(done)                                                                                               \
    if (!(done)) [[unlikely]]                                                                                          \
        return { in, bc_reason::declined }
// `in` is set before attention is looked at, so the stop names the place where work resumes. These
// are several statements ending in `continue`: under an `if` the macro needs braces.
#define GO_ON_AT(next)                                                                                                 \
    in = (next);                                                                                                       \
    if (rt_attention.raised()) [[unlikely]]                                                                            \
        return {in, bc_reason::attention};                                                                             \
    continue
// Two whole numbers are compared on the spot, so 3 < 5 stores 1. The rest tries the vectors first
// and then the general scalar function.
#define COMPARE(relation)                                                                                              \
    if (bc_both_whole(x(), y()))                                                                                       \
        w[in->to] = bc_value::whole(x().integer() relation y().integer());                                             \
    else                                                                                                               \
        OR_DECLINE(combine() || bc_apply_scalar(in, w));                                                               \
    break
    // What an instruction lets go of may have a destructor, which runs before the next token. GO_ON_AFTER_CALL is for
    // when `in` stands behind that instruction already.
#define AFTER_RELEASE()                                                                                                \
    if (rt_attention.deferred && in->next_token != 0) [[unlikely]]                                                     \
        return stop_behind(in, a);                                                                                     \
    break
// On a return in[-1] is the call. Behind a short form it is the last instruction that the form has
// replaced, for in->next stands right after it.
#define GO_ON_AFTER_CALL()                                                                                             \
    if (rt_attention.deferred && in[-1].next_token != 0) [[unlikely]]                                                  \
        return stop_behind(in - 1, a);                                                                                 \
    continue
    for (;;) {
        // Has to come before the work of the instruction: when an error is thrown, this is how the
        // handler learns where.
        failing = in;
        // An operand can name this cell like another one, so the cases below need no special way
        // for constants.
        w[bc_window::constant] = in->constant;
        switch (in->op) {
        case bc_op::copy: w[in->to] = bc_take(w, in->y); break;
        case bc_op::replace: bc_assign(w[in->to], bc_take(w, in->y)); AFTER_RELEASE();
        case bc_op::drop: bc_release(w[in->y.cell]); AFTER_RELEASE();
        case bc_op::let_go: bc_let_go_of_argument(in, a); AFTER_RELEASE();
        case bc_op::literal: w[in->to] = bc_value::of(pock_share(a->entry(in->name)->value)); break;
        case bc_op::zilde: w[in->to] = bc_value::of(pock_empty_numeric()); break;
        case bc_op::own_variable:
            if (load_own(in, w)) break;
            // If the own cell is in use but holds nothing that can be loaded, the symbol table
            // must not answer in its place. Only a name kept elsewhere falls through to it.
            OR_DECLINE(!bc_is_in_own_cell(in, a));
            [[fallthrough]];
        case bc_op::variable:
            if (const symtab_entry* const entry = a->entry(in->name); bc_is_here(entry) && bc_is_variable(entry))
                [[likely]]
                w[in->to] = bc_read(entry->value.get());
            else
                OR_DECLINE(!a->routine->stored && bc_load_value(in, a));
            break;
        case bc_op::own_to_change:
            if (load_own(in, w)) break;
            OR_DECLINE(!bc_is_in_own_cell(in, a));
            [[fallthrough]];
        case bc_op::member:
        case bc_op::variable_to_change:
            // bc_load_member helps a `member` alone. For a variable that is to be changed, an
            // entry that is no variable declines.
            if (const symtab_entry* const entry = bc_subject(in, a); entry && bc_is_variable(entry)) [[likely]]
                w[in->to] = bc_read(entry->value.get());
            else
                OR_DECLINE(in->op == bc_op::member && bc_load_member(in, a, entry));
            break;
        case bc_op::setting: w[in->to] = bc_unbox(sysfn_sysvar_value(in->name)); break;
        case bc_op::system_constant: w[in->to] = system_constant(in->name); break;
        case bc_op::class_of_alpha:
            // Just two answers are possible here, so an alpha that is neither missing nor an array
            // is declined.
            OR_DECLINE(w[bc_window::alpha].empty() || w[bc_window::alpha].is_array());
            w[in->to] = one_name_class(w[bc_window::alpha].empty() ? name_class::undefined : name_class::variable);
            break;
        case bc_op::pick_space: OR_DECLINE(bc_pick_space(in, w)); break;
        case bc_op::function_name:
            OR_DECLINE(load_plain_function(in, a) ||
                       (!a->routine->stored && bc_load_function(in, a, bc_role(in->function))));
            break;
        case bc_op::niladic_name: OR_DECLINE(bc_load_function(in, a, bc_role::niladic)); break;
        case bc_op::closure: OR_DECLINE(!(w[in->to] = bc_value::of(bc_new_closure(in, a))).empty()); break;
        case bc_op::function:
            w[in->to] = bc_value::of(bc_make_function(a->routine->program->forms[in->list], w));
            break;
        case bc_op::operand: OR_DECLINE(bc_load_operand(in, a)); break;
        case bc_op::part: bc_fetch_part(in, a); break;
        case bc_op::need_value:
            // An empty cell fails both halves, as does a reference to a space.
            OR_DECLINE(x().is_number() || (x().is_pocket() && x()->whole_type() != space_ref::type_word));
            break;
        case bc_op::need_array: OR_DECLINE(y().is_array()); break;
        case bc_op::need_small:
            // With the flag set, a large y may pass as well if bc_has_last_item accepts it. For x
            // there is no such exception.
            OR_DECLINE(is_small(x()) && (is_small(y()) || (in->flag && bc_has_last_item(y()))));
            break;
        case bc_op::strand: w[in->to] = bc_make_strand(list(), w); break;
        case bc_op::index: OR_DECLINE(bc_index(in, list(), w)); AFTER_RELEASE();

        case bc_op::add:
            // An overflow stores nothing: 2147483647 + 1 leaves this branch, and add_reals tries
            // it as 2147483648.
            if (std::int32_t sum;
                bc_both_whole(x(), y()) && !__builtin_add_overflow(x().integer(), y().integer(), &sum))
                w[in->to] = bc_value::whole(sum);
            else
                OR_DECLINE(add_reals(in, w) || combine() || bc_apply_scalar(in, w));
            break;
        case bc_op::subtract:
            // An overflow such as ¯2147483648 - 1 goes on to bc_apply_scalar; combine() has no
            // part in it, since neither operand is a pocket.
            if (std::int32_t rest;
                bc_both_whole(x(), y()) && !__builtin_sub_overflow(x().integer(), y().integer(), &rest))
                w[in->to] = bc_value::whole(rest);
            else
                OR_DECLINE(combine() || bc_apply_scalar(in, w));
            break;
        case bc_op::less: COMPARE(<);
        case bc_op::less_equal: COMPARE(<=);
        case bc_op::equal: COMPARE(==);
        case bc_op::greater_equal: COMPARE(>=);
        case bc_op::greater: COMPARE(>);
        case bc_op::not_equal: COMPARE(!=);
        case bc_op::scalar: OR_DECLINE(apply_to_wholes(in, w) || combine() || bc_apply_scalar(in, w)); break;
        case bc_op::primitive: OR_DECLINE(bc_apply_primitive(in, w)); AFTER_RELEASE();
        case bc_op::fold:
            if (const bc_value answer = bc_fold(in->function, y()); !answer.empty()) {
                // y is let go before the answer is written, or the answer would be lost if both
                // are the same cell. An empty answer has left y alone, and apply_form can still
                // use it.
                bc_done_with(w, in->y);
                w[in->to] = answer;
                break;
            }
            [[fallthrough]];
        case bc_op::derived: OR_DECLINE(apply_form(in, a)); AFTER_RELEASE();
        case bc_op::execute: OR_DECLINE(bc_execute_numbers(in, w)); break;
        case bc_op::call:
            OR_DECLINE(!a->routine->stored || !bc_watchers);
            // True means that the callee is on top with its own window. False leaves the caller on
            // top, so an external function or an application without a frame can still be tried
            // from the same cells.
            if (!bc_call(in)) {
                if (bc_call_external(in)) break;
                // f can't be called. An operator that has asked from outside applies it itself, but not the ≡ of f⍣≡.
                OR_DECLINE((!bc_called_from_outside(a) || bc_is_until(in->repeated)) && apply_without_call(in, w));
                in += in->repeated == bc_repeated::for_each; // f¨ is done: past each_next, which would call again
                AFTER_RELEASE();
            }
            w = (a = bc.top)->window;
            GO_ON_AT(a->routine->entry);
        case bc_op::call_inner:
            OR_DECLINE((!a->routine->stored || !bc_watchers) && bc_call_inner(in));
            w = (a = bc.top)->window;
            GO_ON_AT(a->routine->entry);
        case bc_op::each_begin: OR_DECLINE(bc_begin_each(in, a)); break;
        case bc_op::each_next:
            // The result is asked for if the instruction says so, or if this activation's own
            // caller wants one. While items remain the loop goes back to the call: it is the
            // instruction just before if target is 0, otherwise target leads there.
            if (!bc_next_of_each(in, w,
                                 in->wanted == bc_wanted::as_by_caller ? a->wanted : in->wanted == bc_wanted::yes)) {
                AFTER_RELEASE();
            }
            in = in->target == 0 ? in - 1 : target();
            ws_meet_interrupt(); // what is called again may be no APL code that looks
            continue;
        case bc_op::cells_begin:
            OR_DECLINE(bc_begin_cells(in, a));
            // An empty counter means that there are no cells to call for, and the jump passes over
            // the body.
            if (!w[in->counter()].empty()) break;
            in = target();
            continue;
        case bc_op::cells_end: bc_end_cells(in, w); AFTER_RELEASE();
        case bc_op::at_begin: bc_begin_at(in, a); break;
        case bc_op::at_end: bc_end_at(in, a); break;
        case bc_op::power_begin: OR_DECLINE(bc_begin_power(in, a)); break;
        case bc_op::power_next:
            if (!bc_next_of_power(in, a)) {
                AFTER_RELEASE();
            }
            --in;
            ws_meet_interrupt(); // what is called again may be no APL code that looks
            continue;
        case bc_op::until_next: {
            // w[to] holds the answer of the test. If it is 1, what x holds stays as the result; if
            // it is 0, that value moves to y and becomes the argument of another round.
            const bc_value holds = truth_of(w[in->to]);
            OR_DECLINE(!holds.empty());
            bc_assign(w[in->to], bc_none);
            bc_release(w[in->y.cell]);
            if (holds.integer()) {
                AFTER_RELEASE();
            }
            // The reference moves with the value, and x is empty for the next round. The old y was
            // released above, so nothing is overwritten that still owns something.
            w[in->y.cell] = std::exchange(w[in->x.cell], bc_none);
            in = target();
            continue;
        }
        case bc_op::reduce_begin:
            OR_DECLINE(bc_begin_reduce(in, a));
            // An empty counter means no call. With this instruction at 10 and the call at 11, += 2
            // stands on reduce_next at 12, and the common ++in goes on at 13.
            if (!w[in->counter()].empty()) break;
            in += 2;
            AFTER_RELEASE();
        case bc_op::reduce_next:
            if (!bc_next_of_reduce(in, a)) {
                AFTER_RELEASE();
            }
            --in;
            ws_meet_interrupt(); // what is called again may be no APL code that looks
            continue;
        case bc_op::beginning:
            // Together with the common ++in this passes over the next two instructions: from 20
            // the loop goes on at 23.
            if (!bc_begin_beginning(in, w)) in += 2;
            break;
        case bc_op::new_instance: OR_DECLINE(bc_new_instance(in)); break;
        case bc_op::pair_for_new: {
            // The new_instance behind is tried with the items as they lie, which saves the strand.
            // Failing that, the strand is made after all, since new_instance expects it as its
            // operand.
            const bool made = bc_new_instance(in + 1, list());
            if (!made) w[in->to] = bc_make_strand(list(), w);
            // Must precede the check: the strand is made already, so a decline has to name
            // new_instance and not this instruction, which would make it again.
            ++in;
            OR_DECLINE(made);
            break;
        }
        case bc_op::new_space: OR_DECLINE(bc_new_space(in)); break;
        case bc_op::construct:
            // Without a constructor in f there is nothing to run. Otherwise bc_construct puts an
            // activation on top, as a call does.
            if (w[in->f.cell].empty()) break;
            bc_construct(in);
            w = (a = bc.top)->window;
            GO_ON_AT(a->routine->entry);
        // Declines without doing anything. execute_until_error knows the instruction by its op and
        // looks for a trap that catches the signal.
        case bc_op::signal: return {in, bc_reason::declined};
        case bc_op::implements: OR_DECLINE(reg.previous_space && !(in->flag && oo_base_needs_construction())); break;

        case bc_op::need_own_name:
            if (bc_is_in_own_cell(in, a)) break;
            [[fallthrough]];
        case bc_op::need_plain_name: OR_DECLINE(is_plain_name(in, a)); break;
        case bc_op::need_items: OR_DECLINE(bc_has_items(y(), in->target)); break;
        case bc_op::item: w[in->to] = bc_item(w[in->y.cell], in->target); break;
        case bc_op::store_own:
            if (bc_is_in_own_cell(in, a)) {
                OR_DECLINE(store_own(in, w));
                AFTER_RELEASE();
            }
            [[fallthrough]];
        case bc_op::store: {
            symtab_entry* entry = bc_subject(in, a);
            // A number owns nothing, so it can be copied into the variable without taking it from
            // its cell. If bc_overwrite refuses, the steps below replace the whole value.
            if (y().is_number() && entry && bc_is_variable(entry) && bc_overwrite(entry, y())) break;
            // Comes before bc_enter_behind_dot, so that a value that can't be stored doesn't leave
            // a new name behind.
            OR_DECLINE(bc_is_storable(y()));
            if (!entry) entry = bc_enter_behind_dot(in, a);
            OR_DECLINE(bc_takes_store(entry));
            bc_replace_value(entry, bc_take(w, in->y));
            AFTER_RELEASE();
        }
        case bc_op::store_own_local:
            // bc_elsewhere marks a name whose value isn't kept in the window; such a store goes to
            // the symbol table below.
            if (w[in->own].bits != bc_elsewhere.bits) {
                OR_DECLINE(store_own(in, w));
                AFTER_RELEASE();
            }
            [[fallthrough]];
        case bc_op::store_local: {
            OR_DECLINE(bc_is_storable(y()));
            symtab_entry* const entry = bc_make_local(a, in->name);
            OR_DECLINE(entry);
            bc_store(entry, bc_take(w, in->y));
            AFTER_RELEASE();
        }
        case bc_op::store_setting: OR_DECLINE(bc_store_setting(in, a)); break;
        case bc_op::replace_variable: OR_DECLINE(bc_replace_variable(in, a)); AFTER_RELEASE();
        case bc_op::modify: OR_DECLINE(bc_modify(in, a)); AFTER_RELEASE();
        case bc_op::define: OR_DECLINE(bc_define(in, a)); AFTER_RELEASE();
        case bc_op::store_item: OR_DECLINE(bc_store_item(in, a)); AFTER_RELEASE();
        case bc_op::need_variable: OR_DECLINE(bc_array_to_change(in, a)); break;
        case bc_op::store_selected: OR_DECLINE(bc_store_selected(in, a)); AFTER_RELEASE();
        case bc_op::resize: OR_DECLINE(bc_resize_variable(in, a)); AFTER_RELEASE();
        case bc_op::store_alpha: store_alpha(a, bc_take(w, in->y)); break;

        // GO_ON_AT looks for attention here, so even a loop without calls can be stopped.
        case bc_op::jump: count_jump(a); GO_ON_AT(target());
        case bc_op::jump_when: {
            bc_value condition = y();
            // A simple 0 or 1 needs no letting go, so bc_done_with is left to the slow branch.
            if (!condition.is_truth()) [[unlikely]] {
                condition = truth_of(condition);
                OR_DECLINE(!condition.empty());
                bc_done_with(w, in->y);
            }
            // The flag is the value to jump on: with flag 1, a condition of 0 goes on with the
            // next instruction.
            if (bool(condition.integer()) != in->flag) break;
            // A jump forward can't close a loop by itself, so it is neither counted nor does it
            // look for attention. Jumps back do both.
            if (std::int32_t(in->target) > 0) {
                in = target();
                continue;
            }
            count_jump(a);
            GO_ON_AT(target());
        }
        case bc_op::jump_with_alpha:
            if (x().empty()) break;
            in = target();
            continue;
        case bc_op::branch: {
            // Null declines with y still in its cell. Only once the target is known may y be let
            // go.
            const bc_instruction* const next = branch_target(in, a);
            OR_DECLINE(next);
            bc_done_with(w, in->y);
            GO_ON_AT(next);
        }
        case bc_op::next_pass:
            // The quick way for the next pass. If it refuses, enter_structure tries the general
            // one for the same instruction.
            if (bc_next_single(in, a)) {
                count_jump(a);
                GO_ON_AT(target());
            }
            [[fallthrough]];
        case bc_op::begin_loop:
        case bc_op::try_case: {
            const bc_outcome outcome = enter_structure(in, a);
            OR_DECLINE(outcome != bc_outcome::declined);
            // goes_on continues behind this instruction. What is neither this nor declined jumps
            // to the target.
            if (outcome == bc_outcome::goes_on) {
                AFTER_RELEASE();
            }
            GO_ON_AT(target());
        }
        case bc_op::begin_selection: OR_DECLINE(bc_begin_selection(in, a)); GO_ON_AT(target());
        case bc_op::begin_trap: OR_DECLINE(bc_begin_trap(in, a)); break;
        case bc_op::leave_structures: OR_DECLINE(bc_leave_structures(in, a)); AFTER_RELEASE();
        case bc_op::result:
            if (in->flag && !a->wanted) {
                bc_release(w[in->y.cell]);
                w[in->y.cell] = bc_none;
            }
            // A frame, or a wanted result that is missing, can't be settled here, so the stop
            // hands the return over.
            if (bc_has_frame(a) || (y().empty() && a->wanted)) [[unlikely]]
                return {in, bc_reason::result};
            // If the call repeats and there is more to do, the same activation starts again at its
            // entry and the caller stays untouched.
            if (a->call->repeated != bc_repeated::no && bc_call_again(a, in->y)) {
                GO_ON_AT(a->routine->entry);
            }
            // From here on an error belongs to the call in the caller. Below, bc_take fetches the
            // value before return_from gives the callee's activation up.
            failing = a->call;
            in = return_from(a, bc_take(w, in->y));
            // Activations lie one after the other, so the caller is the one just below.
            w = (--a)->window;
            GO_ON_AFTER_CALL();
        case bc_op::exit: {
            bc_value result;
            OR_DECLINE(!bc_has_frame(a) && bc_defined_result(a, result));
            failing = a->call;
            in = return_from(a, result);
            w = (--a)->window;
            GO_ON_AFTER_CALL();
        }
        case bc_op::leave: return {in, bc_reason::declined};
        case bc_op::leave_with_value: OR_DECLINE(y().empty()); break; // the token executor shows the value, if any
        case bc_op::finish: return {nullptr, bc_reason::result};
        case bc_op::empty_slots:
            for (bc_value& slot : std::span(w + bc_window::first_slot, in->target)) {
                // Released and then set to none, as bc_walk_roots would otherwise still find the
                // old reference in the slot.
                bc_release(slot);
                slot = bc_none;
            }
            break;
        case bc_op::need_arguments:
            // The check concerns the call that follows. A decline then names that call, and
            // otherwise it runs next.
            ++in;
            OR_DECLINE(has_all_it_needs(in, w));
            continue;
        case bc_op::more_items:
        case bc_op::loop_item:
        case bc_op::stored: OR_DECLINE(bc_stored_step(in, a)); AFTER_RELEASE();

        case bc_op::short_function:
            // A short form does the work of several instructions and then skips them by in->next.
            // If it can't, `break` leads to in + 1 with nothing written, and they run one by one.
            if (const bc_value answer = reckon(in, w); !answer.empty() && takes_number(w[in->to])) {
                w[in->to] = answer;
                in = in->next;
                continue;
            }
            if (!takes_vector(w[in->to]) || !combine()) break;
            in = in->next;
            continue;
        case bc_op::short_sum:
            if (std::int32_t sum; bc_both_whole(x(), y()) &&
                                  !__builtin_add_overflow(x().integer(), y().integer(), &sum) &&
                                  takes_number(w[in->to])) {
                w[in->to] = bc_value::whole(sum);
                in = in->next;
                continue;
            }
            if (!takes_vector(w[in->to]) || !combine()) break;
            in = in->next;
            continue;
        case bc_op::short_jump:
            // An answer other than 0 or 1, or none at all, breaks off. The operands were only
            // read, so the instructions behind find them unchanged.
            if (const bc_value answer = reckon(in, w); answer.is_truth()) {
                if (bool(answer.integer()) == in->flag) {
                    GO_ON_AT(target());
                }
                in = in->next;
                continue;
            }
            break;
        case bc_op::short_comparison:
            if (!bc_both_whole(x(), y())) break;
            if (bc_are_in_order(in->function, x(), y()) == in->flag) {
                GO_ON_AT(target());
            }
            in = in->next;
            continue;
        case bc_op::short_repeat:
            if (!bc_both_whole(x(), y())) break;
            // The other way round from short_comparison: here the target is taken at once, and it
            // is in->next that looks for attention.
            if (bc_are_in_order(in->function, x(), y()) == in->flag) {
                in = target();
                continue;
            }
            GO_ON_AT(in->next);
        case bc_op::short_index:
            // The item replaces the old content without a release, so the target must hold nothing
            // or a number.
            if (const bc_value item = bc_number_in_vector(x(), y()); !item.empty() && takes_number(w[in->to])) {
                w[in->to] = item;
                in = in->next;
                continue;
            }
            break;
        case bc_op::short_extension:
            if (!bc_extend(in, a)) break;
            in = in->next;
            continue;
        case bc_op::short_front:
        case bc_op::short_queue:
            if (!bc_change_front(in, a)) break;
            in = in->next;
            // The change may have let go of a value with a destructor, so attention is looked at
            // here, unlike after short_extension.
            GO_ON_AFTER_CALL();
        case bc_op::short_store_item:
            if (!bc_put_into_vector(w[in->own], x(), y())) break;
            in = in->next;
            continue;
        case bc_op::try_store_item:
            if (!bc_store_item(in, a)) break;
            in = in->next;
            GO_ON_AFTER_CALL();
        case bc_op::short_pass:
            if (!bc_next_stored_item(in, w)) break;
            GO_ON_AT(in->next);
        // Spares the test for an unknown op. An op added without a case here is undefined
        // behaviour, not a decline.
        default: __builtin_unreachable();
        }
        ++in;
    }
#undef OR_DECLINE
#undef GO_ON_AT
#undef COMPARE
#undef AFTER_RELEASE
#undef GO_ON_AFTER_CALL
}

void leave_frames(const bc_instruction* failing) {
    // Called from outside, the executor comes to rest. Otherwise the frames are handed over; the
    // action returned is dropped because the error itself goes on.
    if (bc_called_from_outside(bc.top))
        bc_rest();
    else
        static_cast<void>(bc_hand_over(failing, bc_reason::error));
}

// In (y)∇⍵,x the comma waits until y is there. If y fails, the token executor begins at the comma: see bc_last_uses.h.
const bc_instruction* join_passed_by(const bc_instruction* at) {
    const bc_routine& routine = *bc.top->routine;
    return routine.program && routine.direct && !routine.stored ? bc_waiting_join(at) : nullptr;
}

bool comes_again(const apl_error& error) { // when the same code runs once more; an interrupt doesn't
    return !error.is_request() && !err_is_interrupt(error.number);
}

// The executor goes on at an instruction, or another action comes next.
struct continuation {
    // Where bc_execute continues. If it is null, the loop ends and `go` is its answer.
    const bc_instruction* at;
    action go = action::act_none;
};

continuation go_on_at(const bc_instruction* next) {
    if (!rt_attention.raised()) return {next};
    return {nullptr, bc_hand_over(next, bc_reason::attention)};
}

[[gnu::noinline]] continuation meet_error(const bc_instruction* failing, apl_error error, bool thrown) {
    // The order matters: first see whether the code can run again from an earlier or the same
    // place, then look for a trap, and only then leave the frames and pass the error on.
    const bc_instruction* again = join_passed_by(failing);
    // Only an error that was thrown can begin again at the failing instruction. One found by
    // bc_known_error is repeated just for a waiting comma.
    if (!again && thrown && bc_begins_again(failing, bc.top)) again = failing;
    if (again && comes_again(error)) return {nullptr, bc_hand_over(again, bc_reason::error_to_repeat)};
    if (const bc_instruction* const next = bc_catch(failing, error)) return go_on_at(next);
    leave_frames(failing);
    return {nullptr, err_pass_on(std::move(error))};
}

} // namespace

// Such a function may be a mere formula, like {⍵+1}. For many items f¨ computes that at once (operators/fast/formula.h)
// and calls nobody: so the function never becomes hot, and is never translated.
bool bc_is_untranslated(held function) {
    // These two tests guard the access as a dfn_frame below.
    if (!is_dfn(function) || bc_local_function::is(function)) return false;
    const auto direct = function.as<dfn_frame>();
    // It counts as translated if it carries bytecode or if a program is found for its code and
    // body.
    return !direct->bytecode && !bc_find_program(direct->code, direct->body);
}

void bc_walk_roots(slot_visitor visit) {
    // The cache holds references even while no activation exists, so it is walked before bc.top is
    // tested.
    bc_walk_cache(visit);
    if (!bc.top) return;
    for (held* kept : {&bc.frame, &bc.bytecode, &bc.pending_function, &bc.spare_structure, &bc.running, &bc.scope})
        if (kept->is_pocket()) visit(*kept);
    for (bc_activation* a = bc.activations; a <= bc.top; ++a)
        for (held* kept : {&a->names, &a->structures, &a->outer_space, &a->outer_level})
            if (kept->is_pocket()) visit(*kept);
    // One pass from the first cell to the end of the top window covers the callers' windows too.
    // The visitor gets the cell itself, not a copy, so a change it makes lands in place.
    for (bc_value* cell = bc.cells; cell != bc.top->window + bc.top->routine->cells; ++cell)
        if (cell->is_pocket()) visit(reinterpret_cast<held&>(*cell));
    for (bc_trap& trap : std::span(bc.traps, bc.trap_count)) {
        if (trap.error_numbers.is_pocket()) visit(reinterpret_cast<held&>(trap.error_numbers));
        if (trap.diagnostics) visit(trap.diagnostics);
    }
    // bindings_top stands behind the last binding in use, whereas bc.top above is itself the last
    // activation.
    for (bc_binding* b = bc.bindings; b != bc.bindings_top; ++b) {
        visit(b->entry);
        if (b->value.is_pocket()) visit(b->value);
    }
}

void bc_begin(const bc_routine* routine) {
    bc_running = true;
    bc.top = bc.activations;
    bc.bindings_top = bc.bindings;
    *bc.top = {.routine = routine, .window = bc.cells, .bindings = bc.bindings, .names = pock_share(reg.name_table)};
    bc.cells[bc_window::omega] = bc.cells[bc_window::alpha] = bc.cells[bc_window::nothing] = bc_none;
    // At first no name lives in the window, so loads and stores go to the symbol table until own
    // cells are taken.
    std::ranges::fill(bc.top->own_cells(), bc_elsewhere);
    constexpr std::uint8_t patience = 8;
    // Without own cells there is nothing to gain from counting, and direct routines don't count
    // from here either.
    if (routine->own_cells != 0 && !routine->direct) bc.top->jumps_to_go = patience;
    bc.frame = pock_share(reg.si_top);
    // The reference moves over and the register is left empty, so it has a single owner.
    bc.pending_function = std::exchange(reg.pending_function, held{});
    bc.running = pock_share(held(exec_running_dfn()));
    bc.scope = pock_share(bc.running);
    bc.switched = false;
    bc_read_settings();
    // Keeps the setting for this run and puts the mode back to 1 for what comes after.
    bc.result_expected = std::exchange(exec.modes.result_expected, 1);
}

namespace {

constexpr std::size_t cache_line = 64;

// The loop's short steps take up to a fifth longer where the linker happens to put it badly.
[[gnu::flatten, gnu::aligned(cache_line)]] continuation execute_until_error(const bc_instruction* first) {
    // Declared outside the try, because both handlers need it after run has been left by an
    // exception.
    const bc_instruction* failing = first;
    stop stopped;
    try {
        do {
            stopped = run(first, failing);
            // Only stored code gets a second chance: bc_stored_retry may name an instruction to go
            // on at, and null ends the loop.
            const bool declined = stopped.why == bc_reason::declined && bc.top->routine->stored;
            first = declined ? bc_stored_retry(stopped.at) : nullptr;
        } while (first);
    } catch (apl_error& error) {
        return meet_error(failing, std::move(error), true);
    } catch (...) {
        // An exception that is no APL error can't be trapped by the program, so the frames are
        // left and it travels on.
        leave_frames(failing);
        throw;
    }
    if (stopped.why == bc_reason::declined && stopped.at->op == bc_op::signal)
        if (const bc_instruction* const next = bc_catch_signal(stopped.at)) return go_on_at(next);
    // After need_arguments or pair_for_new has stepped ahead, stopped.at is no longer `failing`.
    // Then the error isn't looked up, as the instruction declined is not the one begun.
    if (stopped.why == bc_reason::declined && stopped.at == failing)
        if (std::optional<apl_error> known = bc_known_error(failing))
            return meet_error(failing, std::move(*known), false);
    // After `finish`, or when called from outside, nothing is handed over and the answer is
    // act_none.
    if (!stopped.at || bc_called_from_outside(bc.top)) return {nullptr};
    const bc_instruction* const join = stopped.why == bc_reason::declined ? join_passed_by(stopped.at) : nullptr;
    return {nullptr, bc_hand_over(join ? join : stopped.at, stopped.why)};
}

} // namespace

action bc_execute(const bc_instruction* first) {
    // A trapped error comes back as an instruction to go on at, and the next turn enters a fresh
    // try block for it.
    continuation next{first};
    while (next.at) next = execute_until_error(next.at);
    return next.go;
}

} // namespace zalvor
