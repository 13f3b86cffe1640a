/*
 * Converts positions on a Grid between cell units and pixels, and places and paints the shapes
 * among its children. Both conversions find the line nearest to the position and measure from that
 * line's start, so they hold beyond the cells too. They read the scrolled layout at each call, so
 * a result is stale once the Grid scrolls. Painting is done one layer at a time, within the cells'
 * rectangle that the caller gives.
 */
#include "gui/grid/view/grid_graphics.h"

#include "gui/grid/view/grid_view.h"
#include "gui/objects/object_tree.h"
#include "gui/places/places.h"

namespace zalvor {

namespace {

grid_axis axis_of(direction along) { return along == direction::vertical ? grid_axis::rows : grid_axis::columns; }

std::vector<object_number> shapes_of(const grid_state& g) {
    std::vector<object_number> shapes = gui_children(g.object);
    std::erase_if(shapes, [](object_number child) { return !gfx_is_shape(child); });
    return shapes;
}

// Beyond the first and the last line, parts of them go on.
shown_line nearest_line(const grid_state& g, grid_axis axis, double line) {
    // Clamped before the cast, so a huge number can't overflow the int. Of 10 rows, 12.5 gives row
    // 9, and the caller adds the other 3.5 as row heights.
    return grid_line_anywhere(g, axis, int(std::clamp<double>(line, 0, std::max(0, g.count(axis) - 1))));
}

} // namespace

rect grid_client_rect(object_number grid) {
    const grid_state& g = *grid_state_of(grid);
    by_axis<int> start, end;
    for (const grid_axis axis : grid_axes) {
        const auto at = [&](int place) { return grid_line_anywhere(g, axis, grid_line_at_position(g, axis, place)); };
        start[axis] = at(0).start;
        // Without lines there is no last place to ask for, and the block is empty.
        end[axis] = g.count(axis) == 0 ? start[axis] : at(g.count(axis) - 1).end();
    }
    return {start.column, start.row, end.column, end.row};
}

// A whole number in Cell units stands for the pixel before the cell, the last one of the grid line there.
static double grid_cell_to_pixel(object_number grid, direction along, double cell) {
    const shown_line line = nearest_line(*grid_state_of(grid), axis_of(along), cell);
    return line.start - 1 + line.size * (cell - line.line);
}

static double grid_pixel_to_cell(object_number grid, direction along, double pixel) {
    const grid_state& g = *grid_state_of(grid);
    const int whole = int(std::clamp<double>(pixel + 1, INT32_MIN / 2, INT32_MAX / 2));
    const shown_line line = nearest_line(g, axis_of(along), grid_line_at_pixel(g, axis_of(along), whole));
    // A hidden row has size 0, which must not become the divisor.
    return line.line + (pixel + 1 - line.start) / std::max(1, line.size);
}

std::optional<double> grid_cell_place(const cell_query& query) {
    const auto convert = query.wanted == query.to_pixel ? grid_cell_to_pixel : grid_pixel_to_cell;
    return convert(query.grid, query.along, query.at);
}

void grid_refresh_graphics(const grid_state& g) {
    // The sizes passed are empty: this also runs after mere scrolling, when shapes must move
    // though the Grid kept its size.
    for (const object_number shape : shapes_of(g))
        gui_run_routine(shape, &class_routines::parent_resized, extent{}, extent{});
}

void grid_paint_graphics(const grid_state& g, canvas& on, rect cells, int layer) {
    for (const object_number shape : shapes_of(g)) {
        const gui_settings& of = pock_object_record(shape).settings;
        if (!of.visible || of.on_top != layer || (gfx_object_box(shape) & cells).empty()) continue;
        on.save();
        on.clip(cells);
        gui_run_routine(shape, &class_routines::draw, on);
        on.restore();
    }
}

} // namespace zalvor
