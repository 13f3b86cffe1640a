/*
 * Turns the members of a class, interface or NetType into a flat list of planned members. Each
 * defined name goes to plan_cell, if it holds a field, property or event, or to plan_function.
 * Then come the members that implement an interface under a name of their own, and the declared
 * fields of a NetType. Types stay texts throughout, and an empty text means that none was named.
 * The attributes of a planned member are looked up separately, by its apl_name.
 */
#include "dotnet/types/class_plans.h"

#include "dotnet/types/net_signatures.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "spaces/levels.h"
#include "spaces/shadow.h"

namespace zalvor {

namespace {

// A null pocket and an empty text come out alike, so callers can test with empty() for "not
// given".
std::u16string text_or_nothing(held text) { return text ? pock_to_u16(text.get()) : std::u16string(); }

std::int32_t flags_of(word member) {
    using namespace planned_flag;
    return (member & member_flag::shared ? is_static : 0) | (member & member_flag::is_protected ? is_protected : 0) |
           (member & member_flag::override ? overrides : 0);
}

bool is_seen_by_dotnet(word flags) { return flags & (member_flag::is_public | member_flag::is_protected); }

// Each name of kind `right` becomes a parameter with an empty type, which stands for any object
// when the plan is written.
std::vector<net_parameter> arguments_in_header(const function_object* function) {
    std::vector<net_parameter> arguments;
    for (const planned_name& name : shadow_plan_names(function)) {
        if (name.kind != local_kind::right) continue;
        const held entry = (*function->names.as<pocket_list>())[name.index];
        arguments.push_back({std::u16string(entry.as<symtab_entry>()->text()), u""});
    }
    return arguments;
}

// A signature may leave out its parameters, or their names.
void take_signature(planned_member& member, const signature_record* signature) {
    const held table = signature->parameters;
    // With a table, the list is emptied first, so that parameter i is row i of the table; the
    // header then fills in names that the table lacks. A header with the name `a` and a first row
    // with just the type Int32 give a parameter `a` of type Int32. Without a table, the header's
    // parameters stay.
    const std::vector<net_parameter> in_header = table ? std::exchange(member.parameters, {}) : member.parameters;
    for (word i = 0; table && i < table->shape()[0]; ++i) {
        member.parameters.push_back(net_parameter_in(table, i));
        if (member.parameters[i].name.empty() && i < in_header.size()) member.parameters[i].name = in_header[i].name;
    }
    // If the signature names no result type, the result stays as the header had it: none, or one
    // without a type.
    if (signature->result_type) member.result = text_or_nothing(signature->result_type);
    // A name with a dot, such as Shape.Area, doesn't replace the member's own: members of
    // interfaces get their names in plan_implementations.
    if (const std::u16string name = text_or_nothing(signature->name); !name.empty() && name.find(u'.') == name.npos)
        member.name = name;
    member.flags |= planned_flag::has_signature;
}

planned_member plain_function(const function_object* function, const std::u16string& name) {
    planned_member plain{.kind = planned_kind::method,
                         .name = name,
                         .apl_name = name,
                         .flags = flags_of(oo_function_flags(function)),
                         .parameters = arguments_in_header(function)};
    // This sets an empty text, which differs from no value: the function has a result, but its
    // type isn't named.
    if (function->header_flags() & header::result) plain.result.emplace();
    return plain;
}

// A NetType's functions may say that they read or set a property. Those of a class belong to it already.
bool take_role(planned_member& member, const member_attributes* attributes, bool of_class) {
    using namespace member_flag;
    // These kinds aren't planned at all, for a class or for a NetType.
    if (attributes->flags & (destructor | member_flag::trigger | class_constructor)) return false;
    if (attributes->flags & constructor) member.kind = planned_kind::constructor;
    if (!(attributes->flags & accessor)) return true;
    // An accessor without property_get counts as a setter.
    member.kind = attributes->flags & property_get ? planned_kind::getter : planned_kind::setter;
    if (attributes->implemented) member.name = text_or_nothing(attributes->implemented);
    // In a class or interface, plan_cell finds the property itself with both its accessors, so
    // planning the function too would give the member twice.
    return !of_class;
}

// One for each signature: they are overloads of the same function.
void plan_function(const symtab_entry* entry, const space_record* of, std::vector<planned_member>& members) {
    const member_attributes* const attributes = oo_attributes(entry->value);
    const bool in_interface = of->flags & space_flag::is_interface;
    // In an interface, visibility doesn't matter; elsewhere the function must be public or
    // protected. One without attributes isn't planned in either case.
    if (!attributes || !(in_interface || is_seen_by_dotnet(attributes->flags))) return;
    planned_member plain = plain_function(entry->value.as<function_object>(), std::u16string(entry->text()));
    if (!take_role(plain, attributes, of->flags & space_flag::class_or_interface)) return;
    auto signature = attributes->signatures.as<signature_record>();
    if (!signature) return members.push_back(std::move(plain));
    for (; signature; signature = signature->link.as<signature_record>()) {
        // Each overload starts from a fresh copy, since take_signature changes names, parameters
        // and result, and one signature's values must not reach the next. Two signatures give two
        // members with the same apl_name.
        planned_member overload = plain;
        take_signature(overload, signature);
        members.push_back(std::move(overload));
    }
}

// What the getter answers and wants, or else the setter: there the value comes last.
struct accessor_types {
    std::u16string result = {};
    std::vector<net_parameter> keys = {};
};
accessor_types types_of_accessors(const property_cell* property) {
    // The getter comes first, and an accessor without a signature is passed over, so the setter's
    // signature counts just where the getter has none.
    for (const held accessor : {property->get, property->set}) {
        const member_attributes* const attributes = oo_attributes(accessor);
        const auto signature = attributes ? attributes->signatures.as<signature_record>() : nullptr;
        if (!signature) continue;
        accessor_types types{.result = text_or_nothing(signature->result_type)};
        const held table = signature->parameters;
        for (word i = 0; table && i < table->shape()[0]; ++i) types.keys.push_back(net_parameter_in(table, i));
        if (accessor == property->get) return types;
        // A setter with the parameters (Int32, String) gives the result String and the one key
        // Int32.
        if (!types.keys.empty()) types.result = types.keys.back().type, types.keys.pop_back();
        return types;
    }
    return {};
}

planned_member plain_property(const std::u16string& name, std::int32_t flags, std::u16string type) {
    planned_member member{.kind = planned_kind::property, .name = name, .apl_name = name, .flags = flags};
    if (!type.empty()) member.result = std::move(type);
    return member;
}

planned_member property_of(const property_cell* property, const std::u16string& name) {
    using namespace planned_flag;
    const std::int32_t ways = (property->get ? reads : 0) | (property->set ? writes : 0);
    const std::int32_t brackets = property->flags & member_flag::is_default ? is_default : 0;
    accessor_types types = types_of_accessors(property);
    planned_member member =
        plain_property(name, flags_of(property->flags) | ways | brackets | has_signature, std::move(types.result));
    // Other properties drop the keys, even if a signature has parameters.
    if (property->flags & (member_flag::keyed | member_flag::numbered)) member.parameters = std::move(types.keys);
    // A keyed property can't do without a parameter, so it gets one named `index`, of any type, if
    // no signature says more.
    if (property->flags & member_flag::keyed && member.parameters.empty()) member.parameters = {{u"index", u""}};
    return member;
}

void plan_cell(const symtab_entry* entry, std::vector<planned_member>& members) {
    using namespace planned_flag;
    const std::u16string name(entry->text());
    if (const field_cell* const field = oo_cell<field_cell>(entry->value)) {
        if (!is_seen_by_dotnet(field->flags) || field->flags & member_flag::class_name) return;
        // A field can be read in any case; read_only just takes away the writing.
        const std::int32_t ways = reads | (field->flags & member_flag::read_only ? 0 : writes);
        members.push_back(plain_property(name, flags_of(field->flags) | ways, text_or_nothing(field->type_name)));
    } else if (const property_cell* const property = oo_cell<property_cell>(entry->value)) {
        // :Property Shape.Area implements Area of the interface Shape: plan_implementations adds it.
        if (is_seen_by_dotnet(property->flags) && name.find(u'.') == name.npos)
            members.push_back(property_of(property, name));
    } else if (const event_cell* const event = oo_cell<event_cell>(entry->value)) {
        // The event goes into the list before its signature is read, because take_signature fills
        // in the member where it lies.
        members.push_back({.kind = planned_kind::event, .name = name, .apl_name = name});
        if (event->signature) take_signature(members.back(), event->signature.as<signature_record>());
    }
}

// What stands for a member of an interface under a name of its own.
void plan_implementations(const space_record* of, const held_list& interfaces, std::vector<planned_member>& members) {
    const class_info* const info = oo_info(of);
    for (auto tie = info ? info->implements.as<implements_record>() : nullptr; tie;
         tie = tie->link.as<implements_record>()) {
        word place = 0;
        // The place found here is stored in the member as a bare index. So `interfaces` must be
        // the same list, in the same order, as the one that .NET is given.
        while (place < interfaces.size() && ns_deref_space(interfaces[place]) != ns_deref_space(tie->interface))
            ++place;
        const std::u16string own_name = text_or_nothing(tie->implementation);
        const symtab_entry* const entry = sym_defined_in(oo_class_member_table(of), own_name);
        // A tie to an interface that was left out of the list, or to a name that isn't defined,
        // adds no member.
        if (place == interfaces.size() || !entry) continue;
        const property_cell* const property = oo_cell<property_cell>(entry->value);
        if (!property && !is_tfn(entry->value)) continue;
        members.push_back(property ? property_of(property, own_name)
                                   : plain_function(entry->value.as<function_object>(), own_name));
        // Now the two names differ: .NET knows the member by the interface's name for it, while
        // apl_name still leads to the function or property here.
        members.back().name = text_or_nothing(tie->member);
        members.back().interface = place;
    }
}

void plan_declared_fields(const space_record* of, std::vector<planned_member>& members) {
    using namespace planned_flag;
    // Classes and interfaces have their fields as cells, which plan_cell has planned already.
    if (of->flags & space_flag::object_oriented) return;
    for (const net_field& field : net_declared_fields(pock_object_handle_of(of)))
        if (is_seen_by_dotnet(field.flags))
            members.push_back(plain_property(field.name, flags_of(field.flags) | reads | writes, field.type));
}

} // namespace

std::vector<planned_member> net_plan_members(const slot& of_class, const held_list& interfaces) {
    std::vector<planned_member> members;
    const space_record* const of = ns_deref_space(of_class.value);
    // Names that hold neither a cell nor a function are passed over.
    sym_each_defined(oo_class_member_table(of), [&](const symtab_entry* entry) {
        if (exec_is_cell(entry->value))
            plan_cell(entry, members);
        else if (is_tfn(entry->value))
            plan_function(entry, of, members);
    });
    plan_implementations(of, interfaces, members);
    plan_declared_fields(of, members);
    return members;
}

// The lookup goes by apl_name, since a signature or an interface may have changed the other name.
// For a property, the attributes are those of its getter. Overloads share an apl_name and so get
// the same attributes.
held net_planned_attributes(const slot& of_class, const planned_member& member) {
    const symtab_entry* const entry =
        sym_defined_in(oo_class_member_table(ns_deref_space(of_class.value)), member.apl_name);
    if (!entry) return {};
    const property_cell* const property = oo_cell<property_cell>(entry->value);
    const member_attributes* const said = oo_attributes(property ? property->get : entry->value);
    return said ? said->attributes : held{};
}

} // namespace zalvor
