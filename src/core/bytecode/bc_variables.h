// Names as the bytecode executor sees them: which entry a name means here, its value, and the bindings by which a call
// without a frame makes it local.
#pragma once

#include "codes/sysname.h"
#include "core/bytecode/bc_machine.h"
#include "spaces/doors/member_doors.h"

namespace zalvor {

// Finding entries. None of these allocates; null: it takes more than a look.

inline bool bc_is_here(const symtab_entry* entry) {
    return entry->owner == reg.current_table.as<symtab_entry>()->owner;
}
symtab_entry* bc_look_up(held names, unsigned index); // in the current space, or among the members that it inherits
symtab_entry* bc_find_member(held names, const bc_path& path, const bc_value* window);

inline symtab_entry* bc_name(const bc_activation* a, unsigned index) {
    symtab_entry* const entry = a->entry(index);
    const bool in_use = entry->type & (symtab_entry::class_bits | symtab_entry::localised);
    return bc_is_here(entry) && in_use ? entry : bc_look_up(a->names, index);
}
inline symtab_entry* bc_subject(const bc_instruction* in, const bc_activation* a) { // its name or its dotted reference
    if (in->path == bc_nowhere) return bc_name(a, in->name);
    return bc_find_member(a->names, a->routine->program->paths[in->path], a->window);
}

bc_role bc_role_of(const symtab_entry* entry);

// Reading, into the instruction's cell. False: declined.

inline bool bc_is_variable(const symtab_entry* entry) { // one that holds an array, and that nobody watches
    constexpr word variable = word(name_class::variable) << symtab_entry::class_shift;
    return (entry->type & (symtab_entry::class_bits | symtab_entry::may_trigger)) == variable &&
           entry->value->is_array();
}
// For x←⍵ where ⍵ isn't used any more: x alone holds the array then, and x[i]←v changes it without a copy.
void bc_let_go_of_argument(const bc_instruction* in, const bc_activation* a);
bool bc_load_value(const bc_instruction* in, const bc_activation* a);
bool bc_load_member(const bc_instruction* in, const bc_activation* a, const symtab_entry* entry); // which `in` names
bool bc_pick_space(const bc_instruction* in, bc_value* window);
bool bc_load_function(const bc_instruction* in, const bc_activation* a, bc_role expected);
bool bc_load_operand(const bc_instruction* in, const bc_activation* a);

// Assignment.

inline bool bc_is_space(bc_value value) { // but no type of .NET
    return value.is_pocket() && ns_is_space(value.boxed()) &&
           !(ns_deref_space(value.boxed())->flags & space_record::type_path);
}
inline bool bc_is_storable(bc_value value) { return value.is_array() || bc_is_space(value); }
bool bc_is_unset_field(const symtab_entry* entry); // of an instance: its first value makes a variable of it
inline bool bc_takes_store(const symtab_entry* entry) {
    if (!entry || entry->type & symtab_entry::may_trigger) return false;
    const name_class is = entry->classified();
    return is == name_class::variable
               ? entry->value->is_array()
               : is == name_class::space || (is == name_class::undefined && !gui_may_become_member(entry)) ||
                     (is == name_class::property && bc_is_unset_field(entry));
}

// A variable that nobody shares takes a number in place.
inline bool bc_overwrite(const symtab_entry* entry, bc_value number) {
    pocket* const old = entry->value.get();
    if (!bc_is_reusable(old)) return false;
    bc_write_scalar(old, number);
    return true;
}
void bc_replace_value(symtab_entry* entry, bc_value value);
inline void bc_store(symtab_entry* entry, bc_value value) { // takes over the value's reference
    if (!value.is_number() || entry->value.empty() || !bc_overwrite(entry, value)) bc_replace_value(entry, value);
}

bool bc_takes_store_behind_dot(const bc_instruction* in, const bc_activation* a);    // enters a new name
symtab_entry* bc_enter_behind_dot(const bc_instruction* in, const bc_activation* a); // a new name; null: declined
symtab_entry* bc_make_local(const bc_activation* a, unsigned index); // as a direct function does; null: declined
dfn_frame* bc_new_closure(const bc_instruction* in, const bc_activation* a); // null: declined
bool bc_define(const bc_instruction* in, const bc_activation* a);

// The system variables that say how primitives work.
constexpr bool bc_is_setting(unsigned code) {
    using namespace sysvar;
    return code == io || code == ml || code == ct || code == dct || code == div || code == fr || code == pp;
}
bool bc_store_setting(const bc_instruction* in, const bc_activation* a);
void bc_read_settings(); // they may have changed

// Bindings.

constexpr word bc_local_flags = symtab_entry::class_bits | symtab_entry::localised | symtab_entry::is_public;

symtab_entry* bc_enter_name(const bc_activation* a, unsigned index);
inline symtab_entry* bc_name_here(const bc_activation* a, unsigned index) { // the current space's, made if need be
    symtab_entry* const entry = a->entry(index);
    return bc_is_here(entry) ? entry : bc_enter_name(a, index);
}
inline symtab_entry* bc_bind(const bc_activation* a, unsigned index) {
    symtab_entry* const entry = bc_name_here(a, index);
    ++entry->count;
    *bc.bindings_top++ = {entry, std::exchange(entry->value, held{}), std::uint32_t(entry->type & bc_local_flags),
                          std::uint16_t(index), false};
    entry->type = (entry->type & ~symtab_entry::class_bits) | symtab_entry::localised;
    return entry;
}
void bc_bind_setting(unsigned code);
void bc_unbind(bc_binding* down_to);
// Local and outer values change places. `out`: the outer ones come into force, otherwise the local ones.
void bc_exchange(bc_binding* first, bc_binding* end, bool out);
held& bc_value_in_force(const bc_binding& binding); // the word that holds it: a name's, or a system variable's

} // namespace zalvor
