/*
 * Looks up the object that the current form's Popup names and, if it is a menu, shows it at the
 * given point.
 */
#include "ide/session/session_menu.h"

#include "gui/classes/codes/window_codes.h"
#include "gui/menus/menu_display.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"

namespace zalvor {

bool swin_show_context_popup(point on_screen) {
    const object_number menu = pock_object_of_value(gui_stored(gui_current_form(), prop::popup));
    return gui_is(menu, gui_class::menu) && swin_popup_menu(menu, on_screen);
}

} // namespace zalvor
