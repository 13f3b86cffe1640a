/*
 * Shows a tree of labelled items in a Qt widget and speaks of them by number, counted from the top
 * down so that an item's descendants come right after it. Qt's items hold the hierarchy; a flat
 * list of pointers to the same items leads from number to item, and each item keeps its number for
 * the way back. Inserting and removing must keep both in step and number anew what lies behind.
 * Items answer Qt's questions from one look that they share, so new options or pictures need only
 * a new layout. Scrolling to a top item waits while the widget is hidden.
 */
#include "platform/qt/controls/qt_item_view.h"
#include "platform/qt/drawing/qt_look.h"

#include <QHeaderView>
#include <QTreeWidget>

#include <ranges>

namespace zalvor::qt {

namespace {

struct tree_look {
    tree_options options;
    picture_list pictures;
};

class node final : public QTreeWidgetItem {
  public:
    node(const tree_look& look, tree_item item, int handle) : item(std::move(item)), handle(handle), look(look) {}

    tree_item item;
    item_state state; // as far as Qt doesn't keep it
    // The index in the tree's list, which shifts as items come and go; the handle stays the same.
    int number = 0;
    const int handle;

    using QTreeWidgetItem::emitDataChanged;

    bool has_button() const { return item.may_open || childCount() > 0; }

    QVariant data(int, int role) const override {
        if (role == Qt::DisplayRole) return to_qt(item.text);
        if (role == Qt::DecorationRole) return look.pictures.at(isSelected() ? item.selected_picture : item.picture);
        if (role != Qt::FontRole || !state.bold) return state_data(state, role, look.options.check_boxes);
        // Only the weight is set, which leaves family and size open to be taken from the view's
        // font.
        QFont bold;
        bold.setBold(true);
        return bold;
    }
    // Keeps nothing but the check state, and a partial check counts as unchecked. Other roles only
    // cause a repaint.
    void setData(int, int role, const QVariant& value) override {
        if (role == Qt::CheckStateRole) state.checked = value.toInt() == Qt::Checked;
        emitDataChanged();
    }

  private:
    const tree_look& look;
};

// Null, as the parent of an uppermost item, gives no_item. Qt's invisible root is no node and must
// not be passed here.
int number_of(const QTreeWidgetItem* item) { return item ? static_cast<const node*>(item)->number : no_item; }

class tree_widget final : public row_view<QTreeWidget> {
  public:
    explicit tree_widget(QWidget* parent) : row_view(parent, look.options) {
        setHeaderHidden(true);
        setTextElideMode(Qt::ElideNone);
        header()->setStretchLastSection(false);
        connect(this, &QTreeView::expanded, this, [this] { is_current_by_focus = false; });
    }

    using row_view::scheduleDelayedItemsLayout;

    tree_look look;
    std::optional<int> top_when_shown; // until then it has no size to scroll in

    void scroll_to_top(int number, QTreeWidgetItem* item) {
        top_when_shown = isVisible() ? std::nullopt : std::optional(number);
        waiting_top = indexFromItem(item);
        if (isVisible()) scrollTo(waiting_top, PositionAtTop);
    }

  private:
    // Persistent, so that it still points to the same item when rows are inserted before the
    // widget shows.
    QPersistentModelIndex waiting_top;

    void showEvent(QShowEvent* event) override {
        row_view::showEvent(event);
        // Tests whether a number waits, not its value, so item 0 counts too. Taking it out keeps
        // later shows from scrolling again.
        if (std::exchange(top_when_shown, {})) scrollTo(waiting_top, PositionAtTop);
    }

    // Of the rows that show, with those under the lower scroll bar: a long label there would make it come and, once
    // hidden by it, go again for ever.
    int widest_row() const {
        int widest = 0;
        for (QModelIndex row = indexAt({0, 0}); row.isValid(); row = indexBelow(row)) {
            const QRect place = visualRect(row);
            // Taking off the column's position undoes sideways scrolling. Scrolled by 30, a cell
            // at 10 starts 10 + 30 = 40 into the column; with a hint of 100 it needs 140.
            widest = std::max(widest, place.left() - columnViewportPosition(0) + sizeHintForIndex(row).width());
            if (place.bottom() >= maximumViewportSize().height()) break;
        }
        return widest;
    }
    // The one column fills the view, or more for a long label.
    void fit_column() { setColumnWidth(0, std::max(viewport()->width(), widest_row())); }
    void updateGeometries() override {
        // Comes before Qt's own part, which works out the range of the horizontal scroll bar from
        // the column width.
        if (isVisible()) fit_column();
        row_view::updateGeometries();
    }
    void scrollContentsBy(int across, int down) override {
        row_view::scrollContentsBy(across, down);
        // Other rows are in view now, and their labels may be wider or narrower. Sideways the rows
        // stay the same.
        if (down != 0) fit_column();
    }

    static bool has_next(const QModelIndex& index) { return index.siblingAtRow(index.row() + 1).isValid(); }

    void draw_lines(QPainter& on, QRect step, const QModelIndex& index) const {
        const QPoint middle = step.center();
        on.setPen(QPen(Qt::gray, 1, Qt::DotLine));
        on.drawLine(middle, {step.right(), middle.y()});
        // The last of its siblings gets a line that ends at the middle, as nothing below is joined
        // to it.
        on.drawLine(middle.x(), step.top(), middle.x(), has_next(index) ? step.bottom() : middle.y());
        // Goes one indentation to the left for each ancestor, and draws a line through the row
        // where that ancestor has a sibling further down.
        for (QModelIndex above = index.parent(); above.isValid(); above = above.parent()) {
            step.translate(-indentation(), 0);
            if (has_next(above)) on.drawLine(step.center().x(), step.top(), step.center().x(), step.bottom());
        }
    }
    void draw_button(QPainter& on, QPoint middle, bool expanded) const {
        const int radius = on_this_screen(4), arm = on_this_screen(2);
        on.setPen(Qt::gray);
        on.setBrush(palette().base());
        on.drawRect(middle.x() - radius, middle.y() - radius, 2 * radius, 2 * radius);
        on.setPen(palette().text().color());
        on.drawLine(middle - QPoint(arm, 0), middle + QPoint(arm, 0));
        if (!expanded) on.drawLine(middle - QPoint(0, arm), middle + QPoint(0, arm));
    }
    void drawBranches(QPainter* on, const QRect& area, const QModelIndex& index) const override {
        if (area.width() < indentation()) return;
        // Only the indentation next to the cell belongs to this item. With an area of 60 and an
        // indentation of 20, the left edge moves by 40 and the last 20 remain.
        const QRect step = area.adjusted(area.width() - indentation(), 0, 0, 0);
        on->save();
        if (look.options.lines) draw_lines(*on, step, index);
        if (look.options.buttons && static_cast<node*>(itemFromIndex(index))->has_button())
            draw_button(*on, step.center(), isExpanded(index));
        on->restore();
    }
};

class tree final : public view_of_items<tree_control, tree_widget> {
  public:
    using view_of_items::view_of_items;

    void set_options(const tree_options& options) override {
        w->look.options = options;
        w->setRootIsDecorated(options.lines_at_root);
        w->doItemsLayout();
    }
    void set_pictures(const std::vector<image>& pictures) override {
        w->look.pictures = pictures;
        // Set before the layout, which takes the row heights from it.
        w->cells->least_height = w->look.pictures.size().height();
        w->doItemsLayout();
    }
    void set_item_pictures(int item, int usual, int selected) override {
        tree_item& it = nodes[item]->item;
        if (it.picture == usual && it.selected_picture == selected) return;
        it.picture = usual;
        it.selected_picture = selected;
        w->viewport()->update();
    }
    void set_may_open(int item, bool may) override {
        nodes[item]->item.may_open = may;
        w->viewport()->update();
    }

    int count() const override { return int(nodes.size()); }
    const tree_item& item(int index) const override { return nodes[index]->item; }
    const std::u32string& label(int item) const override { return nodes[item]->item.text; }
    void set_label(int item, std::u32string_view text) override {
        nodes[item]->item.text = text;
        nodes[item]->emitDataChanged();
        w->scheduleDelayedItemsLayout(); // it may be the widest
    }
    int handle(int item) const override { return nodes[item]->handle; }
    int parent(int item) const override { return number_of(nodes[item]->parent()); }
    // The number behind the whole subtree, found by going down to the last descendant. If 2 has
    // the children 3 and 4, and 4 has the child 5, the answer for 2 is 6.
    int after(int item) const override {
        const QTreeWidgetItem* last = nodes[item];
        while (last->childCount() > 0) last = last->child(last->childCount() - 1);
        return number_of(last) + 1;
    }
    int current() const override { return number_of(w->currentItem()); }

    // The items come in the order of their numbers, with depths counted from the new level: the
    // first has 0, and none is more than one deeper than the item before it. The place must lie
    // between whole subtrees under the parent, or the numbers would no longer follow the order of
    // Qt's rows.
    void insert(int parent, int at, const std::vector<tree_item>& items) override {
        const int level = parent == no_item ? 0 : nodes[parent]->item.depth + 1, row = row_at(parent, at);
        QList<QTreeWidgetItem*> uppermost;
        std::vector<node*> made, path;
        for (const tree_item& item : items) {
            node* const fresh = made.emplace_back(new node(w->look, item, ++last_handle));
            fresh->item.depth += level;
            // Cuts the path back to the ancestors of this item, so that its last entry is the
            // parent. For depths 0, 1, 1, 0 the second and third items go under the first, and the
            // fourth is uppermost again.
            path.resize(item.depth);
            path.empty() ? uppermost.append(fresh) : path.back()->addChild(fresh);
            path.push_back(fresh);
        }
        nodes.insert(nodes.begin() + at, made.begin(), made.end());
        renumber(at);
        // Qt takes ownership here and learns of whole subtrees in one step. The numbers are
        // already right if it asks for items meanwhile.
        holder(parent)->insertChildren(row, uppermost);
    }
    // The range must hold whole subtrees of neighbouring siblings, because only the parent of the
    // first is looked up.
    void remove(int first, int end) override {
        if (first == end) return;
        const int above = parent(first), row = row_at(above, first);
        if (end - first == count())
            w->clear();
        else if (above != no_item && first == above + 1 && end == after(above))
            qDeleteAll(nodes[above]->takeChildren()); // in one go
        else
            w->model()->removeRows(row, row_at(above, end) - row, above == no_item ? QModelIndex() : place_of(above));
        // Qt has deleted these nodes, so their pointers must go before renumber walks the list.
        nodes.erase(nodes.begin() + first, nodes.begin() + end);
        renumber(first);
        // The waiting number might now mean another item.
        w->top_when_shown.reset();
    }

    item_state state(int item) const override {
        item_state now = nodes[item]->state;
        // Qt holds the true selection, which the user may have changed.
        now.selected = nodes[item]->isSelected();
        return now;
    }
    void set_state(int item, item_state to) override {
        node& it = *nodes[item];
        to.focused = false;
        to.expanded &= it.childCount() > 0;
        to.was_expanded |= to.expanded;
        // The new state is stored before Qt expands or folds, so whatever that sets off already
        // reads it. Despite the name this is true for either change.
        const bool folds = to.expanded != std::exchange(it.state, to).expanded;
        if (folds) it.setExpanded(to.expanded);
        if (to.selected != it.isSelected()) to.selected ? w->setCurrentItem(&it) : it.setSelected(false);
        // The current item must not vanish in a folded subtree. When 2 folds, after(2) is 6 and 4
        // is current, 2 becomes current.
        if (folds && !to.expanded && current() > item && current() < after(item)) w->setCurrentItem(&it);
        w->viewport()->update();
    }
    std::vector<int> selected() const override {
        std::vector<int> numbers;
        for (const QTreeWidgetItem* const item : w->selectedItems()) numbers.push_back(number_of(item));
        return numbers;
    }
    // Just the last of the given items is selected, and it becomes the current one. An empty list
    // clears the selection but leaves the current item.
    void select(const std::vector<int>& ascending) override {
        if (ascending.empty()) return w->clearSelection();
        reveal(ascending.back());
        w->setCurrentItem(nodes[ascending.back()], 0, QItemSelectionModel::ClearAndSelect);
    }

    view_hit hit(point in_window) const override {
        const QPoint at = to_qt(in_window) - w->viewport()->pos();
        const QModelIndex index = w->viewport()->rect().contains(at) ? w->indexAt(at) : QModelIndex();
        if (!index.isValid()) return {};
        const int item = number_of(w->itemFromIndex(index)), before = w->visualRect(index).left() - at.x();
        const bool has_button = w->look.options.buttons && nodes[item]->has_button();
        // Left of the cell, the nearest indentation holds the button. With an indentation of 20
        // and a cell at 60, x = 45 is 15 before it and hits the button if there is one; x = 30 is
        // 30 before it and hits the indent.
        if (before > 0) return {has_button && before <= w->indentation() ? view_part::button : view_part::indent, item};
        return {in_window.x < label_rect(item).right ? w->part_at(index, at) : view_part::beyond, item};
    }
    rect label_rect(int item) const override {
        return from_qt(w->part_rect(place_of(item), QStyle::SE_ItemViewItemText).translated(w->viewport()->pos()));
    }
    void reveal(int item) override {
        expand_above(item);
        if (w->isVisible()) w->scrollToItem(nodes[item]);
    }
    // While hidden, it answers with the number that waits for the show, or else with the first
    // item.
    int top_item() const override {
        if (w->top_when_shown) return *w->top_when_shown;
        if (w->isVisible()) return number_of(w->itemAt(0, 0));
        return nodes.empty() ? no_item : 0;
    }
    void set_top_item(int item) override {
        // Under a folded ancestor the item has no row to scroll to.
        expand_above(item);
        w->scroll_to_top(item, nodes[item]);
    }

  private:
    // Qt's tree owns the nodes, and these pointers are valid only as long as it keeps them.
    std::vector<node*> nodes; // by their numbers
    int last_handle = 0;

    QModelIndex place_of(int item) const { return w->indexFromItem(nodes[item]); }
    QTreeWidgetItem* holder(int parent) const { return parent == no_item ? w->invisibleRootItem() : nodes[parent]; }

    // A binary search, which relies on the numbers of siblings ascending. If the children are 1, 4
    // and 5, the number 5 gives row 2.
    int row_at(int parent, int number) const { // how many of its children come before that number
        const auto rows = std::views::iota(0, holder(parent)->childCount());
        const auto is_before = [&](int row) { return number_of(holder(parent)->child(row)) < number; };
        return int(std::ranges::partition_point(rows, is_before) - rows.begin());
    }
    void renumber(int from) {
        for (int i = from; i < count(); ++i) nodes[i]->number = i;
    }
    void expand_above(int item) {
        for (int above = parent(item); above != no_item; above = parent(above)) {
            item_state open = state(above);
            // Goes through set_state, so that the stored state and Qt's agree. Ancestors that are
            // already open are left alone.
            if (!std::exchange(open.expanded, true)) set_state(above, open);
        }
    }
};

} // namespace

std::unique_ptr<qt_control> make_tree_view(window_id id, QWidget* parent) {
    return std::make_unique<tree>(id, new tree_widget(parent));
}

} // namespace zalvor::qt
