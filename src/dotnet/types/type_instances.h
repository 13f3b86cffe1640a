// An instance whose class derives from a type of .NET has two halves: the one in APL, and an object of .NET. Both are
// made whether APL asks for the instance, by ⎕NEW, or .NET by its own `new`.
#pragma once

#include "memory/regs.h"

#include <string>

namespace zalvor {

// .NET's `new` has made the object. Makes its half in APL and runs the constructors. `of_class` is a class, which
// chooses its constructor by the arguments, or a namespace made by ⎕WC'NetType'. That one is copied, and `constructor`
// names one of its functions; empty: it has none.
void net_instance_for_dotnet(word object, const slot& of_class, const std::u16string& constructor,
                             const slot& arguments);

// For an instance that goes to .NET and has no object there: makes one, and answers its number. 0: the class is no type
// of .NET.
word net_object_for_instance(slot& instance);

// Runs the constructor of the nearest ancestor that isn't made from APL. With an empty slot that is the one without
// arguments, if there is one.
void net_base_constructor(word object, slot& arguments);

} // namespace zalvor
