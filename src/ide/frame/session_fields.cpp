/*
 * Supplies the texts of three status fields and renews them shortly after the user stops typing or
 * clicking. A message filter sets a timer at each key press and mouse release, and a window made
 * for that purpose refreshes the fields when it runs out.
 */
#include "ide/frame/session_fields.h"

#include "gui/bars/status_styles.h"
#include "ide/editor/found_marks.h"
#include "ide/session/current_text.h"
#include "ide/session/pausing.h"
#include "parts/event_pump.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/settings/settings.h"
#include "session/log/session_log.h"

namespace zalvor {

namespace {

std::u32string ed_name_at_caret_text() { // "demo (Function)"
    // Read once, at the first question; a later change of the setting has no effect until the next
    // start.
    static const bool is_unwanted = cfg_get_int("NoCurrentObject", 0) != 0;
    if (is_unwanted || !sess_log()) return {}; // the latter: the session is only being made
    const std::u32string name = swin_name_at_cursor(), is = swin_class_at_cursor();
    return is.empty() ? name : name + U" (" + is + U")";
}

std::optional<field_status> status_of(gui_style style) {
    switch (style) {
    case gui_style::ins_rep: return field_status{ed_habits.inserts ? U"Ins" : U"Rep"};
    case gui_style::pause: return field_status{swin_pause_mark_shows() ? U"PAUSE" : U"", true};
    case gui_style::cur_obj: return field_status{ed_name_at_caret_text()};
    default: return {};
    }
}

window_id refresher() {
    static const window_id window = os_create_window({}, [](message& m) {
        if (!m.is<msg::timer>()) return m.pass();
        // The timer is stopped first, so one pause leads to one refresh and not to a series of
        // them.
        os_kill_timer(m.to, 1);
        evt_refresh_status_fields();
        ed_follow_name_at_cursor();
        return reply(0);
    });
    return window;
}

// Once the user rests, for what he did may have changed them.
bool refresh_after_input(queued_message& taken) {
    constexpr double until_he_rests = 0.1;
    if (taken.as<msg::key_down>() || taken.as<msg::mouse_up>()) os_set_timer(refresher(), 1, until_he_rests);
    // False leaves the message to its usual handling; the filter merely looks on.
    return false;
}

} // namespace

void swin_follow_session_fields() {
    gui_session_status = status_of;
    evt_add_message_filter(refresh_after_input);
}

} // namespace zalvor
