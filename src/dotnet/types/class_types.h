// APL classes as types of .NET. One that derives from a type of .NET becomes a type when it is first needed; its
// instances are NetTypes, and .NET's object calls them.
#pragma once

#include "memory/layouts.h"
#include "memory/values/heldlist.h"

#include <string>

namespace zalvor {

// By the class's name in .NET: "Mine", "tools.Mine".
std::u16string net_class_name(const space_record* of_class);

word net_class_type(const slot& of_class); // its number; 0: neither it nor a base of it is .NET's

// Tells .NET of all these classes, bases first, and answers the request that Builder.cs wants.
class net_message;
void net_put_classes(net_message& to, const held_list& classes);

} // namespace zalvor
