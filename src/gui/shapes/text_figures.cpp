// Text: a text at each point, aligned on it, and turned if its font is.
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/shape_codes.h"
#include "gui/places/coords.h"
#include "gui/shapes/figure.h"

#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/value_readers.h"
#include "gui/shapes/shape_reader.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "platform/windows/look.h"

#include <cmath>
#include <numbers>

namespace zalvor {

namespace {

using lines = std::vector<std::u32string>;

// A matrix is cut into its rows: the 2 by 3 matrix of ABCDEF gives ABC and DEF. Anything of lower
// rank is one line, even if it is empty, while a matrix without columns gives no lines.
lines gfx_text_value_item(held text) {
    gui_require(text->is_character());
    gui_require_rank(text, 0, 2);
    const std::u32string all = pock_to_u32(text.get());
    if (text->rank() < 2) return {all};
    lines rows;
    for (word i = 0, width = text->shape()[1]; width > 0 && i < all.size(); i += width)
        rows.push_back(all.substr(i, width));
    return rows;
}

// For several points a vector has a character for each, and a matrix a row.
per_item<lines> texts_of(held text, std::size_t items) {
    // Nested text has rank 1 at most and holds one text per point, while simple text may be a
    // matrix.
    gui_require(text->is_character() || text->is_nested());
    gui_require_rank(text, 0, text->is_nested() ? 1 : 2);
    // One point takes the whole text, so a 3 by 4 matrix is three lines there, but for three
    // points it is one line of four characters at each. A scalar gives a single entry whatever the
    // number of points.
    if (text->is_character() && (items == 1 || text->rank() == 0)) return std::vector<lines>{gfx_text_value_item(text)};
    // This comes after the return above, since a matrix for one point may have any number of rows.
    gui_require(text->rank() == 0 || text->shape()[0] == items, err::length);
    std::vector<lines> all;
    if (text->is_nested())
        for (word i = 0; i < text->item_count(); ++i) all.push_back(gfx_text_value_item(text->items()[i]));
    else if (text->rank() == 1)
        for (const char32_t c : pock_to_u32(text.get())) all.push_back({std::u32string(1, c)});
    else
        for (const std::u32string& row : gfx_text_value_item(text)) all.push_back({row});
    return all;
}

// The geometry is worked out once, in the constructor: first the angle, then the corner, then the
// box. Each step reads what the one before it has set.
struct text_figure : figure {
    // The alignments that the shape holds are compared with these values as plain numbers, so the
    // order of both enumerations matters.
    enum horizontally { left, centre, right };
    enum vertically { base_line, half, characters_top, bottom, top };
    lines text;
    text_style style;
    bool etched;
    double sine, cosine;
    exact_point corner;
    rect box;

    text_figure(point at, lines given, text_style written, bool etched, int across, int down)
        : text(std::move(given)), style(std::move(written)), etched(etched) {
        // Rotation is in tenths of a degree: 900 / 1800 * pi is a quarter turn, with sine 1 and
        // cosine 0.
        constexpr double half_turn = 1800;
        const double angle = style.face->plan().rotation / half_turn * std::numbers::pi;
        std::tie(sine, cosine) = std::pair(std::sin(angle), std::cos(angle));
        const extent size = gfx_text_extent();
        gfx_text_align(at, size, across, down);
        box = gfx_rotated_text_box(size);
        bounds = box.grown(style.face->metrics().height / 2); // slanted letters reach beyond their cells
    }

    extent gfx_text_extent() const {
        extent size{0, gui_round_to_pixel(double(text.size()) * style.face->metrics().height)};
        for (const std::u32string& line : text) size.width = std::max(size.width, style.face->width(line));
        return size;
    }

    void gfx_text_align(point at, extent size, int across, int down) {
        int before = 0;
        if (across == right) before = size.width;
        if (across == centre) before = size.width / 2;
        // The corner is first the point itself, because within() measures from the corner. The
        // second assignment then steps back along the turned axes by the part of the text that
        // lies before and above the point.
        corner = {double(at.x), double(at.y)};
        corner = within(-before, -above(down, size));
    }

    rect gfx_rotated_text_box(extent size) const {
        const point corners[] = {corner.rounded(), within(size.width, 0).rounded(), within(0, size.height).rounded(),
                                 within(size.width, size.height).rounded()};
        return gfx_point_bounds(corners);
    }

    // Two lines of height 16 with a descent of 4 give 28 for base_line, which puts the last line's
    // base on the point. A code outside the enumeration counts as top.
    int above(int down, extent size) const { // how much of the text lies above its point
        const font_metrics& metrics = style.face->metrics();
        switch (down) {
        case base_line: return size.height - metrics.descent;
        case half: return size.height / 2;
        case characters_top: return metrics.height - metrics.em;
        case bottom: return size.height;
        default: return 0;
        }
    }

    // From the text's own axes to the canvas, whose y grows downwards. At a quarter turn
    // within(10, 0) is ten pixels above the corner, so the text runs upwards.
    exact_point within(double x, double y) const {
        return {corner.x + x * cosine + y * sine, corner.y - x * sine + y * cosine};
    }

    void draw(canvas& on) const override {
        for (std::size_t i = 0; i < text.size() && !on.is_abandoned(); ++i) {
            const point at = within(0, double(i) * style.face->metrics().height).rounded();
            const text_style shine{style.face, os_system_colour(system_colour::button_highlight), style.ground};
            // The highlight goes first, one pixel right and down on the canvas however the text is
            // turned, so that the text itself lies over it.
            if (etched) on.text(at + point{1, 1}, text[i], shine);
            on.text(at, text[i], style);
        }
    }
    // The box is upright, so a slanted text is also hit in the empty corners around it.
    bool covers(point at) const override { return box.contains(at); }
    bool takes_draw_mode() const override { return false; }
};

// The clamp comes before the conversion, as a double too large for an int has no defined result.
// Fractions are dropped: 1.9 becomes 1.
int code_of(double alignment) { return int(std::clamp<double>(alignment, -1, INT8_MAX)); }

} // namespace

figures gfx_text_object(const shape_reader& shape) {
    const auto at = shape.pairs(prop::points);
    const auto text = texts_of(shape.required(prop::text), at.size());
    const auto across = shape.gfx_item_float(prop::h_align, text_figure::left).of(at.size()),
               down = shape.gfx_item_float(prop::v_align, text_figure::top).of(at.size());
    const auto ink = shape.gfx_item_colour(prop::shape_f_col, at.size()),
               ground = shape.gfx_item_colour(prop::shape_b_col, at.size());
    const font face = shape.gfx_text_select_font();
    const bool etched = !shape.settings.active;
    figures all;
    for (std::size_t i = 0; i < at.size(); ++i) {
        ws_meet_interrupt();
        // An inactive shape is drawn in the system's grey whatever its own ink, but keeps its
        // ground.
        const text_style style{face, etched ? os_system_colour(system_colour::grey_text) : gfx_colour(ink[i]),
                               gui_colour_of_spec(ground[i])};
        all.push_back(std::make_unique<text_figure>(at[i].rounded(), text[i], style, etched, code_of(across[i]),
                                                    code_of(down[i])));
    }
    return all;
}

} // namespace zalvor
