// APL classes as types of .NET. A class that derives from a type of .NET becomes a type itself when it is first needed.
// Its instances are GUI objects of the class NetType; each has an object in .NET, whose members call its functions.
#pragma once

#include "memory/layouts.h"
#include "memory/values/heldlist.h"

#include <string>

namespace zalvor {

class net_message;

// By the class's name in .NET: "Mine", "tools.Mine", "Mine+Part".
std::u16string net_class_name(const space_record* of_class);

bool net_is_type_template(const space_record* space); // a NetType that describes a type, and no instance of a class
space_record* net_own_type(std::u16string_view name); // a class, an interface or a NetType; null: it is none of ours
word net_require_type(const std::u16string& name);    // the number of .NET's type; else DOMAIN ERROR, and a report

// The number of the class's type, which is made if there is none yet. 0: the class doesn't derive from a type of .NET.
word net_class_type(const slot& of_class);

// Several classes become types together, as they may mention each other. net_put_classes writes what Builder.cs has to
// know of them into a message. They must be in the order that class_order.h gives them; the types come back in the same
// order, and net_record_types notes them.
bool net_can_be_planned(const slot& of_class, const held_list& classes); // false: it mentions what is no type
void net_put_classes(net_message& to, const held_list& classes);
void net_record_types(const held_list& classes, net_message& answer);

} // namespace zalvor
