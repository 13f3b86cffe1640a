// The widgets of our own. Every window is a frame with a client widget in it: a surface, or a stock control.
// A surface only shows the pixels that our half keeps.
#pragma once

#include "platform/qt/qt_values.h"

#include <QBasicTimer>
#include <QDeadlineTimer>
#include <QWidget>

namespace zalvor::qt {

class surface : public QWidget {
  public:
    surface(QWidget* parent, bool opaque);
    void show_pixels(const image& shown, point at);
    void set_ground(QColor colour); // where there are no pixels
    void set_ink(QColor colour) { ink = colour; }
    void set_caret(QRect place);

    std::shared_ptr<const spoken_text> spoken; // what a screen reader finds here; null: no text
    struct {
        int caret = 0;
        text_range selection = {};
    } told; // what the screen reader has heard last

  protected:
    void paintEvent(QPaintEvent* event) override;
    void timerEvent(QTimerEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    void focusInEvent(QFocusEvent*) override { set_caret(caret); }
    void focusOutEvent(QFocusEvent*) override { set_caret(caret); }
    bool focusNextPrevChild(bool) override { return false; }
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

  private:
    image pixels;
    QPoint corner;
    void paint_composed(QPainter& painter) const;
    QRect composed_place() const;
    QColor ground, ink;
    QString composed; // typed at the caret, but not yet decided
    QRect caret;
    bool caret_shows = false;
    QBasicTimer blink;
};

class frame_surface final : public surface {
  public:
    frame_surface(window_id id, QWidget* parent, bool opaque);

    const window_id id;
    QWidget* client = nullptr;
    bool enabled = true;

    // The desktop carries out our wishes late and in steps. What it reports meanwhile is not the user's doing.
    void expect_echoes();
    bool awaits_echoes() const { return !quiet_until.hasExpired(); }

    void accept_drops(bool of_files, bool of_text);
    void set_hole_colour(std::optional<colour> chosen);
    void show_part(std::optional<zalvor::rect> chosen);

  protected:
    bool event(QEvent* event) override;
    void timerEvent(QTimerEvent* event) override;

  private:
    void report_place();
    void cut_to_shape();
    void take_drop(QDropEvent& drop);
    bool accepts_files = false, accepts_text = false;
    std::optional<colour> hole;
    std::optional<zalvor::rect> part;
    QDeadlineTimer quiet_until;
    QBasicTimer report;
};

constexpr int echo_milliseconds = 200;

bool is_part_of_a_frame(const QWidget& widget); // a menu bar or a scroll bar: these keep their own input

} // namespace zalvor::qt
