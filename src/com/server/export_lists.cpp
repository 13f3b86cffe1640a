/*
 * Keeps the exports of a server in its stored properties: a list or a single number for functions,
 * the same for variables, and private rows that say how names are declared. export_method takes a
 * declaration from a call and has it checked and stored as a row, which also puts the name on its
 * list; export_declarations turns the rows back into members. The revision is counted up with each
 * stored declaration.
 */
#include "com/server/export_lists.h"

#include "codes/err.h"
#include "com/types/declared_members.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr auto declarations = prop::code(kept::first_private);

// A declaration is (name types (kind how context id) property).
namespace part {
enum : word { name, types, numbers, property };
}
namespace number {
// Places in a stored row, which export_method fills in this same order. Changing the order would
// make rows stored before mean something else.
enum : word { kind, how, context, id };
}
// Stored like a real number, so an id of -1 can't be told from none.
constexpr std::int32_t not_given = -1;

// Whatever isn't a function gets the list of variables, so events must be sorted out before.
prop::code list_of(export_kind kind) {
    return kind == export_kind::function ? prop::exported_fns : prop::exported_vars;
}

// False for null and for a plain number, which speaks for all names at once.
bool is_list(held value) { return value && value->is_array() && value->is_nested(); }

bool names_include(held names, std::u16string_view name) {
    return std::ranges::any_of(std::span(names->items(), names->item_count()),
                               [&](held item) { return item->is_character() && pock_to_u16(item.get()) == name; });
}

// A member that is declared is exported, whatever was not before.
void add_to_list(object_number server, export_kind kind, const std::u16string& name) {
    if (kind == export_kind::event || export_includes(server, kind, name)) return;
    temp_entry before{export_list_value(server, kind)};
    // After a 0, which exported nothing, the count is 0 and the new list has only this name. A
    // list of F becomes F, G: item 0 is shared, item 1 is made from the name.
    const word count = is_list(before.value) ? before->item_count() : 0;
    temp_entry names{pock_vector_of(
        count + 1, [&](word i) { return i < count ? pock_share(before->items()[i]) : pock_from_wstr(name); })};
    gui_store(server, list_of(kind), names);
}

void declare(object_number server, const std::u16string& name, slot& types, std::span<const std::int32_t> numbers,
             const std::u16string& property) {
    // Comes before anything is stored, so that refused types leave the old declaration as it was.
    ocx_parse_member_info(name, types); // refuses what makes no sense
    const auto kind = numbers[number::kind];
    temp_entry row{pock_strand([&] { return pock_from_wstr(name); }, [&] { return pock_share(types.value); },
                               [&] { return pock_from_vector(element_type::int32, numbers.data(), numbers.size()); },
                               [&] { return pock_from_wstr(property); })};
    const temp_entry before{pock_share(gui_stored(server, declarations))};
    std::vector<word> kept;
    // A name may be declared once for each kind, so both must match for a row to be replaced. If
    // row 1 of three matches, 0 and 2 are kept, and the new value has 3 rows with the new one
    // last.
    for (word i = 0; before && i < before->item_count(); ++i) {
        const held* const parts = before->items()[i]->items();
        const bool same = pock_to_u16(parts[part::name].get()) == name &&
                          pock_item_int(parts[part::numbers].get(), number::kind, not_given) == kind;
        if (!same) kept.push_back(i);
    }
    temp_entry all{pock_vector_of(kept.size() + 1, [&](word i) {
        return i < kept.size() ? pock_share(before->items()[kept[i]]) : pock_share(row.value);
    })};
    gui_store(server, declarations, all);
    ++export_revision;
    add_to_list(server, export_kind(kind), name);
}

} // namespace

std::vector<declared_export> export_declarations(object_number server) {
    // Holds a reference of its own, so the rows last while they are parsed. Without declarations
    // the result is empty.
    const temp_entry rows{pock_share(gui_stored(server, declarations))};
    std::vector<declared_export> all;
    for (word i = 0; rows && i < rows->item_count(); ++i) {
        const held* const parts = rows->items()[i]->items();
        const auto number_at = [&](word n) { return pock_item_int(parts[part::numbers].get(), n, not_given); };
        temp_entry types{pock_share(parts[part::types])};
        declared_export one{.kind = export_kind(number_at(number::kind)),
                            .member = ocx_parse_member_info(pock_to_u16(parts[part::name].get()), types),
                            .how = std::uint32_t(number_at(number::how)),
                            .property = pock_to_u16(parts[part::property].get()),
                            .has_id = number_at(number::id) != not_given};
        // May be -1, so `has_id` has to be asked first. A help context that isn't given becomes 0
        // instead.
        one.member.id = number_at(number::id);
        one.member.help_context = std::uint32_t(std::max(number_at(number::context), 0));
        all.push_back(std::move(one));
    }
    return all;
}

// The result points into `all` and holds only as long as that vector lives unchanged.
const declared_export* export_find(const std::vector<declared_export>& all, export_kind kind,
                                   std::u16string_view name) {
    for (const declared_export& one : all)
        if (one.kind == kind && one.member.name == name) return &one;
    return nullptr;
}

const declared_export* export_find_accessor(const std::vector<declared_export>& all, std::u16string_view property,
                                            std::uint32_t how) {
    // Looks for the function that serves a property in just this way, whatever the function itself
    // is called.
    for (const declared_export& one : all)
        if (one.kind == export_kind::function && one.how == how && one.property == property) return &one;
    return nullptr;
}

bool export_includes(object_number server, export_kind kind, std::u16string_view name) {
    const held list = gui_stored(server, list_of(kind));
    if (is_list(list)) return names_include(list, name);
    // Without a list, 0 exports nothing and any other number everything. The fallback is 1, as in
    // export_list_value: a server that has set nothing exports all its names.
    return pock_item_int(list.get(), 0, 1) != 0;
}

held export_list_value(object_number server, export_kind kind) {
    const held list = gui_stored(server, list_of(kind));
    return list ? pock_share(list) : pock_bool_one();
}

bool export_method(method_call& call) {
    const auto number_at = [&](word item, std::int32_t otherwise) {
        return evt_message_strict_int(call, item, otherwise);
    };
    const bool is_function = call.number == gui_event::set_fn_info;
    const bool is_variable = call.number == gui_event::set_var_info;
    // Tells the caller that the method isn't one of these three; nothing has been read or changed
    // by then.
    if (!is_function && !is_variable && call.number != gui_event::set_event_info) return false;

    // Items 3 to 8 of the call. Item 6 is how a function is called, but the id of a variable or an
    // event; a function has its property at 7 and its id at 8.
    enum : word { name_item = 3, types_item, context_item, how_or_id_item, property_item, id_item };
    const std::u16string name = utf16_from_utf32(evt_message_required_text(call, name_item));
    temp_entry types;
    // Types may be left out and are then an empty text; the name may not.
    if (!evt_message_item(call, types_item, types)) types.set(pock_empty_text());
    export_kind kind = is_variable ? export_kind::variable : export_kind::event;
    if (is_function) kind = export_kind::function;
    const std::int32_t numbers[] = {
        std::int32_t(kind), is_function ? number_at(how_or_id_item, ZALVOR_CALL) : std::int32_t(ZALVOR_CALL),
        number_at(context_item, not_given), number_at(is_function ? word(id_item) : word(how_or_id_item), not_given)};
    const std::u32string property = is_function ? evt_message_text(call, property_item).value_or(U"") : U"";
    declare(call.object, name, types, numbers, utf16_from_utf32(property));
    return true;
}

} // namespace zalvor
