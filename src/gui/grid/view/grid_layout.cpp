// Where the lines of a Grid lie: its rows and columns. A `place` counts them in the order in which they are shown. Once
// row 0 is locked and the others are scrolled by 5, it is at place 5.
#include "gui/classes/codes/grid_codes.h"
#include "gui/fonts/object_fonts.h"
#include "gui/grid/view/grid_view.h"
#include "gui/places/coords.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/items.h"
#include "platform/windows/window.h"

#include <ranges>

namespace zalvor {

namespace {

constexpr int usual_width = 100, row_padding = 8;
constexpr int farthest = 1 << 24; // pixels: sums of sizes stay far from overflowing

int size_in(held sizes, int line, int usual) {
    // A negative entry stands for the usual size. 0 is kept, and makes a line with a grid line of
    // one pixel vanish.
    const int given = sizes ? pock_item_int(sizes.get(), line, default_size) : default_size;
    return given < 0 ? usual : std::min(given, farthest);
}

// A row's height and a column's width count one pixel for the grid line, which may be wider.
int shown_size(int own, int line_width) { return own - 1 + line_width; }

// Either one size serves for all lines, or a table holds where each starts. Sizes 20, 0 and 30
// give the table 0, 20, 20, 50.
line_edges measure_lines(const grid_state& g, grid_axis axis) {
    // A property with a single item applies to all lines alike, so only several items can make
    // them differ.
    const auto differs = [&](prop::code code) { return g.stored(code) && gui_count_of(g.stored(code)) > 1; };
    const bool same_lines = !differs(grid_properties[axis].line_types), is_rows = axis == grid_axis::rows;
    line_edges edges{.count = g.count(axis), .same_size = grid_line_size(g, axis, 0)};
    // Nodes can hide single rows, so a Grid with a tree needs the table even if all its sizes are
    // equal.
    if (edges.same_size > 0 && same_lines && !differs(grid_properties[axis].sizes) && !(is_rows && g.has_nodes))
        return edges;
    const int first_width = grid_line_width(g, axis, 0);
    const held sizes = g.stored(grid_properties[axis].sizes); // nothing here allocates
    // One entry more than there are lines, for the end of the last one.
    edges.table.resize(std::size_t(edges.count) + 1);
    for (int line = 0; line < edges.count; ++line) {
        const int size = is_rows && grid_row_is_hidden(g, line)
                             ? 0
                             : shown_size(size_in(sizes, line, g.default_sizes[axis]),
                                          same_lines ? first_width : grid_line_width(g, axis, line));
        edges.table[line + 1] = edges.table[line] + size;
        if (size == 0 && is_rows) edges.vanished.push_back(line);
    }
    return edges;
}

// The first that ends behind so many pixels, counted from the first place; the count if none does.
int place_at_offset(const grid_state& g, grid_axis axis, std::int64_t offset) {
    const auto places = std::views::iota(0, g.count(axis));
    const auto ends_before = [&](int place) { return grid_place_offset(g, axis, place + 1) <= offset; };
    // A binary search, which works because no size is negative and so the ends never decrease.
    // With sizes 20, 0 and 30, offset 20 gives place 2: lines without size are passed over.
    return int(std::ranges::partition_point(places, ends_before) - places.begin());
}

std::int64_t first_place_pixel(const grid_state& g, grid_axis axis) {
    // Where place 0 would start if the titles did not cover it. With titles of 25 pixels and 100
    // pixels scrolled away, this is -75.
    return grid_cells_start(g, axis) - grid_place_offset(g, axis, g.origin[axis]);
}

shown_line title_band(const grid_state& g, grid_axis axis) { return {title_line, 0, grid_cells_start(g, axis)}; }

} // namespace

// Measured on first use and kept. Only a changed count is noticed here; after a change of sizes,
// line types or hidden rows, grid_refresh has to drop the old edges. The reference is good until
// they are measured again.
const line_edges& grid_line_edges(const grid_state& g, grid_axis axis) {
    if (!g.edges[axis] || g.edges[axis]->count != g.count(axis)) g.edges[axis] = measure_lines(g, axis);
    return *g.edges[axis];
}

// Counts only the lines that are not locked, as if the locked ones were taken out. With rows of 20
// and row 0 locked, row 3 starts at 60 - 20 = 40.
std::int64_t grid_free_offset(const grid_state& g, grid_axis axis, int rank) {
    const line_edges& edges = grid_line_edges(g, axis);
    const int line = grid_free_line(g, axis, rank);
    std::int64_t offset = edges.start_of(line);
    for (const grid_lock lock : g.locks[axis]) offset -= lock.line < line ? edges.size_of(lock.line) : 0;
    return offset;
}

// Adds up the free lines before the place and the locked lines shown before it. The place may
// equal the count, which gives the length of all lines.
std::int64_t grid_place_offset(const grid_state& g, grid_axis axis, int place) {
    std::int64_t offset = grid_free_offset(g, axis, grid_free_places(g, axis, place));
    const line_edges& edges = grid_line_edges(g, axis);
    for (const grid_lock lock : g.locks[axis]) offset += lock.place < place ? edges.size_of(lock.line) : 0;
    return offset;
}

shown_line grid_line_anywhere(const grid_state& g, grid_axis axis, int line) {
    if (line < 0) return title_band(g, axis);
    const std::int64_t start =
        first_place_pixel(g, axis) + grid_place_offset(g, axis, grid_position_of_line(g, axis, line));
    // Half the range of an int leaves room to add the line's size for its end.
    return {line, int(std::clamp<std::int64_t>(start, INT32_MIN / 2, INT32_MAX / 2)), grid_line_size(g, axis, line)};
}

// Behind the last line it returns the count, which is no line. Lines scrolled away under the
// titles are found too, so a caller that wants the titles must first compare with
// grid_cells_start.
int grid_line_at_pixel(const grid_state& g, grid_axis axis, int pixel) {
    const std::int64_t offset = pixel - first_place_pixel(g, axis);
    if (offset < 0) return title_line;
    const int place = place_at_offset(g, axis, offset);
    return place < g.count(axis) ? grid_line_at_position(g, axis, place) : place;
}

int grid_band(const grid_state& g, grid_axis axis) {
    // The titles of rows are by default as wide as a column.
    const int usual = axis == grid_axis::rows ? g.default_sizes.column : g.default_title_height;
    return size_in(g.stored(grid_properties[axis].band), 0, usual);
}

// The rows start below the titles of the columns, and the columns beside those of the rows: hence
// the other axis.
int grid_cells_start(const grid_state& g, grid_axis axis) { return grid_band(g, grid_other(axis)); }

int grid_line_type(const grid_state& g, grid_axis axis, int line) {
    // Stored types count from 1, the result from 0: 3 gives 2. A missing type, 0 or a negative one
    // gives 0.
    return std::max(1, g.stored_int(grid_properties[axis].line_types, line, 1)) - 1;
}

int grid_line_width(const grid_state& g, grid_axis axis, int line) {
    if (line < 0 || !g.stored(prop::grid_line_width)) return 1;
    // The width belongs to the line's type, not to the line. At least 1 keeps shown_size from
    // falling below the own size.
    return std::clamp(g.stored_int(prop::grid_line_width, grid_line_type(g, axis, line), 1), 1, farthest);
}

int grid_own_size(const grid_state& g, grid_axis axis, int line) {
    if (line < 0) return grid_cells_start(g, axis);
    return size_in(g.stored(grid_properties[axis].sizes), line, g.default_sizes[axis]);
}

int grid_line_size(const grid_state& g, grid_axis axis, int line) {
    if (axis == grid_axis::rows && grid_row_is_hidden(g, line)) return 0;
    return shown_size(grid_own_size(g, axis, line), grid_line_width(g, axis, line));
}

// Walks the places from the first scrolled one until the client area is full. Lines without size
// are left out, so neighbours in the result need not be neighbours in the Grid.
shown_lines grid_visible_lines(const grid_state& g, grid_axis axis) {
    const int length = grid_client_length(g, axis), count = g.count(axis);
    shown_lines lines;
    for (int place = g.origin[axis], start = grid_cells_start(g, axis); place < count && start < length;) {
        const int line = grid_line_at_position(g, axis, place), size = grid_line_size(g, axis, line);
        if (size > 0) lines.push_back({line, std::exchange(start, start + size), size});
        // After a line without size, the search jumps over the whole run of them, so a big closed
        // node doesn't cost a step for each hidden row. At least one step on keeps the loop going.
        place = std::max(place + 1, size > 0 ? 0 : place_at_offset(g, axis, grid_place_offset(g, axis, place)));
    }
    // Without clipping, a last line that is cut off is not shown, unless it is the only one. One
    // pixel may stick out: in a length of 100, an end at 101 stays and one at 102 goes.
    if (!g.settings().clip_cells && lines.size() > 1 && lines.back().end() > length + 1) lines.pop_back();
    return lines;
}

by_axis<shown_lines> grid_visible_cells(const grid_state& g) {
    return {grid_visible_lines(g, grid_axis::rows), grid_visible_lines(g, grid_axis::columns)};
}

std::optional<shown_line> grid_find_line(const shown_lines& lines, int line) {
    const auto found = std::ranges::find(lines, line, &shown_line::line);
    return found == lines.end() ? std::nullopt : std::optional(*found);
}

// Without the grid lines at the right and bottom edges, which count in the sizes of the lines.
rect grid_rect_of(const grid_state& g, shown_line row, shown_line column) {
    return {column.start, row.start, column.end() - grid_line_width(g, grid_axis::columns, column.line),
            row.end() - grid_line_width(g, grid_axis::rows, row.line)};
}

// Nothing if the cell is scrolled out of view. Titles, with a negative row or column, don't scroll
// on that axis.
std::optional<rect> grid_visible_rect(const grid_state& g, grid_cell cell) {
    by_axis<std::optional<shown_line>> at;
    for (const grid_axis axis : grid_axes)
        at[axis] = cell[axis] < 0 ? title_band(g, axis) : grid_find_line(grid_visible_lines(g, axis), cell[axis]);
    if (!at.row || !at.column) return {};
    return grid_rect_of(g, *at.row, *at.column);
}

// Unlike grid_visible_rect it also gives cells out of view, with the pixels where they would lie.
// Nothing only for cells beyond the Grid's size.
std::optional<rect> grid_cell_or_title_rect(const grid_state& g, grid_cell cell) {
    if (cell.row >= g.size().row || cell.column >= g.size().column) return {};
    return grid_rect_of(g, grid_line_anywhere(g, grid_axis::rows, cell.row),
                        grid_line_anywhere(g, grid_axis::columns, cell.column));
}

rect grid_control_rect(const grid_state& g, rect cell) {
    // Limits the size to that of the window but keeps the corner, so the rectangle may still reach
    // over the window's edge.
    return cell & rect::at(cell.corner(), os_window_rect(g.window()).size());
}

// Spans from the first to the last line in view that the block covers, with their grid lines.
// Empty if none is in view.
rect grid_block_rect(const grid_state& g, grid_block block) {
    by_axis<int> start, end;
    for (const grid_axis axis : grid_axes) {
        shown_lines lines = grid_visible_lines(g, axis);
        std::erase_if(lines, [&](shown_line shown) { return !block.covers(axis, shown.line); });
        if (lines.empty()) return {};
        start[axis] = lines.front().start, end[axis] = lines.back().end();
    }
    return {start.column, start.row, end.column, end.row};
}

grid_cell grid_cell_position(const grid_state& g, point at) {
    grid_cell cell;
    for (const grid_axis axis : grid_axes) {
        const int pixel = grid_along(axis, at);
        // The titles are tested first, since the lines scrolled away lie under them and would be
        // found instead.
        cell[axis] = pixel < grid_cells_start(g, axis) ? title_line : grid_line_at_pixel(g, axis, pixel);
    }
    return cell;
}

grid_cell grid_cell_from_point(const grid_state& g, point at) {
    grid_cell cell;
    for (const grid_axis axis : grid_axes) {
        const int line = grid_line_at_pixel(g, axis, grid_along(axis, at));
        // Behind the last line this gives -1, where grid_cell_position gives the count. Under the
        // titles it finds the lines scrolled there.
        cell[axis] = line < g.count(axis) ? line : -1;
    }
    return cell;
}

// Rows fit the tallest of the Grid's own font and its cell fonts: 16 pixels give rows of 24.
// Titles follow the own font alone. Edges measured before stay as they were until grid_refresh.
void grid_default_row_height(grid_state& g) {
    const int own = win_font_or_usual(g.object)->metrics().height;
    const held fonts = g.stored(prop::cell_fonts);
    int tallest = own;
    for (int type = 0, count = fonts && fonts->is_nested() ? int(fonts->item_count()) : 1; type < count; ++type)
        tallest = std::max(tallest, grid_cell_font(g, type)->metrics().height);
    g.default_sizes = {tallest + row_padding, gui_dpi_scale_for(g.object, usual_width)};
    g.default_title_height = own + grid_title_padding;
}

void grid_invalidate_block(const grid_state& g, grid_block block) {
    os_invalidate(g.window(), grid_block_rect(g, block));
}

// For changes to the lines themselves. After mere scrolling grid_follow_view is enough, and keeps
// the measured edges.
void grid_refresh(grid_state& g) {
    g.edges = {};
    grid_follow_view(g);
}

// The input and the shapes hold positions of their own, so repainting the window alone would leave
// them where the cells were before.
void grid_follow_view(grid_state& g) {
    grid_update_scroll_bars(g);
    grid_place_input(g);
    grid_place_comments(g);
    grid_refresh_graphics(g);
    os_invalidate(g.window());
}

} // namespace zalvor
