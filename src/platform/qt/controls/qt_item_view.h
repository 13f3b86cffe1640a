// What the tree and the list view share: how a cell is drawn, and where its parts lie.
#pragma once

#include "platform/qt/controls/qt_control.h"
#include "platform/windows/controls/view_controls.h"

#include <QPainter>
#include <QStyledItemDelegate>
#include <QTreeView>

namespace zalvor::qt {

// Pictures become pixmaps once, here, so that painting a cell need not convert them. A vector of
// images converts to this class implicitly, so one can simply be assigned to it.
class picture_list {
  public:
    picture_list(const std::vector<image>& pictures = {}) {
        for (const image& picture : pictures) all.push_back(QPixmap::fromImage(to_qt(picture)));
    }
    bool empty() const { return all.empty(); }
    // The first picture stands for the rest when cells are measured. An empty list counts as 0 by
    // 0, which adds nothing to a cell.
    QSize size() const { return all.empty() ? QSize(0, 0) : all.front().size(); }
    // The cast makes a negative index huge, so one comparison guards both ends: with 3 pictures,
    // -1 and 3 both give an invalid QVariant and the cell goes without.
    QVariant at(int index) const { return std::size_t(index) < all.size() ? all[index] : QVariant(); }

  private:
    std::vector<QPixmap> all;
};

// How a state shows in the item's first cell.
inline QVariant state_data(const item_state& state, int role, bool has_box) {
    // Without has_box this role ends in an invalid QVariant, which makes Qt leave out the check
    // box and the room for it.
    if (role == Qt::CheckStateRole && has_box) return state.checked ? Qt::Checked : Qt::Unchecked;
    if (role == Qt::ForegroundRole && state.cut) return QColor(Qt::gray);
    if (role == Qt::BackgroundRole && state.highlighted) return QColor(Qt::lightGray);
    return {};
}

// The model gives headers and footers of groups no flags, so being disabled is what tells them
// from items. An invalid index counts as a heading too.
inline bool is_heading(const QModelIndex& index) { return !index.flags().testFlag(Qt::ItemIsEnabled); }

class cell_painter final : public QStyledItemDelegate {
  public:
    cell_painter(QWidget* view, const view_options& options) : QStyledItemDelegate(view), options(options) {}

    QSize same_size; // of all items, if it is valid; a heading then has a line to itself
    int least_height = 0;
    picture_list state_pictures;

    // Qt draws the whole cell first, its own check box included, and a state picture then goes
    // over that box. The base colour is laid between them, or Qt's box would show through clear
    // parts of the picture.
    void paint(QPainter* on, const QStyleOptionViewItem& given, const QModelIndex& index) const override {
        QStyledItemDelegate::paint(on, given, index);
        const QVariant mark = index.data(Qt::CheckStateRole);
        if (state_pictures.empty() || !mark.isValid()) return;
        QStyleOptionViewItem cell = given;
        initStyleOption(&cell, index);
        const QRect box =
            cell.widget->style()->subElementRect(QStyle::SE_ItemViewItemCheckIndicator, &cell, cell.widget);
        on->fillRect(box, cell.palette.base());
        // The comparison serves as the index: 0 is the unchecked picture, 1 the checked one.
        on->drawPixmap(box, state_pictures.at(mark.toInt() == Qt::Checked).value<QPixmap>());
    }
    QSize sizeHint(const QStyleOptionViewItem& cell, const QModelIndex& index) const override {
        if (!same_size.isValid())
            return QStyledItemDelegate::sizeHint(cell, index).expandedTo({0, least_height + leading});
        if (!is_heading(index)) return same_size;
        const auto* const view = static_cast<const QAbstractItemView*>(parent());
        // A heading fills the line, so no item lands beside it. Room for a scroll bar is left out
        // even while none shows: a viewport 400 wide with a bar of 16 gives 382.
        return {view->maximumViewportSize().width() - view->style()->pixelMetric(QStyle::PM_ScrollBarExtent) - leading,
                cell.fontMetrics.height() + 2 * leading};
    }
    // Painting and item_view::part_rect both come through here, so hit tests agree with what is
    // drawn. The option's widget must be set beforehand.
    void initStyleOption(QStyleOptionViewItem* cell, const QModelIndex& index) const override {
        QStyledItemDelegate::initStyleOption(cell, index);
        // row_view::drawRow makes the highlight transparent for the row as a whole; the widget's
        // own brush brings it back for the cell.
        cell->palette.setBrush(QPalette::Highlight, cell->widget->palette().highlight());
        cell->showDecorationSelected = options.full_row;
        if (cell->decorationPosition == QStyleOptionViewItem::Top && !is_heading(index))
            cell->displayAlignment = Qt::AlignHCenter | Qt::AlignTop;
        const bool is_hidden = !options.always_show_selection && !cell->widget->hasFocus();
        // Only the drawing loses these states; the selection itself stays as it is.
        if (is_hidden || (index.column() > 0 && !options.full_row))
            cell->state &= ~(QStyle::State_Selected | QStyle::State_HasFocus);
    }
    bool helpEvent(QHelpEvent*, QAbstractItemView*, const QStyleOptionViewItem&, const QModelIndex&) override {
        return false; // Qt's own would take our tip away
    }

  private:
    static constexpr int leading = 2;
    // Refers to the view's live options, so a change counts from the next paint on. They must
    // outlive the painter.
    const view_options& options;
};

// Points and rectangles are those of the viewport.
template <class View> class item_view : public led_by_keys<View> {
  public:
    item_view(QWidget* parent, const view_options& options)
        : led_by_keys<View>(parent), cells(new cell_painter(this, options)) {
        this->setItemDelegate(cells);
        this->setEditTriggers(View::NoEditTriggers);
    }

    cell_painter* const cells;

    // Builds the same option that painting would use. initViewItemOption goes first because the
    // painter's initStyleOption reads the widget it sets.
    QRect part_rect(const QModelIndex& index, QStyle::SubElement part) const {
        QStyleOptionViewItem cell;
        this->initViewItemOption(&cell);
        cell.rect = this->visualRect(index);
        cells->initStyleOption(&cell, index);
        return this->style()->subElementRect(part, &cell, this);
    }
    // What is neither box nor picture counts as label, blank parts of the cell included.
    view_part part_at(const QModelIndex& index, QPoint at) const {
        if (part_rect(index, QStyle::SE_ItemViewItemCheckIndicator).contains(at)) return view_part::check_box;
        return part_rect(index, QStyle::SE_ItemViewItemDecoration).contains(at) ? view_part::picture : view_part::label;
    }
};

template <class Tree> class row_view : public item_view<Tree> {
  public:
    row_view(QWidget* parent, const view_options& options) : item_view<Tree>(parent, options) {
        // Lets Qt measure one row for all of them, so rows must not differ in height.
        this->setUniformRowHeights(true);
        this->setItemsExpandable(false);
        this->setExpandsOnDoubleClick(false);
    }

  protected:
    // The cells show the selection, as far as they should.
    void drawRow(QPainter* on, const QStyleOptionViewItem& row, const QModelIndex& index) const override {
        QStyleOptionViewItem plain = row;
        plain.palette.setBrush(QPalette::Highlight, Qt::transparent);
        Tree::drawRow(on, plain, index);
    }
};

template <class Interface, class Widget> class view_of_items : public control_of<Interface, Widget> {
  public:
    using control_of<Interface, Widget>::control_of;

    void set_border(border edge) override {
        this->w->setFrameShape(edge == border::none ? QFrame::NoFrame : QFrame::StyledPanel);
    }
};

} // namespace zalvor::qt
