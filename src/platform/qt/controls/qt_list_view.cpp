// Two of Qt's views on one model and one selection: one for the report, one for all other layouts.
#include "platform/qt/controls/qt_item_view.h"

#include <QHeaderView>
#include <QListView>
#include <QStackedWidget>

#include <map>

namespace zalvor::qt {

namespace {

class item_table final : public QAbstractTableModel {
  public:
    using QAbstractTableModel::beginResetModel, QAbstractTableModel::endResetModel;
    using QAbstractTableModel::QAbstractTableModel;

    list_view_options options;
    std::vector<std::u32string> labels;
    std::vector<item_state> states; // as far as Qt doesn't keep them
    view_cells<std::u32string> details;
    view_cells<std::optional<colour>> colours;
    view_cells<int> cell_pictures;
    std::vector<int> item_pictures;
    picture_list large, small;

    const picture_list& pictures() const {
        return options.layout == list_layout::icons || options.layout == list_layout::tiles ? large : small;
    }

    void set_columns(std::vector<view_column> given) {
        const int before = columnCount(), now = int(given.size());
        if (now > before) beginInsertColumns({}, before, now - 1);
        if (now < before) beginRemoveColumns({}, now, before - 1);
        columns = std::move(given);
        if (now > before) endInsertColumns();
        if (now < before) endRemoveColumns();
        Q_EMIT headerDataChanged(Qt::Horizontal, 0, now - 1);
    }

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(labels.size()); }
    int columnCount(const QModelIndex& = {}) const override { return int(columns.size()); }
    Qt::ItemFlags flags(const QModelIndex& index) const override {
        return QAbstractTableModel::flags(index) | Qt::ItemIsUserCheckable;
    }

    QVariant data(const QModelIndex& index, int role) const override {
        const int row = index.row(), column = index.column();
        if (role == Qt::DisplayRole) return to_qt(column == 0 ? labels[row] : details.at(row, column - 1));
        if (role == Qt::DecorationRole) return pictures().at(cell_pictures.at(row, column, picture_of(row, column)));
        if (role == Qt::TextAlignmentRole && column > 0) return alignment_of(column);
        if (const auto shade = colours.at(row, column); shade && role == Qt::BackgroundRole) return to_qt(*shade);
        return column == 0 ? state_data(states[row], role, options) : QVariant();
    }
    bool setData(const QModelIndex& index, const QVariant& value, int role) override {
        if (role != Qt::CheckStateRole) return false;
        states[index.row()].checked = value.toInt() == Qt::Checked;
        Q_EMIT dataChanged(index, index);
        return true;
    }
    QVariant headerData(int section, Qt::Orientation along, int role) const override {
        if (along != Qt::Horizontal || section < 0 || section >= columnCount()) return {};
        const view_column& column = columns[section];
        constexpr std::u32string_view arrows[] = {U"", U" ▴", U" ▾"};
        if (role == Qt::DisplayRole) return to_qt(column.title) + to_qt(arrows[int(column.sorted)]);
        if (role == Qt::DecorationRole && column.picture) return QPixmap::fromImage(to_qt(column.picture));
        return role == Qt::TextAlignmentRole ? alignment_of(section) : QVariant();
    }

  private:
    std::vector<view_column> columns{1};

    int picture_of(int row, int column) const {
        return column == 0 && std::size_t(row) < item_pictures.size() ? item_pictures[row] : no_picture;
    }
    QVariant alignment_of(int column) const { return int(to_qt(columns[column].across) | Qt::AlignVCenter); }
};

class report_view final : public row_view<QTreeView> {
  public:
    report_view(QWidget* parent, const item_table& table) : row_view(parent, table.options), table(table) {
        setRootIsDecorated(false);
        header()->setStretchLastSection(false);
        header()->setSectionsMovable(false);
        header()->setMinimumSectionSize(0);
        header()->setDefaultSectionSize(list_view_control::usual_width);
    }
    using row_view::sizeHintForColumn;

  private:
    const item_table& table;

    void drawRow(QPainter* on, const QStyleOptionViewItem& row, const QModelIndex& index) const override {
        row_view::drawRow(on, row, index);
        if (!table.options.grid_lines) return;
        on->setPen(palette().window().color().darker(grid_shade));
        on->drawLine(0, row.rect.bottom(), viewport()->width(), row.rect.bottom());
        for (int column = 0; column < table.columnCount(); ++column) {
            const int x = columnViewportPosition(column) + columnWidth(column) - 1;
            on->drawLine(x, row.rect.top(), x, row.rect.bottom());
        }
    }
    static constexpr int grid_shade = 110; // per cent
};

class icon_view final : public item_view<QListView> {
  public:
    icon_view(QWidget* parent, const item_table& table) : item_view(parent, table.options), table(table) {
        setUniformItemSizes(true);
    }

    std::map<int, QPoint> moved;

    void take_options() {
        const list_view_options& wanted = table.options;
        const bool is_free = wanted.layout == list_layout::icons || wanted.layout == list_layout::small_icons;
        setViewMode(is_free ? IconMode : ListMode);
        setMovement(is_free && !wanted.arranged ? Free : Static);
        setDragDropMode(NoDragDrop);
        setFlow(wanted.layout == list_layout::list || wanted.from_the_left ? TopToBottom : LeftToRight);
        setWrapping(true);
        setResizeMode(Adjust);
        setWordWrap(wanted.wrap && wanted.layout == list_layout::icons);
        if (movement() == Static) moved.clear();
        scheduleDelayedItemsLayout();
    }
    void move_item(int item, QPoint in_viewport) {
        executeDelayedItemsLayout();
        if (movement() == Static) return;
        moved[item] = in_viewport + QPoint(horizontalOffset(), verticalOffset());
        setPositionForIndex(moved[item], table.index(item, 0));
    }
    void doItemsLayout() override {
        cells->same_size = cell_size();
        item_view::doItemsLayout();
        for (const auto& [item, corner] : moved) setPositionForIndex(corner, table.index(item, 0));
    }

  private:
    const item_table& table;

    QSize cell_size() const {
        constexpr int margin = 6, icon_letters = 12, longest_label = 60;
        const QSize picture = table.pictures().size();
        const int line = fontMetrics().height(), letter = fontMetrics().averageCharWidth();
        const int box = table.options.check_boxes ? line + margin : 0;
        if (table.options.layout == list_layout::icons)
            return {box + std::max(picture.width() + margin, icon_letters * letter),
                    picture.height() + (wordWrap() ? 2 : 1) * line + margin};
        const auto longest = std::ranges::max_element(table.labels, {}, &std::u32string::size);
        const int label = table.labels.empty() ? 0 : fontMetrics().horizontalAdvance(to_qt(*longest));
        return {box + picture.width() + std::min(label, longest_label * letter) + 4 * margin,
                std::max(picture.height(), line) + margin / 2};
    }
    void initViewItemOption(QStyleOptionViewItem* cell) const override {
        item_view::initViewItemOption(cell);
        if (table.options.layout == list_layout::icons) return;
        cell->decorationPosition = QStyleOptionViewItem::Left;
        cell->displayAlignment = Qt::AlignLeft | Qt::AlignVCenter;
    }
};

class list_view final : public view_of_items<list_view_control, QStackedWidget> {
  public:
    list_view(window_id id, QWidget* parent)
        : view_of_items(id, new QStackedWidget(parent)), table(*new item_table(w)), report(*new report_view(w, table)),
          icons(*new icon_view(w, table)) {
        for (QAbstractItemView* const view : both()) {
            view->setFrameShape(QFrame::NoFrame);
            view->setSelectionBehavior(QAbstractItemView::SelectRows);
            w->addWidget(view);
        }
        report.setModel(&table);
        icons.setModel(&table);
        icons.setSelectionModel(report.selectionModel());
        set_border(border::usual);
    }

    QWidget* typed_into() override { return &shown(); }

    void set_options(const list_view_options& options) override {
        table.options = options;
        icons.take_options();
        report.setHeaderHidden(!options.titles);
        report.header()->setSectionsClickable(options.titles_are_buttons);
        for (QAbstractItemView* const view : both())
            view->setSelectionMode(options.several ? view->ExtendedSelection : view->SingleSelection);
        w->setCurrentWidget(&shown());
        w->setFocusProxy(&shown());
        redraw();
    }
    void set_items(std::vector<std::u32string> labels) override {
        std::vector<int> widths;
        for (int column = 0; column < column_count(); ++column) widths.push_back(column_width(column));
        table.beginResetModel();
        table.labels = std::move(labels);
        table.states.assign(count(), {});
        icons.moved.clear();
        table.endResetModel();
        for (int column = 0; column < column_count(); ++column) set_column_width(column, widths[column]);
    }
    void set_details(view_cells<std::u32string> texts) override { table.details = std::move(texts), redraw(); }
    void set_cell_colours(view_cells<std::optional<colour>> colours) override {
        table.colours = std::move(colours);
        redraw();
    }
    void set_pictures(const std::vector<image>& large, const std::vector<image>& small) override {
        table.large = large;
        table.small = small;
        shown().doItemsLayout();
    }
    void set_item_pictures(std::vector<int> of_items, view_cells<int> of_cells) override {
        table.item_pictures = std::move(of_items);
        table.cell_pictures = std::move(of_cells);
        redraw();
    }

    void set_columns(std::vector<view_column> columns) override {
        if (columns.empty()) columns.emplace_back();
        table.set_columns(std::move(columns));
    }
    int column_count() const override { return table.columnCount(); }
    int column_width(int column) const override { return report.columnWidth(column); }
    void set_column_width(int column, int width) override { report.setColumnWidth(column, width); }
    void fit_column(int column, bool with_title) override {
        const int title = with_title ? report.header()->sectionSizeHint(column) : 0;
        set_column_width(column, std::max(title, report.sizeHintForColumn(column)));
    }

    int count() const override { return table.rowCount(); }
    std::u32string label(int item) const override { return table.labels[item]; }
    void set_label(int item, std::u32string_view text) override { table.labels[item] = text, redraw(); }

    item_state state(int item) const override {
        item_state now = table.states[item];
        now.selected = selection().isSelected(place_of(item));
        now.focused = selection().currentIndex().row() == item;
        return now;
    }
    void set_state(int item, item_state to) override {
        using how = QItemSelectionModel;
        const item_state from = state(item);
        table.states[item] = {.cut = to.cut, .highlighted = to.highlighted, .checked = to.checked};
        if (to.selected && !table.options.several) selection().clearSelection();
        if (to.selected || from.selected)
            selection().select(place_of(item), (to.selected ? how::Select : how::Deselect) | how::Rows);
        if (to.focused != from.focused)
            selection().setCurrentIndex(to.focused ? place_of(item) : QModelIndex(), how::NoUpdate);
        redraw();
    }
    std::vector<int> selected() const override {
        std::vector<int> rows;
        for (const QItemSelectionRange& run : selection().selection())
            for (int row = run.top(); row <= run.bottom(); ++row) rows.push_back(row);
        return rows;
    }
    void select(const std::vector<int>& rows) override {
        QItemSelection runs;
        std::size_t first = table.options.several || rows.empty() ? 0 : rows.size() - 1;
        for (std::size_t last; first < rows.size(); first = last + 1) {
            for (last = first; last + 1 < rows.size() && rows[last + 1] == rows[last] + 1;) ++last;
            runs.select(place_of(rows[first]), table.index(rows[last], column_count() - 1));
        }
        const QSignalBlocker quiet(selection()); // the views would work out a region from every run
        selection().reset();
        selection().select(runs, QItemSelectionModel::Select);
        redraw();
    }

    view_hit hit(point in_window) const override {
        const QPoint on_title = report.header()->mapFrom(w, to_qt(in_window)), at = to_qt(in_window) - origin();
        if (is_report() && table.options.titles && report.header()->rect().contains(on_title))
            return title_hit(on_title.x());
        const QModelIndex index = shown().viewport()->rect().contains(at) ? shown().indexAt(at) : QModelIndex();
        if (!index.isValid()) return {};
        return {is_report() ? report.part_at(index, at) : icons.part_at(index, at), index.row(), index.column()};
    }
    rect label_rect(int item) const override {
        constexpr auto text = QStyle::SE_ItemViewItemText;
        const QRect box = is_report() ? report.part_rect(place_of(item), text) : icons.part_rect(place_of(item), text);
        return from_qt(box.translated(origin()));
    }
    rect item_rect(int item) const override { return from_qt(shown().visualRect(place_of(item)).translated(origin())); }
    void move_item(int item, point corner) override { icons.move_item(item, to_qt(corner) - origin()); }
    image likeness(int item) const override { return from_qt(w->grab(to_qt(item_rect(item))).toImage()); }
    void reveal(int item) override { shown().scrollTo(place_of(item)); }

  private:
    item_table& table; // all three belong to the widget
    report_view& report;
    icon_view& icons;

    bool is_report() const { return table.options.layout == list_layout::report; }
    std::array<QAbstractItemView*, 2> both() const { return {&icons, &report}; }
    QAbstractItemView& shown() const { return *both()[is_report()]; }
    QItemSelectionModel& selection() const { return *report.selectionModel(); }
    QModelIndex place_of(int item) const { return table.index(item, 0); }
    QPoint origin() const { return shown().viewport()->mapTo(w, QPoint()); }
    void redraw() { shown().viewport()->update(); }

    view_hit title_hit(int x) const {
        const QHeaderView& titles = *report.header();
        const int grip = w->style()->pixelMetric(QStyle::PM_HeaderGripMargin), column = titles.logicalIndexAt(x);
        if (column < 0) return {};
        const int inside = x - titles.sectionViewportPosition(column);
        if (inside < grip && column > 0) return {view_part::divider, no_item, column - 1};
        return {inside > titles.sectionSize(column) - grip ? view_part::divider : view_part::title, no_item, column};
    }
};

} // namespace

std::unique_ptr<qt_control> make_list_view(window_id id, QWidget* parent) {
    return std::make_unique<list_view>(id, parent);
}

} // namespace zalvor::qt
