// The units of shapes, which unlike those of windows are counted in double precision, and the rewriting of a shape's
// Points, Size and Radius when its units or its parent change.
#pragma once

#include "gui/classes/codes/shape_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/objects/object.h"
#include "platform/windows/geometry.h"

#include <functional>

namespace zalvor {

enum class measure : bool { position, length };

// For percents of a form that is 400 pixels wide: origin 0, pixels 400, units 100.
struct shape_axis {
    double origin = 0;            // in units
    double pixels = 1, units = 1; // that are the same length

    int first_pixel = 0;        // where the origin lies: a Grid's cells scroll
    object_number cells_of = 0; // the Grid whose lines are the units, in place of all that
    direction along = direction::horizontal;

    // A length in cells depends on the position that it starts from.
    double to_pixels(double value, measure what, double from = 0) const;
    double to_units(double value, measure what, double from = 0) const;
    double moved(double value, measure what, double from, int pixels_further) const; // as the shape moves
};

struct shape_units {
    shape_axis across, down;
    const shape_axis& operator[](direction along) const { return along == direction::horizontal ? across : down; }
};
shape_units gfx_choose_converters(object_number parent, gui_coord_mode coord);

double gfx_anchor_point(held points, word item, direction along); // where that item's lengths start

// The points come last: a length may depend on the point where it starts, and is converted with the old one.
constexpr prop::code gfx_geometry[] = {prop::size, prop::radius, prop::drawn_size, prop::points};

using coord_converter = std::function<double(double value, direction along, measure what, double anchor)>;
// The property's value with each number converted; empty: it has none.
held gui_convert_coord_value(object_number shape, prop::code code, const coord_converter& convert);
// Converts and stores all of gfx_geometry but what `leave_alone` says.
void gui_convert_object_points(object_number shape, const coord_converter& convert,
                               const std::function<bool(prop::code)>& leave_alone = {});
void gfx_rescale_line_width(object_number shape, double factor); // of negative widths, which are in units

} // namespace zalvor
