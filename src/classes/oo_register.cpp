/*
 * Puts a function's attributes into effect once its name stands for it. Registering first settles
 * what is inherited from the function it replaces, then completes the flags and marks the name's
 * access. Only then does it go through the names that the function implements: a trigger is tied
 * to a field cell or a watched variable, and an accessor goes into a property cell that is made on
 * demand. Everything works on the current space and table, so callers must have switched there
 * before.
 */
#include "classes/oo_register.h"

#include "classes/oo_include.h"
#include "classes/oo_lookup.h"
#include "classes/statements/fix_statements.h"
#include "core/doors/triggers.h"
#include "memory/values/pockutil.h"
#include "spaces/stack.h"

namespace zalvor {

namespace {

using namespace member_flag;

// An accessor that is repaired stays what it was: its text doesn't say.
void oo_refresh_statement_flags(const slot& function, const slot& replaced) {
    if (!oo_attributes(function.value)) {
        member_statements as_before;
        as_before.flags = oo_function_flags(replaced.value);
        as_before.any = true;
        oo_attach_attributes(function, as_before);
    }
    // Only these flags are inherited; whatever else the new text states stands.
    oo_attributes(function.value)->flags |= oo_function_flags(replaced.value) & (accessor | keyed | numbered | simple);
    // Cells refer to the function itself and not to its name, so without this they would go on
    // calling the replaced one.
    sym_each_defined(reg.current_table, [&](const symtab_entry* member) {
        if (property_cell* const cell = oo_cell<property_cell>(member->value))
            for (held* role : {&cell->get, &cell->set, &cell->shape})
                if (*role == replaced.value) pock_install(*role, function.value);
    });
}

// A name that is still free will do. A localised one is refused whatever it holds, and so is that
// of a function or operator.
bool may_become_cell(std::u16string_view name) {
    const symtab_entry* const entry = sym_lookup(name, insert::no);
    return !entry || (!(entry->type & symtab_entry::localised) && entry->classified() != name_class::function &&
                      entry->classified() != name_class::op);
}

// In a class a variable becomes a field for it.
void oo_fix_trigger_name(std::u16string_view target, const slot& function_name, word access) {
    const symtab_entry* entry = sym_defined_in(reg.current_table, target);
    if (!may_become_cell(target) || (entry && oo_cell<property_cell>(entry->value))) return;
    // reg.previous_space: the class whose level is in force, see spaces/levels.h.
    const bool is_in_class = reg.previous_space || ns_current_space()->flags & space_flag::object_oriented;
    // Outside classes the variable is watched by name, unless it already has a field cell, which
    // then takes the trigger itself.
    if (!is_in_class && !(entry && oo_cell<field_cell>(entry->value))) return trig_watch(target, function_name);
    if (!entry || !oo_cell<field_cell>(entry->value)) {
        // Read before the cell is made, so that a public field stays public even if its trigger
        // isn't.
        const word was_public = entry && entry->type & entry_mark::field && entry->type & entry_mark::is_public;
        entry = oo_fix_member_cell(target, access | trigger | (was_public ? word(is_public) : 0), true);
    }
    pock_install(entry->value.as<field_cell>()->trigger, function_name.value);
}

// A method, or anything in an interface, loses shared and private: method with shared becomes
// method with overridable, instance and public.
word complete_flags(word flags) {
    if (flags & method || ns_current_space()->flags & space_flag::is_interface)
        flags = (flags & ~word(shared | is_private)) | overridable | instance | is_public;
    return flags & override ? flags | overridable : flags;
}

} // namespace

void oo_fix_register_function(const slot& name, const slot& replaced) {
    const temp_entry function{pock_share(name.value.as<symtab_entry>()->value)};
    const bool says_nothing = is_tfn(function.value) && !oo_attributes(function.value);
    if (says_nothing && oo_function_flags(replaced.value) & declared_from_outside)
        return pock_install(function.value.as<function_object>()->attached,
                            replaced.value.as<function_object>()->attached);
    if (is_tfn(function.value) && oo_function_flags(replaced.value) & accessor)
        oo_refresh_statement_flags(function, replaced);
    member_attributes* const attributes = oo_attributes(function.value);
    // The completed flags are also written back, so later readers of the attributes see them.
    // Without attributes, the name is marked with 0.
    const word flags = attributes ? attributes->flags = complete_flags(attributes->flags) : 0;
    oo_mark_access(name.value.as<symtab_entry>(), flags);
    const bool has_targets = flags & (accessor | trigger) && attributes->implemented;
    if (flags & trigger && !has_targets) trig_install(function);
    const word access = oo_normalise_access(flags & (is_public | shared));
    if (has_targets)
        for (const std::u16string& target : oo_listed_names(pock_to_u16(attributes->implemented.get()))) {
            if (flags & trigger) {
                oo_fix_trigger_name(target, name, access);
            } else if (may_become_cell(target)) {
                // The cell must come first, since attaching does nothing without one. A getter and
                // a setter that name the same property share the cell.
                oo_fix_property_cell(target, access | simple);
                oo_fix_attach_accessor(target, function);
            }
        }
    if (ns_current_space()->flags & space_flag::included)
        oo_fix_update_instances_of(temp_entry{pock_share(reg.current_space)});
}

void oo_renew_triggers() {
    if (ns_current_space()->flags & space_flag::object_oriented) return;
    held_list names;
    sym_list_defined(reg.current_table, names);
    // The names were listed beforehand, so registering can't disturb a walk over the table. With
    // nothing replaced, no flags are inherited.
    for (word i = 0; i < names.size(); ++i)
        if (const temp_entry name{pock_share(names[i])};
            oo_function_flags(name.value.as<symtab_entry>()->value) & trigger)
            oo_fix_register_function(name, {});
}

symtab_entry* oo_fix_property_cell(std::u16string_view name, word flags) {
    const temp_entry keep{pock_share(sym_lookup(name, insert::yes))};
    const auto entry = [&] { return keep.value.as<symtab_entry>(); };
    // A property that exists is returned as it is, and the flags are ignored.
    if (oo_cell<property_cell>(entry()->value)) return entry();
    // Made before the cell, so a failure here leaves the name's old value in place.
    temp_entry text{pock_from_wstr(name)};
    const auto cell = exec_new_cell<property_cell>(property_cell::cell_subtype);
    const bool for_instances = ns_current_space()->flags & space_flag::is_class && !(flags & shared);
    cell->flags = flags | (for_instances ? word(of_class) : 0);
    cell->name = text.give();
    cell->place = pock_share(entry()->owner);
    // The old value is held until the return, when the entry is already classified and marked.
    const temp_entry old{std::exchange(entry()->value, cell)};
    entry()->classify(name_class::property);
    oo_mark_access(entry(), flags);
    return entry();
}

void oo_fix_attach_accessor(std::u16string_view property_name, const slot& function) {
    symtab_entry* const entry = sym_defined_in(reg.current_table, property_name);
    property_cell* const cell = entry ? oo_cell<property_cell>(entry->value) : nullptr;
    const word flags = oo_function_flags(function.value);
    constexpr std::pair<word, held property_cell::*> roles[] = {
        {property_get, &property_cell::get},       {property_set, &property_cell::set},
        {property_shape, &property_cell::shape},   {property_changed, &property_cell::changed},
        {property_coerce, &property_cell::coerce}, {validator, &property_cell::validate},
        {property_init, &property_cell::init}};
    // The first matching row wins: a function flagged for both get and set only becomes the
    // getter.
    const auto role = std::ranges::find_if(roles, [=](const auto& row) { return flags & row.first; });
    if (!cell || role == std::end(roles)) return;
    pock_install(cell->*role->second, function.value);
    // Access is only ever widened here: one public accessor makes the property's name public.
    if (flags & is_public) entry->type |= entry_mark::is_public;
}

} // namespace zalvor
