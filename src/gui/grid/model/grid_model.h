// What a Grid holds. Its arrays are kept with the object like any other's, sizes in pixels; the rest is a grid_state,
// which is written among them before a save. Rows and columns are both "lines" of an axis, and count from 0. A line's
// "place" is where it is shown: the two differ once a line is locked.
#pragma once

#include "gui/classes/codes/grid_codes.h"
#include "gui/events/event_queue.h"
#include "platform/windows/drawing/font.h"
#include "platform/windows/message.h"

#include <list>
#include <map>
#include <optional>
#include <span>

namespace zalvor {

enum class grid_axis { rows, columns };
constexpr grid_axis grid_axes[] = {grid_axis::rows, grid_axis::columns};
constexpr grid_axis grid_other(grid_axis axis) {
    return axis == grid_axis::rows ? grid_axis::columns : grid_axis::rows;
}

template <class T> struct by_axis {
    T row{}, column{};
    auto operator<=>(const by_axis&) const = default;
    T& operator[](grid_axis axis) { return axis == grid_axis::rows ? row : column; }
    const T& operator[](grid_axis axis) const { return axis == grid_axis::rows ? row : column; }
};

using grid_cell = by_axis<int>;
constexpr int title_line = -1;                                        // the titles, in place of a row or column
constexpr int default_size = -1, fit_cells = -2, fit_with_title = -3; // in place of a size

struct grid_block {
    grid_cell first, last;
    bool operator==(const grid_block&) const = default;
    static grid_block between(grid_cell one, grid_cell other);
    static grid_block at(grid_cell corner, grid_cell size);
    int count(grid_axis axis) const { return last[axis] - first[axis] + 1; }
    grid_cell size() const { return {count(grid_axis::rows), count(grid_axis::columns)}; }
    bool is_one_cell() const { return first == last; }
    bool covers(grid_axis axis, int line) const { return line >= first[axis] && line <= last[axis]; }
    bool contains(grid_cell c) const { return covers(grid_axis::rows, c.row) && covers(grid_axis::columns, c.column); }
};

struct selected_block : grid_block { // one cell alone counts as no selection
    grid_cell anchor = first, moving = last;
    by_axis<bool> is_whole = {}; // made whole rows or columns by the space bar
    bool is_dragged = false;     // since the latest press
};

// The properties that say the same of rows and of columns.
struct axis_properties {
    prop::code sizes, resizable, line_types, band, titles, title_depths, title_inks, title_grounds, title_aligns;
};
constexpr by_axis<axis_properties> grid_properties{
    {prop::cell_heights, prop::resize_rows, prop::row_line_types, prop::title_width, prop::row_titles,
     prop::row_title_depth, prop::row_title_f_col, prop::row_title_b_col, prop::row_title_align},
    {prop::cell_widths, prop::resize_cols, prop::col_line_types, prop::title_height, prop::col_titles,
     prop::col_title_depth, prop::col_title_f_col, prop::col_title_b_col, prop::col_title_align}};

namespace kept {
constexpr prop::code grid_undo = prop::code(first_private); // no property, but the changes that Undo takes back
}

struct grid_lock {
    int line, place;
};

// Titles of several levels. With the depths 0 1 1 0, title 0 is a group above titles 1 and 2. The leaves, titles 1, 2
// and 3, belong to lines 0, 1 and 2. Titles beyond the depths that were given are leaves, too.
struct title_tree {
    struct title {
        int parent, first_line, last_line;
        int levels; // of a title without parent: how many there are from it down to its deepest leaf
    };
    std::vector<title> titles;
    std::vector<int> leaves; // the title of each line

    int leaf_of(int line) const;
    title at(int index) const;
};

// Where the lines of an axis would begin if none were locked.
struct line_edges {
    int count = 0;
    int same_size = 0;                    // of every line, while the table is empty
    std::vector<std::int64_t> table = {}; // where each line begins, and where the last one ends
    std::vector<int> vanished = {};       // the rows without height, ascending

    std::int64_t start_of(int line) const;
    std::int64_t size_of(int line) const { return start_of(line + 1) - start_of(line); }
};

struct widest_text { // in a column
    int width = 0, row = 0;
};
struct column_alignment { // before AlignChar, and from there on
    widest_text before, after;
};

struct grid_node {
    int depth;
    bool is_closed;
};

struct grid_comment {
    enum class form { vector, matrix, nested };
    grid_cell cell;
    std::vector<std::u32string> rows = {};
    form given_as = form::vector;
    extent size = {};
    std::optional<point> offset = {}; // from its cell's upper right corner, once the user has moved it

    window_id window = window_id::none; // while it is shown, with:
    extent shown_size = {};
    bool transient = false; // it goes when the mouse leaves its cell
};

struct grid_drag {
    enum { none, cells, titles, border, block } of = none;
    grid_axis axis = grid_axis::rows;
    int line = 0;      // whose border is dragged
    int size = 0;      // what the line would get if the button were let go now
    int grip = 0;      // the pixel at which its size would be 0
    point latest = {}; // where the latest message saw the mouse. It may be further by now, and the button let go there
    grid_cell grasped = {};
    grid_block outline = {};
    bool ends_in_click = false; // when the button is let go, the input is clicked; cleared once the drag selects cells
    bool opens_list = false;    // for the input: it began on the arrow of a combo
    bool begins_edit = false;   // for the input: it is the second press of a double click
    bool ticks = false;         // its timer runs
};

struct grid_press { // of the left button, with what has come behind it
    point at = {-1, -1};
    std::optional<msg::mouse_move> moved = {}; // the latest
    std::optional<msg::mouse_up> released = {};
};

struct grid_state {
    object_number object = 0;
    gui_record* record = nullptr;

    grid_cell current, origin; // the origin is the place of the first cell that is shown
    std::vector<selected_block> selection{1};
    by_axis<std::vector<grid_lock>> locks; // by place
    std::vector<int> tree_depths, hidden_depths, sort_states;
    std::list<grid_comment> comments; // the uppermost first
    std::map<grid_cell, std::list<grid_comment>::iterator> comment_at;

    // What follows from the properties.
    by_axis<title_tree> titles;
    by_axis<int> default_sizes;
    int default_title_height = 0;
    bool has_nodes = false;                           // the row tree
    mutable by_axis<std::optional<line_edges>> edges; // measured when they are needed
    std::map<int, column_alignment> alignments;       // measured when they are needed, by column

    object_number input = 0;                 // that serves the current cell
    window_id shared_edit = window_id::none; // stands in the cell for an input that has another parent
    bool input_changed = false;              // by the user, since it was loaded
    bool input_is_formatted = false;         // it shows the cell's text, which is not yet the one to edit
    bool loading_input = false, setting_bars = false;
    grid_drag drag;
    grid_drag late_drag;  // its button was let go before the press had its turn: it begins if a move follows
    grid_press press;     // the latest
    int wheel_turned = 0; // less than a line
    std::optional<grid_cell> hovered;

    gui_settings& settings() const { return record->settings; }
    window_id window() const { return record->window; }
    held stored(prop::code code) const { return gui_stored(object, code); }
    int stored_int(prop::code code, word index, int otherwise) const; // one item answers for every index
    void keep(prop::code code, held owned) const;
    grid_cell size() const;
    int count(grid_axis axis) const { return size()[axis]; }
    bool has(grid_cell cell) const;
    grid_block all() const; // one cell when there is none
    grid_block line(grid_axis axis, int index) const;
    grid_cell clamped(grid_cell cell) const;
};

// Whoever enters a Grid's code holds this, so that the state outlives an object that a message destroys meanwhile.
std::shared_ptr<grid_state> grid_state_of(object_number grid);

bool grid_has_selection(const grid_state& g);

// Raises the event. If nothing is bound to it, its default is done at once: true. False: the event waits for its
// callback or is ignored, or its default has done nothing.
bool grid_raise(const grid_state& g, gui_event::number event, event_numbers numbers = {}, const slot* extra = nullptr,
                object_number related = 0);

void grid_notify_parent(const grid_state& g); // its data have changed: a PropertyPage wants to know

// grid_model.cpp: the cells.
int grid_cell_type(const grid_state& g, grid_cell cell); // from 0
bool grid_cellset_item(const grid_state& g, grid_cell cell);
held grid_cell_value(const grid_state& g, grid_cell cell); // one reference; empty when it is not set
void grid_set_cellset_item(grid_state& g, grid_cell cell, bool is_set);
void grid_fit_matrix(grid_state& g, prop::code code, bool fill); // it gets the shape of Values
void grid_complete_cellset(grid_state& g);                       // CellSet gets the shape of Values
enum class spare_sizes { wait, go };                             // for lines that come with the next Values
void grid_fit_vectors(grid_state& g, spare_sizes spare);         // CellHeights and the like get an item for each line
bool grid_has_each_size(const grid_state& g, grid_axis axis);    // else one serves all
void grid_expand_sizes(grid_state& g, grid_axis axis);           // an item for each line, also where one has served all
void grid_read_title_depths(grid_state& g, grid_axis axis);

// grid_arrays.cpp: pieces of arrays. A vector counts as a matrix of one row.
struct line_run {
    int first, count;
};
grid_cell grid_shape_of(held array);
std::vector<int> grid_ints_of(held array); // none for no array
held grid_part_of(held saved, word index); // which may have come from outside. Empty: it has none
held grid_int_vector(std::span<const int> numbers);
held grid_filled_matrix(grid_cell shape, bool with);
held grid_enclosed(held owned); // a scalar that holds it
held grid_gather_block(const slot& from, std::span<const line_run> rows, std::span<const line_run> columns);
held grid_gather_rect(const grid_state& g, prop::code matrix, grid_block block);
void grid_store_block(slot& array, grid_block block, slot& items);
void grid_assign_items(const grid_state& g, prop::code code, grid_block block, held owned); // where the array lies

// grid_locks.cpp
int grid_position_of_line(const grid_state& g, grid_axis axis, int line);
int grid_line_at_position(const grid_state& g, grid_axis axis, int place);
bool grid_is_locked(const grid_state& g, grid_axis axis, int line);
int grid_free_rank(const grid_state& g, grid_axis axis, int line);    // how many lines before it are not locked
int grid_free_line(const grid_state& g, grid_axis axis, int rank);    // rank 0: the first that isn't locked
int grid_free_places(const grid_state& g, grid_axis axis, int place); // how many places before it have no locked line
void grid_lock_line(grid_state& g, grid_axis axis, int line, int place); // negative: where it is
void grid_unlock_line(grid_state& g, grid_axis axis, int line);
held grid_lock_result(const grid_state& g, grid_axis axis);             // a row of lines, a row of their places
void grid_shift_locks_on_scroll(grid_state& g, grid_axis axis, int by); // by so many places, like the view
void grid_shift_locked_lines(grid_state& g, grid_axis axis, int line, bool inserted);
void grid_clip_locks(grid_state& g);

// grid_tree.cpp
bool grid_row_is_leaf(const grid_state& g, int row);
bool grid_row_is_hidden(const grid_state& g, int row);
std::optional<grid_node> grid_tree_node(const grid_state& g, int row); // nothing: the tree ends before it
void grid_insert_tree_node(grid_state& g, int row, std::optional<grid_node> node);
void grid_delete_tree_node(grid_state& g, int row);

} // namespace zalvor
