/*
 * Carries the Event property of a client to .NET and back. Binding sets a property "on…" of the
 * .NET object for each pair of event and callback; reading asks .NET for the handler of each
 * event, so that .NET's answer and not the stored property decides what is shown. A notification
 * finds its handler in the same way and runs it as a callback with the items of the message.
 */
#include "dotnet/objects/net_events.h"

#include "codes/err.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/net_callbacks.h"
#include "dotnet/objects/net_objects.h"
#include "gui/classes/codes/object_codes.h"
#include "memory/values/heldlist.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/member_doors.h"
#include "spaces/doors/net_doors.h"

#include <algorithm>

namespace zalvor {

namespace {

// The three answers must be read in this order. The name decides whether there is a handler at
// all.
net_function handler_of(word object, const std::u16string& event) { // empty: there is none
    net_message request, answer;
    net_call(clr_operation::event_handler, request.object(object).text(event), answer);
    net_function handler;
    handler.written = answer.next_text();
    handler.name = answer.next_text();
    handler.place = answer.next_number();
    return handler;
}

} // namespace

void net_bind_events(object_number client) {
    const word object = net_object_number(client);
    if (!object) return;
    const temp_entry kept{pock_share(gui_stored(client, prop::event))};
    // The property is a flat list of pairs: for 'Elapsed' 'tick' the items 0 and 1 set onElapsed
    // to the function tick. An empty callback sends nothing in the place of a function.
    for (word i = 0; kept && i < kept->item_count(); i += 2) {
        net_message request, answer;
        request.object(object).text(u"on" + pock_to_u16(kept->items()[i].get())).begin_list(0); // no indices
        const held callback = kept->items()[i + 1];
        callback->item_count() == 0 ? request.nothing() : request.function(net_function_of_binding(callback));
        net_call(clr_operation::set, request, answer);
    }
}

// A row has the event and the function as it was written. Events without a handler get no row.
held net_event_property(word object) {
    held_list rows;
    for (const std::u16string& event : net_member_names(object, member_kind::event))
        if (const net_function handler = handler_of(object, event))
            rows.push(
                pock_strand([&] { return pock_from_wstr(event); }, [&] { return pock_from_wstr(handler.written); }));
    return rows.size() ? rows.finish() : held{};
}

// The message in reg.right needs at least two items. False: the object or the event is none of
// .NET's. A known event without a handler gives true and an empty result.
bool net_notify(object_number client) {
    enum : word { event_name = 1, first_argument };
    const word object = net_object_number(client), count = reg.right->item_count();
    if (!object || !reg.right->items()[event_name]->is_character()) return false;
    const std::u16string event = pock_to_u16(reg.right->items()[event_name].get());
    const std::vector<std::u16string> known = net_member_names(object, member_kind::event);
    if (std::ranges::find(known, event) == known.end()) return false;

    const net_function handler = handler_of(object, event);
    temp_entry message{pock_share(reg.right.value)}, answer;
    const auto item = [&](word i) { return pock_share(message->items()[first_argument + i]); };
    const word arguments = count - first_argument;
    callback_request request = net_call_of(handler);
    // A message of three items has one argument, which is passed as it is; one of four has two,
    // which become a vector. With none the vector is empty.
    request.argument = [&] { return arguments == 1 ? item(0) : pock_vector_of(arguments, item); };
    request.result = [&](slot& result) { answer.take(result); };
    const std::int32_t status = handler ? sync_native_callback(request) : 0;
    if (status != 0) err_signal(status == sync_no_function ? std::uint32_t(err::value) : std::uint32_t(status));
    reg.result.take(answer);
    return true;
}

} // namespace zalvor
