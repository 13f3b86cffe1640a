// The units in which Posn and Size are counted, and their conversion from and to pixels. Numbers are kept in single
// precision, and halves round away from zero: programs see both.
#pragma once

#include "codes/action.h"
#include "gui/objects/object.h"
#include "parts/scaling.h"
#include "platform/windows/geometry.h"

namespace zalvor {

struct gui_place { // in an object's units
    float x = 0, y = 0, width = 0, height = 0;
};
inline bool gui_is_given(float number) { return number < coordinate_not_given; }
gui_place gui_stored_place(const gui_settings& of);

// One direction of a coordinate system.
struct gui_axis {
    gui_coord_mode coord;
    int length;        // of the parent, in pixels
    double start, end; // its XRange or YRange

    int position_to_pixels(float position) const;
    int length_to_pixels(float units) const;
    double position_to_units(int pixel) const;
    double length_to_units(int pixels) const;
    bool is_empty() const; // then no number of pixels has a meaning in these units
};

struct gui_units {
    gui_axis across, down;
    object_number cells_of = 0; // the Grid whose lines are the units of places; the axes then count pixels
};
gui_units gui_units_in(object_number parent, gui_coord_mode coord);
object_number gui_coord_parent(object_number object); // the Root for one that lies on the screen
gui_units gui_units_of(object_number object);         // of its Posn and Size
gui_units gui_inner_units(object_number object);      // of a point inside it, such as the mouse's

// Of a Grid's client area, as it is scrolled now. A cell's number is a line counted from 0 and a part of that line.
double gui_cell_to_pixel(object_number grid, direction along, double cell);
double gui_pixel_to_cell(object_number grid, direction along, double pixel);

rect gui_user_to_pixels(const gui_units& units, gui_place place);       // each edge is rounded; they may be crossed
rect gui_user_to_pixel_extent(const gui_units& units, gui_place place); // the corner and the size are rounded
// `otherwise` has the numbers for an axis that is empty.
gui_place gui_pixels_to_user(const gui_units& units, rect pixels, gui_place otherwise = {});

// ScaledPixel counts the pixels of a screen with 96 to the inch.
action win_set_dpi_percentage(); // the I-beam; it answers the former
// Turns ScaledPixels into pixels of the screen, also for object 0. If an object has another Coord, the number stays.
int gui_dpi_scale_for(object_number object, int pixels);

} // namespace zalvor
