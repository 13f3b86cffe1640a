// The window menu of a SubForm, and what a maximised document gives to the form around it: its caption to the title,
// and that menu and its buttons to the menu bar.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/menu.h"

namespace zalvor {

void gui_show_window_menu(object_number sub_form, point on_screen); // if it has SysMenu

// True for the active document while it is maximised and the form has a menu bar. Then the document has no frame: its
// buttons are in that bar.
bool gui_merges_with_form(object_number document);
void gui_merge_document(object_number form, menu_items* bar); // into the bar that the form is about to get, if any
void gui_show_form_title(object_number form);

// The window menu and its entries have negative ids, which tell the SubForm and the command. Other ids are ignored.
bool gui_fill_window_menu(menu_items& model); // when it opens. False: it is another menu
void gui_run_window_command(int id);

} // namespace zalvor
