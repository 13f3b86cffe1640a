/*
 * Sets up the record of the Root and the rules that set it apart: it can't be made from a
 * description, and its coordinates and translation can't be inherited.
 */
#include "gui/making/kinds/root_class.h"

#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/forms/screen_properties.h"
#include "gui/properties/gui_desc.h"
#include "gui/properties/usual_settings.h"
#include "runtime/settings/settings.h"

namespace zalvor {

namespace {

constexpr float whole_screen = 100; // in Prop units

void check(const property_change& change) { // it has nobody to inherit from
    if (change.code == prop::coord && change.given.coord == gui_coord_mode::inherit) err_signal(err::nonce);
    if (change.code == prop::translate && change.given.translate == gui_translate::inherit) err_signal(err::domain);
}

// Runs as prepare, before anything is built, so a description of a Root ends in a DOMAIN ERROR
// with nothing to undo.
void refuse(gui_desc&) { err_signal(err::domain); }

} // namespace

const class_routines root_routines{.base = &screen_routines, .prepare = refuse, .check = check};

// The defaults of the class come first and are then overridden; the other way round they would
// wipe these values out.
void gui_init_root_record() {
    gui_settings& root = pock_object_record(root_object).settings = gui_default_settings(gui_class::root, 0);
    root.coord = gui_coord_mode::prop;
    root.posn_y = root.posn_x = 0;
    root.size_y = root.size_x = whole_screen;
    root.visible = false;
    root.edge_style = gui_edge_style::plinth;
    root.translate = gui_translate::translate;
    root.expose_root = cfg_get_int("PropertyExposeRoot", 0) != 0;

    gui_set_bindings(root_object, {});
    // Each stored value is replaced by an empty entry, but the list of unnamed children stays as
    // it is.
    for (const prop::code code : gui_stored_codes(root_object)) {
        temp_entry none;
        if (code != kept::unnamed_children) gui_store(root_object, code, none);
    }
}

} // namespace zalvor
