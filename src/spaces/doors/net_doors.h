// What the interpreter asks of .NET. dotnet/ answers.
#pragma once

#include "codes/action.h"
#include "spaces/doors/member_doors.h"

namespace zalvor {

bool net_is_object(held value);       // a NetClient that has one
word net_handle_of_value(held value); // an object's or a type's; 0: it is neither, or comes from a file

// Names. One without a value becomes a type, or a member of the object or type that the current space stands for.
// False: it stays as it is.
bool net_resolve_name_via_using(slot& name);
std::u16string net_missing_assembly(); // the first one in ⎕USING that can't be loaded; empty: there is none
void net_expunge_resolved_names(const slot& space); // those of types: ⎕USING has changed
std::vector<std::u16string> net_member_names(word handle, member_kind kind);
bool net_is_read_at_once(held member); // its cell; false: other threads go on meanwhile

// Keys in brackets.
bool net_takes_keys(held value); // an object, or a property that has them
bool net_has_indexer(held value);
action net_fetch_items();  // reg.right is x[keys], a cell: see core/doors/external_index.h
action net_assign_items(); // reg.left is x[keys], and the values are in reg.right

// Items of an object. It becomes the vector of them, or their source if they come one by one: then the answer is true.
bool net_open_items(slot& value);
// `then` runs when .NET has answered, at once or after a wait. It gets the next item by net_take_item.
action net_await_item(held source, handler then);
bool net_collect_items(slot& value, word most); // all of them, or so many; false: it has none
bool net_take_item(slot& item);                 // false: there are no more

// Types and classes that derive from them.
bool net_is_type(std::u16string_view name);    // as the current ⎕USING has it
held net_base_class(std::u16string_view name); // such a type, to derive from; one reference. Empty: there is none
bool net_is_interface(held type);
bool net_is_sealed(held base);                                          // such a class: nothing may derive from it
bool net_interface_has(held interface, std::u16string_view member);     // false also for one of ours
symtab_entry* net_base_member(std::u16string_view name);                // for the current instance; null: it has none
void net_create_instance_object(slot& instance, const slot& arguments); // of a class that derives from one
void net_raise_event(held instance);            // of such a class: the whole message of 4 ⎕NQ is in reg.right
action net_new_dotnet_object(const slot& type); // ⎕NEW, with the constructor's arguments in reg.right

// ⎕NQ of a NetClient's event, the whole message in reg.right: its handler runs at once. False: it is none.
bool net_notify(std::int32_t client);

// How they are shown; one reference. Empty: the space is no object, or the function no method of .NET.
held net_display_form(held space);
held net_method_signatures(held function); // a row for each overload

// Exceptions.
word net_signalled_exception(slot& value); // for ⎕SIGNAL 90, an object or a text: its number
[[noreturn]] void net_signal_exception(word number);

// :Disposable, with an object or an array that has some.
void net_begin_disposable(const slot& value);
void net_dispose_value(held value);     // at its end
void net_dispose_when_left(held value); // when it is left otherwise; allocates nothing, and errors are dropped
void net_dispose_postponed();           // what that couldn't do yet

// Functions, from the argument registers to the result register. False, with nothing done: no object is concerned.
bool scal_ref_dyadic(unsigned code);
bool scal_ref_monadic(unsigned code);
bool scal_ref_grade(bool ascending, word origin); // a vector of them
bool net_class_of_object();                       // ⎕CLASS
bool net_cast();                                  // ⎕CLASS and ⎕DR with a left argument
bool scal_ref_match(held a, held b);              // two spaces; allocates nothing

} // namespace zalvor
