/*
 * Answers system functions about namespaces: moving the caller to another space, display forms,
 * the ⎕PATH flags of functions, copies of what a name stands for, and weak references. Arguments
 * come in reg.left and reg.right; answers leave through give or reg.result. Names in the right
 * register are first turned into symbol table entries, or into one space, by shared helpers that
 * enter other spaces under a space_guard. Those helpers read only the right register, so a caller
 * whose names stand on the left has to move them there once the right argument has been used.
 */
#include "system/names/space_services.h"

#include "codes/messages/general_messages.h"
#include "core/doors/external.h"
#include "core/parse.h"
#include "core/quadsym.h"
#include "core/structures/move_call.h"
#include "memory/compact.h"
#include "memory/constants.h"
#include "memory/heap/weak_references.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "system/names/quad_ns.h"
#include "system/names/space_copies.h"

#include <bit>

namespace zalvor {

namespace {

// Of the names in the right-argument register. Their spaces must exist.
void ns_names_to_entries(held_list& entries) {
    if (reg.right->is_array() && reg.right->item_count() == 0) return;
    for (const std::u16string& name : sysfn_names_argument()) {
        const std::vector<std::u16string> path = ns_split_path(name);
        const space_guard back;
        // The last segment is not entered: for a.b.c the path leads through a and b, and c is
        // looked up there.
        if (path.empty() || !ns_is_name(path.back()) || !ns_enter_path(&path.front(), &path.back(), false))
            err_signal(err::domain);
        // The spaces must exist but the name need not: it gets an entry if it has none, so the
        // list stays in step with the argument.
        entries.push_shared(sym_lookup(path.back(), insert::yes));
    }
}

held space_argument() { // one reference for the caller
    if (ns_is_space(reg.right.value)) return pock_share(ns_deref_space(reg.right.value));
    const std::vector<std::u16string> path = ns_split_path(sysfn_text_argument());
    const space_guard back;
    // Here the whole path is entered, the last segment too, since that is the space wanted.
    if (!ns_enter_path(path.data(), path.data() + path.size(), false)) err_signal(err::value);
    // The reference is taken before `back` is destroyed, so it is to the space just entered.
    return pock_share(reg.current_space);
}

// Two bits of a defined or direct function say whether ⎕PATH finds it.
struct export_flags {
    // Stays null for a name that is no defined or direct function; get then answers 0 and set does
    // nothing.
    word* in = nullptr;
    int shift = 0;
    static constexpr word mask = 3;

    explicit export_flags(held name) {
        const auto entry = name.as<symtab_entry>();
        if (entry->classified() != name_class::function && entry->classified() != name_class::op) return;
        const held function = sysfn_function_of_name(entry->value);
        if (is_dfn(function)) {
            in = &function.as<dfn_frame>()->flags;
            // The shift is the position of the lowest bit of the field: if that were bit 4, the
            // mask 3 would cover bits 4 and 5.
            shift = std::countr_zero(word(dfn_frame::path_mode));
        } else if (is_tfn(function)) {
            in = &function->type;
            shift = std::countr_zero(function_object::exported);
        }
    }
    std::int8_t get() const { return in ? *in >> shift & mask : 0; }
    void set(std::int64_t flags) const {
        // Only the two bits change; the rest of the word has other uses. Higher bits of the
        // argument are dropped, so 5 is stored as 1.
        if (in) *in = (*in & ~(mask << shift)) | (flags & mask) << shift;
    }
};

void set_export_flags(const held_list& names) {
    pock_require_array(reg.left);
    if (reg.left->rank() > 1) err_signal(err::rank);
    const std::vector<std::int64_t> flags = pock_ints(reg.left);
    // One flag serves all names, otherwise there is one for each: two flags for three names are a
    // length error. The checks precede the first change, so a refused argument changes nothing.
    if (flags.size() != 1 && flags.size() != names.size()) err_signal(err::length);
    for (word i = 0; i < names.size(); ++i) export_flags(names[i]).set(flags[flags.size() == 1 ? 0 : i]);
}

// Enclosed, so that it is an array like any other; with a body of its own, whatever is done to the function later.
action give_function(held function) {
    reg.result.share(function);
    // An immediate function is first put into a cell, as the steps below work on what the register
    // holds.
    if (function.is_immediate()) reg.result.set(exec_function_cell(function));
    if (exec_is_external(reg.result.value, external_kind::gui_method)) err_signal(err::nonce);
    pock_unshare(reg.result);
    pock_require_nested(reg.result);
    return action::act_none;
}

weak_handle handle_argument() {
    return pock_require_numeric_singleton(reg.right.value, INT32_MIN, INT32_MAX, why::invalid_right_argument);
}

} // namespace

action ns_quad_cs() {
    temp_entry left_behind;
    // The name must be taken before the move, while the space being left is still the current one.
    if (exec.modes.result_expected) left_behind.set(pock_from_wstr(ns_full_name(ns_current_space())));
    // Held on its own, because the right register may be overwritten below.
    const temp_entry target{space_argument()};
    held_list aliased;
    if (reg.left) {
        // ns_names_to_entries reads the right register. The names are looked up while the caller
        // is still in the old space, which is where they have their values.
        reg.right.take(reg.left);
        ns_names_to_entries(aliased);
    }
    ns_move_caller(target, aliased);
    return give(left_behind.give());
}

action ns_quad_df() {
    if (reg.left) err_signal(err::nonce);
    const bool clears = reg.right->whole_type() == null_type_word;
    if (!clears && !reg.right->is_character()) err_signal(err::domain);
    // The space gets a reference of its own to the new form, and the field's old reference passes
    // to `before`, whether or not a result is wanted.
    temp_entry before{std::exchange(ns_current_space()->display_form, clears ? held{} : pock_share(reg.right.value))};
    if (!exec.modes.result_expected) return action::act_none;
    // A space that had no form answers with the same constant as sysfn_null.
    return give(before ? before.give() : ws_constant(constant::empty_reference));
}

action ns_quad_export() {
    held_list names;
    ns_names_to_entries(names);
    if (reg.left) set_export_flags(names);
    if (reg.left && !exec.modes.result_expected) return action::act_none;
    std::vector<std::int8_t> flags;
    // Read back from the functions even after setting them, so the answer shows what was stored: 5
    // comes back as 1, and a name without flags gives 0.
    for (word i = 0; i < names.size(); ++i) flags.push_back(export_flags(names[i]).get());
    return give(pock_from_vector(element_type::int8, flags.data(), flags.size()));
}

action sysfn_quad_or() {
    const std::u16string name = sysfn_text_argument();
    // ⍺, ⍵ and the operands, but not ∇: that is the frame of the running call, and only a frame has a link.
    if (const held special = dfn_special_value(name); special && !(is_dfn(special) && special.as<dfn_frame>()->link))
        return exec_is_function(special) ? give_function(exec_unwrapped(special)) : give(pock_share(special));
    symtab_entry* entry = ns_lookup_dotted(name);
    if (entry) entry = ns_resolve_alias(entry);
    // A name without an entry is treated like one without a value.
    switch (entry ? entry->classified() : name_class::undefined) {
    case name_class::op:
        if (sysfn_function_of_name(entry->value)
                .is_immediate()) // a primitive one stays in the cell that awaits operands
            return give_function(exec_unwrapped(entry->value));
        [[fallthrough]];
    case name_class::function: return give_function(sysfn_function_of_name(entry->value));
    // A copy is given, not the namespace itself, so changes to the result do not reach the
    // original.
    case name_class::space: return give(ns_clone_space(entry->value));
    case name_class::label:
    case name_class::variable:
        reg.result.share(entry->value);
        // A reference to a namespace is no array but is a proper value of a variable, so it is let
        // through.
        if (!ns_is_reference(entry->value)) pock_require_array(reg.result);
        return action::act_none;
    case name_class::undefined:
        // Class 0 is a value error; a name of any other class falls through to the domain error.
        if (sysfn_name_class(name) == 0) err_signal(err::value, why::undefined_name, name);
        [[fallthrough]];
    default: err_signal(err::domain);
    }
}

action ns_single_ref_spaces() {
    // Unreachable spaces go first, or they could be listed as if they were still in use.
    ws_sweep_unreachable();
    const auto is_wanted = [](const pocket* p) {
        return p->length < 0 && p->whole_type() == space_record::type_word && p->count == 1;
    };
    const auto each_wanted = [&](auto visit) {
        // The walk goes from block to block and ends at the one whose length is 0.
        for (pocket* p = ws_heap.start; p->length != 0; p = ws_after(p, p->block_words()))
            if (is_wanted(p)) visit(p);
    };
    // Counted in a first walk so that the room can be reserved before the second.
    word count = 0;
    each_wanted([&](pocket*) { ++count; });
    held_list spaces;
    spaces.reserve(count); // nothing may move while they are gathered, so no more than these are taken
    each_wanted([&](pocket* p) {
        if (spaces.size() < count) spaces.push_shared(p);
    });
    return give(spaces.empty() ? pock_empty_numeric() : spaces.finish());
}

action weak_ref_new_ibeam() {
    if (!ns_is_space(reg.right.value)) err_signal(err::domain);
    return give(pock_from_i64_as_float(weak_ref_new(ns_deref_space(reg.right.value))));
}

action weak_ref_target_ibeam() { return give(pock_share(weak_ref_target(handle_argument()))); }
action weak_ref_release_ibeam() { return give(pock_share(weak_ref_release(handle_argument()))); }

action weak_ref_list() { // a row for each place in the table: its number from 0, its flags, 0, and the namespace
    held_list rows;
    // Places without a target are listed too, with an empty vector, so that the row number remains
    // the place in the table.
    for (word i = 0; i < weak_ref_slots().size(); ++i) {
        held_list row;
        row.push(pock_from_u64(i));
        row.push(pock_from_u64(weak_ref_slots()[i].flags));
        row.push(pock_bool_zero());
        const held target = weak_ref_slots()[i].target;
        row.push(target ? pock_share(target) : pock_empty_numeric());
        rows.push(row.finish());
    }
    return give(rows.finish());
}

action weak_ref_clear_ibeam() {
    weak_ref_clear_all();
    return action::act_none;
}

} // namespace zalvor
