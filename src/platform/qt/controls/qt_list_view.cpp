// Two of Qt's views on one model and one selection: one for the report, one for all other layouts.
#include "platform/qt/controls/qt_item_view.h"
#include "platform/qt/drawing/qt_look.h"

#include <QHeaderView>
#include <QListView>
#include <QScrollBar>
#include <QStackedWidget>
#include <QTimer>

#include <map>
#include <unordered_map>

namespace zalvor::qt {

namespace {

// A row of the model is an item, or the header or footer of a group.
struct shown_row {
    // Without an item this is a heading: is_footer tells which end of the group it belongs to. In
    // an ungrouped table the group stays 0.
    int item = no_item, group = 0;
    bool is_footer = false;
};

// Model rows are what shows, not item numbers, so go through rows and place_of to get from one to
// the other. What changes the rows, such as labels or groups, must happen inside
// list_view::change_rows. Texts, colours and pictures are fetched while painting, so for those a
// redraw is enough.
class item_table final : public QAbstractTableModel {
  public:
    using QAbstractTableModel::beginResetModel, QAbstractTableModel::endResetModel;
    using QAbstractTableModel::QAbstractTableModel;

    // The views and their cell painters hold references to this object, so new options are
    // assigned into it.
    list_view_options options;
    std::vector<std::u32string> labels;
    std::vector<item_state> states; // `selected` is kept in step with Qt's selection, which is slow
    view_cells<std::u32string> details;
    std::unordered_map<int, std::vector<std::u32string>> item_details; // these go first
    view_cells<std::optional<colour>> colours;
    view_cells<int> cell_pictures;
    std::vector<int> item_pictures;
    picture_list large, small;
    std::vector<item_group> groups;
    group_look look;
    std::vector<shown_row> rows;
    bool has_state_pictures = false;

    bool has_boxes() const { return options.check_boxes || has_state_pictures; }
    // The list layout ignores groups, so there items show in their own order, those of hidden or
    // collapsed groups included.
    bool is_grouped() const { return !groups.empty() && options.layout != list_layout::list; }
    QModelIndex place_of(int item) const { return index(rows_of_items[item], 0); } // invalid: it doesn't show

    // Builds the rows and then the way back from item to row. Take 3 items and one group with a
    // header and items 2 and 0: the rows are header, 2, 0, and rows_of_items becomes 2, -1, 1. The
    // -1 marks an item that does not show. Group items must be valid item numbers, since they
    // index that vector.
    void lay_out_rows() {
        rows.clear();
        if (is_grouped())
            for (int group = 0; group < int(groups.size()); ++group) add_rows_of(group);
        else
            for (int item = 0; item < int(labels.size()); ++item) rows.push_back({item});
        rows_of_items.assign(labels.size(), -1);
        for (int row = 0; row < rowCount(); ++row)
            if (rows[row].item != no_item) rows_of_items[rows[row].item] = row;
    }
    // Copies a change of Qt's selection into the states, touching just the rows that changed. A
    // run that starts past column 0 is skipped, because the first cell speaks for its row;
    // headings have no state to set.
    void note_selection(const QItemSelection& runs, bool selected) {
        for (const QItemSelectionRange& run : runs)
            for (int row = run.top(); run.left() == 0 && row <= run.bottom(); ++row)
                if (rows[row].item != no_item) states[rows[row].item].selected = selected;
    }
    // Frames each stretch of rows that share a group. Must be called from a paint event of the
    // view, since it paints on its viewport, and after the view's own painting, or the rows would
    // cover the lines.
    void draw_group_borders(const QAbstractItemView& view) const {
        if (!is_grouped() || look.border_widths == decltype(look.border_widths){}) return;
        QPainter on(view.viewport());
        for (auto first = rows.begin(), end = first; first != rows.end(); first = end) {
            // The search relies on rows being in ascending order of group, as lay_out_rows leaves
            // them. Groups 0, 0, 0, 2, 2 give one box for rows 0 to 2 and one for rows 3 to 4.
            end = std::ranges::upper_bound(first, rows.end(), first->group, {}, &shown_row::group);
            const int top = view.visualRect(index(int(first - rows.begin()), 0)).top();
            // QRect's bottom is the last pixel inside, while the box wants the edge just past it.
            const int bottom = view.visualRect(index(int(end - rows.begin()) - 1, 0)).bottom() + 1;
            draw_border(on, {0, top, view.viewport()->width(), bottom});
        }
    }

    const picture_list& pictures() const {
        return options.layout == list_layout::icons || options.layout == list_layout::tiles ? large : small;
    }

    // Columns come and go at the end only, so that the header keeps the widths of those that stay:
    // from 3 to 5 inserts 3 and 4, from 5 to 3 removes 3 and 4. Qt needs the begin call before the
    // vector changes and the end call after it. At least one column must be given.
    void set_columns(std::vector<view_column> given) {
        const int before = columnCount(), now = int(given.size());
        if (now > before) beginInsertColumns({}, before, now - 1);
        if (now < before) beginRemoveColumns({}, now, before - 1);
        columns = std::move(given);
        if (now > before) endInsertColumns();
        if (now < before) endRemoveColumns();
        Q_EMIT headerDataChanged(Qt::Horizontal, 0, now - 1);
    }

    // A tree view asks rows for their children too; answering with anything but 0 would nest the
    // table inside itself.
    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(rows.size()); }
    int columnCount(const QModelIndex& = {}) const override { return int(columns.size()); }
    Qt::ItemFlags flags(const QModelIndex& index) const override {
        // No flags at all makes a heading unselectable, and is_heading goes by it.
        if (!index.isValid() || rows[index.row()].item == no_item) return Qt::NoItemFlags;
        // With state pictures alone the box is drawn, but Qt does not toggle it on a click.
        return QAbstractTableModel::flags(index).setFlag(Qt::ItemIsUserCheckable, options.check_boxes);
    }

    QVariant data(const QModelIndex& index, int role) const override {
        if (!index.isValid()) return {};
        const int row = rows[index.row()].item, column = index.column();
        // The text of a heading sits in column 0, which the report stretches across the row.
        if (row == no_item) return column == 0 ? heading_data(rows[index.row()], role) : QVariant();
        // Column 0 is the label, so the details count from column 1: column 3 shows detail 2.
        if (role == Qt::DisplayRole) return to_qt(column == 0 ? labels[row] : detail_at(row, column - 1));
        if (role == Qt::DecorationRole) return pictures().at(cell_pictures.at(row, column, picture_of(row, column)));
        if (role == Qt::TextAlignmentRole && column > 0) return alignment_of(column);
        // Asked before state_data, so a cell's own colour wins over the grey of a highlighted
        // item.
        if (const auto shade = colours.at(row, column); shade && role == Qt::BackgroundRole) return to_qt(*shade);
        return column == 0 ? state_data(states[row], role, has_boxes()) : QVariant();
    }
    // Qt comes here when the user clicks a check box. The row must hold an item; headings are not
    // checkable, so Qt does not ask for them.
    bool setData(const QModelIndex& index, const QVariant& value, int role) override {
        if (role != Qt::CheckStateRole) return false;
        states[rows[index.row()].item].checked = value.toInt() == Qt::Checked;
        Q_EMIT dataChanged(index, index);
        return true;
    }
    QVariant headerData(int section, Qt::Orientation along, int role) const override {
        if (along != Qt::Horizontal || section < 0 || section >= columnCount()) return {};
        const view_column& column = columns[section];
        // The sort state is used as an index here, so its values must keep to this order:
        // unsorted, up, down.
        constexpr std::u32string_view arrows[] = {U"", U" ▴", U" ▾"};
        if (role == Qt::DisplayRole) return to_qt(column.title) + to_qt(arrows[int(column.sorted)]);
        if (role == Qt::DecorationRole && column.picture) return QPixmap::fromImage(to_qt(column.picture));
        return role == Qt::TextAlignmentRole ? alignment_of(section) : QVariant();
    }

  private:
    // One column from the start, so that labels have a place before columns are set.
    std::vector<view_column> columns{1};
    // The reverse of rows: the row of an item, or -1. It is valid only after lay_out_rows.
    std::vector<int> rows_of_items;

    // A hidden or empty group leaves no trace, while a collapsed one keeps just its header, if it
    // has one. Items and footer go in after that check.
    void add_rows_of(int number) {
        const item_group& group = groups[number];
        if (group.hidden || group.items.empty()) return;
        if (group.has_header) rows.push_back({no_item, number});
        if (group.collapsed) return;
        for (const int item : group.items) rows.push_back({item, number});
        if (!group.footer.empty()) rows.push_back({no_item, number, true});
    }
    QVariant heading_data(shown_row row, int role) const {
        const item_group& group = groups[row.group];
        if (role == Qt::DisplayRole) return to_qt(row.is_footer ? group.footer : group.header);
        if (role == Qt::TextAlignmentRole)
            return int(to_qt(row.is_footer ? group.footer_across : group.header_across) | Qt::AlignVCenter);
        // The flag is the index: 0 for the header's colour, 1 for the footer's.
        if (role == Qt::ForegroundRole)
            return look.texts[row.is_footer] ? to_qt(*look.texts[row.is_footer]) : QColor(Qt::darkBlue);
        return {};
    }
    // The strips must stay in the order left, top, right, bottom, which look.borders shares. They
    // overlap at the corners, where the later strip wins. A side without a colour is left as the
    // rows drew it.
    void draw_border(QPainter& on, rect box) const {
        const auto [left, top, right, bottom] = look.border_widths;
        const rect inner = box.shrunk({left, top, right, bottom});
        const rect sides[] = {{box.left, box.top, inner.left, box.bottom},
                              {box.left, box.top, box.right, inner.top},
                              {inner.right, box.top, box.right, box.bottom},
                              {box.left, inner.bottom, box.right, box.bottom}};
        for (std::size_t side = 0; side < std::size(sides); ++side)
            if (look.borders[side]) on.fillRect(to_qt(sides[side]), to_qt(*look.borders[side]));
    }

    int picture_of(int row, int column) const {
        // The vector may be shorter than the list of items; those past its end have no picture.
        return column == 0 && std::size_t(row) < item_pictures.size() ? item_pictures[row] : no_picture;
    }
    // An item's own texts replace its whole row of details. If it has one text and the second is
    // asked for, the answer is empty, not what details holds there.
    std::u32string detail_at(int row, int column) const {
        const auto own = item_details.find(row);
        if (own == item_details.end()) return details.at(row, column);
        return column < int(own->second.size()) ? own->second[column] : std::u32string();
    }
    QVariant alignment_of(int column) const { return int(to_qt(columns[column].across) | Qt::AlignVCenter); }
};

class report_view final : public row_view<QTreeView> {
  public:
    report_view(QWidget* parent, const item_table& table) : row_view(parent, table.options), table(table) {
        setRootIsDecorated(false);
        header()->setStretchLastSection(false);
        header()->setSectionsMovable(false);
        // Lets a column be narrowed until it is gone.
        header()->setMinimumSectionSize(0);
        header()->setDefaultSectionSize(on_this_screen(list_view_control::usual_width));
    }
    using row_view::sizeHintForColumn;

  private:
    const item_table& table;

    void paintEvent(QPaintEvent* event) override { row_view::paintEvent(event), table.draw_group_borders(*this); }
    // The lines come after the row, or its background would cover them. Positions come from the
    // view, so they follow scrolling and columns that were moved.
    void drawRow(QPainter* on, const QStyleOptionViewItem& row, const QModelIndex& index) const override {
        row_view::drawRow(on, row, index);
        if (!table.options.grid_lines || is_heading(index)) return;
        on->setPen(palette().window().color().darker(grid_shade));
        on->drawLine(0, row.rect.bottom(), viewport()->width(), row.rect.bottom());
        for (int column = 0; column < table.columnCount(); ++column) {
            // The last pixel of the column: one that starts at 100 and is 50 wide gets its line at
            // 149.
            const int x = columnViewportPosition(column) + columnWidth(column) - 1;
            on->drawLine(x, row.rect.top(), x, row.rect.bottom());
        }
    }
    static constexpr int grid_shade = 110; // per cent
};

// Draws the layouts other than the report. Its items share one size, worked out before each
// layout; with groups, the headings differ from it and take a line each.
class icon_view final : public item_view<QListView> {
  public:
    icon_view(QWidget* parent, const item_table& table) : item_view(parent, table.options), table(table) {}

    using item_view::scheduleDelayedItemsLayout;

    // Where items were put by hand, by item number. The corners are relative to the contents, not
    // the viewport, so scrolling does not change them.
    std::map<int, QPoint> moved;

    // Must run again after the options or the grouping change, since both decide how the view
    // flows and whether items can be moved.
    void take_options() {
        const list_view_options& wanted = table.options;
        const bool is_free = wanted.layout == list_layout::icons || wanted.layout == list_layout::small_icons;
        setViewMode(is_free ? IconMode : ListMode);
        // Free movement is also what makes Qt accept setPositionForIndex. With groups it stays
        // off, because the headings need lines of their own.
        setMovement(is_free && !wanted.arranged && !table.is_grouped() ? Free : Static);
        setUniformItemSizes(!table.is_grouped());
        // Changing the view mode and the movement can turn Qt's own dragging on, so this has to
        // follow both.
        setDragDropMode(NoDragDrop);
        setFlow(wanted.layout == list_layout::list || (wanted.from_the_left && !table.is_grouped()) ? TopToBottom
                                                                                                    : LeftToRight);
        setWrapping(true);
        setResizeMode(Adjust);
        setWordWrap(wanted.wrap && wanted.layout == list_layout::icons);
        // Otherwise the old places would come back as soon as free movement did.
        if (movement() == Static) moved.clear();
        scheduleDelayedItemsLayout();
    }
    void move_item(int item, QPoint in_viewport) {
        // A layout still waiting would change the offsets used below.
        executeDelayedItemsLayout();
        if (movement() == Static) return;
        // From viewport to contents: when scrolled down by 200, a drop at 30, 40 is kept as 30,
        // 240.
        moved[item] = in_viewport + QPoint(horizontalOffset(), verticalOffset());
        // Item and row number agree here, because items move freely only when there are no groups.
        setPositionForIndex(moved[item], table.index(item, 0));
    }
    // The cell size must be known before Qt lays out, since the painter's sizeHint hands it out.
    // Qt then places the items afresh, so the ones moved by hand are put back last.
    void doItemsLayout() override {
        cells->same_size = cell_size();
        item_view::doItemsLayout();
        for (const auto& [item, corner] : moved) setPositionForIndex(corner, table.index(item, 0));
    }

  private:
    const item_table& table;

    void paintEvent(QPaintEvent* event) override { item_view::paintEvent(event), table.draw_group_borders(*this); }

    QSize cell_size() const {
        constexpr int margin = 6, icon_letters = 12, longest_label = 60;
        const QSize picture = table.pictures().size();
        const int line = fontMetrics().height(), letter = fontMetrics().averageCharWidth();
        const int box = table.has_boxes() ? line + margin : 0;
        if (table.options.layout == list_layout::icons)
            return {box + std::max(picture.width() + margin, icon_letters * letter),
                    picture.height() + (wordWrap() ? 2 : 1) * line + margin / 2};
        // Picked by number of characters, so that a single label has to be measured however many
        // items there are.
        const auto longest = std::ranges::max_element(table.labels, {}, &std::u32string::size);
        const int label = table.labels.empty() ? 0 : fontMetrics().horizontalAdvance(to_qt(*longest));
        // A very long label is capped at 60 average letters. With a picture 16 wide, a label of
        // 100 and no boxes, the cell is 16 + 100 + 24 = 140 wide.
        return {box + picture.width() + std::min(label, longest_label * letter) + 4 * margin,
                std::max(picture.height(), line) + margin / 2};
    }
    void initViewItemOption(QStyleOptionViewItem* cell) const override {
        item_view::initViewItemOption(cell);
        // Small icons use Qt's icon mode too, which puts the picture on top. Moving it back to the
        // left also keeps the painter from centring the label.
        if (table.options.layout == list_layout::icons) return;
        cell->decorationPosition = QStyleOptionViewItem::Left;
        cell->displayAlignment = Qt::AlignLeft | Qt::AlignVCenter;
    }
};

// Keeps the states as the true record of what is selected and Qt's selection as their image. What
// the user selects reaches the states through selectionChanged; what the program selects is
// written to the states first and carried over by show_selection with signals blocked. The two
// views share a model and a selection, so switching layouts has nothing to copy.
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
        // Only after setModel, which gives a view a selection model of its own and would undo the
        // sharing.
        icons.setSelectionModel(report.selectionModel());
        QObject::connect(&selection(), &QItemSelectionModel::selectionChanged, &table,
                         [&items = table](const QItemSelection& added, const QItemSelection& dropped) {
                             items.note_selection(dropped, false);
                             items.note_selection(added, true);
                         });
        // The timer has no delay, so it fires once the event loop is free again, and a burst of
        // set_state calls ends in one update.
        QObject::connect(&soon, &QTimer::timeout, w, [this] { show_selection(); });
        QObject::connect(&scrolled, &QTimer::timeout, w, [this, id] {
            // The timer would repeat otherwise. Many scroll steps before it fires lead to one
            // message.
            scrolled.stop();
            post(id, msg::other_items_in_view{id});
        });
        for (QAbstractItemView* const view : both())
            for (QScrollBar* const bar : {view->verticalScrollBar(), view->horizontalScrollBar()}) {
                QObject::connect(bar, &QScrollBar::valueChanged, &scrolled, [this] { scrolled.start(); });
                // New rows or another size can change what is in view without moving the bar.
                QObject::connect(bar, &QScrollBar::rangeChanged, &scrolled, [this] { scrolled.start(); });
            }
        set_border(border::usual);
    }

    QWidget* typed_into() override { // asked before any input is played
        // Qt works out the effect of a key or click from its own selection, so waiting states must
        // reach it first.
        if (soon.isActive()) show_selection();
        return &shown();
    }

    void set_options(const list_view_options& options) override {
        table.options = options;
        // Grouping depends on the layout, so the rows may differ under the new options even though
        // no item changed. Without groups the rows stay as they are, and the costly reset is
        // spared.
        if (!table.groups.empty()) change_rows([] {});
        icons.take_options();
        report.setHeaderHidden(!options.titles);
        report.header()->setSectionsClickable(options.titles_are_buttons);
        report.header()->setSectionsMovable(options.columns_move);
        for (QAbstractItemView* const view : both())
            view->setSelectionMode(options.several ? view->ExtendedSelection : view->SingleSelection);
        w->setCurrentWidget(&shown());
        w->setFocusProxy(&shown());
        redraw();
    }
    void set_items(std::vector<std::u32string> labels) override {
        change_rows([&] {
            table.labels = std::move(labels);
            table.item_details.clear();
            // count() reads the labels, so they must be in place by now. States, groups, item
            // details and moved places go by item number and would not fit the new items.
            table.states.assign(count(), {});
            table.groups.clear();
            icons.moved.clear();
        });
    }
    void set_groups(std::vector<item_group> groups) override {
        // With no groups before or after, the rows cannot change, so no reset is needed.
        if (!groups.empty() || !table.groups.empty()) change_rows([&] { table.groups = std::move(groups); });
    }
    void set_group_look(const group_look& look) override { table.look = look, redraw(); }
    void set_details(view_cells<std::u32string> texts) override { table.details = std::move(texts), redraw(); }
    void set_item_details(int item, std::vector<std::u32string> texts) override {
        table.item_details[item] = std::move(texts);
        redraw();
    }
    std::vector<int> items_in_view() const override {
        std::vector<int> items;
        const QRect area = shown().viewport()->rect();
        // Rows of the report run downwards, so the search can begin at the top one and stop at the
        // first below the area. In the other layouts items may lie anywhere, so it looks at each
        // row.
        const QModelIndex top = is_report() ? report.indexAt({0, 0}) : table.index(0, 0);
        for (int row = top.isValid() ? top.row() : 0; row < table.rowCount(); ++row) {
            const QRect place = shown().visualRect(table.index(row, 0));
            if (is_report() && place.top() > area.bottom()) break;
            if (table.rows[row].item != no_item && place.top() <= area.bottom() && place.bottom() >= area.top())
                items.push_back(table.rows[row].item);
        }
        return items;
    }
    void set_cell_colours(view_cells<std::optional<colour>> colours) override {
        table.colours = std::move(colours);
        redraw();
    }
    void set_pictures(const std::vector<image>& large, const std::vector<image>& small) override {
        table.large = large;
        table.small = small;
        // Report rows have no common size set, so the painter needs this to leave room for the
        // picture.
        report.cells->least_height = table.small.size().height();
        shown().doItemsLayout();
    }
    void set_state_pictures(const std::vector<image>& pictures) override {
        report.cells->state_pictures = icons.cells->state_pictures = pictures;
        table.has_state_pictures = !pictures.empty();
    }
    void set_item_pictures(std::vector<int> of_items, view_cells<int> of_cells) override {
        table.item_pictures = std::move(of_items);
        table.cell_pictures = std::move(of_cells);
        redraw();
    }

    void set_columns(std::vector<view_column> columns) override {
        // Labels live in column 0, so there has to be one.
        if (columns.empty()) columns.emplace_back();
        table.set_columns(std::move(columns));
        // Selected runs reach to the last column, so they are built again when the number of
        // columns may have changed.
        show_selection();
    }
    int column_count() const override { return table.columnCount(); }
    int column_width(int column) const override { return report.columnWidth(column); }
    void set_column_width(int column, int width) override { report.setColumnWidth(column, width); }
    void fit_column(int column, bool with_title) override {
        const int title = with_title ? report.header()->sectionSizeHint(column) : 0;
        set_column_width(column, std::max(title, report.sizeHintForColumn(column)));
    }

    std::vector<int> column_order() const override {
        std::vector<int> columns;
        for (int place = 0; place < column_count(); ++place) columns.push_back(report.header()->logicalIndex(place));
        return columns;
    }
    // Settles places from the left, so a move does not disturb those already done. From 0, 1, 2 to
    // 2, 0, 1 takes one move, of column 2 to place 0. A column that is unknown or already settled
    // lies before the current place and is left alone.
    void set_column_order(const std::vector<int>& columns) override {
        QHeaderView& titles = *report.header();
        for (int place = 0; place < int(columns.size()); ++place)
            if (const int now = titles.visualIndex(columns[place]); now >= place) titles.moveSection(now, place);
    }

    int count() const override { return int(table.labels.size()); }
    int current() const override {
        const QModelIndex at = selection().currentIndex();
        // The current index is a row, so it has to be translated. A heading gives no_item.
        return at.isValid() ? table.rows[at.row()].item : no_item;
    }
    void set_current(int item) override {
        // Signals are blocked, so the view neither scrolls to the new current item nor repaints by
        // itself.
        const QSignalBlocker quiet(selection());
        selection().setCurrentIndex(place_of(item), QItemSelectionModel::NoUpdate);
        redraw();
    }
    const std::u32string& label(int item) const override { return table.labels[item]; }
    void set_label(int item, std::u32string_view text) override {
        table.labels[item] = text;
        redraw();
        const bool same_cells = is_report() || table.options.layout == list_layout::icons;
        if (!same_cells) icons.scheduleDelayedItemsLayout(); // they are as wide as the longest label
    }

    item_state state(int item) const override {
        item_state now = table.states[item];
        // Focus is not stored but read from Qt. The first check matters: with no current index, an
        // item that does not show would match it, as both rows are -1.
        now.focused = place_of(item).isValid() && selection().currentIndex().row() == place_of(item).row();
        return now;
    }
    void set_state(int item, item_state to) override {
        const item_state from = state(item);
        // In single selection the others are cleared first, before this item's state is written
        // below.
        if (to.selected && !from.selected && !table.options.several) select({});
        // Focus is left out, because state() reads it from Qt.
        table.states[item] = {
            .selected = to.selected, .cut = to.cut, .highlighted = to.highlighted, .checked = to.checked};
        if (to.selected != from.selected) soon.start();
        if (to.focused != from.focused)
            selection().setCurrentIndex(to.focused ? place_of(item) : QModelIndex(), QItemSelectionModel::NoUpdate);
        redraw();
    }
    // Goes by the states, so the answer is right even while Qt's selection lags behind, and it
    // includes items of collapsed groups. The numbers ascend.
    std::vector<int> selected() const override {
        std::vector<int> items;
        for (int item = 0; item < count(); ++item)
            if (table.states[item].selected) items.push_back(item);
        return items;
    }
    void select(const std::vector<int>& items) override {
        for (item_state& state : table.states) state.selected = false;
        // In single selection the last one given wins: of 3 and 5, just 5 is selected.
        for (const int item : items) table.states[item].selected = table.options.several || item == items.back();
        show_selection();
    }

    // Titles are tried first, then the viewport of the view that shows. The viewport check keeps a
    // point over a scroll bar from being taken for an item. A footer still names its group, though
    // its part is nothing.
    view_hit hit(point in_window) const override {
        const QPoint on_title = report.header()->mapFrom(w, to_qt(in_window)), at = to_qt(in_window) - origin();
        if (is_report() && table.options.titles && report.header()->rect().contains(on_title))
            return title_hit(on_title.x());
        const QModelIndex index = shown().viewport()->rect().contains(at) ? shown().indexAt(at) : QModelIndex();
        if (!index.isValid()) return {};
        const shown_row row = table.rows[index.row()];
        if (row.item == no_item)
            return {.part = row.is_footer ? view_part::nothing : view_part::heading, .group = row.group};
        return {is_report() ? report.part_at(index, at) : icons.part_at(index, at), row.item, index.column()};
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
    QTimer scrolled; // runs until others have been told
    QTimer soon;     // runs while Qt's selection is behind the states: each change to it costs as much as all

    bool is_report() const { return table.options.layout == list_layout::report; }
    // The order matters: shown() uses is_report() as the index, so the report must come second.
    std::array<QAbstractItemView*, 2> both() const { return {&icons, &report}; }
    QAbstractItemView& shown() const { return *both()[is_report()]; }
    QItemSelectionModel& selection() const { return *report.selectionModel(); }
    QModelIndex place_of(int item) const { return table.place_of(item); }
    QPoint origin() const { return shown().viewport()->mapTo(w, QPoint()); }
    void redraw() { shown().viewport()->update(); }

    // Qt forgets widths and selection when its model is reset.
    void change_rows(const std::function<void()>& change) {
        // The change may alter rows but not the number of columns, since widths are put back by
        // number. Qt empties its selection on a reset without a signal, so the states keep what
        // was selected and show_selection can restore it at the end.
        std::vector<int> widths;
        for (int column = 0; column < column_count(); ++column) widths.push_back(column_width(column));
        table.beginResetModel();
        change();
        table.lay_out_rows();
        table.endResetModel();
        for (int column = 0; column < column_count(); ++column) set_column_width(column, widths[column]);
        // Spans are lost in the reset as well and depend on the new rows, so they are set anew.
        for (int row = 0; row < table.rowCount(); ++row)
            if (table.rows[row].item == no_item) report.setFirstColumnSpanned(row, {}, true);
        // Groups may have come or gone, and flow and movement depend on that.
        icons.take_options();
        show_selection();
    }

    // Rebuilds Qt's selection from the states in one go. Selected neighbours are joined, so rows
    // 2, 3, 4 and 7 give the runs 2 to 4 and 7 to 7; a heading between items breaks a run.
    void show_selection() {
        // Any update still waiting is done by this one.
        soon.stop();
        const auto is_selected = [&](int row) {
            return row < table.rowCount() && table.rows[row].item != no_item &&
                   table.states[table.rows[row].item].selected;
        };
        QItemSelection runs;
        for (int row = 0; row < table.rowCount(); ++row) {
            if (!is_selected(row)) continue;
            const int first = row;
            while (is_selected(row + 1)) ++row;
            runs.select(table.index(first, 0), table.index(row, column_count() - 1));
        }
        const QSignalBlocker quiet(selection()); // the views would work out a region from every run
        // reset() drops the current index too, so it is kept here and put back before the runs are
        // selected.
        const QModelIndex current = selection().currentIndex();
        selection().reset();
        selection().setCurrentIndex(current, QItemSelectionModel::NoUpdate);
        selection().select(runs, QItemSelectionModel::Select);
        // With signals blocked, the view has not heard that anything changed.
        redraw();
    }

    // A divider can be grasped from both sides and belongs to the column on its left. With a grip
    // of 4 and unmoved columns 100 wide, 97 and 102 both hit the divider of column 0, and 50 hits
    // its title. The outer left edge is no divider, so 2 is still title.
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
