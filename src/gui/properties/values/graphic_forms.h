// The forms of the arrays that describe shapes and pictures. Whether they fit each other is their class's to say.
#pragma once

#include "gui/properties/values/array_forms.h"

namespace zalvor {

// A set of points is y x, a matrix of such rows, or the two vectors (ys)(xs).
bool gfx_is_list_of_sets(held points);

namespace form {

// `pairs` is the Size of a Rect, `corner_pairs` its Radius, and `lengths` the Size of a Marker.
extern const array_form points, pairs, corner_pairs, lengths;
extern const array_form reals_or_zero, line_widths, vertical_alignments, fill_styles, marker_styles;
extern const array_form colour_indexes, colour_numbers, colour_table, mask;

} // namespace form

} // namespace zalvor
