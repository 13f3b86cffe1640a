#include "parts/resources/sketch.h"

#include "platform/windows/drawing/canvas.h"

#include <cmath>

namespace zalvor {

namespace {

// The canvas doesn't smooth edges: it draws large, and the picture is scaled down.
constexpr int grid = 16, pixels_in_square = 16;

int pixels(double squares) { return int(std::lround(squares * pixels_in_square)); }

std::vector<point> points_of(std::span<const double> numbers) {
    std::vector<point> points;
    for (std::size_t i = 0; i + 1 < numbers.size(); i += 2)
        points.push_back({pixels(numbers[i]) + pixels_in_square / 2, pixels(numbers[i + 1]) + pixels_in_square / 2});
    return points;
}

pen outline_for(colour fill) {
    const auto darker = [](int part) { return part / 2; };
    return {colour::rgb(darker(fill.red), darker(fill.green), darker(fill.blue)), pixels_in_square};
}

} // namespace

sketch sketch::box(colour fill, double left, double top, double right, double bottom) {
    return shape(fill, {left, top, right, top, right, bottom, left, bottom});
}

sketch sketch::disc(colour fill, double x, double y, double radius) { return {{form::disc, fill, {x, y}, radius}}; }

sketch sketch::letters(colour ink, std::u32string_view text, double x, double y, double height) {
    return {{form::letters, ink, {x, y}, height, text}};
}

sketch sketch::operator+(const sketch& above) const {
    sketch both = *this;
    both.strokes.insert(both.strokes.end(), above.strokes.begin(), above.strokes.end());
    return both;
}

template <class Change> sketch sketch::changed(Change change) const {
    sketch result = *this;
    for (stroke& one : result.strokes)
        for (std::size_t i = 0; i + 1 < one.points.size(); i += 2) change(one.points[i], one.points[i + 1]);
    return result;
}

sketch sketch::moved(double right, double down) const {
    return changed([=](double& x, double& y) { x += right, y += down; });
}

sketch sketch::shrunk(double part, double right, double down) const {
    sketch result = changed([=](double& x, double& y) { x *= part, y *= part; });
    for (stroke& one : result.strokes) one.size = std::max(1.0, one.size * part);
    return result.moved(right, down);
}

sketch sketch::mirrored() const {
    return changed([](double& x, double&) { x = grid - 1 - x; });
}

sketch sketch::transposed() const {
    return changed([](double& x, double& y) { std::swap(x, y); });
}

image sketch::drawn(int size) const {
    const image large = os_make_image({pixels(grid), pixels(grid)}, colours::clear);
    std::unique_ptr<canvas> on = os_draw(large);
    if (!on) return nullptr;
    for (const stroke& one : strokes) {
        const std::vector<point> points = points_of(one.points);
        const rect around = rect::at(points.front(), {}).grown(pixels(one.size));
        switch (one.kind) {
        case form::shape: on->polygon(points, outline_for(one.ink), {one.ink}); break;
        case form::disc: on->ellipse(around, outline_for(one.ink), {one.ink}); break;
        case form::line: on->polyline(points, {one.ink, pixels(one.size)}); break;
        case form::letters:
            on->text(around, one.text,
                     {os_make_font({.height = -pixels(one.size), .weight = font_plan::bold}), one.ink},
                     {.across = alignment::centre, .down = alignment::centre});
        }
    }
    on.reset();
    return os_scale_image(large, {size, size});
}

} // namespace zalvor
