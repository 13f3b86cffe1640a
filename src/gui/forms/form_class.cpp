/*
 * Adds to the shared frame what only a Form has: an icon for its window, opacity and a hole
 * colour, and two events of the Root, for activation of the application and for a change of
 * display. Messages pass through form_procedure first and then go on to swin_form_wndproc.
 * Properties that change later are applied by the same functions that creation uses.
 */
#include "gui/forms/form_class.h"

#include "gui/classes/codes/frame_codes.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/signalling.h"
#include "gui/forms/frame_class.h"
#include "gui/forms/frame_parts.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/windows/object_look.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "platform/windows/screen.h"

namespace zalvor {

namespace {

// Posted, since the activation may only be on its way to another window of ours.
struct activation_changed {};

// Every Form reports its own activation, so moving between two of our windows calls this more than
// once. The last answer is kept for all Forms together, and ActivateApp is signalled only when it
// differs.
void follow_activation() {
    static bool was_active = false;
    const bool is_active = os_active_window() != window_id::none;
    if (std::exchange(was_active, is_active) != is_active)
        evt_signal_event({gui_event::activate_app, root_object, {is_active}});
}

// Only the first screen is reported, with its height before its width.
void report_display() {
    const screen_facts screen = os_screens().front();
    evt_signal_event(
        {gui_event::display_change, root_object, {screen.area.height(), screen.area.width(), screen.bits_per_pixel}});
}

// The activation is not used up here: after posting, the message still reaches swin_form_wndproc,
// which may move the focus to the active document.
reply form_procedure(object_number form, message& m) {
    if (m.is<msg::activated>()) os_post(m.to, activation_changed{});
    if (m.is<activation_changed>()) follow_activation();
    return swin_form_wndproc(form, m);
}

void gui_apply_translucency(object_number form) {
    os_set_opacity(gui_object_hwnd(form), gui_opacity_of(form));
    os_set_hole_colour(gui_object_hwnd(form), gui_colour_of_spec(pock_object_record(form).settings.mask_col));
}

void gfx_apply_icon(object_number form) { os_set_icon(gui_object_hwnd(form), gui_frame_icon(form)); }

void create_form(const creation& made) {
    // The static makes the first Form register the observer, and later ones don't, so one change
    // of display gives one event however many Forms there are.
    [[maybe_unused]] static const bool observing = (os_observe_screens(report_display), true);
    // The window must exist before opacity and icon are set, as both are given to its handle.
    win_create_form(made.object, form_procedure);
    gui_apply_translucency(made.object);
    if (gui_frame_icon(made.object)) gfx_apply_icon(made.object);
}

// Sizeable can't be changed once a Form exists: the attempt gives a NONCE ERROR.
void check_form(const property_change& change) {
    if (change.code == prop::sizeable) err_signal(err::nonce);
}

void form_resource_changed(object_number form, object_number resource) {
    if (gui_is(resource, gui_class::icon)) gfx_apply_icon(form);
}

bool apply_to_form(const property_change& change) {
    if (change.code == prop::alpha_blend || change.code == prop::mask_col) gui_apply_translucency(change.object);
    if (change.code == prop::icon_obj) gfx_apply_icon(change.object);
    return false;
}

} // namespace

const class_routines form_routines{.base = &frame_routines,
                                   .create = create_form,
                                   .check = check_form,
                                   .resource_changed = form_resource_changed,
                                   .apply = apply_to_form};

// Goes through all Forms, including those with icons of their own, which just get the same one
// again.
void gui_refresh_form_icons() {
    for (const object_number object : gui_all_objects())
        if (gui_is(object, gui_class::form)) gfx_apply_icon(object);
}

} // namespace zalvor
