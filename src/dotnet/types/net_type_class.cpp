#include "dotnet/types/net_type_class.h"

#include "classes/oo_event.h"
#include "codes/err.h"
#include "dotnet/objects/net_names.h"
#include "dotnet/objects/net_objects.h"
#include "dotnet/types/net_signatures.h"
#include "dotnet/types/type_instances.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "spaces/levels.h"
#include "spaces/space.h"

namespace zalvor {

namespace {

void net_create_nettype(const creation& made) {
    if (net_take_wrapped(made.object) || !made.given) return;
    const temp_entry base{pock_share(gui_stored(made.object, prop::base_class))};
    if (!base || base->item_count() == 0) return;
    const space_guard back;
    ns_switch_to_space(ns_deref_space(gui_object_space(made.object))->parent);
    if (!base->is_character() || !net_find_type(pock_to_u16(base.get()))) err_signal(err::domain);
}

void construct_base(const method_call& call) {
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
    case gui_event::set_event_info: temp_entry{use_events(call, oo_set_event_info)}; break;
    case gui_event::get_all_events: call.answer(use_events(call, oo_get_all_events)); break;
    case gui_event::base_constructor: construct_base(call); break;
    case gui_event::get_field_info: err_signal(err::domain);
    default: return false;
    }
    return true;
}

} // namespace

const class_routines net_type_routines{
    .base = &net_object_routines, .create = net_create_nettype, .method = net_type_method};

} // namespace zalvor
