// The division of a rectangle by bars, as arithmetic alone: a binary tree whose leaves are panes. A bar has a place
// that it wants, and gives way as far as the bars above it and the sizes of the panes demand. So one that was pushed
// comes back by itself when there is room again.
#pragma once

#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/message.h"

#include <optional>

namespace zalvor {

enum class split_anchor { near_edge, far_edge, proportion }; // what a bar keeps when its container is resized
enum class split_limit { none, low, high };                  // held there, it goes as far as the panes let it
enum class split_edge { unknown = -2, none = -1, top = 3, left = 6, bottom = 9, right = 12 }; // as APL numbers them

constexpr bool split_is_edge(split_edge edge) { return int(edge) > 0; }
constexpr bool split_is_upright(split_edge edge) { return edge == split_edge::left || edge == split_edge::right; }
constexpr bool split_is_far(split_edge edge) { return edge == split_edge::bottom || edge == split_edge::right; }

struct split_bar {
    static constexpr int usual_width = 3;

    int id = 0; // for its owner to know it by
    bool vertical = true;
    int width = usual_width;
    split_anchor anchor = split_anchor::near_edge;
    bool hidden = false, disabled = false;
    std::optional<colour> ink = {};
};

struct split_pane {
    static constexpr int unlimited = 0x70000000;

    window_id window = window_id::none;
    int least = 0, most = unlimited; // across the bar beside it
    bool hidden = false;             // its neighbour has its room meanwhile
};

struct split_node {
    bool is_leaf = true;
    split_pane pane = {};

    split_bar bar = {};
    window_id bar_window = window_id::none;
    double wanted = 0; // where the bar begins, counted as its anchor says
    split_limit limit = split_limit::none, limit_before_pin = split_limit::none; // see split_pin_bar

    // These follow from the rest.
    int parent = -1, second = -1;
    rect area = {};
    extent needs = {};
    bool shows = true; // a pane in it is not hidden
    int position = 0;  // where the bar begins now
};

class split_tree {
  public:
    static constexpr int root = 0, nowhere = -1;

    // Each node comes before its first subtree, and that before its second. Nothing: they are not just one tree.
    static std::optional<split_tree> of(std::vector<split_node> nodes);

    int size() const { return int(nodes_.size()); }
    split_node& operator[](int node) { return nodes_[node]; }
    const split_node& operator[](int node) const { return nodes_[node]; }
    const std::vector<split_node>& nodes() const { return nodes_; }
    static int first_of(int node) { return node + 1; }
    bool is_second(int node) const { return node != root && first_of(nodes_[node].parent) != node; }
    int sibling_of(int node) const;

    template <class Test> int find(Test test) const {
        const auto found = std::ranges::find_if(nodes_, test);
        return found == nodes_.end() ? nowhere : int(found - nodes_.begin());
    }
    int leaf_of(window_id pane) const;
    int split_node_at_point(point at) const; // a leaf; a point on a bar counts for what follows it
    rect split_bar_rect(int node) const;

    void arrange(rect area, extent container); // the tree divides the area; proportions are of the container
    void arrange();                            // after a node has been changed

    // These two give other numbers to the nodes that follow.
    void divide(int leaf, const split_bar& bar, int position, split_pane first, split_pane second);
    void remove(int leaf); // with the bar beside it; the sibling gets their room

    void want(int node, int position);
    void drag(int node, int position);                  // it stays in its area, and is held at a limit that it meets
    void split_push_neighbours(int node, int position); // the bars above it make way too
    void settle();                                      // those that were pushed stay where they are
    bool is_pushed(int node) const;

    // For docking: the edge of a pane near which a point lies, and whether a bar is held against that side.
    split_edge edge_at(int leaf, point at, int within) const;
    bool is_pinned_at(int leaf, split_edge edge) const;

  private:
    struct span {
        int low, high;
    };
    bool link();
    int only_side_shown(int node) const; // nowhere: both, or none
    void measure_needs();
    span room_of(int node) const;
    int wanted_position(int node) const;

    std::vector<split_node> nodes_{1};
    rect area_;
    extent container_;
};

} // namespace zalvor
