/*
 * Makes the real font behind a Font object and keeps the object's properties equal to what came
 * out. Creation and changes both go through realise, which makes a font from the recorded
 * properties, keeps it in the object's native data and writes the resulting description back. A
 * rebuild also refreshes the objects that use the font.
 */
#include "gui/fonts/font_class.h"

#include "codes/err.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/print_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/making/object_create.h"
#include "gui/objects/object_inherit.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/text_values.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

struct font_data {
    font face;
    word handle = 0;
};

// The counterpart of record_spec: a property added to one must be added to the other, or it is
// lost at the next rebuild.
font_spec recorded_spec(object_number object) {
    const gui_settings& s = pock_object_record(object).settings;
    return {{.face = text_array_to_wide(gui_stored(object, prop::p_name)),
             .height = s.font_height,
             .weight = s.font_weight,
             .italic = s.italic,
             .underline = s.underline,
             .fixed = s.fixed,
             .rotation = s.font_rotate},
            s.font_charset};
}

void record_spec(object_number object, const font_spec& spec) {
    gui_settings& s = pock_object_record(object).settings;
    s.font_height = spec.plan.height;
    s.font_weight = spec.plan.weight;
    s.italic = spec.plan.italic;
    s.underline = spec.plan.underline;
    s.fixed = spec.plan.fixed;
    s.font_rotate = spec.plan.rotation;
    s.font_charset = spec.charset;
    // The height just recorded is a font's height in pixels, so Coord has to become a pixel type
    // with it.
    s.coord = gui_pixel_type(s.coord);
    temp_entry name{pock_from_u32str(spec.plan.face)};
    gui_store(object, prop::p_name, name);
}

// Without a face it returns before anything is touched, so a failed rebuild leaves the former
// font, handle and properties in place. The counter is raised before use: the first font gets 1,
// and a rebuilt Font gets a new handle.
bool realise(object_number object, const font_spec& wanted) {
    static word handles = 0;
    const made_font made = win_create_font_handle(wanted, object);
    if (!made.face) return false;
    gui_native<font_data>(object) = {made.face, ++handles};
    record_spec(object, win_font_spec_from_handle(made));
    return true;
}

void create_font(const creation& made) {
    if (!realise(made.object, recorded_spec(made.object))) gui_creation_failed();
}

void check_font(const property_change& change) {
    if (change.code == prop::font_coord) err_signal(err::domain);
}

// The new properties are read back from the record, so they must be there before this runs.
// However many of them are given together, the font is rebuilt once.
void win_font_set_properties(object_number object, const gui_desc& given) {
    constexpr prop::code of_the_font[] = {prop::p_name,    prop::size,   prop::fixed,  prop::italic,
                                          prop::underline, prop::weight, prop::rotate, prop::char_set};
    if (std::ranges::any_of(of_the_font, [&](prop::code code) { return given.given(code); }))
        win_rebuild_font_object(object, recorded_spec(object));
}

held get_of_font(const property_request& request) {
    return request.code == prop::handle ? pock_from_u64(gui_native<font_data>(request.object).handle) : held{};
}

} // namespace

const class_routines font_routines{
    .create = create_font, .check = check_font, .finish = win_font_set_properties, .get = get_of_font};

// A dying Font counts as none, so its users fall back to another font while it goes.
font win_font_of(object_number object) {
    const bool is_usable = gui_is(object, gui_class::font) && !pock_object_record(object).dying;
    return is_usable ? gui_native<font_data>(object).face : nullptr;
}

// The users are told only after a new font was made.
void win_rebuild_font_object(object_number object, const font_spec& wanted) {
    if (realise(object, wanted)) gui_refresh_resource_users(object);
}

} // namespace zalvor
