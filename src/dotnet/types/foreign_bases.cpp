/*
 * Lets APL classes have bases and interfaces that live in .NET. net_base_class builds a space that
 * stands for such a type and ties it to the type's number; net_type_of_foreign gets that number
 * back, or finds it again by the name that the space shows. To look up a member, the code enters
 * the space of the type and resolves the symbol there against .NET, so a symbol that has a value
 * already is used as it is. What a type is like is asked of .NET at each call of describe.
 */
#include "dotnet/types/foreign_bases.h"

#include "classes/oo_core.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/calls/net_members.h"
#include "dotnet/net_domains.h"
#include "dotnet/net_names.h"
#include "dotnet/objects/net_objects.h"
#include "dotnet/types/class_types.h"
#include "dotnet/types/hosted_types.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/net_doors.h"
#include "spaces/levels.h"

#include <algorithm>

namespace zalvor {

namespace {

enum trait : std::int32_t { is_interface = 1, is_sealed = 2 }; // as HostedOperations.cs has them

struct type_description {
    std::u16string full_name;
    std::int32_t traits;
    std::u16string place; // of the class that it was made from; empty: it wasn't
};
type_description describe(word type) {
    net_message request, answer;
    net_call(clr_operation::describe_type, request.object(type), answer);
    std::u16string name = answer.next_text();
    const auto traits = std::int32_t(answer.next_number()); // no pocket moves for whoever walks over names
    // Braces evaluate from left to right, so the place is read last, as it stands in the answer.
    return {std::move(name), traits, answer.next_text()};
}

} // namespace

// A base or an interface that came with a workspace has lost its type, but not the name that it shows.
word net_type_of_foreign(const slot& base) {
    if (const word type = net_handle_of_value(base.value)) return type;
    const std::u16string shown = pock_to_u16(ns_deref_space(base.value)->display_form.get());
    // "(System.IO.Stream)" has 18 characters; the 16 from position 1 on are "System.IO.Stream".
    const std::u16string name = shown.substr(1, shown.size() - 2); // without its parentheses
    const word type = net_require_type(name);
    // Reached only with a type that was found: net_require_type has signalled DOMAIN ERROR
    // otherwise, and nothing is noted.
    net_record_place(base, {name, type});
    return type;
}

bool net_is_interface(held type) { return describe(net_handle_of_value(type)).traits & is_interface; }

// A base that has no number counts as not sealed, and .NET isn't asked.
bool net_is_sealed(held base) {
    const word type = net_handle_of_value(base);
    return type && describe(type).traits & is_sealed;
}

bool net_interface_has(held interface, std::u16string_view member) {
    if (!ns_has_flag(interface, space_record::type_path)) return false;
    net_message request, answer;
    request.object(net_type_of_foreign(temp_entry{pock_share(interface)})).text(member);
    net_call(clr_operation::has_member, request, answer);
    return answer.next_flag();
}

// Empty when the bridge can't be loaded or .NET knows no such type. Otherwise the caller gets a
// counted reference.
held net_base_class(std::u16string_view name) {
    if (!net_load_bridge_library()) return {}; // one of ours may come later
    const word type = net_find_type(std::u16string(name));
    if (!type) return {};
    const type_description known = describe(type);
    // .NET made this type from one of our classes, so the class itself is the base and needs no
    // space to stand for it.
    if (!known.place.empty()) return pock_share(net_hosted_class(known.place));
    const space_guard back;
    // The new space belongs under the root, wherever the caller is; the guard leads back.
    ns_switch_to_space(reg.root_space);
    const temp_entry made{ns_create_space(nullptr)};
    oo_give_class_info(made);
    ns_switch_to_space(made.value);
    ns_current_space()->flags |=
        known.traits & is_interface ? word(space_flag::is_interface) : word(space_flag::is_class);
    // The bracket has to go first: the last dot of "System.Collections.Generic.List[System.Int32]"
    // lies inside it and would give "Int32]". Cut before the bracket, the rest after the last dot
    // is "List".
    const std::u16string_view open = name.substr(0, name.find(u'[')); // List[Int32] goes by the name of List
    const held own_name = pock_share(sym_lookup(open.substr(open.rfind(u'.') + 1), insert::yes));
    ns_current_space()->own_name = own_name;
    temp_entry{oo_add_class_level(made, made, reg.space_variables)};
    // A name with arguments is kept as it was written; without them the full name from .NET
    // replaces it.
    net_stand_for(made, {open == name ? known.full_name : std::u16string(name), type});
    return pock_share(made.value);
}

namespace {

symtab_entry* resolved(std::u16string_view name, word handle, const std::u16string& overridden) { // null: it has none
    temp_entry entry{pock_share(sym_lookup(name, insert::yes))};
    // The order matters: a value from an earlier lookup wins, then the overridden member, and only
    // then the member under its plain name.
    const bool known =
        entry.value.as<symtab_entry>()->value ||
        (!overridden.empty() && net_resolve_member(entry, handle, overridden)) ||
        (overridden.empty() ? net_resolve_member(entry, handle) : net_resolve_member_for_heir(entry, handle));
    return known ? entry.value.as<symtab_entry>() : nullptr;
}

symtab_entry* static_member(std::u16string_view name) { // of the type that the current class derives from
    const space_record* at = ns_current_space();
    while (at && !(at->flags & space_record::type_path)) at = oo_base_class(at);
    if (!at) return nullptr;
    const temp_entry base{pock_share(at)};
    const word type = net_type_of_foreign(base);
    const space_guard back;
    ns_switch_to_space(base.value);
    return resolved(name, type, {});
}

} // namespace

// In a class the name can only be a static member. In an instance, the levels are walked up to the
// first one that stands for a type of .NET, and the member is resolved there for the instance's
// object.
symtab_entry* net_base_member(std::u16string_view given) {
    const std::u16string name(given); // which may lie in a pocket
    if (ns_has_flag(reg.current_space, space_flag::is_class)) return static_member(name);
    const word object = net_handle_of_value(reg.current_space);
    const class_level* level = object ? oo_first_level(ns_current_space()) : nullptr;
    while (level && !ns_has_flag(level->space, space_record::type_path)) level = level->next();
    if (!level) return nullptr;
    const space_guard back;
    ns_enter_place(level->place());
    return resolved(name, object, u"base." + name); // as Builder.cs calls what has been overridden
}

// "System.Int32&" is tested as "System.Int32". A composed name is a type when what it is composed
// of is one and each of its arguments is, which the recursion finds out.
bool net_is_type(std::u16string_view written) {
    const std::u16string name(written.substr(0, written.find(u'&')));
    if (net_own_type(name) || net_find_type(name)) return true;
    const std::optional<net_composition> parts = net_take_apart(name);
    return parts && net_is_type(parts->of) && std::ranges::all_of(parts->arguments, net_is_type);
}

} // namespace zalvor
