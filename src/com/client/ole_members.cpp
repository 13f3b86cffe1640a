/*
 * Makes the members of another program's object usable as names in its namespace, and carries
 * their use back to the object. com_resolve_member gives a name a function, a property cell, an
 * event cell or a constant. Functions and property cells hold the member's number and the
 * namespace; target_of finds the client and the member's rows from these at the time of use. Reads
 * then go through get_property and writes through put_property, where the new value stands last in
 * the argument list.
 */
#include "com/client/ole_members.h"

#include "codes/messages/general_messages.h"
#include "codes/messages/object_messages.h"
#include "com/client/com_calls.h"
#include "com/client/ole_client_class.h"
#include "com/types/tlib_lookup.h"
#include "com/types/tlib_texts.h"
#include "core/doors/external.h"
#include "core/doors/external_index.h"
#include "gui/making/callers_space.h"
#include "gui/making/object_create.h"
#include "gui/making/object_members.h"
#include "gui/objects/object_names.h"
#include "memory/heap/memory1.h"
#include "memory/values/fsup.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "spaces/doors/foreign_doors.h"
#include "spaces/levels.h"

#include <unordered_set>

namespace zalvor {

namespace {

struct com_member_cell : value_cell { // its owner is the object's namespace
    word member;                      // 6  its number
};
// The member's number is also known by its place in words, cell_word::member, so a field put
// before it breaks the build here.
static_assert(offsetof(com_member_cell, member) == cell_word::member * sizeof(word));

struct com_method : external_function {
    held space;  // 5  whose method
    held unused; // 6  a pocket for the heap, so the number, which may be any, stands behind it
    word member; // 7
};

// com_member_names puts this in front of event names and resolve_described takes it off again, so
// both have to use the same text.
constexpr std::u16string_view event_prefix = u"on";

void enter(const slot& name, held value, name_class as) {
    const auto entry = name.value.as<symtab_entry>();
    entry->value = value;
    entry->classify(as);
}

// The owner is whatever namespace is current, so the object's own has to be current while its
// names are resolved.
held new_cell(unsigned subtype, std::int32_t member) {
    const auto cell = exec_new_cell<com_member_cell>(subtype);
    cell->owner = pock_share(ns_current_space()->reference);
    cell->member = word(member);
    return cell;
}

// The mask drops the vector bit: a vector of coclass, 0x1108, becomes 0x108 and counts as an
// object too. A VARIANT counts because it may hold one.
bool gives_object(const tlib_member& row) {
    const std::uint16_t code = row.result ? row.result->code & vt::base : 0;
    return code == ZALVOR_VT_DISPATCH || code == ZALVOR_VT_UNKNOWN || code == ZALVOR_VT_VARIANT || code == vt::coclass;
}

// An object that a method gives may get a name, the left argument. A property's new value stands there too.
std::uint32_t tlib_member_ref_flags(const tlib_found& member) {
    using namespace header;
    const tlib_member& row = *member.any();
    const bool has_parameters = !row.parameters.empty();
    const auto writes_back = [](const tlib_parameter& one) { return one.type.code & ZALVOR_VT_BYREF; };
    const bool answers =
        (row.result && row.result->code != ZALVOR_VT_VOID) || std::ranges::any_of(row.parameters, writes_back);
    std::uint32_t flags = valid;
    if (has_parameters) flags |= right;
    // A left argument needs a right one beside it, so a method without parameters takes neither,
    // even if it gives an object.
    if (has_parameters && (gives_object(row) || member.put || member.object_put)) flags |= left | left_optional;
    if (answers) flags |= result;
    return flags;
}

// The flags are fixed when the name is resolved, whereas ole_method_call looks up the rows anew.
// Name and space are shared, so the function holds references of its own.
held new_method(const slot& name, std::int32_t member, std::uint32_t flags) {
    const auto function = pock_new_object<com_method>(external_function::type_word(external_kind::com, flags));
    function->name = pock_share(name.value);
    function->space = pock_share(ns_current_space()->reference);
    function->member = word(member);
    return function;
}

// For members that aren't methods. One with a row in `property` counts as having no keys.
// Otherwise the first parameter decides: keys are needed if it is a key and isn't optional.
bool needs_keys(const tlib_found& member) {
    if (member.property) return false;
    const tlib_member* row = member.put ? member.put : member.object_put;
    if (member.get) row = member.get;
    // A put row counts the new value among its parameters: (index, value) has 2 > 1 and so a key,
    // (value) alone has 1 and none. In a get row the parameters are keys, so one is enough.
    const std::size_t value = member.get ? 0 : 1;
    return row->parameters.size() > value && !row->parameters.front().optional;
}

// Borrows the client, so it mustn't outlive it; it is made for one access and not stored.
struct com_target { // of a cell or method
    object_number client;
    const ole_client& of;
    std::int32_t id;
    tlib_found rows;
};
com_target target_of(held space, std::int32_t id) { // VALUE ERROR: the object has gone
    const object_number client = pock_object_handle_of(space);
    const ole_client* const of = ole_client_of(client);
    if (!of || !of->object) err_signal(err::value);
    // Without an interface the rows are empty, which isn't an error: the number alone is enough to
    // ask the object.
    return {client, *of, id, of->interface ? tlib_lookup_member(*of->interface, id) : tlib_found{}};
}
com_target target_of(const slot& cell) {
    const auto member = cell.value.as<com_member_cell>();
    return target_of(member->owner, std::int32_t(member->member));
}

// The result may be empty, for a member that gives nothing: get_property makes that a VALUE ERROR,
// ole_method_call hands it on.
held answer_of(const com_target& target, const com_member_desc& member, const slot& arguments) {
    temp_entry result;
    if (const com_outcome outcome = com_invoke_member(target.client, target.of, member, arguments, result);
        !outcome.succeeded)
        outcome.signal();
    return result.give();
}

held list_of(held owned) {
    temp_entry item{owned}, list{pock_new(element_type::nested, 1, 1)};
    *list->items() = item.give();
    return list.give();
}

held get_property(const com_target& target, const slot& keys) {
    const tlib_found& rows = target.rows;
    // A property row goes before a get, and a get before a method. A member that has rows but none
    // of these can't be read: DOMAIN ERROR. Without rows the number alone is asked for, as a
    // property.
    const tlib_member* row = rows.get ? rows.get : rows.method;
    if (rows.property) row = rows.property;
    if (rows && !row) err_signal(err::domain);
    const bool is_method = row && row == rows.method;
    temp_entry value{answer_of(target, {target.id, is_method ? ZALVOR_CALL : ZALVOR_GET, row}, keys)};
    if (!value) err_signal(err::value);
    return value.give();
}

// The arguments end with the new value. An object is handed over as such where the property can take one; the number 0
// stands for no object.
void put_property(const com_target& target, const slot& arguments) {
    const tlib_found& rows = target.rows;
    const held value = arguments->items()[arguments->item_count() - 1];
    const bool is_object = ns_is_reference(value) || (value->is_simple_scalar() && value->is_numeric() &&
                                                      pock_item_float(value.get(), 0, 1) == 0);
    // If the property refuses the value as an object, that outcome is dropped and the plain put
    // below is tried, so it is the second error which the user sees. The number 0, for instance,
    // goes first as no object and then as a number.
    if (!rows.property && rows.object_put && is_object) {
        temp_entry none;
        if (com_invoke_member(target.client, target.of, {target.id, ZALVOR_PUT_OBJECT, rows.object_put}, arguments,
                              none)
                .succeeded)
            return;
    }
    const tlib_member* const row = rows.property ? rows.property : rows.put;
    if (rows && !row) err_signal(err::domain, why::cannot_set_readonly_property);
    const temp_entry nothing{answer_of(target, {target.id, ZALVOR_PUT, row}, arguments)};
}

// The default member of an object, or the member that a cell stands for, where it takes keys.
std::optional<com_target> target_with_keys(const slot& of) {
    if (!of.is_pocket()) return {};
    if (exec_is_cell(of.value) && of->subtype() == indirect::com_keyed) return target_of(of);
    constexpr std::int32_t default_member = 0;
    // This comes first since it finds the object of a client that came from a file; target_of
    // signals a VALUE ERROR where there is none.
    if (!ole_ready_client(of)) return {};
    const com_target target = target_of(of.value, default_member);
    return target.rows && tlib_is_callable(target.rows) ? std::optional(target) : std::nullopt;
}

bool resolve_described(const slot& name, object_number object, ole_client& client, const std::u16string& text) {
    if (const tlib_found rows = client.interface ? tlib_lookup_member(*client.interface, text) : tlib_found{}) {
        const std::int32_t id = rows.any()->id;
        if (rows.method)
            enter(name, new_method(name, id, tlib_member_ref_flags(rows)), name_class::method);
        else
            enter(name, new_cell(needs_keys(rows) ? indirect::com_keyed : indirect::com_property, id),
                  name_class::property);
        return true;
    }
    if (!text.starts_with(event_prefix)) return false;
    // For "onClick" the event "Click" is looked up; 0 means that there is no such event. Described
    // members come first, so one called "onClick" hides the event.
    const std::int32_t event = com_event_number(object, text.substr(event_prefix.size()));
    if (!event) return false;
    client.sinks.connect_all(object);
    enter(name, gui_make_event_cell(gui_event::number(event)), name_class::property);
    return true;
}

// The constants of the types' enumerations, and each of these as the table of its own.
bool resolve_constant(const slot& name, const ole_client& client, std::u16string_view text) {
    if (!client.types) return false;
    const auto enter_value = [&](unsigned subtype, held owned) {
        temp_entry value{owned};
        const held cell = new_cell(subtype, 0);
        cell.as<com_member_cell>()->value = value.give();
        enter(name, cell, name_class::property);
        return true;
    };
    // The constants of all the enumerations are tried before the enumerations' own names, so a
    // constant wins over an enumeration of the same name; among equal constants the first
    // enumeration wins.
    for (const tlib_enum& one : client.types->enums)
        if (const tlib_constant* const constant = tlib_lookup_enum_constant(one, text))
            return enter_value(indirect::com_constant, pock_from_float(constant->value));
    for (const tlib_enum& one : client.types->enums)
        if (one.name == text) return enter_value(indirect::com_enum, tlib_enum_matrix(one));
    return false;
}

} // namespace

// What the types lack may have come since they were read; or else the object may know it without describing it.
bool com_resolve_member(slot& name) {
    const object_number object = pock_object_handle_of(reg.current_space);
    ole_client* const client = ole_client_of(object);
    if (!client || !client->has_object(object)) return false;
    const std::u16string text(name.value.as<symtab_entry>()->text());
    if (resolve_described(name, object, *client, text)) return true;
    // A readable property of the class itself stops the search here, so neither newly read types
    // nor constants nor the object's own answer can take its name. Members already described came
    // before it.
    if (gui_find_property(text, settings_of(object).class_code, access_bit::readable)) return false;
    if (client->read_types(object) && resolve_described(name, object, *client, text)) return true;
    if (resolve_constant(name, *client, text)) return true;

    std::int32_t id = 0;
    // A reference of its own keeps the object alive during `find`, which runs the other program's
    // code, even if client->object is replaced meanwhile.
    const com_object asked = client->object;
    const std::int32_t status = asked->find(asked.get(), utf8_from_utf16(text).c_str(), &id);
    ws_meet_interrupt();
    if (status < 0) return false;
    using namespace header;
    // The object gives a number and doesn't tell a method from a property, so the name becomes a
    // function with both arguments allowed; ole_method_call then asks with call and get together.
    enter(name, new_method(name, id, valid | right | left | left_optional | result), name_class::method);
    return true;
}

void com_find_object() {
    const object_number object = pock_object_handle_of(reg.current_space);
    if (ole_client* const client = ole_client_of(object)) client->has_object(object);
}

std::vector<std::u16string> com_member_names(member_kind kind) {
    const ole_client* const client = ole_client_of(reg.current_space);
    return client ? ole_member_names(*client, kind, event_prefix) : std::vector<std::u16string>();
}

std::vector<std::u16string> ole_member_names(const ole_client& client, member_kind kind,
                                             std::u16string_view before_events) {
    std::vector<std::u16string> names;
    std::unordered_set<std::u16string> known;
    // Events need the interface too, though their names come from `types`.
    if (!client.interface) return names;
    const auto add = [&](const std::vector<tlib_member>& table, std::u16string_view prefix = u"") {
        for (const tlib_member& row : table) {
            std::u16string name = std::u16string(prefix) + row.name;
            // A property with both a get and a put row stands in two tables and is listed once, at
            // the place of the first.
            if (known.insert(name).second) names.push_back(std::move(name));
        }
    };
    const tlib_interface& of = *client.interface;
    if (kind == member_kind::method) add(of.methods);
    if (kind == member_kind::property)
        for (const auto* const table : {&of.properties, &of.gets, &of.puts, &of.object_puts}) add(*table);
    if (kind == member_kind::event && client.types)
        for (const tlib_interface& events : client.types->events) add(events.methods, before_events);
    return names;
}

held ole_property_value(slot& cell) {
    const temp_entry no_keys{com_no_arguments()};
    return get_property(target_of(cell), no_keys);
}

action ole_property_set_cell() {
    const temp_entry arguments{list_of(pock_share(reg.right.value))};
    const in_callers_space names(below_assignment());
    put_property(target_of(reg.left), arguments);
    return action::act_none;
}

void ocx_set_property(object_number client, std::u16string_view name, held value) {
    const temp_entry arguments{list_of(pock_share(value))};
    const ole_client* const of = ole_client_of(client);
    const tlib_found rows =
        of && of->interface ? tlib_lookup_member(*of->interface, std::u16string(name)) : tlib_found{};
    // A method can't be set. A missing client ends here too, as its rows are empty, so `of` isn't
    // null in the next line.
    if (!rows || rows.method) err_signal(err::domain, why::undefined_name, std::u16string(name));
    put_property({client, *of, rows.any()->id, rows}, arguments);
}

action ole_method_call() {
    const auto method = reg.function.as<com_method>();
    const com_target target = target_of(method->space, std::int32_t(method->member));
    const tlib_found& rows = target.rows;
    // What a left argument means depends on the rows as they are now: with a method it is the name
    // for the object given; otherwise, also without rows, it is the new value of a property.
    const bool has_left = reg.left && !rows.method;
    // Checked before the call, so that a bad name is refused before the object has done anything.
    if (reg.left && rows.method) gui_check_object_name(reg.left.value); // of the object that it gives
    const bool is_plain = !reg.left && reg.right && reg.right->is_array() && reg.right->is_simple_scalar();
    temp_entry arguments{is_plain ? pock_share(reg.right.value)
                                  : com_argument_list(reg.right, rows.any())}; // by the object's ⎕WX, still current
    const in_callers_space names(si_top());
    if (has_left) { // the new value of a property
        // Keys 2 3 with the left argument 10 become 2 3 10, the order that put_property expects.
        temp_entry longer{pock_new(element_type::nested, 1, arguments->item_count() + 1)};
        const word count = arguments->item_count();
        for (word i = 0; i < count; ++i) longer->items()[i] = pock_share(arguments->items()[i]);
        longer->items()[count] = pock_share(reg.left.value);
        put_property(target, longer);
        return action::act_none;
    }
    constexpr std::uint32_t call_or_get = ZALVOR_CALL | ZALVOR_GET;
    temp_entry result{
        answer_of(target, {target.id, rows ? std::uint32_t(ZALVOR_CALL) : call_or_get, rows.method}, arguments)};
    if (reg.left && ns_is_space(result.value)) gui_name_object(result);
    reg.result.set(result.give());
    return action::act_none;
}

// The right argument is a message: item 1 is the member's name and the arguments follow, so 4
// items leave 4 - 2 = 2 arguments, and 2 items leave none.
action com_invoke_by_name(object_number object) {
    constexpr word name_item = 1, first_argument = 2;
    if (reg.right->rank() != 1) err_signal(err::rank);
    if (reg.right->item_count() < first_argument) err_signal(err::length);
    ole_client* const client = ole_client_of(object);
    if (!client || !client->has_object(object) || !client->interface) err_signal(err::domain);
    const held name = reg.right->items()[name_item];
    if (!name->is_array() || !name->is_character()) err_signal(err::domain);
    const tlib_found rows = tlib_lookup_member(*client->interface, pock_to_u16(name.get()), letter_case::ignored);
    if (!rows) err_signal(err::domain);

    temp_entry message{pock_share(reg.right.value)};
    temp_entry arguments{pock_vector_of(message->item_count() - first_argument,
                                        [&](word i) { return pock_share(message->items()[first_argument + i]); })};
    const com_target target{object, *client, rows.any()->id, rows};
    // A member with a get row is read even when arguments are given, as they are its keys. One
    // with a row in `property` is read without arguments and set with them.
    if (rows.method)
        reg.result.set(answer_of(target, {target.id, ZALVOR_CALL, rows.method}, arguments));
    else if (rows.get || (rows.property && arguments->item_count() == 0))
        reg.result.set(get_property(target, arguments));
    else
        put_property(target, arguments);
    return action::act_none;
}

bool ole_default_value(slot& value) {
    constexpr std::int32_t default_member = 0;
    const ole_client* const client = ole_ready_client(value);
    // The object is tested here because target_of would signal a VALUE ERROR for one that has
    // gone, where the value is to stay as it is.
    if (!client || !client->object) return false;
    const com_target target = target_of(value.value, default_member);
    if (!target.rows || tlib_is_callable(target.rows)) return false;
    const temp_entry no_keys{com_no_arguments()};
    // The value is fetched before it takes the object's place, so an error in the call leaves the
    // object there.
    value.set(get_property(target, no_keys));
    return true;
}

bool ole_indexed_property(const slot& of, const slot& keys) {
    const std::optional<com_target> target = target_with_keys(of);
    if (!target) return false;
    reg.result.set(idx_index_external(keys, [&](slot& arguments) { return get_property(*target, arguments); }));
    return true;
}

bool ole_set_indexed_property(const slot& of, const slot& keys, const slot& value) {
    const std::optional<com_target> target = target_with_keys(of);
    if (!target) return false;
    // These lists have to end with the new value, as put_property takes the last item for that.
    idx_assign_external(keys, value, [&](slot& arguments) { put_property(*target, arguments); });
    return true;
}

} // namespace zalvor
