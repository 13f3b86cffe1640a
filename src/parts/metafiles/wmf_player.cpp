/*
 * Plays records by letting the walker read them and drawing what it hands over, one drawing at a
 * time, with the state that holds at that moment. For each drawing a new mapping is made from the
 * state's origin and span, since records may change these midway. Pens, brushes and fonts are
 * adapted to the mapping just before use. The canvas is saved and restored around each drawing, so
 * clips and mixes do not leak into the next.
 */
#include "parts/metafiles/wmf_player.h"

#include "parts/metafiles/wmf_walk.h"
#include "parts/pictures/dib_formats.h"
#include "parts/scaling.h"

#include <cmath>
#include <numbers>

namespace zalvor {

namespace {

using wmf::record;

constexpr double full_turn = 360, radians_in_a_degree = 2 * std::numbers::pi / full_turn;

// From the metafile's units to the canvas's.
struct mapping {
    point origin, corner;
    // Pixels for one unit. A span of 1000 over a place 200 wide gives 0.2, so with the origin at
    // 100 the x 600 lands 100 pixels from the corner. A negative span mirrors; a zero one counts
    // as no stretching.
    double across, down;

    mapping(const wmf::state& now, rect place)
        : origin(now.origin), corner(place.corner()), across(now.span.x ? double(place.width()) / now.span.x : 1),
          down(now.span.y ? double(place.height()) / now.span.y : 1) {}

    static int pixels(double exact) {
        constexpr double farthest = 1 << 20; // or a forged file could keep Qt at work for hours
        return gui_round_to_pixel(std::clamp(exact, -farthest, farthest));
    }
    point operator()(point p) const {
        return corner + point{pixels((p.x - origin.x) * across), pixels((p.y - origin.y) * down)};
    }
    rect operator()(rect r) const {
        // Under a negative scale the two corners change sides, so the rectangle is put in order
        // after mapping.
        const point near = (*this)(r.corner()), far = (*this)(point{r.right, r.bottom});
        return gui_normalised({near.x, near.y, far.x, far.y});
    }
    std::vector<point> operator()(std::vector<point> points) const {
        for (point& p : points) p = (*this)(p);
        return points;
    }
    int width(double units) const { return pixels(units * std::abs(across)); }
    int height(double units) const { return pixels(units * std::abs(down)); }

    double angle_of(point ray, rect box) const { // as on the circle that the box's ellipse is a stretched one of
        const double x = (2.0 * ray.x - box.left - box.right) / std::max(1, std::abs(box.width()));
        const double y = (2.0 * ray.y - box.top - box.bottom) / std::max(1, std::abs(box.height()));
        // Angles run anticlockwise while y grows downwards, hence -y; a mirrored axis turns the
        // sign once more. In a box from 0 to 100, the ray (50, 0) gives x = 0 and y = -1, which is
        // 90 degrees.
        return std::atan2(down < 0 ? y : -y, across < 0 ? -x : x) / radians_in_a_degree;
    }
};

raster_op operation_of(std::uint32_t copy_mode) {
    switch (copy_mode) {
    case wmf::copy_mode::both: return raster_op::both;
    case wmf::copy_mode::either: return raster_op::either;
    case wmf::copy_mode::exclusive_or: return raster_op::exclusive_or;
    default: return raster_op::copy;
    }
}

class player {
  public:
    player(canvas& on, rect place) : on(on), place(place) {}

    void play(const wmf::drawing& what, const wmf::state& now) {
        if (on.is_abandoned()) return;
        const mapping map(now, place);
        on.save();
        if (now.clip) on.clip(map(*now.clip));
        if (what.kind == record::text)
            text(what, now, map);
        else if (what.kind == record::picture)
            picture(what, map);
        else
            outlined(what, now, map);
        on.restore();
    }

  private:
    canvas& on;
    rect place;
    font_plan latest_plan;
    font latest_font;

    void outlined(const wmf::drawing& what, const wmf::state& now, const mapping& map) {
        pen edge = now.edge.value_or(pen{.width = 0});
        brush inside = now.inside.value_or(brush{});
        // A line stays at least one pixel wide, however far the picture is shrunk; the default
        // width of 0 also ends up as 1.
        edge.width = std::clamp<int>(map.width(edge.width), 1, INT16_MAX);
        edge.ground = inside.ground = now.gaps();
        const rect box = map(what.box);
        on.mix(now.mix);
        switch (what.kind) {
        case record::line_to:
        case record::polyline: return on.polyline(map(what.points), edge);
        case record::polygon: return on.polygon(map(what.points), edge, inside);
        case record::polygons: return polygons(map(what.points), what.rings, edge, inside);
        case record::fill: return on.fill(box, inside);
        case record::rectangle: return on.rectangle(box, edge, inside);
        case record::round_rectangle:
            // The point holds the width and height of the whole corner ellipse, and the canvas
            // wants radii: 40 units at a scale of 0.5 give 20 pixels and a radius of 10.
            return on.rectangle(
                box, edge, inside,
                {std::abs(map.width(what.points[0].x)) / 2, std::abs(map.height(what.points[0].y)) / 2});
        case record::ellipse: return on.ellipse(box, edge, inside);
        default: break;
        }
        const double from = map.angle_of(what.points[0], what.box), to = map.angle_of(what.points[1], what.box);
        arc_ends ends = arc_ends::open;
        if (what.kind == record::pie) ends = arc_ends::pie;
        if (what.kind == record::chord) ends = arc_ends::chord;
        // The start is brought into 0 to 360 and the sweep made positive. From -10 to 10 becomes a
        // start of 350 and a sweep of 20; equal angles make a whole turn.
        on.arc(box, from < 0 ? from + full_turn : from, to > from ? to - from : to - from + full_turn, ends, edge,
               inside);
    }

    // They are filled as one: each way between two of them is gone twice, and so cancels.
    void polygons(std::span<const point> points, std::span<const std::size_t> lengths, const pen& edge,
                  const brush& inside) {
        std::vector<std::span<const point>> rings;
        std::vector<point> joined;
        for (const std::size_t length : lengths) {
            if (length == 0) continue;
            const std::span ring = rings.emplace_back(points.first(length));
            points = points.subspan(length);
            joined.insert(joined.end(), ring.begin(), ring.end());
            // Each ring is closed, then the path goes back to the first ring's start. Rings A and
            // B give A, A0, A0, B, B0, A0, so the way from A0 to B0 is gone once in each
            // direction.
            joined.insert(joined.end(), {ring.front(), rings.front().front()});
        }
        on.polygon(joined, pen::none(), inside);
        // Edges are drawn ring by ring, because the joined path would show the ways between the
        // rings as lines.
        for (const std::span ring : rings) on.polygon(ring, edge, brush::none());
    }

    void picture(const wmf::drawing& what, const mapping& map) {
        const dib shown = dib_from_packed(what.packed_dib);
        on.mix(operation_of(what.copy_mode));
        if (shown) on.picture(map(what.box), shown.pixels, rect::of(shown.size()));
    }

    font font_for(font_plan plan, const mapping& map) {
        const int height = map.height(plan.height);
        // A height that rounds to 0 keeps its sign as 1 or -1, since the sign tells a line's
        // height from that of the em square.
        plan.height = height != 0 ? height : std::clamp(plan.height, -1, 1);
        if (!latest_font || plan != latest_plan) latest_font = os_make_font(latest_plan = plan);
        return latest_font;
    }

    void text(const wmf::drawing& what, const wmf::state& now, const mapping& map) {
        using namespace wmf::align;
        constexpr double tenths = 10;
        const font face = font_for(now.face.value_or(font_plan{}), map);
        if (!face) return;
        const auto is = [&](int alignment) { return (now.text_align & alignment) == alignment; };
        int before = 0, above = 0;
        // The order of these tests matters: centred text also passes the test for `right`, and the
        // later line then replaces the full width with half of it.
        if (is(right)) before = face->width(what.text);
        if (is(centre)) before = face->width(what.text) / 2; // its bits hold those of `right`
        if (is(bottom)) above = face->metrics().height;
        if (is(base_line)) above = face->metrics().ascent; // its bits hold those of `bottom`
        const double angle = face->plan().rotation / tenths * radians_in_a_degree;
        // The offset is turned along with the text. At 90 degrees, with before = 40 and above = 0,
        // it is (0, -40), so the text starts 40 pixels lower and runs up to its point.
        const point back{mapping::pixels(before * std::cos(angle) + above * std::sin(angle)),
                         mapping::pixels(above * std::cos(angle) - before * std::sin(angle))};
        on.text(map(what.points[0]) - back, what.text, {face, now.ink, now.gaps()});
    }
};

} // namespace

void gfx_play_metafile_in_rect(canvas& on, std::string_view records, rect place) {
    if (place.empty()) return;
    player showing(on, place);
    on.save();
    on.clip(place);
    // The result is ignored: at a broken record the walk stops, and what was drawn before it
    // stays.
    wmf::walk(records, [&](const wmf::drawing& what, const wmf::state& now) { showing.play(what, now); });
    on.restore();
}

} // namespace zalvor
