#include "gui/making/root_record.h"

#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/objects/object.h"
#include "gui/properties/values/usual_settings.h"
#include "runtime/settings/settings.h"

namespace zalvor {

namespace {

constexpr float whole_screen = 100; // in Prop units

} // namespace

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
    // ⎕EX'.' leaves the objects of other threads: the list of those without a name must stay, since it holds them.
    for (const prop::code code : gui_stored_codes(root_object)) {
        temp_entry none;
        if (code != kept::unnamed_children) gui_store(root_object, code, none);
    }
}

} // namespace zalvor
