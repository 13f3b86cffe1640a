// Marker and Image: a symbol or a picture at each point.
#include "gui/classes/codes/shape_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/places/coords.h"
#include "gui/shapes/figure.h"

#include "gui/places/edges.h"
#include "gui/shapes/shape_reader.h"
#include "parts/metafiles/wmf_player.h"
#include "platform/windows/look.h"

#include <array>
#include <cmath>
#include <numbers>

namespace zalvor {

namespace {

struct marker_figure : figure {
    enum style { dot, plus, star, box, cross, diamond, circle };
    std::vector<point> points;
    gfx_fill_spec symbol;
    pen ink;
    // Half the width and height, from which both drawing and hit testing reckon the box round a
    // point.
    exact_point half; // of its size

    marker_figure(std::vector<point> given, gfx_fill_spec style, colour drawn_in, double size)
        : points(std::move(given)), symbol(std::move(style)), ink{drawn_in} {
        // A size of 0 or less still gives a symbol 2 pixels across. If there is a picture, its own
        // size counts instead of the one given.
        half.x = half.y = size > 0 ? size / 2 : 1;
        if (symbol.picture) half = {symbol.picture->size().width / 2.0, symbol.picture->size().height / 2.0};
        // The larger half serves for both directions, with one pixel more for the ink: a half of 4
        // grows the points' bounds by 5. Without points the bounds stay empty.
        if (!points.empty()) bounds = gfx_point_bounds(points).grown(gui_round_to_pixel(std::max(half.x, half.y)) + 1);
    }

    // With a half of 4, the point {10, 10} gives the box from 6 to 14 both ways. The scale
    // shortens the box without moving its centre.
    rect box_round(point at, double scale = 1) const {
        const point near = exact_point{at.x - half.x * scale, at.y - half.y * scale}.rounded();
        const point far = exact_point{at.x + half.x * scale, at.y + half.y * scale}.rounded();
        return {near.x, near.y, far.x, far.y};
    }

    void gfx_marker_plus(canvas& on, point at, rect r) const {
        on.line({at.x, r.bottom}, {at.x, r.top}, ink);
        on.line({r.right, at.y}, {r.left, at.y}, ink);
    }

    void gfx_marker_cross(canvas& on, rect r) const {
        on.line({r.right, r.bottom}, r.corner(), ink);
        on.line({r.left, r.bottom}, {r.right, r.top}, ink);
    }

    void draw_at(canvas& on, point at) const {
        const rect r = box_round(at);
        // The first point is repeated at the end, since a polyline doesn't close itself.
        const auto ring = [&](point a, point b, point c, point d) { on.polyline(std::array{a, b, c, d, a}, ink); };
        switch (symbol.code) {
        // A named style without a picture falls through to the dot, and so does a code that stands
        // for none of the symbols.
        case gfx_fill_spec::named:
            if (symbol.picture) return on.picture(at - rect::of(symbol.picture->size()).centre(), symbol.picture);
            [[fallthrough]];
        default: return on.line(at, at + point{1, 0}, ink);
        case plus: return gfx_marker_plus(on, at, r);
        // The slanting strokes get a smaller box, so that all arms of the star are about equally
        // long. With a half of 10 the corners lie 7.07 away in each direction, which is 10 along
        // the diagonal.
        case star: gfx_marker_plus(on, at, r); return gfx_marker_cross(on, box_round(at, 1 / std::numbers::sqrt2));
        case box: return ring(r.corner(), {r.left, r.bottom}, {r.right, r.bottom}, {r.right, r.top});
        case cross: return gfx_marker_cross(on, r);
        case diamond: return ring({at.x, r.bottom}, {r.right, at.y}, {at.x, r.top}, {r.left, at.y});
        case circle: return on.ellipse(r, ink, brush::none());
        }
    }

    // Asks before each symbol whether drawing has been given up, so a long row of points can be
    // left halfway.
    void draw(canvas& on) const override {
        for (const point at : points)
            if (!on.is_abandoned()) draw_at(on, at);
    }
    // The whole box of a symbol counts, also the gaps between its strokes and the inside of a
    // ring.
    bool covers(point at) const override {
        return std::ranges::any_of(points, [&](point centre) { return box_round(centre).contains(at); });
    }
    bool takes_draw_mode() const override { return !symbol.picture; }
};

// The code of the fill is the index here, so the order of these parts must fit the codes.
constexpr look_part system_icons[] = {look_part::information_icon, look_part::warning_icon, look_part::error_icon,
                                      look_part::question_icon};
// As an unsigned number a negative code becomes very large, so this one comparison leaves only 0
// to 3.
bool is_system_icon(const gfx_fill_spec& shown) { return std::size_t(shown.code) < std::size(system_icons); }

struct image_figure : figure {
    rect box;
    gfx_fill_spec shown;
    gui_edge_style border;

    image_figure(rect box, gfx_fill_spec shown, gui_edge_style border)
        : box(box), shown(std::move(shown)), border(border) {
        // The whole-number division drops an odd pixel: an edge of 1 grows the box by 0, an edge
        // of 2 by 2.
        bounds = box.grown(gui_edge_width(border) / 2 * 2); // only an edge of 2 pixels lies outside the picture
    }

    // The edge comes last, so that it lies over the picture, and follows the bounds rather than
    // the box. An empty box gets no edge.
    void draw(canvas& on) const override {
        if (shown.picture) on.picture(box, shown.picture, rect::of(shown.picture->size()));
        if (shown.drawing) gfx_play_metafile_in_rect(on, *shown.drawing, box);
        if (is_system_icon(shown)) on.draw_part(system_icons[shown.code], box);
        if (!box.empty()) gfx_draw_3d_border(on, bounds, border);
    }
};

// Cuts towards zero, so 10.9 becomes 10 and ¯3.7 becomes ¯3. The rounding after it only changes
// the type.
point truncated(exact_point p) { return exact_point{std::trunc(p.x), std::trunc(p.y)}.rounded(); }

} // namespace

// Each set of points becomes one figure, and the style, size and colour are brought to the number
// of sets first. The points are moved out of sets, so each set can be used only once.
figures gfx_marker_items(const shape_reader& shape) {
    std::vector<std::vector<point>> sets = shape.gfx_points_to_int_pixels();
    const auto style = shape.gfx_item_fill(prop::marker_style, marker_figure::dot).of(sets.size());
    const auto size = shape.gfx_lengths_to_pixels(prop::size, direction::vertical, 0).of(sets.size());
    const auto ink = shape.gfx_item_colour(prop::shape_f_col, sets.size());
    figures all;
    for (std::size_t i = 0; i < sets.size(); ++i)
        all.push_back(std::make_unique<marker_figure>(std::move(sets[i]), style[i], gfx_colour(ink[i]), size[i]));
    return all;
}

figures gfx_image_items(const shape_reader& shape) {
    const auto at = shape.pairs(prop::points), size = shape.pairs(prop::drawn_size).of_at_least(at.size());
    const auto pictures = shape.gfx_item_fill(prop::picture, gfx_fill_spec::hollow).of(at.size());
    const gui_edge_style border = shape.border();
    figures all;
    point span; // an item without a picture has that of the one before
    for (std::size_t i = 0; i < at.size(); ++i) {
        const gfx_fill_spec shown = pictures[i];
        // The later of these lines override the earlier ones. Size counts only for a picture or a
        // drawing, so a system icon keeps the system's icon size. After an item of 32 by 16, an
        // item that shows nothing gets a box of 32 by 16 as well.
        if (is_system_icon(shown)) span.x = span.y = os_metric(metric::icon_size);
        if (shown.picture) span = {shown.picture->size().width, shown.picture->size().height};
        if (shown.drawing) span = {metafile_natural_size.width, metafile_natural_size.height};
        if ((shown.picture || shown.drawing) && size.size() > 0) span = truncated(size[i]);
        // A negative size reaches back from the point: at 100 with a width of ¯20 the box goes
        // from 80 to 100.
        const rect box = gui_normalised(rect::at(truncated(at[i]), {span.x, span.y}));
        all.push_back(std::make_unique<image_figure>(box, shown, border));
    }
    return all;
}

} // namespace zalvor
