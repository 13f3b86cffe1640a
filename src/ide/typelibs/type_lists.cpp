#include "ide/typelibs/type_lists.h"

#include "com/component.h"
#include "com/types/component_files.h"
#include "com/types/loaded_libraries.h"
#include "com/types/tlib_lookup.h"
#include "com/types/tlib_texts.h"
#include "ide/properties/member_facts.h"
#include "ide/typelibs/type_places.h"
#include "ide/workspace_view/sorting.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

std::u32string text(const std::u16string& wide) { return utf32_from_utf16(wide); }
std::u32string text(const std::string& utf8) { return utf32_from_utf8(utf8); }
std::u32string decimal(auto number) { return text(std::to_string(number)); }
std::u32string version_of(const tlib_library& library) {
    return decimal(library.major) + U"." + decimal(library.minor);
}
std::u32string result_of(const tlib_member& member) {
    return member.result ? text(tlib_type_text(*member.result)) : std::u32string();
}

void sort(fact_rows& rows) { // by the first column, as the tree is
    std::vector<std::u32string> keys;
    for (const std::vector<std::u32string>& row : rows) keys.push_back(expl_without_case(row.front()));
    expl_arrange(rows, expl_order_of(keys, false));
}

fact_table registered_libraries() {
    fact_table table{{U"Name", U"Loaded", U"CLSID", U"Version", U"Locale"}, {200, 50, 260, 50, 50}, {}};
    for (const tlib_library_ref& one : reg_libraries()) {
        const bool is_loaded = std::ranges::any_of(tlib_loaded_list(), [&](const tlib_library_ref& other) {
            return other->id == one->id && other->major == one->major && other->minor == one->minor;
        });
        table.rows.push_back(
            {text(one->name), is_loaded ? U"Yes" : U"", text(one->id), version_of(*one), decimal(one->locale)});
    }
    sort(table.rows);
    return table;
}

fact_table loaded_libraries() {
    fact_table table{{U"Name", U"Loaded", U"CLSID", U"Version"}, {200, 50, 260, 100}, {}};
    for (const tlib_library_ref& one : tlib_loaded_list())
        table.rows.push_back({text(one->name), U"Yes", text(one->id), version_of(*one)});
    sort(table.rows);
    return table;
}

fact_table library_details(const tlib_library_ref& library) {
    fact_table table{{U"Attribute", U"Value"}, {100, 450}, {}};
    if (!library) return table;
    const std::string& help = library->help_file.empty() ? std::string() : utf8_from_utf16(library->help_file);
    const std::size_t slash = help.rfind('/');
    table.rows = {{U"CLSID", text(library->id)},
                  {U"Version", version_of(*library)},
                  {U"FileName", text(library->path)},
                  {U"HelpDir", slash == help.npos ? U"" : text(help.substr(0, slash))},
                  {U"HelpFile", text(help)}};
    return table;
}

template <class List> fact_table named_types(const List& all) {
    fact_table table{{U"Name", U"CLSID"}, {200, 350}, {}};
    for (const auto& one : all) table.rows.push_back({text(one.name), text(one.id)});
    sort(table.rows);
    return table;
}

fact_table type_details(const tlib_library& in, const std::u16string& name, const std::string& id,
                        const std::u16string& help) {
    return {
        {U"", U""},
        {100, 450},
        {{U"Name", text(name)}, {U"CLSID", text(id)}, {U"HelpString", text(help)}, {U"HelpFile", text(in.help_file)}}};
}

fact_table interface_details(const type_place& place) {
    const tlib_interface& of = *place.members;
    fact_table table = type_details(*place.library, of.name, of.id, {});
    table.rows.push_back({U""});
    for (const auto& [title, rows] : {std::pair(U"Properties:", &of.properties),
                                      {U"Methods:", &of.methods},
                                      {U"Gets:", &of.gets},
                                      {U"Puts:", &of.puts},
                                      {U"Refs:", &of.object_puts}})
        table.rows.push_back({title, decimal(rows->size())});
    return table;
}

fact_table methods_of(const tlib_interface& of) {
    fact_table table{{U"Name", U"Result"}, {200, 350}, {}};
    for (const tlib_member& one : of.methods) table.rows.push_back({text(one.name), result_of(one)});
    sort(table.rows);
    return table;
}

struct property_rows {
    const char32_t* name;
    const std::vector<tlib_member>& rows;
};

fact_table properties_of(const tlib_interface& of) {
    fact_table table{{U"Name", U"Type", U"Arg. count", U"Result"}, {150, 100, 100, 250}, {}};
    for (const auto& [type, rows] :
         {property_rows{U"Property", of.properties}, {U"Get", of.gets}, {U"Put", of.puts}, {U"PutRef", of.object_puts}})
        for (const tlib_member& one : rows)
            table.rows.push_back({text(one.name), type, decimal(one.parameters.size()), result_of(one)});
    sort(table.rows);
    return table;
}

fact_table member_details(const type_place& place, bool is_property) {
    fact_table table{{U"", U"", U""}, {150, 150, 150}, {}};
    const tlib_found found = tlib_lookup_member(*place.members, place.member);
    if (!is_property) {
        if (found.method) tlib_add_member_rows(table.rows, *found.method);
        return table;
    }
    tlib_add_property_rows(table.rows, found);
    return table;
}

fact_table constants_of(const tlib_enum& of) {
    fact_table table{{U"Name", U"Value", U"Help"}, {200, 60, 200}, {}};
    for (const tlib_constant& one : of.constants)
        table.rows.push_back({text(one.name), decimal(std::int64_t(one.value)), text(one.help)});
    return table;
}

fact_table enum_names(const tlib_library& in) {
    fact_table table{{U"Name"}, {300}, {}};
    for (const tlib_enum& one : in.enums) table.rows.push_back({text(one.name)});
    sort(table.rows);
    return table;
}

fact_table table_of_library(const type_place& place, int kind) {
    const tlib_library& in = *place.library;
    switch (kind) {
    case type_node::library: return library_details(place.library);
    case type_node::enums: return enum_names(in);
    case type_node::classes: return named_types(in.classes);
    case type_node::interfaces: return named_types(in.interfaces);
    case type_node::event_sets: return named_types(in.events);
    case type_node::one_enum: return place.constants ? constants_of(*place.constants) : fact_table();
    case type_node::one_class:
        if (const tlib_coclass* const one = place.coclass) return type_details(in, one->name, one->id, one->help);
        return {};
    default: return {};
    }
}

} // namespace

fact_table tlib_table_of(std::u16string_view path, int kind) {
    switch (kind) {
    case type_node::registered: return registered_libraries();
    case type_node::registered_library: return library_details(tlib_registered_by_text(path));
    case type_node::loaded: return loaded_libraries();
    default: break;
    }
    const type_place place = tlib_place_of(path);
    if (!place.members) return place.library ? table_of_library(place, kind) : fact_table();
    switch (kind) {
    case type_node::one_interface:
    case type_node::one_event_set: return interface_details(place);
    case type_node::events:
    case type_node::methods:
    case type_node::methods_of_object: return methods_of(*place.members);
    case type_node::properties:
    case type_node::properties_of_object: return properties_of(*place.members);
    case type_node::one_event:
    case type_node::one_method:
    case type_node::method_of_object: return member_details(place, false);
    case type_node::one_property: return member_details(place, true);
    default: return {};
    }
}

} // namespace zalvor
