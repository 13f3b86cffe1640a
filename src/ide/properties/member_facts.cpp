/*
 * Builds a property page that describes a member of a foreign object from its type library. The
 * page looks up the member's owner and then the member itself, turns the result into rows of text,
 * and shows these in a list of three columns above a Help button. The rows and the help file's
 * name are copied out while the workspace is open to the code, so the page needs nothing from
 * there later.
 */
#include "ide/properties/member_facts.h"

#include "com/client/help_files.h"
#include "com/client/ole_client_class.h"
#include "com/component.h"
#include "com/types/tlib_texts.h"
#include "core/doors/external.h"
#include "ide/dialogs/dialog_table.h"
#include "memory/values/fsup.h"
#include "parts/scaling.h"
#include "platform/windows/controls/view_controls.h"
#include "platform/windows/window.h"
#include "runtime/text/utf.h"
#include "spaces/doors/member_doors.h"

#include <cstdio>

namespace zalvor {

namespace {

enum fact_item : int { facts = 152, show_help = 350 };

std::u32string text(const std::u16string& wide) { return utf32_from_utf16(wide); }

std::u32string hexadecimal(std::uint32_t number) {
    // The size of the sample text counts its closing null, so eight digits after 0x fit exactly:
    // 26 becomes 0x0000001a.
    char digits[sizeof "0x00000000"];
    std::snprintf(digits, sizeof digits, "0x%08x", number);
    return utf32_from_utf8(digits);
}

// A parameter passed by reference can also carry a value back, hence the [out]; an optional one by
// reference reads [Optional],[in],[out].
std::u32string flags_of(const tlib_parameter& parameter) {
    std::u32string flags = parameter.optional ? U"[Optional],[in]" : U"[in]";
    if (parameter.type.code & ZALVOR_VT_BYREF) flags += U",[out]";
    return flags;
}

void show(window_id list, const fact_rows& rows) {
    constexpr int width = 150;
    auto& control = *os_control<list_view_control>(list);
    list_view_options options;
    options.layout = list_layout::report;
    options.several = options.titles = false;
    options.full_row = true;
    control.set_options(options);
    control.set_columns({{}, {}, {}});
    std::vector<std::u32string> labels;
    view_cells<std::u32string> details{.columns = 2};
    for (const std::vector<std::u32string>& row : rows) {
        labels.push_back(row.front());
        // Rows have one to three cells, but the details need two for each row. The missing ones
        // are filled with empty texts, or the cells of later rows would slip into the wrong
        // places.
        for (std::size_t column = 1; column <= 2; ++column)
            details.all.push_back(column < row.size() ? row[column] : std::u32string());
    }
    control.set_items(std::move(labels));
    control.set_details(std::move(details));
    for (int column = 0; column <= details.columns; ++column)
        control.set_column_width(column, win_dpi_scale_always(width));
}

} // namespace

void tlib_add_member_rows(fact_rows& to, const tlib_member& member) {
    const std::u32string result = member.result ? text(tlib_type_text(*member.result)) : std::u32string();
    to.push_back({U"Name", text(member.name)});
    to.push_back({U"Help String", text(member.help)});
    to.push_back({U"HelpID", hexadecimal(member.help_context)});
    to.push_back({U"DispID", hexadecimal(std::uint32_t(member.id))});
    to.push_back({U""});
    to.push_back({U"Result", result});
    to.push_back({U""});
    if (member.parameters.empty()) return;
    to.push_back({U"Arguments:"});
    for (const tlib_parameter& one : member.parameters)
        to.push_back({text(one.name), text(tlib_type_text(one.type)), flags_of(one)});
}

void tlib_add_property_rows(fact_rows& to, const tlib_found& property) {
    const std::pair<const char32_t*, const tlib_member*> ways[] = {{U"Property:", property.property},
                                                                   {U"Get:", property.get},
                                                                   {U"Put:", property.put},
                                                                   {U"PutRef:", property.object_put}};
    // A property may have several of these ways at once, and each gets its heading, its rows and a
    // blank row after them. A null pointer means that the way does not exist.
    for (const auto& [heading, row] : ways) {
        if (!row) continue;
        to.push_back({heading});
        tlib_add_member_rows(to, *row);
        to.push_back({U""});
    }
}

bool props_is_foreign_member(const symtab_entry* entry) {
    // An external function is judged by its selector alone. For other values the subtype is read
    // from cells, and 0 stands for the rest.
    if (const external_function* const function = exec_external_function(entry->value))
        return function->selector() == external_kind::com;
    const unsigned subtype = exec_is_cell(entry->value) ? entry->value->subtype() : 0;
    return subtype == indirect::com_property || subtype == indirect::com_keyed;
}

window_id props_foreign_member_page(window_id sheet, const shown_object& of) {
    const window_id page = os_create_window({.kind = window_kind::plain, .parent = sheet}, {});
    const split_name name = expl_split_last_segment(of.name);
    fact_rows rows;
    std::u16string help;
    expl_in_workspace(of.scope, [&] {
        const symtab_entry* const owner = expl_existing_name(name.parent);
        const ole_client* const client = owner ? ole_client_of(owner->value) : nullptr;
        // Leaving here keeps rows and help empty: the page still opens, with an empty list and the
        // Help button disabled.
        if (!client || !client->interface) return;
        const tlib_found found = tlib_lookup_member(*client->interface, name.own);
        // A method goes before a property; when neither was found, tlib_add_property_rows adds
        // nothing.
        found.method ? tlib_add_member_rows(rows, *found.method) : tlib_add_property_rows(rows, found);
        help = ocx_help_file_property(pock_object_handle_of(owner->value));
    });
    dlg_fill(page, item::column({item::of(item_kind::list_view, facts).growing(),
                                 item::buttons({item::button(show_help, U"&Help")})}));
    show(dlg_item(page, facts), rows);
    dlg_enable_item(page, show_help, !help.empty());
    // The handler holds its own copy of help, since it outlives this call.
    os_push_procedure(
        page, [help](message& m) { return m.handle([&](msg::clicked&) { m.pass(), ocx_open_help_file(help); }); });
    return page;
}

} // namespace zalvor
