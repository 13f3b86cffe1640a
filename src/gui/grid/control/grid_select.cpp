// The selection of a Grid: one block of cells or several, as CellSelect allows.
#include "gui/classes/codes/grid_codes.h"
#include "gui/events/signalling.h"
#include "gui/grid/control/grid_control.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "platform/windows/window.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

using namespace cell_select;
// Both are indexed by the axis whose lines are selected, so one_line[axis] | several_lines[axis]
// puts the same question for rows and for columns.
constexpr by_axis<unsigned> one_line{rows, columns}, several_lines{multi_rows, multi_columns};

// True as soon as one of the given kinds is set; the kinds are bits and may be combined.
bool selects_by(const grid_state& g, unsigned kinds) { return g.settings().cell_select & kinds; }

void grid_invalidate_selection(const grid_state& g) { os_invalidate(g.window()); } // the titles show it too

// std::exchange stores the block and hands back the former one, so a drag within the same cell
// causes no repaint. The selection must hold at least one block.
void replace_last(grid_state& g, const selected_block& block) {
    if (std::exchange(g.selection.back(), block) != block) grid_invalidate_selection(g);
}

// Lays the block between its fixed anchor and the new moving corner. An axis along which whole
// lines run keeps its extent: whole rows 2 to 4, anchored at row 2 and stretched to row 6, become
// rows 2 to 6 and still reach over all columns.
selected_block stretched(selected_block block, grid_cell to) {
    block.moving = to;
    const grid_block between = grid_block::between(block.anchor, to);
    for (const grid_axis axis : grid_axes)
        if (!block.is_whole[grid_other(axis)])
            block.first[axis] = between.first[axis], block.last[axis] = between.last[axis];
    return block;
}

} // namespace

bool grid_allows_blocks(const grid_state& g) { return selects_by(g, any | partial | multi | multi_partial); }
bool grid_allows_several(const grid_state& g) { return selects_by(g, multi | multi_partial); }
// Copies the corners alone; anchor, moving corner and the marks of whole lines stay behind in
// g.selection.
std::vector<grid_block> grid_selection_list(const grid_state& g) { return {g.selection.begin(), g.selection.end()}; }

// Every path leaves at least one block behind, which the functions here rely on when they use
// selection.back() or selection[0]. If the Grid allows no selection, the first cell of the first
// block is all that is taken over.
void grid_install_selection(grid_state& g, std::span<const grid_block> blocks) {
    if (blocks.empty()) return grid_select_start(g, g.current);
    if (g.settings().cell_select == none) return grid_select_start(g, blocks[0].first);
    g.selection.clear();
    for (const grid_block block : blocks) g.selection.push_back({block});
    grid_invalidate_selection(g);
}

void grid_set_selection(grid_state& g, grid_block block) { grid_install_selection(g, {&block, 1}); }

// The question whether there is a selection has to come before the clear, since afterwards nothing
// would tell that old blocks must vanish from the window.
void grid_select_start(grid_state& g, grid_cell cell, bool add) {
    if (add || grid_has_selection(g)) grid_invalidate_selection(g);
    if (!add) g.selection.clear();
    g.selection.push_back({{cell, cell}});
}

// Both axes follow the moving corner again, because the marks of whole lines are dropped first.
// With the anchor at (1, 1), extending to (3, 0) gives rows 1 to 3 and columns 0 to 1. A target
// outside the Grid is clamped.
void grid_select_extend(grid_state& g, grid_cell to) {
    if (!grid_allows_blocks(g)) return;
    g.selection.back().is_whole = {};
    replace_last(g, stretched(g.selection.back(), g.clamped(to)));
}

void grid_extend_selection_key(grid_state& g, grid_axis axis, int step) {
    const selected_block block = g.selection.back();
    // Whole rows already reach over all columns, so a step along the columns has nothing to
    // extend. Where blocks are not allowed, whole lines may still grow along their own axis.
    if (block.is_whole[grid_other(axis)] || (!grid_allows_blocks(g) && !block.is_whole[axis])) return;
    grid_cell to = block.moving, in_view{-1, -1};
    // Takes at least one step and then passes over lines of size 0: from row 3, with rows 4 and 5
    // at size 0, a step of 1 ends at row 6. The test for being in the Grid comes first, so no size
    // is asked for a line that does not exist. A step of 0 would never leave such a line.
    do to[axis] += step;
    while (g.has(to) && grid_line_size(g, axis, to[axis]) == 0);
    if (!g.has(to)) return;
    replace_last(g, stretched(block, to));
    // The other coordinate stays -1, so just the line that was reached is named for the view to
    // follow.
    in_view[axis] = to[axis];
    grid_make_visible(g, in_view);
}

// Widens the last block over the full length of its lines and keeps which lines they are: rows 2
// to 3 of column 1 become rows 2 to 3 of all columns. Anchor and moving corner stay, so a later
// stretch still starts from the same line.
void grid_select_whole(grid_state& g, grid_axis axis) {
    if (!selects_by(g, any | multi | one_line[axis] | several_lines[axis])) return;
    selected_block block = g.selection.back();
    const grid_axis along = grid_other(axis);
    block.is_whole[axis] = true;
    block.first[along] = 0, block.last[along] = g.all().last[along];
    replace_last(g, block);
}

// Answers false, with the selection untouched, if the setting forbids such lines or the first one
// lies past the end. A last line past the end is cut back to the end, so a caller may pass a large
// number for "to the end".
bool grid_select_lines(grid_state& g, grid_axis axis, int first, int last, bool add) {
    if (!selects_by(g, any | multi | one_line[axis] | several_lines[axis]) || first >= g.count(axis)) return false;
    grid_cell anchor, end = g.all().last;
    anchor[axis] = first, end[axis] = std::min(last, end[axis]);
    // Adding is granted only where several blocks of this kind are allowed; otherwise the new
    // lines replace the selection. The single cell pushed here is what replace_last then turns
    // into the whole lines.
    grid_select_start(g, anchor, add && selects_by(g, multi | several_lines[axis]));
    selected_block block{grid_block::between(anchor, end), anchor, end};
    block.is_whole[axis] = true;
    replace_last(g, block);
    return true;
}

// Changes just the coordinate along the axis. The block keeps its mark of whole lines, so
// stretched leaves the length of the lines alone.
void grid_stretch_lines(grid_state& g, grid_axis axis, int to) {
    grid_cell moving = g.selection.back().moving;
    moving[axis] = to;
    replace_last(g, stretched(g.selection.back(), g.clamped(moving)));
}

void grid_select_all(grid_state& g) {
    // If everything is selected already, no second event is raised.
    if (!selects_by(g, any | whole | multi) || g.selection[0] == g.all()) return;
    grid_set_selection(g, g.all());
    grid_raise_grid_select(g);
}

// Anchor and moving corner are clamped too, or the next extension would start from a line that has
// gone.
void grid_clamp_selection(grid_state& g) {
    for (selected_block& block : g.selection)
        for (grid_cell* const corner : {&block.first, &block.last, &block.anchor, &block.moving})
            *corner = g.clamped(*corner);
}

// Shifts a block back into the Grid before it cuts anything off. In 10 rows, a block of 5 from row
// 8 gets the corner min(8, 10 - 5) = 5 and covers rows 5 to 9; one of 12 rows starts at 0 and is
// cut to 0 to 9. An empty block, or a Grid without lines, answers false and leaves the block
// unchanged.
bool grid_clamp_block(const grid_state& g, grid_block& block) {
    const grid_cell size = block.size();
    grid_cell corner;
    for (const grid_axis axis : grid_axes) {
        if (size[axis] < 1 || g.count(axis) == 0) return false;
        corner[axis] = std::max(0, std::min(block.first[axis], g.count(axis) - size[axis]));
    }
    block = {corner, g.clamped(grid_block::at(corner, size).last)};
    return true;
}

// Puts blocks that line up along one axis into the order of their lines and drops equal
// neighbours; blocks at rows 5 and 0 of the same columns become 0, then 5. Blocks that do not line
// up keep their order.
void grid_sort_selection(grid_state& g) {
    std::vector<grid_block> blocks = grid_selection_list(g);
    const std::optional<grid_axis> axis = grid_selection_layout(blocks);
    if (blocks.size() < 2 || !axis) return;
    std::ranges::stable_sort(blocks, {}, [&](const grid_block& block) { return block.first[*axis]; });
    blocks.erase(std::unique(blocks.begin(), blocks.end()), blocks.end());
    grid_install_selection(g, blocks);
}

// The axis along which the blocks may differ, while all agree in their extent on the other one:
// rows 0 to 1 and rows 4 to 5, both in columns 2 to 3, give rows. One block, or none, gives the
// first of grid_axes; an empty span is not read, since the predicate is then not called.
std::optional<grid_axis> grid_selection_layout(std::span<const grid_block> blocks) {
    for (const grid_axis axis : grid_axes) {
        const grid_axis shared = grid_other(axis);
        const auto is_in_line = [&](grid_block block) {
            return block.first[shared] == blocks[0].first[shared] && block.last[shared] == blocks[0].last[shared];
        };
        if (std::ranges::all_of(blocks, is_in_line)) return axis;
    }
    return {};
}

// Two items, first corners and last corners, each a row and a column with the origin added. The
// setting decides the shape, not the number of blocks: where several are allowed even one block
// gives a matrix of 1 by 2, otherwise the answer is a vector of 2.
held grid_selection_value(const grid_state& g, int origin) {
    const bool is_matrix = selects_by(g, multi | multi_rows | multi_columns | multi_partial);
    const auto corners = [&](grid_cell grid_block::* corner) {
        const word count = is_matrix ? g.selection.size() : 1;
        pocket* const made =
            is_matrix ? pock_new_matrix(element_type::int32, count, 2) : pock_new(element_type::int32, 1, 2);
        std::int32_t* next = made->data<std::int32_t>();
        for (word i = 0; i < count; ++i)
            for (const grid_axis axis : grid_axes) *next++ = (g.selection[i].*corner)[axis] + origin;
        return held(made);
    };
    return pock_strand([&] { return corners(&grid_block::first); }, [&] { return corners(&grid_block::last); });
}

// The way back from grid_selection_value: a vector of 2 for one block, or a matrix with 2 columns
// for several. Both arrays must be there and agree in rank and length. Blocks that stick out are
// shifted in by grid_clamp_block; an empty one is an error.
std::vector<grid_block> grid_selection_from_arrays(const grid_state& g, slot& firsts, slot& lasts) {
    gui_require(firsts && lasts);
    const std::vector<std::int64_t> first = pock_ints(firsts), last = pock_ints(lasts);
    gui_require(first.size() == last.size(), err::length);
    gui_require(firsts->rank() == lasts->rank(), err::rank);
    gui_require_rank(firsts.value, 1, 2);
    gui_require(firsts->shape()[firsts->rank() - 1] == 2, err::length);
    // The bounds are -536870912 and 1073741823, so the largest extent is about 1.6 thousand
    // million and still fits an int.
    const auto line = [](std::int64_t index) { // so far within the range of int that no block's size overflows
        return int(std::clamp<std::int64_t>(index, INT32_MIN / 4, INT32_MAX / 2)) - quad_io();
    };
    std::vector<grid_block> blocks;
    for (std::size_t i = 0; i < first.size(); i += 2) {
        blocks.push_back({{line(first[i]), line(first[i + 1])}, {line(last[i]), line(last[i + 1])}});
        gui_require(grid_clamp_block(g, blocks.back()));
    }
    return blocks;
}

// Sorts g.selection itself before it reports it, so afterwards back() may be another block than
// the one last extended. Without a selection no event is raised. The event carries the corners
// counted from 0.
void grid_raise_grid_select(grid_state& g) {
    grid_sort_selection(g);
    if (!grid_has_selection(g)) return;
    const temp_entry corners{grid_selection_value(g, 0)};
    evt_signal_event({gui_event::grid_select, g.object, {}, 0, &corners});
}

} // namespace zalvor
