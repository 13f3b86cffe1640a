#include "dotnet/types/class_plans.h"

#include "memory/values/pockutil.h"
#include "spaces/levels.h"
#include "spaces/shadow.h"

namespace zalvor {

namespace {

std::u16string text_or_nothing(held text) { return text ? pock_to_u16(text.get()) : std::u16string(); }

std::int32_t flags_of(word member) {
    using namespace planned_flag;
    return (member & member_flag::shared ? is_static : 0) | (member & member_flag::is_protected ? is_protected : 0) |
           (member & member_flag::override ? overrides : 0);
}

bool is_seen_by_dotnet(word flags) { return flags & (member_flag::is_public | member_flag::is_protected); }

std::vector<planned_parameter> arguments_in_header(const function_object* function) {
    std::vector<planned_parameter> arguments;
    for (const planned_name& name : shadow_plan_names(function)) {
        if (name.kind != local_kind::right) continue;
        const held entry = (*function->names.as<pocket_list>())[name.index];
        arguments.push_back({std::u16string(entry.as<symtab_entry>()->text()), u""});
    }
    return arguments;
}

// A signature may leave out the names of its parameters.
void take_signature(planned_member& member, const signature_record* signature) {
    const std::vector<planned_parameter> in_header = std::exchange(member.parameters, {});
    const held table = signature->parameters;
    for (word i = 0; table && i + 1 < table->item_count(); i += 2) {
        std::u16string name = text_or_nothing(table->items()[i]);
        if (name.empty() && i / 2 < in_header.size()) name = in_header[i / 2].name;
        member.parameters.push_back({std::move(name), text_or_nothing(table->items()[i + 1])});
    }
    if (signature->result_type) member.result = text_or_nothing(signature->result_type);
    if (const std::u16string name = text_or_nothing(signature->name); !name.empty() && name.find(u'.') == name.npos)
        member.name = name;
    member.has_signature = true;
}

// One for each signature: they are overloads of the same function.
void plan_function(const symtab_entry* entry, std::vector<planned_member>& members) {
    const auto function = entry->value.as<function_object>();
    const member_attributes* const attributes = oo_attributes(entry->value);
    if (!attributes || !is_seen_by_dotnet(attributes->flags)) return;
    if (attributes->flags & (member_flag::accessor | member_flag::destructor | member_flag::trigger)) return;
    const bool constructs = attributes->flags & member_flag::constructor;
    const std::u16string name(entry->text());
    planned_member plain{.kind = constructs ? planned_kind::constructor : planned_kind::method,
                         .name = name,
                         .apl_name = name,
                         .flags = flags_of(attributes->flags),
                         .parameters = arguments_in_header(function)};
    if (function->header_flags() & header::result) plain.result.emplace();
    auto signature = attributes->signatures.as<signature_record>();
    if (!signature) return members.push_back(std::move(plain));
    for (; signature; signature = signature->link.as<signature_record>()) {
        planned_member overload = plain;
        take_signature(overload, signature);
        members.push_back(std::move(overload));
    }
}

std::u16string type_of_accessor(held accessor) { // empty: it names none
    const member_attributes* const attributes = oo_attributes(accessor);
    const auto signature = attributes ? attributes->signatures.as<signature_record>() : nullptr;
    return signature ? text_or_nothing(signature->result_type) : std::u16string();
}

void plan_cell(const symtab_entry* entry, std::vector<planned_member>& members) {
    using namespace planned_flag;
    const std::u16string name(entry->text());
    const auto add = [&](planned_kind kind, std::int32_t flags, const std::u16string& type) {
        members.push_back({.kind = kind, .name = name, .apl_name = name, .flags = flags});
        if (!type.empty()) members.back().result = type;
    };
    if (const field_cell* const field = oo_cell<field_cell>(entry->value)) {
        if (!is_seen_by_dotnet(field->flags) || field->flags & member_flag::class_name) return;
        const std::int32_t ways = reads | (field->flags & member_flag::read_only ? 0 : writes);
        add(planned_kind::property, flags_of(field->flags) | ways, text_or_nothing(field->type_name));
    } else if (const property_cell* const property = oo_cell<property_cell>(entry->value)) {
        if (!is_seen_by_dotnet(property->flags)) return;
        const std::int32_t ways = (property->get ? reads : 0) | (property->set ? writes : 0);
        add(planned_kind::property, flags_of(property->flags) | ways, type_of_accessor(property->get));
        if (property->flags & member_flag::keyed) members.back().parameters = {{u"index", u""}};
        members.back().has_signature = true;
    } else if (const event_cell* const event = oo_cell<event_cell>(entry->value)) {
        add(planned_kind::event, 0, {});
        if (event->signature) take_signature(members.back(), event->signature.as<signature_record>());
    }
}

} // namespace

std::vector<planned_member> net_plan_members(const slot& of_class) {
    std::vector<planned_member> members;
    sym_each_defined(oo_class_member_table(ns_deref_space(of_class.value)), [&](const symtab_entry* entry) {
        if (exec_is_cell(entry->value))
            plan_cell(entry, members);
        else if (is_tfn(entry->value))
            plan_function(entry, members);
    });
    return members;
}

} // namespace zalvor
