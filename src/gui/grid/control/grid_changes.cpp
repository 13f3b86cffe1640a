// What changes a Grid's cells, the sizes and places of its lines, and its tree. The window and the input follow at
// once.
#include "arrays/search/match.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/events/signalling.h"
#include "gui/grid/control/grid_control.h"
#include "gui/properties/values/value_readers.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

// The node is used without a test, so a leaf must be ruled out first, as both callers do.
bool row_is_closed(const grid_state& g, int node) { return grid_tree_node(g, node)->is_closed; }

// Must be asked after the new values are in and before the input is refreshed. It compares the
// current cell with its former value: equal values, or none both times, let the user's typing
// stay. While a command key is being answered, the typing goes in either case.
typed_value typed_over(const grid_state& g, const slot& former_value) { // by a program, in the current cell
    if (evt_answers_command_key()) return typed_value::goes;
    const temp_entry now{grid_cell_value(g, g.current)};
    const bool is_same =
        now && former_value ? prim_match_values(now.value, former_value.value) : now.empty() == former_value.empty();
    return is_same ? typed_value::stays : typed_value::goes;
}

} // namespace

void grid_cells_changed(grid_state& g, grid_block block, typed_value typed) {
    grid_realign(g, block);
    if (block.contains(g.current)) typed == typed_value::stays ? grid_renew_input(g) : grid_show_input(g);
    // With an alignment character, a change in one cell can shift the text of others, so the whole
    // window is painted again.
    if (g.settings().align_char)
        os_invalidate(g.window());
    else
        grid_invalidate_block(g, block);
}

bool grid_set_cell_value(grid_state& g, grid_cell cell, const slot& value, bool undoable) {
    if (!g.has(cell)) return false;
    const grid_block block{cell, cell};
    // The undo note comes before the assignment because it has to take the values that are about
    // to be lost.
    if (undoable) grid_undo_push_cells(g, gui_event::cell_change, {&block, 1});
    // Enclosed, so that a vector or a matrix lands in the cell as one item instead of being spread
    // over the block.
    grid_assign_items(g, prop::values, block, grid_enclosed(pock_share(value.value)));
    grid_set_cellset_item(g, cell, true);
    evt_signal_event({gui_event::cell_changed, g.object, {cell.row, cell.column}, 0, &value});
    grid_cells_changed(g, block); // also when it is the same: Escape may take back so what was typed
    return true;
}

bool grid_set_cell_type(grid_state& g, grid_cell cell, int type) {
    if (!g.has(cell)) return false;
    grid_fit_matrix(g, prop::cell_types, false);
    grid_assign_items(g, prop::cell_types, {cell, cell}, pock_from_int(type));
    grid_cells_changed(g, {cell, cell}, typed_value::stays);
    return true;
}

bool grid_change_line_values(grid_state& g, grid_axis axis, int line, slot& values) {
    if (!g.stored(prop::values)) return false;
    gui_require(line >= 0 && line < g.count(axis), err::index);
    const word given = gui_count_of(values.value);
    // A line takes one value for all its cells or one for each: in a grid of 3 rows and 5 columns,
    // a row accepts 1 or 5 values, a column 1 or 3.
    gui_require(given == 1 || given == word(g.count(grid_other(axis))), err::length);
    const grid_block block = g.line(axis, line);
    const temp_entry former_value{grid_cell_value(g, g.current)};
    grid_assign_items(g, prop::values, block, pock_share(values.value));
    grid_cells_changed(g, block, typed_over(g, former_value));
    return true;
}

void grid_set_values(grid_state& g) {
    // Values is already the new one, so the former size is taken from CellSet, and must be read
    // before the next line replaces that.
    const grid_cell former_size = grid_shape_of(g.stored(prop::cell_set));
    g.keep(prop::cell_set, grid_filled_matrix(g.size(), true));
    // The undo notes speak of cells of the replaced matrix, so they are dropped.
    g.keep(kept::grid_undo, {});
    g.alignments.clear();
    grid_fit_vectors(g, spare_sizes::go);
    // The locks shift by as much as the origin is about to move, so this needs the old origin. A
    // top row of 40 that is clamped to 12 shifts them by -28.
    for (const grid_axis axis : grid_axes)
        grid_shift_locks_on_scroll(g, axis, g.clamped(g.origin)[axis] - g.origin[axis]);
    g.origin = g.clamped(g.origin);
    grid_clip_locks(g);
    grid_delete_comments(g, [&](grid_cell at) { return at.row >= g.size().row || at.column >= g.size().column; });
    grid_clamp_selection(g);
    // Asked before the clamp, after which the answer would be lost: a current cell that still
    // exists keeps what is being typed, one that had to move loads its input anew.
    const bool current_stays = g.has(g.current);
    g.current = g.clamped(g.current);
    grid_refresh(g);
    for (const grid_axis axis : grid_axes) // a single one that goes leaves the next one under his mouse
        if (former_size[axis] - g.count(axis) > 1) grid_go_back(g, axis);
    current_stays ? grid_renew_input(g) : grid_show_input(g);
}

bool grid_set_line_size(grid_state& g, grid_axis axis, int line, int size, bool undoable) {
    // A negative line means the title band, whose size belongs to the other axis. There a negative
    // size restores the default, and no undo note is made.
    if (line < 0) {
        g.keep(grid_properties[grid_other(axis)].band, pock_from_int(size < 0 ? g.default_sizes[axis] : size));
    } else {
        if (g.count(axis) == 0) return false;
        const prop::code sizes = grid_properties[axis].sizes;
        line = std::min(line, g.count(axis) - 1);
        grid_expand_sizes(g, axis);
        if (undoable)
            grid_undo_push_line(g, axis == grid_axis::rows ? gui_event::set_row_size : gui_event::set_col_size, line,
                                pock_from_int(g.stored_int(sizes, line, default_size)));
        // The sizes are a vector, addressed here as a matrix of one row, whichever axis they
        // belong to.
        grid_assign_items(g, sizes, {{0, line}, {0, line}}, pock_from_int(size));
    }
    grid_refresh(g);
    return true;
}

void grid_lock_lines(grid_state& g, grid_axis axis, slot& lines, bool lock) {
    gui_require_rank(lines.value, 0, 2);
    const bool has_places = gui_rank_of(lines.value) == 2;
    gui_require(!has_places || lines->shape()[0] == 2, err::length);
    const std::vector<std::int64_t> given = pock_ints(lines);
    const std::size_t count = has_places ? given.size() / 2 : given.size();
    for (std::size_t i = 0; i < count; ++i) {
        const std::int64_t line = given[i] - quad_io(), place = has_places ? given[count + i] - quad_io() : -1;
        // Lines outside the grid are passed over without an error, and the rest are still handled.
        if (line < 0 || line >= g.count(axis)) continue;
        ws_meet_interrupt();
        if (lock)
            grid_lock_line(g, axis, int(line), int(std::clamp<std::int64_t>(place, -1, g.count(axis) - 1)));
        else
            grid_unlock_line(g, axis, int(line));
    }
    grid_follow_view(g);
}

// At depth 0 each row is hidden by as many nodes as it is deep, so only the roots show.
void grid_set_row_tree_depth(grid_state& g) {
    g.tree_depths = grid_ints_of(g.stored(prop::row_tree_depth));
    g.has_nodes = std::ranges::any_of(g.tree_depths, std::identity{});
    grid_set_visible_depth(g, 0);
}

// `hidden_depths` counts, for each row, the closed nodes above it in the tree. 0: the row shows.
void grid_set_visible_depth(grid_state& g, int depth) {
    g.hidden_depths = g.tree_depths;
    // Depths 0 1 2 1 shown to depth 1 give 0 0 1 0: only the third row is hidden, by one closed
    // node.
    for (int& hidden : g.hidden_depths) hidden = std::max(0, hidden - depth);
    grid_refresh(g);
}

void grid_expand_row(grid_state& g, int row, bool expand) {
    if (grid_row_is_leaf(g, row) || row_is_closed(g, row) != expand) return;
    // The rows below that are deeper form the subtree. Counting by one keeps inner nodes closed:
    // with depths 0 1 2 and counts 0 1 2, expanding the first row gives 0 0 1, so the last row
    // stays hidden until the second is expanded too.
    for (int below = row + 1; below < std::ssize(g.tree_depths) && g.tree_depths[below] > g.tree_depths[row]; ++below)
        g.hidden_depths[below] = std::max(0, g.hidden_depths[below] + (expand ? -1 : 1));
    grid_refresh(g);
    // The current cell may not stay in a hidden row, so it moves up to the node that was closed,
    // in the same column.
    if (!expand && grid_row_is_hidden(g, g.current.row)) grid_move_current_cell(g, {.to = {row, g.current.column}});
}

// Only raises the event; the counts are not changed here.
void grid_toggle_row(grid_state& g, int row) {
    if (!grid_row_is_leaf(g, row))
        grid_raise(g, row_is_closed(g, row) ? gui_event::expanding : gui_event::retracting, {row});
}

} // namespace zalvor
