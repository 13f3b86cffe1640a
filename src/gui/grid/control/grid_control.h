// What changes a Grid, and how a user works it: the selection, the current cell with the input object that lies on it,
// keys, the mouse and the clipboard.
#pragma once

#include "gui/grid/view/grid_view.h"

namespace zalvor {

// Lines and cells count from 0, but from ⎕IO where a slot names them. `undoable`: grid_undo can take the change back. A
// change that answers false found no such cell, or no lines at all.

// grid_changes.cpp. The window and the input follow.
enum class typed_value { stays, goes }; // in the current cell
void grid_cells_changed(grid_state& g, grid_block block, typed_value typed = typed_value::goes);
bool grid_set_cell_value(grid_state& g, grid_cell cell, const slot& value, bool undoable); // raises CellChanged
bool grid_set_cell_type(grid_state& g, grid_cell cell, int type);
bool grid_change_line_values(grid_state& g, grid_axis axis, int line, slot& values);
void grid_set_values(grid_state& g); // Values has been replaced
// Of title_line it sets TitleHeight (for rows) or TitleWidth.
bool grid_set_line_size(grid_state& g, grid_axis axis, int line, int size, bool undoable);
void grid_lock_lines(grid_state& g, grid_axis axis, slot& lines, bool lock);
void grid_set_row_tree_depth(grid_state& g);           // the property has been set
void grid_set_visible_depth(grid_state& g, int depth); // rows deeper in the tree are hidden
void grid_expand_row(grid_state& g, int row, bool expand);
void grid_toggle_row(grid_state& g, int row);

// grid_lines.cpp. A line's record is a nested vector of all that the properties say of it.
struct new_line {
    const slot& title;
    bool resizable;
    const slot& title_ink;
    int line_type;
};
void grid_add_new_line(grid_state& g, grid_axis axis, int before, const new_line& plan, bool undoable);
void grid_insert_line(grid_state& g, grid_axis axis, int before, const slot& record, bool undoable);
bool grid_delete_line(grid_state& g, grid_axis axis, int line, bool undoable);
int grid_duplicate_line(grid_state& g, grid_axis axis, int source, int before, bool undoable); // where the copy is

// grid_undo.cpp: these note what is about to be changed. A line that is deleted needs its record for that, one that
// gets another size the size that it has, and a new one nothing.
void grid_undo_push_line(grid_state& g, gui_event::number event, int line, held owned_record_or_size = {},
                         bool is_below_closed_node = false);
void grid_undo_push_cells(grid_state& g, gui_event::number event, std::span<const grid_block> blocks);
bool grid_undo(grid_state& g, int steps); // false: there were fewer

// grid_select.cpp
bool grid_allows_blocks(const grid_state& g); // any that the user draws
bool grid_allows_several(const grid_state& g);
std::vector<grid_block> grid_selection_list(const grid_state& g);
void grid_install_selection(grid_state& g, std::span<const grid_block> blocks);
void grid_set_selection(grid_state& g, grid_block block);
void grid_select_start(grid_state& g, grid_cell cell, bool add = false);
void grid_select_extend(grid_state& g, grid_cell to);
void grid_extend_selection_key(grid_state& g, grid_axis axis, int step);
void grid_select_whole(grid_state& g, grid_axis axis); // the last block becomes whole rows or columns
bool grid_select_lines(grid_state& g, grid_axis axis, int first, int last, bool add);
void grid_stretch_lines(grid_state& g, grid_axis axis, int to); // the last block of lines now ends there
void grid_select_all(grid_state& g);
void grid_clamp_selection(grid_state& g);
bool grid_clamp_block(const grid_state& g, grid_block& block); // moves it inside; false: it doesn't fit
void grid_sort_selection(grid_state& g);
std::optional<grid_axis> grid_selection_layout(std::span<const grid_block> blocks); // along which they make one
held grid_selection_value(const grid_state& g, int origin);                         // the first and the last corners
std::vector<grid_block> grid_selection_from_arrays(const grid_state& g, slot& firsts, slot& lasts);
void grid_raise_grid_select(grid_state& g);

// grid_input.cpp
enum class input_value { good, none, invalid, empty, wrongly_empty }; // the last: ValidIfEmpty is 0
edit_control* grid_input_field(const grid_state& g);
bool grid_cell_enterable(const grid_state& g, grid_cell cell);
void grid_show_input(grid_state& g);  // that of the current cell, loaded anew
void grid_renew_input(grid_state& g); // after a change by a program: what the user is typing there stays
void grid_release_input(grid_state& g);
void grid_focus_current_input(grid_state& g);
void grid_begin_edit(grid_state& g);    // a formatted value becomes the text to edit
void grid_forward_click(grid_state& g); // on the cell: its input's button is pressed, or its list opens
input_value grid_read_input(const grid_state& g, slot& value);
input_value grid_current_value(const grid_state& g, slot& value); // none unless the user has changed it
// Raises CellChange if the user has changed the value. `target` is the cell that the user goes to; {-1, -1} when
// `other` has the focus next. False: the value is refused.
bool grid_commit_input(grid_state& g, grid_cell target, std::optional<object_number> other = {});
void grid_commit_value(grid_state& g, grid_cell target, const slot& value, object_number origin);

// grid_keys.cpp
enum class with_selection { restart, extend, keep }; // as CellMove numbers them
struct cell_move {
    grid_cell to;
    bool scrolls = true;
    with_selection selection = with_selection::restart;
    bool by_click = false;
    bool commits = true;
};
std::optional<cell_move> grid_queued_move(const grid_state& g);    // the latest whose CellMove hasn't had its turn
grid_cell grid_next_current(const grid_state& g);                  // once all CellMoves are done
void grid_request_cell_move(grid_state& g, const cell_move& move); // raises CellMove
bool grid_move_current_cell(grid_state& g, const cell_move& move); // false: the value typed there is refused
gui_input_mode grid_input_mode(const grid_state& g);               // scroll, in_cell or auto_edit
void grid_set_input_mode(grid_state& g, gui_input_mode mode);      // unless it is one that stays
bool grid_key_down(grid_state& g, const msg::key_down& press);     // false: the key is the input's

// grid_mouse.cpp
struct cell_click {
    point at;
    grid_cell cell;
    shift_state shift;
};
void grid_mouse_down(grid_state& g, const msg::mouse_down& down);
void grid_mouse_up(grid_state& g, const msg::mouse_up& up);
void grid_mouse_move(grid_state& g, const msg::mouse_move& move);
void grid_mouse_wheel(grid_state& g, const msg::mouse_wheel& wheel);
void grid_mouse_default(grid_state& g, const cell_click& click);
void grid_double_click_default(grid_state& g, const cell_click& click);
void grid_catch_up(grid_state& g, point pressed); // the press there has had its turn, and is followed by its drag
void grid_autoscroll_step(grid_state& g);
void grid_end_drag(grid_state& g); // nothing comes of it

// grid_clip.cpp. A copy pair is a nested vector of the values of a block and their CellSet.
held grid_copy_data(grid_state& g, std::span<const grid_block> blocks); // empty: they make no one block
void grid_clipboard_put(const slot& pair);
held grid_clipboard_pair(const grid_state& g, grid_block target); // empty: it holds nothing for us
void grid_paste_rect(grid_state& g, grid_block block, const slot& pair);
void grid_cut_selection(grid_state& g, std::span<const grid_block> blocks);
int grid_paste_value(grid_state& g, grid_block target, const slot& pair, bool undoable,
                     std::optional<grid_block> moved_from = {});      // 0, or the error that GridPasteError has told
bool grid_copy_command(grid_state& g, gui_event::number copy_or_cut); // these: false leaves the key to the input
void grid_delete_command(grid_state& g);
bool grid_paste_command(grid_state& g);
void grid_drop_block(grid_state& g, grid_block from, grid_cell to, shift_state shift);

} // namespace zalvor
