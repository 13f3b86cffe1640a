/*
 * Ties namespaces in the workspace to what .NET has: clients stand for objects by their handles,
 * and marked namespaces stand for types and .NET's namespaces by a hidden record. A handle from
 * .NET is first looked up among the clients, and only an unknown one gets a new namespace; the
 * handle waits in a variable until the making of the object picks it up. Exceptions are remembered
 * for each thread and for all, and such handles outlive their clients. When an AppDomain goes, all
 * these ties to it are cut in one place.
 */
#include "dotnet/objects/net_objects.h"

#include "classes/oo_core.h"
#include "codes/err.h"
#include "codes/messages/object_messages.h"
#include "core/threads/scheduler.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/net_names.h"
#include "dotnet/objects/kept_instances.h"
#include "dotnet/objects/net_events.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/events/methods.h"
#include "gui/making/object_create.h"
#include "memory/constants.h"
#include "memory/heap/resources.h"
#include "memory/object_table.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/member_doors.h"
#include "spaces/doors/net_doors.h"
#include "spaces/levels.h"

#include <algorithm>
#include <optional>
#include <unordered_map>
#include <unordered_set>

namespace zalvor {

namespace {

// The map is never destroyed, so a client that is destroyed while the program ends can still look
// itself up.
std::unordered_map<word, object_number>& clients = *new std::unordered_map<word, object_number>; // by handle

// Of each thread of APL, by its number: whoever traps an exception wants its own.
std::unordered_map<word, word> latest_exceptions;
word latest_exception = 0; // of all

bool is_latest(word handle) {
    const auto is_it = [=](const auto& each) { return each.second == handle; };
    return handle == latest_exception || std::ranges::any_of(latest_exceptions, is_it);
}

// A thread that has had no exception gets the latest one of all threads.
word own_exception() {
    const auto own = latest_exceptions.find(thr_current_number());
    return own == latest_exceptions.end() ? latest_exception : own->second;
}

// The handle of an object that .NET has given, while its namespace is made. Nothing: ⎕WC makes the namespace, and then
// .NET the object.
std::optional<word> being_wrapped;

// The client's hold on .NET's object. With handle 0 it has none: nothing is registered and nothing
// will be released.
struct net_client {
    word handle = 0;
    object_number object = 0;

    void take(word given, object_number of) {
        handle = given;
        object = of;
        if (handle) clients[handle] = object;
    }
    ~net_client() {
        const auto own = clients.find(handle);
        if (own == clients.end() || own->second != object) return; // another has taken its place
        clients.erase(own);
        // A latest exception must stay readable without its namespace; remember_exception releases
        // it once another has replaced it.
        if (!is_latest(handle) && !net_is_component(handle)) net_release_handle(handle);
    }
};

constexpr std::u16string_view hidden_name = u" NetTypeHandle"; // the blank keeps it out of the reach of APL code

// The destructor clears the handle if the making fails before anybody has taken it. Otherwise the
// next object to be made would get it.
struct wrapping {
    explicit wrapping(word handle) { being_wrapped = handle; }
    ~wrapping() { being_wrapped.reset(); }
};

held make_client(word handle) {
    const wrapping scope(handle);
    return gui_make_unnamed_object(u"NetClient");
}

word object_handle(held value) {
    const object_number object = ns_is_space(value) ? pock_object_handle_of(value) : 0;
    return net_is_class(object) ? gui_native<net_client>(object).handle : 0;
}

// The second value is optional. If it is there, the form has three items: that value, ⎕CLASS and
// the text.
held text_of(word handle) {
    net_message request, answer;
    net_call(clr_operation::text_of, request.object(handle), answer);
    const temp_entry text{answer.next_value()}, seen_as{answer.next_value()};
    if (!seen_as) return pock_share(text.value);
    return pock_strand([&] { return pock_share(seen_as.value); }, [] { return pock_from_wstr(u"⎕CLASS"); },
                       [&] { return pock_share(text.value); });
}

void create(const creation& made) {
    // Taken out before all else, so that objects made from here on can't take the same handle.
    const std::optional<word> wrapped = std::exchange(being_wrapped, std::nullopt);
    if (!made.given) return; // what comes from a file has lost it
    if (wrapped)
        gui_native<net_client>(made.object).take(*wrapped, made.object);
    else if (net_construct_for(made.object))
        net_bind_events(made.object);
}

bool apply(const property_change& changed) {
    if (changed.code == prop::event) net_bind_events(changed.object);
    return changed.code == prop::event;
}

} // namespace

// Makes .NET's object from the stored class name and arguments, and gives its handle to the
// client. A name that is no text fails like one for which no type is found.
word net_construct_for(object_number client) {
    const held name = gui_stored(client, prop::class_name);
    const word type = name && name->is_character() ? net_find_type(pock_to_u16(name.get())) : 0;
    if (!type) gui_creation_failed("");
    temp_entry arguments{pock_share(gui_stored(client, prop::constructor_args))};
    net_message request, answer;
    // No types for the arguments, and no choice of an overload: see net_collect_call_types.
    net_call(clr_operation::create, request.object(type).arguments(arguments).nothing().nothing(), answer);
    const word handle = answer.next_object();
    gui_native<net_client>(client).take(handle, client);
    return handle;
}

word net_object_number(object_number client) {
    return net_is_class(client) ? gui_native<net_client>(client).handle : 0;
}

namespace {

held member_list(word handle, member_kind kind) { return pock_from_texts(net_member_names(handle, kind)); }

// Without a handle all properties come from the record, for there is no object to ask.
held get(const property_request& request) { // empty: the record has it
    const word handle = gui_native<net_client>(request.object).handle;
    if (!handle) return {};
    switch (request.code) {
    case prop::prop_list: return member_list(handle, member_kind::property);
    case prop::method_list: return member_list(handle, member_kind::method);
    case prop::event_list: return member_list(handle, member_kind::event);
    case prop::event:
    case prop::all_events: return net_event_property(handle);
    case prop::base: {
        net_message question, answer;
        net_call(clr_operation::base_object, question.object(handle), answer);
        return answer.next_value();
    }
    default: return {};
    }
}

// False: some other method. An empty name is accepted and nothing is done; IDispatch gives NONCE
// ERROR, and other names DOMAIN ERROR.
bool net_client_method(method_call& call) {
    constexpr word name = 3;
    if (call.number != gui_event::ole_query_interface) return false;
    const std::u32string wanted = evt_message_text(call, name).value_or(U"");
    if (wanted.empty()) return true;
    const bool is_dispatch = wanted == U"IDispatch" || wanted == U"{00020400-0000-0000-C000-000000000046}";
    if (!is_dispatch) err_signal(err::domain, why::net_object_gives_only_idispatch);
    err_signal(err::nonce); // other programs have no way to it
}

} // namespace

const class_routines net_object_routines{.get = get, .apply = apply};
const class_routines net_client_routines{.base = &net_object_routines, .create = create, .method = net_client_method};

// For an object whose making doesn't go through `create`. False: no handle was waiting, and the
// object is left as it was.
bool net_take_wrapped(object_number made) {
    const std::optional<word> wrapped = std::exchange(being_wrapped, std::nullopt);
    if (wrapped) net_take_object(made, *wrapped);
    return wrapped.has_value();
}

void net_take_object(object_number client, word handle) { gui_native<net_client>(client).take(handle, client); }

void net_make_object(slot& space, gui_class as, object_number parent, word handle) {
    temp_entry type{pock_from_wstr(gui_class_name(as))};
    gui_desc desc(gui_class::root, parent);
    gui_describe_object(desc, type);
    // Set only now, so that the handle waits just while the object itself is being made.
    const wrapping scope(handle);
    gui_wc_make_object(space, desc);
}

bool net_is_object(held value) { return object_handle(value) != 0; }

// Objects give their own handle, namespaces of types that of the type. One for a .NET namespace
// gives 0, as all other values do.
word net_handle_of_value(held value) {
    if (const word handle = object_handle(value)) return handle;
    const net_place* const place = net_place_of(value);
    return place ? place->type : 0;
}

// The reference is borrowed: who wants to keep it must share it, as net_wrap_handle does.
held net_known_space(word handle) {
    const auto known = clients.find(handle);
    return known != clients.end() ? gui_object_space(known->second) : held{};
}

// The caller owns the reference in both cases. As long as the client lives, the same handle gives
// the same namespace.
held net_wrap_handle(word handle) {
    const held known = net_known_space(handle);
    return known ? pock_share(known) : make_client(handle);
}

const net_place* net_place_of(held space) {
    return ns_has_flag(space, space_record::type_path) ? net_recorded_place(space) : nullptr;
}

// Doesn't look at the flag, unlike net_place_of. The pointer owns nothing: it must not be used
// once the record has been replaced or given back.
const net_place* net_recorded_place(held space) {
    const symtab_entry* const entry = sym_defined_in(ns_deref_space(space)->table, hidden_name);
    return entry ? rt_res_payload<const net_place>(entry->value, resource_kind::dotnet_type).get() : nullptr;
}

void net_record_place(const slot& space, net_place place) {
    const space_guard back;
    // The hidden name is looked up in the current space, so this one must be current; the guard
    // goes back at the end.
    ns_switch_to_space(space.value);
    temp_entry nothing;
    temp_entry record{
        rt_res_new(resource_kind::dotnet_type, nothing, std::make_shared<const net_place>(std::move(place)))};
    symtab_entry* const hidden = sym_lookup(hidden_name, insert::yes);
    // The new record is in its place before the old one is released, so the entry never refers to
    // a released one.
    held before = std::exchange(hidden->value, record.give());
    pock_release(before);
    hidden->classify(name_class::trigger); // such names stay behind when others are copied
}

// System.IO is shown as (System.IO). The text is made before the place is moved away, and the flag
// comes last: net_place_of finds nothing until the record is there.
void net_stand_for(const slot& space, net_place place) {
    temp_entry shown{pock_from_wstr(u"(" + place.name + u")")};
    space.value.as<space_record>()->display_form = shown.give();
    net_record_place(space, std::move(place));
    space.value.as<space_record>()->flags |= space_record::type_path;
}

held net_type_space(net_place type) {
    const space_guard back;
    // The new space is made under the root, wherever the running code stands.
    ns_switch_to_space(reg.root_space);
    temp_entry space{ns_create_space(nullptr)};
    net_stand_for(space, std::move(type));
    return space.give();
}

void net_make_place(slot& name, net_place place) {
    temp_entry space{ns_create_space(nullptr)};
    net_stand_for(space, std::move(place)); // first, for an interrupt would leave an empty namespace under that name
    ns_bind_name(space.value.as<space_record>(), name.value.as<symtab_entry>(), true);
    name.value.as<symtab_entry>()->classify(name_class::type_path_space);
}

// Cuts whatever refers to the AppDomain: clients, latest exceptions, handles, kept instances,
// names of types and records of places. The namespaces of clients stay, but without an object.
void net_forget_domain(clr_domain domain) {
    for (auto known = clients.begin(); known != clients.end();) {
        if (clr_domain_of(known->first) != domain) {
            ++known;
            continue;
        }
        // With handle 0 and no entry in the map, the client's destructor won't release a number
        // whose AppDomain has gone.
        gui_native<net_client>(known->second).handle = 0;
        known = clients.erase(known);
    }
    if (clr_domain_of(latest_exception) == domain) latest_exception = 0;
    std::erase_if(latest_exceptions, [=](const auto& each) { return clr_domain_of(each.second) == domain; });
    net_forget_handles(domain);
    net_forget_instances(domain);
    net_expunge_all_types();
    held_list places; // that references to types still have
    // The names are gone by now, but arrays may still refer to such types, so the whole workspace
    // is searched. Records of .NET namespaces have type 0 and are left alone.
    ws_gather_blocks(places, [](const pocket* block) { return rt_res_is(held(block), resource_kind::dotnet_type); });
    for (word i = 0; i < places.size(); ++i)
        if (const auto place = rt_res_payload<const net_place>(places[i], resource_kind::dotnet_type);
            place && place->type != 0 && clr_domain_of(place->type) == domain)
            rt_res_give_back(places[i].as<resource_record>());
}

std::u16string net_shortened(std::u16string text, std::size_t longest) {
    constexpr std::u16string_view more = u"...";
    if (text.size() <= longest) return text;
    // With a limit of 10, a text of 13 becomes its first 7 characters and three dots. With a limit
    // of 3 or less there is no room for dots, and the text is just cut.
    return longest > more.size() ? text.replace(longest - more.size(), text.npos, more) : text.substr(0, longest);
}

std::u16string net_exception_text() {
    const word latest = own_exception();
    if (latest == 0) return {};
    net_message request, answer;
    request.object(latest).text(u"Message").begin_list(0);
    // The status is examined here, so a Message that fails gives an empty text, and only the
    // handle of the second exception has to be released.
    const std::int32_t status = clr_call(clr_domain_of(latest), clr_operation::get, request, answer);
    if (status == clr_exception) net_release_handle(answer.next_object()); // that has failed in its turn
    return status == 0 ? answer.next_text() : std::u16string();
}

// Takes an object of .NET or a text: a character scalar or vector. Other values give DOMAIN ERROR,
// and character arrays of higher rank RANK ERROR.
word net_signalled_exception(slot& value) {
    net_message request, answer;
    if (const word handle = object_handle(value.value)) {
        request.object(handle);
        if (gui_is(pock_object_handle_of(value.value), gui_class::net_type)) net_keep_instance(value); // it goes away
    } else {
        if (!value->is_character()) err_signal(err::domain);
        if (value->rank() > 1) err_signal(err::rank);
        request.text(pock_to_u16(value.get()));
    }
    net_call(clr_operation::make_exception, request, answer);
    return answer.next_object();
}

namespace {

// It becomes the running thread's latest exception. The one before, and those of threads that have ended, are released,
// unless they are the latest of other threads or a namespace stands for them.
void remember_exception(word handle) {
    // Say thread 1 has 7, thread 2 has 9, the latest of all, and an ended thread has 5. If thread
    // 1 now gets 11, then 9, 7 and 5 are collected. Thread 2 still has 9, so only 7 and 5 are
    // released, if no client stands for them. The set keeps a handle from being released twice.
    std::unordered_set<word> replaced{std::exchange(latest_exception, handle)};
    std::unordered_map<word, word> kept{{thr_current_number(), handle}};
    for (const apl_thread* const thread : thr_all())
        if (const auto own = latest_exceptions.extract(thread->number))
            if (!kept.insert({own.key(), own.mapped()}).second) replaced.insert(own.mapped());
    for (const auto& [thread, left_behind] : std::exchange(latest_exceptions, std::move(kept)))
        replaced.insert(left_behind);
    for (const word each : replaced)
        if (each && !is_latest(each) && !clients.contains(each)) net_release_handle(each);
}

} // namespace

void net_signal_exception(word handle) {
    // This must come first, for net_exception_text reads the running thread's latest exception.
    remember_exception(handle);
    constexpr std::size_t longest = 255;
    err_signal(err::exception, why::gui_text_in_two_parts,
               err_arguments({u"", net_shortened(net_exception_text(), longest)}));
}

// 0: there is no exception, and .NET isn't asked. The status of the call is ignored, so the handle
// is returned in any case.
word net_hold_exception() {
    const word handle = own_exception();
    net_message request, nothing;
    if (handle) clr_call(clr_domain_of(handle), clr_operation::hold, request.object(handle), nothing);
    return handle;
}

// Without an exception the handle is 0, which no client is registered under: a new client without
// an object is the result.
action net_current_exception() { return give(net_wrap_handle(own_exception())); }

// Empty: it is no client, and has no form from here. A client that has lost its object, or never
// had one, shows (NULL).
held net_display_form(held space) {
    const object_number object = pock_object_handle_of(space);
    if (!object || !gui_is(object, gui_class::net_client)) return {};
    const word handle = gui_native<net_client>(object).handle;
    return handle ? text_of(handle) : pock_from_wstr(u"(NULL)");
}

} // namespace zalvor
