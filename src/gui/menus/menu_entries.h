// A MenuBar or Menu as the window layer wants it. The numbers of menus and items are those of their objects.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/menu.h"

namespace zalvor {

std::vector<object_number> menu_entries(object_number parent); // its Menus, MenuItems and Separators, in order

menu menu_model_of(object_number object); // empty at first
void menu_fill(menu_items& model);        // from the objects as they are now; its submenus are filled when they open

} // namespace zalvor
