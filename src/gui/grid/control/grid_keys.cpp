// Moving a Grid's current cell, and the keys that do it.
#include "gui/classes/codes/grid_codes.h"
#include "gui/events/event_frame.h"
#include "gui/grid/control/grid_control.h"
#include "gui/input/dialog_keys.h"
#include "memory/heap/memory1.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"
#include "session/keys/key_commands.h"

namespace zalvor {

namespace {

// The block that a walk stays in, and how it goes through it. With wraps set, a step over the edge
// goes on in the next line of the other axis.
struct cell_walk {
    grid_block area;
    grid_axis axis; // whose line changes at each step
    int step;
    bool wraps = false;
};

// past_the_end is told apart from nothing because running off the end going forward may add a line
// to the Grid.
enum class walk_end { found, nothing, past_the_end };

// Moves the cell on to the next one that may be entered. In a block of rows 0 to 2 and columns 0
// to 1, a wrapping walk along the columns from row 0, column 1 finds column 2 outside, goes back
// to column 0 and on to row 1.
walk_end grid_next_cell(const grid_state& g, const cell_walk& walk, grid_cell& cell) {
    const auto advance = [&](grid_axis axis) { // false: it has come round
        cell[axis] += walk.step;
        if (walk.area.covers(axis, cell[axis])) return true;
        cell[axis] = (walk.step > 0 ? walk.area.first : walk.area.last)[axis];
        return false;
    };
    // A cell outside the block starts at the block's first cell, which is itself a candidate.
    if (!walk.area.contains(cell)) {
        cell = walk.area.first;
        if (grid_cell_enterable(g, cell)) return walk_end::found;
    }
    for (const grid_cell start = cell;;) {
        // A large Grid with few cells that can be entered makes this a long loop, so the user can
        // interrupt it.
        ws_meet_interrupt();
        if (!advance(walk.axis)) {
            if (!walk.wraps) return walk.step > 0 ? walk_end::past_the_end : walk_end::nothing;
            advance(grid_other(walk.axis));
        }
        if (grid_cell_enterable(g, cell)) return walk_end::found;
        // One full round without a hit. If the starting cell may be entered, the line above
        // reports it as found instead, so callers have to compare the result with where they
        // began.
        if (cell == start) return walk_end::nothing;
    }
}

// The new line's index is the present count: with 5 rows, numbered from 0, it is 5. The pending
// value is committed first, and a bad one stops everything. The cursor moves only if raising the
// event gives true.
void grid_add_line(grid_state& g, grid_axis axis) {
    grid_cell added = g.current;
    added[axis] = g.count(axis);
    if (!grid_commit_input(g, g.current)) return;
    if (grid_raise(g, axis == grid_axis::rows ? gui_event::add_row : gui_event::add_col, {added[axis]}))
        grid_request_cell_move(g, {.to = added});
}

void grid_key_move(grid_state& g, grid_axis axis, int step, bool wraps) {
    const bool expands = step > 0 && (axis == grid_axis::rows ? g.settings().expand_rows : g.settings().expand_cols);
    grid_cell cell = g.current;
    // A Grid that can expand must not wrap, or the walk would come round to the first line and
    // never report that it went past the end.
    const walk_end end = grid_next_cell(g, {g.all(), axis, step, wraps && !expands}, cell);
    if (end == walk_end::past_the_end && expands) return grid_add_line(g, axis);
    if (end == walk_end::found && cell != g.current) return grid_request_cell_move(g, {.to = cell});
    // Tab and Enter commit the value even if the cursor has to stay, as in a Grid of one cell. The
    // arrow keys come with wraps false and leave it pending.
    if (wraps) grid_commit_input(g, g.current); // there is nowhere else to go
}

// Goes round within the first selected block and keeps the selection. The cursor is moved
// directly, without asking for a move by an event first.
void grid_next_in_selection(grid_state& g, grid_axis axis, int step) {
    grid_cell cell = g.current;
    if (grid_next_cell(g, {g.selection[0], axis, step, true}, cell) == walk_end::found)
        grid_move_current_cell(g, {.to = cell, .selection = with_selection::keep});
}

// To that cell, or else to the first one on the walk back from it that may be entered.
void jump(grid_state& g, grid_cell to, const cell_walk& back, bool extends) {
    if (!grid_cell_enterable(g, to) && grid_next_cell(g, back, to) != walk_end::found) return;
    grid_request_cell_move(g, {.to = to, .selection = extends ? with_selection::extend : with_selection::restart});
}

void turn_page(grid_state& g, int step, shift_state shift) {
    const grid_axis axis = shift.control ? grid_axis::columns : grid_axis::rows;
    grid_cell to = g.current, next = to;
    // Lines of size 0 don't count towards the page. With a page of 3, from row 4 and with row 6
    // hidden, it counts rows 5, 7 and 8 and ends on 8. At the edge it stops at the last visible
    // line it met.
    for (int left = grid_page(g, axis); left > 0 && (next[axis] += step, g.has(next));)
        if (grid_line_size(g, axis, next[axis]) > 0) to = next, --left;
    jump(g, to, {g.all(), axis, -step}, shift.shift);
}

// Home and End stay in the row. With Control they go to the corner of the Grid, and the walk back
// from there may then wrap into other rows to find a cell.
void go_to_end(grid_state& g, int step, shift_state shift) {
    grid_cell to = step > 0 ? g.all().last : g.all().first;
    if (!shift.control) to.row = g.current.row;
    jump(g, to, {g.all(), grid_axis::columns, -step, shift.control}, shift.shift);
}

// With AutoEdit a key moves the caret as long as it can.
bool stays_with_input(const grid_state& g, key code) {
    const edit_control* const field = grid_input_field(g);
    // In the other modes the caret's place doesn't matter: the input keeps the key while in the
    // cell, except a Button, which has no use for it.
    if (grid_input_mode(g) != gui_input_mode::auto_edit || !field)
        return g.input && !gui_is(g.input, gui_class::button) && grid_input_mode(g) == gui_input_mode::in_cell;
    const std::u32string text = os_text(gui_object_hwnd(g.input));
    const text_range at = field->selection();
    switch (code) {
    case key::page_up:
    // Up stays if a line break lies before the caret: in "ab", break, "cd" the break is at 2, so
    // from position 4 the caret can still go up. Without a break, npos is larger than any position
    // and the key moves the cell.
    case key::up: return text.find(U'\n') < std::size_t(at.from);
    case key::page_down:
    case key::down: return text.find(U'\n', at.to) != text.npos;
    case key::end:
    case key::right: return at.to != std::ssize(text);
    default: return at.from != 0;
    }
}

bool navigate(grid_state& g, const msg::key_down& press) {
    using enum key;
    const key code = press.code;
    // False lets the key go on to the input, which moves its own caret.
    if (stays_with_input(g, code)) return false;
    const int step = code == page_up || code == home || code == left || code == up ? -1 : 1;
    const grid_axis axis = code == left || code == right ? grid_axis::columns : grid_axis::rows;
    if (code == page_up || code == page_down)
        turn_page(g, step, press.shift);
    else if (code == home || code == end)
        go_to_end(g, step, press.shift);
    else if (press.shift.shift)
        grid_extend_selection_key(g, axis, step);
    else
        grid_key_move(g, axis, step, false);
    if (press.shift.shift) grid_raise_grid_select(g);
    return true;
}

// The key to edit or to stop editing. The text to edit is loaded before the mode changes, and the
// caret is then set behind the former selection, so that typing adds to the text rather than
// replacing it.
void switch_input_mode(grid_state& g) {
    using enum gui_input_mode;
    if (g.settings().input_mode != always_scroll) grid_begin_edit(g);
    grid_set_input_mode(g, g.settings().input_mode == scroll ? in_cell : scroll);
    if (edit_control* const field = grid_input_field(g); field && grid_input_mode(g) != scroll)
        field->select({field->selection().to, field->selection().to});
}

bool cancel_edit(grid_state& g) { // false: there was nothing to cancel
    // Asked before the input is shown again, since loading the cell's value clears the mark of a
    // change.
    const bool was_busy =
        g.input_changed || grid_has_selection(g) || g.settings().input_mode == gui_input_mode::in_cell;
    grid_show_input(g);
    grid_select_start(g, g.current);
    grid_set_input_mode(g, gui_input_mode::scroll);
    return was_busy;
}

// Works only while nothing is being edited, as a space typed into a text must stay a space. Shift
// takes the row and Control the column; without either the answer is false and the key goes on to
// the input.
bool select_by_space(grid_state& g, shift_state shift) {
    if (grid_input_mode(g) != gui_input_mode::scroll || g.input_changed) return false;
    if (shift.shift) grid_select_whole(g, grid_axis::rows);
    if (shift.control) grid_select_whole(g, grid_axis::columns);
    return shift.shift || shift.control;
}

bool clipboard_key(grid_state& g, const msg::key_down& press) {
    const key_code command = sess_command_for_key({press.code, press.shift});
    if (command == keycmd::copy) return grid_copy_command(g, gui_event::grid_copy);
    if (command == keycmd::cut) return grid_copy_command(g, gui_event::grid_cut);
    if (command == keycmd::paste) return grid_paste_command(g);
    // Delete empties cells only if there is a selection and no modifier is held. Otherwise it goes
    // on to the text of the input.
    const bool deletes = press.code == key::del && press.shift == shift_state{} && grid_has_selection(g);
    if (deletes) grid_delete_command(g);
    return deletes;
}

// By a CellMove that the user has caused; nothing: the item is none.
std::optional<cell_move> move_raised(const grid_state& g, const evt_queue_item* item) {
    // Moves that a program has put in the queue itself are left out, as are those of other Grids.
    if (!item || item->event != gui_event::cell_move || item->made_by_nq || evt_held_object(item->object) != g.object)
        return {};
    const auto number = [=](int i) { return int(item->numbers.at[i]); };
    // The positions follow the order in which grid_request_cell_move raises the event: row,
    // column, scrolls, selection, click. A change there must be made here too.
    return cell_move{.to = {number(0), number(1)}, .selection = with_selection(number(3))};
}

void grid_edit_in_view(grid_state& g) {
    grid_begin_edit(g);
    grid_make_visible(g, g.current);
}

} // namespace

// Reduces the two fixed modes to the ones they act like, so that callers need to tell fewer cases
// apart. The setting itself keeps its value.
gui_input_mode grid_input_mode(const grid_state& g) {
    using enum gui_input_mode;
    const gui_input_mode mode = g.settings().input_mode;
    if (mode == always_scroll) return scroll;
    return mode == always_in_cell ? in_cell : mode;
}

// Modes that come after in_cell in the enumeration are fixed by the Grid's setting and don't
// change with the keys or the cursor.
void grid_set_input_mode(grid_state& g, gui_input_mode mode) {
    if (g.settings().input_mode <= gui_input_mode::in_cell) g.settings().input_mode = mode;
}

std::optional<cell_move> grid_queued_move(const grid_state& g) {
    std::optional<cell_move> latest;
    evt_each_queued_event([&](const apl_thread&, const slot& queued) {
        // Each match replaces the one before it, so the one met last counts.
        if (const auto move = move_raised(g, evt_item(queued))) latest = move;
    });
    return latest;
}

// Where the cursor will be once the moves under way are done: by the last queued one, else by the
// one whose callback is running, else where it is now. Keys pressed quickly are judged by this and
// not by the old cell.
grid_cell grid_next_current(const grid_state& g) {
    std::optional<cell_move> latest = grid_queued_move(g);
    if (!latest) latest = move_raised(g, evt_event_being_handled(g.object));
    return latest ? latest->to : g.current;
}

// Asks for a move by raising the event, and doesn't move the cursor itself. The changed value goes
// with the event if it is good or validly empty, but isn't committed here; that is done by
// grid_move_current_cell.
void grid_request_cell_move(grid_state& g, const cell_move& move) {
    const grid_cell next = grid_next_current(g);
    // Asking again for the cell that the cursor is already bound for would queue the same move
    // twice.
    if (!grid_cell_enterable(g, move.to) || (move.to == next && next != g.current)) return;
    if (move.to == next) return move.by_click ? grid_begin_edit(g) : grid_make_visible(g, g.current);
    temp_entry value;
    const input_value found = grid_current_value(g, value);
    const bool has_value = found == input_value::good || found == input_value::empty;
    grid_raise(g, gui_event::cell_move, {move.to.row, move.to.column, move.scrolls, move.selection, move.by_click},
               has_value ? &value : nullptr);
}

bool grid_move_current_cell(grid_state& g, const cell_move& move) {
    const grid_cell to = g.clamped(move.to);
    // A bad value keeps the cursor in its cell, so this must precede any change to the state. The
    // commit names the new cell as its target.
    if (move.commits && g.has(g.current) && !grid_commit_input(g, to)) return false;
    g.current = to;
    if (move.selection == with_selection::restart) grid_select_start(g, to);
    if (move.selection == with_selection::extend) grid_select_extend(g, to);
    if (move.scrolls) grid_make_visible(g, to);
    // The mode is reset before the input is shown, since showing it may begin an edit at once if
    // the Grid's mode asks for that.
    grid_set_input_mode(g, gui_input_mode::scroll);
    grid_show_input(g);
    os_invalidate(g.window());
    // Comes last, because the click has to reach the input of the new cell, engaged and loaded.
    if (move.by_click) grid_forward_click(g);
    return true;
}

// True means the key is used up, false that it goes on to the input or the window. The order of
// the tests matters: a drag takes every key, then comes the mode key, and only then what needs a
// current cell.
bool grid_key_down(grid_state& g, const msg::key_down& press) {
    using enum key;
    const gui_settings& of = g.settings();
    const int step = press.shift.shift ? -1 : 1;
    // The release of a press that didn't move may have gone to a question that a callback asked.
    if (!g.drag.ticks || !os_key_is_down(left_button)) grid_end_drag(g);
    if (g.drag.of != grid_drag::none) {
        if (press.code == escape) grid_end_drag(g);
        return true;
    }
    if (int(press.code) == of.input_mode_key && press.shift.number() == of.input_mode_shift) {
        switch_input_mode(g);
        return true;
    }
    if (press.shift.alt || !g.has(g.current)) return false;
    if (clipboard_key(g, press)) return true;
    // Takes in the navigation keys by their range of codes, so it relies on these lying side by
    // side in the enumeration.
    if (press.code >= page_up && press.code <= down) return navigate(g, press);
    if (press.code == escape) return cancel_edit(g);
    if (press.code == space && select_by_space(g, press.shift)) return true;
    // Any other key is typing: the text to edit is loaded and brought into view first, and the key
    // then passes on to it. Tab and Enter with Control count among these.
    if ((press.code != tab && press.code != enter) || press.shift.control) {
        grid_edit_in_view(g);
        return false;
    }
    if (press.code == enter && swin_default_button(g.object))
        return !grid_commit_input(g, g.current); // it presses that
    const grid_axis axis = press.code == tab ? grid_axis::columns : grid_axis::rows;
    // Within a selection of several cells Tab and Enter go round in it; otherwise they go through
    // the whole Grid. Shift reverses the step in both cases.
    if (!g.selection[0].is_one_cell())
        grid_next_in_selection(g, axis, step);
    else
        grid_key_move(g, axis, step, true);
    return true;
}

} // namespace zalvor
