// The order in which objects get the keyboard's focus. It comes from the tree of objects, not from their windows.
#pragma once

#include "codes/action.h"
#include "gui/objects/object.h"

namespace zalvor {

enum class focus_direction : bool { forward, backward };
enum class focus_reach : bool { siblings, form }; // as the arrow keys move, or as Tab does

bool gui_can_take_focus(object_number object);
object_number gui_move_focus(object_number from, focus_direction way, focus_reach reach); // 0: there is no other

object_number gui_focus_container(object_number object); // the form, page or MDI child whose Tab order it is in
// What keeps the user from the object: the outermost one that is inactive or minimised, of the object itself and those
// around it in its form. With focus_reach::form also a tab that must be chosen first. 0: nothing.
object_number gui_disabled_ancestor(object_number object, focus_reach reach);
object_number gui_find_default_button(object_number form);
object_number gui_find_cancel_button(object_number form);

action gui_focus_cycle(); // the I-beam that lists the order from (object direction reach)

} // namespace zalvor
