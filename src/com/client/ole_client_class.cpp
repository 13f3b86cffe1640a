/*
 * Gives the OLEClient class its behaviour: how a client gets its object, learns its members and
 * answers for its properties and methods. An object comes from another object's call, from a
 * search by class, or from the client that this one copies; in each case take stores it and
 * read_types then settles the library and interface. Declarations by APL code are laid over what
 * the object describes. A client that has no object yet looks for it when has_object is called.
 * Event sinks are connected once there is an object and the client has bindings.
 */
#include "com/client/ole_client_class.h"

#include "codes/messages/object_messages.h"
#include "com/client/browsing.h"
#include "com/client/help_files.h"
#include "com/client/last_error.h"
#include "com/client/member_info.h"
#include "com/client/ole_binding.h"
#include "com/client/ole_members.h"
#include "com/ole_objects.h"
#include "com/types/export_lists.h"
#include "com/types/library_methods.h"
#include "com/types/loaded_libraries.h"
#include "com/types/tlib_lookup.h"
#include "com/types/tlib_texts.h"
#include "com/types/type_reader.h"
#include "core/errors/qem.h"
#include "core/errors/status_output.h"
#include "gui/classes/class_lists.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/events/methods.h"
#include "gui/making/object_create.h"
#include "gui/making/object_members.h"
#include "gui/objects/object_names.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "platform/process.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"
#include "spaces/doors/foreign_doors.h"
#include "spaces/doors/member_doors.h"
#include "spaces/levels.h"
#include "spaces/space.h"

#include <unordered_set>

namespace zalvor {

namespace {

// Passes an object through gui_make_unnamed_object, which has no parameter for it, to create.
struct wrapped_object { // that another one gave
    com_object object;
    const tlib_type* declared;
};
wrapped_object* being_wrapped = nullptr; // else ⎕WC makes the OLEClient, and finds its object

// A copy of the namespace gets the object of its original, which it finds by number and serial number.
constexpr auto original = prop::code(kept::first_private + 1); // the first one is taken: see export_lists.cpp

// The serial goes with the number because a number alone could later belong to another client.
void store(object_number client) {
    const std::int64_t mark[] = {client, gui_native<ole_client>(client).serial};
    temp_entry value{pock_from_vector(element_type::int64, mark, std::size(mark))};
    gui_store(client, original, value);
}

const ole_client* original_of(object_number copy) { // null: it came from a file, or the original has gone
    // The mark is checked for its type and its two items before it is read; the number must then
    // still be a client's, and its serial must agree.
    const held mark = gui_stored(copy, original);
    if (!mark || mark->element() != element_type::int64 || mark->item_count() != 2) return nullptr;
    const auto [number, serial] = std::array{mark->data<std::int64_t>()[0], mark->data<std::int64_t>()[1]};
    const ole_client* const known = ole_client_of(object_number(number));
    return known && known->serial == serial ? known : nullptr;
}

void create(const creation& made) {
    ole_client& client = gui_native<ole_client>(made.object);
    if (made.given && being_wrapped) {
        // Moved out and not copied, so the object is handed over once and the wrapping keeps no
        // reference.
        const wrapped_object given = std::exchange(*being_wrapped, {});
        client.take(made.object, given.object, given.declared);
    } else if (made.given) {
        // An error from the search leaves create, so ⎕WC fails with it.
        client.take(made.object, ole_bind_client(made.object));
    } else if (const ole_client* const source = original_of(made.object)) {
        // Set before take, which reads the types: a browsed library goes before the object's own
        // description. A copy without an original, for instance from a file, gets nothing here,
        // and has_object searches by its class later.
        client.browsed = source->browsed;
        client.browsed_interface = source->browsed_interface;
        client.take(made.object, source->object);
    }
    // Without bindings no sink is needed yet; when the event property is changed, apply connects
    // them.
    if (client.object && gui_bindings(made.object)) client.sinks.connect_all(made.object);
}

// Returns false for other properties, as nothing is done for them here.
bool apply(const property_change& change) {
    if (change.code != prop::event) return false;
    gui_native<ole_client>(change.object).sinks.connect_all(change.object);
    return true;
}

held ocx_property_list(object_number client) { // Type, the object's own, and those of the class
    const space_guard back;
    // The members are listed from the current space, so the client's own is entered first; the
    // guard goes back at the end, also after an error.
    ns_switch_to_space(gui_object_space(client));
    std::vector<std::u16string> names{u"Type"};
    std::ranges::copy(com_member_names(member_kind::property), std::back_inserter(names));
    // Names that the object has are not repeated when the class has them as well, and neither is
    // Type.
    const std::unordered_set<std::u16string> known(names.begin(), names.end());
    for (const std::u16string_view name : gui_prop_names(settings_of(client).class_code))
        if (!known.contains(std::u16string(name))) names.emplace_back(name);
    return pock_from_texts(names);
}

held get(const property_request& request) {
    constexpr prop::code told_by_object[] = {prop::type_list, prop::prop_list, prop::method_list, prop::event_list};
    // These lists depend on the object, so one that isn't bound yet is sought first. The result is
    // ignored: if nothing is found, the lists are made from what is known without it. LastError
    // and the help file don't start a search.
    if (std::ranges::count(told_by_object, request.code) != 0)
        gui_native<ole_client>(request.object).has_object(request.object);
    switch (request.code) {
    case prop::last_error: return ocx_last_error_property(request.object);
    case prop::help_file: return pock_from_wstr(ocx_help_file_property(request.object));
    case prop::type_list: {
        const tlib_library_ref types = gui_native<ole_client>(request.object).types;
        return tlib_enum_names(types ? *types : tlib_library());
    }
    case prop::prop_list: return ocx_property_list(request.object);
    case prop::method_list:
        return pock_from_texts(ole_member_names(gui_native<ole_client>(request.object), member_kind::method));
    case prop::event_list:
        return pock_from_texts(ole_member_names(gui_native<ole_client>(request.object), member_kind::event));
    default: return {};
    }
}

// Setting member information comes first, because it changes the declarations that read_types lays
// over the description. The members already made in the namespace follow the old ones and are
// cleared, so the types must be read before that. Other calls go to each handler in turn until one
// returns true.
bool method(method_call& call) {
    ole_client& client = gui_native<ole_client>(call.object);
    if (ocx_set_member_info(call, client.types ? *client.types : tlib_library())) {
        client.read_types(call.object);
        ole_clear_members(call.object);
        return true;
    }
    return ole_sink_method(call) || ocx_info_method(call, client) || tlib_method(call) || ole_browse_method(call) ||
           ocx_help_method(call);
}

// The number of a member by which its cells and functions know it: the object's own, or else one that no object has.
std::int32_t id_of(const declared_export& declared, const com_object& object, std::int32_t position) {
    // Without an id of its own or one from the object, the third declaration (position 2) gets
    // -1000002.
    constexpr std::int32_t first_of_ours = -1000000;
    std::int32_t id = 0;
    if (declared.has_id) return declared.member.id;
    const bool is_known = object && object->find(object.get(), utf8_from_utf16(declared.member.name).c_str(), &id) >= 0;
    return is_known ? id : first_of_ours - position;
}

// What APL code has declared goes before what the object says.
std::shared_ptr<const tlib_interface> with_declared(object_number self, const com_object& object,
                                                    std::shared_ptr<const tlib_interface> described,
                                                    const tlib_library_ref& types) {
    std::vector<declared_export> declared = export_declarations(self, types ? *types : tlib_library());
    // Without declarations the description is passed on as it is. Otherwise the work is done on a
    // copy, so that the interface in the library stays unchanged.
    if (declared.empty()) return described;
    struct amended {
        tlib_library_ref types; // to which the members' types may point
        tlib_interface members;
    };
    const auto made = std::make_shared<amended>(types, described ? *described : tlib_interface());
    for (declared_export& one : declared) {
        // Declarations added in earlier rounds are found too, so the get and put of one new
        // property share an id: the get at position 0 gets -1000000, and the put at position 1
        // finds it and takes the same. An id that is already known goes before one that was
        // declared.
        const tlib_found known = tlib_lookup_member(made->members, one.member.name, letter_case::ignored);
        one.member.id = known ? known.any()->id : id_of(one, object, std::int32_t(&one - declared.data()));
        // Something without parameters that isn't a call is a value, and a value with no declared
        // type can be anything, hence VARIANT.
        const bool is_value = one.how != ZALVOR_CALL && one.member.parameters.empty();
        if (is_value && !one.member.result) one.member.result = tlib_type{.code = ZALVOR_VT_VARIANT};
        std::vector<tlib_member>& table = *tlib_table_for(made->members, one.how);
        // Within its own table a declaration replaces the row of the same name, ignoring case, or
        // else is added at the end. A declared put therefore leaves a described get in place.
        const auto same = [&](const tlib_member& row) { return rt_wcsicmp(row.name, one.member.name) == 0; };
        if (const auto row = std::ranges::find_if(table, same); row != table.end())
            *row = std::move(one.member);
        else
            table.push_back(std::move(one.member));
    }
    // The pointer leads to the members but owns the whole of `amended`, so the library lives as
    // long as the interface does.
    return {made, &made->members};
}

} // namespace

const class_routines ole_client_routines{
    .create = create,
    .store = store,
    .destroy = [](object_number object) { gui_native<ole_client>(object).sinks.disconnect_all(); },
    .get = get,
    .apply = apply,
    .method = method,
};

// Counting starts from the system time and not from 0, so that a mark saved in an earlier session
// is unlikely to match a client of this one.
std::int64_t ole_client::new_serial() {
    static std::int64_t next = os_system_time();
    return next++;
}

// Binds late, for a client that was made without an object. It is called again on each use while
// there is none, so a class that could not be found before may be found now.
bool ole_client::has_object(object_number self) {
    if (object) return true;
    const bool has_class = gui_stored(self, prop::class_name) || gui_stored(self, prop::class_id);
    if (!has_class || !gui_is(self, gui_class::ole_client)) return false; // another object gave it, or it is a control
    try {
        take(self, ole_bind_client(self));
    } catch (const apl_error& error) {
        // These two say that the object could not be had, so they become a line in the status
        // output and false. Other errors go on to the caller.
        if (error.number != err::domain && error.number != err::limit) throw;
        ide_status_printf(u"%ls: %ls", ns_full_name(ns_deref_space(gui_object_space(self))),
                          dmx_message_text(error.message, error.text));
        return false;
    }
    if (gui_bindings(self)) sinks.connect_all(self);
    return true;
}

// The object must be in place before the types are read, since read_types asks it for them.
void ole_client::take(object_number self, com_object given, const tlib_type* promised) {
    object = std::move(given);
    read_types(self, promised);
}

// Settles the types in this order: a browsed library, the object's own description, and then the
// library of the type under which another object promised it. The answer is true if the library is
// now a different one; changed declarations alone don't count.
bool ole_client::read_types(object_number self, const tlib_type* promised) {
    // A reference of its own keeps the object while its code runs and until its member ids have
    // been looked up.
    const com_object asked = object;
    told_types told;
    if (asked && !browsed) {
        const char* const description = asked->types(asked.get());
        // If an interrupt ends the call here, the types, the interface and the faults are still
        // the former ones.
        ws_meet_interrupt();
        told = description ? tlib_library_of_description(description) : told_types{{}, u"it describes no members"};
    }
    // The promise is kept as if the client browsed that library, so later readings use it again
    // without asking the object.
    if (!told.library && promised && promised->of_object) {
        browsed = tlib_owner_library(promised->of_object);
        browsed_interface = promised->of_object->name;
    }
    if (browsed) told.faults.clear();
    // The same faults are recorded only once in a row, so that reading the types again doesn't
    // overwrite a newer LastError.
    if (!told.faults.empty() && told.faults != faults) ocx_record_wrong_types(self, told.faults);
    faults = told.faults;
    const tlib_library_ref before = std::exchange(types, browsed ? browsed : told.library);
    // Stays null if the browsed library lacks the interface or the object's library has none. The
    // first interface in a library is taken as the object's own.
    const tlib_interface* described = nullptr;
    if (browsed)
        described = tlib_find_interface(*browsed, browsed_interface);
    else if (types && !types->interfaces.empty())
        described = &types->interfaces.front();
    // The pointer to the interface shares ownership of the library. If `described` is null it
    // tests as empty, even though it holds the library.
    interface = with_declared(self, asked, {types, described}, types);
    return types != before;
}

void ole_clear_members(object_number client) {
    if (const temp_entry space{pock_share(pock_object_space(client))}; space) net_expunge_object_members(space);
}

// The class must be checked first, because gui_native reads the object's data as the type it is
// told; both classes here keep an ole_client.
ole_client* ole_client_of(object_number object) {
    const bool stands_for_another = gui_is(object, gui_class::ole_client) || gui_is(object, gui_class::ocx_control);
    return stands_for_another ? &gui_native<ole_client>(object) : nullptr;
}
ole_client* ole_client_of(held space) {
    return ns_is_space(space) ? ole_client_of(pock_object_handle_of(space)) : nullptr;
}
// Null only if the space is no client. A client that is returned may still lack an object, as the
// result of the search is not passed on, so callers must check.
ole_client* ole_ready_client(const slot& space) {
    ole_client* const client = ole_client_of(space.value);
    if (client) client->has_object(pock_object_handle_of(space.value));
    return client;
}

// No object gives the number 0, not a namespace. For others the new client is made while
// being_wrapped points to `given`, and create takes the object from there.
held com_dispatch_to_array(zalvor_object* object, const tlib_type* declared) {
    if (!object) return pock_bool_zero();
    wrapped_object given{com_object::held(object), declared};
    // Restores the former pointer and doesn't merely clear it, so that one wrapping may take place
    // inside another; as a destructor it does so after an error as well.
    const struct wrapping {
        wrapped_object* const before;
        explicit wrapping(wrapped_object* now) : before(std::exchange(being_wrapped, now)) {}
        ~wrapping() { being_wrapped = before; }
    } scope(&given);
    try {
        return gui_make_unnamed_object(u"OLEClient");
    } catch (const apl_error& error) {
        if (error.number != err::domain && error.number != err::limit) throw;
        // Whichever of the two it was, the caller sees a DOMAIN ERROR that says the result could
        // not be saved.
        err_signal(err::domain, why::result_of_object_call_not_saved);
    }
}

} // namespace zalvor
