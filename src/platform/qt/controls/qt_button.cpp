#include "platform/qt/controls/qt_control.h"

#include <QApplication>
#include <QCheckBox>
#include <QCommandLinkButton>
#include <QMouseEvent>
#include <QRadioButton>
#include <QStyleOption>
#include <QStylePainter>

namespace zalvor::qt {

namespace {

struct button_look {
    std::optional<alignment> across; // of the caption
    bool outlined = false;
};

// Its mark changes only when we say so.
template <class Base> class obedient : public Base, public button_look {
  public:
    explicit obedient(QWidget* parent) : Base(parent) { this->setAutoExclusive(false); }

  protected:
    void nextCheckState() override {}
    void mousePressEvent(QMouseEvent* press) override {
        pressed_by_program = !QApplication::mouseButtons();
        Base::mousePressEvent(press);
    }
    virtual void paint_face(QPaintEvent* event) { Base::paintEvent(event); }

    // The style can put a caption in only one place: it draws the rest, and we the caption.
    void paint_aligned(QStyle::ControlElement whole, QStyle::SubElement contents, QPalette::ColorRole ink, int margin,
                       const image& behind = {}) {
        QStylePainter painter(this);
        QStyleOptionButton option;
        this->initStyleOption(&option);
        const QRect inside = this->style()->subElementRect(contents, &option, this).adjusted(margin, 0, -margin, 0);
        option.text.clear();
        painter.drawControl(whole, option);
        if (behind) painter.drawImage(0, 0, to_qt(behind));
        painter.drawItemText(inside,
                             to_qt(across.value_or(alignment::centre)) | Qt::AlignAbsolute | Qt::AlignVCenter |
                                 Qt::TextShowMnemonic,
                             this->palette(), this->isEnabled(), this->text(), ink);
    }

  private:
    bool pressed_by_program = false;

    void mouseReleaseEvent(QMouseEvent* release) override {
        pressed_by_program = false;
        Base::mouseReleaseEvent(release);
    }
    // Qt ends a press when the button loses the focus. One that a program plays with ⎕NQ goes on: the desktop may tell
    // late which window is active, and so take the focus away in between.
    void focusOutEvent(QFocusEvent* event) override {
        const bool stays_down = this->isDown() && pressed_by_program;
        Base::focusOutEvent(event);
        if (stays_down) this->setDown(true);
    }
    void paintEvent(QPaintEvent* event) override {
        paint_face(event);
        if (outlined) QPainter(this).drawRect(this->rect().adjusted(0, 0, -1, -1));
    }
};

template <class Base, QStyle::ControlElement Whole, QStyle::SubElement Contents>
class marked_button final : public obedient<Base> {
  public:
    using obedient<Base>::obedient;

  private:
    bool hitButton(const QPoint& at) const override { return this->rect().contains(at); }
    void paint_face(QPaintEvent* event) override {
        if (!this->across || !this->icon().isNull()) return Base::paintEvent(event);
        this->paint_aligned(Whole, Contents, QPalette::WindowText, 0);
    }
};
using check_box = marked_button<QCheckBox, QStyle::CE_CheckBox, QStyle::SE_CheckBoxContents>;
using radio_button = marked_button<QRadioButton, QStyle::CE_RadioButton, QStyle::SE_RadioButtonContents>;

class push_button final : public obedient<QPushButton> {
  public:
    push_button(window_id id, QWidget* parent) : obedient(parent), id(id) {}
    bool split = false;
    button_face face;

  private:
    const window_id id;

    void initStyleOption(QStyleOptionButton* option) const override {
        QPushButton::initStyleOption(option);
        option->features.setFlag(QStyleOptionButton::HasMenu, split);
    }
    void paint_face(QPaintEvent* event) override {
        constexpr int margin = 4;
        const image& behind = isDown() && face.down ? face.down : face.up;
        if (face.says_all) return behind ? QPainter(this).drawImage(0, 0, to_qt(behind)) : void();
        if (!behind && (!across || !icon().isNull())) return QPushButton::paintEvent(event);
        paint_aligned(QStyle::CE_PushButton, QStyle::SE_PushButtonContents, QPalette::ButtonText, margin, behind);
    }
    void mousePressEvent(QMouseEvent* press) override {
        constexpr int arrow_width = 20;
        if (split && press->button() == Qt::LeftButton && press->position().x() >= width() - arrow_width)
            tell_parent(id, msg::dropping_down{id});
        else
            obedient::mousePressEvent(press);
    }
};

class any_button final : public control_of<button_control, QAbstractButton> {
  public:
    any_button(window_id id, QAbstractButton* made) : control_of(id, made) {
        QObject::connect(w, &QAbstractButton::clicked, w, [id] { tell_parent(id, msg::clicked{id}); });
    }

    void set_text(const QString& text) override { w->setText(text); }
    bool checked() const override { return w->isChecked(); }
    void set_checked(bool on) override {
        if (on) w->setCheckable(true); // what never is on is no check box for a screen reader
        w->setChecked(on);
    }
    void set_pressed(bool down) override { w->setDown(down); }
    void set_default(bool on) override {
        if (auto* const push = qobject_cast<QPushButton*>(w)) push->setDefault(on);
    }
    void set_mark_at_right(bool on) override { w->setLayoutDirection(on ? Qt::RightToLeft : Qt::LeftToRight); }
    void set_alignment(std::optional<alignment> across) override {
        look.across = across;
        w->update();
    }
    void set_border(border edge) override {
        look.outlined = edge == border::line;
        w->update();
    }
    void set_picture(const image& picture) override {
        w->setIcon(picture ? QIcon(QPixmap::fromImage(to_qt(picture))) : own_icon);
        if (picture) w->setIconSize(to_qt(picture->size()));
    }
    void set_face(const button_face& face) override {
        if (auto* const push = dynamic_cast<push_button*>(w)) push->face = face;
        w->update();
    }
    void set_note(std::u32string_view text) override {
        if (auto* const link = qobject_cast<QCommandLinkButton*>(w)) link->setDescription(to_qt(text));
    }
    void set_split(bool on) override {
        if (auto* const push = dynamic_cast<push_button*>(w)) push->split = on;
        w->update();
    }

  private:
    button_look& look = dynamic_cast<button_look&>(*w);
    const QIcon own_icon = w->icon(); // the arrow of a command link
};

QAbstractButton* new_button(window_kind kind, window_id id, QWidget* parent) {
    switch (kind) {
    case window_kind::check_box: return new check_box(parent);
    case window_kind::radio_button: return new radio_button(parent);
    case window_kind::command_link: return new obedient<QCommandLinkButton>(parent);
    default: return new push_button(id, parent);
    }
}

} // namespace

std::unique_ptr<qt_control> make_button(window_kind kind, window_id id, QWidget* parent) {
    return std::make_unique<any_button>(id, new_button(kind, id, parent));
}

} // namespace zalvor::qt
