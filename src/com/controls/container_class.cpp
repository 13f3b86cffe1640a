/*
 * Answers a control's questions about the form that shows it. Colours and font aren't kept here:
 * they are looked up when asked for, from the site of the control that is the container's parent.
 * ocx_container_property makes the container on first use and later finds it among the control's
 * children.
 */
#include "com/controls/container_class.h"

#include "codes/err.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/methods.h"
#include "gui/making/object_create.h"
#include "gui/making/object_get.h"
#include "gui/making/object_life.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/windows/ambient_changes.h"
#include "gui/windows/object_look.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

held colour_value(colour of) { return gui_colour_value({colour_spec::rgb, of.red, of.green, of.blue}); }

held font_on(object_number site) {
    // The search is for an object with a stored font, whose recorded value is then the answer;
    // without such an object the result is empty.
    const auto has_font = [](const gui_record& at) { return bool(gui_stored(at.number, prop::font_obj)); };
    const object_number owner = gui_find_ancestor(site, has_font);
    return owner ? gui_recorded_value(owner, prop::font_obj) : held{};
}

held get_of_site(const property_request& request) {
    const object_number site = ocx_site_of(gui_parent_handle(request.object));
    if (!site) return {};
    switch (request.code) {
    case prop::f_col: return colour_value(gui_object_fg_colour(site));
    case prop::b_col: return colour_value(gui_object_bg_colour(site));
    case prop::font_obj: return font_on(site);
    default: return {};
    }
}

void keep_font(const property_change& change) {
    if (change.code == prop::font_obj) err_signal(err::domain); // the form's font isn't the control's to set
}

bool refuse_query(method_call& call) {
    if (call.number == gui_event::ole_query_interface) err_signal(err::nonce);
    return false;
}

} // namespace

const class_routines active_x_container_routines{.check = keep_font, .get = get_of_site, .method = refuse_query};

held ocx_container_property(object_number control) {
    if (const object_number known = gui_child_of_class(control, gui_class::active_x_container))
        return pock_share(gui_object_space(known));
    temp_entry made{gui_make_unnamed_object(u"ActiveXContainer", control)};
    // Ties the object to the control, so that the search above finds it next time even when the
    // caller has given up its reference.
    gui_keep_with_parent(pock_object_handle_of(made.value));
    return made.give();
}

} // namespace zalvor
