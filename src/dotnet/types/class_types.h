// APL classes as types of .NET. One that derives from a type of .NET becomes a type when it is first needed; its
// instances are NetTypes, and .NET's object calls them.
#pragma once

#include "memory/layouts.h"
#include "memory/values/heldlist.h"

#include <string>

namespace zalvor {

class net_message;

// By the class's name in .NET: "Mine", "tools.Mine", "Mine+Part".
std::u16string net_class_name(const space_record* of_class);

bool net_is_type_template(const space_record* space); // a namespace that is a NetType, and no instance
space_record* net_own_type(std::u16string_view name); // a class, an interface or a NetType; null: it is none of ours
word net_require_type(const std::u16string& name);    // .NET's. DOMAIN ERROR, and a report, when there is none

word net_class_type(const slot& of_class); // its number; 0: neither it nor a base of it is .NET's

// Tells Builder.cs of all these classes, which class_order.h has put in order. It answers their types.
bool net_can_be_planned(const slot& of_class, const held_list& classes); // with these others
void net_put_classes(net_message& to, const held_list& classes);
void net_record_types(const held_list& classes, net_message& answer);

} // namespace zalvor
