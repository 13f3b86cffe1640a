/*
 * Answers for the Root as an object without a window: some properties are read from the screen or
 * the printers on request, and changes are passed on to the objects that show them. An empty
 * answer from root_value leaves the value to the record.
 */
#include "gui/forms/root_class.h"

#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/print_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/forms/form_class.h"
#include "gui/objects/object_inherit.h"
#include "gui/places/places.h"
#include "gui/printing/printer_setup.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/value_makers.h"
#include "gui/windows/object_look.h"
#include "parts/scaling.h"
#include "platform/windows/screen.h"

namespace zalvor {

namespace {

held size_of_screen() { // empty: as the record has it, in per cent
    const gui_coord_mode coord = gui_get_coord(root_object);
    if (coord != gui_coord_mode::scaled_pixel && coord != gui_coord_mode::real_pixel) return {};
    const rect screen = gui_get_rect(root_object);
    // The height comes before the width.
    return gui_int_pair(screen.height(), screen.width());
}

held devcaps_of_screen() {
    constexpr int palette_bits = 8;
    const screen_facts screen = os_screens().front();
    // With 4 bits there are 16 colours and with 8 there are 256. Anything deeper is reported as
    // true_colour, which also keeps the shift small.
    const int colours = screen.bits_per_pixel > palette_bits ? true_colour : 1 << screen.bits_per_pixel;
    return gfx_devcaps(screen.area.size(), screen.millimetres, colours, win_dpi_percentage());
}

held root_value(const property_request& request) {
    switch (request.code) {
    case prop::size: return size_of_screen();
    case prop::dev_caps: return devcaps_of_screen();
    case prop::print_list: return prn_print_list();
    default: return {};
    }
}

// By now the new Coord has been given, so the former one is handed over for the conversion.
bool apply_to_root(const property_change& change) {
    switch (change.code) {
    case prop::coord: gui_change_coord(root_object, change.before.coord); return true;
    case prop::cursor_obj: gui_apply_cursor(root_object); return true;
    case prop::icon_obj: gui_refresh_form_icons(); return true;
    case prop::edge_style: gui_redraw_edges(root_object); return true;
    default: return false;
    }
}

// Both values would point to a parent, but they raise different errors: nonce for Coord and domain
// for Translate.
void check_root(const property_change& change) { // it has nobody to inherit from
    if (change.code == prop::coord && change.given.coord == gui_coord_mode::inherit) err_signal(err::nonce);
    if (change.code == prop::translate && change.given.translate == gui_translate::inherit) err_signal(err::domain);
}

// As the prepare routine it runs for a Root that is about to be created, and it refuses without
// looking at the description.
void refuse_another(gui_desc&) { err_signal(err::domain); }

} // namespace

const class_routines root_routines{
    .prepare = refuse_another, .check = check_root, .get = root_value, .apply = apply_to_root};

} // namespace zalvor
