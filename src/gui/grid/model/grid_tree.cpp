// The tree of a Grid's rows. Each row counts the closed nodes above it, and shows when there is none.
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/grid/model/grid_model.h"

namespace zalvor {

namespace {

bool hides_below(const grid_state& g, int node) { return g.hidden_depths[node + 1] > g.hidden_depths[node]; }

std::vector<grid_node> nodes_of(const grid_state& g) {
    std::vector<grid_node> nodes;
    while (const std::optional<grid_node> next = grid_tree_node(g, int(nodes.size()))) nodes.push_back(*next);
    return nodes;
}

void set_nodes(grid_state& g, const std::vector<grid_node>& nodes) {
    g.tree_depths.clear();
    g.hidden_depths.clear();
    std::vector<int> closed_above; // their depths
    for (const grid_node node : nodes) {
        while (!closed_above.empty() && closed_above.back() >= node.depth) closed_above.pop_back();
        g.tree_depths.push_back(node.depth);
        g.hidden_depths.push_back(int(closed_above.size()));
        if (node.is_closed) closed_above.push_back(node.depth);
    }
    g.has_nodes = std::ranges::any_of(g.tree_depths, std::identity{});
    g.keep(prop::row_tree_depth, grid_int_vector(g.tree_depths));
}

} // namespace

bool grid_row_is_leaf(const grid_state& g, int row) {
    return row < 0 || row >= std::ssize(g.tree_depths) - 1 || g.tree_depths[row + 1] <= g.tree_depths[row];
}

bool grid_row_is_hidden(const grid_state& g, int row) {
    return row >= 0 && row < std::ssize(g.hidden_depths) && g.hidden_depths[row] != 0;
}

std::optional<grid_node> grid_tree_node(const grid_state& g, int row) {
    if (row >= std::ssize(g.tree_depths)) return {};
    return grid_node{g.tree_depths[row], !grid_row_is_leaf(g, row) && hides_below(g, row)};
}

// A row that brings no node is a sibling of the one that it displaces.
void grid_insert_tree_node(grid_state& g, int row, std::optional<grid_node> node) {
    if (!node) node = grid_tree_node(g, row);
    if (!node || row > std::ssize(g.tree_depths)) return;
    std::vector<grid_node> nodes = nodes_of(g);
    nodes.insert(nodes.begin() + row, *node);
    set_nodes(g, nodes);
}

// Its children keep their depths, and so fall to the node before it.
void grid_delete_tree_node(grid_state& g, int row) {
    if (!grid_tree_node(g, row)) return;
    std::vector<grid_node> nodes = nodes_of(g);
    nodes.erase(nodes.begin() + row);
    set_nodes(g, nodes);
}

} // namespace zalvor
