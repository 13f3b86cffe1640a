// The menus of an edited or a traced text. They drop down from the first of its tools, since the bar above a docked
// text is the session's.
#pragma once

#include "ide/documents/document.h"
#include "platform/windows/menu.h"
#include "platform/windows/window.h"

namespace zalvor {

constexpr int ed_first_menu_item = 10'000; // tools have lower numbers

menu ed_create_menus();
menu ed_create_margin_menu();                              // what shows there, and what is marked
void ed_update_menu(menu_items& opening, document& shown); // what can be chosen now, and what is ticked
void ed_use_menu(int chosen, document& shown);
void ed_close_all_command(); // asks about what has changed, as the options say

} // namespace zalvor
