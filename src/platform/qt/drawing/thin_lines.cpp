/*
 * Draws one-pixel polylines and plain areas by writing straight to the pixels. Both entry points
 * move their coordinates by the target's origin, cut them to its clip and combine ink and pixel by
 * its raster operation. A polyline goes segment by segment through one stepping routine, which
 * numbers the pixels, so that a dash pattern runs on round corners.
 */
#include "platform/qt/drawing/thin_lines.h"

#include <utility>

namespace zalvor::qt {

namespace {

using wide = std::int64_t;

// The number of an operation, less one, is its truth table.
colour mixed(colour ink, colour ground, raster_op how) {
    if (how == raster_op::keep) return ground;
    const unsigned table = unsigned(how) - 1;
    // Bit 0 of the table chooses the bits that neither ink nor ground has, bit 1 those of the
    // ground alone, bit 2 those of the ink alone, bit 3 those of both. A table of 6 takes the
    // middle two: exclusive or.
    const std::uint32_t p = ink.hex(), d = ground.hex(), cases[] = {~p & ~d, ~p & d, p & ~d, p & d};
    std::uint32_t result = 0;
    for (unsigned i = 0; i < std::size(cases); ++i) result |= table >> i & 1 ? cases[i] : 0;
    return colour::hex(result);
}

// Visits those pixels of a line that lie in the clip, each with its number, and gives the number of all.
template <class Visit> wide walk(point from, point to, rect clip, Visit visit) {
    const bool is_flat = std::abs(wide(to.x) - from.x) >= std::abs(wide(to.y) - from.y);
    if (!is_flat) {
        std::swap(from.x, from.y), std::swap(to.x, to.y);
        // Steep lines are walked with the axes exchanged, so the clip must turn with them; visit
        // gets its point turned back.
        clip = {clip.top, clip.left, clip.bottom, clip.right};
    }
    const wide length = std::abs(wide(to.x) - from.x), rise = std::abs(wide(to.y) - from.y);
    const int step = to.x < from.x ? -1 : 1, side_step = to.y < from.y ? -1 : 1;
    const wide one_edge = (wide(clip.left) - from.x) * step, other_edge = (wide(clip.right) - 1 - from.x) * step;
    // From x = 10 to 0 with a clip from 2 up to 6, the edges are 8 and 5 steps away, so steps 5 to
    // 8 are visited: x = 5 to 2.
    const wide first = std::max<wide>(0, std::min(one_edge, other_edge));
    const wide end = std::min(length, std::max(one_edge, other_edge) + 1);
    // This also catches a line of no length, by which the next lines would divide.
    if (first >= end) return length;
    // Half a length is added to round to the nearest row. The product of two 32-bit distances may
    // need all 64 bits, hence unsigned.
    const std::uint64_t risen = std::uint64_t(first) * rise + length / 2;
    wide y = from.y + wide(risen / length) * side_step, rest = risen % length;
    for (wide i = first, x = from.x + first * step; i < end; ++i, x += step) {
        if (y >= clip.top && y < clip.bottom) visit(is_flat ? point{int(x), int(y)} : point{int(y), int(x)}, i);
        const bool moves = (rest += rise) >= length;
        rest -= moves ? length : 0;
        y += moves ? side_step : 0;
    }
    return length;
}

template <class Visit>
void walk_all(const line_target& on, std::span<const point> points, const canvas& of, Visit visit) {
    wide done = 0;
    for (std::size_t i = 1; i < points.size() && !of.is_abandoned(); ++i)
        done += walk(points[i - 1] + on.origin, points[i] + on.origin, on.clip,
                     [&](point at, wide nth) { visit(on.pixels.at(at), done + nth); });
}

} // namespace

std::span<const int> dashes_of(line_style style) {
    static constexpr int dash[] = {18, 6}, dot[] = {3, 3}, dash_dot[] = {9, 6, 3, 6},
                         dash_dot_dot[] = {9, 3, 3, 3, 3, 3};
    switch (style) {
    case line_style::dash: return dash;
    case line_style::dot: return dot;
    case line_style::dash_dot: return dash_dot;
    case line_style::dash_dot_dot: return dash_dot_dot;
    default: return {};
    }
}

void draw_thin_lines(const line_target& on, std::span<const point> points, const pen& with, const canvas& of) {
    if (on.clip.empty()) return;
    std::vector<std::optional<colour>> pattern;
    // One entry for each pixel: a dash gives 18 of ink and 6 of ground, so pixel 20 lies in the
    // gap and pixel 24 starts again. An entry without a colour leaves its pixel alone.
    for (bool drawn = true; const int length : dashes_of(with.style))
        pattern.insert(pattern.end(), length, std::exchange(drawn, !drawn) ? with.ink : with.ground);
    if (pattern.empty() && on.how == raster_op::copy)
        return walk_all(on, points, of, [ink = with.ink](colour& pixel, wide) { pixel = ink; });
    if (pattern.empty()) pattern = {with.ink};
    walk_all(on, points, of, [&](colour& pixel, wide nth) {
        if (const std::optional<colour>& ink = pattern[nth % pattern.size()]) pixel = mixed(*ink, pixel, on.how);
    });
}

void fill_plainly(const line_target& on, rect area, colour ink) {
    area = area.moved(on.origin) & on.clip;
    for (int y = area.top; y < area.bottom; ++y) {
        const std::span<colour> run = on.pixels.row(y).subspan(area.left, area.width());
        if (on.how == raster_op::copy)
            std::ranges::fill(run, ink);
        else
            for (colour& pixel : run) pixel = mixed(ink, pixel, on.how);
    }
}

} // namespace zalvor::qt
