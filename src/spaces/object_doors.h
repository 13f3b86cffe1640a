// What names, classes and threads ask of GUI objects. gui/objects/ answers.
#pragma once

#include "codes/action.h"
#include "memory/layouts.h"

#include <map>
#include <string>
#include <vector>

namespace zalvor {

// The type of a namespace that has an object pocket, such as "Form".
std::u16string_view gui_object_type_name(const space_record* space);

// Where ⎕WX allows it, a name of the current space that has no value becomes the property, method or event of that
// space's object. False: it stays as it is.
bool gui_resolve_member(slot& entry);
bool gui_exposes_members(held space);                          // unless its ⎕WX is 0
inline bool gui_may_become_member(const symtab_entry* entry) { // so no shortcut may assign to it
    return entry->classified() == name_class::undefined && !(entry->type & symtab_entry::localised) &&
           gui_exposes_members(entry->owner);
}
enum class member_kind { property, method, event };
std::vector<std::u16string> gui_member_names(member_kind kind); // that could

// Of their cells. Properties of other worlds' objects that take keys are cells of their own kind.
constexpr unsigned com_property_subtype = 4, gui_property_subtype = 5, gui_event_subtype = 6, com_constant_subtype = 7,
                   com_enum_subtype = 8, net_member_subtype = 9, com_keyed_subtype = 18, net_keyed_subtype = 19;
inline bool gui_is_keyed_member(held value) { // brackets that follow go to its owner: see idx_index_object
    return value.is(pocket_class::cell) &&
           (value->subtype() == com_keyed_subtype || value->subtype() == net_keyed_subtype);
}
inline bool gui_is_member(const symtab_entry* entry) { // a copy of the space has no need of such a name
    const held value = entry->value;
    if (entry->classified() == name_class::method) return true;
    return value.is(pocket_class::cell) &&
           ((value->subtype() >= com_property_subtype && value->subtype() <= net_member_subtype) ||
            gui_is_keyed_member(value));
}

// A class that stands for a type of object, to derive from; one reference. Empty: there is no such type.
held oo_fix_gui_base_class(std::u16string_view type);
// The instance becomes an object of the type that its class derives from. The argument, if any, is (name value) pairs.
void gui_create_instance_object(slot& instance, const slot& gui_base, const slot& pairs);

// A copy of a namespace remembers its object, and makes one like it when the copy is settled, with the spaces in it.
void gui_copy_object(const slot& source, const slot& copy, const slot& top_source);
void gui_settle_copy(const slot& copy);
// For objects that came from a file under other names: the full name that each thing had there, and has here.
using name_changes = std::map<std::u16string, std::u16string, std::less<>>;
void gui_settle_renamed_objects(const name_changes& changes);

// In the serialised form an object, or a copy of one, is two arrays. They are made before it is written; `top` is the
// outermost namespace around it that goes along. What is read is a copy, and is not believed. False: it is nonsense.
struct object_parts {
    held description, unnamed_children; // not counted; the second may be empty
};
void gui_describe_for_outside(const slot& space, const slot& top);
object_parts gui_parts_for_outside(const space_record* space);
bool gui_take_from_outside(slot& space, const slot& description, const slot& unnamed_children);

// Objects of other worlds, .NET's and those of other programs: program/tables/foreign_table.cpp asks both.
bool prim_net_object_to_array(slot& value); // one that has items becomes the vector of them; false: it has none
// An object of .NET likewise, unless its items come one by one: then it becomes their source, and the answer is true.
bool net_open_items(slot& value);
// `then` runs when the next one is there: at once, or after a wait. It takes it; false: there is none.
action net_await_item(held source, handler then);
bool net_collect_items(slot& value, word most); // all of them, or so many; false: it has none
bool net_take_item(slot& item);
bool idx_index_object(const slot& keys); // reg.left[…] into reg.result; a key for each axis; false: it takes none
bool idx_assign_to_object(const slot& target, const slot& keys, const slot& value);

// Of another program's object. False: its namespace has no member of that name.
bool com_resolve_member(slot& name);
std::vector<std::u16string> com_member_names(member_kind kind); // of the current space's
action com_invoke_by_name(std::int32_t object); // 3 ⎕NQ object name arguments, in reg.right; names in any letter case
action com_fire_event(std::int32_t object);     // 4 ⎕NQ object event arguments, in reg.right: to all who listen
// Its events have numbers from 600 on. 0, or empty: it has no such event, or is no such object.
constexpr std::int32_t first_com_event = 600;
std::int32_t com_event_number(std::int32_t object, std::u16string_view name);
std::u16string com_event_name(std::int32_t object, std::int32_t number);

// .NET's answers. A name without a value becomes a type, or a member of the object or type that the current space
// stands for. False: it stays as it is.
bool net_resolve_name_via_using(slot& name);
std::u16string net_missing_assembly(); // the first one in ⎕USING that can't be loaded; empty: there is none
void net_expunge_resolved_names(const slot& space); // the types, for ⎕USING is another
bool net_is_object(held value);                     // a NetClient that has one
word net_handle_of_value(held value);               // an object's or a type's; 0: it is neither, or comes from a file
std::vector<std::u16string> net_member_names(word handle, member_kind kind);
bool net_is_read_at_once(held member); // its cell; false: other threads go on meanwhile
bool net_takes_keys(held value);       // an object, or a property that has them
bool net_has_indexer(held value);
action net_fetch_items();                      // reg.right is x[keys], a cell: see core/doors/external_index.h
action net_assign_items();                     // the same in reg.left, and the values in reg.right
bool net_is_type(std::u16string_view name);    // as the current ⎕USING has it
held net_base_class(std::u16string_view name); // such a type, to derive from; one reference. Empty: there is none
bool net_is_interface(held type);
bool net_is_sealed(held base);                                          // such a class: nothing may derive from it
bool net_interface_has(held interface, std::u16string_view member);     // false also for one of ours
void net_create_instance_object(slot& instance, const slot& arguments); // of a class that derives from one
bool net_notify(
    std::int32_t client); // ⎕NQ of an event, the whole message in reg.right: its handler runs at once. False: it's none
void net_raise_event(held instance);                     // of such a class: the whole message of 4 ⎕NQ is in reg.right
symtab_entry* net_base_member(std::u16string_view name); // of that type, for the current instance; null: it has none
action net_new_dotnet_object(const slot& type);          // ⎕NEW, with the constructor's arguments in reg.right
bool scal_ref_match(held a, held b);                     // two spaces; allocates nothing
held net_display_form(held space);                       // one reference; empty: it is no object of .NET
held net_method_signatures(held function);               // a row for each overload; empty: it is no method of .NET
void db_check_assignment(symtab_entry* entry, held value); // of a name with may_trigger; to one that is bound
void db_notify_change(const slot& entry, held positions);  // it has been assigned, or these of its items, from 1
bool db_is_bound_local(symtab_entry* entry);               // it is local, and bound by its call
void db_leave_local(symtab_entry* entry);                  // a name with may_trigger is global again; allocates nothing
void net_begin_disposable(const slot& value);              // an object, or an array with some
void net_dispose_value(held value);                        // at its end
void net_dispose_when_left(held value);                    // likewise; allocates nothing, and errors are dropped
void net_dispose_postponed();                              // what that couldn't do yet
word net_signalled_exception(slot& value);                 // for ⎕SIGNAL 90, an object or a text: its number
[[noreturn]] void net_signal_exception(word number);

// From the argument registers to the result register. False, with nothing done: no object of .NET is concerned.
bool scal_ref_dyadic(unsigned code);
bool scal_ref_monadic(unsigned code);
bool scal_ref_grade(bool ascending, word origin); // a vector of them
bool net_class_of_object();                       // ⎕CLASS
bool net_cast();                                  // ⎕CLASS and ⎕DR with a left argument

void gui_destroy_thread_objects();                     // of the running thread
bool gui_hand_over_thread_objects(word from, word to); // by their numbers; false: it had none

} // namespace zalvor
