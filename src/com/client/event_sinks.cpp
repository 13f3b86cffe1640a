/*
 * Hears the events of other programs' objects and passes them to APL callbacks. An ole_sink is
 * handed to the source object, which calls it through sink_methods: invoke brings the call to the
 * home thread, hear finds the event, and handle runs the callback or queues the event. ole_sinks
 * holds the pairs of source and sink for a client, at most one for each interface name. Event
 * numbers follow from the order of interfaces and methods in the library, so first_event_of,
 * com_event_number and com_event_name must count alike.
 */
#include "com/client/event_sinks.h"

#include "codes/err.h"
#include "com/client/com_calls.h"
#include "com/client/ole_client_class.h"
#include "com/home_thread.h"
#include "com/values/from_value.h"
#include "com/values/status_names.h"
#include "com/values/to_value.h"
#include "com/values/value_copies.h"
#include "core/errors/status_output.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/events/callbacks.h"
#include "gui/events/event_message.h"
#include "gui/events/signalling.h"
#include "gui/events/sync_callbacks.h"
#include "memory/heap/memory1.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "spaces/doors/foreign_doors.h"

namespace zalvor {

// The first reference belongs to the entry in ole_sinks. The source may hold others, so a sink can
// outlive its entry and its client. The events pointer leads into the library, which is therefore
// held as well.
struct ole_sink : zalvor_object {
    object_number client;
    std::int32_t first_event; // of this interface
    const tlib_interface* events;
    tlib_library_ref library; // which has it
    std::uint32_t cookie = 0;
    com_references references{1};
};

namespace {

// The cast holds because sink_methods is given to nothing but an ole_sink.
ole_sink& sink(zalvor_object* object) { return *static_cast<ole_sink*>(object); }

std::uint32_t hold(zalvor_object* object) { return sink(object).references.hold(); }
std::uint32_t release(zalvor_object* object) {
    return sink(object).references.release([own = &sink(object)] { delete own; });
}

std::int32_t query(zalvor_object* object, const char* id, void** found) {
    const std::string_view wanted(id);
    // The id of the event interface itself is accepted too, and answered with the same object.
    // Each success takes a reference, which the asker must release.
    const bool known = wanted == ZALVOR_ID_UNKNOWN || wanted == ZALVOR_ID_DISPATCH || wanted == sink(object).events->id;
    *found = known ? object : nullptr;
    if (known) hold(object);
    return known ? ZALVOR_S_OK : ZALVOR_E_NOINTERFACE;
}

const char* types(zalvor_object*) { return nullptr; }

std::int32_t find(zalvor_object* object, const char* name, std::int32_t* number) {
    for (const tlib_member& event : sink(object).events->methods)
        if (event.name == utf16_from_utf8(name)) {
            *number = event.id;
            return ZALVOR_S_OK;
        }
    return ZALVOR_UNKNOWN_NAME;
}

// False: the session gets the event when it next looks for some, and the other program no answer.
bool may_run_at_once(object_number client, gui_event::number number) {
    // All three must hold: no served call is under way, the client doesn't ask for queueing, and
    // the event's action is to call a function.
    return ocx_immediate_events != com_callbacks::later && !settings_of(client).queue_events &&
           pock_event_action(client, number) == event_action::call;
}

void replace(zalvor_value& place, slot& item, const tlib_type* described) {
    const tlib_type any{.code = ZALVOR_VT_VARIANT};
    // The conversion comes first, so a value that doesn't fit leaves the place as it was. After
    // the swap the old contents are what gets cleared.
    zalvor_value changed = com_array_to_variant(item, described ? *described : any).give();
    std::swap(place, changed);
    zalvor_clear(&changed);
}

// Null if the source passes more arguments than the description has; the value is then converted
// by its own type.
const tlib_type* type_of(const tlib_member& event, std::uint32_t argument) {
    return argument < event.parameters.size() ? &event.parameters[argument].type : nullptr;
}

// The zero holds the place where the callback may put its result; the arguments move up by one.
held behind_place_of_result(const slot& arguments) {
    return pock_vector_of(1 + arguments->item_count(),
                          [&](word i) { return i == 0 ? pock_bool_zero() : pock_item_at(arguments, i - 1); });
}

// The callback has given back its message: the result, if one is wanted, and what stands in places may be others now.
void take_answer(slot& message, zalvor_call& call, const tlib_member& event, bool wants_result) {
    // With a result and two arguments, the message must have first_parameter_position + 3 items:
    // the result, then both arguments. The length is checked before anything is written.
    const word first = first_parameter_position + wants_result;
    if (!message->is_nested() || message->rank() != 1 || message->item_count() != first + call.count)
        err_signal(err::length);
    if (wants_result) {
        temp_entry result{pock_item_at(message, first_parameter_position)};
        replace(*call.result, result, &*event.result);
    }
    for (std::uint32_t i = 0; i < call.count; ++i) {
        const zalvor_value& argument = call.arguments[i];
        // What the callback changed in an argument passed by value is ignored, since the source
        // couldn't see it.
        if (!(argument.type & ZALVOR_VT_BYREF) || !argument.place) continue;
        temp_entry item{pock_item_at(message, first + i)};
        replace(*argument.place, item, type_of(event, i));
    }
}

std::int32_t handle(const ole_sink& to, zalvor_call& call, const tlib_member& event) {
    // The event must be an element of the interface's own vector, not a copy, as its index is
    // taken from its address. The third method gets first_event + 2.
    const auto number = gui_event::number(to.first_event + (&event - to.events->methods.data()));
    // A result is wanted only if the caller left room for it and the description has one that
    // isn't void.
    const bool wants_result = call.result && event.result && event.result->code != ZALVOR_VT_VOID;
    temp_entry arguments{pock_vector_of(
        call.count, [&](word i) { return com_variant_to_array(call.arguments[i], type_of(event, std::uint32_t(i))); })};
    // The form for the queue has no place for a result, as nobody will wait for it.
    const raised_event raised{.number = number, .object = to.client, .extra = &arguments};
    temp_entry answer;
    auto outcome = callback_outcome::refused;
    if (may_run_at_once(to.client, number)) {
        temp_entry with_result{wants_result ? behind_place_of_result(arguments) : pock_share(arguments.value)};
        // While an object is being called, the session sits in that call and is busy, and the
        // object waits for this answer; so the callback runs all the same. Otherwise a busy
        // session refuses, and the event is queued.
        const auto busy = ocx_immediate_events == com_callbacks::at_once ? when_busy::run : when_busy::refuse;
        outcome = evt_run_callback_now({.number = number, .object = to.client, .extra = &with_result}, answer, busy);
    }
    if (outcome == callback_outcome::interrupted) return ZALVOR_INTERRUPTED;
    if (outcome == callback_outcome::failed) return ZALVOR_EXCEPTION;
    // This is also the way of events that were never tried, as the outcome starts as refused. The
    // source gets success, with result and places untouched.
    if (outcome == callback_outcome::refused) {
        evt_signal_event(raised);
        return ZALVOR_S_OK;
    }
    if (!answer || !answer->is_array()) return ZALVOR_S_OK;
    // A single item is a verdict: it lets the event pass or makes it fail. Anything longer must be
    // the whole message, as take_answer checks.
    if (answer->item_count() == 1) return evt_result_allows(answer) ? ZALVOR_S_OK : ZALVOR_E_FAIL;
    take_answer(answer, call, event, wants_result);
    return ZALVOR_S_OK;
}

std::int32_t hear(zalvor_object* object, zalvor_call* call) {
    const ole_sink& to = sink(object);
    // A source may go on raising events after disconnect, which sets the client to 0. These, and
    // events that aren't described, are met with success and do nothing.
    if (!gui_is_live(to.client)) return ZALVOR_S_OK;
    const auto event = std::ranges::find(to.events->methods, call->member, &tlib_member::id);
    if (event == to.events->methods.end()) return ZALVOR_S_OK;
    const com_object held = com_object::held(object); // the callback may end the client
    std::int32_t status;
    try {
        status = handle(to, *call, *event);
    } catch (...) {
        // The caller is another program's code, so no exception may leave here; it goes back as a
        // status.
        status = com_status_from_exception();
    }
    if (status == ZALVOR_INTERRUPTED)
        ws_interrupt_pending = true; // whoever waits for the callback in this session isn't to go on either
    else if (status < 0)
        ide_status_printf(u"Unexpected error processing ActiveX event");
    return status;
}

// A component may raise events on threads of its own. One that wants nothing back goes on at once: the interpreter may
// be waiting for that thread.
std::int32_t invoke(zalvor_object* object, zalvor_call* call) {
    const std::span<const zalvor_value> given(call->arguments, call->count);
    const auto is_place = [](const zalvor_value& each) { return each.type & ZALVOR_VT_BYREF; };
    // A caller that wants a result or has places must wait for the home thread, since what it gets
    // back is written there.
    if (com_is_at_home() || call->result || std::ranges::any_of(given, is_place))
        return com_at_home<hear>::call(object, call);
    try {
        // The arguments are the caller's and may be gone once this returns, so copies go along.
        // The sink is held for the same reason.
        const auto kept = std::make_shared<std::vector<com_variant>>();
        for (const zalvor_value& each : given) kept->push_back(com_copy_of(each));
        com_tell_home([to = com_object::held(object), event = call->member, kept] {
            // These are plain views of the copies: kept remains the owner and clears them once.
            std::vector<zalvor_value> arguments(kept->begin(), kept->end());
            zalvor_call again{event, ZALVOR_CALL, std::uint32_t(arguments.size()), arguments.data(), nullptr, nullptr};
            hear(to.get(), &again);
        });
        return ZALVOR_S_OK;
    } catch (const std::bad_alloc&) {
        return ZALVOR_E_OUTOFMEMORY;
    }
}

std::int32_t connect(zalvor_object*, const char*, zalvor_object*, std::uint32_t*) { return ZALVOR_E_NOTIMPL; }
std::int32_t disconnect(zalvor_object*, std::uint32_t) { return ZALVOR_E_NOTIMPL; }

// The functions are matched by position, so their order must be that of the fields of
// zalvor_methods.
constexpr zalvor_methods sink_methods{query, hold, release, types, find, invoke, connect, disconnect};

// The place of an interface's first event among all that the client may hear.
std::int32_t first_event_of(const tlib_library& library, const tlib_interface& events) {
    // With interfaces of 3 and 2 events, the second starts at first_com_event + 3. The interface
    // is recognised by its address, so it must be an element of this library's list.
    std::int32_t first = first_com_event;
    for (const tlib_interface& one : library.events) {
        if (&one == &events) break;
        first += std::int32_t(one.methods.size());
    }
    return first;
}

const tlib_interface* events_named(const ole_client& client, std::u16string_view text) {
    if (client.types)
        for (const tlib_interface& one : client.types->events)
            if (one.name == text || (!one.id.empty() && one.id == utf8_from_utf16(text))) return &one;
    return nullptr;
}

} // namespace

bool ole_sinks::connect(object_number client, const tlib_interface& events) {
    // Compared by name, so an interface of the same name from another library counts as connected
    // already.
    const auto known = [&](const auto& one) { return one.second->events->name == events.name; };
    if (std::ranges::any_of(connected_, known)) return true;
    const ole_client& of = gui_native<ole_client>(client);
    if (!of.object || !of.types) return false;
    const auto made = new ole_sink{{&sink_methods}, client, first_event_of(*of.types, events), &events, of.types};
    const com_object source = of.object;
    // The source writes the cookie, which disconnect must give back to it. If it refuses, the
    // reference made above is dropped, as no entry takes it over.
    if (source->connect(source.get(), events.id.c_str(), made, &made->cookie) < 0) {
        release(made);
        return false;
    }
    connected_.emplace_back(source, made);
    return true;
}

void ole_sinks::connect_all(object_number client) {
    // The local reference keeps the list alive through the calls to the source, even if the client
    // gets other types meanwhile. An interface that can't be connected is passed over.
    if (const tlib_library_ref types = gui_native<ole_client>(client).types)
        for (const tlib_interface& one : types->events) connect(client, one);
}

bool ole_sinks::disconnect(const tlib_interface& events) {
    const auto found =
        std::ranges::find(connected_, events.name, [](const auto& one) { return one.second->events->name; });
    if (found == connected_.end()) return false;
    // The pair is copied, which keeps the source alive, and the entry is removed before the source
    // is called, so a call back into here doesn't find it again. With the client at 0, late events
    // are dropped. The events may lie in the library the sink holds and aren't read after the
    // release.
    const auto [source, sink] = *found;
    connected_.erase(found);
    sink->client = 0;
    source->disconnect(source.get(), sink->cookie);
    release(sink);
    return true;
}

// Each turn removes one entry, since names are unique in the list. Starting from the end anew each
// time needs no iterator that the erasing could spoil.
void ole_sinks::disconnect_all() {
    while (!connected_.empty()) disconnect(*connected_.back().second->events);
}

std::vector<std::u16string> ole_sinks::names() const {
    std::vector<std::u16string> all;
    for (const auto& [source, sink] : connected_) all.push_back(sink->events->name);
    return all;
}

std::int32_t com_event_number(object_number client, std::u16string_view name) {
    const ole_client* const of = ole_client_of(client);
    // An event name found in two interfaces gives the number in the first; 0 means that there is
    // none.
    std::int32_t number = first_com_event;
    if (of && of->types)
        for (const tlib_interface& one : of->types->events)
            for (const tlib_member& event : one.methods) {
                if (event.name == name) return number;
                ++number;
            }
    return 0;
}

std::u16string com_event_name(object_number client, std::int32_t number) {
    const ole_client* const of = ole_client_of(client);
    // With interfaces of 3 and 2 events, first_com_event + 4 leaves 4, then 1 after the first
    // interface: the second event of the second. A smaller number than first_com_event would wrap
    // around here, but is turned away below.
    std::size_t left = std::size_t(number - first_com_event);
    if (of && of->types && number >= first_com_event)
        for (const tlib_interface& one : of->types->events) {
            if (left < one.methods.size()) return one.methods[left].name;
            left -= one.methods.size();
        }
    return {};
}

bool ole_sink_method(method_call& call) {
    constexpr word interface_item = 3;
    ole_client& client = gui_native<ole_client>(call.object);
    switch (call.number) {
    case gui_event::ole_list_event_sinks:
        // Asking for the list also connects whatever isn't connected yet, so the answer names the
        // interfaces heard from now on.
        client.sinks.connect_all(call.object);
        return call.answer(pock_from_texts(client.sinks.names()));
    case gui_event::ole_add_event_sink:
    case gui_event::ole_delete_event_sink: {
        const std::u32string text = evt_message_required_text(call, interface_item);
        const tlib_interface* const events = events_named(client, utf16_from_utf32(text));
        const bool adds = call.number == gui_event::ole_add_event_sink;
        const bool done =
            events && (adds ? client.sinks.connect(call.object, *events) : client.sinks.disconnect(*events));
        // Adding an unknown or refused interface is a DOMAIN ERROR, while deleting one that isn't
        // connected just answers 0.
        if (adds && !done) err_signal(err::domain);
        return call.answer(pock_from_int(done));
    }
    default: return false;
    }
}

} // namespace zalvor
