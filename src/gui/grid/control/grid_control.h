// How a user works a Grid: the selection, the current cell with the input object that lies on it, keys, the mouse and
// the clipboard.
#pragma once

#include "gui/grid/view/grid_view.h"

namespace zalvor {

// grid_select.cpp
bool grid_has_selection(const grid_state& g);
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
void grid_stretch_lines(grid_state& g, grid_axis axis, int to);
void grid_select_all(grid_state& g);
void grid_clamp_selection(grid_state& g);
bool grid_clamp_block(const grid_state& g, grid_block& block); // moves it inside; false: it doesn't fit
void grid_sort_selection(grid_state& g);
std::optional<grid_axis> grid_selection_layout(std::span<const grid_block> blocks); // along which they make one
held grid_selection_value(const grid_state& g, int origin);                         // the first and the last corners
std::vector<grid_block> grid_selection_from_arrays(const grid_state& g, slot& firsts, slot& lasts);
void grid_raise_grid_select(grid_state& g);

// grid_input.cpp
enum class input_value { good, none, invalid, empty, wrongly_empty };
bool grid_has_focus(const grid_state& g); // or its input has
edit_control* grid_input_field(const grid_state& g);
bool grid_cell_enterable(const grid_state& g, grid_cell cell);
void grid_place_input(grid_state& g);
void grid_show_input(grid_state& g); // that of the current cell, loaded anew
void grid_release_input(grid_state& g);
void grid_focus_current_input(grid_state& g);
void grid_begin_edit(grid_state& g);
void grid_forward_click(grid_state& g);
input_value grid_read_input(const grid_state& g, slot& value);
input_value grid_current_value(const grid_state& g, slot& value); // none unless the user has changed it
// False: its value is refused. Another object may be the cause, and then there is no target.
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
void grid_request_cell_move(grid_state& g, const cell_move& move); // raises CellMove
bool grid_move_current_cell(grid_state& g, const cell_move& move);
gui_input_mode grid_input_mode(const grid_state& g);           // scroll, in_cell or auto_edit
void grid_set_input_mode(grid_state& g, gui_input_mode mode);  // unless it is one that stays
bool grid_key_down(grid_state& g, const msg::key_down& press); // false: the key is the input's

// grid_mouse.cpp
struct cell_click {
    point at;
    grid_cell cell;
    shift_state shift;
};
void grid_mouse_down(grid_state& g, const msg::mouse_down& down);
void grid_mouse_up(grid_state& g, const msg::mouse_up& up);
void grid_mouse_move(grid_state& g, const msg::mouse_move& move);
void grid_hover(grid_state& g, std::optional<grid_cell> cell); // or a title; nothing: the mouse is over neither
void grid_mouse_wheel(grid_state& g, const msg::mouse_wheel& wheel);
void grid_mouse_default(grid_state& g, const cell_click& click);
void grid_double_click_default(grid_state& g, const cell_click& click);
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
