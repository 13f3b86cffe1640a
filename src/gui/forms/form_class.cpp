#include "gui/forms/form_class.h"

#include "gui/events/signalling.h"
#include "gui/forms/frame_class.h"
#include "gui/properties/gui_desc.h"
#include "gui/windows/object_look.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "platform/windows/screen.h"

namespace zalvor {

namespace {

// Posted, since the activation may only be on its way to another window of ours.
struct activation_changed {};

void follow_activation() {
    static bool was_active = false;
    const bool is_active = os_active_window() != window_id::none;
    if (std::exchange(was_active, is_active) != is_active)
        evt_signal_event({gui_event::activate_app, root_object, {is_active}});
}

void report_display() {
    const screen_facts screen = os_screens().front();
    evt_signal_event(
        {gui_event::display_change, root_object, {screen.area.height(), screen.area.width(), screen.bits_per_pixel}});
}

reply own_procedure(object_number form, message& m) {
    if (m.is<msg::activated>()) os_post(m.to, activation_changed{});
    if (m.is<activation_changed>()) follow_activation();
    return swin_form_wndproc(form, m);
}

void gui_apply_translucency(object_number form) {
    constexpr int opaque = 255;
    const int alpha = pock_object_record(form).settings.alpha_blend;
    os_set_opacity(gui_object_hwnd(form), alpha > opaque ? 1 : double(alpha & opaque) / opaque);
}

void apply_icon(object_number form) {
    os_set_icon(gui_object_hwnd(form), gui_image_of(gui_stored(form, prop::icon_obj)));
}

void refuse_mask_colour(const gui_settings& of) { // no desktop here makes holes of one colour
    if (gui_colour_of_spec(of.mask_col)) err_signal(err::nonce);
}

void create(const creation& made) {
    [[maybe_unused]] static const bool observing = (os_observe_screens(report_display), true);
    win_create_form(made.object, own_procedure);
    if (pock_object_record(made.object).settings.alpha_blend != gui_settings().alpha_blend)
        gui_apply_translucency(made.object);
    if (gui_stored(made.object, prop::icon_obj)) apply_icon(made.object);
}

void check(const property_change& change) {
    if (change.code == prop::sizeable) err_signal(err::nonce);
    if (change.code == prop::mask_col) refuse_mask_colour(change.given);
}

void resource_changed(object_number form, object_number resource) {
    if (gui_is(resource, gui_class::icon)) apply_icon(form);
}

bool apply(const property_change& change) {
    if (change.code == prop::alpha_blend) gui_apply_translucency(change.object);
    if (change.code == prop::icon_obj) apply_icon(change.object);
    return false;
}

} // namespace

const class_routines form_routines{.base = &frame_routines,
                                   .prepare = [](gui_desc& desc) { refuse_mask_colour(desc); },
                                   .create = create,
                                   .check = check,
                                   .resource_changed = resource_changed,
                                   .apply = apply};

} // namespace zalvor
