/*
 * Gives a NetType object its creation check, its computed property `base` and its methods.
 * Creation from APL only tests that the base class names a type, whereas `base` has .NET describe
 * that type and BaseConstructor runs a constructor on an object that already has a number there.
 * Methods run with the object's own space as the current one, and the event methods are lent the
 * message through the register of the right argument.
 */
#include "dotnet/types/net_type_class.h"

#include "classes/oo_event.h"
#include "codes/err.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/net_names.h"
#include "dotnet/objects/net_objects.h"
#include "dotnet/types/net_signatures.h"
#include "dotnet/types/type_instances.h"
#include "gui/classes/codes/foreign_codes.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "spaces/levels.h"
#include "spaces/space.h"

namespace zalvor {

namespace {

// An unset or empty base class stands for System.Object; anything else must be characters. The
// name is looked up with the parent of the object's space as the current one, and `back` returns
// to the caller's space afterwards.
word base_type_of(object_number net_type) { // DOMAIN ERROR: there is none of that name
    const temp_entry base{pock_share(gui_stored(net_type, prop::base_class))};
    const bool is_named = base && base->item_count() != 0;
    if (is_named && !base->is_character()) err_signal(err::domain);
    const space_guard back;
    ns_switch_to_space(ns_deref_space(gui_object_space(net_type))->parent);
    const word type = net_find_type(is_named ? pock_to_u16(base.get()) : u"System.Object");
    return type ? type : (err_signal(err::domain), type);
}

void net_create_nettype(const creation& made) {
    if (net_take_wrapped(made.object) || !made.given) return;
    const held base = gui_stored(made.object, prop::base_class);
    // The type itself is dropped: the call is made for its DOMAIN ERROR, so that a wrong name
    // fails at creation and not at first use.
    if (base && base->item_count() != 0) base_type_of(made.object);
}

held get_of_description(const property_request& request) {
    // An object that already has a number in .NET gets the empty answer too, so only a mere
    // description goes on to look up its base.
    if (request.code != prop::base || net_object_number(request.object)) return {};
    const word base = base_type_of(request.object);
    net_message question, answer;
    net_call(clr_operation::describe_type, question.object(base), answer);
    return net_type_space({answer.next_text(), base});
}

void construct_base(const method_call& call) {
    // Message items count from 1 and the constructor's arguments start at item 3. A length of 5
    // gives 5 - 3 + 1 = 3 arguments, items 3 to 5; without the test a length of 1 would give a
    // count below zero.
    const word object = net_object_number(call.object), first = 3, length = evt_message_length(call);
    if (!object) err_signal(err::value);
    temp_entry arguments{pock_vector_of(length < first ? 0 : length - first + 1, [&](word i) {
        temp_entry argument;
        evt_message_item(call, first + i, argument);
        return argument.give();
    })};
    net_base_constructor(object, arguments);
}

// These find the message in the register of the right argument.
held use_events(const method_call& call, action (*method)()) {
    temp_entry before, message{pock_vector_of(evt_message_length(call), [&](word i) {
        temp_entry item;
        evt_message_item(call, i + 1, item);
        return item.give();
    })};
    // The caller's right argument is set aside here and put back after the call, so the borrowed
    // register is as it was.
    before.take(reg.right);
    reg.right.take(message);
    static_cast<void>(method()); // runs no APL code
    reg.right.take(before);
    return reg.result.give();
}

bool net_type_method(method_call& call) {
    const space_guard back;
    ns_switch_to_space(gui_object_space(call.object));
    switch (call.number) {
    case gui_event::set_method_info: net_set_method_info(call); break;
    case gui_event::get_method_info: net_get_method_info(call); break;
    case gui_event::set_field_info: net_set_field_info(call); break;
    // The unnamed temp_entry releases the result at once, since this method has no answer to give.
    case gui_event::set_event_info: temp_entry{use_events(call, oo_set_event_info)}; break;
    case gui_event::get_all_events: call.answer(use_events(call, oo_get_all_events)); break;
    case gui_event::base_constructor: construct_base(call); break;
    case gui_event::get_field_info: err_signal(err::domain); // no object answers that
    default: return false;
    }
    return true;
}

} // namespace

const class_routines net_type_routines{
    .base = &net_object_routines,
    .create = net_create_nettype,
    .get = get_of_description,
    .method = net_type_method,
};

} // namespace zalvor
