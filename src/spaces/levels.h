// The levels of classes and instances: which one is in force, and which members are seen from outside.
//
// reg.previous_space is the class whose level of the current space is in force; empty: the space's plain table is. A
// place is what says both: a space, or the reference object of one of its levels.
#pragma once

#include "memory/heap/memory1.h"
#include "memory/values/heldlist.h"
#include "spaces/records/class_records.h"
#include "spaces/space.h"
#include "spaces/symtab.h"

#include <algorithm>

namespace zalvor {

inline space_record* ns_current_space() { return reg.current_space.as<space_record>(); }
inline bool ns_has_flag(held value, word flags) { return ns_is_space(value) && ns_deref_space(value)->flags & flags; }

// Counts first: the old value may hold the new one.
inline void pock_install(held& where, held value) {
    held old = std::exchange(where, pock_share(value));
    pock_release(old);
}

template <class Record> Record* oo_new_record() { // empty, with one reference for the caller
    const auto record = static_cast<Record*>(ws_alloc(words_in<Record>));
    std::fill(&record->link.bits, record->words() + words_in<Record>, 0);
    record->count = 1;
    record->type = Record::type_word;
    record->slots = Record::held_words;
    return record;
}

inline class_level* oo_first_level(const space_record* space) {
    return space->class_info ? oo_info(space)->levels.as<class_level>() : nullptr;
}
inline word ns_own_references(const space_record* space) { // its reference object holds it, and that of each level
    word count = 1;
    for (const class_level* level = oo_first_level(space); level; level = level->next()) ++count;
    return count;
}
// A class without members of ours, from which others derive: it stands for a type of GUI objects, or for one of .NET.
inline bool oo_is_foreign(const space_record* of_class) {
    return of_class->interface_info || of_class->flags & space_record::type_path;
}
class_level* oo_find_class_level(const space_record* space, held of_class); // null: it has none
symtab_entry* oo_class_member_table(const space_record* definition);        // of a namespace its plain table

void oo_give_class_info(const slot& space);
// The last level of the space from now on, without names. One reference for the caller.
held oo_add_class_level(const slot& space, const slot& of_class, held variables);

inline bool ns_is_level(held place) {
    return place->whole_type() == space_ref::type_word && place.as<space_ref>()->slots != 0;
}
held ns_place(held space, held previous); // not counted
inline held ns_current_place() {
    return reg.previous_space ? reg.current_table.as<symtab_entry>()->owner : reg.current_space;
}
void ns_enter_place(held place);
void oo_switch_to_ref_space(held definition); // to where its members are

// Whether somebody else refers to the entry, beside the caller and its tree. The tree does so once, and if there are
// smaller names below the entry, twice.
inline bool sym_has_other_references(const symtab_entry* entry) { return entry->count > (entry->left ? 3 : 2); }

// A variable with a trigger is a field, and to the user still what it holds.
inline name_class ns_class_seen(const symtab_entry* entry) {
    const field_cell* const field = oo_cell<field_cell>(entry->value);
    const bool has_value = field && field->value && !(field->flags & member_flag::class_name);
    return has_value ? ns_value_class(field->value) : entry->classified();
}

// The names of a table in their order, and those of them that have values. Nothing may be allocated meanwhile.
template <class Visit> void sym_each_entry(held table, Visit visit) {
    const auto leftmost = [](held entry) {
        while (const held left = entry.as<symtab_entry>()->left) entry = left;
        return entry.as<symtab_entry>();
    };
    for (symtab_entry* entry = leftmost(table); entry != table.get();) {
        symtab_entry* const next =
            entry->type & symtab_entry::threaded ? entry->right.as<symtab_entry>() : leftmost(entry->right);
        visit(std::exchange(entry, next));
    }
}
template <class Visit> void sym_each_defined(held table, Visit visit) {
    sym_each_entry(table, [&](symtab_entry* entry) {
        if (entry->value) visit(entry);
    });
}
void sym_list_defined(held table, held_list& entries);
symtab_entry* sym_defined_in(held table, std::u16string_view name); // null: it has no value there

std::u16string oo_instance_display_name(const space_record* of_class);
space_record* oo_base_class(const space_record* of);        // null while it is only a name
space_record* oo_class_of_entry(const symtab_entry* entry); // the space that a name or a field stands for, or null

struct class_member {
    symtab_entry* entry = nullptr;
    class_level* level = nullptr;
    explicit operator bool() const { return entry; }
};
enum class member_search { from_here, in_bases };
// Among the public members of the current space, a class or an instance.
class_member oo_find_public_member(std::u16string_view name, member_search where = member_search::from_here);
symtab_entry* oo_lookup_dotted_member(std::u16string_view name); // in the current table, or among such members
// Those of all levels that are seen from here.
void oo_list_public_members(held_list& entries);

} // namespace zalvor
