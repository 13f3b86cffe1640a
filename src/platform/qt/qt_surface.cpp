/*
 * Paints the surfaces and turns what happens to their frames into queued input. A surface draws
 * its ground, its pixels, the text being composed and the caret, in that order, and its setters
 * only store a value and ask for a repaint. A frame gathers moves and changes of size into one
 * delayed report, keeps back those that echo the program's own wishes, and passes on drags, drops
 * and requests to close. It can also be masked to a part of itself or have a colour cut out.
 */
#include "platform/qt/qt_surface.h"

#include "platform/qt/qt_input.h"

#include <QApplication>
#include <QBitmap>
#include <QMimeData>
#include <QPaintEvent>
#include <QPainter>
#include <QUrl>

namespace zalvor::qt {

namespace {

std::vector<std::u32string> files_of(const QDropEvent& drop) {
    std::vector<std::u32string> names;
    // Places that aren't local files are left out. With none left, take_drop() looks for text
    // instead.
    for (const QUrl& place : drop.mimeData()->urls())
        if (place.isLocalFile()) names.push_back(from_qt(place.toLocalFile()));
    return names;
}

void queue_drag(const QWidget& frame, const QDropEvent& drag, decltype(raw_input::what) what) {
    const QPoint at = drag.position().toPoint();
    queue_input(frame, {.what = std::move(what),
                        .in_frame = from_qt(frame.mapTo(frame.window(), at)),
                        .on_screen = from_qt(frame.mapToGlobal(at))});
}

} // namespace

surface::surface(QWidget* parent, bool opaque)
    : QWidget(parent), ground(qt_colour(system_colour::button_face)), ink(qt_colour(system_colour::window_text)) {
    // Qt doesn't clear the background of an opaque widget, so paintEvent() has to fill whatever
    // the pixels leave open.
    setAttribute(Qt::WA_OpaquePaintEvent, opaque);
    setMouseTracking(true);
}

void surface::show_pixels(const image& shown, point at) {
    pixels = shown;
    corner = to_qt(at);
    update();
}

void surface::set_ground(QColor colour) {
    ground = colour;
    update();
}

void surface::set_caret(QRect place) {
    update(std::exchange(caret, place));
    update(caret);
    // The focus events call this with the same place, to show or hide the caret. The flash time
    // covers both phases: with 1000 ms, the caret changes every 500. At 0 or less it stays on.
    caret_shows = hasFocus() && !caret.isEmpty();
    if (caret_shows && QApplication::cursorFlashTime() > 0)
        blink.start(QApplication::cursorFlashTime() / 2, this);
    else
        blink.stop();
}

void surface::paintEvent(QPaintEvent* event) {
    const bool opaque = testAttribute(Qt::WA_OpaquePaintEvent);
    if (!opaque && !pixels && !caret_shows && composed.isEmpty()) return;
    QPainter painter(this);
    const QImage view = view_of(pixels);
    // The part to repaint that the pixels reach, in the widget's coordinates. Moving it back by
    // the corner gives the same part within the image.
    const QRect covered = event->rect() & view.rect().translated(corner);
    if (opaque && (covered != event->rect() || view.hasAlphaChannel())) painter.fillRect(event->rect(), ground);
    if (!covered.isEmpty()) painter.drawImage(covered, view, covered.translated(-corner));
    if (!composed.isEmpty()) paint_composed(painter);
    if (!caret_shows) return;
    // Inverts what is beneath, whatever the brush's colour, so the caret has to come last.
    painter.setCompositionMode(QPainter::RasterOp_NotDestination);
    painter.fillRect(caret, Qt::black);
}

// Over the text behind the caret, which it will push away or replace.
QRect surface::composed_place() const {
    const QFontMetrics face(font());
    // The bottom of a QRect is its last row, hence the 1. A caret with bottom 19 and a face 16
    // high give a top of 4, and both end on row 19.
    return {caret.left(), caret.bottom() + 1 - face.height(), face.horizontalAdvance(composed), face.height()};
}

void surface::paint_composed(QPainter& painter) const {
    const QRect place = composed_place();
    painter.fillRect(place, ground);
    painter.setPen(ink);
    painter.drawText(place.topLeft() + QPoint(0, QFontMetrics(font()).ascent()), composed);
    painter.drawLine(place.bottomLeft(), place.bottomRight());
}

void surface::inputMethodEvent(QInputMethodEvent* event) {
    // The place depends on the width of the composed text, so the old one must be marked before
    // the text changes and the new one after.
    update(composed_place());
    composed = event->preeditString();
    update(composed_place());
    event->accept();
}

void surface::timerEvent(QTimerEvent*) {
    caret_shows = !caret_shows;
    update(caret);
}

QVariant surface::inputMethodQuery(Qt::InputMethodQuery query) const {
    return query == Qt::ImCursorRectangle ? caret : QWidget::inputMethodQuery(query);
}

frame_surface::frame_surface(window_id id, QWidget* parent, bool opaque) : surface(parent, opaque), id(id) {
    setAttribute(Qt::WA_NoMousePropagation); // the way up to the parents is ours
    setAttribute(Qt::WA_QuitOnClose, false);
}

void frame_surface::expect_echoes() {
    quiet_until.setRemainingTime(echo_milliseconds);
    // A report already under way is put off too, or it would go out amid the echoes.
    if (report.isActive()) report.start(echo_milliseconds, this);
}

// A little later, since a new state and its size come one after the other.
void frame_surface::report_place() {
    constexpr int gathering = 10;
    // With 150 ms of quiet left, the report comes after 160. A running timer isn't restarted, so
    // all changes until then share one report.
    if (on_desktop() && !report.isActive()) report.start(int(quiet_until.remainingTime()) + gathering, this);
}

void frame_surface::timerEvent(QTimerEvent*) {
    // The timer would repeat, and report_place() does nothing while it is active, so it has to
    // stop before the quiet time is checked again.
    report.stop();
    if (awaits_echoes()) return report_place();
    queue_input(*this, {.what = raw_input::placed{}});
}

void frame_surface::accept_drops(bool of_files, bool of_text) {
    accepts_files = of_files;
    accepts_text = of_text;
    setAcceptDrops(of_files || of_text);
}

// As a copy, so that the giver deletes nothing.
void frame_surface::take_drop(QDropEvent& drop) {
    std::vector<std::u32string> names = accepts_files ? files_of(drop) : std::vector<std::u32string>();
    // Files go before text: text counts only if no local file is wanted or found. Enter, move and
    // drop all come through here, but files are queued only when let go.
    const bool has_text = names.empty() && accepts_text && drop.mimeData()->hasText();
    drop.setDropAction(Qt::CopyAction);
    drop.setAccepted(!names.empty() || has_text);
    const bool let_go = drop.type() == QEvent::Drop;
    if (has_text && !let_go) queue_drag(*this, drop, msg::text_over{});
    if (has_text && let_go)
        queue_drag(*this, drop, msg::text_dropped{from_qt(drop.mimeData()->text()), {}, shift_of(drop.modifiers())});
    if (!names.empty() && let_go)
        queue_drag(*this, drop, msg::files_dropped{std::move(names), {}, shift_of(drop.modifiers())});
}

void frame_surface::set_hole_colour(std::optional<colour> chosen) {
    hole = chosen;
    cut_to_shape();
}

void frame_surface::show_part(std::optional<zalvor::rect> chosen) {
    part = chosen;
    cut_to_shape();
    if (isWindow()) return;
    for (QWidget* const uncovered : parentWidget()->findChildren<QWidget*>())
        uncovered->update(); // Qt passes over the opaque ones
}

void frame_surface::cut_to_shape() {
    if (!hole && !part) return clearMask();
    QRegion shape = part ? to_qt(*part) : rect();
    if (hole) {
        // The picture includes the child widgets. RGB32 makes each pixel opaque, so that the
        // comparison with the hole's colour doesn't fail on alpha.
        const QImage picture = grab().toImage().convertToFormat(QImage::Format_RGB32);
        shape -= QBitmap::fromImage(picture.createMaskFromColor(to_qt(*hole).rgb(), Qt::MaskOutColor));
    }
    if (shape.isEmpty()) shape = QRect(-1, -1, 1, 1); // to Qt an empty mask is none
    // With a hole this runs at each UpdateRequest, so a shape that is still the same leaves the
    // window alone.
    if (shape != mask()) setMask(shape);
}

bool frame_surface::event(QEvent* event) {
    switch (event->type()) {
    case QEvent::UpdateRequest: // something in it has changed
        if (hole) cut_to_shape();
        break;
    case QEvent::Close:
        // The window stays open: closing is left to whoever gets the message.
        event->ignore();
        queue_input(*this, {.what = msg::close_asked{}});
        return true;
    case QEvent::Move:
    case QEvent::Resize:
    case QEvent::WindowStateChange:
        // Only what comes from the window system is spontaneous. Moves made through Qt's own calls
        // aren't reported.
        if (isWindow() && event->spontaneous()) report_place();
        break;
    case QEvent::Leave:
        if (isWindow() && on_desktop()) queue_input(*this, {.what = raw_input::pointer_gone{}});
        break;
    case QEvent::DragEnter:
    case QEvent::DragMove:
    case QEvent::Drop: take_drop(static_cast<QDropEvent&>(*event)); return true;
    case QEvent::DragLeave: queue_input(*this, {.what = msg::text_over{{}, true}}); return true;
    default: break;
    }
    return surface::event(event);
}

bool is_part_of_a_frame(const QWidget& widget) {
    // Climbs to the widget directly inside the nearest frame and compares it with the client. The
    // viewport of a stock control leads to the control, which is the client: false. A button in a
    // bar beside the client leads to the bar: true. A surface ends the climb at once with false,
    // as does a widget without a frame above it.
    for (const QWidget* inner = &widget; !dynamic_cast<const surface*>(inner) && inner->parent();
         inner = inner->parentWidget())
        if (const auto* const frame = dynamic_cast<const frame_surface*>(inner->parent()))
            return inner != frame->client;
    return false;
}

} // namespace zalvor::qt
