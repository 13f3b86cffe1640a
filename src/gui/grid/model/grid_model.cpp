// A Grid's cells, and the upkeep of all that has to have the shape of Values.
#include "gui/grid/model/grid_model.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/input/input_messages.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

bool is_inside(grid_cell cell, grid_cell shape) {
    return cell.row >= 0 && cell.column >= 0 && cell.row < shape.row && cell.column < shape.column;
}

// The row is widened before the product, which could overflow an int in a big matrix.
word position_in(grid_cell shape, grid_cell cell) { return word(cell.row) * shape.column + cell.column; }

// An absent matrix has no cell inside it, so it gives the fallback just as a cell out of range
// does.
int matrix_item(held matrix, grid_cell cell, int otherwise) {
    const grid_cell shape = grid_shape_of(matrix);
    return is_inside(cell, shape) ? pock_item_int(matrix.get(), position_in(shape, cell), otherwise) : otherwise;
}

// None or one item is left alone, since it speaks for all lines. A longer vector is cut or filled
// up: 3 items for 5 lines get two of fill.
void fit_vector(grid_state& g, prop::code code, word count, int fill) {
    const held vector = g.stored(code);
    if (vector.empty() || gui_count_of(vector) <= 1 || gui_count_of(vector) == count) return;
    std::vector<int> items = grid_ints_of(vector);
    items.resize(count, fill);
    g.keep(code, grid_int_vector(items));
}

} // namespace

int grid_state::stored_int(prop::code code, word index, int otherwise) const {
    const held array = stored(code);
    return array ? pock_item_int(array.get(), index, otherwise) : otherwise;
}

// Takes over owned. It can be const because the value goes to the object and not into this state.
void grid_state::keep(prop::code code, held owned) const {
    temp_entry value{owned};
    gui_store(object, code, value);
}

grid_cell grid_state::size() const { return grid_shape_of(stored(prop::values)); }
bool grid_state::has(grid_cell cell) const { return is_inside(cell, size()); }
grid_block grid_state::all() const { return {{}, clamped({INT32_MAX, INT32_MAX})}; }

// One line along the axis, at its full length in the other direction.
grid_block grid_state::line(grid_axis axis, int index) const {
    grid_block block = grid_block::at({}, size());
    block.first[axis] = block.last[axis] = index;
    return block;
}

grid_cell grid_state::clamped(grid_cell cell) const {
    // The maximum comes last, so that an axis without lines gives 0 and not -1. The result is
    // therefore a cell of the Grid only if there are any.
    for (const grid_axis axis : grid_axes) cell[axis] = std::max(0, std::min(cell[axis], count(axis) - 1));
    return cell;
}

bool grid_has_selection(const grid_state& g) { return g.selection.size() > 1 || !g.selection[0].is_one_cell(); }

// Object and record are set anew at each call. The shared pointer keeps the state in being while
// the caller holds it, even if the object goes meanwhile.
std::shared_ptr<grid_state> grid_state_of(object_number grid) {
    grid_state& g = gui_native<grid_state>(grid);
    g.object = grid;
    g.record = &pock_object_record(grid);
    return std::static_pointer_cast<grid_state>(gui_native_place(grid, typeid(grid_state)));
}

bool grid_raise(const grid_state& g, gui_event::number number, event_numbers numbers, const slot* extra,
                object_number related) {
    const raised_event event{number, g.object, numbers, related, extra};
    // Signalling may end the Grid, so it is checked again before the method is run; if the signal
    // took the event or the Grid is gone, the answer is false.
    if (evt_signal_event(event) || !gui_is_live(g.object)) return false;
    const temp_entry item{pock_new_event_item(event)};
    method_call call(item, true);
    return evt_execute_method(call) != 0;
}

void grid_notify_parent(const grid_state& g) {
    if (gui_is_live(g.object)) swin_tell_page_of_change(g.object);
}

int title_tree::leaf_of(int line) const {
    return line < std::ssize(leaves) ? leaves[line] : line + int(titles.size() - leaves.size());
}

title_tree::title title_tree::at(int index) const {
    // The reverse of leaf_of for an index past the titles: it stands for a top title over a single
    // line.
    if (index < std::ssize(titles)) return titles[index];
    const int line = index - int(titles.size() - leaves.size());
    return {.parent = -1, .first_line = line, .last_line = line, .levels = 1};
}

std::int64_t line_edges::start_of(int line) const {
    // The count itself is allowed and gives the end of the last line, so a table needs one entry
    // more than there are lines.
    line = std::clamp(line, 0, count);
    return table.empty() ? std::int64_t(line) * same_size : table[line];
}

void grid_read_title_depths(grid_state& g, grid_axis axis) {
    const std::vector<int> depths = grid_ints_of(g.stored(grid_properties[axis].title_depths));
    title_tree tree;
    std::vector<int> open; // the title before, with those above it
    for (int index = 0; index < std::ssize(depths); ++index) {
        while (!open.empty() && depths[open.back()] >= depths[index]) open.pop_back();
        // The number the next leaf will get, so a title with others below it starts at the line of
        // its first leaf.
        const int line = int(tree.leaves.size());
        tree.titles.push_back({open.empty() ? -1 : open.back(), line, line, 1});
        open.push_back(index);
        for (const int above : open) tree.titles[above].last_line = line;
        // Levels grow only in the topmost title, which thus knows how deep its whole group goes.
        int& levels = tree.titles[open.front()].levels;
        levels = std::max(levels, depths[index] + 1);
        // A title is a leaf if the next one is not deeper, or if there is none.
        if (index + 1 == std::ssize(depths) || depths[index + 1] <= depths[index]) tree.leaves.push_back(index);
    }
    g.titles[axis] = std::move(tree);
}

int grid_cell_type(const grid_state& g, grid_cell cell) {
    // Stored types count from 1 and the result from 0; an absent type, or one below 1, gives 0.
    return std::max(1, matrix_item(g.stored(prop::cell_types), cell, 1)) - 1;
}

// Without a stored flag a cell counts as set.
bool grid_cellset_item(const grid_state& g, grid_cell cell) { return matrix_item(g.stored(prop::cell_set), cell, 1); }

held grid_cell_value(const grid_state& g, grid_cell cell) {
    // An empty result means either a cell outside the Grid or one that is not set.
    if (!g.has(cell) || !grid_cellset_item(g, cell)) return {};
    return pock_item_at(temp_entry{pock_share(g.stored(prop::values))}, position_in(g.size(), cell));
}

void grid_set_cellset_item(grid_state& g, grid_cell cell, bool is_set) {
    // The flag is compared first, so that nothing is stored when it would not change.
    if (g.has(cell) && grid_cellset_item(g, cell) != is_set)
        grid_assign_items(g, prop::cell_set, {cell, cell}, pock_bool(is_set));
}

// What a matrix of another shape has stays in its corner.
void grid_fit_matrix(grid_state& g, prop::code code, bool fill) {
    const grid_cell has = grid_shape_of(g.stored(code)), needs = g.size();
    if (g.stored(code) && has == needs) return;
    // The part both shapes have: going from 3 by 4 to 5 by 2 keeps 3 by 2, and the new cells have
    // fill.
    const grid_block common = grid_block::at({}, {std::min(has.row, needs.row), std::min(has.column, needs.column)});
    temp_entry matrix{grid_filled_matrix(needs, fill)};
    if (g.stored(code)) {
        temp_entry old{grid_gather_rect(g, code, common)};
        grid_store_block(matrix, common, old);
    }
    g.keep(code, matrix.give());
}

void grid_complete_cellset(grid_state& g) { grid_fit_matrix(g, prop::cell_set, true); }

void grid_fit_vectors(grid_state& g, spare_sizes spare) {
    if (!g.stored(prop::values)) return; // they may have been given first
    for (const grid_axis axis : grid_axes) {
        const prop::code sizes = grid_properties[axis].sizes;
        const word given = g.stored(sizes) ? gui_count_of(g.stored(sizes)) : 0, count = g.count(axis);
        // While waiting, sizes beyond the count are kept, but too few are still filled up;
        // otherwise the vector gets exactly one for each line.
        fit_vector(g, sizes, spare == spare_sizes::wait ? std::max(given, count) : count, default_size);
        fit_vector(g, grid_properties[axis].resizable, count, false);
    }
}

// A vector of one item counts as a size for each line only if the Grid has one line; else it is a
// size for all.
bool grid_has_each_size(const grid_state& g, grid_axis axis) {
    const held sizes = g.stored(grid_properties[axis].sizes);
    return sizes && gui_rank_of(sizes) == 1 && (gui_count_of(sizes) > 1 || gui_count_of(sizes) == word(g.count(axis)));
}

void grid_expand_sizes(grid_state& g, grid_axis axis) {
    const prop::code code = grid_properties[axis].sizes;
    if (grid_has_each_size(g, axis)) return;
    // The first stored size, or the default if there is none, is repeated for each line: 20 for 3
    // lines becomes 20 20 20.
    g.keep(code, grid_int_vector(std::vector<int>(g.count(axis), g.stored_int(code, 0, default_size))));
}

} // namespace zalvor
