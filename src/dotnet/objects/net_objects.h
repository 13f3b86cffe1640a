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
// A handle is the number by which .NET knows an object; 0: none.
word net_object_number(object_number client); // the handle of what it stands for
word net_construct_for(object_number client); // .NET makes what ClassName and ConstructorArgs ask for
// For the routine `create` of a class: the new object gets the handle that net_make_object was given. False: something
// else is making the object.
bool net_take_wrapped(object_number made);
void net_take_object(object_number client, word handle); // the client stands for that object from now on
// The namespace in the slot becomes an object of that class, which stands for the one of .NET.
void net_make_object(slot& space, gui_class as, object_number parent, word handle);
held net_known_space(word handle); // the namespace that stands for the object, not counted; empty: there is none

held net_wrap_handle(word handle); // the same, or that of a new NetClient; one reference

struct net_place {
    std::u16string name; // "System.IO.File"
    word type = 0;       // 0: a namespace
};
const net_place* net_place_of(held space);              // null: it stands for no such place
void net_stand_for(const slot& space, net_place place); // the space stands for it from now on
// A class of APL that .NET has got as a type has a record of that type, too. But it goes on being a class, so
// net_place_of gives null for it.
const net_place* net_recorded_place(held space);
void net_record_place(const slot& space, net_place place);
void net_make_place(slot& name, net_place place); // a namespace for it, under that name in the current one
held net_type_space(net_place type);              // likewise, without a name; one reference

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
