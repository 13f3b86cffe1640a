#include "platform/qt/controls/qt_control.h"

#include <QCheckBox>
#include <QCommandLinkButton>
#include <QMouseEvent>
#include <QRadioButton>
#include <QStyleOption>
#include <QStylePainter>

namespace zalvor::qt {

namespace {

// Its mark changes only when we say so.
template <class Base> class obedient : public Base {
  public:
    explicit obedient(QWidget* parent) : Base(parent) { this->setAutoExclusive(false); }

  protected:
    void nextCheckState() override {}
};

class push_button final : public obedient<QPushButton> {
  public:
    push_button(window_id id, QWidget* parent) : obedient(parent), id(id) {}
    bool split = false;
    alignment across = alignment::centre;

  private:
    const window_id id;

    void initStyleOption(QStyleOptionButton* option) const override {
        QPushButton::initStyleOption(option);
        option->features.setFlag(QStyleOptionButton::HasMenu, split);
    }
    void paintEvent(QPaintEvent* event) override {
        constexpr int margin = 4;
        if (across == alignment::centre || !icon().isNull()) return QPushButton::paintEvent(event);
        QStylePainter painter(this);
        QStyleOptionButton option;
        initStyleOption(&option);
        option.text.clear();
        painter.drawControl(QStyle::CE_PushButton, option);
        const QRect inside = style()->subElementRect(QStyle::SE_PushButtonContents, &option, this);
        painter.drawItemText(inside.adjusted(margin, 0, -margin, 0),
                             to_qt(across) | Qt::AlignVCenter | Qt::TextShowMnemonic, palette(), isEnabled(), text(),
                             QPalette::ButtonText);
    }
    void mousePressEvent(QMouseEvent* press) override {
        constexpr int arrow_width = 20;
        if (split && press->button() == Qt::LeftButton && press->position().x() >= width() - arrow_width)
            tell_parent(id, msg::dropping_down{id});
        else
            QPushButton::mousePressEvent(press);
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
        w->setCheckable(true);
        w->setChecked(on);
    }
    void set_pressed(bool down) override { w->setDown(down); }
    void set_default(bool on) override {
        if (auto* const push = qobject_cast<QPushButton*>(w)) push->setDefault(on);
    }
    void set_mark_at_right(bool on) override { w->setLayoutDirection(on ? Qt::RightToLeft : Qt::LeftToRight); }
    void set_alignment(alignment across) override {
        if (auto* const push = dynamic_cast<push_button*>(w)) push->across = across;
        w->update();
    }
    void set_picture(const image& picture) override {
        w->setIcon(picture ? QIcon(QPixmap::fromImage(to_qt(picture))) : own_icon);
        if (picture) w->setIconSize(to_qt(picture->size()));
    }
    void set_note(std::u32string_view text) override {
        if (auto* const link = qobject_cast<QCommandLinkButton*>(w)) link->setDescription(to_qt(text));
    }
    void set_split(bool on) override {
        if (auto* const push = dynamic_cast<push_button*>(w)) push->split = on;
        w->update();
    }

  private:
    const QIcon own_icon = w->icon(); // the arrow of a command link
};

QAbstractButton* new_button(window_kind kind, window_id id, QWidget* parent) {
    switch (kind) {
    case window_kind::check_box: return new obedient<QCheckBox>(parent);
    case window_kind::radio_button: return new obedient<QRadioButton>(parent);
    case window_kind::command_link: return new obedient<QCommandLinkButton>(parent);
    default: return new push_button(id, parent);
    }
}

} // namespace

std::unique_ptr<qt_control> make_button(window_kind kind, window_id id, QWidget* parent) {
    return std::make_unique<any_button>(id, new_button(kind, id, parent));
}

} // namespace zalvor::qt
