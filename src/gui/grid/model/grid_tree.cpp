// The tree of a Grid's rows. Each row counts the closed nodes above it, and shows when there is none.
#include "gui/grid/control/grid_control.h"

namespace zalvor {

namespace {

bool is_closed(const grid_state& g, int node) { return g.hidden_depths[node + 1] > g.hidden_depths[node]; }

} // namespace

bool grid_row_is_leaf(const grid_state& g, int row) {
    return row < 0 || row >= std::ssize(g.tree_depths) - 1 || g.tree_depths[row + 1] <= g.tree_depths[row];
}

bool grid_row_is_hidden(const grid_state& g, int row) {
    return row >= 0 && row < std::ssize(g.hidden_depths) && g.hidden_depths[row] != 0;
}

void grid_set_row_tree_depth(grid_state& g) {
    g.tree_depths = grid_ints_of(g.stored(prop::row_tree_depth));
    g.has_nodes = std::ranges::any_of(g.tree_depths, std::identity{});
    grid_set_visible_depth(g, 0);
}

void grid_set_visible_depth(grid_state& g, int depth) {
    g.hidden_depths = g.tree_depths;
    for (int& hidden : g.hidden_depths) hidden = std::max(0, hidden - depth);
    grid_refresh(g);
}

void grid_expand_row(grid_state& g, int row, bool expand) {
    if (grid_row_is_leaf(g, row) || is_closed(g, row) != expand) return;
    for (int below = row + 1; below < std::ssize(g.tree_depths) && g.tree_depths[below] > g.tree_depths[row]; ++below)
        g.hidden_depths[below] = std::max(0, g.hidden_depths[below] + (expand ? -1 : 1));
    grid_refresh(g);
    if (!expand && grid_row_is_hidden(g, g.current.row)) grid_move_current_cell(g, {.to = {row, g.current.column}});
}

void grid_toggle_row(grid_state& g, int row) {
    if (!grid_row_is_leaf(g, row))
        grid_raise(g, is_closed(g, row) ? gui_event::expanding : gui_event::retracting, {row});
}

// A new row is a sibling of the one that it displaces.
void grid_shift_tree(grid_state& g, int row, bool inserted) {
    if (row >= std::ssize(g.tree_depths)) return;
    for (std::vector<int>* const depths : {&g.tree_depths, &g.hidden_depths}) {
        if (inserted)
            depths->insert(depths->begin() + row, int((*depths)[row]));
        else
            depths->erase(depths->begin() + row);
    }
    for (int at = row; at < std::ssize(g.tree_depths); ++at) { // the children of a node that has gone move up
        const int deepest = at == 0 ? 0 : g.tree_depths[at - 1] + 1,
                  most_hidden = at == 0 ? 0 : g.hidden_depths[at - 1] + 1;
        g.tree_depths[at] = std::min(g.tree_depths[at], deepest);
        g.hidden_depths[at] = grid_row_is_leaf(g, at - 1) ? std::min(g.hidden_depths[at], std::max(0, most_hidden - 1))
                                                          : g.hidden_depths[at];
    }
    g.keep(prop::row_tree_depth, grid_int_vector(g.tree_depths));
}

} // namespace zalvor
