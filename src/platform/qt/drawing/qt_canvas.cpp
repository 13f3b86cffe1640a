/*
 * Draws shapes, text and pictures with a QPainter, but on an image works out the pixels of thin
 * lines and unbroken edges itself. Such runs of pixels go through a visitor that filler() makes;
 * what is left to Qt goes to the painter after take() has set its pen, brush and background. Clip,
 * origin and mixing mode live in the painter alone, and targets() reads them back for pixels that
 * are written without it. So a visitor is only good until one of these changes.
 */
#include "platform/qt/drawing/qt_canvas.h"

#include "platform/qt/drawing/pixel_runs.h"
#include "platform/qt/drawing/qt_font.h"
#include "platform/qt/drawing/qt_look.h"
#include "platform/qt/drawing/thin_lines.h"

#include <QGlyphRun>
#include <QPainter>
#include <cmath>
#include <numbers>

namespace zalvor::qt {

namespace {

// The table is indexed by the distance from raster_op::black, so its order must follow that of the
// enumeration. With 16 entries, black + 15 gives the last one and black + 16 falls back to
// SourceOver. A value below black becomes huge as an unsigned number and falls back as well.
QPainter::CompositionMode mode_of(raster_op how) {
    using P = QPainter;
    constexpr P::CompositionMode modes[] = {P::RasterOp_ClearDestination,        P::RasterOp_NotSourceAndNotDestination,
                                            P::RasterOp_NotSourceAndDestination, P::RasterOp_NotSource,
                                            P::RasterOp_SourceAndNotDestination, P::RasterOp_NotDestination,
                                            P::RasterOp_SourceXorDestination,    P::RasterOp_NotSourceOrNotDestination,
                                            P::RasterOp_SourceAndDestination,    P::RasterOp_NotSourceXorDestination,
                                            P::CompositionMode_Destination,      P::RasterOp_NotSourceOrDestination,
                                            P::CompositionMode_SourceOver,       P::RasterOp_SourceOrNotDestination,
                                            P::RasterOp_SourceOrDestination,     P::RasterOp_SetDestination};
    const std::size_t place = std::size_t(how) - std::size_t(raster_op::black);
    return place < std::size(modes) ? modes[place] : P::CompositionMode_SourceOver;
}

QBrush to_brush(const brush& given, double magnified) {
    if (given.tile) return view_of(given.tile);
    constexpr Qt::BrushStyle styles[] = {Qt::SolidPattern, Qt::HorPattern,   Qt::VerPattern,       Qt::FDiagPattern,
                                         Qt::BDiagPattern, Qt::CrossPattern, Qt::DiagCrossPattern, Qt::Dense4Pattern};
    if (std::size_t(given.style) >= std::size(styles)) return {};
    QBrush made(to_qt(given.ink), styles[int(given.style)]);
    if (magnified != 1) made.setTransform(QTransform::fromScale(magnified, magnified));
    return made;
}

// Goes back from mode_of() by trying the operations from white downwards. The search stops only at
// a mode that the table holds, so the painter's mode must come from mix() or be the SourceOver
// that a painter starts with.
raster_op operation_of(QPainter::CompositionMode mode) {
    int number = int(raster_op::white);
    while (mode_of(raster_op(number)) != mode) --number;
    return raster_op(number);
}

// Qt counts dashes in widths of the pen. For a wide pen a length of 9 becomes 3 widths, which is
// 12 pixels at width 4. A thin pen is one dot wide here, so a length of 9, magnified 6 times,
// becomes 54 dots.
QPen to_pen(const pen& given, double magnified) {
    constexpr qreal pixels_in_a_dot = 3; // the dashes of a wide pen are counted in its widths
    if (given.style == line_style::none) return Qt::NoPen;
    QPen made(to_qt(given.ink), std::max(1, given.width), Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
    QList<qreal> pattern;
    for (const int length : dashes_of(given.style))
        pattern += given.width > 1 ? length / pixels_in_a_dot : length * magnified;
    if (pattern.empty()) return made;
    made.setDashPattern(pattern);
    // Round caps would lengthen each dash by the width of the pen and close the gaps.
    made.setCapStyle(Qt::FlatCap);
    return made;
}

QList<QPoint> to_points(std::span<const point> points) {
    QList<QPoint> converted;
    for (const point p : points) converted += to_qt(p);
    return converted;
}

class qt_canvas final : public canvas {
  public:
    explicit qt_canvas(const image& on) : pixels(on), view(view_of(on)), painter(own_painter.emplace(&view)) {}
    qt_canvas(QPainter& page, double dots_in_a_pixel) : painter(page), magnified(dots_in_a_pixel) {}

    void save() override { painter.save(); }
    void restore() override { painter.restore(); }
    void translate(point by) override { painter.translate(to_qt(by)); }
    void mix(raster_op how) override {
        if (pixels) painter.setCompositionMode(mode_of(how));
    }

    void clip(const region& to) override {
        QRegion area;
        for (const rect& piece : to.rects()) area += to_qt(piece);
        painter.setClipRegion(area, Qt::IntersectClip);
    }

    void fill(rect area, const brush& with) override {
        if (pixels) return filler(with)(area);
        take(pen::none(), with);
        if (!area.empty()) painter.fillRect(to_qt(area), painter.brush());
    }

    void polyline(std::span<const point> points, const pen& with) override {
        if (with.style == line_style::none) return;
        if (!is_thin(with)) return wide_lines(points, with);
        for (const line_target& piece : targets()) draw_thin_lines(piece, points, with, *this);
    }

    void polygon(std::span<const point> points, const pen& edge, const brush& inside) override {
        if (points.empty()) return;
        if (!pixels) {
            take(edge, inside);
            return painter.drawPolygon(to_points(points));
        }
        if (inside.tile || inside.style != fill_style::none) runs_of_polygon(points, bounds(), *this, filler(inside));
        std::vector<point> closed(points.begin(), points.end());
        closed.push_back(points.front());
        polyline(closed, edge);
    }

    void rectangle(rect area, const pen& edge, const brush& inside, extent radii) override {
        if (area.empty()) return;
        const bool is_square = radii.width == 0 || radii.height == 0;
        if (is_square && edge.style == line_style::none) return fill(area, inside);
        if (is_square && is_thin(edge)) return thin_rectangle(area, edge, inside);
        if (is_unbroken(edge)) return draw_in_runs({area, {2 * radii.width, 2 * radii.height}}, edge, inside);
        take(edge, inside);
        if (!is_square) return painter.drawRoundedRect(path_of(area, edge), radii.width, radii.height);
        // to_pen() joins lines in the round, which would take the corners off a wide frame.
        QPen cornered = painter.pen();
        cornered.setJoinStyle(Qt::MiterJoin);
        painter.setPen(cornered);
        painter.drawRect(path_of(area, edge));
    }

    void ellipse(rect area, const pen& edge, const brush& inside) override {
        if (area.empty()) return;
        if (is_unbroken(edge)) return draw_in_runs({area, area.size()}, edge, inside);
        take(edge, inside);
        painter.drawEllipse(path_of(area, edge));
    }

    void arc(rect area, double from, double sweep, arc_ends ends, const pen& edge, const brush& inside) override {
        constexpr double full_turn = 360, parts_of_a_degree = 16;
        if (area.empty() || !std::isfinite(from) || !std::isfinite(sweep)) return;
        from = std::fmod(from, full_turn), sweep = std::clamp(sweep, -full_turn, full_turn);
        // A sweep backwards becomes one forwards from its other end: 90 with -30 turns into 60
        // with 30.
        if (sweep < 0) from += std::exchange(sweep, -sweep);
        // Both ends are rounded and the span is their difference, so an arc that starts where
        // another ends meets it without a gap. 60 with 30 gives a start of 960 and a span of 1440
        // - 960 = 480. The radians come from these rounded numbers, so both ways of drawing use
        // the same angles.
        const int start = qRound(from * parts_of_a_degree), span = qRound((from + sweep) * parts_of_a_degree) - start;
        constexpr double radians = 2 * std::numbers::pi / full_turn / parts_of_a_degree;
        if (is_unbroken(edge))
            return draw_in_runs(area, {area, start * radians, (start + span) * radians}, ends, edge, inside);
        take(edge, inside);
        switch (ends) {
        case arc_ends::open: return painter.drawArc(path_of(area, edge), start, span);
        case arc_ends::chord: return painter.drawChord(path_of(area, edge), start, span);
        case arc_ends::pie: return painter.drawPie(path_of(area, edge), start, span);
        }
    }

    void text(point corner, std::u32string_view line, const text_style& style) override {
        constexpr double tenths = 10;
        const qt_typeface& face = take(style);
        painter.save();
        // Moving before turning makes the corner the pivot. Qt turns clockwise, so a plan of 900
        // tenths becomes -90 degrees and the line runs upwards, together with its ground.
        painter.translate(to_qt(corner));
        painter.rotate(-face.plan().rotation / tenths);
        if (style.ground) painter.fillRect(0, 0, face.width(line), face.metrics().height, to_qt(*style.ground));
        painter.drawText(0, face.metrics().ascent, to_qt(line));
        painter.restore();
    }

    void text(rect area, std::u32string_view text, const text_style& style, text_layout layout) override {
        take(style);
        if (style.ground) painter.fillRect(to_qt(area), to_qt(*style.ground));
        QString shown = to_qt(text);
        if (layout.ellipsis)
            shown = painter.fontMetrics().elidedText(shown, Qt::ElideRight, area.width(), text_flags(layout));
        if (area.empty()) return;
        const int flags = text_flags(layout);
        // A taller rectangle with the same top moves a centred line down, which brings its dots
        // into the room. The clip then cuts off what hangs out below.
        const QRect room = to_qt(area), needed = area_with_dots(room, painter.fontMetrics(), flags, shown);
        if (needed == room) return painter.drawText(room, flags, shown);
        painter.save();
        painter.setClipRect(room, Qt::IntersectClip);
        painter.drawText(needed, flags, shown);
        painter.restore();
    }

    // Advances are fractions of pixels, so each glyph is placed by itself.
    void cells(point corner, std::u32string_view line, int cell_width, const text_style& style) override {
        const qt_typeface& face = take(style);
        const extent size{int(line.size()) * cell_width, face.metrics().height};
        if (style.ground) painter.fillRect(to_qt(rect::at(corner, size)), to_qt(*style.ground));
        const QList<quint32> all = face.glyphs().glyphIndexesForString(to_qt(line));
        QList<quint32> known;
        QList<QPointF> places;
        for (std::size_t i = 0; i < line.size(); ++i) {
            const QPointF place(corner.x + int(i) * cell_width, corner.y + face.metrics().ascent);
            // Glyph and character share an index only if there are as many of one as of the other;
            // if not, every character of the line is drawn singly. Index 0 means that the font
            // lacks this character, and then only this one is.
            if (std::size_t(all.size()) == line.size() && all[i] != 0) {
                known += all[i];
                places += place;
            } else {
                draw_foreign_cell(place, to_qt(line.substr(i, 1)), {cell_width, face.metrics().height});
            }
        }
        QGlyphRun run;
        run.setRawFont(face.glyphs());
        run.setGlyphIndexes(known);
        run.setPositions(places);
        run.setUnderline(face.plan().underline);
        run.setStrikeOut(face.plan().struck_out);
        painter.drawGlyphRun({}, run);
    }

    void picture(rect to, const image& from, rect part) override {
        // Qt takes a width or height of zero as the rest of the image, so empty rectangles must
        // stop here.
        if (to.empty() || part.empty()) return;
        painter.drawImage(to_qt(to), from == pixels || !pixels ? to_qt(from) : view_of(from), to_qt(part));
    }

    void draw_part(look_part which, rect area, look_state state) override {
        painter.save();
        take(pen{}, brush::none());
        if (!area.empty()) draw_look_part(painter, which, to_qt(area), state);
        painter.restore();
    }

  private:
    // A glyph of another font may be wider: Chinese, Japanese and emoji have two cells elsewhere. What still left its
    // cell would stay behind in a neighbour that is not painted again.
    void draw_foreign_cell(QPointF base, const QString& character, extent cell) {
        const QFontMetricsF metrics(painter.font());
        const double width = metrics.horizontalAdvance(character);
        painter.save();
        // The clip is given in the canvas's coordinates and so comes before the move. Moving to
        // the base keeps it in place when scaling: a character 16 wide in a cell of 8 is halved
        // and still starts at the cell's left edge.
        painter.setClipRect(QRectF(base.x(), base.y() - metrics.ascent(), cell.width, cell.height), Qt::IntersectClip);
        painter.translate(base);
        if (width > cell.width) painter.scale(cell.width / width, 1);
        painter.drawText(QPointF(), character);
        painter.restore();
    }

    image pixels; // null on paper
    // The order of these fields matters: the view must exist before a painter is opened on it, and
    // own_painter before the reference to what it holds. They are destroyed in reverse, so
    // painting ends before the view does.
    QImage view;
    std::optional<QPainter> own_painter;
    QPainter& painter;
    double magnified = 1;

    friend QPainter& qt::painter_of(canvas& on);

    // We choose the pixels of such lines, and of such edges, ourselves.
    bool is_thin(const pen& given) const { return pixels && given.width <= 1 && given.style != line_style::none; }
    bool is_unbroken(const pen& edge) const { return pixels && dashes_of(edge.style).empty(); }

    // The image in the coordinates that callers use. After a move by (10, 5), an image of 100 by
    // 50 reaches from (-10, -5) to (90, 45), so minus its corner leads back to pixels. This holds
    // while the painter is moved but not turned or scaled.
    rect bounds() const { return from_qt(view.rect()).moved(-from_qt(painter.transform().map(QPoint()))); }

    // Each target has its clip in pixels of the image: with the origin at (10, 5), a piece from
    // (0, 0) to (20, 20) becomes (10, 5) to (30, 25). The list is a snapshot, to be made anew
    // after a change of clip, origin or mode.
    std::vector<line_target> targets() const { // one for each piece of the clip
        const rect all = bounds();
        const raster_op how = operation_of(painter.compositionMode());
        std::vector<line_target> pieces;
        for (const QRect& piece : painter.hasClipping() ? painter.clipRegion() : QRegion(to_qt(all)))
            pieces.push_back({*pixels, -all.corner(), (from_qt(piece) & all).moved(-all.corner()), how});
        return pieces;
    }

    run_visitor filler(const brush& with) {
        if (!with.tile && with.style == fill_style::none) return [](rect) {};
        if (!with.tile && with.style == fill_style::solid && with.ink.opacity == colour{}.opacity)
            return [pieces = targets(), ink = with.ink](rect run) {
                for (const line_target& piece : pieces) fill_plainly(piece, run, ink);
            };
        take(pen::none(), with);
        // The brush is kept in the visitor, but background colour and mode stay in the painter.
        // Another take() before the visitor is used would change what shows between the lines of a
        // hatch.
        return [this, all = bounds(), pattern = painter.brush()](rect run) {
            if (!(run & all).empty()) painter.fillRect(to_qt(run & all), pattern);
        };
    }

    run_visitor filler(const pen& edge) {
        return filler(edge.style == line_style::none ? brush::none() : brush{edge.ink});
    }

    void draw_in_runs(const rounded_box& shape, const pen& edge, const brush& inside) {
        const run_visitor draw_edge = filler(edge); // before the brush is taken
        runs_of_box(shape, edge, bounds(), draw_edge, filler(inside));
    }

    void draw_in_runs(rect area, const ellipse_part& part, arc_ends ends, const pen& edge, const brush& inside) {
        const run_visitor draw_edge = part.in_sector(filler(edge)),
                          fill = filler(ends == arc_ends::open ? brush::none() : inside);
        runs_of_box({area, area.size()}, edge, bounds(), draw_edge,
                    ends == arc_ends::pie ? part.in_sector(fill) : part.in_segment(fill));
        // The runs gave only the curve. The straight sides lead from its end back to its start,
        // which closes the outline, and they come last so that they lie over the inside.
        if (ends == arc_ends::pie) polyline(std::array{part.end(), part.centre(), part.start()}, edge);
        if (ends == arc_ends::chord) line(part.end(), part.start(), edge);
    }

    void take(const pen& edge, const brush& inside) {
        painter.setPen(to_pen(edge, magnified));
        painter.setBrush(to_brush(inside, magnified));
        // The painter has one background for pen and brush, so the brush's wins if both have one.
        // Opaque mode fills the gaps of hatches and dashes with it.
        const std::optional<colour> ground = inside.ground ? inside.ground : edge.ground;
        painter.setBackgroundMode(ground && !inside.tile ? Qt::OpaqueMode : Qt::TransparentMode);
        if (ground) painter.setBackground(to_qt(*ground));
    }

    const qt_typeface& take(const text_style& style) {
        const qt_typeface& face = typeface_of(style.face);
        painter.setFont(face.face);
        painter.setPen(to_qt(style.ink));
        painter.setBackgroundMode(Qt::TransparentMode);
        return face;
    }

    // Qt draws on the far edges of a rectangle, too.
    static QRect path_of(rect area, const pen& edge) {
        if (edge.style == line_style::none) return to_qt(area);
        // A line is centred on its path, so for an inside frame the path moves in by half the
        // width. From 0 to 100 with a width of 4 it becomes 2 to 98, and 2 to 97 without the last
        // pixel.
        return to_qt(area.shrunk(edge.style == line_style::inside_frame ? edge.width / 2 : 0).shrunk({0, 0, 1, 1}));
    }

    // Qt's time grows with the square of a line's points. Pieces with round ends look the same, if they may overlap;
    // else they are long enough for their seams to be rare.
    void wide_lines(std::span<const point> points, const pen& with) {
        constexpr std::size_t short_piece = 32, long_piece = 2048;
        take(with, brush::none());
        const bool may_overlap = is_unbroken(with) && painter.compositionMode() == mode_of(raster_op::copy);
        const std::size_t piece = may_overlap ? short_piece : long_piece;
        // Neighbouring pieces share a point. With 100 points and pieces of 32, the lines go from 0
        // to 32, 32 to 64 and 64 to 96, and the last four points are left for the call below. A
        // page gets its line whole.
        for (; pixels && points.size() > piece + 1; points = points.subspan(piece)) {
            if (is_abandoned()) return;
            painter.drawPolyline(to_points(points.first(piece + 1)));
        }
        painter.drawPolyline(to_points(points));
    }

    void thin_rectangle(rect area, const pen& edge, const brush& inside) {
        // Such an area is all edge. An outline would run there and back over the same pixels,
        // which cancel when they are inverted.
        if (area.width() == 1 || area.height() == 1) return fill(area, {edge.ink});
        fill(area.shrunk(1), inside);
        const int right = area.right - 1, bottom = area.bottom - 1;
        const point corners[] = {area.corner(), {right, area.top}, {right, bottom}, {area.left, bottom}, area.corner()};
        polyline(corners, edge);
    }
};

} // namespace

std::unique_ptr<canvas> draw_on(const image& pixels) { return std::make_unique<qt_canvas>(pixels); }

std::unique_ptr<canvas> draw_on_paper(QPainter& page, double dots_in_a_pixel) {
    return std::make_unique<qt_canvas>(page, dots_in_a_pixel);
}

QPainter& painter_of(canvas& on) { return static_cast<qt_canvas&>(on).painter; }

} // namespace zalvor::qt
