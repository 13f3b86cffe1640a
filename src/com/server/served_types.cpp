/*
 * Describes the current namespace as a library of methods, properties and events, and finds the
 * member that a number stands for. The symbols that are defined are joined with the declared
 * exports, which are read again when export_revision has changed. A member without a declared id
 * gets its place in names_ as its number when describe first meets it. So member_of can find such
 * a member only after describe or number_of has run on the same served_members.
 */
#include "com/server/served_types.h"

#include "com/server/export_refusals.h"
#include "com/types/component_files.h"
#include "gui/classes/codes/foreign_codes.h"
#include "memory/values/fsup.h"
#include "memory/values/heldlist.h"
#include "memory/values/pockutil.h"
#include "spaces/levels.h"

#include <algorithm>

namespace zalvor {

namespace {

const tlib_type any_value{.code = ZALVOR_VT_VARIANT};

} // namespace

// With the default of 16, a function that takes a right argument gets Param1, which is required,
// and Param2 to Param16, which may be left out. One without a right argument gets no parameters.
tlib_member served_undeclared(std::u16string name, std::uint32_t header_flags, int parameters) {
    tlib_member member{.name = std::move(name)};
    if (header_flags & header::result) member.result = any_value;
    if (header_flags & header::right)
        for (int i = 1; i <= parameters; ++i) {
            const std::string own = "Param" + std::to_string(i);
            member.parameters.push_back({std::u16string(own.begin(), own.end()), any_value, i > 1});
        }
    return member;
}

// The first name gets 0, the next 1. Nothing is ever taken out of names_, since that would shift
// the numbers that callers have kept.
std::int32_t served_members::entered(std::u16string_view member) {
    const auto known = std::ranges::find(names_, member);
    if (known != names_.end()) return std::int32_t(known - names_.begin());
    names_.emplace_back(member);
    return std::int32_t(names_.size() - 1);
}

const std::vector<declared_export>& served_members::declared() {
    // The exchange notes the new revision in the same step: if it goes from 4 to 5, the first call
    // reads the list again and the next finds 5 and doesn't. What known_ holds was built from the
    // old list and goes with it. Without a server the list stays empty.
    if (server_ && std::exchange(declared_at_, export_revision) != export_revision) {
        declared_ = export_declarations(server_);
        known_.clear();
    }
    return declared_;
}

bool served_members::is_seen(export_kind kind, const std::u16string& name) const {
    return name.size() <= longest_exported_name && (!server_ || export_includes(server_, kind, name));
}

// Needs the served namespace to be the current one, as it lists reg.current_table. It also has a
// lasting effect: names that are new get their numbers here.
tlib_library served_members::describe(const std::u16string& name) {
    tlib_library library;
    library.name = name;
    tlib_interface& members = library.interfaces.emplace_back();
    members.name = name + u"Disp";
    members.id = com_id_of_name(members.name);
    tlib_interface& events = library.events.emplace_back();
    events.name = name + u"Events";
    events.id = com_id_of_name(events.name);

    const std::vector<declared_export>& declared = this->declared();
    const auto add_function = [&](const symtab_entry* entry) {
        const std::u16string own(entry->text());
        if (ole_refusal_of(entry) != export_refusal::none || !is_seen(export_kind::function, own)) return;
        const declared_export* const one = export_find(declared, export_kind::function, own);
        tlib_member member =
            one ? one->member : served_undeclared(own, entry->value.as<function_object>()->header_flags());
        const std::uint32_t how = one ? one->how : std::uint32_t(ZALVOR_CALL);
        // An accessor is listed under its property's name, so the functions that get and put one
        // property share a number unless they declare ids.
        if (how != ZALVOR_CALL) member.name = one->property;
        if (!one || !one->has_id) member.id = entered(member.name);
        auto& accessors = how == ZALVOR_GET ? members.gets : members.puts;
        auto& table = how == ZALVOR_CALL ? members.methods : accessors;
        table.push_back(std::move(member));
    };
    const auto add_variable = [&](const std::u16string& own) {
        // A variable with the name of a property that has an accessor is left out, or the name
        // would be there twice.
        const bool has_accessor =
            export_find_accessor(declared, own, ZALVOR_GET) || export_find_accessor(declared, own, ZALVOR_PUT);
        if (has_accessor || !is_seen(export_kind::variable, own)) return;
        const declared_export* const one = export_find(declared, export_kind::variable, own);
        tlib_member member = one ? one->member : tlib_member{.name = own};
        if (!member.result) member.result = any_value;
        if (!one || !one->has_id) member.id = entered(own);
        members.properties.push_back(std::move(member));
    };

    std::vector<std::u16string> variables; // their numbers come behind those of all functions
    held_list entries;
    sym_list_defined(reg.current_table, entries);
    for (word i = 0; i < entries.size(); ++i) {
        const auto entry = entries[i].as<symtab_entry>();
        if (entry->classified() == name_class::function) add_function(entry);
        if (entry->classified() == name_class::variable && ole_refusal_of(entry) == export_refusal::none)
            variables.emplace_back(entry->text());
    }
    for (const std::u16string& variable : variables) add_variable(variable);
    // The count goes on over events that have their own id. If the second of three declares 7, the
    // others get 0x1000000 and 0x1000002.
    std::int32_t next = first_event_id;
    for (const declared_export& one : declared) {
        if (one.kind != export_kind::event) continue;
        events.methods.push_back(one.member);
        if (!one.has_id) events.methods.back().id = next;
        ++next;
    }
    return library;
}

// The empty name touches only the names and ids of the library and its interfaces, not the rows
// searched here. If the accessors of a property declare different ids, the one that gets is found
// first.
std::optional<std::int32_t> served_members::number_of(const std::u16string& member) {
    const tlib_library library = describe({});
    const tlib_interface& members = library.interfaces.front();
    for (const auto* const table : {&members.methods, &members.properties, &members.gets, &members.puts})
        for (const tlib_member& row : *table)
            if (row.name == member) return row.id;
    return {};
}

std::shared_ptr<const served_member> served_members::member_of(std::int32_t number, std::uint32_t how) {
    const bool puts = how & (ZALVOR_PUT | ZALVOR_PUT_OBJECT);
    declared(); // forgets what has been declared anew
    // Number 3 has key 6 for a get or a call and 7 for a put, since the two may lead to different
    // accessors. 64 bits keep the doubling from overflowing.
    const std::int64_t key = std::int64_t(number) * 2 + puts;
    if (const auto known = known_.find(key); known != known_.end()) return known->second;
    std::shared_ptr<const served_member> found = find(number, puts);
    // A miss isn't stored: the number may be given to a new name later without any change of the
    // declarations.
    if (found) known_[key] = found;
    return found;
}

// A declared id wins over a place in names_ with the same number, and the last declaration with
// that id wins over earlier ones. Whether the name is still defined isn't checked here.
std::shared_ptr<const served_member> served_members::find(std::int32_t number, bool puts) {
    const std::vector<declared_export>& declared = this->declared();
    std::u16string name;
    if (number >= 0 && std::size_t(number) < names_.size()) name = names_[std::size_t(number)];
    for (const declared_export& one : declared)
        if (one.kind != export_kind::event && one.has_id && one.member.id == number)
            name = one.property.empty() ? one.member.name : one.property;
    if (name.empty()) return {};

    const auto found = std::make_shared<served_member>(served_member{name});
    // The accessor for the direction of the call comes first, then a function, then a variable of
    // that name. Only an accessor fills `function`.
    const declared_export* about = export_find_accessor(declared, name, puts ? ZALVOR_PUT : ZALVOR_GET);
    if (about) found->function = about->member.name;
    if (!about) about = export_find(declared, export_kind::function, name);
    if (!about) about = export_find(declared, export_kind::variable, name);
    if (about) found->declared = about->member;
    // Without a server both flags keep their default, true.
    if (server_) {
        found->seen_as_function = export_includes(server_, export_kind::function, name);
        found->seen_as_variable = export_includes(server_, export_kind::variable, name);
    }
    return found;
}

// A ClassName that is empty or isn't text counts as none. The interface ids of a served object are
// derived from this text, so they change with it.
std::u16string ole_progid_text(object_number server) {
    const held given = server ? gui_stored(server, prop::class_name) : held{};
    const std::u16string name = given && given->is_character() ? pock_to_u16(given.get()) : u"";
    return std::u16string(progid_prefix) +
           (name.empty() ? ns_own_name(ns_deref_space(gui_object_space(server))) : name);
}

} // namespace zalvor
