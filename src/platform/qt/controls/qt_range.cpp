/*
 * Makes scroll bars, track bars and progress bars out of Qt's widgets. A key, click or drag
 * reaches obedient_slider, Qt turns it into a slider signal, and any_slider sends it on as a
 * msg::scrolled that names the place wanted. The program grants that place, or another, through
 * set_position(). marked_slider does the painting for track bars, while progress_bar takes no part
 * in this, having nothing to propose.
 */
#include "platform/qt/controls/qt_control.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QProgressBar>
#include <QScrollBar>
#include <QSlider>
#include <QStyleOption>

namespace zalvor::qt {

namespace {

Qt::Orientation orientation_of(direction along) { return along == direction::vertical ? Qt::Vertical : Qt::Horizontal; }

// Whatever is no step, page or end counts as a thumb that was set, Qt's SliderMove among it.
scroll_action action_of(int slider_action) {
    switch (slider_action) {
    case QAbstractSlider::SliderSingleStepAdd: return scroll_action::step_on;
    case QAbstractSlider::SliderSingleStepSub: return scroll_action::step_back;
    case QAbstractSlider::SliderPageStepAdd: return scroll_action::page_on;
    case QAbstractSlider::SliderPageStepSub: return scroll_action::page_back;
    case QAbstractSlider::SliderToMinimum: return scroll_action::to_start;
    case QAbstractSlider::SliderToMaximum: return scroll_action::to_end;
    default: return scroll_action::thumb_set;
    }
}

// Whatever the user does is only proposed: the thumb is put back before anybody is told.
template <class Interface, class Slider> class any_slider : public control_of<Interface, Slider> {
  public:
    any_slider(window_id id, Slider* made, bool in_frame)
        : control_of<Interface, Slider>(id, made), in_frame(in_frame) {
        // With tracking on, a drag would change the value at each move. Off, only sliderPosition
        // follows the pointer and the value waits.
        made->setTracking(false);
        made->setContextMenuPolicy(Qt::NoContextMenu);
        set_range({});
        QObject::connect(made, &Slider::actionTriggered, made, [this](int action) { propose(action_of(action)); });
        // The slider no longer counts as down here, so propose() puts the thumb back. Qt then
        // finds it at the value and has no move of its own to make.
        QObject::connect(made, &Slider::sliderReleased, made, [this] { propose(scroll_action::thumb_set); });
        QObject::connect(made, &Slider::sliderMoved, made, [this] { propose(scroll_action::dragging); });
    }

    void set_direction(direction along) override { this->w->setOrientation(orientation_of(along)); }
    scroll_range range() const override {
        return {this->w->minimum(), this->w->maximum(), this->w->pageStep(), this->w->singleStep()};
    }
    void set_range(scroll_range range) override {
        change([&] {
            this->w->setRange(range.least, range.most);
            this->w->setPageStep(std::max(0, range.page));
            this->w->setSingleStep(std::max(0, range.step));
        });
    }
    int position() const override { return this->w->value(); }
    void set_position(int position) override {
        change([&] { this->w->setValue(position); });
    }

  private:
    const bool in_frame;

    // By a program, which must not pull the thumb from under the pointer. The answer to a drag may come late, too.
    template <class Work> void change(Work work) {
        // Quiet, or putting the thumb back would emit sliderMoved and pass for a drag. With the
        // thumb held at 40, setting the value to 25 takes the thumb there too; the last line
        // returns it to 40, and the value stays 25.
        const QSignalBlocker quiet(this->w);
        const int held_at = this->w->sliderPosition();
        work();
        if (this->w->isSliderDown()) this->w->setSliderPosition(held_at);
    }

    // Qt emits actionTriggered when sliderPosition has moved but the value has not. With a value
    // of 10 and a step of 5 the proposal says 15, the thumb returns to 10, and Qt then takes that
    // 10 as the value, unless the listener has set another.
    void propose(scroll_action action) {
        const direction along = this->w->orientation() == Qt::Vertical ? direction::vertical : direction::horizontal;
        const msg::scrolled proposal{this->id, along, action, this->w->sliderPosition()};
        // A held thumb stays under the pointer; its last place is proposed once more at its
        // release.
        if (!this->w->isSliderDown()) this->w->setSliderPosition(position());
        in_frame ? tell(this->id, proposal) : tell_parent(this->id, proposal);
    }
};

template <class Slider> class obedient_slider : public Slider {
  public:
    using Slider::Slider;

  private:
    static QAbstractSlider::SliderAction action_of(int key) { // Down goes towards the greatest value
        switch (key) {
        case Qt::Key_Left:
        case Qt::Key_Up: return Slider::SliderSingleStepSub;
        case Qt::Key_Right:
        case Qt::Key_Down: return Slider::SliderSingleStepAdd;
        case Qt::Key_PageUp: return Slider::SliderPageStepSub;
        case Qt::Key_PageDown: return Slider::SliderPageStepAdd;
        default: return Slider::SliderNoAction;
        }
    }
    // triggerAction() emits actionTriggered, so a key takes the same way through propose() as a
    // click.
    void keyPressEvent(QKeyEvent* press) override {
        const auto action = action_of(press->key());
        action == Slider::SliderNoAction ? Slider::keyPressEvent(press) : this->triggerAction(action);
    }
    // A dialog gets the release of a press. Qt would go on repeating that, or dragging the thumb.
    bool event(QEvent* event) override {
        // Qt repeats a held click by timer, so each timer event is a chance to notice that the
        // button is up. Qt and the host must both say so.
        const bool comes_later = event->type() == QEvent::Timer || event->type() == QEvent::WindowActivate;
        if (comes_later && !QApplication::mouseButtons() && !host->button_is_down()) give_up_press();
        return Slider::event(event);
    }
    void mousePressEvent(QMouseEvent* press) override {
        // Comes before Qt handles the press, which may propose a step at once, and a listener may
        // open a dialog from within. Installing the same filter again does not double it.
        this->window()->installEventFilter(this);
        Slider::mousePressEvent(press);
    }
    bool eventFilter(QObject* watched, QEvent* event) override {
        if (event->type() == QEvent::WindowBlocked) give_up_press();
        return Slider::eventFilter(watched, event);
    }
    void give_up_press() {
        // The thumb goes back first. If it were away from the value at the release, Qt would move
        // the value there, and with signals blocked nobody would hear of it.
        const QSignalBlocker quiet(this);
        this->setSliderPosition(this->value());
        QMouseEvent release(QEvent::MouseButtonRelease, {}, {}, Qt::LeftButton, Qt::NoButton, Qt::NoModifier);
        this->mouseReleaseEvent(&release);
        this->setRepeatAction(Slider::SliderNoAction); // a TrackBar begins to repeat once its first step is answered
    }
};

using scroll_bar = any_slider<range_control, obedient_slider<QScrollBar>>;

class marked_slider final : public obedient_slider<QSlider> {
  public:
    explicit marked_slider(QWidget* parent) : obedient_slider(Qt::Horizontal, parent) {}
    track_options chosen;

    // Where the style would put a part if the thumb stood at thumb_at, or where it is now if none
    // is given. Beyond the range the nearest end counts: 140 in a range of 0 to 100 is taken as
    // 100.
    QRect part(QStyle::SubControl which, std::optional<int> thumb_at = {}) const {
        QStyleOptionSlider option;
        initStyleOption(&option);
        option.sliderPosition = std::clamp(thumb_at.value_or(sliderPosition()), minimum(), maximum());
        return style()->subControlRect(QStyle::CC_Slider, &option, which, this);
    }

  private:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        QStyleOptionSlider option;
        initStyleOption(&option);
        // Ticks that would run together are left out: there may be billions.
        const std::int64_t ticks = (std::int64_t(maximum()) - minimum()) / std::max(1, tickInterval());
        // A range of 0 to 1000 with a tick at every 10 has 100 of them, which a slider 200 pixels
        // long shows; with one at every 1 it shows none. The count has 64 bits because the span of
        // two ints may not fit in one.
        const bool ticked = tickPosition() != NoTicks && ticks <= std::max(width(), height());
        option.subControls = ticked ? QStyle::SC_SliderGroove | QStyle::SC_SliderTickmarks : QStyle::SC_SliderGroove;
        // Else the style would highlight the groove as far as the thumb.
        if (chosen.marked || !chosen.thumb)
            option.palette.setColor(QPalette::Highlight, palette().color(QPalette::Midlight));
        style()->drawComplexControl(QStyle::CC_Slider, &option, &painter, this);
        // Over the groove but under the thumb, which is drawn last. The colour is from the
        // widget's palette, as Highlight may have been replaced in the option's.
        if (chosen.marked) painter.fillRect(stretch(*chosen.marked), palette().highlight());
        option.subControls = QStyle::SC_SliderHandle;
        option.activeSubControls = isSliderDown() ? QStyle::SC_SliderHandle : QStyle::SC_None;
        if (chosen.thumb) style()->drawComplexControl(QStyle::CC_Slider, &option, &painter, this);
    }

    // Reaches from one centre of the thumb to another, so the mark agrees with where the thumb
    // would stand. span() takes its points in either order.
    QRect stretch(text_range range) const {
        const QRect track = part(QStyle::SC_SliderGroove).adjusted(1, 1, -1, -1);
        const QPoint from = part(QStyle::SC_SliderHandle, range.from).center(),
                     to = part(QStyle::SC_SliderHandle, range.to).center();
        return orientation() == Qt::Horizontal ? QRect::span({from.x(), track.top()}, {to.x(), track.bottom()})
                                               : QRect::span({track.left(), from.y()}, {track.right(), to.y()});
    }
};

class track_bar final : public any_slider<track_control, marked_slider> {
  public:
    track_bar(window_id id, QWidget* parent) : any_slider(id, new marked_slider(parent), false) {}

    // Its least value is at the top, as a scroll bar's is.
    void set_direction(direction along) override {
        any_slider::set_direction(along);
        // Qt puts the least value of an upright slider at the bottom. The controls are turned too,
        // so that the wheel agrees with what is seen.
        w->setInvertedAppearance(along == direction::vertical);
        w->setInvertedControls(along == direction::vertical);
    }
    const track_options& options() const override { return w->chosen; }
    void set_options(const track_options& options) override {
        w->chosen = options;
        // TicksAbove is 1 and TicksBelow 2, so both make 3, which is TicksBothSides, and neither
        // makes NoTicks.
        w->setTickPosition(QSlider::TickPosition((options.ticks_before ? QSlider::TicksAbove : 0) |
                                                 (options.ticks_after ? QSlider::TicksBelow : 0)));
        w->setTickInterval(std::max(1, options.tick_spacing));
        // Qt knows nothing of chosen, so a new mark alone would not make it repaint.
        w->update();
    }
    rect thumb_rect() const override { return from_qt(w->part(QStyle::SC_SliderHandle)); }
    rect track_rect() const override { return from_qt(w->part(QStyle::SC_SliderGroove)); }
};

class progress_bar final : public control_of<range_control, QProgressBar> {
  public:
    progress_bar(window_id id, QWidget* parent) : control_of(id, new QProgressBar(parent)) {
        w->setTextVisible(false);
        // A new QProgressBar stands at -1, one below its least value, which means not begun.
        w->setValue(0);
    }

    void set_direction(direction along) override { w->setOrientation(orientation_of(along)); }
    scroll_range range() const override { return {w->minimum(), w->maximum()}; }
    // Qt resets the bar when its value falls outside a new range, so the old value is set again:
    // 80 becomes 50 when the range shrinks to 0 to 50.
    void set_range(scroll_range range) override {
        const int before = position();
        w->setRange(range.least, range.most);
        set_position(before);
    }
    int position() const override { return w->value(); }
    // Qt ignores a value outside the range, hence the clamping.
    void set_position(int position) override { w->setValue(std::clamp(position, w->minimum(), w->maximum())); }
};

} // namespace

std::unique_ptr<qt_control> make_scroll_bar(window_id id, QWidget* parent) {
    return std::make_unique<scroll_bar>(id, new obedient_slider<QScrollBar>(Qt::Horizontal, parent), false);
}

std::unique_ptr<qt_control> make_frame_bar(window_id id, QWidget* frame, direction along) {
    auto* const bar = new obedient_slider<QScrollBar>(orientation_of(along), frame);
    bar->hide();
    // Without a cursor of its own a child shows that of the widget around it, here the frame's.
    bar->setCursor(Qt::ArrowCursor);
    return std::make_unique<scroll_bar>(id, bar, true);
}

std::unique_ptr<qt_control> make_track_bar(window_id id, QWidget* parent) {
    return std::make_unique<track_bar>(id, parent);
}
std::unique_ptr<qt_control> make_progress_bar(window_id id, QWidget* parent) {
    return std::make_unique<progress_bar>(id, parent);
}

} // namespace zalvor::qt
