/*
 * Translates between what APL code says of members, as texts and nested vectors, and the records
 * that are kept with functions and NetType objects. To describe a method, net_set_method_info
 * reads the items of a message, checks them against the tables of keywords and has net_define
 * attach the result to the function; net_definition_of reads it back, also for
 * net_get_method_info. The fields of a NetType are one stored list, which is read, changed and
 * stored again as a whole.
 */
#include "dotnet/types/net_signatures.h"

#include "classes/oo_event.h"
#include "classes/oo_register.h"
#include "codes/err.h"
#include "dotnet/types/class_types.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "runtime/text/text.h"
#include "spaces/doors/net_doors.h"
#include "spaces/levels.h"

#include <algorithm>

namespace zalvor {

namespace {

using namespace member_flag;

// Rows are applied from left to right to the flags gathered so far, so the order of keywords
// counts. WebMethod implies Public, for example: a Public after it finds is_public set and gives
// DOMAIN ERROR.
struct modifier_row {
    std::u16string_view keyword;
    word bit = 0;
    word excluded_by = 0; // DOMAIN ERROR when a keyword before it has set one of these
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
    {u"Abstract"}, // this and the next two are allowed, and change nothing
    {u"Final"},
    {u"Override"},
};
// Protected doesn't imply Public here, as it does for methods.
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
// None of these excludes another, so a parameter may have several.
constexpr modifier_row parameter_modifiers[] = {
    {u"In", passed_in}, {u"Out", passed_out}, {u"Modify", modified}, {u"Optional", optional}};

// Takes a single character or a simple text. Numbers and nested arrays give DOMAIN ERROR, a matrix
// of characters RANK ERROR.
std::u16string required_text(held value) {
    if (!value->is_array() || !value->is_character()) err_signal(err::domain);
    if (value->rank() > 1) err_signal(err::rank);
    return pock_to_u16(value.get());
}

std::u16string checked_type(held value) { return net_checked_type(required_text(value)); }

const modifier_row& net_keyword_row(held keyword, std::span<const modifier_row> table) {
    const std::u16string text = required_text(keyword);
    // Case is ignored: "public" finds the row of Public. The row returned is part of the table
    // that was passed, so the table has to outlive it.
    const auto row =
        std::ranges::find_if(table, [&](const modifier_row& r) { return rt_wcsicmp(r.keyword, text) == 0; });
    if (row == table.end()) err_signal(err::domain);
    return *row;
}

// A simple text is one keyword, a nested vector has one in each item. The flags passed in are
// where it starts, and they can exclude a keyword too.
word net_apply_keywords(const slot& keywords, std::span<const modifier_row> table, word flags) {
    const auto apply = [&](held keyword) {
        const modifier_row& row = net_keyword_row(keyword, table);
        if (flags & row.excluded_by) err_signal(err::domain);
        flags |= row.bit | row.implies;
    };
    if (!keywords->is_array()) err_signal(err::domain);
    if (keywords->rank() > 1) err_signal(err::rank);
    // Without this, an empty text would be looked up as a keyword and give DOMAIN ERROR; it means
    // that there are no modifiers.
    if (keywords->item_count() == 0) return flags;
    if (!keywords->is_nested()) apply(keywords.value);
    for (word i = 0; keywords->is_nested() && i < keywords->item_count(); ++i) apply(keywords->items()[i]);
    return flags;
}

// The vector in an item of the message that may be missing or empty: then the slot stays empty.
bool take_list(const method_call& call, word position, slot& list) {
    if (!evt_message_item(call, position, list)) return false;
    // Any empty array counts as a missing item, whatever its type, so this comes before the checks
    // for a nested vector.
    if (list->is_array() && list->item_count() == 0) return false;
    if (!list->is_array() || !list->is_nested()) err_signal(err::domain);
    if (list->rank() != 1) err_signal(err::rank);
    return true;
}

net_parameter net_describe_parameter(held given) { // type, name, modifiers; the type alone will do
    enum : word { type, name, modifiers, most };
    if (!given->is_array()) err_signal(err::domain);
    // 'Int32' alone gives a parameter without a name. In 'Int32' 'x' 'Out', the type comes first,
    // then the name, then the modifiers.
    if (given->is_character()) return {.name = {}, .type = checked_type(given)};
    if (given->rank() != 1) err_signal(err::rank);
    if (!given->is_nested()) err_signal(err::domain);
    if (given->item_count() > most) err_signal(err::length);
    const temp_entry list{pock_share(given)};
    net_parameter parameter;
    parameter.type = checked_type(list->items()[type]);
    if (list->item_count() > name) parameter.name = required_text(list->items()[name]);
    // The modifiers are added to passed_in: Out alone gives both passed_in and passed_out.
    if (list->item_count() > modifiers)
        parameter.passing =
            net_apply_keywords(temp_entry{pock_share(list->items()[modifiers])}, parameter_modifiers, passed_in);
    return parameter;
}

held parameter_table(const std::vector<net_parameter>& parameters) { // as a signature_record has it
    if (parameters.empty()) return {};
    constexpr word columns = 3;
    const word shape[] = {parameters.size(), columns};
    temp_entry table;
    pock_new_shaped(table, element_type::nested, std::size(shape), shape);
    word next = 0;
    // The value is made before items() is asked for the address, so making it can't leave an
    // outdated address behind. The cells are filled row by row: the second parameter begins at
    // item 3.
    const auto add = [&](held made) { table->items()[next++] = made; };
    for (const net_parameter& each : parameters) {
        add(pock_from_wstr(each.name));
        add(pock_from_wstr(each.type));
        add(pock_from_int(std::int32_t(each.passing)));
    }
    return table.give();
}

// Counted on from 3, the modifiers are item 4, the result 5, the parameters 6 and the kind 7 of
// the message.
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

// 'PropGet' 'Area' adds property_get to the flags and gives the property Area. Without this item
// the flags stay as they are, and the function is a plain method.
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

// The whole message is read and checked before net_define is called. An unknown keyword or type
// therefore leaves the function with the description that it had.
void net_set_method_info(method_call& call) {
    const std::u16string name = name_in(call);
    const temp_entry function{pock_share(function_named(name))};
    if (evt_message_length(call) > kind_at) err_signal(err::domain);
    temp_entry modifiers, result, parameters;
    const word flags =
        evt_message_item(call, modifiers_at, modifiers) ? net_apply_keywords(modifiers, method_modifiers, 0) : 0;
    std::u16string type;
    if (evt_message_item(call, result_type, result)) type = checked_type(result.value);
    std::vector<net_parameter> described;
    if (take_list(call, parameters_at, parameters))
        for (word i = 0; i < parameters->item_count(); ++i)
            described.push_back(net_describe_parameter(parameters->items()[i]));
    const member_role role = net_role(call, flags);
    net_define(function, {role.flags, role.property, type, std::move(described)});
}

// Replaces all that was attached to the function before; nothing of an earlier definition is
// merged in. Empty texts and an empty list of parameters are stored as missing values.
void net_define(const slot& function, const net_definition& definition) {
    const auto text_or_nothing = [](const std::u16string& text) {
        return text.empty() ? held{} : pock_from_wstr(text);
    };
    temp_entry table{parameter_table(definition.parameters)}, type_name{text_or_nothing(definition.result)};
    temp_entry property{text_or_nothing(definition.property)};
    const temp_entry signature{oo_new_record<signature_record>()};
    signature.value.as<signature_record>()->result_type = type_name.give();
    signature.value.as<signature_record>()->parameters = table.give();
    temp_entry attributes{oo_new_record<member_attributes>()};
    // The texts, the table and the signature all exist by now: no new record is made while this
    // pointer is in use.
    const auto made = attributes.value.as<member_attributes>();
    made->signatures = pock_share(signature.value);
    made->implemented = property.give();
    made->flags = definition.flags | declared_from_outside;
    // After the swap the slot holds the old attributes, and releases them at the end of the
    // function.
    std::swap(function.value.as<function_object>()->attached, attributes.value);
}

namespace {

std::u16string text_of(held given) { return given ? pock_to_u16(given.get()) : std::u16string(); }

std::vector<net_parameter> parameters_of(const signature_record* signature) {
    const held table = signature ? signature->parameters : held{};
    std::vector<net_parameter> parameters;
    for (word i = 0; table && i < table->shape()[0]; ++i) parameters.push_back(net_parameter_in(table, i));
    return parameters;
}

} // namespace

// Row 2 of a table with three columns begins at item 6. A table with only two columns has no
// flags, and the parameter keeps its default.
net_parameter net_parameter_in(held table, word row) {
    enum : word { name, type, passing };
    const word columns = table->shape()[1];
    const held* const cells = table->items() + row * columns;
    net_parameter parameter{text_of(cells[name]), text_of(cells[type])};
    if (columns > passing) parameter.passing = std::int32_t(pock_item_int(cells[passing].get(), 0, passed_in));
    // "Int32&" becomes the type "Int32" with modified set, the same as the keyword Modify gives.
    if (parameter.type.ends_with(u'&')) { // how a script writes it
        parameter.type.pop_back();
        parameter.passing |= modified;
    }
    return parameter;
}

// A function without attributes gives an empty definition, so callers can't tell it from one that
// declares nothing.
net_definition net_definition_of(held function) {
    const member_attributes* const attributes = oo_attributes(function);
    if (!attributes) return {};
    // Only with an accessor is the text in `implemented` the name of a property; with other
    // functions it is left out.
    const bool is_accessor = attributes->flags & all_accessors;
    const auto signature = attributes->signatures.as<signature_record>();
    return {.flags = attributes->flags,
            .property = is_accessor ? text_of(attributes->implemented) : u"",
            .result = signature ? text_of(signature->result_type) : u"",
            .parameters = parameters_of(signature)};
}

net_definition net_event_definition(const event_cell* event) {
    const held signature = event->signature;
    return {.parameters = parameters_of(signature ? signature.as<signature_record>() : nullptr)};
}

// Builds the right argument that oo_set_event_info expects and calls it in the space of the
// object: two empty texts, the event's name, and a pair of name and type for each parameter. The
// guard leads back afterwards.
void net_declare_event(object_number net_type, const std::u16string& name,
                       const std::vector<net_parameter>& parameters) {
    const auto pair = [&](word i) {
        const std::u16string both[] = {parameters[i].name, parameters[i].type};
        return pock_from_texts(both);
    };
    const space_guard back;
    ns_switch_to_space(gui_object_space(net_type));
    reg.right.set(pock_strand([] { return pock_empty_text(); }, [] { return pock_empty_text(); },
                              [&] { return pock_from_wstr(name); },
                              [&] { return pock_vector_of(parameters.size(), pair); }));
    static_cast<void>(oo_set_event_info()); // runs no APL code
}

void net_get_method_info(method_call& call) {
    const net_definition known = net_definition_of(function_named(name_in(call)));
    // One of these two always comes first; a function that isn't shared is shown as Virtual even
    // if no keyword said so.
    std::vector<std::u16string> modifiers{known.flags & shared ? u"Static" : u"Virtual"};
    for (const modifier_row& row : method_modifiers)
        if (known.flags & row.bit & ~word(shared | instance)) modifiers.emplace_back(row.keyword);
    const auto texts = [](std::u16string one, std::u16string other) {
        const std::u16string both[] = {std::move(one), std::move(other)};
        return pock_from_texts(both);
    };
    const auto parameter = [&](word i) { return texts(known.parameters[i].name, known.parameters[i].type); };
    std::u16string kind = u"Method";
    if (known.flags & property_get) kind = u"PropGet";
    if (known.flags & property_set) kind = u"PropSet";
    call.answer(pock_strand([&] { return pock_from_texts(modifiers); }, [&] { return pock_from_wstr(known.result); },
                            [&] { return pock_vector_of(known.parameters.size(), parameter); },
                            [&] { return texts(kind, known.property); }));
}

std::u16string net_checked_type(std::u16string name) {
    // An empty name passes unchecked and means that no type is given. The number that
    // net_require_type returns isn't needed: it is called for its DOMAIN ERROR when .NET doesn't
    // have the type either.
    if (!name.empty() && !net_is_type(name)) net_require_type(name);
    return name;
}

// Kept with the object: each as its name, its type and its flags.
constexpr auto fields_of_type = prop::code(kept::first_private);

std::vector<net_field> net_declared_fields(object_number net_type) {
    enum : word { name, type, flags };
    const held all = gui_stored(net_type, fields_of_type);
    std::vector<net_field> fields;
    // An object for which nothing was stored has no fields, which isn't an error.
    for (word i = 0; all && i < all->item_count(); ++i) {
        const held field = all->items()[i];
        const auto text = [&](word at) { return pock_to_u16(field->items()[at].get()); };
        fields.push_back({text(name), text(type), word(pock_item_int(field->items()[flags].get(), 0, 0))});
    }
    return fields;
}

bool net_declares_field(object_number object, std::u16string_view name) {
    // This has to be asked first: only with a NetType does the stored value hold fields.
    if (!gui_is(object, gui_class::net_type)) return false;
    return std::ranges::count(net_declared_fields(object), name, &net_field::name) != 0;
}

namespace {

// Writes the items in the order in which net_declared_fields reads them: name, type, flags.
void keep_fields(object_number net_type, const std::vector<net_field>& fields) {
    temp_entry all{pock_vector_of(fields.size(), [&](word i) {
        return pock_strand([&] { return pock_from_wstr(fields[i].name); },
                           [&] { return pock_from_wstr(fields[i].type); },
                           [&] { return pock_from_int(std::int32_t(fields[i].flags)); });
    })};
    gui_store(net_type, fields_of_type, all);
}

std::vector<net_field> fields_without(object_number net_type, std::u16string_view name) {
    std::vector<net_field> fields = net_declared_fields(net_type);
    std::erase_if(fields, [&](const net_field& field) { return field.name == name; });
    return fields;
}

} // namespace

// A field that is declared again loses its old entry and goes to the end of the list, so each name
// is there once.
void net_declare_field(object_number net_type, const net_field& field) {
    std::vector<net_field> fields = fields_without(net_type, field.name);
    fields.push_back(field);
    keep_fields(net_type, fields);
}

void net_forget_field(object_number net_type, std::u16string_view name) {
    keep_fields(net_type, fields_without(net_type, name));
}

void net_set_field_info(method_call& call) {
    enum : word { type_at = 5 };
    const std::u16string name = name_in(call);
    temp_entry modifiers, type;
    // The type is the last item and can't be left out: any length other than 5 gives DOMAIN ERROR.
    if (evt_message_length(call) != type_at || !ns_is_name(name)) err_signal(err::domain);
    evt_message_item(call, modifiers_at, modifiers);
    evt_message_item(call, type_at, type);
    const word flags = net_apply_keywords(modifiers, field_modifiers, 0);
    // The type is checked before anything is stored, so a wrong one leaves the list of fields
    // unchanged.
    net_declare_field(call.object, {name, checked_type(type.value), flags});
}

} // namespace zalvor
