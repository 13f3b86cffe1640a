/*
 * Converts places between the units of Posn and Size and pixels, in both directions. gui_units_of
 * chooses the parent that measures an object, and gui_units_in copies that parent's size and
 * ranges into two axes, or names a Grid whose lines count instead. The conversions then work from
 * this copy, though a Grid is asked again at each call. Units must therefore be taken anew after
 * the parent's size or range has changed.
 */
#include "gui/places/coords.h"

#include "codes/err.h"
#include "gui/objects/class_routines.h"
#include "gui/objects/object_inherit.h"
#include "gui/objects/object_tree.h"
#include "gui/places/places.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "platform/windows/screen.h"

#include <cmath>
#include <utility>

namespace zalvor {

namespace {

using enum gui_coord_mode;

constexpr int per_cent = 100;

// Object 0 is settled first, so no Coord is looked up for it.
bool is_scaled(object_number object) { return object == 0 || gui_get_coord(object) == scaled_pixel; }

// A cell begins behind the grid line that its number names.
rect cells_to_pixels(object_number grid, gui_place place) {
    using enum direction;
    const auto pixel = [=](direction along, float at) {
        return gui_round_to_pixel(gui_cell_to_pixel(grid, along, at));
    };
    // The 1 steps over the line itself at the left and top, while the right and bottom edges stand
    // on the next line. With cells 1 and 2 at pixels 20 and 40, x 1 and width 1 give left 21 and
    // right 40.
    return {pixel(horizontal, place.x) + 1, pixel(vertical, place.y) + 1, pixel(horizontal, place.x + place.width),
            pixel(vertical, place.y + place.height)};
}

gui_place pixels_to_cells(object_number grid, rect pixels) {
    using enum direction;
    const auto cell_at = [=](direction along, int pixel) { return float(gui_pixel_to_cell(grid, along, pixel)); };
    // Takes back the 1 that cells_to_pixels added: left 21 asks for pixel 20, which is cell 1
    // again, and right 40 gives 2, so the width returns as 1.
    const float x = cell_at(horizontal, pixels.left - 1), y = cell_at(vertical, pixels.top - 1);
    return {x, y, cell_at(horizontal, pixels.right) - x, cell_at(vertical, pixels.bottom) - y};
}

} // namespace

double gui_cell_to_pixel(object_number grid, direction along, double cell) {
    // The class routine cell_place serves both directions, and the last member of the query tells
    // it which. If no class answers, the result is 0, which cannot be told from a true 0.
    const cell_query query{grid, along, cell, cell_query::to_pixel};
    return gui_first_answer(grid, &class_routines::cell_place, query).value_or(0);
}

double gui_pixel_to_cell(object_number grid, direction along, double pixel) {
    const cell_query query{grid, along, pixel, cell_query::to_cell};
    return gui_first_answer(grid, &class_routines::cell_place, query).value_or(0);
}

gui_place gui_stored_place(const gui_settings& of) { return {of.posn_x, of.posn_y, of.size_x, of.size_y}; }

// Only User has an origin to subtract. With a range from 10 to 20 over 200 pixels, position 15
// becomes 5 * 20 = 100. A range that runs backwards makes both factors negative, so the axis is
// simply turned round.
int gui_axis::position_to_pixels(float position) const {
    return coord == user ? gui_round_to_pixel((position - start) * (length / (end - start)))
                         : length_to_pixels(position);
}

int gui_axis::length_to_pixels(float units) const {
    switch (coord) {
    case gui_coord_mode::prop: return gui_round_to_pixel(double(float(length) * units) / per_cent);
    case user: return gui_round_to_pixel(float(length / (end - start)) * units);
    // Rounded before it is scaled, so 10.4 counts as 10 at every DPI.
    case scaled_pixel: return win_dpi_scale_always(gui_round_to_pixel(units));
    default: return gui_round_to_pixel(units);
    }
}

// Undoes position_to_pixels: with the range 10 to 20 over 200 pixels, pixel 100 is a length of 5,
// and the start makes it 15.
double gui_axis::position_to_units(int at) const { return length_to_units(at) + (coord == user ? start : 0); }

double gui_axis::length_to_units(int pixels) const {
    if (is_empty()) return 0;
    switch (coord) {
    // The product is a double before the division, so one pixel of 300 gives 0.33 and not 0.
    case gui_coord_mode::prop: return double(pixels) * per_cent / length;
    case user: return pixels * (end - start) / length;
    case scaled_pixel: return win_dpi_unscale_always(pixels);
    default: return pixels;
    }
}

// Only Prop and User divide by the length. For other Coords gui_units_in leaves it at 0 without
// measuring the parent, and that 0 must not count as empty.
bool gui_axis::is_empty() const { return length == 0 && (coord == gui_coord_mode::prop || coord == user); }

gui_units gui_units_in(object_number parent, gui_coord_mode coord) {
    const gui_settings& ranges = pock_object_record(parent).settings;
    const bool is_relative = coord == gui_coord_mode::prop || coord == user;
    const extent size = is_relative ? gui_get_rect(parent).size() : extent{};
    const object_number cells_of = coord == cell && gui_is(parent, gui_class::grid) ? parent : 0;
    // The tests above need the Coord as it was passed, so they must come before this line replaces
    // it. A cell Coord under a parent that is no Grid leaves cells_of at 0, and the axes are used.
    coord = gui_pixel_type(coord);
    return {{coord, size.width, ranges.x_start, ranges.x_end},
            {coord, size.height, ranges.y_start, ranges.y_end},
            cells_of};
}

object_number gui_coord_parent(object_number object) {
    using enum gui_class;
    // These are measured by the Root even if another object is their parent.
    const bool on_screen =
        gui_is(object, form) || gui_is(object, session) || gui_is(object, property_sheet) || gui_is(object, tip_field);
    const bool is_lone_page = gui_is(object, html_renderer) && !pock_object_record(object).settings.as_child;
    return on_screen || is_lone_page ? root_object : gui_parent_handle(object);
}

gui_units gui_units_of(object_number object) { return gui_units_in(gui_coord_parent(object), gui_get_coord(object)); }

gui_units gui_inner_units(object_number object) {
    // The comparison relies on the order of record_kind. An object beyond window that keeps no
    // drawing has no area of its own to count in, so its points use the units of its own Posn.
    const bool has_inside = pock_object_record(object).kind <= record_kind::window || gfx_keeps_what_is_drawn(object);
    return has_inside ? gui_units_in(object, gui_get_coord(object)) : gui_units_of(object);
}

// Places that meet share an edge, because the far edge is rounded as a position too. In pixels, x
// 0.6 and width 0.6 give the edges 1 and 1, so no width is left, where gui_user_to_pixel_extent
// gives 1 and 2.
rect gui_user_to_pixels(const gui_units& units, gui_place place) {
    if (units.cells_of) return cells_to_pixels(units.cells_of, place);
    return {units.across.position_to_pixels(place.x), units.down.position_to_pixels(place.y),
            units.across.position_to_pixels(place.x + place.width),
            units.down.position_to_pixels(place.y + place.height)};
}

rect gui_user_to_pixel_extent(const gui_units& units, gui_place place) {
    if (units.cells_of) return cells_to_pixels(units.cells_of, place);
    return rect::at({units.across.position_to_pixels(place.x), units.down.position_to_pixels(place.y)},
                    {units.across.length_to_pixels(place.width), units.down.length_to_pixels(place.height)});
}

gui_place gui_pixels_to_user(const gui_units& units, rect pixels, gui_place place) {
    if (units.cells_of) return pixels_to_cells(units.cells_of, pixels);
    // Each axis is decided alone: in Prop under a parent 0 pixels wide and 100 high, x and width
    // stay as the caller passed them, while y and height are worked out.
    if (!units.across.is_empty()) {
        place.x = float(units.across.position_to_units(pixels.left));
        place.width = float(units.across.length_to_units(pixels.width()));
    }
    if (!units.down.is_empty()) {
        place.y = float(units.down.position_to_units(pixels.top));
        place.height = float(units.down.length_to_units(pixels.height()));
    }
    return place;
}

action win_set_dpi_percentage() {
    // An argument that is not numeric counts as 0 and so meets the same domain error as zero and
    // negative numbers.
    const int wanted = reg.right->is_numeric() ? pock_item_int(reg.right.get(), 0, 0) : 0;
    if (wanted <= 0) err_signal(err::domain);
    const int former = win_dpi_percentage();
    win_choose_dpi_percentage(wanted);
    return give(pock_from_int(former));
}

int gui_dpi_scale_for(object_number object, int n) { return is_scaled(object) ? win_dpi_scale_always(n) : n; }

} // namespace zalvor
