/*
 * Adds the recent workspaces to a menu as it opens, if one of its live items is bound to [WSLoad],
 * and turns the choice of such an entry into a posted load. One procedure on the frame sees both
 * messages. The item's number is all that links them: it is first_recent plus the place in the
 * list.
 */
#include "ide/frame/recent_menu.h"

#include "gui/objects/object_tree.h"
#include "gui/properties/bindings.h"
#include "ide/frame/posted_commands.h"
#include "ide/status/recent_workspaces.h"
#include "memory/values/pockutil.h"
#include "platform/windows/input.h"
#include "platform/windows/menu.h"
#include "platform/windows/window.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr int first_recent = 1 << 30; // no object has such a number

bool loads_workspace(const menu_item& item) {
    if (!gui_is_live(item.id)) return false;
    const gui_binding select = pock_find_binding(gui_bindings(item.id), gui_event::select);
    return select.action == event_action::system_operation && select.callback &&
           pock_to_u16(select.callback.get()) == u"[WSLoad]";
}

void recent_ws_menu_append(menu_items& opening) {
    const std::vector<std::u32string>& recent = recent_workspaces();
    if (recent.empty() || std::ranges::none_of(opening.items, loads_workspace)) return;
    opening.items.push_back({.separator = true});
    for (int i = 0; i < std::ssize(recent); ++i)
        opening.items.push_back({.id = first_recent + i, .text = recent_ws_label(recent[i], i)});
}

// The list is fetched anew, and a number beyond its end posts nothing. For first_recent + 2 the
// index is 2, the third entry.
void recent_ws_command(int id) {
    const std::vector<std::u32string>& recent = recent_workspaces();
    const std::size_t index = std::size_t(id - first_recent);
    const bool without_running = os_key_is_down(key::shift);
    if (index < recent.size()) swin_post_command({without_running ? posted::xload : posted::load, recent[index]});
}

reply recent_menu_procedure(message& m) {
    if (const auto* const chosen = m.as<msg::menu_chosen>(); chosen && chosen->id >= first_recent)
        return recent_ws_command(chosen->id), 0;
    // The other procedures get the opening menu first, so the separator and the entries come after
    // whatever those append.
    const reply given = m.pass();
    if (const auto* const opening = m.as<msg::menu_opening>()) recent_ws_menu_append(*opening->which);
    return given;
}

} // namespace

void swin_offer_recent_workspaces(window_id frame) {
    recent_ws_start();
    os_push_procedure(frame, recent_menu_procedure);
}

} // namespace zalvor
