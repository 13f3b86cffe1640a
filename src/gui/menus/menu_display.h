// Menus on the screen: which MenuBar a form shows, pop-up menus, and the events that the user causes in both.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/menu.h"
#include "platform/windows/message.h"

#include <optional>

namespace zalvor {

reply swin_menu_event(message& m); // of a window that menus report to; it passes on what is about no Menu or MenuItem

object_number menu_own_bar(object_number holder);    // the MenuBar that a form or a ToolControl shows; 0: none
object_number menu_bar_shown_by(object_number form); // that of its active document comes first
void menu_prefer_bar(object_number bar);             // to the other visible ones of its form
void menu_refresh_bar(object_number bar);            // it has changed, come or gone
void swin_set_frame_menu(object_number form);        // its own bar, or that of its active MDI child

// At the pointer, unless a place is given. It returns at once; false: nothing was shown.
bool swin_popup_menu(object_number menu_object, std::optional<point> on_screen = {});
bool menu_pop_up(const menu& model, point on_screen);
void menu_wait_for_pop_up(); // until it has closed, and the choice has been queued

namespace msg {
struct menu_bar_changed {}; // to the form or ToolControl that shows it
struct menu_bar_comes {     // to a form, which may complete it; null: it gets none
    menu_items* bar;
};
struct listed_document_chosen {}; // to a document, by the menu that lists them
} // namespace msg

inline void (*menu_completed)(menu_items& opening) = nullptr; // the session has the last word about its own menus

} // namespace zalvor
