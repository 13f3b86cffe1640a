#include "com/controls/hosted_control.h"

#include "codes/messages/object_messages.h"
#include "com/client/ole_client_class.h"
#include "com/client/ole_members.h"
#include "com/controls/control_class.h"
#include "com/server/ole_server_class.h"
#include "com/server/served_object.h"
#include "com/server/served_types.h"
#include "com/types/tlib_texts.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/events/activation.h"
#include "gui/events/methods.h"
#include "gui/making/object_get.h"
#include "gui/objects/object_tree.h"
#include "gui/places/places.h"
#include "gui/properties/prop_list.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/windows/placement.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

// The control whose ClassID or ClassName an OCXClass or OCXControl has.
object_number class_meant_by(held id, held name) {
    const auto text_of = [](held value) { return value && value->is_character() ? pock_to_u16(value.get()) : u""; };
    for (const std::u16string& text : {text_of(id), text_of(name)})
        if (const object_number found = text.empty() ? 0 : ocx_find_control_class(text)) return found;
    err_signal(err::domain, why::cannot_resolve_name_to_clsid);
}

object_number control_of_class(object_number of) {
    return class_meant_by(gui_stored(of, prop::class_id), gui_stored(of, prop::class_name));
}

void create_class(const creation& made) {
    if (!made.given) return; // its control may come later from the same file
    const object_number control = control_of_class(made.object);
    temp_entry id{pock_from_utf8(ole_class_id(control))}, name{pock_from_wstr(ole_progid_text(control))};
    gui_store(made.object, prop::class_id, id);
    gui_store(made.object, prop::class_name, name);
}

bool is_the_designs(prop::code code) { return code == prop::help_file || code == prop::toolbox_bitmap; }

void take_design(object_number of) { // as it is now
    gui_native<ole_client>(of).take(of, ole_dispatch_of_space(gui_object_space(control_of_class(of))));
}

held get_of_class(const property_request& request) {
    if (request.code == prop::type_list) return tlib_enum_names({}); // controls have no types of their own
    if (request.code == prop::method_list || request.code == prop::event_list) {
        take_design(request.object);
        return ole_client_routines.get(request);
    }
    return is_the_designs(request.code) ? gui_get_property(control_of_class(request.object), request.code) : held{};
}

// It tells what its controls will, and what has been declared of it.
bool class_method(method_call& call) {
    if (call.number < gui_event::ole_add_event_sink || call.number > gui_event::browse) return false;
    if (call.number <= gui_event::ole_list_event_sinks) err_signal(err::nonce); // its controls raise events, not it
    take_design(call.object);
    return ole_client_routines.method(call);
}

// The control that is shown. It has a name, so that its callbacks and fonts can be found by theirs.
constexpr std::u16string_view name_of_shown = u"⍙Control";

object_number shown_in(object_number host) { return gui_child_of_class(host, gui_class::active_x_control); }

void fill(object_number host) {
    if (const object_number shown = shown_in(host))
        gui_move_object(shown, rect::of(os_client_rect(gui_object_hwnd(host)).size()));
}

reply host_procedure(object_number host, message& m) {
    return m.handle([&](msg::sized&) { m.pass(), fill(host); });
}

void show_copy_of(object_number control, object_number host) {
    if (gui_is_descendant(control, host)) gui_creation_failed(""); // it would be within itself
    const temp_entry space{ole_new_instance(control, gui_object_space(host), name_of_shown)};
    const object_number shown = pock_object_handle_of(space.value);
    if (!shown || !gui_is_live(host)) gui_creation_failed();
    settings_of(shown).visible = true; // though the one that it was copied from be hidden
    gui_queue_visibility(shown);
    fill(host);
}

void set_members(object_number host) { // as ⎕WC said
    const temp_entry values{pock_share(gui_stored(host, member_values))};
    for (word i = 0; values && i < values->item_count(); ++i) {
        const temp_entry pair{pock_share(values->items()[i])};
        const std::u16string name = pock_to_u16(pair->items()[0].get());
        const temp_entry value{pock_item_at(pair, 1)};
        ocx_set_property(host, name, value.value);
    }
    temp_entry none;
    gui_store(host, member_values, none);
}

void create_control(const creation& made) {
    const object_number host = made.object;
    gui_create_window(host, {.style = {.edge = border::none}}, host_procedure);
    if (made.given) {
        const object_number control =
            class_meant_by(made.given->value(prop::class_id), made.given->value(prop::class_name));
        const extent usual = gui_object_pixel_rect(control).size();
        if (!made.given->given(prop::size))
            gui_move_object(host, rect::at(gui_object_pixel_rect(host).corner(), usual));
        show_copy_of(control, host);
    }
    const object_number shown = shown_in(host); // what was saved or copied has it already
    if (!shown) gui_creation_failed();
    ole_client& client = gui_native<ole_client>(host);
    client.take(host, ole_dispatch_of_space(gui_object_space(shown)));
    set_members(host);
    if (gui_bindings(host)) client.sinks.connect_all(host);
}

bool control_method(method_call& call) {
    if (call.number == gui_event::show_properties) return true; // a control made of others has no pages of its own
    return ole_client_routines.method(call);
}

held get_of_control(const property_request& request) {
    const object_number shown = is_the_designs(request.code) ? shown_in(request.object) : 0;
    return shown ? gui_get_property(shown, request.code) : ole_client_routines.get(request);
}

} // namespace

const class_routines ocx_class_routines{.create = create_class, .get = get_of_class, .method = class_method};

const class_routines ocx_control_routines{
    .base = &window_routines,
    .create = create_control,
    .destroy = [](object_number host) { ole_client_routines.destroy(host); },
    .get = get_of_control,
    .apply = [](const property_change& change) { return ole_client_routines.apply(change); },
    .method = control_method,
};

} // namespace zalvor
