// .NET's objects and types as namespaces. An object is a NetClient; the same one always comes as the same namespace. A
// type, and what .NET calls a namespace, is a plain namespace that knows its full name.
#pragma once

#include "codes/action.h"
#include "gui/objects/class_routines.h"
#include "memory/regs.h"
#include "platform/clr/clr.h"

#include <string>

namespace zalvor {

extern const class_routines net_object_routines; // of all classes below
extern const class_routines net_client_routines;

inline bool net_is_class(object_number object) { // it may stand for an object of .NET
    using enum gui_class;
    return gui_is(object, net_client) || gui_is(object, net_type) || gui_is(object, net_control);
}
word net_object_number(object_number client); // .NET's; 0: it has none
word net_construct_for(object_number client); // as ClassName and ConstructorArgs have it
bool net_take_wrapped(object_number made);    // a creation for an object that .NET has already; false: it isn't
void net_take_object(object_number client, word handle);
void net_make_object(slot& space, gui_class as, object_number parent, word handle); // the namespace is its from now on
held net_known_space(word handle);                                                  // not counted; empty: it has none

held net_wrap_handle(word handle); // one reference

struct net_place {
    std::u16string name; // "System.IO.File"
    word type = 0;       // 0: a namespace
};
const net_place* net_place_of(held space); // null: it is no such namespace
void net_stand_for(const slot& space, net_place place);
// What is recorded in a class that has become a type; there it isn't what a dot enters.
const net_place* net_recorded_place(held space);
void net_record_place(const slot& space, net_place place);
void net_make_place(slot& name, net_place place); // the name, in the current namespace, has it from now on
held net_type_space(net_place type);              // without a name; one reference

void net_forget_domain(clr_domain domain); // it has gone, with its objects and types

// EXCEPTION goes with an object, which ⎕EXCEPTION answers: see net_signal_exception.
action net_current_exception();
word net_hold_exception();                                              // its number, for .NET: see clr_operation::hold
std::u16string net_exception_text();                                    // its message; empty: there is none
std::u16string net_shortened(std::u16string text, std::size_t longest); // with dots where it is cut

// Services of ⌶.
action net_type_object();          // a type as an object of .NET
action net_using_handle_ibeam();   // (type value): the value as an object of that type
action net_type_info();            // of which types there are objects here, and how many
action net_load_assembly_ibeam();  // is it there?
action net_exception_text_ibeam(); // that text, not longer than asked for

} // namespace zalvor
