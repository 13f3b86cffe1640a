/*
 * Keeps the tree as one list in which a bar is followed by its whole first branch and then its
 * second, so links can be worked out again after any change of shape. Arranging takes two passes:
 * from the end of the list upwards for what each branch needs, then from the root downwards for
 * the areas. A bar's `wanted` is what it remembers and `position` is what it gets; arranging
 * changes only the latter. Functions that change `wanted` alone leave it to the caller to arrange.
 */
#include "parts/splits/split_tree.h"

#include <cmath>

namespace zalvor {

namespace {

// All is written for vertical bars. Turning twice changes nothing.
rect turned(const split_bar& bar, rect r) { return bar.vertical ? r : r.transposed(); }
extent turned(const split_bar& bar, extent size) { return turned(bar, rect::of(size)).size(); }

} // namespace

std::optional<split_tree> split_tree::of(std::vector<split_node> nodes) {
    split_tree tree;
    tree.nodes_ = std::move(nodes);
    return tree.link() ? std::optional(tree) : std::nullopt;
}

// Finds the links from the order and is_leaf alone. A node after a bar is its first side; a node
// after a leaf is the second side of the latest bar that still lacks one. For bar, bar, leaf,
// leaf, leaf, node 3 goes to bar 1 and node 4 to bar 0. A node too many finds no bar waiting, and
// one too few leaves a bar over; both fail.
bool split_tree::link() {
    std::vector<int> lacking_second;
    for (int at = root; at < size(); ++at) {
        split_node& node = nodes_[at];
        if (at == root || !nodes_[at - 1].is_leaf) {
            node.parent = at - 1;
        } else {
            if (lacking_second.empty()) return false;
            node.parent = lacking_second.back();
            nodes_[node.parent].second = at;
            lacking_second.pop_back();
        }
        if (!node.is_leaf) lacking_second.push_back(at);
    }
    return size() > 0 && lacking_second.empty();
}

// Not for the root: it has no parent to look in.
int split_tree::sibling_of(int node) const {
    const int parent = nodes_[node].parent;
    return is_second(node) ? first_of(parent) : nodes_[parent].second;
}

// Bars and empty panes all hold `none`, so a search for it would find some unrelated node.
int split_tree::leaf_of(window_id pane) const {
    return pane == window_id::none ? nowhere : find([=](const split_node& node) { return node.pane.window == pane; });
}

// Where just one side shows, it fills the whole area, so the bar's position doesn't count there.
int split_tree::split_node_at_point(point at) const {
    if (!area_.contains(at)) return nowhere;
    int node = root;
    while (!nodes_[node].is_leaf)
        if (const int alone = only_side_shown(node); alone != nowhere)
            node = alone;
        else if ((nodes_[node].bar.vertical ? at.x : at.y) < nodes_[node].position)
            node = first_of(node);
        else
            node = nodes_[node].second;
    return node;
}

// The bar keeps its position but has no width unless both sides show.
rect split_tree::split_bar_rect(int at) const {
    const split_node& node = nodes_[at];
    const rect area = turned(node.bar, node.area);
    const int width = nodes_[first_of(at)].shows && nodes_[node.second].shows ? node.bar.width : 0;
    return turned(node.bar, {node.position, area.top, node.position + width, area.bottom});
}

int split_tree::only_side_shown(int at) const {
    const int first = first_of(at), second = nodes_[at].second;
    if (nodes_[first].shows == nodes_[second].shows) return nowhere;
    return nodes_[first].shows ? first : second;
}

// Runs backwards because both sides of a bar have higher numbers than the bar. Across the bar the
// needs add up, so 50 and 80 with a bar of 3 need 133; along it the greater one counts. The sum is
// made in 64 bits and capped, so that later sums with it fit an int.
void split_tree::measure_needs() {
    for (int at = size() - 1; at >= root; --at) {
        split_node& node = nodes_[at];
        node.shows = node.is_leaf ? !node.pane.hidden : nodes_[first_of(at)].shows || nodes_[node.second].shows;
        if (node.is_leaf) {
            // A pane's least size is measured across the bar beside it: a width beside a vertical
            // bar, else a height.
            node.needs = at == root ? extent{} : turned(nodes_[node.parent].bar, extent{.width = node.pane.least});
            continue;
        }
        if (const int alone = only_side_shown(at); alone != nowhere) {
            node.needs = nodes_[alone].needs;
            continue;
        }
        const extent a = turned(node.bar, nodes_[first_of(at)].needs), b = turned(node.bar, nodes_[node.second].needs);
        const auto across = std::min<std::int64_t>(std::int64_t(a.width) + node.bar.width + b.width, INT32_MAX / 4);
        node.needs = turned(node.bar, extent{int(across), std::max(a.height, b.height)});
    }
}

// Where its bar may begin. When there is too little room, the first side is served.
split_tree::span split_tree::room_of(int at) const {
    // In an area from 0 to 203 with a bar of 3, the sides share 200. If they need 50 and 80, the
    // bar may begin from 50 to 120. A greatest size of 100 for the second side raises the lower
    // end to 100. Least sizes win over greatest ones, as the clamps are bounded by them.
    const split_node &node = nodes_[at], &first = nodes_[first_of(at)], &second = nodes_[node.second];
    const int start = turned(node.bar, node.area).left;
    const int shared = std::max(0, turned(node.bar, node.area).width() - node.bar.width);
    const int least = std::min(turned(node.bar, first.needs).width, shared);
    const int most = std::max(least, shared - turned(node.bar, second.needs).width);
    const int high = std::clamp(first.pane.most, least, most);
    return {start + std::clamp(shared - second.pane.most, least, high), start + high};
}

int split_tree::wanted_position(int at) const {
    const split_node& node = nodes_[at];
    constexpr double far_enough = INT32_MAX / 4;
    double position = node.wanted;
    if (node.bar.anchor == split_anchor::far_edge) position = turned(node.bar, area_).right - node.wanted;
    if (node.bar.anchor == split_anchor::proportion) position = node.wanted * turned(node.bar, container_).width;
    // Clamped before it is rounded, since a double beyond the range of int can't be converted.
    return int(std::round(std::clamp(position, -far_enough, far_enough)));
}

// The reverse of wanted_position. The fraction is kept unrounded, so that repeated resizing
// doesn't make the bar drift. In a container without length, the old proportion stays.
void split_tree::want(int at, int position) {
    split_node& node = nodes_[at];
    const int length = turned(node.bar, container_).width;
    switch (node.bar.anchor) {
    case split_anchor::near_edge: node.wanted = position; break;
    case split_anchor::far_edge: node.wanted = turned(node.bar, area_).right - position; break;
    case split_anchor::proportion: node.wanted = length > 0 ? double(position) / length : node.wanted; break;
    }
}

void split_tree::arrange(rect area, extent container) {
    area_ = area;
    container_ = container;
    arrange();
}

// Needs come first, as room_of reads them, and parents come before children, whose areas they set.
// A bar that wants 300 but has room only up to 120 is put at 120, and goes back to 300 once there
// is room.
void split_tree::arrange() {
    measure_needs();
    nodes_[root].area = area_;
    for (int at = root; at < size(); ++at) {
        split_node& node = nodes_[at];
        if (node.is_leaf) continue;
        const span room = room_of(at);
        switch (node.limit) {
        case split_limit::none: node.position = std::clamp(wanted_position(at), room.low, room.high); break;
        case split_limit::low: node.position = room.low; break;
        case split_limit::high: node.position = room.high; break;
        }
        const rect area = turned(node.bar, node.area);
        const int after = std::min(node.position + node.bar.width, area.right);
        nodes_[first_of(at)].area = turned(node.bar, {area.left, area.top, node.position, area.bottom});
        nodes_[node.second].area = turned(node.bar, {after, area.top, area.right, area.bottom});
        // Overrides the division above: the side that shows gets the bar's room as well.
        if (const int alone = only_side_shown(at); alone != nowhere) nodes_[alone].area = node.area;
    }
}

// The leaf's own number passes to the bar, and its panes become the next two, so later nodes move
// up by two. The panes come by value, so one copied from this leaf outlives the overwriting.
void split_tree::divide(int leaf, const split_bar& bar, int position, split_pane first, split_pane second) {
    nodes_[leaf] = {.is_leaf = false, .bar = bar};
    nodes_.insert(nodes_.begin() + first_of(leaf), {{.pane = first}, {.pane = second}});
    link();
    want(leaf, position);
    arrange();
}

// Needs a leaf that has a parent. The leaf goes first because it lies behind its parent, whose
// number is thus still right. The sibling's branch then closes up into the parent's place.
void split_tree::remove(int leaf) {
    const int parent = nodes_[leaf].parent;
    nodes_.erase(nodes_.begin() + leaf);
    nodes_.erase(nodes_.begin() + parent);
    link();
    arrange();
}

// At a limit `wanted` stays as it was, and the bar follows the limit when sizes change. The low
// limit is tested last, so it wins where there is no room to move.
void split_tree::drag(int at, int position) {
    split_node& node = nodes_[at];
    const span room = room_of(at);
    node.limit_before_pin = split_limit::none;
    node.limit = position >= room.high ? split_limit::high : split_limit::none;
    if (position <= room.low) node.limit = split_limit::low;
    if (node.limit == split_limit::none) want(at, position);
    arrange();
}

// Climbs to the root with the stretch that the moved bar and its sides take up. If it goes to 120
// and its first side needs 50, the stretch begins at 70, so a bar of width 3 before it must begin
// at 67 or less. Each bar of the same direction widens the stretch by itself and the needs of its
// other side. Bars of the other direction are passed over.
void split_tree::split_push_neighbours(int moved, int position) {
    const split_bar& bar = nodes_[moved].bar;
    const auto needs = [&](int node) { return turned(bar, nodes_[node].needs).width; };
    const auto place = [&](int node, int to) { nodes_[node].limit = split_limit::none, want(node, to); };
    span taken{position - needs(first_of(moved)), position + bar.width + needs(nodes_[moved].second)};
    for (int at = moved; at != root; at = nodes_[at].parent) {
        const split_node& above = nodes_[nodes_[at].parent];
        if (above.bar.vertical != bar.vertical || !nodes_[sibling_of(at)].shows) continue;
        const int pushed = is_second(at) ? std::min(above.position, taken.low - above.bar.width)
                                         : std::max(above.position, taken.high);
        // A bar that needn't move keeps its wanted place and its limit.
        if (pushed != above.position) place(nodes_[at].parent, pushed);
        if (is_second(at))
            taken.low = pushed - needs(sibling_of(at));
        else
            taken.high = pushed + above.bar.width + needs(sibling_of(at));
    }
    place(moved, position);
    arrange();
}

// Compares rounded places, so the fraction of a proportion doesn't count as a push. A bar held at
// a limit is there on purpose and doesn't count either.
bool split_tree::is_pushed(int at) const {
    const split_node& node = nodes_[at];
    return !node.is_leaf && node.limit == split_limit::none && node.position != wanted_position(at);
}

// Nothing moves, since each bar now wants the place it has; no arranging is needed.
void split_tree::settle() {
    for (int at = root; at < size(); ++at)
        if (is_pushed(at)) want(at, nodes_[at].position);
}

split_edge split_tree::edge_at(int leaf, point at, int within) const {
    const rect area = nodes_[leaf].area;
    // `contains` leaves out the right and lower sides by itself; + 1 does so for the other two.
    if (area.empty() || area.shrunk({within + 1, within + 1, within, within}).contains(at)) return split_edge::none;
    const double across = double(at.x - area.left) / area.width(), down = double(at.y - area.top) / area.height();
    // In a pane of 200 by 100, a point 20 from the left and 30 down is at 0.1 across and 0.3 down.
    // As 0.3 lies between 0.1 and 0.9, it belongs to a side, here the left.
    const double from_side = std::min(across, 1 - across); // the diagonals part the four edges
    if (down < from_side) return split_edge::top;
    if (down > 1 - from_side) return split_edge::bottom;
    return at.x - area.left >= area.width() / 2 ? split_edge::right : split_edge::left;
}

// Looks only at the bar directly above the leaf; one further up that touches the same edge doesn't
// count.
bool split_tree::is_pinned_at(int leaf, split_edge edge) const {
    if (leaf == root) return false;
    const split_node& above = nodes_[nodes_[leaf].parent];
    return above.bar.vertical == split_is_upright(edge) &&
           above.limit == (split_is_far(edge) ? split_limit::high : split_limit::low);
}

} // namespace zalvor
