// How a Grid shows: where its lines lie in the pixels of the client area, what its cells and titles say, and their
// painting. Scrolling and painting look at no more lines than are in view: what needs all of them is measured once.
#pragma once

#include "gui/fields/field_types.h"
#include "gui/grid/model/grid_model.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

namespace zalvor {

constexpr int grid_along(grid_axis axis, point at) { return axis == grid_axis::rows ? at.y : at.x; }
constexpr int grid_along(grid_axis axis, extent size) { return axis == grid_axis::rows ? size.height : size.width; }
inline int grid_client_length(const grid_state& g, grid_axis axis) {
    return grid_along(axis, os_client_rect(g.window()).size());
}
constexpr int grid_title_padding = 6;

// grid_layout.cpp
struct shown_line {
    int line, start, size; // with its grid line, which lies at the end
    int end() const { return start + size; }
};
using shown_lines = std::vector<shown_line>;

int grid_band(const grid_state& g, grid_axis axis);        // how thick the titles of these lines are
int grid_cells_start(const grid_state& g, grid_axis axis); // the pixel behind the other titles
int grid_line_type(const grid_state& g, grid_axis axis, int line);
int grid_line_width(const grid_state& g, grid_axis axis, int line);
int grid_own_size(const grid_state& g, grid_axis axis, int line);  // as CellWidths or CellHeights means it
int grid_line_size(const grid_state& g, grid_axis axis, int line); // as it is shown
const line_edges& grid_line_edges(const grid_state& g, grid_axis axis);
std::int64_t grid_free_offset(const grid_state& g, grid_axis axis, int rank);   // pixels of so many unlocked lines
std::int64_t grid_place_offset(const grid_state& g, grid_axis axis, int place); // of all places before it
shown_lines grid_visible_lines(const grid_state& g, grid_axis axis);
by_axis<shown_lines> grid_visible_cells(const grid_state& g);
shown_line grid_line_anywhere(const grid_state& g, grid_axis axis, int line); // also out of view
int grid_line_at_pixel(const grid_state& g, grid_axis axis, int pixel);       // behind the last the count
std::optional<shown_line> grid_find_line(const shown_lines& lines, int line);
rect grid_rect_of(const grid_state& g, shown_line row, shown_line column);        // without its grid lines
std::optional<rect> grid_visible_rect(const grid_state& g, grid_cell cell);       // of a cell or a title
std::optional<rect> grid_cell_or_title_rect(const grid_state& g, grid_cell cell); // also of one that is out of view
rect grid_control_rect(const grid_state& g, rect cell);        // of an input or its likeness: no larger than the Grid
rect grid_block_rect(const grid_state& g, grid_block block);   // what shows of it
grid_cell grid_cell_position(const grid_state& g, point at);   // title_line in a band; the count behind the last line
grid_cell grid_cell_from_point(const grid_state& g, point at); // also one scrolled under the titles; negative: none
void grid_default_row_height(grid_state& g);
void grid_invalidate_block(const grid_state& g, grid_block block);
void grid_follow_view(grid_state& g); // other lines show: so do the bars, and what lies on the cells
void grid_refresh(grid_state& g);     // the lines may have other sizes too

// grid_scroll.cpp
bool grid_scroll_to(grid_state& g, grid_cell origin);
void grid_go_back(grid_state& g, grid_axis axis); // when there are fewer lines
void grid_scroll_by(grid_state& g, grid_axis axis, int lines);
void grid_make_visible(grid_state& g, grid_cell cell); // a negative line leaves its axis alone
int grid_page(const grid_state& g, grid_axis axis);    // in lines
void grid_update_scroll_bars(grid_state& g);
void grid_follow_scroll_bar(grid_state& g, const msg::scrolled& bar);

// grid_cells.cpp
struct cell_style { // what all cells of a type share
    object_number input;
    bool shows_input;
    font face;
    colour ink, ground;
    field_format format;
};
object_number grid_cell_input_object(const grid_state& g, grid_cell cell);
cell_style grid_type_style(const grid_state& g, int type);
cell_style grid_cell_style(const grid_state& g, grid_cell cell);
struct style_cache { // for one walk over cells
    const grid_state& g;
    std::map<int, cell_style> styles = {};
    const cell_style& of(grid_cell cell);
};
font grid_cell_font(const grid_state& g, int type);
colour grid_colour_item(const grid_state& g, prop::code list, int index, colour otherwise);
std::optional<colour> grid_colour_item(const grid_state& g, prop::code list, int index);

struct cell_text {
    std::u32string text = {};
    bool is_numeric = false;
};
enum class text_form : bool { shown, to_edit };
cell_text grid_cell_text(const grid_state& g, grid_cell cell, const cell_style& style,
                         text_form form = text_form::shown);
using cell_text_visitor = std::function<void(grid_cell, const cell_style&, const std::u32string&)>;
void grid_each_cell_text(const grid_state& g, grid_block block, const cell_text_visitor& visit);
alignment grid_cell_alignment(const cell_style& style, bool is_numeric);
bool grid_cell_is_checked(const grid_state& g, grid_cell cell);

struct aligned_widths { // of a text, around AlignChar or behind its last digit; 0 for one without either
    int before = 0, after = 0;
};
aligned_widths grid_aligned_widths(const grid_state& g, const font& face, std::u32string_view text);
aligned_widths grid_column_align_offset(grid_state& g, int column); // the greatest
void grid_realign(grid_state& g, grid_block changed);

// grid_titles.cpp
struct title_box {
    int index, line; // its last line
    bool is_leaf;    // the title of a single line; others are of groups
    rect place;      // with its grid lines
};
std::u32string grid_title_text(const grid_state& g, grid_axis axis, int index);
std::vector<title_box> grid_visible_titles(const grid_state& g, grid_axis axis);
int grid_title_at_point(const grid_state& g, grid_axis axis, point at); // negative: there is none
extent grid_measure_title(const grid_state& g, grid_axis axis, int index);
void grid_paint_titles(const grid_state& g, canvas& on, const region& area);
void grid_hover(grid_state& g, std::optional<grid_cell> cell); // or a title; nothing: the mouse is over neither

// grid_marks.cpp: the pictures of the row tree and of sorted columns.
int grid_tree_indent(const grid_state& g, int row); // where its title's text begins; 0 without a tree
void grid_paint_row_tree(const grid_state& g, canvas& on, rect title, int row);
int grid_tree_hit(const grid_state& g, point at); // the row whose node is there, or negative
image grid_sort_image(const grid_state& g, int column);

// grid_input_place.cpp. The input is the object that serves the current cell, if there is one.
window_id grid_input_window(const grid_state& g);
gui_settings& grid_input_settings(const grid_state& g);
bool grid_owns_input(const grid_state& g);   // else it has another parent, and a field of the Grid's own shows its text
bool grid_has_focus(const grid_state& g);    // or its input has
bool grid_expects_keys(const grid_state& g); // it has the focus, or gets it when its form is active again
void grid_place_input(grid_state& g);

// grid_paint.cpp
void grid_paint(grid_state& g, canvas& on, const region& area);
colour grid_line_colour(const grid_state& g, grid_axis axis, int line);
colour grid_selected_colour(const grid_state& g, colour ground);

// grid_graphics.cpp
void grid_refresh_graphics(const grid_state& g);
void grid_paint_graphics(const grid_state& g, canvas& on, rect cells, int layer);

// grid_sizes.cpp
int grid_size_to_pixels(const grid_state& g, grid_axis axis, double units);
double grid_size_to_coords(const grid_state& g, grid_axis axis, int pixels);
void grid_sizes_to_pixels(const grid_state& g, prop::code code, grid_axis axis); // as the property has been given
held grid_sizes_to_coords(const grid_state& g, prop::code code, grid_axis axis);
// The height of a row or width of a column that would fit. title_line: that of the band of column or row titles.
int grid_auto_fit(grid_state& g, grid_axis axis, int line, bool with_title);

// grid_comments.cpp. A negative length is one that was not given.
void grid_comment_add(grid_state& g, grid_cell cell, held text, extent size);
held grid_comment_value(const grid_comment& comment);
held grid_comment_get(grid_state& g, grid_cell cell); // empty: there is none
void grid_comment_show(grid_state& g, grid_cell cell, std::u32string text, extent size, bool transient);
void grid_comment_hide(grid_state& g, std::optional<grid_cell> cell); // nothing: all of them
void grid_comment_delete(grid_state& g, grid_cell cell);
void grid_delete_comments(grid_state& g, const std::function<bool(grid_cell)>& goes);
held grid_comments_value(const grid_state& g, const std::function<bool(grid_cell)>& wanted); // to be restored
void grid_restore_comments(grid_state& g, held saved);
void grid_comment_bring_to_front(grid_state& g, grid_cell cell);
void grid_shift_comments(grid_state& g, grid_axis axis, int line, bool inserted);
void grid_copy_comments(grid_state& g, grid_axis axis, int from, int to);
void grid_place_comments(grid_state& g);
void grid_paint_comment_marks(const grid_state& g, canvas& on);
void grid_comment_control_indicator(grid_state& g, window_id input); // over the current cell; none: no mark
void grid_comment_hover(grid_state& g, std::optional<grid_cell> cell);
void grid_comment_hover_show(grid_state& g);

namespace grid_timer {
enum : int { drag = 1, comment };
constexpr double seconds = 0.1;
} // namespace grid_timer

} // namespace zalvor
