// Properties, fields and methods of .NET's objects and types, as names in their namespaces.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

#include <optional>
#include <string>
#include <string_view>

namespace zalvor {

// Looks in the object or type for the member of that name, and makes it the name's value. `as`: what .NET is asked for,
// where that is another name. False: there is no such member.
bool net_resolve_member(slot& name, word handle, std::u16string_view as = {});
bool net_resolve_member_for_heir(slot& name, word handle); // a class that derives from its type: protected ones too

struct net_property {
    word object;
    std::u16string name;
};
// The property that a name's value stands for, if it must be asked for with keys; nothing: the value is no such one.
std::optional<net_property> net_keyed_property(held value);
std::optional<net_property> net_method_in(held value); // likewise the method, with the object that has it

// For the tables of cells and of external functions.
held net_property_value(slot& cell);
action net_fetch_property(); // the same for the cell in reg.right, but other threads go on meanwhile
action net_assign_member();  // the cell in reg.left gets the value in reg.right
action net_invoke_method();  // reg.function, with the arguments in reg.right

} // namespace zalvor
