/*
 * Turns a name behind the dot of an isolate into calls of two APL functions: one tells what the
 * name is, the other reads, assigns or calls it. iso_query_member starts the question in a detour,
 * and iso_query_answered turns the reply into a derived function, a cell to assign through, or a
 * value fetched at once. All three rest on the same request of name, class and flags, to which a
 * value or an argument is appended later. When only part of a variable changes, its old value is
 * brought into the cell before the statement goes on.
 */
#include "core/cells/isolates.h"

#include "codes/messages/tool_messages.h"
#include "core/cells/resolve.h"
#include "core/doors/detour.h"
#include "core/parse.h"
#include "memory/values/fsup.h"
#include "memory/values/heldlist.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "operators/op.h"
#include "spaces/space.h"

namespace zalvor {

namespace {

constexpr std::u16string_view syntax_function = u"iSyntax", evaluating_function = u"iEvaluate";

struct variable_cell : pocket {
    held value;   // fetched when only a part of it is to change
    held request; // what iEvaluate is told
    held free_5;
    held space;
};
// Pins space to the word that cell_word::fourth names; a field added or removed above it stops the
// build here.
static_assert(offsetof(variable_cell, space) == cell_word::fourth * sizeof(word));

held iso_find_function(std::u16string_view name) { // one reference for the caller
    // insert::no keeps the lookup from creating the name. One that is absent, of another class, or
    // bound to neither a defined nor a direct function ends in a DOMAIN ERROR, so callers needn't
    // test the answer.
    const symtab_entry* const entry = sym_lookup(name, insert::no);
    if (!entry || entry->classified() != name_class::function || !(is_tfn(entry->value) || is_dfn(entry->value)))
        err_signal(err::domain, why::isolate_function_is_not_valid, std::u16string(name));
    return pock_share(entry->value);
}

action iso_call() { // the request is in the right-argument register
    reg.function = iso_find_function(evaluating_function);
    return exec_call_value();
}

held request_for(const slot& name, name_class kind, std::int32_t flags) {
    held_list request;
    request.push_shared(name.value);
    request.push(pock_from_int(int(kind)));
    request.push(pock_from_int(flags));
    return request.finish();
}

held composed(held left, held right) { // takes over both references
    // Both operands are owned before the cell is allocated, so an error there releases them.
    temp_entry first{left}, second{right};
    code_cell* const cell = op_new_code_cell(held::immediate(token::jot));
    cell->left = first.give();
    cell->right = second.give();
    cell->type |= code_cell::complete;
    return cell;
}

// iEvaluate∘(request∘,∘⊂)
held proxy_function(const slot& request) {
    // For the right argument 1 2, ⊂ makes one item of it and request∘, puts the three items of the
    // request in front, so iEvaluate gets four. A left argument passes through ∘ to iEvaluate
    // unchanged.
    const held appends = composed(pock_share(request.value), held::immediate(token::comma));
    temp_entry completes{composed(appends, held::immediate(token::enclose))};
    const held evaluate = iso_find_function(evaluating_function);
    return composed(evaluate, completes.give());
}

// A name in no table, so that every kind of assignment serves it.
held place_for(const slot& request) {
    temp_entry made{exec_new_cell<variable_cell>(indirect::isolate_variable)};
    made.value.as<variable_cell>()->request = pock_share(request.value);
    // iso_assign runs later, in a detour, and switches back to this space before it looks up
    // iEvaluate.
    made.value.as<variable_cell>()->space = pock_share(reg.current_space);
    symtab_entry* const name = sym_new_table();
    name->classify(name_class::variable);
    name->value = made.give();
    return pock_share(name);
}

bool needs_old_value() { // in x[i]←, x f← and (f x)←
    // Plain assignment has token::assign in the function register and replaces the whole value.
    // Another function there means that the old value takes part; without one, a selection
    // decides.
    return reg.function ? reg.function.bits != token::assign : exec_selection_follows();
}

action fetch_old_value(slot& request) {
    // The answer of iEvaluate will arrive in reg.result, where the place is now, so the cell is
    // kept in the detour's frame for iso_value_staged.
    temp_entry cell{pock_share(reg.result.value.as<symtab_entry>()->value)};
    detour_frame* const frame = exec_begin_detour(iso_staging_entry, action::act_dotted_resume);
    frame->own[0] = cell.give();
    exec.modes.result_expected = 1;
    reg.right.take(request);
    return iso_call();
}

} // namespace

action iso_value_staged() {
    // The answer may itself be or contain cells. They are settled first, and nothing is stored in
    // the cell until that is complete.
    PASS_ON(idx_traverse_slot_value(reg.result, action::act_resume_operator));
    si_top<detour_frame>()->own[0].as<variable_cell>()->value = reg.result.give();
    return exec_end_detour();
}

action iso_query_member(const symtab_entry* name) {
    temp_entry text{pock_from_wstr(std::u16string(name->text()))};
    // Looked up before the detour begins, so a missing iSyntax signals its error without a detour
    // on the stack. The name goes into the frame as well, because iSyntax consumes reg.right and
    // the request needs the name afterwards.
    temp_entry function{iso_find_function(syntax_function)};
    detour_frame* const frame = exec_begin_detour(iso_query_entry, action::act_dotted_resume, &reg.result);
    frame->own[0] = pock_share(text.value);
    reg.right.take(text);
    reg.function = function.give();
    return exec_call_value();
}

action iso_query_answered() {
    // Takes its own reference, since exec_end_detour removes the frame that holds the name.
    const temp_entry name{pock_share(si_top<detour_frame>()->own[0])};
    const action resume = exec_end_detour();
    temp_entry syntax{reg.result.give()};
    if (!syntax->is_numeric()) err_signal(err::domain);
    if (syntax->item_count() != 2) err_signal(err::length);
    const std::vector<std::int64_t> told = pock_ints(syntax);
    const bool is_function = told[0] == int(name_class::function);
    if (!is_function && told[0] != int(name_class::variable)) err_signal(err::domain);
    // The second number counts only for functions; for a variable the request always ends in 0.
    const auto flags = is_function ? std::int32_t(told[1]) : 0;
    if (exec.modes.target && exec.modes.function_expression)
        err_signal(err::syntax, why::invalid_assignment_into_isolate);

    temp_entry request{request_for(name, name_class(told[0]), flags)};
    // A function with a right argument must wait for it and becomes a pending function. One
    // without, such as a reply of 3 with that bit clear, is called at once by the last branch,
    // just as a variable is read.
    if (flags & header::right) {
        reg.pending_function = proxy_function(request);
    } else if (exec.modes.target && !is_function) {
        reg.result.set(place_for(request));
        if (needs_old_value()) return fetch_old_value(request);
    } else {
        reg.result.take(request);
        PASS_ON(exec_fetch(reg.result, iso_call, resume));
    }
    return resume;
}

// Within a detour, which brings the current space back.
action iso_assign() {
    ns_switch_to_space(reg.left.value.as<variable_cell>()->space);
    // Needs a reference of its own, because reg.left, which holds the cell, is released before the
    // call.
    const temp_entry request{pock_share(reg.left.value.as<variable_cell>()->request)};
    held_list all;
    for (word i = 0; i < request->item_count(); ++i) all.push(pock_item_at(request, i));
    all.push(reg.right);
    reg.left.release();
    reg.right.set(all.finish());
    return iso_call();
}

action iso_ibeam() {
    if (!ns_is_space(reg.right.value)) err_signal(err::domain);
    const bool was = ns_deref_space(reg.right.value)->flags & isolate_marker;
    // The marker is flipped only when the wish differs from the present state: 1 on an ordinary
    // space sets it and answers 0, a second 1 changes nothing and answers 1.
    if (reg.left && pock_require_numeric_singleton(reg.left.value, 0, 1, 0) != was)
        ns_deref_space(reg.right.value)->flags ^= isolate_marker;
    return give(pock_bool(was));
}

} // namespace zalvor
