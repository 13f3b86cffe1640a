/*
 * Runs a primitive or derived function for one instruction through the registers, as the token
 * executor would. Arguments go from the window to the registers, a handler or exec_apply_from_loop
 * does the work, and the answer goes to the instruction's target cell, or for bc_modify into the
 * variable. An action other than act_none means that the work isn't finished here: take_back then
 * clears the registers and the instruction is declined. That works only while the window still has
 * its arguments, so they are shared, except for functions that may use them up.
 */
#include "core/bytecode/arrays/bc_apply.h"

#include "codes/handlers.h"
#include "core/bytecode/arrays/bc_changed_array.h"
#include "core/bytecode/arrays/bc_functions.h"
#include "core/bytecode/arrays/bc_items.h"
#include "core/bytecode/arrays/bc_known_errors.h"
#include "core/bytecode/arrays/bc_short.h"
#include "core/parse.h"
#include "operators/fast/short_vectors.h"

namespace zalvor {

namespace {

// These never run APL code, and may build their answer in an argument that nobody else holds.
constexpr bool uses_up_arguments(unsigned function) {
    // Add a function only if its handler can end in nothing but act_none or an error. Its
    // arguments have left the window, so the instruction can no longer be declined.
    switch (function) {
    case token::plus... token::not_equal:
    case token::comma:
    case token::table:
    case token::rho:
    case token::reverse:
    case token::reverse_first:
    case token::up:
    case token::down:
    case token::roll: return true;
    default: return false;
    }
}

inline bool has_array_arguments(const bc_instruction* in, const bc_value* window) {
    return window[in->y.cell].is_array() && (!in->x.present() || window[in->x.cell].is_array());
}

// A namespace of ours runs no code when a primitive takes it.
bool takes_arguments(const bc_instruction* in, const bc_value* window) {
    const bool dyadic = in->x.present();
    const auto takes = [&](bc_value argument, bool on_left) {
        if (argument.is_array()) return true;
        // A space with interface_info is refused here; for the others it depends on the function
        // and on the side.
        return bc_is_space(argument) && !ns_deref_space(argument.boxed())->interface_info &&
               exec_takes_space(in->function, on_left, dyadic);
    };
    return takes(window[in->y.cell], false) && (!dyadic || takes(window[in->x.cell], true));
}

void load_arguments(const bc_instruction* in, bc_value* window, bool use_up) {
    // Taking moves the cell's reference to the register, which may make it the only one. Sharing
    // leaves the cell as it was.
    const auto value = [&](bc_operand o) { return bc_box(use_up ? bc_take(window, o) : bc_share(window[o.cell])); };
    reg.right.value = value(in->y);
    reg.left.value = value(in->x);
}

inline void take_result(const bc_instruction* in, bc_value* window) {
    map_meet_lost_page();
    bc_clear(reg.left);
    bc_clear(reg.right);
    // bc_take_answer is done with the argument cells before it writes the answer, so the target
    // may be one of them.
    bc_take_answer(in, window, bc_unbox(reg.result.give()));
}

// The function has turned to APL code after all. Nothing of that has run yet, so it can be taken back.
bool take_back() {
    // Always returns false, so that callers can decline with its result. It also serves before any
    // argument is loaded, to release the function.
    exec_forget_transfer();
    si_cut_back_to(bc.frame.as<si_frame>());
    for (unsigned i = 1; i < register_count; ++i) register_at(i).release();
    pock_release(reg.function);
    return false;
}

// Whoever assigns the answer must know whether it is the file's array itself: see exec_own_result.
bool may_answer_file(const bc_instruction* in, const bc_value* window) {
    const auto is_in_file = [&](bc_operand o) {
        return window[o.cell].is_pocket() && map_is_mapped(window[o.cell].get());
    };
    return is_in_file(in->y) || (in->x.present() && is_in_file(in->x));
}

} // namespace

bool bc_apply_handler(const bc_instruction* in, bc_value* window) {
    if (!takes_arguments(in, window) || bc_known_error(in)) return false;
    const bool use_up = uses_up_arguments(in->function);
    // Must be settled before loading: once the arguments are used up there is no way back.
    if (use_up && may_answer_file(in, window)) [[unlikely]]
        return false;
    load_arguments(in, window, use_up);
    reg.function = held::immediate(in->function);
    const handler_pair& row = handler_table[in->function];
    if ((in->x.present() ? row.dyadic() : row.monadic()) != action::act_none) [[unlikely]] {
        // Declining would leave the window without its arguments, so this has to be an error.
        if (use_up) err_signal(err::nonce);
        return take_back();
    }
    // Such an answer may be the file's own array. The arguments were shared, so it can still be
    // declined.
    if (!use_up && reg.result.is_pocket() && map_is_mapped(reg.result.get())) [[unlikely]]
        return take_back();
    pock_release(reg.function);
    take_result(in, window);
    return true;
}

namespace {

// What the derived function in its register makes of short vectors: u∘.+v, 2-/v or ∧\v.
bc_value apply_to_short(const bc_instruction* in, const bc_value* window) {
    // None means that no short way fits, and the caller goes on to the full one. An empty x stands
    // for a call with one argument.
    const held function = reg.function;
    const bc_value x = window[in->x.cell], y = window[in->y.cell];
    const bool derived = function.is_pocket() && function->kind() == pocket_class::code_cell;
    if (!derived || !y.is_pocket() || function->type & code_cell::train) return bc_none;
    const auto words = reinterpret_cast<const held*>(window);
    const held &left = words[in->x.cell], &right = words[in->y.cell];
    held made;
    if (x.is_pocket())
        made = op_combine_short(function, left, right);
    else if (x.bits == bc_value::whole(2).bits)
        made = op_combine_neighbours(function, right);
    else if (x.empty())
        made = op_scan_short(function, right);
    return made ? bc_unbox(made) : bc_none;
}

} // namespace

// As the reference is handed over, it must be released on the short way and on declining too. The
// operand in->f is let go only on success, so a declined instruction still finds it.
bool bc_apply_pure(const bc_instruction* in, bc_value* window, held function) {
    reg.function = function;
    if (const bc_value answer = apply_to_short(in, window); !answer.empty()) {
        pock_release(reg.function);
        bc_take_answer(in, window, answer);
        bc_done_with(window, in->f);
        return true;
    }
    if (!has_array_arguments(in, window)) return take_back();
    load_arguments(in, window, false);
    if (exec_apply_from_loop() != action::act_none) return take_back();
    take_result(in, window);
    bc_done_with(window, in->f);
    return true;
}

bool bc_modify(const bc_instruction* in, const bc_activation* a) {
    const symtab_entry* const entry = bc_variable_to_change(in, a);
    bc_value x = entry ? bc_value::of(entry->value) : bc_none, y = a->window[in->y.cell];
    if (!entry || !y.is_array()) return false;
    const bc_form& form = a->routine->program->forms[in->list];
    // With x at 10, x-⍨←3 stores 3-10, which is ¯7, so the short way needs the two exchanged.
    if (form.parts[0].is_derived_by(token::commute)) std::swap(x, y);
    // The short way would make a hashed array an ordinary one. Such an array has a second holder, its mark: see
    // memory/tables/hashed.h.
    const bool may_be_hashed = entry->value.is_pocket() && !bc_may_change(entry->value.get());
    if (!may_be_hashed && bc_take_changed(in, a, bc_short_dyadic(in->function, x, y))) return true;
    reg.function = bc_make_function(form, a->window);
    reg.right.value = bc_box(bc_share(a->window[in->y.cell]));
    // The variable is looked up again instead of using entry, since a function has been made and a
    // value boxed in between.
    reg.left.share(bc_variable_to_change(in, a));
    exec.modes.result_expected = 0;
    const action go = exec_apply_from_loop();
    // Put back before the action is examined, so that both ways out leave it set.
    exec.modes.result_expected = 1;
    if (go != action::act_none) return take_back();
    // Only y is let go: the new value is in the variable, and no answer goes to the window.
    bc_done_with(a->window, in->y);
    return true;
}

} // namespace zalvor
