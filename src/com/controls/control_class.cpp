/*
 * Supplies the routines of the class ActiveXControl on top of those of windows, and finds such a
 * control by its name or id. When one is made, its window exists before the event pre_create is
 * signalled, and the realised step sets the mark that font_changed tests later. Properties aren't
 * stored here but fetched on request from the code that registers, serves or contains the control.
 */
#include "com/controls/control_class.h"

#include "codes/err.h"
#include "com/client/last_error.h"
#include "com/client/member_info.h"
#include "com/controls/container_class.h"
#include "com/server/ole_server_class.h"
#include "com/server/registering.h"
#include "com/server/served_object.h"
#include "com/server/served_types.h"
#include "com/types/export_lists.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/windows/ambient_changes.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

held get(const property_request& request) {
    switch (request.code) {
    case prop::class_id: return pock_from_utf8(ole_class_id(request.object));
    case prop::type_lib_id: return pock_from_utf8(ole_workspace_libid());
    case prop::type_lib_file: return pock_from_utf8(ole_typelib_file());
    case prop::last_error: return ocx_last_error_property(request.object);
    case prop::container: return ocx_container_property(request.object);
    default: return {};
    }
}

// Starts out false, so font changes while the control is still being made aren't passed on.
struct readiness {
    bool has_been_made = false;
};

void refuse_second(gui_desc& given) { // an OCXControl shows just the copy that it makes itself
    if (gui_is(given.parent, gui_class::ocx_control)) err_signal(err::domain);
}

void create(const creation& made) {
    gui_create_window(made.object, {});
    evt_signal_event({gui_event::pre_create, made.object, {made.given != nullptr}}); // 0: a copy, or from a file
}

void font_changed(object_number control) {
    // A control with a font of its own isn't affected by the font around it, so it is told of no
    // ambient change.
    const bool has_its_own = bool(gui_stored(control, prop::font_obj));
    if (gui_native<readiness>(control).has_been_made && !has_its_own) ocx_ambient_changed(control, ambient::font);
}

bool method(method_call& call) {
    constexpr word changed_item = 3;
    if (call.number == gui_event::ole_register || call.number == gui_event::ole_unregister)
        err_signal(err::nonce); // no other program can show our controls
    if (call.number != gui_event::ambient_changed) return ocx_set_member_info(call) || ocx_info_method(call);
    // Item 3 of the message tells which ambient property has changed; 0 is taken where it is left
    // out.
    ocx_ambient_apply(call.object, ambient(evt_message_int(call, changed_item, 0)));
    return true;
}

} // namespace

const class_routines active_x_control_routines{
    .base = &window_routines,
    .prepare = refuse_second,
    .create = create,
    .realised = [](const creation& made) { gui_native<readiness>(made.object).has_been_made = true; },
    .font_changed = font_changed,
    .destroy = ole_control_gone,
    .get = get,
    .method = method,
};

object_number ocx_find_control_class(const std::u16string& name_or_id) {
    // Copies shown inside an OCXControl are passed over, so the result is a control in its own
    // right, the first that fits in the order of gui_all_objects; 0: none goes by this name or id.
    for (const object_number control : gui_all_objects())
        if (gui_is(control, gui_class::active_x_control) && !gui_parent_is(control, gui_class::ocx_control) &&
            ole_goes_by(control, name_or_id))
            return control;
    return 0;
}

} // namespace zalvor
