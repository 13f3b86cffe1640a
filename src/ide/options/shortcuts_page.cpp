/*
 * Lets the user give commands other keys, in a list with a key field below it. Changed keys gather
 * in the state of the page: sess_shortcuts_apply_hotkey takes over the field whenever the
 * selection moves on, and sess_shortcuts_save hands them all to the session at the end. The list's
 * own procedure sends key presses either to the list or to the field. The selected command is
 * remembered by its code, because sorting changes its place in the list.
 */
#include "ide/options/shortcuts_page.h"

#include "ide/dialogs/dialog_table.h"
#include "ide/dialogs/key_field.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/dialogs/page_sheet.h"
#include "parts/scaling.h"
#include "platform/windows/controls/view_controls.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/remembered.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"
#include "session/keys/desktop_keys.h"
#include "session/keys/key_names.h"
#include "session/keys/shortcut_store.h"

#include <algorithm>
#include <map>

namespace zalvor {

namespace {

enum : int { commands = 500, chosen_command, key_field, conflicts, confirm_box };
// Also the index into `titles`, `widths` and the texts of a command, so all of them keep this
// order.
enum column : int { code_column, description_column, key_column, column_count };
constexpr std::u32string_view titles[] = {U"Code", U"Description", U"Shortcut"};
constexpr int widths[] = {75, 300, 420};
constexpr char confirmation[] = "KeyboardShortcuts\\ConfirmOverwrite", layout[] = "KeyboardShortcuts";

struct listed_command {
    key_code code;
    std::u32string texts[column_count];
};

// Keys take effect when the sheet is accepted, and until then lie here.
struct shortcuts_page {
    std::vector<listed_command> listed;
    std::map<key_code, keystroke> keys; // that have been changed
    // The command whose key the field shows. It trails the selection of the list until
    // follow_selection has run.
    std::optional<key_code> selected = {};
};

shortcuts_page& state_of(window_id page) { return os_data<shortcuts_page>(page); }
list_view_control& list_in(window_id page) { return *os_control<list_view_control>(dlg_item(page, commands)); }

// A key changed on this page goes before the one in force. The code must belong to a known
// command, as the row is not checked for null.
keystroke key_of_command(window_id page, key_code code) {
    const auto& keys = state_of(page).keys;
    if (const auto changed = keys.find(code); changed != keys.end()) return changed->second;
    return sess_keycmd_row_by_code(code)->chosen;
}

void show_list(window_id page) {
    const std::vector<listed_command>& listed = state_of(page).listed;
    std::vector<std::u32string> labels;
    view_cells<std::u32string> details{.columns = column_count - 1};
    for (const listed_command& one : listed) {
        labels.push_back(one.texts[code_column]);
        // The cells lie row after row, two for each command, as the code is the label: the command
        // at index 3 has cells 6 and 7.
        details.all.insert(details.all.end(), {one.texts[description_column], one.texts[key_column]});
    }
    list_in(page).set_items(std::move(labels));
    list_in(page).set_details(std::move(details));
}

void select(window_id page, std::optional<key_code> code) {
    const std::vector<listed_command>& listed = state_of(page).listed;
    // An empty `code` equals no command, so nothing is selected then.
    const auto found = std::ranges::find_if(listed, [=](const listed_command& one) { return one.code == code; });
    if (found == listed.end()) return;
    list_in(page).select({int(found - listed.begin())});
    list_in(page).reveal(int(found - listed.begin()));
}

void sess_shortcuts_sort_column(window_id page, int by, bool descending) {
    std::vector<listed_command>& listed = state_of(page).listed;
    std::ranges::stable_sort(listed, [=](const listed_command& a, const listed_command& b) {
        // Descending swaps the operands instead of reversing the result, so in both directions
        // commands with equal texts keep the order they had before.
        return descending ? b.texts[by] < a.texts[by] : a.texts[by] < b.texts[by];
    });
    // The title is stored, not the number, and sess_shortcuts_page_fill looks it up again.
    cfg_save_sort_state({utf8_from_utf32(titles[by]), descending});
    show_list(page);
    // The selected command now has another place, so it is found again by its code.
    select(page, state_of(page).selected);
}

void sess_shortcuts_page_fill(window_id page) {
    for (const keycmd_row& row : keycmd_table()) {
        // Only commands that can have a key, and are not hidden, are listed.
        if (!(row.flags & keycmd_row::bindable) || row.flags & keycmd_row::hidden) continue;
        const std::u32string keys = sess_all_key_texts(row.code);
        state_of(page).listed.push_back({row.code,
                                         {std::u32string(row.name), std::u32string(row.description),
                                          keys.empty() ? sess_command_key_text(row.code, key_binding::chosen) : keys}});
    }
    list_view_options options;
    options.layout = list_layout::report;
    options.several = false;
    options.full_row = true;
    list_in(page).set_options(options);
    std::vector<view_column> columns;
    for (const std::u32string_view title : titles) columns.push_back({.title = std::u32string(title)});
    list_in(page).set_columns(std::move(columns));
    const column_layout kept = cfg_restore_listview_columns(layout);
    // Kept widths are used as they are, since column_width measured them on the screen; only the
    // built-in ones need scaling. A kept layout with too few widths is filled up from these.
    for (int i = 0; i < column_count; ++i)
        list_in(page).set_column_width(i,
                                       i < std::ssize(kept.widths) ? kept.widths[i] : win_dpi_scale_always(widths[i]));
    const auto sorted = cfg_load_sort_state();
    const auto by = std::ranges::find(titles, utf32_from_utf8(sorted ? sorted->column : ""));
    // Reached only if a kept order names one of the titles, so `sorted` has a value here.
    // Otherwise the list keeps the order of keycmd_table.
    if (by != std::end(titles)) return sess_shortcuts_sort_column(page, int(by - titles), sorted->descending);
    show_list(page);
}

void sess_shortcuts_show_conflicts(window_id page) {
    const std::optional<key_code> selected = state_of(page).selected;
    // This is the key in the field, which need not have been taken over yet, so the user sees the
    // conflicts beforehand.
    const keystroke wanted = ctl_hotkey_get(dlg_item(page, key_field));
    const std::u32string others = selected ? sess_shortcuts_conflicts(*selected, wanted) : U"";
    dlg_set_text(page, conflicts, others.empty() ? U"<nothing>" : others);
}

// False: the user would rather keep the old key.
bool sess_shortcuts_apply_hotkey(window_id page) {
    shortcuts_page& state = state_of(page);
    const keystroke wanted = ctl_hotkey_get(dlg_item(page, key_field));
    // Nothing to do counts as success, so moving through the list without changing a key raises no
    // question.
    if (!state.selected || wanted == key_of_command(page, *state.selected)) return true;
    const box_question question{.caption = product_title,
                                .text = U"Overwrite hotkey for \"" + dlg_text(page, chosen_command) + U"\"?",
                                .buttons = box_buttons::yes_no,
                                .icon = box_icon::question};
    // With the box unchecked, the key is overwritten without a question. A refusal leaves `keys`
    // and the list as they were.
    if (dlg_checked(page, confirm_box) && dlg_message_box(page, question) != box_result::yes) return false;
    state.keys[*state.selected] = wanted;
    // The text in the list is a copy made when the page was filled, so it has to be renewed as
    // well.
    for (listed_command& one : state.listed)
        if (one.code == state.selected) one.texts[key_column] = ctl_hotkey_text(wanted);
    show_list(page);
    return true;
}

void sess_shortcuts_select_item(window_id page, key_code code) {
    const keycmd_row& row = *sess_keycmd_row_by_code(code);
    // Set before the field is, because a change of the field shows conflicts for whichever command
    // is selected here.
    state_of(page).selected = code;
    dlg_set_text(page, chosen_command, std::u32string(row.name) + U":" + std::u32string(row.description));
    ctl_hotkey_set(dlg_item(page, key_field), key_of_command(page, code));
    sess_shortcuts_show_conflicts(page);
}

void follow_selection(window_id page) {
    const std::vector<int> selected = list_in(page).selected();
    if (selected.empty()) return;
    const key_code code = state_of(page).listed[selected.front()].code;
    // Most presses and clicks leave the selection where it is, and must not take over a key that
    // is still being chosen.
    if (code == state_of(page).selected) return;
    if (sess_shortcuts_apply_hotkey(page)) sess_shortcuts_select_item(page, code);
    // After a refusal this moves the list back to the old command. Otherwise it restores the
    // selection after show_list has replaced the items.
    select(page, state_of(page).selected);
}

// Keys that move the selection, and letters that look for a command, belong to the list; all others are meant for the
// selected command.
bool is_for_command(const msg::key_down& press) {
    constexpr key moving[] = {key::left,    key::up,        key::right, key::down,
                              key::page_up, key::page_down, key::home,  key::end};
    constexpr key modifiers[] = {key::shift, key::control, key::alt};
    // A modifier pressed alone is not a shortcut yet.
    if (std::ranges::count(modifiers, press.code) != 0) return false;
    const bool types = !press.text.empty() && press.text.front() >= U' ';
    const bool moves = std::ranges::count(moving, press.code) != 0;
    // Control or Alt makes any other key a shortcut: Ctrl+Down goes to the field, while Down,
    // Shift+Down and a plain letter stay with the list. F5 neither types nor moves, so it goes to
    // the field too.
    return press.shift.control || press.shift.alt || !(types || moves);
}

reply sess_shortcuts_list_proc(message& m) {
    const window_id page = os_parent(m.to);
    if (const auto* const press = m.as<msg::key_down>(); press && is_for_command(*press)) {
        ctl_hotkey_set(dlg_item(page, key_field), {press->code, press->shift}, true);
        // The list never sees this press, so it cannot act on it as well.
        return 0;
    }
    if (const auto* const press = m.as<msg::mouse_down>()) {
        const view_hit hit = list_in(page).hit(press->at);
        if (hit.part == view_part::title) {
            // Shift with the click sorts in descending order. The click ends here and selects
            // nothing.
            sess_shortcuts_sort_column(page, hit.column, press->shift.shift);
            return 0;
        }
    }
    // The list has to handle the message first, since follow_selection reads the selection that
    // results from it.
    const reply given = m.pass();
    if (m.is<msg::key_down>() || m.is<msg::mouse_down>() || m.is<msg::mouse_up>()) follow_selection(page);
    return given;
}

reply sess_shortcuts_page_proc(message& m) {
    return m.handle(
        [&](msg::text_changed& it) {
            if (os_window_number(it.from) != key_field) return;
            sess_shortcuts_show_conflicts(m.to);
            sheet_note_change(m.to);
        },
        [&](msg::clicked&) {
            sheet_note_change(m.to);
            return m.pass();
        },
        [&](msg::destroying&) {
            column_layout now;
            // Saved whenever the page goes, even if the sheet was not accepted. The order is
            // always that of `column`.
            for (int i = 0; i < column_count; ++i)
                now.order.push_back(i), now.widths.push_back(list_in(m.to).column_width(i));
            cfg_save_listview_columns(now, layout);
        });
}

} // namespace

window_id sess_shortcuts_page(window_id sheet) {
    const window_id page = os_create_window({.kind = window_kind::plain, .parent = sheet}, {});
    dlg_fill(page,
             item::column({item::of(item_kind::list_view, commands),
                           item::grid({item::pair(U"Command", item::of(item_kind::label, chosen_command).sized(50)),
                                       item::pair(U"Shortcut", item::of(item_kind::hot_key, key_field).sized(24)),
                                       item::pair(U"Now used for", item::of(item_kind::label, conflicts).sized(50))}),
                           item::of(item_kind::check_box, confirm_box, U"Ask before a shortcut is overwritten")}));
    // Both procedures are pushed after this, so that filling the list is not taken for something
    // the user did.
    sess_shortcuts_page_fill(page);
    os_push_procedure(dlg_item(page, commands), sess_shortcuts_list_proc);
    os_push_procedure(page, sess_shortcuts_page_proc);
    // Without a stored answer the question is asked.
    dlg_check(page, confirm_box, cfg_get_int(confirmation, 1) != 0);
    // With an empty list no command is selected, and sess_shortcuts_apply_hotkey then has nothing
    // to do.
    if (!state_of(page).listed.empty()) {
        list_in(page).select({0});
        sess_shortcuts_select_item(page, state_of(page).listed.front().code);
    }
    return page;
}

bool sess_shortcuts_save(window_id page) {
    // Takes over the key still in the field, as only moving to another command would have done so.
    // If the user refuses it here, that command keeps its old key and the others are saved all the
    // same.
    sess_shortcuts_apply_hotkey(page);
    for (const auto& [code, pressed] : state_of(page).keys) sess_choose_key(code, pressed);
    sess_save_shortcuts();
    cfg_set_int(confirmation, dlg_checked(page, confirm_box));
    return true;
}

} // namespace zalvor
