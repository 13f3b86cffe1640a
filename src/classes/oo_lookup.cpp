/*
 * Decides what a member name stands for in the current space, and reads, assigns and creates the
 * field cells behind such names. A lookup tries the public members first, then the shared ones
 * that a running function of the class may reach, then, for a class or a search in the bases,
 * those of a .NET base. A function comes back together with the place where it has to run, while a
 * public property has its accessor checked for the purpose at hand. Field assignment works on
 * reg.left and reg.right and may turn the field into a plain variable.
 */
#include "classes/oo_lookup.h"

#include "classes/oo_core.h"
#include "classes/oo_include.h"
#include "classes/oo_instance.h"
#include "codes/messages/class_messages.h"
#include "core/doors/triggers.h"
#include "core/exec.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/net_doors.h"

namespace zalvor {

namespace {

// Dots and operators may have left its level for a moment.
held oo_running_function_class() {
    // Each space frame on the way down saved the space that was previous when it was pushed. The
    // last one met before the level frame is the oldest, so its value is what the function itself
    // started with; without such frames the register still holds it.
    held previous = reg.previous_space;
    for (const si_frame* frame = si_top(); !si_is_level(frame) && !si_begins_stack(frame); frame = frame->below())
        if (frame->is(entry::space)) previous = static_cast<const space_frame*>(frame)->previous_space;
    return previous;
}

// The functions of a class reach its private shared members through its name too.
class_member own_shared_member(std::u16string_view name) {
    // Empty unless the current space is a class and the running function belongs to that same
    // class.
    if (!(ns_current_space()->flags & space_flag::is_class)) return {};
    class_level* const own = oo_first_level(ns_current_space());
    symtab_entry* const entry = sym_defined_in(own->table, name);
    if (!entry || !(entry->type & entry_mark::shared) || oo_running_function_class() != reg.current_space) return {};
    return {entry, own};
}

// An overridden entry holds a binding of the overriding function and its level. A search from here
// runs just that; another search wants the function as its class defined it, so it is taken from
// the member table of the class. A shared function runs in the first level of the class, others in
// the level where they were found, which needs an instance: through a class they give VALUE ERROR.
member_use oo_member_call(class_member found, member_search where) {
    const space_record* const of_class = ns_deref_space(found.level->space);
    held function = found.entry->value;
    if (const code_cell* const binding = oo_override_binding(function)) { // what overrides it, and the level of that
        if (where == member_search::from_here) return {found.entry, binding->left, binding->right};
        const symtab_entry* const overridden = sym_defined_in(oo_class_member_table(of_class), found.entry->text());
        if (!overridden) return {};
        function = overridden->value;
    }
    const word flags = oo_function_flags(function);
    // Here an accessor counts as no member, so the caller gets an empty answer and not an error. A
    // constructor or destructor does signal.
    if (flags & member_flag::accessor && where == member_search::from_here) return {};
    if (flags & (member_flag::constructor | member_flag::destructor)) err_signal(err::syntax);
    if (found.entry->type & entry_mark::shared) return {found.entry, function, oo_first_level(of_class)->place()};
    if (!(ns_current_space()->flags & space_flag::is_instance)) err_signal(err::value);
    return {found.entry, function, found.level->place()};
}

member_use foreign_member(std::u16string_view name) { // of the type of .NET that the class or instance derives from
    symtab_entry* const entry = net_base_member(name);
    if (!entry || entry->classified() != name_class::method) return {.entry = entry, .function = {}, .place = {}};
    return {entry, entry->value, reg.current_space};
}

// A missing accessor is a SYNTAX ERROR, as when a value is assigned to a property without Set.
// Privacy is judged by the overriding accessor if there is one.
void check_accessor(const property_cell* property, member_purpose purpose) {
    held accessor = purpose == member_purpose::target ? property->set : property->get;
    if (!accessor) err_signal(err::syntax);
    if (const code_cell* const binding = oo_override_binding(accessor)) accessor = binding->left;
    if (oo_function_flags(accessor) & member_flag::is_private)
        err_signal(err::value, why::access_error, u"Cannot access a private property accessor");
}

void oo_check_instance_field_access(const field_cell* field) {
    if (field->flags & member_flag::of_class)
        err_signal(reg.previous_space ? err::syntax : err::value, why::access_error,
                   u"Cannot access instance field from within a class");
}

} // namespace

member_use oo_lookup_member(std::u16string_view name, member_purpose purpose, member_search where) {
    class_member found = oo_find_public_member(name, where);
    const bool is_public = bool(found);
    if (!found && where == member_search::from_here) found = own_shared_member(name);
    if (!found) {
        const bool of_class = ns_current_space()->flags & space_flag::is_class;
        return of_class || where == member_search::in_bases ? foreign_member(name) : member_use{};
    }
    const name_class is = found.entry->classified();
    if (is == name_class::function || is == name_class::op) return oo_member_call(found, where);
    // Access is checked just for properties found as public; one reached as a shared member of the
    // running class passes without it.
    if (const property_cell* const property = oo_cell<property_cell>(found.entry->value); property && is_public)
        check_accessor(property, purpose);
    return {.entry = found.entry, .function = {}, .place = {}};
}

void oo_complete_class(const slot& of_class) {
    // Bases come first, because the loop below follows them upwards to resolve the late includes
    // of each class in the chain.
    oo_resolve_bases(of_class);
    for (temp_entry at{pock_share(of_class.value)}; at; at.share(oo_base_class(ns_deref_space(at.value))))
        oo_resolve_late_includes(at);
}

action oo_sysfn_base() {
    if (!exec_more_segments()) err_signal(err::syntax);
    if (!oo_class_of_space(ns_current_space())) err_signal(err::domain);
    // Set after both checks, so that a failing call leaves the mode as it was.
    exec.modes.member_context = 1; // for the next segment
    return give(pock_share(reg.current_space));
}

held oo_field_value(slot& cell) {
    const auto field = cell.value.as<field_cell>();
    oo_check_instance_field_access(field);
    if (!field->value) err_signal(err::value);
    // Assignment may have stored a reference in place of the space; the reader gets the space
    // itself either way.
    return pock_share(ns_is_space(field->value) ? held(ns_deref_space(field->value)) : field->value);
}

void oo_check_field_assignment(const field_cell* field) {
    oo_check_instance_field_access(field);
    if (field->flags & member_flag::read_only) err_signal(err::syntax, why::none, u"The field is read-only");
}

field_cell* oo_unwatched_field(held name) {
    field_cell* const field = oo_cell<field_cell>(name.as<symtab_entry>()->value);
    if (!field || field->trigger || field->flags & (member_flag::read_only | member_flag::of_class)) return nullptr;
    return field->value && field->value->is_array() ? field : nullptr;
}

void oo_assign_field() {
    const auto watched = reg.left.value.as<symtab_entry>()->value.as<field_cell>();
    oo_check_field_assignment(watched);
    if (watched->trigger) trig_queue_field(reg.left, watched->trigger, watched->value);
    // The entry and its field are taken from reg.left afresh, so nothing below relies on the
    // pointer from before the trigger was queued.
    const auto entry = reg.left.value.as<symtab_entry>();
    const auto field = entry->value.as<field_cell>();
    held value = reg.right.value;
    if (ns_is_space(value) && ns_is_within(ns_owner_space(entry), ns_deref_space(value)))
        value = ns_deref_space(value)->reference; // it would hold itself
    // From here on the name has no field cell: the value stands directly under it. Shared,
    // read-only and triggered fields keep their cell.
    if (oo_may_be_variable(field)) return oo_make_variable(entry, value);
    pock_install(field->value, value);
}

void oo_mark_access(symtab_entry* entry, word flags) {
    // Both marks are cleared first, so that a member fixed again as private or not shared loses
    // what it had.
    entry->type &= ~word(entry_mark::is_public | entry_mark::shared);
    if (flags & member_flag::is_public) entry->type |= entry_mark::is_public;
    if (flags & member_flag::shared) entry->type |= entry_mark::shared;
}

symtab_entry* oo_fix_member_cell(std::u16string_view name, word flags, bool keep_value) {
    // The share keeps the entry alive while the cell is created.
    const temp_entry keep{pock_share(sym_lookup(name, insert::yes))};
    const auto field = exec_new_cell<field_cell>(field_cell::cell_subtype);
    const auto entry = keep.value.as<symtab_entry>();
    const bool for_instances = ns_current_space()->flags & space_flag::is_class && !(flags & member_flag::shared);
    // In a class, a field that is not shared is just a model for instances, and this flag makes
    // reads and assignments through the class fail.
    field->flags = flags | (for_instances ? word(member_flag::of_class) : 0);
    // Has to happen before the name is reclassified. Other kinds of value, such as a function, are
    // not carried over.
    if (keep_value && (entry->classified() == name_class::variable || entry->classified() == name_class::space))
        field->value = pock_share(entry->value);
    // The old value is released at the end of the method, when the entry already points to the new
    // cell. A value that was kept has a share of its own in the field.
    const temp_entry old{std::exchange(entry->value, field)};
    entry->classify(name_class::property);
    oo_mark_access(entry, flags);
    return entry;
}

} // namespace zalvor
