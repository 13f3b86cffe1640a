// .NET's objects and types as namespaces. An object is a NetClient; the same one always comes as the same namespace. A
// type, and what .NET calls a namespace, is a plain namespace that knows its full name.
#pragma once

#include "codes/action.h"
#include "gui/objects/class_routines.h"
#include "memory/regs.h"

#include <string>

namespace zalvor {

extern const class_routines net_client_routines;

bool net_is_object(held value);       // a NetClient that has one
word net_handle_of_value(held value); // an object's or a type's; 0: it is neither, or comes from a file
held net_wrap_handle(word handle);    // one reference

struct net_place {
    std::u16string name; // "System.IO.File"
    word type = 0;       // 0: a namespace
};
const net_place* net_place_of(held space);        // null: it is no such namespace
void net_make_place(slot& name, net_place place); // the name, in the current namespace, has it from now on

[[noreturn]] void net_signal_exception(word handle); // EXCEPTION, with the object's text
action net_current_exception();                      // ⎕EXCEPTION

} // namespace zalvor
