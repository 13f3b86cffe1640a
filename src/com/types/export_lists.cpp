#include "com/types/export_lists.h"

#include "codes/err.h"
#include "com/types/declared_members.h"
#include "gui/classes/codes/foreign_codes.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr auto declarations = prop::code(kept::first_private);

// A declaration is (name types (kind how context id place) property).
namespace part {
enum : word { name, types, numbers, property };
}
namespace number {
enum : word { kind, how, context, id, place, count };
}
constexpr std::int32_t not_given = -1;

prop::code list_of(export_kind kind) {
    return kind == export_kind::function ? prop::exported_fns : prop::exported_vars;
}

bool is_list(held value) { return value && value->is_array() && value->is_nested(); }

bool exports_unasked(object_number server) { // a control's forms see only what it declares
    return !gui_is(server, gui_class::active_x_control);
}

bool names_include(held names, std::u16string_view name) {
    return std::ranges::any_of(std::span(names->items(), names->item_count()),
                               [&](held item) { return item->is_character() && pock_to_u16(item.get()) == name; });
}

} // namespace

bool ole_is_server(object_number object) {
    return gui_is(object, gui_class::ole_server) || gui_is(object, gui_class::active_x_control);
}

void export_set_names(object_number server, export_kind kind, const std::vector<std::u16string>& names) {
    temp_entry list{names.empty() ? pock_bool_zero() : pock_from_texts(names)};
    gui_store(server, list_of(kind), list);
    ++export_revision;
}

void export_add_name(object_number server, export_kind kind, const std::u16string& name) {
    if (kind == export_kind::event || export_includes(server, kind, name)) return;
    temp_entry before{export_list_value(server, kind)};
    const word count = is_list(before.value) ? before->item_count() : 0;
    temp_entry names{pock_vector_of(
        count + 1, [&](word i) { return i < count ? pock_share(before->items()[i]) : pock_from_wstr(name); })};
    gui_store(server, list_of(kind), names);
    ++export_revision;
}

namespace {

bool take_from_list(object_number server, export_kind kind, std::u16string_view name) { // false: it wasn't in one
    if (kind == export_kind::event || !is_list(gui_stored(server, list_of(kind)))) return false;
    const temp_entry before{pock_share(gui_stored(server, list_of(kind)))};
    std::vector<word> left;
    for (word i = 0; i < before->item_count(); ++i)
        if (pock_to_u16(before->items()[i].get()) != name) left.push_back(i);
    if (left.size() == before->item_count()) return false;
    temp_entry names{left.empty() ? pock_bool_zero() : pock_vector_of(left.size(), [&](word i) {
        return pock_share(before->items()[left[i]]);
    })};
    gui_store(server, list_of(kind), names);
    ++export_revision;
    return true;
}

// Keeps the declarations that don't answer to `replaced`, and the new one, if any, behind them.
template <class Replaced> void change_declarations(object_number object, const slot& added, Replaced replaced) {
    const temp_entry before{pock_share(gui_stored(object, declarations))};
    std::vector<word> kept;
    for (word i = 0; before && i < before->item_count(); ++i)
        if (!replaced(before->items()[i]->items())) kept.push_back(i);
    temp_entry all;
    if (const word count = kept.size() + !added.empty())
        all.set(pock_vector_of(count, [&](word i) {
            return i < kept.size() ? pock_share(before->items()[kept[i]]) : pock_share(added.value);
        }));
    gui_store(object, declarations, all);
    ++export_revision;
}

bool is_of(const held* parts, std::u16string_view name, export_kind kind) {
    return pock_to_u16(parts[part::name].get()) == name &&
           pock_item_int(parts[part::numbers].get(), number::kind, not_given) == std::int32_t(kind);
}

void keep_declaration(object_number object, const std::u16string& name, slot& types,
                      std::span<const std::int32_t> numbers, const std::u16string& property) {
    const bool is_client = !ole_is_server(object);
    const auto kind = export_kind(numbers[number::kind]);
    const temp_entry row{
        pock_strand([&] { return pock_from_wstr(name); }, [&] { return pock_share(types.value); },
                    [&] { return pock_from_vector(element_type::int32, numbers.data(), numbers.size()); },
                    [&] { return pock_from_wstr(property); })};
    // The accessors of a client's property have its name; those of a server's are functions with names of their own.
    change_declarations(object, row, [&](const held* parts) {
        const std::int32_t how = pock_item_int(parts[part::numbers].get(), number::how, not_given);
        return is_of(parts, name, kind) && (!is_client || how == numbers[number::how]);
    });
    if (!is_client) export_add_name(object, kind, name); // whatever was not exported before
}

// Which items of their messages tell what; 0: none does.
struct declaring_method {
    gui_event::number number;
    export_kind kind;
    word context, how, id, property, place;
    std::uint32_t usual_how = ZALVOR_CALL;
    bool of_client = false;
};
constexpr word name_item = 3, types_item = 4;
constexpr declaring_method declaring_methods[] = {
    {gui_event::set_fn_info, export_kind::function, 5, 6, 8, 7, 0},
    {gui_event::set_var_info, export_kind::variable, 5, 0, 6, 0, 0},
    {gui_event::set_event_info, export_kind::event, 5, 0, 6, 0, 0},
    {gui_event::set_method_info, export_kind::function, 5, 6, 8, 9, 7, ZALVOR_CALL, true},
    {gui_event::set_property_info, export_kind::function, 6, 5, 7, 0, 0, plain_property, true},
};

// Only servers have these methods, and their properties are variables.
export_kind forgotten_by(gui_event::number method) {
    if (method == gui_event::delete_event_info) return export_kind::event;
    return method == gui_event::delete_method_info ? export_kind::function : export_kind::variable;
}

} // namespace

std::vector<declared_export> export_declarations(object_number object, const tlib_library& names) {
    const temp_entry rows{pock_share(gui_stored(object, declarations))};
    std::vector<declared_export> all;
    for (word i = 0; rows && i < rows->item_count(); ++i) {
        const held* const parts = rows->items()[i]->items();
        const auto number_at = [&](word n) { return pock_item_int(parts[part::numbers].get(), n, not_given); };
        temp_entry types{pock_share(parts[part::types])};
        declared_export one{.kind = export_kind(number_at(number::kind)),
                            .member = ocx_parse_member_info(pock_to_u16(parts[part::name].get()), types, names),
                            .how = std::uint32_t(number_at(number::how)),
                            .property = pock_to_u16(parts[part::property].get()),
                            .has_id = number_at(number::id) != not_given};
        one.member.id = number_at(number::id);
        one.member.place = number_at(number::place);
        one.member.help_context = std::uint32_t(std::max(number_at(number::context), 0));
        all.push_back(std::move(one));
    }
    return all;
}

const declared_export* export_find(const std::vector<declared_export>& all, export_kind kind,
                                   std::u16string_view name) {
    for (const declared_export& one : all)
        if (one.kind == kind && one.member.name == name) return &one;
    return nullptr;
}

const declared_export* export_find_accessor(const std::vector<declared_export>& all, std::u16string_view property,
                                            std::uint32_t how) {
    for (const declared_export& one : all)
        if (one.kind == export_kind::function && one.how == how && one.property == property) return &one;
    return nullptr;
}

bool export_includes(object_number server, export_kind kind, std::u16string_view name) {
    const held list = gui_stored(server, list_of(kind));
    if (is_list(list)) return names_include(list, name);
    return list ? pock_item_int(list.get(), 0, 1) != 0 : exports_unasked(server);
}

held export_list_value(object_number server, export_kind kind) {
    const held list = gui_stored(server, list_of(kind));
    if (list) return pock_share(list);
    return exports_unasked(server) ? pock_bool_one() : pock_bool_zero();
}

void export_declare(object_number server, const declared_export& one, slot& types) {
    const std::int32_t numbers[number::count] = {std::int32_t(one.kind), std::int32_t(one.how),
                                                 one.member.help_context ? std::int32_t(one.member.help_context)
                                                                         : not_given,
                                                 one.has_id ? one.member.id : not_given, one.member.place};
    keep_declaration(server, one.member.name, types, numbers, one.property);
}

bool export_remove_entry(object_number server, std::u16string_view name, export_kind kind) {
    bool was_there = false;
    change_declarations(server, {}, [&](const held* parts) {
        const bool is_it = is_of(parts, name, kind);
        was_there |= is_it;
        return is_it;
    });
    return take_from_list(server, kind, name) || was_there;
}

bool ocx_set_member_info(method_call& call, const tlib_library& names) {
    if (call.number == gui_event::delete_property_info || call.number == gui_event::delete_event_info ||
        call.number == gui_event::delete_method_info) {
        const std::u16string name = utf16_from_utf32(evt_message_text(call, name_item).value_or(U""));
        if (!name.empty()) export_remove_entry(call.object, name, forgotten_by(call.number));
        return true;
    }
    const auto method = std::ranges::find(declaring_methods, call.number, &declaring_method::number);
    if (method == std::end(declaring_methods) || method->of_client == ole_is_server(call.object)) return false;
    const auto number_at = [&](word item, std::int32_t otherwise) {
        return item ? evt_message_strict_int(call, item, otherwise) : otherwise;
    };
    const std::u16string name = utf16_from_utf32(evt_message_required_text(call, name_item));
    if (name.empty()) err_signal(err::domain);
    temp_entry types;
    if (!evt_message_item(call, types_item, types)) err_signal(err::domain);
    ocx_parse_member_info(name, types, names); // refuses what makes no sense
    const std::int32_t numbers[number::count] = {
        std::int32_t(method->kind), number_at(method->how, std::int32_t(method->usual_how)),
        number_at(method->context, not_given), number_at(method->id, not_given), number_at(method->place, not_given)};
    if (tlib_interface any; !tlib_table_for(any, std::uint32_t(numbers[number::how]))) err_signal(err::domain);
    const std::u32string property =
        method->property ? evt_message_text(call, method->property).value_or(U"") : std::u32string();
    keep_declaration(call.object, name, types, numbers, utf16_from_utf32(property));
    return true;
}

} // namespace zalvor
