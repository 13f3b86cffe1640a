// ⎕USING gives meaning to names that have no value: types, and what .NET calls namespaces.
#pragma once

#include "codes/event.h"
#include "memory/regs.h"

#include <optional>
#include <string>
#include <vector>

namespace zalvor {

// The number that .NET's type has here; 0: there is none. The name is a full one, or one that ⎕USING completes.
word net_find_type(const std::u16string& name);

// How a type's name is put together: "Int32[,]" of Int32, "List[Int32]" of List`1 and Int32.
struct net_composition {
    std::u16string of;                     // the type of the items, or the generic one
    std::vector<std::u16string> arguments; // of the generic one
    int rank = 0;                          // of an array
};
std::optional<net_composition> net_take_apart(const std::u16string& name); // nothing: it is a plain one

// For a type's namespace that came from a file, or whose AppDomain has gone: finds the type anew. 0: there is none.
word net_find_type_again(const slot& space);
void net_ws_event(ws_event event); // what comes from a file finds its types anew
std::vector<std::u16string> net_completion_names(std::u16string_view beginning); // of types and .NET's namespaces
void net_expunge_all_types();                                                    // their names, in all namespaces

} // namespace zalvor
