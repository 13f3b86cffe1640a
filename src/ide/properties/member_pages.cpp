/*
 * Lets the user edit how one kind of COM member is exported: com_members turns a declared_export
 * into signature rows and detail fields, and the edited page back into a declared_export. load
 * fills shown_, signature and show_details read it, take replaces it once the page holds a valid
 * declaration, and keep writes it to the server. A keep without a successful take therefore writes
 * back what was loaded. The functions at the end choose the export_kind and hand a com_members of
 * that kind to props_member_page.
 */
#include "ide/properties/member_pages.h"

#include "com/server/export_editing.h"
#include "com/types/tlib_texts.h"
#include "com/types/type_reader.h"
#include "ide/properties/member_frame.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

// The last four count up from 455, so property_name is 458; a name put between them would shift
// those after it.
enum com_detail : int { help_text = 451, help_number = 453, is_getter = 455, is_setter, is_method, property_name };

// Signatures as they are edited, and as they are declared.

signature_row row_of(std::u32string name, const tlib_type& type, bool optional) {
    // The array and by-reference flags go to the modifier column, so they are masked off a copy
    // and the text names the base type alone.
    tlib_type plain = type;
    plain.code &= vt::base;
    std::u32string modifier = type.code & ZALVOR_VT_ARRAY ? U"VT_ARRAY" : U"";
    if (type.code & ZALVOR_VT_BYREF) modifier = U"VT_PTR";
    return {std::move(name), utf32_from_utf16(tlib_type_text(plain)), std::move(modifier), optional};
}

// Row 0 is the result, even for a member without one, which shows VT_VOID there; take relies on
// this position. Two parameters thus make three rows.
std::vector<signature_row> rows_of(const tlib_member& member) {
    std::vector<signature_row> rows{
        row_of(U"Result", member.result.value_or(tlib_type{.code = ZALVOR_VT_VOID}), false)};
    for (const tlib_parameter& one : member.parameters)
        rows.push_back(row_of(utf32_from_utf16(one.name), one.type, one.optional));
    return rows;
}

// Undoes row_of by joining modifier and type into one string for the parser: VT_PTR and VT_I4
// become "VT_PTR to VT_I4", VT_ARRAY and VT_I4 become "VT_ARRAY of VT_I4". The result is empty if
// the parser can't read that.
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

class com_members : public declared_members {
    const export_kind kind_;
    // The working copy of the loaded declaration; what take changes stays here until keep.
    declared_export shown_ = {};

  public:
    explicit com_members(export_kind kind) : kind_(kind) {}

    bool belong_to(const symtab_entry* entry) const override { return props_exports_members(entry); }
    signature_kind kind() const override { return kind_of(kind_); }
    signature_types types() const override { return signature_types::of_objects; }

    item::items details() const override {
        item::items rows;
        // Variables and events have no role to choose, so they get no such row. take tests for a
        // function too before it reads these buttons.
        if (kind_ == export_kind::function)
            rows.push_back(item::row({item::of(item_kind::radio_button, is_method, U"&Method"),
                                      item::of(item_kind::radio_button, is_getter, U"Property &Get"),
                                      item::of(item_kind::radio_button, is_setter, U"Property &Set"),
                                      item::of(item_kind::field, property_name).sized(16)}));
        rows.push_back(item::row({item::pair(U"&Help:", item::of(item_kind::field, help_text).sized(24)),
                                  item::pair(U"HelpI&D:", item::of(item_kind::field, help_number).sized(6))}));
        return rows;
    }
    std::vector<int> detail_ids() const override {
        return {help_text, help_number, is_getter, is_setter, is_method, property_name};
    }

    offered_members names(object_number server) override {
        return {export_exported_names(server, kind_), export_candidate_names(server, kind_)};
    }
    void load(object_number server, const std::u16string& name) override {
        shown_ = name.empty() ? declared_export{} : export_load_edit(server, kind_, name);
    }
    std::vector<signature_row> signature() const override { return rows_of(shown_.member); }

    void show_details(window_id page) const override {
        // A help context of 0 counts as none and shows as an empty field, which take reads back as
        // 0.
        const bool has_number = shown_.member.help_context != 0;
        dlg_set_text(page, help_text, utf32_from_utf16(shown_.member.help));
        dlg_set_text(page, help_number, has_number ? utf32_digits(shown_.member.help_context) : std::u32string());
        dlg_set_text(page, property_name, utf32_from_utf16(shown_.property));
        dlg_check(page, is_getter, shown_.how == ZALVOR_GET);
        dlg_check(page, is_setter, shown_.how == ZALVOR_PUT);
        dlg_check(page, is_method, shown_.how == ZALVOR_CALL);
    }
    void enable_details(window_id page) const override {
        dlg_enable_item(page, property_name, !dlg_checked(page, is_method));
    }

    // Edits a copy, so that an unknown type or a fault found by export_validate_edit leaves shown_
    // as it was, and a later keep can't write a half-read page. An empty text means that the
    // changes were taken.
    std::u32string take(window_id page, object_number) override {
        declared_export edit = shown_;
        const std::vector<signature_row>& rows = props_edited_signature(page);
        // The rows hold the whole signature, so the loaded parameters must go first or they would
        // be there twice.
        edit.member.parameters.clear();
        for (std::size_t i = 0; i < rows.size(); ++i) {
            const std::optional<tlib_type> type = type_of(rows[i]);
            if (!type) return U"There is no type " + rows[i].type + U".";
            if (i == 0)
                edit.member.result = *type;
            else
                edit.member.parameters.push_back({utf16_from_utf32(rows[i].name), *type, rows[i].optional});
        }
        edit.member.help = text_in(page, help_text);
        // atoi gives 0 for an empty field or for letters. A negative number is raised to 0 before
        // the cast, which would turn -1 into 4294967295.
        edit.member.help_context =
            std::uint32_t(std::max(std::atoi(utf8_from_utf16(text_in(page, help_number)).c_str()), 0));
        if (edit.kind == export_kind::function) take_role(page, edit);
        const std::u32string faults = export_validate_edit(edit);
        if (faults.empty()) shown_ = edit;
        return faults;
    }
    void keep(object_number server) override { export_apply_edit(server, shown_); }
    void add(object_number server, const std::u16string& name) override {
        // An event is added by writing back the declaration that export_load_edit gives for its
        // name; the other kinds are added by name alone.
        if (kind_ == export_kind::event)
            export_apply_edit(server, export_load_edit(server, kind_, name));
        else
            export_add_name(server, kind_, name);
    }
    void remove(object_number server, const std::u16string& name) override { export_remove_name(server, kind_, name); }

  private:
    // With neither property button checked the function is a plain method, and its property name
    // is dropped even if the disabled field still holds text.
    static void take_role(window_id page, declared_export& edit) {
        edit.how = ZALVOR_CALL;
        if (dlg_checked(page, is_getter)) edit.how = ZALVOR_GET;
        if (dlg_checked(page, is_setter)) edit.how = ZALVOR_PUT;
        edit.property = edit.how == ZALVOR_CALL ? std::u16string() : text_in(page, property_name);
    }
};

window_id page_for(window_id sheet, const shown_object& of, export_kind kind, const std::u16string& own = {}) {
    return props_member_page(sheet, of, std::make_unique<com_members>(kind), own);
}

} // namespace

bool props_exports_members(const symtab_entry* entry) {
    // The value is read as an object just for a space; other entries go on as object 0.
    const object_number object = entry->classified() == name_class::space ? pock_object_handle_of(entry->value) : 0;
    return gui_is(object, gui_class::ole_server) || gui_is(object, gui_class::active_x_control);
}

bool props_is_member_of_server(const symtab_entry* entry) {
    const bool can_be = entry->classified() == name_class::function || entry->classified() == name_class::variable;
    const object_number owner = can_be ? pock_object_handle_of(ns_owner_space(held(entry).as<symtab_entry>())) : 0;
    return gui_is(owner, gui_class::ole_server) || gui_is(owner, gui_class::active_x_control);
}

// The page gets the parent object and the last segment as the one member: for Server.Total, the
// object Server and the member Total. A name that isn't found, or is no variable, is treated as a
// function.
window_id props_own_member_page(window_id sheet, const shown_object& of) {
    const split_name name = expl_split_last_segment(of.name);
    export_kind kind = export_kind::function;
    expl_in_workspace(of.scope, [&] {
        const symtab_entry* const entry = expl_existing_name(of.name);
        if (entry && entry->classified() == name_class::variable) kind = export_kind::variable;
    });
    return page_for(sheet, {name.parent, of.scope}, kind, name.own);
}

window_id props_functions_page(window_id sheet, const shown_object& of) {
    return page_for(sheet, of, export_kind::function);
}
window_id props_variables_page(window_id sheet, const shown_object& of) {
    return page_for(sheet, of, export_kind::variable);
}
window_id props_declared_events_page(window_id sheet, const shown_object& of) {
    return page_for(sheet, of, export_kind::event);
}

} // namespace zalvor
