/*
 * Builds a window from a text field, a list and five buttons; the folders live in the list control
 * itself, with no second copy beside it. Clicks reach dirlist_window_proc, which hands them to
 * press, and from there to the function that does the work. Adding, removing and moving end in
 * tell_owner, which first sets what is enabled and then informs the parent. The helpers take the
 * outer window and find the items by number, so dlg_fill must have made these before any of them
 * runs.
 */
#include "ide/dialogs/folder_list.h"

#include "ide/dialogs/dialog_table.h"
#include "parts/dialogs/guided_keys.h"
#include "parts/dialogs/stock_boxes.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/window.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

enum : int { browse = 100, add, remove_chosen, up, down, typed, folders };

// The pointer is used without a check, so `of` must be the outer window, with its list already in
// it.
list_control& list_in(window_id of) { return *os_control<list_control>(dlg_item(of, folders)); }

// Sets what can be used from the present state alone, so it may be called at any time and as often
// as needed. With three folders and position 2 chosen, Move Up is enabled and Move Down is not, as
// 2 < 2 fails. With nothing chosen, -1, Remove and both moves are disabled.
void follow_choice(window_id of) {
    const bool usable = os_is_enabled(of);
    const int chosen = dlg_chosen(of, folders), count = list_in(of).count();
    for (const int id : {browse, typed, folders}) dlg_enable_item(of, id, usable);
    // A text_changed from the field leads here too, so this button follows what is typed.
    dlg_enable_item(of, add, usable && !dlg_text(of, typed).empty());
    dlg_enable_item(of, remove_chosen, usable && chosen >= 0);
    dlg_enable_item(of, up, usable && chosen > 0);
    dlg_enable_item(of, down, usable && chosen >= 0 && chosen < count - 1);
}

// The buttons are brought up to date first, so the parent finds them right when it handles the
// message. The outer window is named as the sender, not the field or the list.
void tell_owner(window_id of) {
    follow_choice(of);
    os_send(os_parent(of), msg::text_changed{of});
}

// A folder stands in the list once: if the typed one is there already, it is merely chosen. With A
// and B in the list, B gives place 1 and nothing is inserted; C gives place 2, which equals the
// size, and is appended. The comparison is exact, so another case of letters makes another folder.
void dirlist_add(window_id of) {
    const std::u32string folder = dlg_text(of, typed);
    if (folder.empty()) return;
    const std::vector<std::u32string> all = dirlist_folders(of);
    const int place = int(std::ranges::find(all, folder) - all.begin());
    if (place == std::ssize(all)) list_in(of).replace_items(place, place, {folder});
    dlg_choose(of, folders, place);
    dlg_set_text(of, typed, U"");
    tell_owner(of);
}

// The choice passes to the folder that moves into the gap, or to the new last one. Removing
// position 2 of three leaves two, and min(2, 1) chooses 1; removing the sole folder gives min(0,
// -1), which is -1, nothing.
void dirlist_remove(window_id of) {
    const int chosen = dlg_chosen(of, folders);
    if (chosen < 0) return;
    list_in(of).replace_items(chosen, chosen + 1, {});
    dlg_choose(of, folders, std::min(chosen, list_in(of).count() - 1));
    tell_owner(of);
}

// Takes the folder out and puts it in again `by` places away; a move beyond either end does
// nothing. The target needs no correction for the gap: in A B C, A moved by 1 leaves B C, and
// inserting at 1 gives B A C.
void move_chosen(window_id of, int by) {
    const int chosen = dlg_chosen(of, folders);
    if (chosen < 0 || chosen + by < 0 || chosen + by >= list_in(of).count()) return;
    // Copied before the item is removed, as the list holds the text.
    const std::u32string folder = list_in(of).item(chosen);
    list_in(of).replace_items(chosen, chosen + 1, {});
    list_in(of).replace_items(chosen + by, chosen + by, {folder});
    dlg_choose(of, folders, chosen + by);
    tell_owner(of);
}

void dirlist_browse(window_id of) {
    std::u32string start = dlg_text(of, typed);
    if (start.empty()) start = utf32_from_utf8(cfg_installation_folder());
    const auto chosen = dlg_answer_of(
        os_file_box(of, {.purpose = file_purpose::folder, .title = U"Select Directory", .folder = start}));
    // The window may have been destroyed while the box was open, so it is tested before its items
    // are touched.
    if (!chosen || !os_is_window(of)) return;
    // dirlist_add reads the folder from the field, so the choice goes there first.
    dlg_set_text(of, typed, chosen->paths.front());
    dirlist_add(of);
}

void press(window_id of, int button) {
    switch (button) {
    case browse: return dirlist_browse(of);
    case add: return dirlist_add(of);
    case remove_chosen: return dirlist_remove(of);
    case up: return move_chosen(of, -1);
    case down: return move_chosen(of, 1);
    default: return;
    }
}

// Lets the arrows move the choice in the list while the focus stays in the field. Keys with Shift,
// Control or Alt are passed on. With nothing chosen, Down goes from -1 to 0, and it stops at the
// last folder. The folders stay as they are, so the parent is not told.
reply field_procedure(message& m) {
    const auto* const key_press = m.as<msg::key_down>();
    if (!key_press || key_press->shift != shift_state{}) return m.pass();
    const window_id of = os_parent(m.to);
    const int chosen = dlg_chosen(of, folders), last = list_in(of).count() - 1;
    switch (key_press->code) {
    case key::enter: dirlist_add(of); return 0;
    case key::up:
        dlg_choose(of, folders, std::max(0, chosen - 1));
        follow_choice(of);
        return 0;
    case key::down:
        dlg_choose(of, folders, std::min(last, chosen + 1));
        follow_choice(of);
        return 0;
    default: return m.pass();
    }
}

reply dirlist_window_proc(message& m) {
    return m.handle([&](msg::clicked& it) { press(m.to, os_window_number(it.from)); },
                    [&](msg::text_changed&) { follow_choice(m.to); },
                    [&](msg::selection_changed&) {
                        // The chosen folder can be edited from here. Until its text differs, Add
                        // finds it in the list and just chooses it again.
                        dlg_set_text(m.to, typed, list_in(m.to).item(dlg_chosen(m.to, folders)));
                        follow_choice(m.to);
                    },
                    [&](msg::enabled&) { follow_choice(m.to); });
}

} // namespace

window_id dirlist_create(window_id parent, int id) {
    const window_id made =
        os_create_window({.kind = window_kind::plain, .parent = parent, .id = id, .visible = true}, {});
    dlg_fill(made,
             item::row({item::column({item::of(item_kind::field, typed), item::of(item_kind::list, folders)}),
                        item::column({item::button(browse, U"&Browse"), item::button(add, U"&Add"),
                                      item::button(remove_chosen, U"&Remove"), item::button(up, U"Move &Up"),
                                      item::button(down, U"Move &Down")})}),
             false);
    // Pushed after dlg_fill, because both procedures look up items that it makes.
    os_push_procedure(made, dirlist_window_proc);
    os_push_procedure(dlg_item(made, typed), field_procedure);
    // Enter must reach field_procedure to add the folder, instead of pressing the usual button of
    // the dialog around it.
    keys_make_stop(dlg_item(made, typed), kept_keys::enter);
    os_place_window(made, rect::of(dlg_natural_size(made)));
    follow_choice(made);
    return made;
}

std::vector<std::u32string> dirlist_folders(window_id of) {
    std::vector<std::u32string> all;
    for (int i = 0; i < list_in(of).count(); ++i) all.push_back(list_in(of).item(i));
    return all;
}

// Does not send text_changed, unlike the changes made by the user: whoever calls this knows of it.
void dirlist_set_folders(window_id of, const std::vector<std::u32string>& all) {
    list_in(of).set_items(all);
    follow_choice(of);
}

// Each round takes the text up to the next semicolon and drops that, too. For "a;;b" the ends are
// 1, 0 and 1, and the 0 adds nothing, so the lines are a and b. Without a further semicolon, find
// gives npos, and both std::min calls keep to the size.
std::vector<std::u32string> cfg_text_to_lines(std::u32string_view text) {
    std::vector<std::u32string> lines;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find(U';'), text.size());
        if (end > 0) lines.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(text.size(), end + 1));
    }
    return lines;
}

// The last folder gets a semicolon, too; cfg_text_to_lines makes no item of what follows it.
std::u32string cfg_lines_to_text(const std::vector<std::u32string>& all) {
    std::u32string text;
    for (const std::u32string& folder : all) text += folder + U';';
    return text;
}

} // namespace zalvor
