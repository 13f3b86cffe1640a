// What a window's peer needs of a stock control. A new one is a file beside this, a window_kind, an interface in
// controls.h and a case in qt_window.cpp.
#pragma once

#include "platform/qt/keys/qt_list_keys.h"
#include "platform/qt/qt_values.h"

#include <QAbstractItemView>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QWidget>

namespace zalvor::qt {

class qt_control {
  public:
    virtual ~qt_control() = default;
    virtual stock_control* facade() = 0;               // what the interpreter sees of it: see controls.h
    virtual QWidget* widget() = 0;                     // it belongs to its parent widget
    virtual QWidget* typed_into() { return widget(); } // the part that has the focus, such as the field above a list
    virtual void set_text(const QString&) {}
    virtual std::optional<QString> edited_text() { return {}; }
    virtual void set_border(border) {}
};

template <class Interface, class Widget> class control_of : public qt_control, public Interface {
  public:
    control_of(window_id id, Widget* made) : id(id), w(made) {}
    stock_control* facade() override { return this; }
    QWidget* widget() override { return w; }
    extent preferred_size() const override { return from_qt(w->sizeHint()); }

  protected:
    const window_id id;
    Widget* const w;
};

inline Qt::ScrollBarPolicy to_policy(bar_policy policy) {
    if (policy == bar_policy::never) return Qt::ScrollBarAlwaysOff;
    return policy == bar_policy::always ? Qt::ScrollBarAlwaysOn : Qt::ScrollBarAsNeeded;
}

// Of a QListWidget or QComboBox. As many others are the same items with new texts, and may stay selected.
template <class List> void replace_items(List& list, int first, int end, const std::vector<std::u32string>& with) {
    QStringList texts;
    for (const std::u32string& text : with) texts += to_qt(text);
    if (texts.size() != end - first) {
        if (first < end) list.model()->removeRows(first, end - first);
        return list.insertItems(first, texts);
    }
    for (int row = first; row < end; ++row)
        if (const QModelIndex item = list.model()->index(row, 0); item.data() != texts[row - first])
            list.model()->setData(item, texts[row - first]);
}
inline bool is_taken_out(int row, int first, int end, const std::vector<std::u32string>& replaced_by) {
    return row >= first && row < end && std::ssize(replaced_by) != end - first;
}

// A list that has the focus has a current item, and a key looks behind that, even if it isn't selected.
inline void begin_at_first(const QAbstractItemView& list, const QKeyEvent& press) {
    const bool steps = (press.key() == Qt::Key_Down || press.key() == Qt::Key_Home) &&
                       !(press.modifiers() & (Qt::ShiftModifier | Qt::ControlModifier));
    const bool searches = !press.text().isEmpty() && press.text().front().isLetterOrNumber();
    if ((steps || searches) && !list.selectionModel()->hasSelection()) list.selectionModel()->clearCurrentIndex();
}

template <class View> class led_by_keys : public View {
  public:
    using View::View;

  protected:
    bool is_current_by_focus = false; // and nothing has been done with it

    void selectionChanged(const QItemSelection& now, const QItemSelection& before) override {
        View::selectionChanged(now, before);
        is_current_by_focus = false;
    }
    void focusInEvent(QFocusEvent* event) override {
        is_current_by_focus |= !this->currentIndex().isValid();
        View::focusInEvent(event);
    }
    void keyPressEvent(QKeyEvent* press) override {
        if (!is_modifier(*press) && std::exchange(is_current_by_focus, false)) begin_at_first(*this, *press);
        const bool is_blank = press->key() == Qt::Key_Space; // a letter only if an item goes on with it
        if (is_blank && !item_by_letters(*this, this->currentIndex()).isValid()) end_search();
        View::keyPressEvent(press);
    }
    void mousePressEvent(QMouseEvent* press) override {
        is_current_by_focus = false;
        View::mousePressEvent(press);
    }

  private:
    void keyboardSearch(const QString&) override {
        if (const QModelIndex found = item_by_letters(*this, this->currentIndex()); found.isValid())
            this->setCurrentIndex(found);
    }
};

std::unique_ptr<qt_control> make_button(window_kind kind, window_id id, QWidget* parent);
std::unique_ptr<qt_control> make_line_edit(window_id id, QWidget* parent);
std::unique_ptr<qt_control> make_combo_field(window_id id, QWidget* parent); // tells only of the user's changes
std::unique_ptr<qt_control> make_text_edit(window_id id, QWidget* parent);
std::unique_ptr<qt_control> make_rich_edit(window_id id, QWidget* parent);
std::unique_ptr<qt_control> make_list(window_id id, QWidget* parent, std::function<void()> on_choice = {});
std::unique_ptr<qt_control> make_tree_view(window_id id, QWidget* parent);
std::unique_ptr<qt_control> make_list_view(window_id id, QWidget* parent);
std::unique_ptr<qt_control> make_drop_combo(window_kind kind, window_id id, QWidget* parent);
std::unique_ptr<qt_control> make_edit_with_list(window_id id, QWidget* parent);
std::unique_ptr<qt_control> make_scroll_bar(window_id id, QWidget* parent);
std::unique_ptr<qt_control> make_frame_bar(window_id id, QWidget* frame, direction along);
std::unique_ptr<qt_control> make_track_bar(window_id id, QWidget* parent);
std::unique_ptr<qt_control> make_progress_bar(window_id id, QWidget* parent);

} // namespace zalvor::qt
