// From names and references to objects, and back. A property that designates an object keeps the reference that it
// was given, or the name made absolute; a name is looked up at each use, so its object may be made, or made again,
// later.
#pragma once

#include "gui/objects/object.h"

#include <string>

namespace zalvor {

// The object that a system function's argument designates; absent or empty it is the current space. VALUE ERROR for a
// name that leads nowhere.
held gui_resolve_space(held name_or_space);                  // not counted
std::u16string gui_check_object_name(held name);             // its text; DOMAIN or RANK ERROR
[[noreturn]] void gui_refuse_name(std::u16string_view name); // there is nothing of that name, or no object

// These never fail: what designates no object gives 0.
object_number pock_lookup_object_name(std::u16string_view name);
object_number pock_object_of_value(held name_or_space);
bool pock_value_refers_to(held value, object_number target); // or one of its items does

std::u16string pock_object_space_name(object_number object); // in full; empty when it has no namespace
std::u16string gui_relative_name(object_number object);      // as the current space would say it

bool pock_is_object_name(std::u16string_view text);
std::u16string pock_absolute_object_name(std::u16string_view name);

// A property's value as it is kept. False, and it stays, for an empty text and for an allowed other array.
enum class other_arrays : bool { refused, allowed };
bool pock_make_object_ref(slot& value, other_arrays others = other_arrays::refused);
void pock_make_object_refs(slot& value, other_arrays others = other_arrays::refused); // or each item of a nested array
void pock_unwrap_object_names(slot& value);                                           // as it is shown: relative

// A callback's name as it is kept. 'Go' becomes '#.n.Go', or, in a space that no name leads to, three items: 'Go', the
// space, and the class whose code is running there, or else the space again.
void pock_object_name_arg(slot& name);

} // namespace zalvor
