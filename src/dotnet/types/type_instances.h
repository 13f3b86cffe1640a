// The two halves of an instance whose class is a type of .NET. Whoever asks for one makes the other: ⎕NEW, or .NET's
// `new`.
#pragma once

#include "memory/regs.h"

#include <string>

namespace zalvor {

// .NET has the object and wants its half in APL, an instance of the class or a copy of the NetType. The constructor is
// a function of a NetType; classes choose theirs by the arguments.
void net_instance_for_dotnet(word object, const slot& of_class, const std::u16string& constructor,
                             const slot& arguments);

// An instance that APL made, for .NET; 0: its class is no type there.
word net_object_for_instance(slot& instance);

void net_base_constructor(word object, slot& arguments); // of the nearest type that isn't ours

} // namespace zalvor
