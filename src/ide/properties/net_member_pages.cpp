/*
 * Builds two sorts of pages: editable ones for the functions, fields and events that a NetType
 * declares, and plain lists of what .NET answers about a method, an enumeration or a type. For the
 * editable ones, net_members keeps the loaded definition in shown and take changes it there; the
 * derived classes remember its name in name_ and differ in where keep stores it. load must come
 * before take and keep, as it sets both. The list pages first gather their texts inside
 * expl_in_workspace and create the window afterwards.
 */
#include "ide/properties/net_member_pages.h"

#include "core/quadsym.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/calls/net_members.h"
#include "dotnet/types/class_types.h"
#include "dotnet/types/net_signatures.h"
#include "ide/dialogs/text_table.h"
#include "ide/properties/member_frame.h"
#include "memory/values/pockutil.h"
#include "platform/windows/window.h"
#include "runtime/text/utf.h"
#include "spaces/doors/net_doors.h"
#include "spaces/levels.h"

namespace zalvor {

namespace {

// The unnumbered names count up from 455, which makes its_property 458.
enum net_detail : int {
    reads_property = 455,
    sets_property,
    is_plain_method,
    its_property,
    constructs = 460,
    is_static = 470,
    has_heirs_only = 473
};

// The flags that say what a function stands for. A function with none of them is a plain method,
// so they are tested and cleared together.
constexpr word of_role = member_flag::property_get | member_flag::property_set | member_flag::constructor;

// modified is tested first, so a parameter with both flags shows as Modify. One that is just
// passed in shows no modifier.
std::u32string shown_modifier(std::int32_t passing) {
    if (passing & modified) return U"Modify";
    return passing & passed_out ? U"Out" : U"";
}

// The result is row 0 and the parameters follow in order; take counts on that when it splits the
// rows again.
std::vector<signature_row> rows_of(const net_definition& definition) {
    std::vector<signature_row> rows{{U"Result", utf32_from_utf16(definition.result)}};
    for (const net_parameter& each : definition.parameters)
        rows.push_back({utf32_from_utf16(each.name), utf32_from_utf16(each.type), shown_modifier(each.passing),
                        bool(each.passing & optional)});
    return rows;
}

// The way back from a row: each parameter starts as passed_in, and the modifier and the optional
// mark add their flags to it. An optional Modify row gives passed_in, optional and modified.
net_parameter parameter_in(const signature_row& row) {
    std::int32_t way = row.optional ? passed_in | optional : passed_in;
    if (row.modifier == U"Modify") way |= modified;
    if (row.modifier == U"Out") way |= passed_out;
    return {utf16_from_utf32(row.name), utf16_from_utf32(row.type), way};
}

// An empty type is accepted, so a result or parameter may be left without one. Other names are
// looked up by net_is_type, for which take first switches to the object's space.
bool is_known_type(const std::u32string& name) {
    const std::u16string text = utf16_from_utf32(name);
    return text.empty() || net_is_type(text);
}

// What all kinds of members share.
class net_members : public declared_members {
  public:
    bool belong_to(const symtab_entry* entry) const override { return props_is_net_type(entry); }
    signature_types types() const override { return signature_types::of_net; }
    std::vector<signature_row> signature() const override { return rows_of(shown); }

    item::items details() const override {
        return {item::row({item::of(item_kind::check_box, is_static, U"S&tatic"),
                           item::of(item_kind::check_box, has_heirs_only, U"&Protected")})};
    }
    std::vector<int> detail_ids() const override { return {is_static, has_heirs_only}; }
    void show_details(window_id page) const override {
        dlg_check(page, is_static, shown.flags & member_flag::shared);
        dlg_check(page, has_heirs_only, shown.flags & member_flag::is_protected);
    }

    std::u32string take(window_id page, object_number object) override {
        // Brings back the space that was current when take returns, also on the early return for
        // an unknown type.
        const space_guard back;
        ns_switch_to_space(gui_object_space(object));
        const std::vector<signature_row>& rows = props_edited_signature(page);
        // The types of all rows are checked before shown is touched, so a wrong one leaves the
        // loaded definition whole.
        for (const signature_row& row : rows)
            if (!is_known_type(row.type)) return U"There is no type " + row.type + U".";
        // There must be at least the result row, as front() on an empty list is undefined. The
        // parameters are then built anew from row 1 on.
        shown.result = utf16_from_utf32(rows.front().type);
        shown.parameters.clear();
        for (std::size_t i = 1; i < rows.size(); ++i) shown.parameters.push_back(parameter_in(rows[i]));
        take_details(page);
        return {};
    }

  protected:
    // The definition being edited, shared with the derived classes: their load fills it, take
    // changes it and keep stores it.
    net_definition shown;

    // Reads what the signature rows don't hold; take calls it last, once the types are known to be
    // good. Derived classes extend it or replace it with nothing, to match the controls their
    // details create.
    virtual void take_details(window_id page) {
        // The boxes below can just add flags, so the old ones are cleared first; otherwise
        // unticking Static would have no effect. is_public is set in either case, and Protected
        // adds is_protected beside it.
        shown.flags &= ~word(member_flag::shared | member_flag::is_protected);
        shown.flags |= member_flag::is_public;
        if (dlg_checked(page, is_static)) shown.flags |= member_flag::shared;
        if (dlg_checked(page, has_heirs_only)) shown.flags |= member_flag::is_protected;
    }
};

held table_of(object_number object) { return ns_deref_space(gui_object_space(object))->table; }

class net_functions : public net_members {
    std::u16string name_;

  public:
    signature_kind kind() const override { return signature_kind::method; }

    // Replaces the rows of net_members instead of adding to them, so the Static and Protected
    // boxes appear here again under the same ids, and the base class can still show and read them.
    item::items details() const override {
        return {item::row({item::of(item_kind::radio_button, is_plain_method, U"&Method"),
                           item::of(item_kind::radio_button, constructs, U"&Constructor"),
                           item::of(item_kind::radio_button, reads_property, U"Property &Get"),
                           item::of(item_kind::radio_button, sets_property, U"Property &Set")}),
                item::row({item::of(item_kind::check_box, is_static, U"S&tatic"),
                           item::of(item_kind::check_box, has_heirs_only, U"&Protected"),
                           item::pair(U"Propert&y:", item::of(item_kind::field, its_property).sized(16))})};
    }
    std::vector<int> detail_ids() const override {
        return {is_static, has_heirs_only, is_plain_method, constructs, reads_property, sets_property, its_property};
    }

    offered_members names(object_number object) override {
        offered_members found;
        sym_each_defined(table_of(object), [&](const symtab_entry* entry) {
            if (entry->classified() != name_class::function || !is_tfn(entry->value)) return;
            // Either flag is enough to count as exported. A function with neither is offered among
            // the others.
            const bool is_seen = oo_function_flags(entry->value) & (member_flag::is_public | member_flag::is_protected);
            (is_seen ? found.exported : found.others).emplace_back(entry->text());
        });
        return found;
    }
    // A name that isn't defined, such as the empty one, gives an empty definition, and keep then
    // finds no function to change.
    void load(object_number object, const std::u16string& name) override {
        const symtab_entry* const entry = sym_defined_in(table_of(object), name);
        shown = entry ? net_definition_of(entry->value) : net_definition{};
        name_ = name;
    }
    void show_details(window_id page) const override {
        net_members::show_details(page);
        // No button stands for a flag here: Method is checked when none of the role flags is set.
        dlg_check(page, is_plain_method, !(shown.flags & of_role));
        dlg_check(page, constructs, shown.flags & member_flag::constructor);
        dlg_check(page, reads_property, shown.flags & member_flag::property_get);
        dlg_check(page, sets_property, shown.flags & member_flag::property_set);
        dlg_set_text(page, its_property, utf32_from_utf16(shown.property));
    }
    void enable_details(window_id page) const override {
        dlg_enable_item(page, its_property, dlg_checked(page, reads_property) || dlg_checked(page, sets_property));
    }

    // Looks the function up again by name, so nothing happens if it has gone since load. The
    // temp_entry holds a share of the function until net_define returns.
    void keep(object_number object) override {
        if (const symtab_entry* const entry = sym_defined_in(table_of(object), name_))
            net_define(temp_entry{pock_share(entry->value)}, shown);
    }
    // Loads the function first, so that its signature and other flags survive and is_public is
    // merely added. This makes it the loaded member in place of the one before.
    void add(object_number object, const std::u16string& name) override {
        load(object, name);
        shown.flags |= member_flag::is_public;
        keep(object);
    }
    // The function itself stays in the space. Without both flags, names lists it among the others,
    // so both have to be cleared.
    void remove(object_number object, const std::u16string& name) override {
        load(object, name);
        shown.flags &= ~word(member_flag::is_public | member_flag::is_protected);
        keep(object);
    }

  protected:
    void take_details(window_id page) override {
        net_members::take_details(page);
        // Clears the old role before the buttons set the new one; a getter turned into a
        // constructor would otherwise carry both flags.
        shown.flags &= ~of_role;
        if (dlg_checked(page, constructs)) shown.flags |= member_flag::constructor;
        if (dlg_checked(page, reads_property)) shown.flags |= member_flag::property_get;
        if (dlg_checked(page, sets_property)) shown.flags |= member_flag::property_set;
        shown.property = utf16_from_utf32(dlg_text(page, its_property));
    }
};

class net_fields : public net_members {
    std::u16string name_;

  public:
    signature_kind kind() const override { return signature_kind::property; }

    // The exported names come from the field declarations, not from the symbol table, so a
    // declared field is listed even if no variable has that name. The others are variables without
    // a declaration.
    offered_members names(object_number object) override {
        offered_members found;
        for (const net_field& field : net_declared_fields(object)) found.exported.push_back(field.name);
        sym_each_defined(table_of(object), [&](const symtab_entry* entry) {
            if (entry->classified() == name_class::variable && !net_declares_field(object, entry->text()))
                found.others.emplace_back(entry->text());
        });
        return found;
    }
    void load(object_number object, const std::u16string& name) override {
        // What a variable without a declaration starts with: public and with no type. A
        // declaration found below replaces it, so add exports a new field with just these
        // defaults.
        shown = {.flags = member_flag::is_public};
        name_ = name;
        for (const net_field& field : net_declared_fields(object))
            if (field.name == name) shown = {.flags = field.flags, .property = {}, .result = field.type};
    }
    // Writing the declaration is the same step for a new field and a changed one, which is why add
    // can load and then call this.
    void keep(object_number object) override { net_declare_field(object, {name_, shown.result, shown.flags}); }
    void add(object_number object, const std::u16string& name) override {
        load(object, name);
        keep(object);
    }
    void remove(object_number object, const std::u16string& name) override { net_forget_field(object, name); }
};

// Events have a signature but no further details, so the overrides for details are empty. The
// empty take_details also keeps the base class from reading boxes that aren't on the page.
class net_events : public net_members {
    std::u16string name_;

  public:
    signature_kind kind() const override { return signature_kind::event; }
    item::items details() const override { return {}; }
    std::vector<int> detail_ids() const override { return {}; }
    void show_details(window_id) const override {}

    // Offers no candidates: others stays empty, since a name either holds an event_cell or is left
    // out.
    offered_members names(object_number object) override {
        offered_members found;
        sym_each_defined(table_of(object), [&](const symtab_entry* entry) {
            if (oo_cell<event_cell>(entry->value)) found.exported.emplace_back(entry->text());
        });
        return found;
    }
    void load(object_number object, const std::u16string& name) override {
        const symtab_entry* const entry = sym_defined_in(table_of(object), name);
        const event_cell* const event = entry ? oo_cell<event_cell>(entry->value) : nullptr;
        shown = event ? net_event_definition(event) : net_definition{};
        name_ = name;
    }
    // Of the definition just the parameters are stored; the result and flags in shown are not
    // passed on.
    void keep(object_number object) override { net_declare_event(object, name_, shown.parameters); }
    void add(object_number object, const std::u16string& name) override { net_declare_event(object, name, {}); }
    // Here the symbol itself is expunged, whereas removing a function just clears its flags.
    // Adding the same name again starts with no parameters.
    void remove(object_number object, const std::u16string& name) override {
        if (symtab_entry* const entry = sym_defined_in(table_of(object), name)) sysfn_expunge_symbol(entry);
    }

  protected:
    void take_details(window_id) override {}
};

} // namespace

bool props_is_net_type(const symtab_entry* entry) {
    // The order matters: the value is dereferenced as a space after both tests have shown that it
    // is one.
    return entry->classified() == name_class::space && ns_is_space(entry->value) &&
           net_is_type_template(ns_deref_space(entry->value));
}

bool props_is_member_of_net_type(const symtab_entry* entry) {
    const bool can_be = entry->classified() == name_class::function || entry->classified() == name_class::variable;
    return can_be && net_is_type_template(ns_deref_space(ns_owner_space(held(entry).as<symtab_entry>())));
}

// Assumes a function unless the name is found to be a variable, and picks the class to match. The
// page is about the parent object, with the last segment as its one member.
window_id props_own_net_member_page(window_id sheet, const shown_object& of) {
    const split_name name = expl_split_last_segment(of.name);
    bool is_variable = false;
    expl_in_workspace(of.scope, [&] {
        const symtab_entry* const entry = expl_existing_name(of.name);
        is_variable = entry && entry->classified() == name_class::variable;
    });
    std::unique_ptr<declared_members> members = std::make_unique<net_functions>();
    if (is_variable) members = std::make_unique<net_fields>();
    return props_member_page(sheet, {name.parent, of.scope}, std::move(members), name.own);
}

window_id props_net_functions_page(window_id sheet, const shown_object& of) {
    return props_member_page(sheet, of, std::make_unique<net_functions>());
}
window_id props_net_fields_page(window_id sheet, const shown_object& of) {
    return props_member_page(sheet, of, std::make_unique<net_fields>());
}
window_id props_net_events_page(window_id sheet, const shown_object& of) {
    return props_member_page(sheet, of, std::make_unique<net_events>());
}

namespace {

// Expects the answer to be one nested value with a text per item. Anything else gives an empty
// list, and the temp_entry holds the value while its items are read.
std::vector<std::u32string> texts_from(net_message& answer) {
    const temp_entry list{answer.next_value()};
    std::vector<std::u32string> texts;
    for (word i = 0; list->is_nested() && i < list->item_count(); ++i)
        texts.push_back(pock_to_u32(list->items()[i].get()));
    return texts;
}

std::vector<std::u32string> signatures_of(const net_property& method) {
    net_message request, answer;
    net_call(clr_operation::signatures, request.object(method.object).text(method.name), answer);
    return texts_from(answer);
}

std::vector<std::u32string> ask_about(word object_or_type, clr_operation what) {
    net_message request, answer;
    net_call(what, request.object(object_or_type), answer);
    return texts_from(answer);
}

// Names and values in turn; empty for what is no enumeration.
std::vector<std::u32string> items_of_enumeration(held space) {
    // Other spaces give 0, and then .NET isn't asked at all.
    const word type = ns_has_flag(space, space_record::type_path) ? net_handle_of_value(space) : 0;
    return type ? ask_about(type, clr_operation::enumeration) : std::vector<std::u32string>();
}

constexpr int list_of_page = 152;

// cells runs row by row across the columns: with Name and Value, the texts Red, 0, Blue, 1 make
// two rows.
window_id props_list_page(window_id sheet, const std::vector<titled_column>& columns,
                          const std::vector<std::u32string>& cells) {
    const window_id page = os_create_window({.kind = window_kind::plain, .parent = sheet}, {});
    dlg_fill(page, item::column({item::of(item_kind::list_view, list_of_page).growing()}));
    show_text_table(dlg_item(page, list_of_page), columns, cells);
    return page;
}

// Asks inside the workspace and returns plain texts, so the caller can create its window after
// expl_in_workspace is over. A name that no longer exists gives no cells, and the page is an empty
// list.
template <class Ask> std::vector<std::u32string> cells_for(const shown_object& of, Ask ask) {
    std::vector<std::u32string> cells;
    expl_in_workspace(of.scope, [&] {
        if (const symtab_entry* const entry = expl_existing_name(of.name)) cells = ask(entry->value);
    });
    return cells;
}

} // namespace

bool props_is_net_method(const symtab_entry* entry) { return net_method_in(entry->value).has_value(); }

window_id props_method_page(window_id sheet, const shown_object& of) {
    constexpr int wide = 420;
    // Needs a function in which net_method_in finds a method, as props_is_net_method tests,
    // because the optional is dereferenced unchecked.
    const auto ask = [](held function) { return signatures_of(*net_method_in(function)); };
    return props_list_page(sheet, {{U"Signature", wide}}, cells_for(of, ask));
}

bool props_is_net_enum(const symtab_entry* entry) {
    // The class is tested first, so that .NET is asked about type paths alone. A type without
    // items counts as no enumeration.
    return entry->classified() == name_class::type_path_space && !items_of_enumeration(entry->value).empty();
}

window_id props_enum_page(window_id sheet, const shown_object& of) {
    constexpr int name_width = 220, value_width = 120;
    return props_list_page(sheet, {{U"Name", name_width}, {U"Value", value_width}},
                           cells_for(of, items_of_enumeration));
}

bool props_has_net_members(const symtab_entry* entry) {
    const bool is_space =
        entry->classified() == name_class::space || entry->classified() == name_class::type_path_space;
    // Enumerations are left out because props_enum_page shows them. That test comes last, as it
    // may send a request to .NET.
    return is_space && net_handle_of_value(entry->value) && !props_is_net_enum(entry);
}

window_id props_net_members_page(window_id sheet, const shown_object& of) {
    constexpr int kind_width = 110, signature_width = 500;
    // The answer is laid out over two columns, so its texts have to come in pairs: the kind of
    // member, then its signature.
    const auto ask = [](held space) { return ask_about(net_handle_of_value(space), clr_operation::describe_members); };
    return props_list_page(sheet, {{U"Member", kind_width}, {U"Signature", signature_width}}, cells_for(of, ask));
}

} // namespace zalvor
