#include "dotnet/controls/net_control_class.h"

#include "dotnet/bridge/net_call.h"
#include "dotnet/calls/net_events.h"
#include "dotnet/objects/net_objects.h"
#include "gui/grid/grid_class.h"
#include "gui/windows/window_class.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "platform/windows/guest.h"
#include "platform/windows/pump.h"
#include "platform/windows/screen.h"

namespace zalvor {

namespace {

constexpr int clock_id = 1;
constexpr double clock_seconds = 0.1; // for what moves by itself: a caret, an animation

void let_controls_act(object_number one) { // what their display has sent; events may call APL
    const word control = net_object_number(one);
    if (!control) return;
    net_message request, answer;
    net_call(clr_operation::serve_controls, request.in_domain(clr_domain_of(control)), answer);
}

void tell_size(object_number object, extent now) {
    if (const word control = net_object_number(object)) {
        net_message request, answer;
        net_call(clr_operation::size_control, request.object(control).number(now.width).number(now.height), answer);
    }
}

void take_focus(object_number object) { // the keys that our window would get are meant for the control
    if (const word control = net_object_number(object)) {
        net_message request, answer;
        net_call(clr_operation::focus_control, request.object(control), answer);
    }
}

reply control_procedure(object_number object, message& m) {
    return m.handle(
        [&](msg::sized& now) { tell_size(object, now.to); }, [&](msg::focus_gained&) { take_focus(object); },
        [&](msg::descriptor_ready&) { let_controls_act(object); }, [&](msg::timer&) { let_controls_act(object); });
}

void create(const creation& made) {
    if (!made.given) return; // what comes from a file has lost it
    const word control = os_can_make_windows() ? net_construct_for(made.object) : 0;
    if (!control) gui_creation_failed();
    const window_id window = gui_create_window(made.object, {}, control_procedure);
    net_message request, answer;
    net_call(clr_operation::open_control, request.object(control), answer);
    const temp_entry guest{answer.next_value()}, connection{answer.next_value()};
    temp_entry value_property{answer.next_value()};
    gui_store(made.object, value_property_name, value_property);
    if (!os_embed_window(window, std::uint64_t(pock_item_int(guest.get(), 0, 0)))) gui_creation_failed();
    os_watch_descriptor(window, int(pock_item_int(connection.get(), 0, 0)), {.readable = true});
    os_set_timer(window, clock_id, clock_seconds);
    tell_size(made.object, os_client_rect(window).size());
    net_bind_events(made.object);
}

} // namespace

const class_routines net_control_routines{.base = &window_routines, .create = create};

} // namespace zalvor
