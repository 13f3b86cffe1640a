// Which pixels of each row belong to a shape. Qt's own choice is lopsided, strays beyond small shapes, and overlaps
// edge and inside, so that inverted pixels cancel.
#pragma once

#include "platform/windows/drawing/canvas.h"

namespace zalvor::qt {

using run_visitor = std::function<void(rect run)>; // one row high; it may be empty

struct rounded_box {
    rect box;
    extent corners = {}; // the size of the ellipse that rounds them: an ellipse has that of its box
};

// Only in the rows of `seen`. The pen draws unbroken lines; with line_style::none there is no edge, and all is inside.
void runs_of_box(const rounded_box& shape, const pen& with, rect seen, const run_visitor& edge,
                 const run_visitor& inside);

// A part of an ellipse. Angles are in radians, anticlockwise, on the circle that becomes the ellipse when it is
// stretched: π/4 always points to the upper right corner of the box.
class ellipse_part {
  public:
    ellipse_part(rect box, double from, double to) : box(box), from(from), to(to) {} // at most a turn further

    point start() const { return point_at(from, 1); }
    point end() const { return point_at(to, 1); }
    point centre() const { return point_at(0, 0); }

    // These pass on what lies between the two radii, and what lies beyond the chord.
    run_visitor in_sector(run_visitor next) const;
    run_visitor in_segment(run_visitor next) const;

  private:
    rect box;
    double from, to;

    point point_at(double angle, double radius) const;
    std::pair<rect, rect> split(rect run, double angle, double distance) const;
};

// Odd-even, without the right and bottom edges. Only within `seen`.
void runs_of_polygon(std::span<const point> points, rect seen, const canvas& on, const run_visitor& inside);

} // namespace zalvor::qt
