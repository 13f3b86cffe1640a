// A shape's properties become figures: what is to be drawn, in the pixels of its parent and outside the workspace. All
// errors in the values arise while they are made; drawing them and finding them under the mouse cannot fail.
#pragma once

#include "platform/windows/drawing/canvas.h"

#include <memory>

namespace zalvor {

class shape_reader;

class figure {
  public:
    virtual ~figure() = default;
    virtual void draw(canvas& on) const = 0;
    virtual bool covers(point at) const { return bounds.contains(at); }
    virtual bool takes_draw_mode() const { return true; } // whether DrawMode matters: not for texts and picture markers

    rect bounds;      // nothing is drawn outside
    int pen_room = 0; // how far the bounds reach beyond the shape on each side, for its outline
};
using figures = std::vector<std::unique_ptr<figure>>;

figures gfx_poly_object(const shape_reader& shape);
figures gfx_rect_object(const shape_reader& shape);
figures gfx_ellipse_object(const shape_reader& shape); // or a Circle
figures gfx_marker_items(const shape_reader& shape);
figures gfx_text_object(const shape_reader& shape);
figures gfx_image_items(const shape_reader& shape);

rect gfx_point_bounds(std::span<const point> points);

} // namespace zalvor
