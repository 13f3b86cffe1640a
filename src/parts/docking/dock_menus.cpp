/*
 * Menus about docking are put together here, and their commands carried out. ctl_dock_show_menu
 * pops up a complete one, while ctl_dock_add_menu_items extends a window's own; the choices from
 * both are for ctl_dock_command. The list of a site's windows is separate: ctl_dock_window_menu
 * writes it, with each window's position among ctl_dock_records in its id, and
 * ctl_dock_site_command turns the id back into a window. Such an id therefore holds only as long
 * as the records keep their order.
 */
#include "parts/docking/dock_menus.h"

#include "parts/dialogs/silenced_boxes.h"
#include "parts/docking/dock_windows.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"
#include "runtime/settings/settings.h"
#include "runtime/version.h"

namespace zalvor {

namespace {

// clang-format off
enum command : int {
    minimise = 61472, maximise = 61488, close = 61536, restore = 61728,
    toggle_dockable = 62480, toggle_above_session = 62496, toggle_caption = 62512, undock = 62528,
    // Both ends count, which makes fifty ids. A record at position 50 or beyond gets no item of
    // its own.
    first_listed = 1 << 29, last_listed = first_listed + 49, // by the position of a window's record; no object's number
};
// clang-format on

bool is_listed(int id) { return id >= first_listed && id <= last_listed; }

// The item for the state that the window is in already is disabled. Minimize and Maximize also
// need the flag of their button, but Restore does not.
void add_state_items(const ctl_dock_record& record, menu_items& to) {
    const window_state state = ctl_dock_query_state(record.window);
    const auto add = [&](command id, std::u32string text, bool enabled) {
        to.items.push_back({.id = id, .text = std::move(text), .enabled = enabled});
    };
    add(restore, U"&Restore", state != window_state::normal);
    add(minimise, U"Mi&nimize", state != window_state::minimised && record.has(dock_flag::minimise_button));
    add(maximise, U"Ma&ximize", state != window_state::maximised && record.has(dock_flag::maximise_button));
    add(close, U"&Close", record.has(dock_flag::close_button));
}

void remind_to_save_session(window_id window) {
    win_confirm_box(os_top_level(window),
                    {product_title, U"You must save your session file for this change to be remembered."},
                    {.key = "SaveSessionReminder"});
}

void toggle(const dock_record& record, std::uint32_t flag) {
    const window_id window = record->window;
    // The exclusive or turns over this one flag and leaves the others as they were. Flags are set
    // and saved before the window hears of the choice, so it finds the new ones in its record.
    ctl_dock_set_flags(window, record->flags ^ flag);
    ctl_dock_save_flags(window);
    os_send(window, dock_msg::flags_chosen{});
    // With this flag the session's frame owns a floating window. Only a move changes its owner.
    if (flag == dock_flag::above_session && os_parent(window) == window_id::none)
        ctl_dock_move(window_id::none, record->id, os_normal_rect(window));
    // Only windows with the session bit in their id bring up the reminder, and hiding a caption
    // does not.
    if (flag != dock_flag::caption_hidden && record->id & session_docks) remind_to_save_session(window);
}

std::vector<menu_item> list_of(window_id site) { // as deep as windows can lie in each other
    std::vector<menu_item> items;
    for (const window_id child : os_children(site)) {
        const dock_record record = ctl_dock_record_of(child);
        // Without a record or a title a child is left out, together with whatever lies in it.
        if (!record || os_text(child).empty()) continue;
        const auto& all = ctl_dock_records();
        // The third record, for instance, gets first_listed + 2.
        const int id = first_listed + int(std::distance(all.begin(), std::ranges::find(all, record)));
        // A submenu's id is no command. It only marks the item as one of this list.
        if (const std::vector<menu_item> inner = list_of(child); !inner.empty())
            items.push_back(
                {.id = first_listed, .text = os_text(child), .submenu = menu(new menu_items{.items = inner})});
        else if (!record->has(dock_flag::unlisted) && is_listed(id))
            items.push_back({.id = id, .text = os_text(child), .checked = os_contains(child, os_focus())});
    }
    return items;
}

} // namespace

// The window's own menus have ids of their own, so this one has another owner.
bool ctl_dock_show_menu(window_id window, point on_screen) {
    // The menu returns before anything is chosen, so the window is remembered here until the owner
    // gets the choice. The next menu shown replaces it.
    static window_id shown_for;
    static const window_id owner = os_create_window({}, [](message& m) {
        return m.handle([](msg::menu_chosen& chosen) { ctl_dock_command(shown_for, chosen.id); });
    });
    const dock_record record = ctl_dock_record_of(window);
    if (!record || record->has(dock_flag::no_menu)) return false;
    const menu docker = std::make_shared<menu_items>();
    add_state_items(*record, *docker);
    ctl_dock_add_menu_items(window, *docker);
    shown_for = window;
    return os_pop_up_menu(owner, docker, on_screen);
}

void ctl_dock_add_menu_items(window_id window, menu_items& to) {
    using namespace dock_flag;
    const dock_record record = ctl_dock_record_of(window);
    if (!record) return;
    // Undocking and hiding the caption are for a window inside another, so both are disabled while
    // it floats.
    const bool is_child = os_parent(window) != window_id::none;
    to.items.push_back({.separator = true});
    to.items.push_back({.id = undock, .text = U"&UnDock", .enabled = is_child});
    to.items.push_back({.id = toggle_dockable, .text = U"&Dockable", .checked = record->has(dockable)});
    if (!record->has(no_above_session_item))
        to.items.push_back(
            {.id = toggle_above_session, .text = U"&Above Session", .checked = record->has(above_session)});
    if (!record->has(no_hide_item))
        to.items.push_back({.id = toggle_caption,
                            .text = record->has(caption_hidden) ? U"S&how Caption" : U"&Hide Caption",
                            .enabled = is_child});
}

bool ctl_dock_command(window_id window, int id) {
    const dock_record record = ctl_dock_record_of(window);
    if (!record) return false;
    switch (id) {
    case restore: ctl_dock_min_max(window, window_state::normal); break;
    case minimise: ctl_dock_min_max(window, window_state::minimised); break;
    case maximise: ctl_dock_min_max(window, window_state::maximised); break;
    // This only asks; the window decides what closing means.
    case close: os_send(window, msg::close_asked{}); break;
    case undock: ctl_dock_move(window_id::none, record->id); break;
    case toggle_dockable: toggle(record, dock_flag::dockable); break;
    case toggle_above_session: toggle(record, dock_flag::above_session); break;
    case toggle_caption: toggle(record, dock_flag::caption_hidden); break;
    // False lets the caller try the id on its own commands.
    default: return false;
    }
    return true;
}

void ctl_dock_window_menu(window_id site, menu_items& in) {
    while (!in.items.empty() && is_listed(in.items.back().id)) in.items.pop_back();
    const std::vector<menu_item> list = list_of(site);
    // The separator and the submenus carry a listed id too, so the loop above removes them with
    // the rest on the next call. With two items of the menu's own and three windows, four are
    // added; next time four are popped and two remain. The list has to stay last, because the loop
    // stops at the first item with another id.
    if (!list.empty()) in.items.push_back({.id = first_listed, .separator = true});
    in.items.insert(in.items.end(), list.begin(), list.end());
}

bool ctl_dock_site_command(int id) {
    if (!is_listed(id)) return false;
    // There may be fewer records now than when the list was made. With four left, first_listed + 4
    // fails the test and nothing comes forward, but the answer is still true, as the id belongs to
    // the list.
    if (const auto& all = ctl_dock_records(); id - first_listed < std::ssize(all))
        ctl_dock_bring_forward((*std::next(all.begin(), id - first_listed))->window);
    return true;
}

} // namespace zalvor
