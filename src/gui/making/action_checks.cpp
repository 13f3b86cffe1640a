/*
 * Brings the mark of a menu entry or button into line with the state of the command it is bound
 * to, and sets the property only if the two differ.
 */
#include "gui/making/action_checks.h"

#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/making/object_set.h"
#include "gui/properties/session_actions.h"
#include "gui/properties/style_words.h"
#include "memory/values/pockutil.h"

namespace zalvor {

// A push button has no mark to set, and a ToolButton has one only in the Check style.
static bool has_mark(const gui_record& record) {
    switch (record.class_code) {
    case gui_class::menu_item: return true;
    case gui_class::button: return record.settings.style_code != gui_style::push;
    case gui_class::tool_button: return win_style_keyword(record.settings, prop::control_style) == u"Check";
    default: return false;
    }
}

void sess_sync_action_check(object_number object) {
    if (!sess_action_checked || !has_mark(pock_object_record(object))) return;
    const gui_settings& settings = pock_object_record(object).settings;
    const bool is_entry = gui_is(object, gui_class::menu_item);
    const bool shows = is_entry ? settings.checked : settings.state != 0;
    const session_action* const bound = gui_object_action(object);
    // Without an answer value_or(shows) equals the present mark, so nothing is set. Past this line
    // the two differ, and !shows is the mark wanted.
    if (!bound || sess_action_checked(bound->name).value_or(shows) == shows) return;
    temp_entry value{pock_from_int(!shows)};
    gui_set_one_property(object, is_entry ? prop::checked : prop::state, value);
}

} // namespace zalvor
