/*
 * Draws the four message box icons as vector shapes, so they are scaled before they are painted
 * and not after. Each drawing function works in a square of 32 units, and an icon engine that
 * holds a pointer to one of them fits that square to the area asked for.
 */
#include "platform/qt/drawing/message_icons.h"

#include <QIconEngine>
#include <QPainter>
#include <QPainterPath>

namespace zalvor::qt {

namespace {

constexpr qreal side = 32; // of the square that these are drawn in
constexpr qreal middle = side / 2, stroke = 3.6;

const QColor blue(0x1F, 0x6F, 0xC4), amber(0xF7, 0xB5, 0x1C), red(0xD0, 0x30, 0x2C), on_amber(0x3A, 0x2A, 0x00);

// Leaves a white pen and no brush behind, which the marks drawn next rely on: with a brush, the
// open path of the question mark would be filled.
void disc(QPainter& on, QColor ground) {
    on.setPen(Qt::NoPen);
    on.setBrush(ground);
    on.drawEllipse(QRectF(1, 1, side - 2, side - 2));
    on.setPen(QPen(Qt::white, stroke, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    on.setBrush(Qt::NoBrush);
}

void line(QPainter& on, QPointF from, QPointF to) { on.drawLine(from, to); }
// The round cap of the pen turns the point into a disc as wide as the stroke, 3.6 units.
void dot(QPainter& on, qreal y) { on.drawPoint(QPointF(middle, y)); }

void information(QPainter& on) {
    disc(on, blue);
    dot(on, 9);
    line(on, {middle, 15.5}, {middle, 23.5});
}

void question(QPainter& on) {
    constexpr QRectF bow(11, 7, 10, 10);
    disc(on, blue);
    QPainterPath mark;
    mark.arcMoveTo(bow, 180);
    // From the left end of the bow, 240 degrees clockwise over the top, to about (18.5, 16.3) at
    // the lower right; the curve then leads back to the middle.
    mark.arcTo(bow, 180, -240);
    mark.quadTo({middle, 17}, {middle, 19});
    on.drawPath(mark);
    dot(on, 25);
}

void warning(QPainter& on) {
    constexpr qreal rounding = 3;
    // The outline has the colour of the filling and round joins, which rounds the corners. It adds
    // 1.5 units on each side, so the base at 28.5 reaches down to 30.
    on.setPen(QPen(amber, rounding, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    on.setBrush(amber);
    on.drawPolygon(QPolygonF({{middle, 3}, {side - 2.5, 28.5}, {2.5, 28.5}}));
    on.setPen(QPen(on_amber, stroke, Qt::SolidLine, Qt::RoundCap));
    line(on, {middle, 11.5}, {middle, 18.5});
    dot(on, 24.5);
}

void error(QPainter& on) {
    constexpr qreal near = 10.5, far = side - near;
    disc(on, red);
    line(on, {near, near}, {far, far});
    line(on, {near, far}, {far, near});
}

class drawn_icon final : public QIconEngine {
  public:
    explicit drawn_icon(void (*draw)(QPainter&)) : draw(draw) {}

    void paint(QPainter* painter, const QRect& area, QIcon::Mode, QIcon::State) override {
        // The largest square that fits, centred: an area of 48 by 64 gives a size of 48, a shift
        // of 8 downwards and a scale of 1.5.
        const qreal size = std::min(area.width(), area.height());
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        painter->translate(QRectF(area).center() - QPointF(size, size) / 2);
        painter->scale(size / side, size / side);
        draw(*painter);
        painter->restore();
    }
    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
        QPixmap picture(size);
        // A new pixmap has undefined contents, and the drawing doesn't cover its corners.
        picture.fill(Qt::transparent);
        QPainter painter(&picture);
        paint(&painter, picture.rect(), mode, state);
        return picture;
    }
    QIconEngine* clone() const override { return new drawn_icon(draw); }

  private:
    void (*const draw)(QPainter&);
};

} // namespace

QIcon message_icon(QStyle::StandardPixmap which) {
    switch (which) {
    // The QIcon takes ownership of the engine.
    case QStyle::SP_MessageBoxInformation: return QIcon(new drawn_icon(information));
    case QStyle::SP_MessageBoxQuestion: return QIcon(new drawn_icon(question));
    case QStyle::SP_MessageBoxWarning: return QIcon(new drawn_icon(warning));
    case QStyle::SP_MessageBoxCritical: return QIcon(new drawn_icon(error));
    default: return {};
    }
}

} // namespace zalvor::qt
