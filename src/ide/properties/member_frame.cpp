/*
 * Runs the property page on which the exported members of an object are viewed, added, changed and
 * removed. The page's window holds a member_page, and what is special to a kind of member is left
 * to its declared_members. Controls report to page_procedure, which marks a change or calls an
 * action; the actions reach the object through with_object and then fill the page again with
 * show_member. A page is either about one member, with a check box for its export, or offers lists
 * to choose from.
 */
#include "ide/properties/member_frame.h"

#include "parts/dialogs/message_boxes.h"
#include "parts/dialogs/page_sheet.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/window.h"
#include "runtime/text/utf.h"
#include "spaces/space.h"

#include <algorithm>

namespace zalvor {

namespace {

// What declared_members::details() adds to a page must have other numbers than these.
enum frame_item : int {
    signature = 24,
    add_export = 408,
    remove_export,
    candidates,
    exported,
    save_now = 413,
    is_seen_outside = 459
};

struct member_page {
    shown_object of;
    std::unique_ptr<declared_members> members;
    std::u16string own = {};   // the page is about this one alone
    std::u16string shown = {}; // empty: none is
    // has_changed: the controls hold edits that are not yet saved. is_showing: the page is filling
    // its own controls, so their messages are not the user's edits.
    bool has_changed = false, is_showing = false;
};
member_page& state_of(window_id page) { return os_data<member_page>(page); }

// False: the object has gone, or an error has ended the work, which the user is told.
template <class Work> bool with_object(window_id page, Work work) {
    bool is_there = false;
    const std::uint32_t error = expl_in_workspace(state_of(page).of.scope, [&] {
        // The object is looked up by name on each visit, as it may have been erased or replaced
        // while the page was open; belong_to then decides whether what stands there now still
        // fits.
        const symtab_entry* const entry = expl_existing_name(state_of(page).of.name);
        if (!entry || !state_of(page).members->belong_to(entry)) return;
        is_there = true;
        work(pock_object_handle_of(entry->value));
    });
    if (error) expl_operation_error_box(os_top_level(page), error);
    return is_there && !error;
}

void enable_items(window_id page) {
    const member_page& state = state_of(page);
    // With lists, a member must be shown; on a page about one member the check box decides. The
    // details' own rules come last, since the loop before would switch their items back on.
    const bool has_member = state.own.empty() ? !state.shown.empty() : dlg_checked(page, is_seen_outside);
    for (const int id : {int(remove_export), int(save_now), int(signature)}) dlg_enable_item(page, id, has_member);
    for (const int id : state.members->detail_ids()) dlg_enable_item(page, id, has_member);
    if (has_member) state.members->enable_details(page);
}

void props_member_details(window_id page) {
    member_page& state = state_of(page);
    state.is_showing = true;
    olepop_fill(dlg_item(page, signature), state.members->kind(), state.members->signature());
    state.members->show_details(page);
    enable_items(page);
    // Filling the controls may look like editing, so both flags are reset after the last of them
    // is filled.
    state.has_changed = state.is_showing = false;
}

void set_names(window_id page, int id, const std::vector<std::u16string>& names) {
    std::vector<std::u32string> texts;
    for (const std::u16string& name : names) texts.push_back(utf32_from_utf16(name));
    os_control<list_control>(dlg_item(page, id))->set_items(std::move(texts));
}

void show_member(window_id page, const std::u16string& name) {
    member_page& state = state_of(page);
    offered_members offered;
    // The name is set again after load has succeeded. If the object is gone or an error comes up,
    // shown stays empty, and props_save_member then has nothing to save.
    state.shown.clear();
    with_object(page, [&](object_number object) {
        offered = state.members->names(object);
        state.members->load(object, name);
        state.shown = name;
    });
    // Set before the lists are touched, because choosing an entry could otherwise count as the
    // user's choice. props_member_details clears it again.
    state.is_showing = true;
    if (!state.own.empty()) {
        dlg_check(page, is_seen_outside, std::ranges::count(offered.exported, name) != 0);
        return props_member_details(page);
    }
    set_names(page, exported, offered.exported);
    set_names(page, candidates, offered.others);
    const auto at = std::ranges::find(offered.exported, name);
    if (at != offered.exported.end()) dlg_choose(page, exported, int(at - offered.exported.begin()));
    dlg_set_text(page, candidates, U"");
    props_member_details(page);
}

// True means that the page may move on: the edits are saved, or there were none. On failure
// has_changed stays set, so the next attempt tries again.
bool props_save_member(window_id page) {
    member_page& state = state_of(page);
    if (!state.has_changed || state.shown.empty()) return true;
    // Clearing the check box of a page about one member means removing its export, so the details
    // are not read.
    if (!state.own.empty() && !dlg_checked(page, is_seen_outside)) {
        state.has_changed = !with_object(page, [&](object_number object) { state.members->remove(object, state.own); });
        return !state.has_changed;
    }
    std::u32string faults;
    // Reading the page and storing the result are two visits. If take reports faults, keep is not
    // called and the edits stay on the page.
    const bool taken = with_object(page, [&](object_number object) { faults = state.members->take(page, object); });
    if (!faults.empty())
        dlg_message_box(os_top_level(page), {.caption = U"Export Warning - [" + utf32_from_utf16(state.shown) + U"]",
                                             .text = faults,
                                             .icon = box_icon::warning});
    if (!taken || !faults.empty()) return false;
    state.has_changed = !with_object(page, [&](object_number object) { state.members->keep(object); });
    return !state.has_changed;
}

void props_select_member(window_id page) {
    const member_page& state = state_of(page);
    // before is a copy, since show_member clears state.shown while it still needs the name it was
    // given. If saving fails, the page goes back to the earlier member and the list to its name.
    const std::u16string chosen = utf16_from_utf32(dlg_text(page, exported)), before = state.shown;
    if (state.is_showing || chosen == before) return;
    show_member(page, props_save_member(page) ? chosen : before);
}

void props_add_export(window_id page) {
    const std::u16string name = utf16_from_utf32(dlg_text(page, candidates));
    if (!ns_is_name(name)) return dlg_error_box(U"Object Properties", U"Cannot export an object of this name");
    // Edits to the member shown are saved first, because show_member would replace them; if that
    // fails, nothing is added.
    if (!props_save_member(page)) return;
    if (with_object(page, [&](object_number object) { state_of(page).members->add(object, name); }))
        show_member(page, name);
}

void props_remove_export(window_id page) {
    // Copied for the same reason: show_member empties shown. Edits to the removed member are
    // dropped, and its name goes into the box of candidates, from where it can be exported again.
    const std::u16string name = state_of(page).shown;
    with_object(page, [&](object_number object) { state_of(page).members->remove(object, name); });
    show_member(page, {});
    dlg_set_text(page, candidates, utf32_from_utf16(name));
}

void note_change(window_id page) {
    if (state_of(page).is_showing) return;
    state_of(page).has_changed = true;
    enable_items(page);
    sheet_note_change(page);
}

void click(window_id page, int id) {
    switch (id) {
    case add_export: return props_add_export(page);
    case remove_export: return props_remove_export(page);
    case save_now: return void(props_save_member(page));
    // Clicks on other items, such as the check box or the details, count as edits.
    default: return note_change(page);
    }
}

reply page_procedure(message& m) {
    return m.handle([&](msg::clicked& it) { m.pass(), click(m.to, os_window_number(it.from)); },
                    [&](msg::selection_changed& it) {
                        if (os_window_number(it.from) == exported) props_select_member(m.to);
                    },
                    [&](msg::text_changed& it) {
                        // Typing in candidates names a member still to be added and changes
                        // nothing in the one shown.
                        if (os_window_number(it.from) != candidates) note_change(m.to);
                    },
                    [&](signature_msg::changed&) { note_change(m.to); });
}

dialog_item choice_of_members() {
    return item::grid({item::row({item::pair(U"&Exported:", item::of(item_kind::drop_list, exported).sized(24)),
                                  item::button(remove_export, U"&Remove")}),
                       item::row({item::pair(U"&Others:", item::of(item_kind::drop_edit, candidates).sized(24)),
                                  item::button(add_export, U"E&xport")})});
}

} // namespace

window_id props_member_page(window_id sheet, const shown_object& of, std::unique_ptr<declared_members> members,
                            const std::u16string& own) {
    const window_id page = os_create_window({.kind = window_kind::plain, .parent = sheet}, {});
    // The state is filled before the items are made, as both the editor and the details come from
    // members.
    member_page& state = state_of(page);
    state.of = of;
    state.members = std::move(members);
    state.own = own;
    const auto make_editor = [types = state.members->types()](window_id parent, int id) {
        return olepop_create(parent, id, types);
    };
    item::items parts{own.empty() ? choice_of_members()
                                  : item::of(item_kind::check_box, is_seen_outside, U"Other programs see &it"),
                      dialog_item{.kind = item_kind::window, .id = signature, .make = make_editor}.growing()};
    for (dialog_item& row : state.members->details()) parts.push_back(std::move(row));
    parts.push_back(item::row({dialog_item{}, item::button(save_now, U"&Save")}));
    dlg_fill(page, item::column(std::move(parts)));
    // Without a member of its own the page opens on the first exported one. If the object cannot
    // be reached, the empty name in the list remains and no member is shown.
    std::vector<std::u16string> names{own};
    if (own.empty()) with_object(page, [&](object_number object) { names = state.members->names(object).exported; });
    show_member(page, names.empty() ? std::u16string() : names.front());
    // Pushed after the first filling, so page_procedure does not see the messages that this
    // causes.
    os_push_procedure(page, page_procedure);
    return page;
}

bool props_apply_member(window_id page) { return props_save_member(page); }

// Read from the editor itself, so edits that are not yet saved are included.
const std::vector<signature_row>& props_edited_signature(window_id page) {
    return olepop_rows(dlg_item(page, signature));
}

} // namespace zalvor
