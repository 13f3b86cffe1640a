// The last changes of a Grid, the newest first. Each is a nested vector: its numbers, and what it has replaced.
#include "gui/classes/codes/grid_codes.h"
#include "gui/events/signalling.h"
#include "gui/grid/control/grid_control.h"
#include "gui/properties/values/value_makers.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

// When a ninth change is recorded, the oldest is dropped.
constexpr word most_steps = 8;
// The places of the numbers in a step. They go into saved workspaces, so the order must stay as it
// is, and a new number belongs at the end with a test of the size before it is read.
enum number : word {
    event_number,
    line_number,
    current_row,
    current_column,
    origin_row,
    origin_column,
    node_above_closed // not in old workspaces
};
// The two items of one saved block: its first cell, and the pair of its values and its cell_set.
enum saved_block : word { corner, copy_pair };

// The record is absent when there is nothing to undo, since pop_step removes it with the last
// step.
word step_count(const grid_state& g) { return g.stored(kept::grid_undo) ? g.stored(kept::grid_undo)->item_count() : 0; }
held step_at(const grid_state& g, word i) { return pock_share(g.stored(kept::grid_undo)->items()[i]); }

// Builds the list anew with the new step in front: step 0 moves to 1, and with 8 steps stored the
// one at 7 is left out. The current cell and the origin are taken at the time of this call, so a
// change that moves them has to be recorded first.
void grid_undo_push(grid_state& g, gui_event::number event, int line, const slot& replaced,
                    bool is_below_closed_node = false) {
    // In the order of the enum number, by which undo_step reads them.
    const int numbers[] = {
        event, line, g.current.row, g.current.column, g.origin.row, g.origin.column, is_below_closed_node};
    const auto new_step = [&] {
        // A step has two items even if nothing was replaced, so undo_step may read item 1 without
        // asking.
        return pock_strand([&] { return grid_int_vector(numbers); },
                           [&] { return replaced ? pock_share(replaced.value) : pock_empty_numeric(); });
    };
    g.keep(kept::grid_undo, pock_vector_of(std::min(step_count(g) + 1, most_steps),
                                           [&](word i) { return i == 0 ? new_step() : step_at(g, i - 1); }));
}

// Requires at least one step. The newest is held by its own entry before the list is written anew
// without it.
held pop_step(grid_state& g) {
    temp_entry newest{step_at(g, 0)};
    const word left = step_count(g) - 1;
    g.keep(kept::grid_undo, left ? pock_vector_of(left, [&](word i) { return step_at(g, i + 1); }) : held{});
    return newest.give();
}

// The blocks go back from last to first, so where two overlap the first has the last word. The
// size of a block is not stored; it is the shape of the saved values, laid from the saved corner.
void restore_cells(grid_state& g, gui_event::number event, const slot& blocks) {
    for (word i = blocks->item_count(); i-- > 0;) {
        const temp_entry saved{pock_item_at(blocks, i)}, pair{pock_item_at(saved, copy_pair)};
        const std::vector<int> at = grid_ints_of(saved->items()[corner]);
        const grid_block block = grid_block::at({at[0], at[1]}, grid_shape_of(pair->items()[0]));
        if (!g.has(block.last)) continue; // lines have gone without a record
        grid_paste_rect(g, block, pair);
        // Only an undone change of a single cell is reported, with the value that has come back;
        // pasted, cut or dropped blocks return without this event.
        if (event != gui_event::cell_change) continue;
        const temp_entry cells{pock_item_at(pair, 0)}, value{pock_item_at(cells, 0)};
        evt_signal_event({gui_event::cell_changed, g.object, {at[0], at[1]}, 0, &value});
    }
}

// The lines come back first, then the closed node, the current cell and the origin, because the
// recorded places count the lines as they were before the change.
void undo_step(grid_state& g, const slot& step) {
    using namespace gui_event;
    const std::vector<int> numbers = grid_ints_of(step->items()[0]);
    const temp_entry replaced{pock_item_at(step, 1)};
    const auto event = gui_event::number(numbers[event_number]);
    const int line = numbers[line_number];
    // For events on cells this gives columns, which is then not used.
    const grid_axis axis =
        event == add_row || event == del_row || event == set_row_size ? grid_axis::rows : grid_axis::columns;
    // A node that has lost its children no longer knows that it was closed.
    const bool closes_node =
        numbers.size() > node_above_closed && numbers[node_above_closed] && grid_row_is_leaf(g, line - 1);
    // closes_node has been settled before this point on purpose: once a deleted row is back, the
    // row above has its child again and would no longer count as a leaf.
    switch (event) {
    case add_row:
    case add_col: grid_delete_line(g, axis, line, false); break;
    case del_row:
    case del_col: grid_insert_line(g, axis, line, replaced, false); break;
    // The replaced item is the former size, or default_size if none was recorded. Undoing is not
    // itself recorded as a step.
    case set_row_size:
    case set_col_size: grid_set_line_size(g, axis, line, pock_item_int(replaced.get(), 0, default_size), false); break;
    default: restore_cells(g, event, replaced);
    }
    if (closes_node) grid_expand_row(g, line - 1, false);
    // Nothing typed is committed and the view does not follow the cell; the recorded origin, set
    // next, decides what is seen.
    grid_move_current_cell(g,
                           {.to = {numbers[current_row], numbers[current_column]}, .scrolls = false, .commits = false});
    grid_scroll_to(g, {numbers[origin_row], numbers[origin_column]});
}

} // namespace

// Takes over the value it is given: the temporary entry releases it once the step holds its own
// share.
void grid_undo_push_line(grid_state& g, gui_event::number event, int line, held owned_record_or_size,
                         bool is_below_closed_node) {
    grid_undo_push(g, event, line, temp_entry{owned_record_or_size}, is_below_closed_node);
}

// Gathers the values and the cell_set of every block, so it has to be called while the old
// contents are still in place. The line number means nothing here and is 0.
void grid_undo_push_cells(grid_state& g, gui_event::number event, std::span<const grid_block> blocks) {
    const auto saved = [&](word i) {
        const grid_block block = blocks[i];
        const auto pair = [&] {
            return pock_strand([&] { return grid_gather_rect(g, prop::values, block); },
                               [&] { return grid_gather_rect(g, prop::cell_set, block); });
        };
        return pock_strand([&] { return gui_int_pair(block.first.row, block.first.column); }, pair);
    };
    grid_undo_push(g, event, 0, temp_entry{pock_vector_of(blocks.size(), saved)});
}

// True if as many steps were undone as were asked for. With 2 steps stored and 3 asked for, both
// are undone, steps ends at 1 and the answer is false; asking for 0 does nothing and is true.
bool grid_undo(grid_state& g, int steps) {
    // Each step leaves the list before it is carried out, so an event signalled on the way finds a
    // list without it.
    for (; steps > 0 && step_count(g) > 0; --steps) undo_step(g, temp_entry{pop_step(g)});
    return steps <= 0;
}

} // namespace zalvor
