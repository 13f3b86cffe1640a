// Points come in three layouts, and every item is changed in its place:
//   y1 x1 y2 x2 …            a matrix of two columns, or a simple vector
//   (y1 y2 …)(x1 x2 …)       the two columns apart
//   (layout)(layout) …       several sets: one shape each
#include "gui/shapes/shape_units.h"

#include "gui/objects/class_routines.h"
#include "gui/places/coords.h"
#include "gui/properties/values/graphic_forms.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"

#include <cfloat>

namespace zalvor {

namespace {

using enum direction;

// The three numbers are origin, pixels and units: so many units from the origin on span so many
// pixels. A user axis from 10 to 30 on 400 pixels puts 15 at (15-10)×400÷20 = 100.
shape_axis axis_of(const gui_axis& axis) {
    constexpr double per_cent = 100;
    switch (axis.coord) {
    case gui_coord_mode::prop: return {0, double(axis.length), per_cent};
    case gui_coord_mode::user: return {axis.start, double(axis.length), axis.end - axis.start};
    // At 150 per cent, 10 units are 15 pixels.
    case gui_coord_mode::scaled_pixel: return {0, double(win_dpi_percentage()), per_cent};
    default: return {};
    }
}

// Works in floating point whatever the type of the numbers, and squeezes the result afterwards. An
// infinite result is stored as the largest finite number.
template <class Change> held changed_numbers(const slot& numbers, Change change) { // by change(number, its place)
    temp_entry result;
    double* const items = pock_new_like(result, element_type::float64, numbers)->data<double>();
    for (word i = 0; i < numbers->item_count(); ++i)
        items[i] = std::clamp(change(pock_item_float(numbers.get(), i, 0), i), -DBL_MAX, DBL_MAX);
    pock_squeeze(result.get());
    return result.give();
}

struct conversion {
    const coord_converter& convert;
    measure what;
    object_number shape;

    // The anchor comes from the Points that are stored at this moment, not from a copy taken at
    // the start.
    double converted(double number, direction along, word item) const {
        const double anchor =
            what == measure::length ? gfx_anchor_point(gui_stored(shape, prop::points), item, along) : 0;
        return convert(number, along, what, anchor);
    }
    held lengths(const slot& value, direction along) const {
        return changed_numbers(value, [&](double number, word i) { return converted(number, along, i); });
    }
    held pairs(const slot& value) const {
        // Even places are y and odd ones x, two to an item: place 5 is the x of item 2.
        if (!value->is_nested())
            return changed_numbers(
                value, [&](double n, word i) { return converted(n, i % 2 ? horizontal : vertical, i / 2); });
        return pock_vector_of(
            2, [&](word i) { return lengths(temp_entry{pock_item_at(value, i)}, i ? horizontal : vertical); });
    }
    held sets(const slot& value) const {
        if (!gfx_is_list_of_sets(value.value)) return pairs(value);
        return pock_vector_of(value->item_count(), [&](word i) { return pairs(temp_entry{pock_item_at(value, i)}); });
    }
};

} // namespace

// A position is counted from the origin and shifted to the first pixel, whereas a length is just
// scaled. For cells, `from` is the cell position where the length starts; without it a length
// would be measured at cell 0.
double shape_axis::to_pixels(double value, measure what, double from) const {
    if (cells_of == 0)
        return what == measure::position ? (value - origin) * pixels / units + first_pixel : value * pixels / units;
    const auto pixel_of = [&](double cell) { return gui_cell_to_pixel(cells_of, along, cell); };
    // A length has the grid lines at both ends in it: 101 pixels for a cell that is 100 wide.
    return what == measure::position ? pixel_of(value) : pixel_of(from + value) - pixel_of(from) + 1;
}

// Takes off the pixel that to_pixels adds to a length in cells. If cell 2 begins at pixel 200 and
// is 100 wide, 101 pixels from there end at 300, where cell 3 begins: the length is 1.
double shape_axis::to_units(double value, measure what, double from) const {
    if (cells_of == 0)
        return what == measure::position ? (value - first_pixel) * units / pixels + origin : value * units / pixels;
    if (what == measure::position) return gui_pixel_to_cell(cells_of, along, value);
    return gui_pixel_to_cell(cells_of, along, gui_cell_to_pixel(cells_of, along, from) + value - 1) - from;
}

// Moving leaves a length alone on an even scale, but not on cells, where the same pixels may cover
// other cells. It is turned into pixels at the old anchor and back at the new one: one cell of 100
// pixels, moved onto cells of 50, becomes two.
double shape_axis::moved(double value, measure what, double from, int pixels_further) const {
    if (cells_of == 0) return what == measure::position ? value + to_units(pixels_further, measure::length) : value;
    if (what == measure::position) return to_units(to_pixels(value, what) + pixels_further, what);
    return to_units(to_pixels(value, what, from), what, moved(from, measure::position, 0, pixels_further));
}

// Finds the coordinate of the point an item's length starts from. With several sets the first one
// serves. An item beyond the last point takes the first point, as when one point is given for all;
// without points the answer is 0.
double gfx_anchor_point(held points, word item, direction along) {
    if (points && gfx_is_list_of_sets(points)) points = points->item_count() > 0 ? points->items()[0] : held{};
    if (!points) return 0;
    // In a simple layout item 2 has its x at 2×2+1 = 5; with the columns apart it is at 2 in the
    // second.
    const word side = along == horizontal, stride = points->is_nested() ? 1 : 2;
    const held numbers = points->is_nested() ? points->items()[side] : points;
    if (item * stride >= numbers->item_count()) item = 0;
    return numbers->item_count() == 0
               ? 0
               : pock_item_float(numbers.get(), points->is_nested() ? item : item * stride + side, 0);
}

shape_units gfx_choose_converters(object_number parent, gui_coord_mode coord) {
    gui_units units = gui_units_in(parent, coord);
    if (!gui_is(parent, gui_class::grid)) return {axis_of(units.across), axis_of(units.down)};
    // Cells need no scale, as the grid itself is asked where each one lies.
    if (coord == gui_coord_mode::cell) return {{.cells_of = parent}, {.cells_of = parent, .along = vertical}};
    const rect cells = gui_first_answer(parent, &class_routines::surface, std::as_const(parent)).value_or(rect{});
    // In a grid the other units span the area of the cells, not the whole window. The lengths must
    // be set before axis_of reads them. If the cells begin at pixel 40 and are 400 wide, 50 per
    // cent is 50×400÷100+40 = 240.
    units.across.length = cells.width(), units.down.length = cells.height();
    shape_units on_cells{axis_of(units.across), axis_of(units.down)};
    on_cells.across.first_pixel = cells.left, on_cells.down.first_pixel = cells.top;
    return on_cells;
}

held gui_convert_coord_value(object_number shape, prop::code code, const coord_converter& convert) {
    const temp_entry value{pock_share(gui_stored(shape, code))};
    // An empty answer tells the caller that there is nothing to store.
    if (!value || value->item_count() == 0) return {};
    const conversion by{convert, code == prop::points ? measure::position : measure::length, shape};
    // These two hold one number per item. Taken as pairs, every second number would be converted
    // along the wrong axis.
    if (code == prop::radius && gui_is(shape, gui_class::circle)) return by.lengths(value, horizontal);
    if (code == prop::size && gui_is(shape, gui_class::marker)) return by.lengths(value, vertical);
    return by.sets(value);
}

void gui_convert_object_points(object_number shape, const coord_converter& convert,
                               const std::function<bool(prop::code)>& leave_alone) {
    // Each property is stored before the next is converted, and lengths look up their anchor in
    // the stored Points. The order of gfx_geometry therefore decides whether they see the old
    // points or the new ones.
    for (const prop::code code : gfx_geometry)
        if (!leave_alone || !leave_alone(code))
            if (temp_entry value{gui_convert_coord_value(shape, code, convert)}; value) gui_store(shape, code, value);
}

void gfx_rescale_line_width(object_number shape, double factor) {
    const temp_entry widths{pock_share(gui_stored(shape, prop::l_width))};
    if (!widths) return;
    // A width that isn't negative is in pixels and doesn't depend on the units. With a factor of
    // 0.5, 3 ¯4 becomes 3 ¯2.
    temp_entry scaled{changed_numbers(widths, [=](double width, word) { return width < 0 ? width * factor : width; })};
    gui_store(shape, prop::l_width, scaled);
}

} // namespace zalvor
