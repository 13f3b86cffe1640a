/*
 * Puts a QListWidget behind the program's list box interface. The widget class turns raw mouse and
 * key events into finished choices, told first to an optional callback and then to the parent; the
 * control class deals with options, items, selection and coordinates. A left press on a row opens
 * a choice and a release closes it, either the real one or one made up when a dialog blocks the
 * window or the list is disabled. Selecting from code is not reported, because reports come from
 * the mouse and key handlers alone. A scroll position wanted before the list shows waits in the
 * widget.
 */
#include "platform/qt/controls/qt_control.h"

#include <QApplication>
#include <QListWidget>
#include <QMouseEvent>

namespace zalvor::qt {

namespace {

// Tells of a choice when the button comes up, or a key has moved it.
class choosing_list final : public led_by_keys<QListWidget> {
  public:
    choosing_list(window_id id, QWidget* parent, std::function<void()> on_choice)
        : led_by_keys(parent), id(id), on_choice(std::move(on_choice)) {
        setTextElideMode(Qt::ElideNone);
        setResizeMode(Adjust);
    }

    // A list that does not show has no size to scroll in yet.
    std::optional<int> top_when_shown;
    void scroll_to_top(int row) {
        // Either keeps the row for later or drops an older one that was waiting, so showEvent
        // cannot scroll back to it.
        top_when_shown = isVisible() ? std::nullopt : std::optional(row);
        if (isVisible()) scrollToItem(item(row), PositionAtTop);
    }
    int top_row() {
        // A caller reads back the row it asked for, even before the list has been shown.
        if (top_when_shown) return *top_when_shown;
        executeDelayedItemsLayout(); // or nothing is anywhere yet
        // An empty list has no index at its corner, and its row of -1 becomes 0.
        return std::max(0, indexAt({}).row());
    }

  private:
    const window_id id;
    const std::function<void()> on_choice;
    // The first holds from a left press on a row until its release. The second is raised by
    // selectionChanged and read by keyPressEvent alone.
    bool choosing = false, selection_moved = false;

    void chosen() {
        if (on_choice) on_choice();
        tell_parent(id, msg::selection_changed{id});
    }

    void showEvent(QShowEvent* event) override {
        QListWidget::showEvent(event);
        // The list counts as visible by now, so this call really scrolls and also clears the
        // waiting row. The row is passed by value, which keeps it good after that.
        if (top_when_shown) scroll_to_top(*top_when_shown);
    }
    void selectionChanged(const QItemSelection& now, const QItemSelection& before) override {
        led_by_keys::selectionChanged(now, before);
        selection_moved = true;
    }
    void keyPressEvent(QKeyEvent* press) override {
        // Qt changes the selection while it handles the key, so the flag afterwards tells whether
        // this key did it. Down on the last row moves nothing and reports nothing.
        selection_moved = false;
        led_by_keys::keyPressEvent(press);
        if (selection_moved) chosen();
    }
    void mousePressEvent(QMouseEvent* press) override {
        choosing = press->button() == Qt::LeftButton && indexAt(press->pos()).isValid();
        // Other buttons and presses on blank space do not reach Qt, so they leave the selection
        // alone.
        if (!choosing) return;
        QListWidget::mousePressEvent(press);
        // The window hears when a dialog blocks it. Installing the same filter again does not
        // double it, so it can stay in place after the choice.
        window()->installEventFilter(this);
    }
    bool eventFilter(QObject* watched, QEvent* event) override {
        if (event->type() == QEvent::WindowBlocked && choosing) release(); // a dialog gets it
        return led_by_keys::eventFilter(watched, event);
    }
    bool viewportEvent(QEvent* event) override {
        const bool is_release = event->type() == QEvent::MouseButtonRelease;
        if (is_release && choosing && !isEnabled()) release(); // which Qt keeps from a disabled list
        return led_by_keys::viewportEvent(event);
    }
    void release() {
        // The made-up release falls on the current item, so Qt sees the button come up over a row,
        // wherever the pointer may be by now.
        const QPoint at = visualItemRect(currentItem()).center();
        QMouseEvent event(QEvent::MouseButtonRelease, at, viewport()->mapToGlobal(at), Qt::LeftButton, Qt::NoButton,
                          QApplication::keyboardModifiers());
        mouseReleaseEvent(&event);
    }
    void mouseMoveEvent(QMouseEvent* move) override {
        if (choosing) QListWidget::mouseMoveEvent(move);
    }
    void mouseReleaseEvent(QMouseEvent* release) override {
        // The flag is cleared before chosen() runs: if the callback opens a dialog, the blocked
        // window finds no open choice and makes up no second release. A real release that comes
        // after a made-up one is dropped here as well.
        if (!std::exchange(choosing, false)) return;
        QListWidget::mouseReleaseEvent(release);
        chosen();
    }
    void mouseDoubleClickEvent(QMouseEvent* press) override {
        const int row = indexAt(press->pos()).row();
        // Two quick clicks on different rows are not a double click: row 2 and then row 5 makes
        // the second an ordinary press on 5. A true double click opens no choice, so the release
        // after it reports nothing.
        if (press->button() != Qt::LeftButton || row < 0 || row != currentRow()) return mousePressEvent(press);
        tell_parent(id, msg::item_double_clicked{id, row});
    }
};

class list_box final : public control_of<list_box_control, choosing_list> {
  public:
    // Brings the widget in line with the default options from the start.
    list_box(window_id id, choosing_list* made) : control_of(id, made) { set_options({}); }

    void set_border(border edge) override {
        w->setFrameShape(edge == border::none ? QFrame::NoFrame : QFrame::StyledPanel);
    }

    const list_options& options() const override { return chosen; }
    void set_options(const list_options& options) override {
        chosen = options;
        w->setSelectionMode(options.several ? QListWidget::ExtendedSelection : QListWidget::SingleSelection);
        w->setWrapping(options.columns);
        // Uniform sizes let Qt measure one item for all. That will not do where widths matter, for
        // the range of a horizontal bar or for columns.
        w->setUniformItemSizes(options.horizontal_bar == bar_policy::never && !options.columns); // widths too
        // The grid needs a height as well, taken from the first row, or from the font if the list
        // is empty. An invalid size turns the grid off.
        w->setGridSize(options.columns && options.column_width > 0 ? QSize(options.column_width, item_height())
                                                                   : QSize());
        w->setHorizontalScrollBarPolicy(to_policy(options.horizontal_bar));
        w->setVerticalScrollBarPolicy(to_policy(options.vertical_bar));
    }

    int count() const override { return w->count(); }
    std::u32string item(int index) const override { return w->item(index) ? from_qt(w->item(index)->text()) : U""; }
    void set_items(const std::vector<std::u32string>& texts) override {
        QStringList all;
        for (const std::u32string& text : texts) all += to_qt(text);
        w->clear();
        // A waiting row belonged to the old items.
        w->top_when_shown.reset();
        w->addItems(all);
    }
    void replace_items(int first, int end, const std::vector<std::u32string>& with) override {
        if (is_taken_out(current(), first, end, with))
            w->selectionModel()->clearCurrentIndex(); // or a neighbour is selected
        qt::replace_items(*w, first, end, with);
    }
    void set_item_picture(int index, const image& picture) override {
        // An empty picture becomes an invalid QVariant, which takes the decoration away. An index
        // outside the list is ignored.
        if (w->item(index))
            w->item(index)->setData(Qt::DecorationRole, picture ? QVariant(to_qt(picture)) : QVariant());
    }

    std::vector<int> selected() const override {
        std::vector<int> rows;
        for (const QItemSelectionRange& run : w->selectionModel()->selection())
            for (int row = run.top(); row <= run.bottom(); ++row) rows.push_back(row);
        // Qt keeps its ranges in no promised order.
        std::ranges::sort(rows);
        return rows;
    }
    // Unknown rows are dropped and the rest joined into runs, so that Qt gets one change with few
    // ranges: 5, 3, 4, 9 becomes 3 to 5 and 9 to 9. Duplicates fall into the run they repeat.
    void select(const std::vector<int>& indices) override {
        std::vector<int> rows;
        std::ranges::copy_if(indices, std::back_inserter(rows), [&](int row) { return w->item(row); });
        // Done before sorting, so a single selection takes the first valid row in the caller's
        // order, not the lowest.
        if (!chosen.several && !rows.empty()) rows.resize(1);
        std::ranges::sort(rows);
        QItemSelection runs;
        for (std::size_t first = 0, last; first < rows.size(); first = last + 1) {
            for (last = first; last + 1 < rows.size() && rows[last + 1] <= rows[last] + 1;) ++last;
            runs.select(place_of(rows[first]), place_of(rows[last]));
        }
        w->selectionModel()->clearSelection();
        w->selectionModel()->select(runs, QItemSelectionModel::Select);
        if (!rows.empty()) set_current(rows.front());
    }

    int item_height() const override { return count() > 0 ? w->sizeHintForRow(0) : w->fontMetrics().height(); }
    int current() const override { return w->currentRow(); }
    void set_current(int index) override {
        // NoUpdate moves the current row without touching the selection. A row outside the list
        // gives an invalid index, which leaves no row current.
        w->selectionModel()->setCurrentIndex(place_of(index), QItemSelectionModel::NoUpdate);
    }
    int top_item() const override { return w->top_row(); }
    // The inner max keeps the upper bound at 0 for an empty list; clamp needs it to be no less
    // than the lower one.
    void set_top_item(int index) override { w->scroll_to_top(std::clamp(index, 0, std::max(0, count() - 1))); }
    // Callers count from the control's corner, Qt from the viewport's, which lies inside the
    // frame. Between items the row is -1.
    int item_at(point at) const override { return w->indexAt(to_qt(at) - w->viewport()->pos()).row(); }
    rect item_rect(int index) const override {
        return from_qt(w->visualRect(place_of(index)).translated(w->viewport()->pos()));
    }

  private:
    list_options chosen;
    QModelIndex place_of(int row) const { return w->model()->index(row, 0); }
};

} // namespace

std::unique_ptr<qt_control> make_list(window_id id, QWidget* parent, std::function<void()> on_choice) {
    return std::make_unique<list_box>(id, new choosing_list(id, parent, std::move(on_choice)));
}

} // namespace zalvor::qt
