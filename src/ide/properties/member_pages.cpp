#include "ide/properties/member_pages.h"

#include "com/server/export_editing.h"
#include "com/types/tlib_texts.h"
#include "com/types/type_reader.h"
#include "ide/dialogs/dialog_table.h"
#include "ide/properties/signature_editor.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/dialogs/page_sheet.h"
#include "platform/windows/controls.h"
#include "platform/windows/window.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

enum export_item : int {
    add_export = 408,
    remove_export,
    candidates,
    exported,
    save_now = 413,
    help_text = 451,
    help_number = 453,
    is_getter = 455,
    is_setter,
    is_method,
    property_name,
    is_seen_outside,
    signature = 24,
};

struct member_page {
    shown_object of;         // the server
    std::u16string own = {}; // the page is about this member alone
    export_kind kind = export_kind::function;
    declared_export shown = {}; // no name: none is
    bool has_changed = false, is_showing = false;
};
member_page& state_of(window_id page) { return os_data<member_page>(page); }

// Nothing, if the object has gone. False: an error has ended the work, and the user has been told.
template <class Work> bool with_server(window_id page, Work work) {
    const std::uint32_t error = expl_in_workspace(state_of(page).of.scope, [&] {
        const symtab_entry* const entry = expl_existing_name(state_of(page).of.name);
        if (!entry || !props_exports_members(entry)) return;
        work(pock_object_handle_of(entry->value));
    });
    if (error) expl_operation_error_box(os_top_level(page), error);
    return error == 0;
}

// Signatures as they are edited, and as they are declared.

signature_row row_of(std::u32string name, const tlib_type& type, bool optional) {
    tlib_type plain = type;
    plain.code &= vt::base;
    std::u32string modifier = type.code & ZALVOR_VT_ARRAY ? U"VT_ARRAY" : U"";
    if (type.code & ZALVOR_VT_BYREF) modifier = U"VT_PTR";
    return {std::move(name), utf32_from_utf16(tlib_type_text(plain)), std::move(modifier), optional};
}

std::vector<signature_row> rows_of(const tlib_member& member) {
    std::vector<signature_row> rows{
        row_of(U"Result", member.result.value_or(tlib_type{.code = ZALVOR_VT_VOID}), false)};
    for (const tlib_parameter& one : member.parameters)
        rows.push_back(row_of(utf32_from_utf16(one.name), one.type, one.optional));
    return rows;
}

std::optional<tlib_type> type_of(const signature_row& row) {
    const std::u32string_view joint = row.modifier == U"VT_PTR" ? U" to " : U" of ";
    const std::u32string before = row.modifier.empty() ? U"" : row.modifier + std::u32string(joint);
    return com_parse_type_string(utf16_from_utf32(before + row.type), {});
}

signature_kind kind_of(export_kind kind) {
    if (kind == export_kind::event) return signature_kind::event;
    return kind == export_kind::variable ? signature_kind::property : signature_kind::method;
}

std::u16string text_in(window_id page, int id) { return utf16_from_utf32(dlg_text(page, id)); }

// Nothing: a type isn't known, and the user has been told.
std::optional<declared_export> edited_in(window_id page) {
    declared_export edit = state_of(page).shown;
    const std::vector<signature_row>& rows = olepop_rows(dlg_item(page, signature));
    edit.member.parameters.clear();
    for (std::size_t i = 0; i < rows.size(); ++i) {
        const std::optional<tlib_type> type = type_of(rows[i]);
        if (!type) {
            dlg_error_box(U"Object Properties", U"There is no type " + rows[i].type + U".");
            return {};
        }
        if (i == 0)
            edit.member.result = *type;
        else
            edit.member.parameters.push_back({utf16_from_utf32(rows[i].name), *type, rows[i].optional});
    }
    edit.member.help = text_in(page, help_text);
    edit.member.help_context =
        std::uint32_t(std::max(std::atoi(utf8_from_utf16(text_in(page, help_number)).c_str()), 0));
    if (edit.kind != export_kind::function) return edit;
    edit.how = ZALVOR_CALL;
    if (dlg_checked(page, is_getter)) edit.how = ZALVOR_GET;
    if (dlg_checked(page, is_setter)) edit.how = ZALVOR_PUT;
    edit.property = edit.how == ZALVOR_CALL ? std::u16string() : text_in(page, property_name);
    return edit;
}

// What shows.

void enable_items(window_id page) {
    const member_page& state = state_of(page);
    const bool has_member = state.own.empty() ? !state.shown.member.name.empty() : dlg_checked(page, is_seen_outside);
    constexpr int of_member[] = {remove_export, save_now,  help_text, help_number,
                                 is_getter,     is_setter, is_method, signature};
    for (const int id : of_member) dlg_enable_item(page, id, has_member);
    dlg_enable_item(page, property_name, has_member && !dlg_checked(page, is_method));
}

void props_member_details(window_id page) {
    member_page& state = state_of(page);
    const declared_export& shown = state.shown;
    state.is_showing = true;
    olepop_fill(dlg_item(page, signature), kind_of(state.kind), rows_of(shown.member));
    dlg_set_text(page, help_text, utf32_from_utf16(shown.member.help));
    const bool has_number = shown.member.help_context != 0;
    dlg_set_text(page, help_number,
                 has_number ? utf32_from_utf8(std::to_string(shown.member.help_context)) : std::u32string());
    dlg_set_text(page, property_name, utf32_from_utf16(shown.property));
    dlg_check(page, is_getter, shown.how == ZALVOR_GET);
    dlg_check(page, is_setter, shown.how == ZALVOR_PUT);
    dlg_check(page, is_method, shown.how == ZALVOR_CALL);
    enable_items(page);
    state.has_changed = state.is_showing = false;
}

void set_names(window_id page, int id, const std::vector<std::u16string>& names) {
    std::vector<std::u32string> texts;
    for (const std::u16string& name : names) texts.push_back(utf32_from_utf16(name));
    os_control<list_control>(dlg_item(page, id))->set_items(std::move(texts));
}

void show_member(window_id page, const std::u16string& name) {
    member_page& state = state_of(page);
    std::vector<std::u16string> others, all;
    state.shown = {};
    if (!state.own.empty()) {
        with_server(page, [&](object_number server) {
            state.shown = export_load_edit(server, state.kind, name);
            dlg_check(page, is_seen_outside, export_includes(server, state.kind, name));
        });
        return props_member_details(page);
    }
    with_server(page, [&](object_number server) {
        all = export_exported_names(server, state.kind);
        others = export_candidate_names(server, state.kind);
        if (!name.empty()) state.shown = export_load_edit(server, state.kind, name);
    });
    state.is_showing = true;
    set_names(page, exported, all);
    set_names(page, candidates, others);
    const auto at = std::ranges::find(all, name);
    if (at != all.end()) dlg_choose(page, exported, int(at - all.begin()));
    dlg_set_text(page, candidates, U"");
    props_member_details(page);
}

// What the user does.

bool props_save_member(window_id page) {
    member_page& state = state_of(page);
    if (!state.has_changed || state.shown.member.name.empty()) return true;
    if (!state.own.empty() && !dlg_checked(page, is_seen_outside))
        return with_server(page, [&](object_number server) { export_remove_name(server, state.kind, state.own); });
    const std::optional<declared_export> edit = edited_in(page);
    if (!edit) return false;
    if (const std::u32string faults = export_validate_edit(*edit); !faults.empty()) {
        dlg_message_box(os_top_level(page),
                        {.caption = U"COM Export Warning - [" + utf32_from_utf16(edit->member.name) + U"]",
                         .text = faults,
                         .icon = box_icon::warning});
        return false;
    }
    state.has_changed = !with_server(page, [&](object_number server) { export_apply_edit(server, *edit); });
    if (!state.has_changed) state.shown = *edit;
    return !state.has_changed;
}

void props_select_member(window_id page) {
    member_page& state = state_of(page);
    const std::u16string chosen = text_in(page, exported);
    if (state.is_showing || chosen == state.shown.member.name) return;
    show_member(page, props_save_member(page) ? chosen : state.shown.member.name);
}

void props_add_export(window_id page) {
    const std::u16string name = text_in(page, candidates);
    const bool is_name = ns_is_name(name);
    if (!is_name) return dlg_error_box(U"Object Properties", U"Cannot export an object of this name");
    if (!props_save_member(page)) return;
    const member_page& state = state_of(page);
    with_server(page, [&](object_number server) {
        if (state.kind == export_kind::event)
            export_apply_edit(server, export_load_edit(server, state.kind, name));
        else
            export_add_name(server, state.kind, name);
    });
    show_member(page, name);
}

void props_remove_export(window_id page) {
    const std::u16string name = state_of(page).shown.member.name;
    with_server(page, [&](object_number server) { export_remove_name(server, state_of(page).kind, name); });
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
    default: return note_change(page);
    }
}

reply page_procedure(message& m) {
    return m.handle([&](msg::clicked& it) { m.pass(), click(m.to, os_window_number(it.from)); },
                    [&](msg::selection_changed& it) {
                        if (os_window_number(it.from) == exported) props_select_member(m.to);
                    },
                    [&](msg::text_changed& it) {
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

window_id props_member_page(window_id sheet, const shown_object& of, export_kind kind, const std::u16string& own = {}) {
    const window_id page = os_create_window({.kind = window_kind::plain, .parent = sheet}, {});
    state_of(page) = {.of = of, .own = own, .kind = kind};
    const auto make_editor = [](window_id parent, int id) {
        return olepop_create(parent, id, signature_types::of_objects);
    };
    item::items parts{own.empty() ? choice_of_members()
                                  : item::of(item_kind::check_box, is_seen_outside, U"Other programs see &it"),
                      dialog_item{.kind = item_kind::window, .id = signature, .make = make_editor}.growing()};
    if (kind == export_kind::function)
        parts.push_back(item::row({item::of(item_kind::radio_button, is_method, U"&Method"),
                                   item::of(item_kind::radio_button, is_getter, U"Property &Get"),
                                   item::of(item_kind::radio_button, is_setter, U"Property &Set"),
                                   item::of(item_kind::field, property_name).sized(16)}));
    parts.push_back(item::row({item::pair(U"&Help:", item::of(item_kind::field, help_text).sized(22)),
                               item::pair(U"HelpI&D:", item::of(item_kind::field, help_number).sized(6)),
                               item::button(save_now, U"&Save")}));
    dlg_fill(page, item::column(std::move(parts)));
    std::vector<std::u16string> names{own};
    if (own.empty()) with_server(page, [&](object_number server) { names = export_exported_names(server, kind); });
    show_member(page, names.empty() ? std::u16string() : names.front());
    os_push_procedure(page, page_procedure);
    return page;
}

} // namespace

bool props_exports_members(const symtab_entry* entry) {
    const object_number object = entry->classified() == name_class::space ? pock_object_handle_of(entry->value) : 0;
    return gui_is(object, gui_class::ole_server) || gui_is(object, gui_class::active_x_control);
}

bool props_is_member_of_server(const symtab_entry* entry) {
    const bool can_be = entry->classified() == name_class::function || entry->classified() == name_class::variable;
    const object_number owner = can_be ? pock_object_handle_of(ns_owner_space(held(entry).as<symtab_entry>())) : 0;
    return gui_is(owner, gui_class::ole_server) || gui_is(owner, gui_class::active_x_control);
}

window_id props_own_member_page(window_id sheet, const shown_object& of) {
    const split_name name = expl_split_last_segment(of.name);
    export_kind kind = export_kind::function;
    expl_in_workspace(of.scope, [&] {
        const symtab_entry* const entry = expl_existing_name(of.name);
        if (entry && entry->classified() == name_class::variable) kind = export_kind::variable;
    });
    return props_member_page(sheet, {name.parent, of.scope}, kind, name.own);
}

window_id props_functions_page(window_id sheet, const shown_object& of) {
    return props_member_page(sheet, of, export_kind::function);
}
window_id props_variables_page(window_id sheet, const shown_object& of) {
    return props_member_page(sheet, of, export_kind::variable);
}
window_id props_declared_events_page(window_id sheet, const shown_object& of) {
    return props_member_page(sheet, of, export_kind::event);
}

bool props_apply_member(window_id page) { return props_save_member(page); }

} // namespace zalvor
