/*
 * Makes the two combo boxes: one that drops its list from a QComboBox, with or without a field to
 * type in, and one whose list stays open below its field. The widgets turn what the user does into
 * messages through tell_parent, while the control classes around them carry out the program's
 * calls. Keys meant for an open list meet in press_in_list, whether they come from the combo or
 * through the event filter on the list. Changes to the items are wrapped in typed_text, because Qt
 * would otherwise overwrite what the user has typed. Pictures and indents in the list come from a
 * delegate that keeps them by row.
 */
#include "platform/qt/controls/qt_control.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QStyledItemDelegate>

namespace zalvor::qt {

namespace {

QIcon icon_of(const image& picture) {
    if (!picture) return {};
    QIcon icon(QPixmap::fromImage(to_qt(picture)));
    icon.addPixmap(QPixmap::fromImage(to_qt(picture)), QIcon::Selected); // or it would be tinted
    return icon;
}

// A view doesn't own its delegate, so this one is made a child of the list and goes with it. Looks
// are kept by row number and don't move along with the items.
class item_painter final : public QStyledItemDelegate {
  public:
    explicit item_painter(QAbstractItemView& list) : QStyledItemDelegate(&list), list(list) {
        list.setItemDelegate(this);
    }

    void set_looks(std::vector<item_look> now) {
        looks = std::move(now);
        // Pictures of another size change the height of the rows, so a repaint alone would not do.
        list.doItemsLayout();
    }

    // There may be fewer looks than rows, and a row of -1 stands for no item; both give an empty
    // look.
    item_look look_of(int row) const { return row >= 0 && row < std::ssize(looks) ? looks[row] : item_look{}; }

  private:
    QAbstractItemView& list;
    std::vector<item_look> looks;

    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& item) const override {
        QStyledItemDelegate::initStyleOption(option, item);
        const item_look look = look_of(item.row());
        const image picture = option->state & QStyle::State_Selected ? look.selected_picture : look.picture;
        // The base class has just taken the icon from the item itself, which in a drop-down combo
        // is the picture for the field. The list shows its own, or none, so both the icon and its
        // flag are set anew.
        option->icon = icon_of(picture);
        option->features.setFlag(QStyleOptionViewItem::HasDecoration, bool(picture));
        if (picture) option->decorationSize = to_qt(picture->size());
    }
    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& item) const override {
        QStyleOptionViewItem indented = option;
        // The indent is cut to the width of the row, or the rectangle would turn inside out: an
        // indent of 40 in a row 30 wide moves the left edge by 30 and leaves nothing to draw in.
        indented.rect.adjust(std::min(look_of(item.row()).indent, option.rect.width()), 0, 0, 0);
        QStyledItemDelegate::paint(painter, indented, item);
    }
};

// Gives the list's painter, making one at the first call. The constructor installs it, so a later
// call finds it by the cast.
item_painter& painter_of(QAbstractItemView& list) {
    auto* const own = dynamic_cast<item_painter*>(list.itemDelegate());
    return own ? *own : *new item_painter(list);
}

class telling_combo final : public QComboBox {
  public:
    telling_combo(window_id id, QWidget* parent) : QComboBox(parent), id(id) {
        setInsertPolicy(NoInsert);
        setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon); // or it would measure every item
        // Qt emits activated for a choice of the user but not for setCurrentIndex, so a selection
        // made by the program sends no message.
        connect(this, &QComboBox::activated, this, [id] { tell_parent(id, msg::selection_changed{id}); });
    }

    bool dropped() const { return view()->isVisible(); }

    void showPopup() override {
        // A second call while the list is open must not announce it again.
        if (dropped()) return;
        end_search();
        // Sent before the list opens, so that items changed in answer are there when it is
        // measured. change_items sees a closed list then and doesn't open it itself.
        tell_parent(id, msg::dropping_down{id});
        open();
    }
    // Opens without a message. It also runs on a list that is already open, to fit it to changed
    // items.
    void open() {
        // The combo may have been hidden while dropping_down was handled.
        if (!isVisible()) return;
        QComboBox::showPopup();
        // Installed at each opening, since installing a filter again moves it to the front of the
        // others.
        view()->installEventFilter(this); // before that of the list's frame
        if (has_choice()) return;         // else it marks what was chosen before he typed over that
        // With row 0 chosen and the name of row 2 typed over it, currentIndex() is still 0, but
        // row 2 gets marked. Text that names no item, or an empty field, leaves nothing marked.
        const int named = currentText().isEmpty() ? -1 : findText(currentText());
        named < 0 ? view()->clearSelection() : view()->setCurrentIndex(model()->index(named, modelColumn()));
    }
    // Typing doesn't change currentIndex(), so the index counts as a choice only while the field
    // still shows that item's text.
    bool has_choice() const { return currentIndex() >= 0 && currentText() == itemText(currentIndex()); }
    void hidePopup() override {
        // Asked before the list closes, as hidePopup may also be called on a closed one; closed_up
        // is sent only if there was something to close.
        const bool was_dropped = dropped();
        QComboBox::hidePopup();
        if (was_dropped) tell_parent(id, msg::closed_up{id});
    }

  private:
    const window_id id;

    // An open list has the focus. A key that still comes here was typed before the list opened, and is meant for it.
    // Enter is taken by the event filter of the list's frame, and only from a ShortcutOverride.
    void keyPressEvent(QKeyEvent* press) override {
        if (!dropped()) return press_closed(*press);
        QKeyEvent question(QEvent::ShortcutOverride, press->key(), press->modifiers(), press->text());
        QObject& list = *view();
        // The order matters: press_in_list has the first say, then the frame's filter sees the key
        // as the ShortcutOverride it expects, and the list itself gets only what neither has
        // taken.
        if (!press_in_list(list, *press) && !list.parent()->eventFilter(&list, &question)) list.event(press);
    }
    void press_closed(QKeyEvent& press) {
        const int found = types_text(press) ? row_by_letters(currentIndex()) : -1;
        // An editable combo, keys without text and a Space that continues no search are left to
        // Qt.
        if (isEditable() || !types_text(press) ||
            (press.key() == Qt::Key_Space && found < 0)) // that one opens the list
            return QComboBox::keyPressEvent(&press);
        // A letter that finds nothing, or the item already chosen, is used up without a message.
        if (found < 0 || found == currentIndex()) return;
        setCurrentIndex(found);
        // setCurrentIndex doesn't emit this, and without it selection_changed would not be sent.
        Q_EMIT activated(found);
    }
    // Gives -1 if no item fits, as that is the row of an invalid index.
    int row_by_letters(int from) const { return item_by_letters(*view(), model()->index(from, modelColumn())).row(); }
    bool eventFilter(QObject* list, QEvent* event) override {
        if (event->type() != QEvent::ShortcutOverride && event->type() != QEvent::KeyPress) return false;
        auto& press = static_cast<QKeyEvent&>(*event);
        const bool is_enter = press.key() == Qt::Key_Return || press.key() == Qt::Key_Enter;
        // The parent hears of Enter at the ShortcutOverride, which comes before the KeyPress and
        // is where the list's frame would act on it.
        if (event->type() == QEvent::ShortcutOverride && is_enter && tell_parent(id, msg::entered_in_list{id}))
            is_kept_by_list = false;
        return press_in_list(*list, press);
    }
    // True means the key is used up. One key can come here twice, first as ShortcutOverride and
    // then as KeyPress, so its letter is noted only at the second.
    bool press_in_list(QObject& list, QKeyEvent& press) {
        if (press.type() == QEvent::KeyPress) note_letter(*this, press);
        const bool leads_on = press.key() == Qt::Key_Tab || press.key() == Qt::Key_Backtab;
        // Tab takes the marked item as Enter would; with Ctrl or Alt it is no such key.
        if (leads_on && !(press.modifiers() & (Qt::ControlModifier | Qt::AltModifier))) return take_marked(list);
        const bool takes = press.key() == Qt::Key_Return || press.key() == Qt::Key_Enter;
        const bool has_own_text = !currentText().isEmpty() && !view()->selectionModel()->hasSelection();
        // The field holds text and no item is marked, so Enter only closes the list and the text
        // stays.
        if (takes && has_own_text) {
            hidePopup();
            return true;
        }
        if (press.type() != QEvent::KeyPress) return false;
        // While the list is open it has the focus, so letters and Backspace have to be handed to
        // the field.
        if (isEditable() && (types_text(press) || press.key() == Qt::Key_Backspace)) return type_in_field(press);
        begin_at_first(*view(), press);
        if (!types_text(press)) return false;
        const int found = row_by_letters(view()->currentIndex().row());
        if (found >= 0) view()->setCurrentIndex(model()->index(found, modelColumn()));
        // A letter that finds nothing is still used up, or the list would go on to search by
        // itself. A Space that finds nothing is left to the list.
        return found >= 0 || press.key() != Qt::Key_Space;
    }
    bool type_in_field(QKeyEvent& press) {
        // The first letter replaces the old text and later ones add to it. The field forgets that
        // it was modified when it loses the focus, except to a popup such as this list.
        if (!lineEdit()->isModified()) lineEdit()->selectAll(); // else he has begun to type there
        static_cast<QObject*>(lineEdit())->event(&press);
        // The mark follows the text: an item of exactly that name becomes current, or none if
        // findText gives -1.
        view()->setCurrentIndex(model()->index(findText(currentText()), modelColumn()));
        return true;
    }
    bool take_marked(QObject& list) {
        const QModelIndexList marked = view()->selectionModel()->selectedIndexes();
        // After typing over the choice this is -1, so even the item chosen before counts as a new
        // one when marked.
        const int chosen = has_choice() ? currentIndex() : -1;
        QKeyEvent choice(QEvent::ShortcutOverride, Qt::Key_Return, Qt::NoModifier);
        // An Enter made up for the frame's filter lets Qt choose the item and close the list. If
        // nothing is marked, or only what is chosen already, the list just closes and no selection
        // is announced.
        if (!marked.empty() && marked.front().row() != chosen) return list.parent()->eventFilter(&list, &choice);
        hidePopup();
        return true;
    }
    // Without the focus the turn goes on to the parent, so scrolling a window doesn't change a
    // combo that passes under the mouse.
    void wheelEvent(QWheelEvent* turn) override { hasFocus() ? QComboBox::wheelEvent(turn) : turn->ignore(); }
};

// What the user is typing, which stays while the items change.
class typed_text {
  public:
    explicit typed_text(qt_control* field) : field_(field) {
        if (!field) return;
        text_ = line().text();
        cursor_ = line().cursorPosition();
        // With 1 to 4 selected and the cursor at 1, the anchor is 1 + 3 = 4; with the cursor at 4
        // it is 4 - 3 = 1. Without a selection the length is 0 and both are the same.
        const bool is_backwards = cursor_ == line().selectionStart();
        anchor_ = cursor_ + (is_backwards ? line().selectionLength() : -line().selectionLength());
    }
    void put_back() const {
        // Text that has stayed the same is left alone, and with it the cursor and the selection.
        if (!field_ || line().text() == text_) return;
        field_->set_text(text_);
        line().setCursorPosition(anchor_);
        // Selects from the anchor back to the cursor; the count is negative for a backwards
        // selection, such as 1 - 4 = -3.
        line().cursorForward(true, cursor_ - anchor_);
    }

  private:
    qt_control* const field_; // null: nobody types there
    QString text_;
    int cursor_ = 0, anchor_ = 0; // the other end of what is selected

    QLineEdit& line() const { return *static_cast<QLineEdit*>(field_->widget()); }
};

// Without a field `edit` is null, and the text is then that of the chosen item.
class drop_combo final : public control_of<combo_control, telling_combo> {
  public:
    drop_combo(window_id id, QWidget* parent, bool editable) : control_of(id, new telling_combo(id, parent)) {
        if (!editable) return;
        edit = make_combo_field(id, w);
        w->setLineEdit(static_cast<QLineEdit*>(edit->widget()));
        // Must follow setLineEdit, which gives the field a completer that would finish what the
        // user types.
        w->setCompleter(nullptr);
        // Or Qt would choose the item of that name whenever the focus goes.
        QObject::disconnect(w->lineEdit(), SIGNAL(editingFinished()), w, nullptr);
        QObject::disconnect(w->lineEdit(), SIGNAL(returnPressed()), w, nullptr);
    }

    void set_border(border edge) override { w->setFrame(edge != border::none); }
    std::optional<QString> edited_text() override { return w->currentText(); }
    // Without a field this chooses the item of that name; if there is none, findText gives -1 and
    // nothing is chosen.
    void set_text(const QString& text) override { edit ? edit->set_text(text) : w->setCurrentIndex(w->findText(text)); }
    edit_control* field() override { return edit ? static_cast<edit_control*>(edit->facade()) : nullptr; }

    int count() const override { return w->count(); }
    std::u32string item(int index) const override { return from_qt(w->itemText(index)); }
    void set_items(const std::vector<std::u32string>& texts) override {
        QStringList all;
        for (const std::u32string& text : texts) all += to_qt(text);
        change_items(true, [&] {
            w->clear();
            w->addItems(all);
        });
    }
    void replace_items(int first, int end, const std::vector<std::u32string>& with) override {
        // Asked before the change, while the row numbers still hold. With row 2 chosen, putting
        // two texts for rows 1 to 3 takes it out, but three texts only rename it and it stays
        // chosen.
        const bool none_selected = w->currentIndex() < 0 || is_taken_out(w->currentIndex(), first, end, with);
        change_items(none_selected, [&] { qt::replace_items(*w, first, end, with); });
    }
    void set_item_picture(int index, const image& picture) override {
        w->setItemIcon(index, picture ? QIcon(QPixmap::fromImage(to_qt(picture))) : QIcon());
        if (picture) w->setIconSize(to_qt(picture->size()));
    }

    void set_item_looks(std::vector<item_look> looks) override {
        // New data for the current item makes Qt write its text into the field, and setting an
        // icon is such a change.
        const typed_text typed(edit.get());
        std::map<image, QIcon> icons;
        for (int i = 0; i < std::ssize(looks); ++i) {
            // Items that share a picture share one icon, so it is converted once.
            const auto [known, is_new] = icons.try_emplace(looks[i].in_field);
            if (is_new) known->second = icon_of(known->first);
            if (is_new && known->first) w->setIconSize(to_qt(known->first->size()));
            // An item without a picture before and after is skipped, which spares the model a
            // change.
            if (known->first || !w->itemIcon(i).isNull()) w->setItemIcon(i, known->second);
        }
        typed.put_back();
        painter_of(*w->view()).set_looks(std::move(looks));
    }

    std::vector<int> selected() const override {
        return w->has_choice() ? std::vector{w->currentIndex()} : std::vector<int>{};
    }
    void select(const std::vector<int>& indices) override {
        w->setCurrentIndex(indices.empty() ? -1 : indices.front());
    }
    // An empty list has no row to measure and gives -1, so the height of the font steps in.
    int item_height() const override { return std::max(w->view()->sizeHintForRow(0), w->fontMetrics().height()); }
    int top_item() const override { return 0; }
    void set_top_item(int) override {}

    void set_rows(int rows) override { w->setMaxVisibleItems(std::max(1, rows)); }
    void set_list_bars(bar_policy horizontal, bar_policy vertical) override {
        // This has to come before the policies, which belong to the view. The painter stays with
        // the old view, and the next set_item_looks makes another.
        if (horizontal != bar_policy::never) w->setView(new QListView); // its own is never wider than the field
        w->view()->setHorizontalScrollBarPolicy(to_policy(horizontal));
        w->view()->setVerticalScrollBarPolicy(to_policy(vertical));
    }
    bool dropped() const override { return w->dropped(); }
    void drop(bool down) override { down ? w->showPopup() : w->hidePopup(); }
    void open_filled() override { w->open(); }

  private:
    std::unique_ptr<qt_control> edit;

    // Qt likes to have some item selected, and its text in the field.
    template <class Work> void change_items(bool none_selected, Work work) {
        // Taken before the work, since clearing the items also empties the field, and put back
        // after the index is reset, which empties it again.
        const typed_text typed(edit.get());
        work();
        if (none_selected && w->currentIndex() >= 0) w->setCurrentIndex(-1); // or the text would go, too
        typed.put_back();
        if (w->dropped()) w->open(); // in its new size
    }
};

// A field with a list below it. The keys that move in a list go there.
class field_over_list final : public QWidget {
  public:
    using QWidget::QWidget;
    QWidget *field = nullptr, *list = nullptr;

    QSize sizeHint() const override { return list->sizeHint() + QSize(0, field->sizeHint().height()); }

  private:
    void resizeEvent(QResizeEvent*) override {
        const int field_height = field->sizeHint().height();
        field->setGeometry(0, 0, width(), field_height);
        list->setGeometry(0, field_height, width(), std::max(0, height() - field_height));
    }
    // The height of the field depends on the font, so both parts are laid out again. A font may
    // change before the list is set.
    void changeEvent(QEvent* change) override {
        if (change->type() == QEvent::FontChange && list) resizeEvent(nullptr);
    }
    // The field passes on keys it has no use for, and they arrive here. The list gets these four
    // directly, so the focus stays in the field.
    void keyPressEvent(QKeyEvent* press) override {
        const int code = press->key();
        if (code == Qt::Key_Up || code == Qt::Key_Down || code == Qt::Key_PageUp || code == Qt::Key_PageDown)
            static_cast<QObject*>(list)->event(press);
        else
            press->ignore();
    }
};

// Joins a field and a list, each a control of its own: calls about text go to the field, those
// about items to the list, and show_choice carries the selected item's text and picture up.
class edit_with_list final : public control_of<combo_control, field_over_list> {
  public:
    edit_with_list(window_id id, QWidget* parent)
        : control_of(id, new field_over_list(parent)), edit(make_combo_field(id, w)),
          list(make_list(id, w, [this] { show_choice(); })), items(*static_cast<list_control*>(list->facade())) {
        w->field = edit->widget();
        w->list = list->widget();
    }

    void set_border(border edge) override {
        edit->set_border(edge);
        list->set_border(edge);
    }
    QWidget* typed_into() override { return edit->widget(); }
    std::optional<QString> edited_text() override { return edit->edited_text(); }
    void set_text(const QString& text) override { edit->set_text(text); }
    edit_control* field() override { return static_cast<edit_control*>(edit->facade()); }

    int count() const override { return items.count(); }
    std::u32string item(int index) const override { return items.item(index); }
    void set_items(const std::vector<std::u32string>& texts) override { items.set_items(texts); }
    void replace_items(int first, int end, const std::vector<std::u32string>& with) override {
        items.replace_items(first, end, with);
    }
    void set_item_picture(int index, const image& picture) override { items.set_item_picture(index, picture); }
    void set_item_looks(std::vector<item_look> looks) override {
        painter = &painter_of(*static_cast<QAbstractItemView*>(w->list));
        painter->set_looks(std::move(looks));
        show_picture();
    }
    std::vector<int> selected() const override {
        std::vector<int> rows = items.selected();
        // A selected row counts only while the field still shows its text; once the user types
        // something else, nothing is selected.
        std::erase_if(rows, [&](int row) { return to_qt(item(row)) != edit->edited_text(); });
        return rows;
    }
    void select(const std::vector<int>& indices) override {
        items.select(indices);
        show_choice();
    }
    int item_height() const override { return items.item_height(); }
    int top_item() const override { return items.top_item(); }
    void set_top_item(int index) override { items.set_top_item(index); }

    void set_rows(int) override {} // its window's height decides
    void set_list_bars(bar_policy horizontal, bar_policy vertical) override {
        static_cast<list_box_control&>(items).set_options({.horizontal_bar = horizontal, .vertical_bar = vertical});
    }
    bool dropped() const override { return false; }
    void drop(bool) override {}
    void open_filled() override {}

  private:
    std::unique_ptr<qt_control> edit, list;
    // Refers to the facade of `list`, so it must stay declared after it: members are initialized
    // in this order.
    list_control& items;
    item_painter* painter = nullptr; // once the items have looks
    QLabel* picture = nullptr;       // in the field

    void show_picture() {
        constexpr int margin = 3;
        if (!painter) return;
        const std::vector<int> rows = items.selected();
        const image shown = painter->look_of(rows.empty() ? -1 : rows.front()).in_field;
        // A picture 16 wide takes 3 + 16 = 19: the label lies at 3 and the text begins after 19.
        // Without one the room is 0, and the label shrinks to nothing.
        const int room = shown ? margin + shown->size().width : 0;
        if (!picture) picture = new QLabel(w->field);
        picture->setPixmap(QPixmap::fromImage(to_qt(shown)));
        picture->setGeometry(margin, 0, std::max(0, room - margin), w->field->sizeHint().height());
        // A child made after its parent is on screen stays hidden until it is shown.
        picture->show();
        static_cast<QLineEdit*>(w->field)->setTextMargins(room, 0, 0, 0);
    }

    // With no row selected, the field is emptied and its picture goes.
    void show_choice() {
        const std::vector<int> rows = items.selected();
        edit->set_text(rows.empty() ? QString() : to_qt(item(rows.front())));
        show_picture();
    }
};

} // namespace

std::unique_ptr<qt_control> make_drop_combo(window_kind kind, window_id id, QWidget* parent) {
    return std::make_unique<drop_combo>(id, parent, kind == window_kind::drop_edit);
}

std::unique_ptr<qt_control> make_edit_with_list(window_id id, QWidget* parent) {
    return std::make_unique<edit_with_list>(id, parent);
}

} // namespace zalvor::qt
