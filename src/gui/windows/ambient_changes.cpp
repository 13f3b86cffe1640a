#include "gui/windows/ambient_changes.h"

#include "gui/classes/codes/foreign_codes.h"
#include "gui/events/signalling.h"
#include "gui/objects/object_tree.h"
#include "gui/windows/object_look.h"
#include "memory/values/pockutil.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

std::u16string_view ocx_ambient_name(ambient property) {
    switch (property) {
    case ambient::back_colour: return u"DISPID_AMBIENT_BACKCOLOR";
    case ambient::font: return u"DISPID_AMBIENT_FONT";
    case ambient::fore_colour: return u"DISPID_AMBIENT_FORECOLOR";
    }
    return u"";
}

} // namespace

object_number ocx_site_of(object_number control) {
    const auto is_site = [](const gui_record& at) { return at.class_code != gui_class::ocx_control; };
    return gui_is(control, gui_class::active_x_control) ? gui_find_ancestor(gui_parent_handle(control), is_site) : 0;
}

void ocx_tell_controls_on(object_number site, ambient changed) {
    for (const object_number below : gui_tree_of(site))
        if (ocx_site_of(below) == site) ocx_ambient_changed(below, changed);
}

void ocx_ambient_changed(object_number control, ambient changed) {
    const temp_entry name{pock_from_wstr(ocx_ambient_name(changed))};
    const auto signal = [&](object_number to) {
        return evt_signal_event({gui_event::ambient_changed, to, {double(changed)}, 0, &name});
    };
    for (const object_number child : gui_children(control))
        if (gui_is(child, gui_class::active_x_container)) signal(child);
    if (!signal(control)) ocx_ambient_apply(control, changed);
}

void ocx_ambient_apply(object_number control, ambient changed) {
    if (!gui_is_live(control) || changed == ambient::font) return; // windows get fonts by themselves
    gui_dress_window(control);
    os_invalidate(gui_object_hwnd(control));
    ocx_tell_controls_on(control, changed);
}

} // namespace zalvor
