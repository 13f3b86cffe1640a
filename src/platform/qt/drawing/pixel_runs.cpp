#include "platform/qt/drawing/pixel_runs.h"

#include <cmath>
#include <numbers>

namespace zalvor::qt {

namespace {

rect row_of(const rounded_box& shape, int y) {
    const rect& box = shape.box;
    if (box.empty() || y < box.top || y >= box.bottom) return {};
    const double across = std::min(shape.corners.width, box.width()) / 2.0;
    const double down = std::min(shape.corners.height, box.height()) / 2.0;
    const double into_corner = down - std::min(y - box.top, box.bottom - 1 - y) - 0.5; // at the middle of the row
    int inset = 0;
    if (across > 0 && into_corner > 0.5) // the innermost row of a corner is as wide as the box
        inset = std::lround(across * (1 - std::sqrt(1 - std::pow(into_corner / down, 2))));
    inset = std::min(inset, (box.width() - 1) / 2);
    return {box.left + inset, y, box.right - inset, y + 1};
}

rounded_box with_corners_grown(rect box, extent corners, int by) {
    const bool is_square = corners.width == 0 || corners.height == 0;
    return {box, is_square ? extent{} : extent{corners.width + by, corners.height + by}};
}

// A pen is centred on the outermost pixels, unless it stays inside the frame.
rounded_box outside_of(const rounded_box& shape, const pen& with) {
    if (with.style != line_style::solid || with.width <= 1) return shape;
    const int before = with.width / 2, after = (with.width - 1) / 2;
    return with_corners_grown(shape.box.grown({before, before, after, after}), shape.corners, before + after);
}

// No pixel of the inside touches the outside, or the edge would have gaps.
rect inner_row_of(const rounded_box& outer, int pen_width, int y) {
    const rect enclosed = row_of(outer, y).shrunk({1, 0, 1, 0}) & row_of(outer, y - 1).moved({0, 1}) &
                          row_of(outer, y + 1).moved({0, -1});
    if (pen_width <= 1) return enclosed;
    return enclosed & row_of(with_corners_grown(outer.box.shrunk(pen_width), outer.corners, -2 * pen_width), y);
}

} // namespace

void runs_of_box(const rounded_box& shape, const pen& with, rect seen, const run_visitor& edge,
                 const run_visitor& inside) {
    const rounded_box outer = outside_of(shape, with);
    const rect rows = outer.box & seen;
    for (int y = rows.top; y < rows.bottom; ++y) {
        const rect whole = row_of(outer, y);
        const rect inner = with.style == line_style::none ? whole : inner_row_of(outer, with.width, y);
        if (inner.empty()) {
            edge(whole);
            continue;
        }
        edge({whole.left, y, inner.left, y + 1});
        inside(inner);
        edge({inner.right, y, whole.right, y + 1});
    }
}

point ellipse_part::point_at(double angle, double radius) const {
    const auto along = [=](int first, int length, double part) {
        return first + int(std::lround((length - 1) / 2.0 * (1 + radius * part)));
    };
    return {along(box.left, box.width(), std::cos(angle)), along(box.top, box.height(), -std::sin(angle))};
}

// Cuts a run at the line that crosses the direction of the angle at that distance from the centre, counted in radii.
// Answers what lies beyond the line, and the rest.
std::pair<rect, rect> ellipse_part::split(rect run, double angle, double distance) const {
    constexpr double aside = 1e-8; // of the middle of pixels, so that rounding errors don't decide about them
    const double a = box.width() / 2.0, b = box.height() / 2.0, up = (box.top + b - run.top - 0.5 - aside) / b;
    const double crossing = box.left + a + a * (distance - up * std::sin(angle)) / std::cos(angle);
    // Across, only a third of it: as much as down would move pixels along a circle's diagonal, and not off it.
    const int x = int(std::lround(std::clamp<double>(crossing + aside / 3, run.left, run.right)));
    const rect left{run.left, run.top, x, run.bottom}, right{x, run.top, run.right, run.bottom};
    return std::cos(angle) > 0 ? std::pair(right, left) : std::pair(left, right);
}

run_visitor ellipse_part::in_sector(run_visitor next) const {
    constexpr double quarter_turn =
        std::numbers::pi / 2 - 1e-6; // a pixel on a radius goes to the sector that begins there
    return [*this, next = std::move(next)](rect run) {
        const auto [after_start, before_start] = split(run, from + quarter_turn, 0);
        const bool is_narrow = to - from <= std::numbers::pi;
        if (!is_narrow) next(after_start);
        next(split(is_narrow ? after_start : before_start, to + quarter_turn, 0).second);
    };
}

run_visitor ellipse_part::in_segment(run_visitor next) const {
    return [*this, next = std::move(next)](rect run) {
        next(split(run, (from + to) / 2, std::cos((to - from) / 2)).first);
    };
}

// Each side marks where it crosses each row; the inside begins and ends at the marks.
void runs_of_polygon(std::span<const point> points, rect seen, const canvas& on, const run_visitor& inside) {
    rect area;
    for (const point at : points) area = area | rect::at(at, {1, 1});
    if ((area = area & seen).empty()) return;
    const std::size_t stride = area.width() + 1;
    std::vector<char> marks(stride * area.height());
    for (std::size_t i = 0; i < points.size(); ++i) {
        if (on.is_abandoned()) return;
        point from = points[i], to = points[(i + 1) % points.size()];
        if (from.y > to.y) std::swap(from, to);
        for (int y = std::max(from.y, area.top); y < std::min(to.y, area.bottom); ++y) {
            const double x = from.x + (double(to.x) - from.x) * (y - from.y) / (double(to.y) - from.y);
            marks[(y - area.top) * stride + int(std::ceil(std::clamp<double>(x - area.left, 0, area.width())))] ^= true;
        }
    }
    for (int y = area.top; y < area.bottom; ++y) {
        const std::string_view row(&marks[(y - area.top) * stride], stride);
        for (std::size_t first, end = -1; (first = row.find(true, end + 1)) != row.npos;) {
            end = row.find(true, first + 1); // a closed line crosses each row an even number of times
            inside({area.left + int(first), y, area.left + int(end), y + 1});
        }
    }
}

} // namespace zalvor::qt
