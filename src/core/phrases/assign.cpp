/*
 * Carries out ← with the place in the left-argument register and the value in the right one.
 * idx_indexed_assign picks a path by what the place is: a name, a selected part, a strand or a
 * place in another space. The strand and space paths put one item or the inner place in the
 * registers and call it again, so the forms nest. If modes.result_expected is set, the value is
 * passed on in the result register, or a function in the function register; otherwise it is
 * released. A strand keeps its progress in a stack frame, from which idx_resume_strand goes on.
 */
#include "core/assign.h"

#include "arrays/select/selassi.h"
#include "arrays/select/store.h"
#include "classes/oo_include.h"
#include "classes/oo_lookup.h"
#include "codes/messages/general_messages.h"
#include "core/cells/resolve.h"
#include "core/doors/triggers.h"
#include "core/functions/fnattr.h"
#include "core/functions/function.h"
#include "core/functions/siwalk.h"
#include "core/parse.h"
#include "memory/values/acc.h"
#include "memory/values/unshare.h"
#include "operators/op.h"
#include "session/io.h"
#include "spaces/doors/binding_doors.h"
#include "spaces/space.h"

namespace zalvor {

namespace {

// Progress lies here rather than in C++ locals, so that the loop can be left during an item and
// taken up again at the next one.
struct strand_frame : slots_frame {
    held targets, values; // words 5, 6 of the frame
    word item, items;     // 7, 8
    word result_expected; // 9
    static constexpr unsigned held_words = 2;
};

enum class value_kind { array, space, function, op };
bool is_operator(held value) {
    // The modes are asked before the value, whatever it is, so arrays and spaces have to be ruled
    // out first, as kind_of_value does.
    if (exec.modes.function_expression == operator_value || exec.returned == operator_value) return true;
    if (value.is(pocket_class::code_cell)) return op_kind_of(value) != token_state::function;
    if (is_dfn(value)) return value.as<dfn_frame>()->kind_of() != dfn_frame::function;
    return value->kind() == pocket_class::function &&
           value.as<function_object>()->header_flags() & header::left_operand;
}

value_kind kind_of_value() {
    const held value = reg.right.value;
    if (value->is_array() || value->kind() == pocket_class::cell || value->whole_type() == null_type_word)
        return value_kind::array;
    if (ns_is_space(value)) return value_kind::space;
    return is_operator(value) ? value_kind::op : value_kind::function;
}

[[noreturn]] void class_would_change() { err_signal(err::syntax, why::cant_change_nameclass_on_assignment); }

symtab_entry* target() { return reg.left.value.as<symtab_entry>(); }

// The new value gets its own reference before the old one is released, so x←x can't free what it
// is storing. The right-argument register keeps its reference, to pass the value on.
void store() {
    held old = std::exchange(target()->value, pock_share(reg.right.value));
    pock_release(old);
}

// A space lies under its name itself, save for the current one and those around it: they would hold themselves.
void store_space() {
    space_record* space = ns_deref_space(reg.right.value);
    target()->classify(space->flags & space_record::type_path ? name_class::type_path_space : name_class::space);
    held kept = pock_share(ns_is_within(reg.current_space.as<space_record>(), space) ? space->reference : held(space));
    std::swap(target()->value, kept);
    pock_release(kept);
}

// Whether the user assigns in the session. Only then ⎕AT tells who made a direct function, and when: those that other
// functions make live too short for that.
bool is_made_by_hand() {
    si_frame* const level = si_nearest_function_level(si_top());
    const symtab_entry* const runs = level ? tfn_own_name(si_function_of(level)) : nullptr;
    return !level || (runs && runs->text() == typed_block_name);
}

// A direct function knows the name under which it is shown in the state indicator; each name has its own.
void name_direct_function(slot& function) {
    // Other holders of the function must keep their name: after f←{⍵} and g←f, g has a copy named
    // g while f still has its own.
    pock_unshare(function);
    held& name = function.value.as<dfn_frame>()->name;
    held old = std::exchange(name, pock_share(reg.left.value));
    pock_release(old);
    if (is_made_by_hand()) io_stamp_function(function);
}

void store_function(name_class as) {
    if (is_dfn(reg.right.value)) {
        name_direct_function(reg.right);
    } else if (as == name_class::op && reg.right.is(pocket_class::code_cell) &&
               is_dfn(reg.right.value.as<code_cell>()->code)) { // in a cell that waits for operands
        pock_unshare(reg.right);
        // name_direct_function may replace what is in the slot it gets, so the code is lent to a
        // slot of its own and then swapped back into the cell.
        temp_entry direct;
        std::swap(direct.value, reg.right.value.as<code_cell>()->code);
        name_direct_function(direct);
        std::swap(direct.value, reg.right.value.as<code_cell>()->code);
    }
    // Naming comes before this store, because unsharing may have put a copy in the register, and
    // the name has to get that copy.
    store();
    target()->classify(as);
    if (!(target()->type & symtab_entry::localised))
        oo_note_functions_changed(temp_entry{pock_share(ns_owner_space(target()))});
}

// The one door after a store into the name in the left-argument register.
void note_assigned(const slot& old_value, const slot& indexers) {
    if (target()->type & symtab_entry::may_trigger) trig_queue_variable(reg.left, old_value, indexers);
}

bool stores_through_cell(const symtab_entry* entry) {
    return exec_is_cell(entry->value) && exec_kind_of(entry->value).store;
}

// The value that the assignment passes on is in the result register.
action assign_through_cell() {
    if (!exec.modes.result_expected) reg.result.release();
    // The cell takes the place of the name in the register, so target() can't be used after this.
    reg.left.share(target()->value);
    return exec_assign_cell();
}

action assign_name() {
    symtab_entry* entry = target();
    if (entry->type & symtab_entry::may_trigger) db_check_assignment(entry, reg.right.value);
    const name_class named = entry->classified();
    if (named == name_class::system) return io_assign_system_name(entry->system_slot());
    const value_kind kind = kind_of_value();
    const bool is_function = kind == value_kind::function || kind == value_kind::op;
    const slot whole;
    temp_entry old;
    // The store releases the old value, so a reference is kept for the trigger; other names are
    // spared it.
    if (entry->type & symtab_entry::may_trigger) old.share(entry->value);
    // A name may go between array and space, and between function and operator, but not across:
    // after x←5, x←+/ is an error, whereas the name of a function can take an operator.
    switch (named) {
    case name_class::undefined: break;
    case name_class::variable:
        if (is_function) class_would_change();
        break;
    case name_class::space:
    case name_class::type_path_space:
        if (is_function) err_signal(err::syntax);
        break;
    case name_class::function:
    case name_class::op:
        if (!is_function) class_would_change();
        break;
    case name_class::property:
        if (is_function || !oo_cell<field_cell>(entry->value)) class_would_change();
        oo_assign_field();
        note_assigned(old, whole);
        return action::act_none;
    default: class_would_change();
    }
    if (is_function) {
        store_function(kind == value_kind::op ? name_class::op : name_class::function);
    } else if (kind == value_kind::space) {
        store_space();
    } else {
        store();
        entry->classify(name_class::variable);
    }
    note_assigned(old, whole);
    return action::act_none;
}

// f←g←+/ : the function goes on as a function.
action function_goes_on() {
    const held value = reg.right.give();
    reg.left.release();
    // exec_unwrapped answers an uncounted function that may belong to the wrapper, so it is shared
    // before the wrapper is released.
    reg.function = pock_share(exec_unwrapped(value));
    held wrapper = value;
    pock_release(wrapper);
    return reg.pending_function.empty() ? action::act_next_token : action::act_apply_pending;
}

action assign_to_name() {
    if (stores_through_cell(target())) [[unlikely]] {
        if (exec_is_function(reg.right.value)) class_would_change();
        reg.result.share(reg.right.value);
        return assign_through_cell();
    }
    PASS_ON(assign_name());
    const bool was_function =
        !reg.right->is_array() && reg.right->kind() != pocket_class::cell && !ns_is_reference(reg.right.value);
    // assign_name reads both modes to tell an operator from a function, so they are cleared only
    // after it.
    exec.modes.function_expression = no_function;
    exec.returned = no_function;
    if (exec.modes.result_expected && was_function) return function_goes_on();
    if (exec.modes.result_expected)
        reg.result.take(reg.right);
    else
        reg.right.release();
    return action::act_none;
}

// An array for a plain variable: `space.name←value` stores it without switching to that space.
bool is_array_for_variable(const symtab_entry* entry) {
    return entry->classified() == name_class::variable && !(entry->type & symtab_entry::may_trigger) &&
           !exec_is_cell(entry->value) && reg.right->is_array();
}

// space.name←value
action assign_in_space() {
    const held name = reg.left.value.as<code_cell>()->left;
    if (name.is(pocket_class::name) && is_array_for_variable(name.as<symtab_entry>())) {
        reg.left.share(name);
        return assign_to_name();
    }
    temp_entry function; // f←space.g←+/ : it goes on here, not in that space
    if (exec.modes.result_expected && exec_is_function(reg.right.value)) {
        function.share(reg.right.value);
        // Left set, it would make the inner assignment hand the function on while the other
        // space's frame is still on the stack.
        exec.modes.result_expected = 0;
    }
    ns_push_space_frame();
    // The space has to be read from the cell first: the next line puts the cell's left part in the
    // register in its place.
    ns_switch_to_space(reg.left.value.as<code_cell>()->right);
    reg.left.share(reg.left.value.as<code_cell>()->left);
    PASS_ON(idx_indexed_assign());
    ns_pop_space_frame();
    if (function.empty()) return action::act_none;
    exec.modes.result_expected = 1;
    reg.right.take(function);
    return function_goes_on();
}

// A part of what a cell stands for: the whole is fetched, changed and assigned.
action assign_part_of_cell() {
    if (temp_entry field{pock_share(oo_unwatched_field(reg.left.value.as<selassi_proxy>()->target))}; field) {
        lent_value array(field, &field.value.as<field_cell>()->value);
        selassi_store(&array.value);
        reg.left.release();
        if (exec.modes.result_expected) reg.result.take(reg.right);
        return action::act_none;
    }
    temp_entry whole{pock_share(reg.left.value.as<selassi_proxy>()->target.as<symtab_entry>()->value)};
    exec_resolve_cell_to_change(whole);
    selassi_store(&whole);
    // What is passed on is the part, not the whole: if the cell of x yields 1 2 3, x[2]←9 assigns
    // 1 9 3 to x and answers 9.
    reg.result.take(reg.right);
    reg.right.take(whole);
    if (stores_through_cell(target())) return assign_through_cell();
    PASS_ON(assign_name());
    if (!exec.modes.result_expected) reg.result.release();
    return action::act_none;
}

// x[i]←v, (S x)←v
action assign_selected() {
    if (exec.modes.function_expression || exec.returned) err_signal(err::syntax);
    if (reg.left.value != iass_already_stored) {
        const auto proxy = [] { return reg.left.value.as<selassi_proxy>(); };
        const auto entry = [=] { return proxy()->target.as<symtab_entry>(); };
        if (exec_is_cell(entry()->value)) return assign_part_of_cell();
        temp_entry indexers, old;
        if (entry()->type & symtab_entry::may_trigger) {
            selassi_list_places(reg.left);
            indexers.share(proxy()->path ? proxy()->path : proxy()->positions);
            if (trig_watches(entry())) old.share(entry()->value);
        }
        selassi_store();
        // The name is read from the left-argument register here, so this has to come before the
        // release.
        note_assigned(old, indexers);
    }
    reg.left.release();
    reg.result.take(reg.right);
    if (!exec.modes.result_expected) reg.result.release();
    return action::act_none;
}

// Runs before any item is stored, so a mismatch leaves the targets as they were. A single value
// passes for any number of targets, whatever its rank: (a b)←5 is accepted. (a b)←1 2 3 is a
// length error, since 2 and 3 differ, and a matrix of 2 by 1 is a rank error.
void check_strand_shapes() {
    const pocket *targets = reg.left.get(), *values = reg.right.get();
    if (!values->is_array()) return;
    const word wanted = targets->item_count(), given = values->item_count();
    if (given == 1) return;
    if (wanted == 1) err_signal(err::length);
    if (targets->rank() != values->rank()) err_signal(err::rank);
    for (unsigned axis = 0; axis < values->rank(); ++axis)
        if (targets->shape()[axis] != values->shape()[axis]) err_signal(err::length);
}

action assign_strand_items() {
    exec.modes.result_expected = 0;
    // The frame is fetched anew at each use rather than kept as a pointer across the assignment of
    // an item, which works on the same stack.
    for (auto frame = si_top<strand_frame>; frame()->item < frame()->items;) {
        // Advanced before the item is assigned: whoever resumes the loop goes on with the next
        // item and doesn't repeat this one.
        const word item = frame()->item++;
        temp_entry targets{pock_share(frame()->targets)}, values{pock_share(frame()->values)};
        reg.left.set(pock_item_at(targets, item));
        reg.right.set(values->is_array() ? pock_item_at(values, item) : pock_share(values.value));
        PASS_ON(idx_indexed_assign());
        reg.result.release();
    }
    // The frame holds the mode from before the loop and the whole right value, so both are taken
    // before it is dropped.
    exec.modes.result_expected = std::uint8_t(si_top<strand_frame>()->result_expected);
    reg.result.share(si_top<strand_frame>()->values);
    si_drop_top();
    if (!exec.modes.result_expected) reg.result.release();
    reg.left.release();
    reg.right.release();
    return action::act_none;
}

action assign_strand() {
    if (exec.modes.function_expression || exec.returned) err_signal(err::syntax);
    check_strand_shapes();
    auto frame = pock_push_frame<strand_frame>(entry::strand_assignment);
    frame->items = reg.left->item_count();
    frame->result_expected = exec.modes.result_expected;
    frame->targets = reg.left.give();
    frame->values = reg.right.give();
    return assign_strand_items();
}

} // namespace

action idx_resume_strand() { return assign_strand_items(); }

action idx_indexed_assign() {
    const held place = reg.left.value;
    // This mark is compared before the place is dereferenced; assign_selected then skips the store
    // and only passes the value on.
    if (place == iass_already_stored) return assign_selected();
    if (place->kind() == pocket_class::name) return assign_to_name();
    if (selassi_is_proxy(reg.left)) return assign_selected();
    if (place->is_nested()) return assign_strand();
    if (place.is(pocket_class::code_cell) && place.as<code_cell>()->code == held::immediate(cell_code::in_space))
        return assign_in_space();
    if (place->is_array()) err_signal(err::syntax);
    err_signal(err::nonce);
}

void exec_leave_target() {
    // While an open bracket is pending the place isn't complete, so what stands to its left still
    // has to be read as a target.
    if (reg.pending_function.bits != token::open_bracket) exec.modes.target = 0;
}

action iass_assign_handler() {
    exec_leave_target();
    return idx_indexed_assign();
}

} // namespace zalvor
