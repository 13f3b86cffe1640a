// The mouse on a Grid: its cell events, and the drags that select, resize a line or move a block. A drag is a state
// that the next messages look at, not a loop.
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/dragging/object_dragging.h"
#include "gui/events/signalling.h"
#include "gui/grid/control/grid_control.h"
#include "platform/windows/input.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

// The grip is in pixels and serves both line borders and the edge of the selection. The lines for
// a notch apply to vertical scrolling only.
constexpr int grip_width = 3, lines_in_a_notch = 3;

// The border is the one at the end of `before`, which is the line that a drag resizes. It can also
// be title_line, for the band of titles itself.
struct line_border {
    grid_axis axis;
    shown_line before;
};

// Borders can be gripped only within the titles of their own axis: those of rows in the band of
// row titles, those of columns in the band of column titles.
std::optional<line_border> grid_resize_hit(const grid_state& g, point at) {
    for (const grid_axis axis : grid_axes) {
        if (grid_along(grid_other(axis), at) >= grid_band(g, axis)) continue;
        // With an end at 100 and a line width of 1, `beyond` may run from -4 to 3, so pixels 95 to
        // 102 count as near.
        const auto is_near = [&](shown_line shown) {
            const int beyond = grid_along(axis, at) + 1 - shown.end();
            return beyond <= grip_width && beyond >= -grip_width - grid_line_width(g, axis, shown.line);
        };
        // The band is tried before the lines, so its border wins where both are in reach. Its size
        // along the rows is the height of the column titles, hence the crossed settings.
        const shown_line band{title_line, 0, grid_cells_start(g, axis)};
        if (is_near(band) &&
            (axis == grid_axis::rows ? g.settings().resize_col_titles : g.settings().resize_row_titles))
            return line_border{axis, band};
        const shown_lines lines = grid_visible_lines(g, axis);
        // Backwards: on a line of a few pixels its own border counts, not that of the line before it.
        for (auto shown = lines.rbegin(); shown != lines.rend(); ++shown)
            if (is_near(*shown) && g.stored_int(grid_properties[axis].resizable, shown->line, 0))
                return line_border{axis, *shown};
    }
    return {};
}

// Only a single selected block can be moved. The border is a frame within the block's edge, as
// wide as the grip, so the cells inside it still take ordinary clicks.
bool is_on_selection_border(const grid_state& g, point at) {
    if (g.selection.size() != 1 || !grid_has_selection(g)) return false;
    const rect box = grid_block_rect(g, g.selection[0]);
    return box.contains(at) && !box.shrunk(grip_width).contains(at);
}

// Tests in the same order as a single press: a line border comes before the selection's border
// only for the shape shown. A cursor object set for the Grid is left alone when neither applies.
void grid_set_cursor(const grid_state& g, point at) {
    const std::optional<line_border> border = grid_resize_hit(g, at);
    if (border)
        os_set_cursor(g.window(),
                      {border->axis == grid_axis::rows ? cursor_shape::split_down : cursor_shape::split_across});
    else if (is_on_selection_border(g, at))
        os_set_cursor(g.window(), {cursor_shape::size_all});
    else if (!g.stored(prop::cursor_obj))
        os_set_cursor(g.window(), {});
}

// Only the upper limits are tested. Titles have negative indices and therefore count as over the
// lines.
bool is_over_lines(const grid_state& g, grid_cell cell) {
    return cell.row < g.size().row && cell.column < g.size().column;
}

// False: the Grid is to act at once. True: it isn't. The event waits for its callback, and then does what the Grid
// would have done (grid_methods.cpp); or it is to be ignored, or the value in the cell's input is refused.
bool grid_mouse_event(grid_state& g, gui_event::number event, point at, int buttons, shift_state shift) {
    const grid_cell cell = grid_cell_position(g, at);
    if (!is_over_lines(g, cell)) return false;
    const bool is_on_title = cell.row < 0 || cell.column < 0;
    // A press on a title leaves the cell being edited, so its input is committed first. If that is
    // refused, the press must do nothing more.
    if (is_on_title && event == gui_event::cell_down && !grid_commit_input(g, g.current)) return true;
    // On cells, an event left at its default action needs no callback. On titles the event is
    // signalled in any case.
    if (!is_on_title && evt_event_action(g.object, event) == event_action::by_default) return false;
    const int title =
        is_on_title ? grid_title_at_point(g, cell.column < 0 ? grid_axis::rows : grid_axis::columns, at) : -1;
    // The point is given with y before x, in the same order as row and column.
    return evt_signal_event({event, g.object, {at.y, at.x, buttons, shift.number(), cell.row, cell.column, title}});
}

// If the button is already up, g.drag stays as it was and the drag waits in late_drag until a
// recorded move takes it up. Callers find this out by testing g.drag.of for none.
void start_drag(grid_state& g, const grid_drag& drag) {
    if (!os_key_is_down(key::left_button)) return void(g.late_drag = drag); // it was let go during a callback
    g.drag = drag;
    // Borders and blocks capture the mouse at once. Cells and titles wait for drag_to, so that a
    // plain click takes no capture.
    if (drag.of == grid_drag::border || drag.of == grid_drag::block) os_set_capture(g.window());
}

// The grip is the pointer's position less the size. With a size of 20 gripped at 102 it is 82, and
// moving to 110 gives a size of 28, so the border doesn't jump to the pointer.
void grid_start_border_drag(grid_state& g, line_border border, point at) {
    const int size = grid_own_size(g, border.axis, border.before.line);
    start_drag(g, {.of = grid_drag::border,
                   .axis = border.axis,
                   .line = border.before.line,
                   .size = size,
                   .grip = grid_along(border.axis, at) - size});
}

// Changes nothing itself: the size goes out as an event, marked as undoable. It may also be
// fit_with_title in place of a measure.
void raise_size(grid_state& g, grid_axis axis, int line, double size) {
    constexpr bool undoable = true;
    grid_raise(g, axis == grid_axis::rows ? gui_event::set_row_size : gui_event::set_col_size, {line, size, undoable});
}

// A border pressed and let go at its old size raises no event.
void grid_finish_border_drag(grid_state& g, const grid_drag& drag) {
    if (drag.size != grid_own_size(g, drag.axis, drag.line))
        raise_size(g, drag.axis, drag.line, grid_size_to_coords(g, drag.axis, drag.size));
}

bool grid_auto_fit_at_border(grid_state& g, point at) { // false: there is none
    const std::optional<line_border> border = grid_resize_hit(g, at);
    if (border) raise_size(g, border->axis, border->before.line, fit_with_title);
    return border.has_value();
}

// Shift stretches the last block if it already consists of whole lines of this axis, and ends
// there without a drag. Otherwise a new block of lines is selected and a drag begins.
void grid_select_titles(grid_state& g, grid_axis axis, int first, int last, shift_state shift) {
    if (shift.shift && g.selection.back().is_whole[axis]) {
        grid_stretch_lines(g, axis, last);
        return grid_raise_grid_select(g);
    }
    if (!grid_select_lines(g, axis, first, last, shift.control)) return;
    const shown_lines across = grid_visible_lines(g, grid_other(axis));
    grid_cell to;
    // The current cell goes to the first selected line, at the first line visible across it. The
    // selection is kept, because a move to a cell could otherwise replace the lines just selected.
    to[axis] = first, to[grid_other(axis)] = across.empty() ? 0 : across.front().line;
    grid_request_cell_move(g, {.to = to, .selection = with_selection::keep});
    start_drag(g, {.of = grid_drag::titles, .axis = axis});
    // Normally finish_drag reports the selection. If no drag began because the button was already
    // up, it is reported here.
    if (g.drag.of == grid_drag::none) grid_raise_grid_select(g);
}

// A hit on a tree node toggles the row and selects nothing. A title that spans several lines
// selects them all; where no title is hit, the leaf title of the line is used.
void press_title(grid_state& g, grid_axis axis, const cell_click& click) {
    if (const int node = axis == grid_axis::rows ? grid_tree_hit(g, click.at) : -1; node >= 0)
        return grid_toggle_row(g, node);
    const int index = grid_title_at_point(g, axis, click.at);
    const title_tree::title title = g.titles[axis].at(index < 0 ? g.titles[axis].leaf_of(click.cell[axis]) : index);
    grid_select_titles(g, axis, title.first_line, title.last_line, click.shift);
}

void press_cell(grid_state& g, const cell_click& click) {
    if (!grid_cell_enterable(g, click.cell))
        for (const grid_axis axis : grid_axes) // a locked line that cannot be entered serves as titles
            if (grid_is_locked(g, grid_other(axis), click.cell[grid_other(axis)]))
                return grid_select_titles(g, axis, click.cell[axis], click.cell[axis], click.shift);
    // Control adds a block where several are allowed, Shift extends the last one, and otherwise
    // the selection starts again. With Shift held no new block is started, even if Control is down
    // too.
    const bool adds = click.shift.control && grid_allows_several(g), extends = adds || click.shift.shift;
    if (!click.shift.shift) grid_select_start(g, click.cell, adds);
    // The last block is the one begun above, or with Shift the existing one. drag_to sets the flag
    // once the pointer really moves.
    g.selection.back().is_dragged = false;
    start_drag(g, {.of = grid_drag::cells, .grasped = click.cell});
    grid_request_cell_move(g, {.to = click.cell,
                               .scrolls = false,
                               .selection = extends ? with_selection::extend : with_selection::restart,
                               .by_click = true});
}

// Points over the titles or outside the window are drawn to the nearest pixel of the cell area.
// The 1 keeps the right and bottom limits on the last pixel inside. The final clamp covers the
// space beyond the last row or column.
grid_cell nearest_cell(const grid_state& g, point at) {
    const rect cells =
        os_client_rect(g.window()).shrunk({grid_band(g, grid_axis::rows), grid_band(g, grid_axis::columns), 1, 1});
    return g.clamped(
        grid_cell_position(g, {std::clamp(at.x, cells.left, cells.right), std::clamp(at.y, cells.top, cells.bottom)}));
}

// Worked out from the selection each time, so that steps don't add up. If the selection starts at
// row 2 and was grasped at row 3, a pointer over row 6 puts the outline at row 5.
void move_outline(grid_state& g, grid_cell under) {
    grid_cell corner = g.selection[0].first;
    for (const grid_axis axis : grid_axes) corner[axis] += under[axis] - g.drag.grasped[axis];
    g.drag.outline = grid_block::at(corner, g.selection[0].size());
    grid_clamp_block(g, g.drag.outline);
}

void drag_to(grid_state& g, point at) {
    const grid_cell under = nearest_cell(g, at);
    // Small movements within the pressed cell leave the click a click. Once the mouse is captured,
    // coming back to that cell is part of the drag.
    if (g.drag.of == grid_drag::cells && under == g.drag.grasped && os_capture() != g.window()) return;
    g.drag.latest = at;
    // After a real movement, letting go must neither pass on a click nor begin an edit.
    g.drag.ends_in_click = g.drag.begins_edit = false;
    if (os_capture() != g.window()) os_set_capture(g.window());
    // The timer is started once for each drag; its ticks keep scrolling while the pointer rests
    // outside the cells.
    if (!std::exchange(g.drag.ticks, true)) os_set_timer(g.window(), grid_timer::drag, grid_timer::seconds);
    switch (g.drag.of) {
    case grid_drag::cells: g.selection.back().is_dragged = true; return grid_select_extend(g, under);
    case grid_drag::titles: return grid_stretch_lines(g, g.drag.axis, under[g.drag.axis]);
    case grid_drag::border: g.drag.size = std::max(0, grid_along(g.drag.axis, at) - g.drag.grip); break;
    case grid_drag::block: move_outline(g, under); break;
    case grid_drag::none: break;
    }
    // Border and block drags have changed only g.drag so far, so the window must be drawn again to
    // show them.
    os_invalidate(g.window());
}

void edit_cell(grid_state& g) {
    grid_begin_edit(g);
    grid_set_input_mode(g, gui_input_mode::in_cell);
}

void finish_drag(grid_state& g, shift_state shift) {
    // A copy is needed, as grid_end_drag empties g.drag. The drag is over before any event is
    // raised, so what the events lead to finds none in progress.
    const grid_drag drag = g.drag;
    grid_end_drag(g);
    if (drag.begins_edit) return edit_cell(g);
    if (drag.ends_in_click) grid_forward_click(g);
    if (drag.of == grid_drag::cells || drag.of == grid_drag::titles) grid_raise_grid_select(g);
    // A block let go where it was picked up is not dropped.
    if (drag.of == grid_drag::block && drag.outline != g.selection[0])
        grid_drop_block(g, g.selection[0], drag.outline.first, shift);
    if (drag.of == grid_drag::border) grid_finish_border_drag(g, drag);
}

} // namespace

// Also serves to abandon a drag, since it raises no events. Calling it without a drag only clears
// late_drag.
void grid_end_drag(grid_state& g) {
    g.late_drag = {};
    // Emptied before the capture is released, so that a message sent by the release finds no drag
    // to end.
    if (std::exchange(g.drag, {}).of == grid_drag::none) return;
    os_kill_timer(g.window(), grid_timer::drag);
    if (os_capture() == g.window()) os_set_capture(window_id::none);
    os_invalidate(g.window());
}

// Runs on the last point seen, as a resting pointer sends no moves. Resizing doesn't scroll, and a
// drag over titles scrolls along its own axis only.
void grid_autoscroll_step(grid_state& g) {
    if (g.drag.of == grid_drag::none || g.drag.of == grid_drag::border) return;
    const point at = g.drag.latest;
    for (const grid_axis axis : grid_axes) {
        if (g.drag.of == grid_drag::titles && axis != g.drag.axis) continue;
        if (grid_along(axis, at) < grid_cells_start(g, axis)) grid_scroll_by(g, axis, -1);
        if (grid_along(axis, at) >= grid_along(axis, os_client_rect(g.window()).size())) grid_scroll_by(g, axis, 1);
    }
    // After scrolling, other cells lie under the same point, so the selection or outline has to be
    // extended to them.
    drag_to(g, at);
}

// The order of the tests decides what a press means. Borders come before the check for lines,
// because the grip of the last border reaches a little beyond it. The corner, where both indices
// are negative, selects everything.
void grid_mouse_default(grid_state& g, const cell_click& click) {
    if (!grid_has_focus(g)) os_set_focus(g.window()), grid_focus_current_input(g);
    if (const auto border = grid_resize_hit(g, click.at)) return grid_start_border_drag(g, *border, click.at);
    if (os_key_is_down(key::left_button) && ctl_begin_move(g.object, click.at)) return;
    if (!is_over_lines(g, click.cell)) return;
    if (g.has(click.cell)) return press_cell(g, click);
    if (click.cell.row < 0 && click.cell.column < 0) return grid_select_all(g);
    press_title(g, click.cell.column < 0 ? grid_axis::rows : grid_axis::columns, click);
}

// Only a double click on the current cell edits it; on another cell it acts as a single press.
// Editing waits until the button is let go, and drag_to cancels it if the pointer moves away.
void grid_double_click_default(grid_state& g, const cell_click& click) {
    if (grid_auto_fit_at_border(g, click.at)) return;
    if (click.cell != g.current) return grid_mouse_default(g, click);
    start_drag(g, {.of = grid_drag::cells, .grasped = click.cell, .begins_edit = true});
    if (g.drag.of == grid_drag::none) edit_cell(g); // no button is held
}

void grid_mouse_down(grid_state& g, const msg::mouse_down& down) {
    const bool is_left = down.which == button::left;
    const cell_click click{down.at, grid_cell_position(g, down.at), down.shift};
    // Recorded before the event is signalled: moves and the release that arrive during a callback
    // are kept in it for grid_catch_up.
    if (is_left) g.press = {down.at};
    // Picking up the selection raises no cell_down. A double click there goes on as one on the
    // cell.
    if (is_left && !down.twice && is_on_selection_border(g, down.at))
        return start_drag(g, {.of = grid_drag::block, .grasped = nearest_cell(g, down.at), .outline = g.selection[0]});
    if (grid_mouse_event(g, down.twice ? gui_event::cell_dbl_click : gui_event::cell_down, down.at, int(down.which),
                         down.shift))
        return;
    if (is_left) down.twice ? grid_double_click_default(g, click) : grid_mouse_default(g, click);
}

void grid_mouse_up(grid_state& g, const msg::mouse_up& up) {
    // The drag ends before cell_up is signalled, so a callback sees its outcome.
    if (up.which == button::left) g.press.released = up, finish_drag(g, up.shift);
    grid_mouse_event(g, gui_event::cell_up, up.at, int(up.which), up.shift);
}

void grid_mouse_move(grid_state& g, const msg::mouse_move& move) {
    const bool is_held = move.held & int(button::left);
    // The release never reached the Grid, so the drag is given up without its result.
    if (!is_held) grid_end_drag(g);
    if (is_held && !g.press.released) g.press.moved = move;
    // Without the button held, grid_end_drag has just cleared late_drag, so only a drag still
    // under way is taken up.
    if (g.late_drag.of != grid_drag::none) g.drag = std::exchange(g.late_drag, {});
    if (g.drag.of != grid_drag::none) return drag_to(g, move.at);
    const grid_cell cell = grid_cell_position(g, move.at);
    grid_hover(g, is_over_lines(g, cell) ? std::optional(cell) : std::nullopt);
    grid_set_cursor(g, move.at);
    grid_mouse_event(g, gui_event::cell_over, move.at, move.held, move.shift);
}

// Replays what came in while a callback ran. The move goes first, since it turns late_drag into a
// real drag that the release can then finish. Without a move, the release merely discards
// late_drag.
void grid_catch_up(grid_state& g, point pressed) {
    if (g.press.at != pressed) return; // he has pressed elsewhere since then
    const grid_press late = std::exchange(g.press, {});
    if (late.moved) grid_mouse_move(g, *late.moved);
    if (late.released) finish_drag(g, late.released->shift);
}

// Turns too small for a line are added up. With a notch of 120, vertical scrolling takes 40 for a
// line, so a turn of 100 scrolls 2 lines and leaves 20. Division truncates toward zero, so -100
// likewise gives -2 and leaves -20.
void grid_mouse_wheel(grid_state& g, const msg::mouse_wheel& wheel) {
    const bool is_down = wheel.along == direction::vertical && !wheel.shift.shift;
    const int per_line = msg::mouse_wheel::notch / (is_down ? lines_in_a_notch : 1);
    g.wheel_turned += wheel.turned;
    if (const int lines = g.wheel_turned / per_line)
        grid_scroll_by(g, is_down ? grid_axis::rows : grid_axis::columns, -lines);
    g.wheel_turned %= per_line;
}

} // namespace zalvor
