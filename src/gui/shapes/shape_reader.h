// Reads a shape's properties in pixels, as they will be once a ⎕WC or ⎕WS has been accepted. A shape has several items,
// and takes most properties either once for all or once for each: else it is a LENGTH ERROR.
#pragma once

#include "codes/err.h"
#include "gui/graphics/metafiles/metafile_class.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/shapes/shape_units.h"
#include "platform/windows/drawing/canvas.h"

namespace zalvor {

struct exact_point {
    double x = 0, y = 0;
    point rounded() const;
};

template <class Value> class per_item {
  public:
    per_item(std::vector<Value> values) : values(std::move(values)) {}
    std::size_t size() const { return values.size(); }
    Value operator[](std::size_t item) const {
        return values.empty() ? Value{} : values[values.size() == 1 ? 0 : item];
    }
    per_item of(std::size_t items) && { // checks that it fits them
        if (size() > 1 && size() != items) err_signal(err::length);
        return std::move(*this);
    }
    per_item of_at_least(std::size_t items) && { return std::move(*this).of(std::max(items, size())); }

  private:
    std::vector<Value> values;
};

struct gfx_fill_spec { // an item of FStyle, of a Marker's Style or of an Image's Picture
    // `hollow` is FStyle's own ¯1. `named`: a picture's name was given. `hollow_with_gaps`: FStyle isn't set, and BCol
    // shows between the dashes of the edge.
    enum : int { hollow = -1, named = -2, hollow_with_gaps = -4 };
    int code = 0;
    image picture = {};
    metafile_records drawing = {}; // in its place
};

struct figure_look {
    pen edge;
    brush inside;
    bool is_filled;
};

class shape_reader {
  public:
    explicit shape_reader(object_number shape, const gui_desc* changes = nullptr);
    explicit shape_reader(const gui_desc& of_new_shape);

    gui_settings settings;
    held value(prop::code code) const;    // not counted; empty: not set
    held required(prop::code code) const; // the same, but DOMAIN ERROR if it isn't set
    font gfx_text_select_font() const;
    gui_edge_style border() const;

    // LIMIT ERROR for what lies beyond 32 bits.
    std::vector<exact_point> gfx_points_to_pixels(held pairs, measure what) const;
    std::vector<std::vector<point>> gfx_points_to_int_pixels() const;
    per_item<exact_point> pairs(prop::code code) const;
    per_item<double> gfx_lengths_to_pixels(prop::code code, direction along, double otherwise) const;

    per_item<double> gfx_item_float(prop::code code, double otherwise) const;
    per_item<colour_spec> gfx_item_colour(prop::code code, std::size_t items) const;
    per_item<gfx_fill_spec> gfx_item_fill(prop::code code, int otherwise) const;
    per_item<figure_look> gfx_select_pen_brush(std::size_t items, int usual_fill) const; // the pens and brushes

  private:
    object_number shape, parent;
    const gui_desc* changes;
    shape_units units;

    double in_pixels(double number, direction along, measure what, word item) const;
};

colour gfx_colour(colour_spec given); // black unless it is set

} // namespace zalvor
