/*
 * Turns a shape's properties into pixel points, lengths, colours, pens and brushes. The
 * constructors settle the Coord and with it the converter of each axis; value() then looks in the
 * pending change before the stored properties, and the other getters of properties build on it.
 * Coordinates go through in_pixels, which scales them and refuses those that don't fit. Getters
 * for properties that may be given once or per item answer a per_item, and gfx_select_pen_brush
 * joins several of these into one look per item.
 */
#include "gui/shapes/shape_reader.h"

#include "codes/messages/object_messages.h"
#include "gui/classes/class_tables.h"
#include "gui/classes/codes/shape_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/fonts/object_fonts.h"
#include "gui/objects/object_inherit.h"
#include "gui/objects/object_tree.h"
#include "gui/places/coords.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/graphic_forms.h"
#include "gui/properties/values/value_readers.h"
#include "gui/windows/object_look.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"

#include <cmath>

namespace zalvor {

namespace {

// A NaN fails both comparisons, so it is refused like a number that is too large.
double within_limits(double pixels) {
    gui_require(pixels >= INT32_MIN && pixels <= INT32_MAX, err::limit);
    return pixels;
}

// Clamped while still a double, since casting one that an int can't hold is undefined. 1e9 becomes
// 32767 and 2.7 becomes 2.
int small_whole(double number) { return int(std::clamp<double>(number, INT16_MIN, INT16_MAX)); }

// An empty array gives an empty vector, which per_item then reads as 0 for whatever item is asked.
std::vector<double> all_numbers(held value) {
    std::vector<double> numbers(value->item_count());
    for (word i = 0; i < numbers.size(); ++i) numbers[i] = pock_item_float(value.get(), i, 0);
    return numbers;
}

shape_units units_of(object_number parent, gui_coord_mode own) {
    return gfx_choose_converters(parent, own == gui_coord_mode::inherit ? gui_get_coord(parent) : own);
}

// The number is tried first, then a drawing, then a picture. What yields neither of these two
// keeps `otherwise`, as if no fill had been given.
gfx_fill_spec fill_of(held item, int otherwise) {
    if (item->is_numeric()) return {small_whole(pock_item_float(item.get(), 0, 0))};
    if (const metafile_records drawing = gui_metafile_of(item)) return {otherwise, nullptr, drawing};
    const image picture = gui_image_of(item);
    return {picture ? gfx_fill_spec::named : otherwise, picture};
}

// The style is compared as a double before it is cast, so a huge number becomes a solid line and
// not an undefined cast. A width of 0 still gives one pixel. Without a colour there is no edge,
// whatever the width and style.
pen pen_of(colour_spec ink, double width, double style, std::optional<colour> gaps) {
    const bool is_known = style >= 0 && style <= int(line_style::inside_frame);
    if (ink.mode == colour_spec::no_colour) return pen::none();
    return {gfx_colour(ink), std::max(1, small_whole(width)), is_known ? line_style(int(style)) : line_style::solid,
            gaps};
}

// A picture goes before code and colour; it has to be tested first, because its code is the
// negative `named`, which the range test below would turn into no brush. The two hollow codes are
// negative too and rely on that test.
brush brush_of(const gfx_fill_spec& fill, colour_spec ink, std::optional<colour> gaps) {
    if (fill.picture) return {.tile = fill.picture};
    const bool is_known = fill.code >= 0 && fill.code <= int(fill_style::diagonal_cross);
    return is_known && ink.mode != colour_spec::no_colour ? brush{gfx_colour(ink), fill_style(fill.code), gaps}
                                                          : brush::none();
}

} // namespace

point exact_point::rounded() const { return {gui_round_to_pixel(x), gui_round_to_pixel(y)}; }

colour gfx_colour(colour_spec given) { return gui_colour_of_spec(given).value_or(colours::black); }

shape_reader::shape_reader(object_number shape, const gui_desc* changes)
    : settings(pock_object_record(shape).settings), shape(shape), parent(gui_parent_handle(shape)), changes(changes) {
    // The new Coord has to be in the settings before the units are chosen, so that points given in
    // the same call are read in the new units.
    if (changes && changes->given(prop::coord)) settings.coord = changes->coord;
    units = units_of(parent, settings.coord);
}

// Shape 0 stands for one that doesn't exist yet. `units` is computed from `parent`, which works
// because the class declares `parent` first. The reader keeps a pointer to `made`, which must
// outlive it.
shape_reader::shape_reader(const gui_desc& made)
    : settings(made), shape(0), parent(made.parent), changes(&made), units(units_of(parent, made.coord)) {}

// What the change gives hides what is stored. With shape 0 nothing is looked up, so what wasn't
// given counts as not set.
held shape_reader::value(prop::code code) const {
    if (changes && changes->given(code)) return changes->value(code);
    return shape ? gui_stored(shape, code) : held{};
}

held shape_reader::required(prop::code code) const {
    gui_require(bool(value(code)));
    return value(code);
}

// A shape that is still being made has no number to look a font up by, so its parent is asked.
font shape_reader::gfx_text_select_font() const { return win_font_or_usual(shape ? shape : parent); }
gui_edge_style shape_reader::border() const { return gui_get_border_style(shape); }

// On a grid's cells a length depends on where it starts, as cells may differ in size; it is
// measured from the same item's point. The result is cut to a whole pixel, and the small addition
// keeps 41.9999999 from becoming 41 instead of 42.
double shape_reader::in_pixels(double number, direction along, measure what, word item) const {
    constexpr double rounding_error = 1e-6;
    const shape_axis& axis = units[along];
    if (axis.cells_of == 0) return within_limits(axis.to_pixels(number, what));
    const double anchor = what == measure::length ? gfx_anchor_point(value(prop::points), item, along) : 0;
    return within_limits(std::floor(axis.to_pixels(number, what, anchor) + rounding_error));
}

std::vector<exact_point> shape_reader::gfx_points_to_pixels(held pairs, measure what) const {
    gui_require(!gfx_is_list_of_sets(pairs));
    std::vector<exact_point> points;
    // Takes y before x, as the property has them. The number of points so far is the item now
    // being converted, which in_pixels needs to find its anchor.
    const auto pixel = [&](double y, double x) {
        // Met at each point, so that a long list can be interrupted.
        ws_meet_interrupt();
        return exact_point{in_pixels(x, direction::horizontal, what, points.size()),
                           in_pixels(y, direction::vertical, what, points.size())};
    };
    if (pairs->is_nested()) {
        // As per_item, a column of one number serves all: (5)(1 2 3) gives the points y=5 with
        // x=1, 2 and 3.
        const per_item ys = all_numbers(pairs->items()[0]), xs = all_numbers(pairs->items()[1]);
        const std::size_t count = ys.size() == 1 ? xs.size() : ys.size();
        for (std::size_t i = 0; i < count; ++i) points.push_back(pixel(ys[i], xs[i]));
    } else {
        const std::vector<double> numbers = all_numbers(pairs);
        for (std::size_t i = 0; i + 1 < numbers.size(); i += 2) points.push_back(pixel(numbers[i], numbers[i + 1]));
    }
    return points;
}

// A plain layout becomes a single set, so callers can loop over sets in both cases. Rounding comes
// last, after the conversion.
std::vector<std::vector<point>> shape_reader::gfx_points_to_int_pixels() const {
    const held points = required(prop::points);
    const bool is_list = gfx_is_list_of_sets(points);
    std::vector<std::vector<point>> sets(is_list ? points->item_count() : 1);
    for (word i = 0; i < sets.size(); ++i)
        for (const exact_point& at : gfx_points_to_pixels(is_list ? points->items()[i] : points, measure::position))
            sets[i].push_back(at.rounded());
    return sets;
}

// Everything but Points is taken as a length, to which no origin is added. If the property isn't
// set, the empty list reads as (0,0) for each item.
per_item<exact_point> shape_reader::pairs(prop::code code) const {
    const measure what = code == prop::points ? measure::position : measure::length;
    return value(code) ? gfx_points_to_pixels(value(code), what) : std::vector<exact_point>();
}

per_item<double> shape_reader::gfx_lengths_to_pixels(prop::code code, direction along, double otherwise) const {
    if (!value(code)) return std::vector{otherwise};
    std::vector<double> all = all_numbers(value(code));
    for (word i = 0; i < all.size(); ++i) { // a negative LWidth is in the shape's units
        const bool is_in_pixels = code == prop::l_width && all[i] >= 0;
        // The sign of LWidth just tells the units and is dropped here. With Coord Prop in a parent
        // 400 pixels wide, ¯2 becomes ¯8 and then 8 pixels, while 2 stays 2.
        all[i] = std::abs(is_in_pixels ? within_limits(all[i]) : in_pixels(all[i], along, measure::length, i));
    }
    return all;
}

per_item<double> shape_reader::gfx_item_float(prop::code code, double otherwise) const {
    return value(code) ? all_numbers(value(code)) : std::vector{otherwise};
}

per_item<colour_spec> shape_reader::gfx_item_colour(prop::code code, std::size_t items) const {
    const temp_entry given{pock_share(value(code))};
    std::vector<colour_spec> all;
    if (!given) return all;
    if (given->is_nested()) {
        // An enclosed scalar is one colour for all. Any other nested array needs exactly one
        // colour per item, even if it has a single element.
        gui_require(given->rank() == 0 || given->item_count() == items, err::length);
        gui_each_item(given, [&](const slot& item) { all.push_back(gui_parse_colour(item)); });
    } else if (items == 1 || given->item_count() == 0) {
        all.push_back(gui_parse_colour(given));
    } else {
        // With several items a simple array is a list of colour codes, one for all or one for
        // each. Three plain numbers for two shapes are therefore an error, and the message says to
        // enclose them.
        if (given->item_count() != 1 && given->item_count() != items)
            err_signal(err::length, why::gui_text_in_two_parts,
                       err_arguments({u"One colour for several shapes must be enclosed: ", gui_property_name(code)}));
        for (const double code : all_numbers(given.value)) all.push_back({std::int8_t(small_whole(code))});
        gui_require(std::ranges::all_of(all, [](colour_spec c) { return c.mode <= colour_spec::not_set; }));
    }
    return all;
}

per_item<gfx_fill_spec> shape_reader::gfx_item_fill(prop::code code, int otherwise) const {
    const temp_entry given{pock_share(value(code))};
    if (!given) return std::vector<gfx_fill_spec>{{otherwise}};
    // A simple text is one name; it must not reach the loop below, which would take each character
    // for an item.
    if (!given->is_numeric() && !given->is_nested()) return std::vector{fill_of(given.value, otherwise)};
    std::vector<gfx_fill_spec> all;
    gui_each_item(given, [&](const slot& item) { all.push_back(fill_of(item.value, otherwise)); });
    return all;
}

per_item<figure_look> shape_reader::gfx_select_pen_brush(std::size_t items, int usual_fill) const {
    const auto style = gfx_item_float(prop::l_style, 0).of(items);
    const auto width = gfx_lengths_to_pixels(prop::l_width, direction::horizontal, 1).of(items);
    const auto fill = gfx_item_fill(prop::f_style, usual_fill).of(items);
    const auto ink = gfx_item_colour(prop::shape_f_col, items), ground = gfx_item_colour(prop::shape_b_col, items),
               filling = gfx_item_colour(prop::fill_col, items);
    // As long as the longest list, so what is given once for all shapes yields a single look,
    // which per_item repeats. One width and five colours give five looks with the same width. At
    // least one is made even if every list is empty.
    std::vector<figure_look> all(
        std::max({std::size_t(1), style.size(), width.size(), fill.size(), ink.size(), ground.size(), filling.size()}));
    for (std::size_t i = 0; i < all.size(); ++i) {
        const int code = fill[i].code;
        const std::optional<colour> gaps = code == gfx_fill_spec::hollow ? std::nullopt : gui_colour_of_spec(ground[i]);
        // A FillCol that isn't set falls back to the colour of the edge.
        all[i] = {pen_of(ink[i], width[i], style[i], gaps),
                  brush_of(fill[i], filling[i].mode == colour_spec::not_set ? ink[i] : filling[i], gaps),
                  code != gfx_fill_spec::hollow && code != gfx_fill_spec::hollow_with_gaps};
    }
    return all;
}

} // namespace zalvor
