// An object in the serialised form. Its record and its arrays are trusted by everybody, so they don't travel: a
// description does, which lists its properties as ⎕WC would be given them. What is read is a copy that has only that;
// when it is made an object, the properties pass all checks of ⎕WC.
#pragma once

#include "gui/objects/object.h"

#include <functional>

namespace zalvor {

// Gives an object that has just been read what its description says; without one it stays as it is. Before the
// properties are checked, `adjust` may change the names in its arrays and bindings.
void gui_follow_description(object_number object, const std::function<void(object_number)>& adjust);
bool gui_is_described_as_docked(object_number object); // what it may own depends on that
void gui_drop_description(const slot& space);          // once it has been written or followed

} // namespace zalvor
