/*
 * Finds the session's frame and text window, and lets tools give the focus back to that text.
 */
#include "ide/session/session_window.h"

#include "gui/objects/object_tree.h"
#include "parts/docking/dock_site.h"
#include "platform/windows/input.h"

namespace zalvor {

window_id swin_session_frame() { return gui_object_hwnd(gui_current_form()); } // that "form" is the Session object

window_id swin_session_window() {
    const ctl_dock_site* const site = ctl_dock_site_of(ctl_dock_session_frame);
    return site ? site->client_child : window_id::none;
}

// Escape is answered here and never reaches the tool; its other messages are passed on.
void swin_escape_leads_back(window_id tool) {
    os_push_procedure(tool, [](message& m) {
        const auto* const press = m.as<msg::key_down>();
        if (!press || press->code != key::escape) return m.pass();
        os_set_focus(swin_session_window());
        return reply{};
    });
}

} // namespace zalvor
