/*
 * Tells whether a user's menu entry or button for a tool shows a check mark, and has the marks
 * redone when docked windows change. swin_start_action_marks installs both functions as hooks. A
 * change only posts a message to a window made here; when it arrives, refresh syncs the mark of
 * each object that is still live.
 */
#include "ide/session/action_marks.h"

#include "gui/making/action_checks.h"
#include "gui/objects/object_tree.h"
#include "parts/docking/dock_windows.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/settings/session_options.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr struct {
    std::u16string_view command;
    std::u32string_view title;
} tools[] = {
    {u"[Explorer]", U"Explorer"}, {u"[Debugger]", U"Debugger"},    {u"[Stack]", U"SIstack"},
    {u"[Threads]", U"Threads"},   {u"[TokenPool]", U"Token Pool"},
};

struct marks_are_old {};

reply refresh(message& m) {
    if (!m.is<marks_are_old>()) return m.pass();
    for (const object_number object : gui_all_objects())
        if (gui_is_live(object)) sess_sync_action_check(object);
    return 0;
}

} // namespace

// A known tool that is not found by its title, or whose window is gone, gives false. None is kept
// for commands not handled here.
std::optional<bool> swin_action_checked(std::u16string_view command) {
    if (command == u"[AutoStatus]") return cfg_options.show_status_on_error != 0;
    if (command == u"[AutoMakeOCX]") return false; // nothing is made by itself
    const auto* const row = std::ranges::find(tools, command, [](const auto& tool) { return tool.command; });
    if (row == std::end(tools)) return {};
    const dock_record tool = ctl_dock_find_by_title(row->title);
    return tool && os_is_window(tool->window);
}

// While a window comes or goes, objects may not be what they were.
void swin_refresh_action_marks() {
    static const window_id refresher = os_create_window({}, refresh);
    os_post(refresher, marks_are_old{});
}

void swin_start_action_marks() {
    sess_action_checked = swin_action_checked;
    ctl_dock_windows_changed = swin_refresh_action_marks;
}

} // namespace zalvor
