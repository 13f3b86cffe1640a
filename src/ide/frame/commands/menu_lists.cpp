/*
 * Adds the menu entries that differ from one opening to the next, and answers them when they are
 * chosen. swin_serve_menus hooks into both ends: complete_menu runs as a menu opens and appends
 * entries, and lists_procedure sees the choice that comes back. What links the two is the entry's
 * number, which carries either a place in the list of recent workspaces or a document's id.
 */
#include "ide/frame/commands/menu_lists.h"

#include "gui/menus/menu_display.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/session_actions.h"
#include "ide/dialogs/dialog_letters.h"
#include "ide/documents/look/document_captions.h"
#include "ide/frame/commands/menu_rules.h"
#include "ide/session/current_text.h"
#include "ide/session/posted_commands.h"
#include "ide/status/recent_workspaces.h"
#include "ide/workspace_view/workspace_view.h"
#include "parts/docking/dock_menus.h"
#include "parts/docking/dock_windows.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"

#include <algorithm>

namespace zalvor {

namespace {

// No object has such numbers.
constexpr int first_recent = 1 << 30, first_window = first_recent + (1 << 20);

bool holds(const menu_items& opening, std::u16string_view command) {
    return std::ranges::any_of(opening.items, [&](const menu_item& item) {
        const session_action* const action = gui_is_live(item.id) ? gui_object_action(item.id) : nullptr;
        return action && action->name == command;
    });
}

void recent_ws_menu_append(menu_items& opening) {
    const std::vector<std::u32string>& recent = recent_workspaces();
    if (recent.empty()) return;
    opening.items.push_back({.separator = true});
    for (int i = 0; i < std::ssize(recent); ++i)
        opening.items.push_back(
            {.id = first_recent + i, .text = recent_ws_label(recent[i], i), .enabled = !expl_is_busy()});
}

void recent_ws_command(int id) {
    const std::vector<std::u32string>& recent = recent_workspaces();
    // The list may have changed since the menu opened, so the place is checked against its present
    // size. An id below first_recent does not get here, as lists_procedure passes it on.
    const std::size_t index = std::size_t(id - first_recent);
    const bool without_running = os_key_is_down(key::shift);
    if (index < recent.size()) swin_post_command({without_running ? posted::xload : posted::load, recent[index]});
}

void append_windows(menu_items& opening) {
    if (ed_windows().empty()) return;
    opening.items.push_back({.separator = true});
    const document* const current = swin_current_document();
    int place = 0;
    // The id comes from the document while the label counts places from 0, so a choice still finds
    // its document after others have closed.
    for (const auto& one : ed_windows())
        opening.items.push_back({.id = first_window + one->id,
                                 .text = recent_ws_label(ed_caption(*one), place++),
                                 .checked = one.get() == current,
                                 .radio = true});
}

reply lists_procedure(message& m) {
    const auto* const chosen = m.as<msg::menu_chosen>();
    if (chosen && ctl_dock_site_command(chosen->id)) return 0;
    if (!chosen || chosen->id < first_recent) return m.pass();
    // Recent workspaces start at 2^30 and windows 2^20 above that: first_window + 7 is the
    // document with id 7. If that one has closed since, the lookup gives null and the choice does
    // nothing.
    if (chosen->id < first_window)
        recent_ws_command(chosen->id);
    else if (document* const wanted = ed_window_by_id(chosen->id - first_window))
        ed_tell_faces(*wanted, [](document_face& face) { face.brought_forward(); });
    return 0;
}

void complete_menu(menu_items& opening) {
    swin_update_menu(opening);
    if (holds(opening, u"[WSLoad]")) recent_ws_menu_append(opening);
    if (holds(opening, u"[CloseAll]")) {
        append_windows(opening);
        ctl_dock_window_menu(ctl_dock_session_frame, opening);
    }
}

} // namespace

void swin_serve_menus(window_id frame) {
    recent_ws_start();
    menu_completed = complete_menu;
    os_push_procedure(frame, lists_procedure);
}

} // namespace zalvor
