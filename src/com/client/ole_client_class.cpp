#include "com/client/ole_client_class.h"

#include "codes/messages.h"
#include "com/client/last_error.h"
#include "com/client/member_info.h"
#include "com/client/ole_binding.h"
#include "com/client/ole_objects.h"
#include "com/server/served_object.h"
#include "com/types/tlib_texts.h"
#include "com/types/type_reader.h"
#include "com/values/type_names.h"
#include "gui/events/methods.h"
#include "gui/objects/object_create.h"
#include "gui/objects/object_names.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "spaces/space.h"

namespace zalvor {

namespace {

com_object* being_wrapped = nullptr; // else ⎕WC makes the OLEClient, and finds its object

void create(const creation& made) {
    if (!made.given) return; // what comes from a file has lost it
    ole_client& client = gui_native<ole_client>(made.object);
    client.take(being_wrapped ? std::exchange(*being_wrapped, {}) : ole_bind_client(made.object));
    if (gui_bindings(made.object)) client.sinks.connect_all(made.object);
}

bool apply(const property_change& change) {
    if (change.code != prop::event) return false;
    gui_native<ole_client>(change.object).sinks.connect_all(change.object);
    return true;
}

held get(const property_request& request) {
    switch (request.code) {
    case prop::last_error: return ocx_last_error_property(request.object);
    case prop::help_file: {
        const tlib_library_ref types = gui_native<ole_client>(request.object).types;
        return types ? pock_from_wstr(types->help_file) : pock_empty_text();
    }
    case prop::type_list: {
        const tlib_library_ref types = gui_native<ole_client>(request.object).types;
        return types && !types->enums.empty() ? tlib_enum_names(*types) : held{};
    }
    default: return {};
    }
}

bool method(method_call& call) { return ole_sink_method(call) || ocx_info_method(call); }

} // namespace

const class_routines ole_client_routines{
    .create = create,
    .destroy = [](object_number object) { gui_native<ole_client>(object).sinks.disconnect_all(); },
    .get = get,
    .apply = apply,
    .method = method,
};

void ole_client::take(com_object given) {
    object = std::move(given);
    read_types();
}

bool ole_client::read_types() {
    const com_object asked = object;
    const char* const description = asked ? asked->types(asked.get()) : nullptr;
    const tlib_library_ref before =
        std::exchange(types, description ? tlib_library_of_description(description) : nullptr);
    interface = types && !types->interfaces.empty() ? &types->interfaces.front() : nullptr;
    return types != before;
}

ole_client* ole_client_of(object_number object) {
    return gui_is(object, gui_class::ole_client) ? &gui_native<ole_client>(object) : nullptr;
}
ole_client* ole_client_of(held space) {
    return ns_is_space(space) ? ole_client_of(pock_object_handle_of(space)) : nullptr;
}

held com_dispatch_to_array(zalvor_object* object, const tlib_type*) {
    if (!object) return pock_bool_zero();
    com_object held_by_client = com_object::held(object);
    const struct wrapping {
        com_object* const before;
        explicit wrapping(com_object* now) : before(std::exchange(being_wrapped, now)) {}
        ~wrapping() { being_wrapped = before; }
    } scope(&held_by_client);
    try {
        return gui_make_unnamed_object(u"OLEClient");
    } catch (const apl_error& error) {
        if (error.number != err::domain && error.number != err::limit) throw;
        err_signal(err::domain, why::result_of_object_call_not_saved);
    }
}

com_object com_value_to_object(slot& value) {
    if (!value) err_signal(err::length);
    const bool is_number = value->is_array() && value->is_numeric();
    if (value->whole_type() == null_type_word) return {};
    if (is_number && value->item_count() != 1) err_signal(err::length);
    if (is_number && pock_item_float(value.get(), 0, 1) == 0) return {};
    if (value->is_array() && value->is_character() && value->rank() > 1) err_signal(err::rank);
    const bool designates = ns_is_space(value.value) || (value->is_array() && value->is_character());
    const object_number named = designates ? pock_object_of_value(value.value) : 0;
    if (const ole_client* const client = ole_client_of(named); client && client->object) return client->object;
    if (ns_is_space(value.value)) return ole_dispatch_of_space(value.value);
    if (!gui_is(named, gui_class::ole_server)) com_error_cannot_convert_to(ZALVOR_VT_DISPATCH);
    return ole_dispatch_of_space(gui_object_space(named));
}

} // namespace zalvor
