#include "dotnet/types/net_signatures.h"

#include "codes/err.h"
#include "dotnet/types/class_types.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "runtime/text/text.h"
#include "spaces/levels.h"

#include <algorithm>

namespace zalvor {

namespace {

using namespace member_flag;

struct modifier_row {
    std::u16string_view keyword;
    word bit = 0;
    word excluded_by = 0; // DOMAIN ERROR behind these
    word implies = 0;
};
constexpr word all_constructors = constructor | class_constructor, all_accessors = property_get | property_set;
constexpr modifier_row method_modifiers[] = {
    {u"Private", 0, is_public},
    {u"Public", is_public, is_public},
    {u"Constructor", constructor, all_constructors},
    {u"ClassConstructor", class_constructor, all_constructors},
    {u"WebMethod", web_method, constructor | web_method, is_public},
    {u"Protected", is_protected, is_protected, is_public},
    {u"Virtual", instance, instance},
    {u"Static", shared, shared | instance},
    {u"Abstract"},
    {u"Final"},
    {u"Override"},
};
constexpr modifier_row field_modifiers[] = {
    {u"Private", 0, is_public},   {u"Public", is_public, is_public},
    {u"Protected", is_protected}, {u"Virtual", instance, shared},
    {u"Static", shared},          {u"Final", final},
};
constexpr modifier_row method_kinds[] = {
    {u"Method", 0, all_accessors},
    {u"PropGet", property_get, all_accessors},
    {u"PropSet", property_set, all_accessors},
};
constexpr modifier_row parameter_modifiers[] = {
    {u"In", passed_in}, {u"Out", passed_out}, {u"Modify", modified}, {u"Optional", optional}};

std::u16string required_text(held value) {
    if (!value->is_array() || !value->is_character()) err_signal(err::domain);
    if (value->rank() > 1) err_signal(err::rank);
    return pock_to_u16(value.get());
}

std::u16string checked_type(held value) { // ours, or as ⎕USING has it; perhaps empty
    std::u16string name = required_text(value);
    if (!name.empty() && !net_own_type(name)) net_require_type(name);
    return name;
}

const modifier_row& net_keyword_row(held keyword, std::span<const modifier_row> table) {
    const std::u16string text = required_text(keyword);
    const auto row =
        std::ranges::find_if(table, [&](const modifier_row& r) { return rt_wcsicmp(r.keyword, text) == 0; });
    if (row == table.end()) err_signal(err::domain);
    return *row;
}

word net_apply_keywords(const slot& keywords, std::span<const modifier_row> table, word flags) {
    const auto apply = [&](held keyword) {
        const modifier_row& row = net_keyword_row(keyword, table);
        if (flags & row.excluded_by) err_signal(err::domain);
        flags |= row.bit | row.implies;
    };
    if (!keywords->is_array()) err_signal(err::domain);
    if (keywords->rank() > 1) err_signal(err::rank);
    if (keywords->item_count() == 0) return flags;
    if (!keywords->is_nested()) apply(keywords.value);
    for (word i = 0; keywords->is_nested() && i < keywords->item_count(); ++i) apply(keywords->items()[i]);
    return flags;
}

// The vector in an item of the message that may be missing or empty: then the slot stays empty.
bool take_list(const method_call& call, word position, slot& list) {
    if (!evt_message_item(call, position, list)) return false;
    if (list->is_array() && list->item_count() == 0) return false;
    if (!list->is_array() || !list->is_nested()) err_signal(err::domain);
    if (list->rank() != 1) err_signal(err::rank);
    return true;
}

struct described_parameter {
    std::u16string name, type;
    word passing = passed_in;
};

described_parameter net_describe_parameter(held given) { // type, name, modifiers; the type alone will do
    enum : word { type, name, modifiers, most };
    if (!given->is_array()) err_signal(err::domain);
    if (given->is_character()) return {.name = {}, .type = checked_type(given)};
    if (given->rank() != 1) err_signal(err::rank);
    if (!given->is_nested()) err_signal(err::domain);
    if (given->item_count() > most) err_signal(err::length);
    const temp_entry list{pock_share(given)};
    described_parameter parameter;
    parameter.type = checked_type(list->items()[type]);
    if (list->item_count() > name) parameter.name = required_text(list->items()[name]);
    if (list->item_count() > modifiers)
        parameter.passing =
            net_apply_keywords(temp_entry{pock_share(list->items()[modifiers])}, parameter_modifiers, passed_in);
    return parameter;
}

held parameter_table(const std::vector<described_parameter>& parameters) { // as a signature_record has it
    if (parameters.empty()) return {};
    constexpr word columns = 3;
    const word shape[] = {parameters.size(), columns};
    temp_entry table;
    pock_new_shaped(table, element_type::nested, std::size(shape), shape);
    word next = 0;
    const auto add = [&](held made) { table->items()[next++] = made; };
    for (const described_parameter& each : parameters) {
        add(pock_from_wstr(each.name));
        add(pock_from_wstr(each.type));
        add(pock_from_int(std::int32_t(each.passing)));
    }
    return table.give();
}

enum info_item : word { member_name = 3, modifiers_at, result_type, parameters_at, kind_at };

std::u16string name_in(const method_call& call) {
    temp_entry name;
    if (!evt_message_item(call, member_name, name)) err_signal(err::domain);
    return required_text(name.value);
}

// Of the current namespace; not counted. DOMAIN ERROR: the name stands for something else.
held function_named(const std::u16string& name) {
    const symtab_entry* const entry = sym_defined_in(reg.current_table, name);
    if (!entry || entry->classified() != name_class::function || !is_tfn(entry->value)) err_signal(err::domain);
    return entry->value;
}

struct member_role { // a function may read or set a property
    word flags;
    std::u16string property;
};

member_role net_role(const method_call& call, word flags) {
    enum : word { role, property, most };
    temp_entry kind;
    if (!take_list(call, kind_at, kind)) return {flags, {}};
    if (kind->item_count() > most) err_signal(err::length);
    const temp_entry role_name{pock_share(kind->items()[role])};
    flags = net_apply_keywords(role_name, method_kinds, flags);
    return {flags, kind->item_count() > property ? required_text(kind->items()[property]) : u""};
}

} // namespace

void net_set_method_info(method_call& call) {
    const std::u16string name = name_in(call);
    const temp_entry function{pock_share(function_named(name))};
    if (evt_message_length(call) > kind_at) err_signal(err::domain);
    temp_entry modifiers, result, parameters;
    const word flags =
        evt_message_item(call, modifiers_at, modifiers) ? net_apply_keywords(modifiers, method_modifiers, 0) : 0;
    std::u16string type;
    if (evt_message_item(call, result_type, result)) type = checked_type(result.value);
    std::vector<described_parameter> described;
    if (take_list(call, parameters_at, parameters))
        for (word i = 0; i < parameters->item_count(); ++i)
            described.push_back(net_describe_parameter(parameters->items()[i]));
    const member_role role = net_role(call, flags);

    temp_entry table{parameter_table(described)}, type_name{type.empty() ? held{} : pock_from_wstr(type)};
    temp_entry property{role.property.empty() ? held{} : pock_from_wstr(role.property)};
    const temp_entry signature{oo_new_record<signature_record>()};
    signature.value.as<signature_record>()->result_type = type_name.give();
    signature.value.as<signature_record>()->parameters = table.give();
    temp_entry attributes{oo_new_record<member_attributes>()};
    const auto made = attributes.value.as<member_attributes>();
    made->signatures = pock_share(signature.value);
    made->implemented = property.give();
    made->flags = role.flags;
    std::swap(function.value.as<function_object>()->attached, attributes.value);
}

void net_get_method_info(method_call& call) {
    const temp_entry function{pock_share(function_named(name_in(call)))};
    const auto attributes = [&] { return oo_attributes(function.value); };
    const word flags = oo_function_flags(function.value);
    const auto signature = [&] { return attributes() ? attributes()->signatures.as<signature_record>() : nullptr; };
    const auto text_or_empty = [](held text) { return text ? pock_share(text) : pock_empty_text(); };

    std::vector<std::u16string> modifiers{flags & shared ? u"Static" : u"Virtual"};
    for (const modifier_row& row : method_modifiers)
        if (flags & row.bit & ~word(shared | instance)) modifiers.emplace_back(row.keyword);
    const auto parameters = [&] { return signature() ? signature()->parameters : held{}; };
    const word columns = parameters() ? parameters()->shape()[1] : 0,
               count = parameters() ? parameters()->shape()[0] : 0;
    const auto describe_parameter = [&](word i) {
        return pock_strand([&] { return text_or_empty(parameters()->items()[i * columns]); },
                           [&] { return text_or_empty(parameters()->items()[i * columns + 1]); });
    };
    const std::u16string_view kind = flags & property_get ? u"PropGet" : flags & property_set ? u"PropSet" : u"Method";
    const bool is_accessor = flags & (property_get | property_set);
    call.answer(pock_strand([&] { return pock_from_texts(modifiers); },
                            [&] { return text_or_empty(signature() ? signature()->result_type : held{}); },
                            [&] { return pock_vector_of(count, describe_parameter); },
                            [&] {
                                return pock_strand(
                                    [&] { return pock_from_wstr(kind); },
                                    [&] { return text_or_empty(is_accessor ? attributes()->implemented : held{}); });
                            }));
}

// Kept with the object: each as its name, its type and its flags.
constexpr auto fields_of_type = prop::code(kept::first_private);

std::vector<declared_field> net_declared_fields(object_number net_type) {
    const held all = gui_stored(net_type, fields_of_type);
    std::vector<declared_field> fields;
    for (word i = 0; all && i < all->item_count(); ++i) {
        const held field = all->items()[i];
        const auto text = [&](word at) { return pock_to_u16(field->items()[at].get()); };
        fields.push_back({text(0), text(1), word(pock_item_int(field->items()[2].get(), 0, 0))});
    }
    return fields;
}

bool net_declares_field(object_number object, std::u16string_view name) {
    if (!gui_is(object, gui_class::net_type)) return false;
    return std::ranges::count(net_declared_fields(object), name, &declared_field::name) != 0;
}

void net_set_field_info(method_call& call) {
    enum : word { type_at = 5 };
    const std::u16string name = name_in(call);
    temp_entry modifiers, type;
    if (evt_message_length(call) != type_at || !ns_is_name(name)) err_signal(err::domain);
    evt_message_item(call, modifiers_at, modifiers);
    evt_message_item(call, type_at, type);
    const word flags = net_apply_keywords(modifiers, field_modifiers, 0);
    std::vector<declared_field> fields = net_declared_fields(call.object);
    std::erase_if(fields, [&](const declared_field& before) { return before.name == name; });
    fields.push_back({name, checked_type(type.value), flags});
    temp_entry all{pock_vector_of(fields.size(), [&](word i) {
        return pock_strand([&] { return pock_from_wstr(fields[i].name); },
                           [&] { return pock_from_wstr(fields[i].type); },
                           [&] { return pock_from_int(std::int32_t(fields[i].flags)); });
    })};
    gui_store(call.object, fields_of_type, all);
}

} // namespace zalvor
