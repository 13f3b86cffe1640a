#include "parts/docking/caption_glyphs.h"

#include "parts/scaling.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

using stroke = std::vector<point>;

std::vector<stroke> strokes_of(caption_glyph glyph, rect in, int pen) {
    constexpr int margin = 4, behind = 2; // how far the window at the back of Restore shows
    const auto [l, t, r, b] = in.shrunk(win_dpi_scale_always(margin));
    switch (glyph) {
    case caption_glyph::minimise: return {{{l, b}, {r, b}}, {{r, b - pen}, {l, b - pen}}};
    case caption_glyph::maximise: return {{{l, t}, {r, t}}, {{r, t + pen}, {l, t + pen}, {l, b}, {r, b}, {r, t}}};
    case caption_glyph::close: return {{{l, t}, {r, b}}, {{r, t}, {l, b}}};
    case caption_glyph::restore: break;
    }
    const int top = t + pen + 1, right = r - pen - 1;
    return {{{l + behind, t}, {r, t}, {r, b - behind}}, {{l, top}, {right, top}, {right, b}, {l, b}, {l, top}}};
}

point gfx_glyph_rotation(point at, point centre, int quarter_turns) {
    for (; quarter_turns > 0; --quarter_turns) at = centre + point{centre.y - at.y, at.x - centre.x};
    return at;
}

} // namespace

int gfx_glyph_pen_width() { return std::max(1, win_dpi_percentage() / 100); }

void gfx_draw_caption_glyph(canvas& on, caption_glyph glyph, int quarter_turns, rect in, colour ink) {
    const pen with{ink, gfx_glyph_pen_width()};
    for (stroke& points : strokes_of(glyph, in, with.width)) {
        for (point& at : points) at = gfx_glyph_rotation(at, in.centre(), quarter_turns);
        on.polyline(points, with);
        for (const point end : {points.front(), points.back()}) // square caps
            on.fill(rect::at(end - point{with.width / 2, with.width / 2}, {with.width, with.width}), with.ink);
    }
}

} // namespace zalvor
