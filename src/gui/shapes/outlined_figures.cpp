// Poly, Rect, Ellipse and Circle: what is drawn with a pen and filled with a brush.
#include "gui/classes/codes/shape_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/places/coords.h"
#include "gui/shapes/figure.h"

#include "gui/places/edges.h"
#include "gui/shapes/shape_reader.h"

#include <cmath>
#include <numbers>

namespace zalvor {

namespace {

constexpr double full_turn = 2 * std::numbers::pi, degrees_in_a_turn = 360;

// Rounds the two corners, not the size, so boxes that meet at a fraction of a pixel still meet.
// From 10.4 with a width of 5.3 the box goes from 10 to 16, though the width alone would round to
// 5.
rect between(exact_point one, exact_point other) {
    const point a = one.rounded(), b = other.rounded();
    return gui_normalised({a.x, a.y, b.x, b.y});
}
rect box_at(exact_point corner, exact_point size) { return between(corner, {corner.x + size.x, corner.y + size.y}); }

// Positive when the point lies to the right of the way from one to the other, as the screen shows it.
double side_of(exact_point from, exact_point to, exact_point at) {
    // The cross product, which is also the distance from the line times the length of the way.
    // From {0, 0} to {10, 0}, the point {5, 3} gives 30: 3 pixels below, times 10.
    return (to.x - from.x) * (at.y - from.y) - (to.y - from.y) * (at.x - from.x);
}
exact_point exact(point p) { return {double(p.x), double(p.y)}; }

struct poly_figure : figure {
    static constexpr int least_reach = 3; // of a click beside a line
    std::vector<point> points;
    figure_look look;

    poly_figure(std::vector<point> given, figure_look look) : points(std::move(given)), look(std::move(look)) {
        // At least the reach of a click, because covers turns down whatever lies outside the
        // bounds. The parameter look has been moved from by now, hence this->look.
        pen_room = std::max(least_reach, this->look.edge.width);
        if (!points.empty()) bounds = gfx_point_bounds(points).grown(pen_room);
    }

    void draw(canvas& on) const override {
        look.is_filled ? on.polygon(points, look.edge, look.inside) : on.polyline(points, look.edge);
    }

    // The test of the bounds must come first: without points they are empty, and front() and
    // back() would have nothing to return. A line that is neither filled nor closed is hit only
    // near its strokes.
    bool covers(point at) const override {
        if (!bounds.contains(at)) return false;
        const bool is_closed = look.is_filled || points.front() == points.back();
        return (is_closed && encloses(exact(at))) || passes(exact(at));
    }

    // Counts the edges that cross the point's row to the right of it; an odd count means inside.
    // In a square from 0 to 10, {5, 5} has only the right edge there and is inside, while {15, 5}
    // has none. Starting from the last point closes the outline, and comparing both ends with >
    // keeps level edges out and counts a shared corner once.
    bool encloses(exact_point at) const {
        bool inside = false;
        exact_point from = exact(points.back());
        for (const point next : points) {
            const exact_point to = exact(next);
            if ((from.y > at.y) != (to.y > at.y) && (side_of(from, to, at) > 0) == (to.y > from.y)) inside = !inside;
            from = to;
        }
        return inside;
    }

    // Looks for a stretch that passes within reach: half the pen's width, but at least 3 pixels.
    // Points before the start or past the end of a stretch don't count for it, and stretches
    // without length are skipped.
    bool passes(exact_point at) const {
        const int reach = std::max(least_reach, look.edge.width / 2);
        for (std::size_t i = 1; i < points.size(); ++i) {
            const exact_point from = exact(points[i - 1]), to = exact(points[i]);
            const double dx = to.x - from.x, dy = to.y - from.y, length = std::hypot(dx, dy);
            // The way along the stretch times its length. So it is compared with the length
            // squared, and the sideways distance with reach times length, which saves the
            // divisions. From {0, 0} to {10, 0}, the point {5, 3} gives 50 of 100 along and 30 of
            // 30 sideways, just a hit.
            const double along = (at.x - from.x) * dx + (at.y - from.y) * dy;
            if (length > 0 && along >= 0 && along <= length * length &&
                std::abs(side_of(from, to, at)) <= reach * length)
                return true;
        }
        return false;
    }
};

struct rect_figure : figure {
    rect box;
    extent corners; // their radii
    figure_look look;
    gui_edge_style border;

    // Radius gives the whole width and height of the corner's ellipse, and its sign is ignored. A
    // 3D edge is kept only for square corners and only if it has a width; otherwise the pen draws
    // the outline.
    rect_figure(rect box, point corner_ellipse, figure_look given, gui_edge_style edge)
        : box(box), corners{std::abs(corner_ellipse.x) / 2, std::abs(corner_ellipse.y) / 2}, look(std::move(given)),
          border(corner_ellipse == point{} && gui_edge_width(edge) > 0 ? edge : gui_edge_style::none) {
        pen_room = look.edge.width;
        bounds = box.grown(pen_room);
    }

    void draw(canvas& on) const override {
        border == gui_edge_style::none ? on.rectangle(box, look.edge, look.inside, corners) : gfx_border_rectangle(on);
    }

    // The edge takes the place of the pen's outline and has its width. For a pen of 3 the outer
    // box is 1 larger than the box on each side, and the fill begins 3 inside that.
    void gfx_border_rectangle(canvas& on) const {
        const rect outer = box.grown(look.edge.width / 2);
        on.fill(outer.shrunk(look.edge.width), look.inside);
        gfx_draw_3d_border(on, outer, border, look.edge.width);
    }

    // Only in the corners do dx and dy both differ from 0, and there the distance is measured in
    // radii. In a box from 0 to 100 with radii of 10, {2, 2} lies 8 beyond the core each way: 0.8
    // and 0.8 make 1.13, so it is outside. Square corners never reach the division, as a point in
    // the box then has dx and dy of 0.
    bool covers(point at) const override {
        const rect core = box.shrunk({corners.width, corners.height, corners.width, corners.height});
        const double dx = std::max({core.left - at.x, at.x - core.right, 0}),
                     dy = std::max({core.top - at.y, at.y - core.bottom, 0});
        return box.contains(at) && (dx == 0 || dy == 0 || std::hypot(dx / corners.width, dy / corners.height) <= 1);
    }
};

struct ellipse_figure : figure {
    rect box;
    double start, sweep; // in radians, anticlockwise
    // Kept as a number, since it may be out of range. draw checks it before it becomes an
    // arc_ends, and draws nothing for a bad one.
    double arc_mode;
    figure_look look;

    ellipse_figure(rect box, double from, double to, double arc_mode, figure_look given)
        : box(box), start(std::fmod(from, full_turn)), sweep(sweep_between(from, to)), arc_mode(std::trunc(arc_mode)),
          look(std::move(given)) {
        pen_room = look.edge.width;
        bounds = box.grown(pen_room);
    }

    // How far it is anticlockwise from one angle to the other. Equal angles, and those a full turn
    // or more apart, give exactly full_turn, which draw and covers compare with ==. From 270 to 0
    // degrees the angles are 270 apart, but as the end is the smaller one the sweep is 90.
    static double sweep_between(double from, double to) {
        constexpr double tolerance = 1e-14;
        const double apart = std::abs(from - to);
        if (apart < tolerance || full_turn - apart < tolerance) return full_turn;
        return to > from ? apart : full_turn - apart;
    }

    void draw(canvas& on) const override {
        constexpr double degrees = degrees_in_a_turn / full_turn;
        if (sweep == full_turn) return on.ellipse(box, look.edge, look.inside);
        if (arc_mode < 0 || arc_mode > int(arc_ends::pie)) return;
        on.arc(box, start * degrees, sweep * degrees, arc_ends(int(arc_mode)), look.edge, look.inside);
    }

    bool covers(point pixel) const override { // reckoned on the unit circle, with y upwards
        if (box.empty()) return false;
        // Twice the pixel less both edges, over the width, runs from ¯1 at the left edge to 1 at
        // the right. In a box from 0 to 20, pixel 15 gives 0.5. An empty box has been turned away
        // above, so nothing is divided by 0.
        const exact_point at{(2.0 * pixel.x - box.left - box.right) / box.width(),
                             (double(box.top) + box.bottom - 2.0 * pixel.y) / box.height()};
        if (std::hypot(at.x, at.y) > 1) return false;
        if (sweep == full_turn) return true;
        // The difference of the angles is more than minus one and a half turns, so adding two
        // turns makes it positive before fmod.
        if (arc_mode == int(arc_ends::pie))
            return std::fmod(std::atan2(at.y, at.x) - start + 2 * full_turn, full_turn) <= sweep;
        // Without the lines to the centre the shape ends at the chord. As y goes upwards here, the
        // arc lies on the side where side_of is negative: for a quarter from 0 degrees, {0.7, 0.7}
        // gives ¯0.4 and is inside, and the centre gives 1 and is not.
        return side_of({std::cos(start), std::sin(start)}, {std::cos(start + sweep), std::sin(start + sweep)}, at) <= 0;
    }
};

// RadiusMode ¯1 and 1 make the diameter odd, so that the centre is a pixel.
rect circle_box(exact_point centre, double radius, const gui_settings& of) {
    if (of.radius_mode_given) centre = exact(centre.rounded());
    rect box = between({centre.x - radius, centre.y - radius}, {centre.x + radius, centre.y + radius});
    // With centre 10 and radius 5 the box goes from 5 to 15, an even 10. Mode 1 moves the far edge
    // to 16, which gives pixels 5 to 15, and mode ¯1 moves the near edge to 6, which gives 6 to
    // 14. Pixel 10 is the middle of both.
    const int across = box.width() % 2 == 0, down = box.height() % 2 == 0;
    if (of.radius_mode < 0) return {box.left + across, box.top + down, box.right, box.bottom};
    return of.radius_mode > 0 ? box.grown({0, 0, across, down}) : box;
}

// How many arcs there are: one for each of several points. At a single point, the first of these that has several items
// tells: Start, End, and a Circle's Radius or an Ellipse's LWidth. Size isn't asked, and may have items to spare.
std::size_t gfx_arc_item_count(const shape_reader& shape, std::size_t points) {
    const prop::code third = shape.settings.class_code == gui_class::circle ? prop::radius : prop::l_width;
    // Once the count differs from 1 the later properties no longer matter. An empty value counts
    // as one item.
    std::size_t count = points;
    for (const prop::code code : {prop::start, prop::end, third})
        if (const held value = shape.value(code); value && count == 1) count = std::max<word>(1, value->item_count());
    return count;
}

} // namespace

// Each point counts as a pixel of 1 by 1, so even a single point has bounds that aren't empty.
rect gfx_point_bounds(std::span<const point> points) {
    rect bounds;
    for (const point at : points) bounds = bounds | rect::at(at, {1, 1});
    return bounds;
}

figures gfx_poly_object(const shape_reader& shape) {
    std::vector<std::vector<point>> sets = shape.gfx_points_to_int_pixels();
    const auto look = shape.gfx_select_pen_brush(sets.size(), gfx_fill_spec::hollow_with_gaps);
    figures all;
    for (std::size_t i = 0; i < sets.size(); ++i)
        all.push_back(std::make_unique<poly_figure>(std::move(sets[i]), look[i]));
    return all;
}

figures gfx_rect_object(const shape_reader& shape) {
    shape.required(prop::size);
    const auto corner = shape.pairs(prop::points);
    auto sizes = shape.pairs(prop::size);
    // A single corner serves for all sizes, so one corner with three sizes makes three rectangles.
    // With several corners their number decides. It must be reckoned before sizes is moved from in
    // the next line.
    const std::size_t count = corner.size() == 1 ? std::max<std::size_t>(1, sizes.size()) : corner.size();
    const auto size = std::move(sizes).of(count), rounding = shape.pairs(prop::radius).of(count);
    const auto look = shape.gfx_select_pen_brush(count, gfx_fill_spec::hollow_with_gaps);
    const gui_edge_style border = shape.border();
    figures all;
    for (std::size_t i = 0; i < count; ++i)
        all.push_back(
            std::make_unique<rect_figure>(box_at(corner[i], size[i]), rounding[i].rounded(), look[i], border));
    return all;
}

// Start alone makes a pie chart: each item ends where the next begins. So does End alone, the other way round.
figures gfx_ellipse_object(const shape_reader& shape) {
    // Stands for a Start that wasn't given; the loop turns it into an end at 0.
    constexpr double no_start = -1;
    const bool is_circle = shape.settings.class_code == gui_class::circle;
    if (!is_circle) shape.required(prop::size);
    const auto at = shape.pairs(prop::points);
    const std::size_t count = gfx_arc_item_count(shape, at.size());
    // Only at a single point may Size have items to spare.
    const auto size = at.size() > 1 ? shape.pairs(prop::size).of(count) : shape.pairs(prop::size).of_at_least(count);
    const auto radius = shape.gfx_lengths_to_pixels(prop::radius, direction::horizontal, 0).of(count);
    const auto start = shape.gfx_item_float(prop::start, no_start).of(count),
               end = shape.gfx_item_float(prop::end, 0).of(count),
               mode = shape.gfx_item_float(prop::arc_mode, 0).of(count);
    const auto look = shape.gfx_select_pen_brush(count, gfx_fill_spec::hollow);
    const bool has_start = bool(shape.value(prop::start)), has_end = bool(shape.value(prop::end));
    figures all;
    double last_end = full_turn;
    for (std::size_t i = 0; i < count; ++i) {
        // With Start of 0, 90 and 180 degrees the items sweep 90, 90 and 180, the last one ending
        // at the first Start again. With End alone of 90, 180 and 360, the first begins at the
        // full turn that last_end starts with, and each other one where the item before it ended.
        // With neither, from and to are a full turn apart or equal, which sweep_between makes a
        // whole ellipse.
        const double from = has_start ? start[i] : last_end;
        const double next = start[(i + 1) % count];
        last_end = next == no_start ? 0 : next;
        if (has_end) last_end = end[i];
        const rect box = is_circle ? circle_box(at[i], radius[i], shape.settings) : box_at(at[i], size[i]);
        all.push_back(std::make_unique<ellipse_figure>(box, from, last_end, mode[i], look[i]));
    }
    return all;
}

} // namespace zalvor
