#include "parts/splits/split_layout.h"

#include "parts/splits/split_bar.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"
#include "runtime/settings/settings.h"

#include <utility>

namespace zalvor {

namespace {

constexpr int nowhere = split_tree::nowhere, root = split_tree::root;

struct container_data {
    split_tree tree;
    unsigned layouts = 0; // one that a message causes overtakes the one under way
    bool is_going = false;
};

// A node of a container's tree. It holds until the next message.
struct found_node {
    window_id container = window_id::none;
    split_tree* tree = nullptr;
    int at = nowhere;

    explicit operator bool() const { return at != nowhere; }
    split_node* operator->() const { return &(*tree)[at]; }
    found_node to(int other) const { return {container, tree, other}; }
    found_node parent() const { return to(*this ? (*this)->parent : nowhere); }
};

found_node root_of(window_id container) {
    container_data* const data = os_find_data<container_data>(container);
    return data && !data->is_going ? found_node{container, &data->tree, root} : found_node{};
}

found_node leaf_in(window_id container, window_id pane) {
    const found_node top = root_of(container);
    return top ? top.to(top.tree->leaf_of(pane)) : top;
}
found_node leaf_of(window_id pane) { return leaf_in(os_parent(pane), pane); }

found_node node_of_bar(window_id bar) {
    const found_node top = root_of(os_parent(bar));
    return top ? top.to(top.tree->find([=](const split_node& node) { return node.bar_window == bar; })) : top;
}

void split_place_pane(window_id container, window_id pane, rect to) {
    if (os_parent(pane) != container || os_window_rect(pane) == to) return;
    split_msg::placing_pane asked{pane, to};
    os_send(container, asked);
    if (!asked.done) os_place_window(pane, to);
}

void follow_tree(window_id container) {
    if (!root_of(container)) return;
    const unsigned layout = ++os_data<container_data>(container).layouts;
    const split_tree tree = split_tree_of(container);
    for (int at = tree.size() - 1; at >= root && os_data<container_data>(container).layouts == layout; --at)
        if (tree[at].is_leaf)
            split_place_pane(container, tree[at].pane.window, tree[at].area);
        else
            os_place_window(tree[at].bar_window, tree.split_bar_rect(at));
}

void tell_panes_beside(found_node bar) {
    if (!bar) return;
    const split_tree& tree = *bar.tree;
    for (const window_id pane : {tree[tree.first_of(bar.at)].pane.window, tree[bar->second].pane.window})
        os_send(pane, split_msg::pane_changed{});
}

void take_measure(window_id container) {
    const rect area = split_layout_rect(container);
    if (const found_node top = root_of(container)) top.tree->arrange(area, os_client_rect(container).size());
}

// A few controls on a form are not its contents, but one that fills most of it is.
window_id split_auto_pane(window_id container, rect area, point at, window_id newcomer) {
    const auto pixels = [](rect r) { return std::int64_t(r.width()) * r.height(); };
    window_id found = window_id::none;
    for (const window_id child : os_children(container)) {
        const rect place = os_window_rect(child);
        if (child != newcomer && os_is_visible(child) && place.contains(at) && !split_holds(child) &&
            !node_of_bar(child) && 2 * pixels(place & area) > pixels(area))
            found = child;
    }
    return found;
}

void remove_leaf(found_node leaf) {
    const int heir = leaf->parent;
    const window_id bar = leaf.parent()->bar_window;
    leaf.tree->remove(leaf.at);
    const split_node left = (*leaf.tree)[heir];
    if (heir == root) (*leaf.tree)[root].pane = {}; // it fills the container once more, and is free again
    os_destroy_window(bar);
    if (heir == root) split_place_pane(leaf.container, left.pane.window, left.area);
    os_send(left.pane.window, split_msg::pane_changed{});
    follow_tree(leaf.container);
}

split_edge shared_edge(const split_bar& bar, bool is_second) { // of one of the two areas beside the bar
    using enum split_edge;
    if (bar.vertical) return is_second ? right : left;
    return is_second ? bottom : top;
}

split_limit limit_for(window_state state, bool is_second) {
    return (state == window_state::minimised) == is_second ? split_limit::high : split_limit::low;
}

reply split_container_proc(message& m) {
    const reply answer = m.pass();
    if (m.is<msg::destroying>()) os_data<container_data>(m.to).is_going = true;
    if (m.is<msg::sized>()) split_layout(m.to);
    return answer;
}

} // namespace

void split_install(window_id container) {
    if (!os_is_window(container) || os_find_data<container_data>(container)) return;
    os_data<container_data>(container);
    os_push_procedure(container, split_container_proc);
}

bool split_has_layout(window_id container) { return split_tree_of(container).size() > 1; }

const split_tree& split_tree_of(window_id container) {
    static const split_tree& undivided = *new split_tree;
    return root_of(container) ? *root_of(container).tree : undivided;
}

rect split_layout_rect(window_id container) {
    split_msg::free_area area{os_client_rect(container)};
    os_send(container, area);
    return area.is.shrunk(0); // a negative width or height becomes 0
}

void split_layout(window_id container) {
    if (!split_has_layout(container) || os_state(container) == window_state::minimised) return;
    take_measure(container);
    follow_tree(container);
}

void split_replace_tree(window_id container, split_tree by) {
    split_install(container);
    if (!root_of(container)) return;
    for (int at = root; at < by.size(); ++at)
        if (!by[at].is_leaf) by[at].bar_window = split_create_bar(container, by[at].bar);
    const split_tree old = std::exchange(os_data<container_data>(container).tree, by);
    for (const split_node& node : old.nodes()) os_destroy_window(node.bar_window);
    split_layout(container);
    for (const split_node& node : by.nodes()) os_send(node.pane.window, split_msg::pane_changed{});
}

window_id split_insert(window_id container, const split_description& wanted) {
    split_install(container);
    take_measure(container);
    const window_id bar = split_create_bar(container, wanted.bar);
    const found_node top = root_of(container);
    if (!top || bar == window_id::none) return window_id::none;

    const rect all = top->area;
    const point in{std::max(all.left, std::min(wanted.in.x, all.right - 1)),
                   std::max(all.top, std::min(wanted.in.y, all.bottom - 1))};
    // An area without room has no point in it. Then the last node is divided, which is always a leaf.
    const found_node leaf = top.to(all.empty() ? top.tree->size() - 1 : top.tree->split_node_at_point(in));
    const auto pane_for = [&](window_id side, window_id other) -> split_pane {
        if (side != wanted.what_is_there) return {side};
        if (os_is_window(leaf->pane.window)) return leaf->pane;
        return {split_auto_pane(container, leaf->area, in, other)};
    };
    const split_pane first = pane_for(wanted.first, wanted.second), second = pane_for(wanted.second, wanted.first);
    for (const split_pane& pane : {first, second})
        if (const found_node former = leaf_of(pane.window)) former->pane = {};
    leaf.tree->divide(leaf.at, wanted.bar, wanted.position, first, second);
    leaf->bar_window = bar;
    tell_panes_beside(leaf);
    follow_tree(container);
    return bar;
}

window_id split_find_bar(window_id container, int id) {
    const split_tree& tree = split_tree_of(container);
    const int at = tree.find([=](const split_node& node) { return !node.is_leaf && node.bar.id == id; });
    return at == nowhere ? window_id::none : tree[at].bar_window;
}

split_bar split_bar_of(window_id bar) {
    const found_node node = node_of_bar(bar);
    return node ? node->bar : split_bar{};
}

void split_change_bar(window_id bar, const split_bar& to) {
    const found_node node = node_of_bar(bar);
    if (!node) return;
    const bool has_other_width = std::exchange(node->bar, to).width != to.width;
    split_dress_bar(bar, to);
    if (has_other_width) split_layout(node.container);
}

void split_set_panes(window_id bar, window_id first, window_id second) {
    const found_node node = node_of_bar(bar);
    if (!node) return;
    for (const auto& [side, pane] : {std::pair{split_tree::first_of(node.at), first}, {node->second, second}}) {
        if (!node.to(side)->is_leaf || node.to(side)->pane.window == pane) continue;
        if (const found_node former = leaf_of(pane)) former->pane = {};
        node.to(side)->pane = {pane};
    }
    split_layout(node.container);
}

void split_set_position(window_id bar, int position) {
    const found_node node = node_of_bar(bar);
    if (!node) return;
    const bool leaves_limit = node->limit != split_limit::none;
    node.tree->split_push_neighbours(node.at, position);
    node.tree->settle();
    follow_tree(node.container);
    if (leaves_limit) tell_panes_beside(node_of_bar(bar));
}

void split_move_bar(window_id bar, int position, split_move how) {
    struct place_before_drag {
        double wanted = 0;
        bool is_known = false;
    };
    const found_node node = node_of_bar(bar);
    if (!node) return;
    split_tree& tree = *node.tree;
    const split_tree before = tree;
    place_before_drag& began = os_data<place_before_drag>(bar);
    if (!began.is_known) began = {node->wanted, true};
    tree.drag(node.at, position);
    if (node->limit != split_limit::none) node->wanted = began.wanted; // that is where it is restored to
    const bool meets_or_leaves_limit = node->limit != before[node.at].limit;

    std::vector<split_msg::bar_moved> moves;
    for (int at = root; at < tree.size(); ++at)
        if (at != node.at && tree.is_pushed(at) && tree[at].position != before[at].position)
            moves.push_back({tree[at].bar.id, tree.split_bar_rect(at), split_move::pushed});
    moves.push_back({node->bar.id, tree.split_bar_rect(node.at), how});
    if (how == split_move::ended) began.is_known = false, tree.settle();

    follow_tree(node.container);
    for (split_msg::bar_moved& move : moves) os_send(node.container, move);
    if (meets_or_leaves_limit) tell_panes_beside(node_of_bar(bar));
}

void split_remove_bar(window_id bar) {
    const found_node node = node_of_bar(bar);
    if (!node) return;
    const found_node first = node.to(split_tree::first_of(node.at)), second = node.to(node->second);
    if (first->is_leaf && second->is_leaf) { // the two stay where they are
        first->pane = second->pane = {};
        return remove_leaf(first);
    }
    if (first->is_leaf || second->is_leaf) return remove_leaf(first->is_leaf ? first : second);
    // The bars on both sides still need the division.
    split_change_bar(bar, {.vertical = node->bar.vertical, .width = 0, .anchor = node->bar.anchor, .hidden = true});
}

bool split_holds(window_id pane) { return bool(leaf_of(pane)); }

void split_remove_pane(window_id container, window_id pane) {
    const found_node leaf = leaf_in(container, pane);
    if (!leaf.parent()) return;
    if (leaf.parent()->bar.id == 0) return remove_leaf(leaf); // docking made the bar for this pane
    leaf->pane = {.hidden = true};                            // the bar is somebody else's: it waits for another pane
    split_layout(container);
}

void split_limit_pane(window_id pane, int least, int most) {
    const found_node leaf = leaf_of(pane);
    if (!leaf || (leaf->pane.least == least && leaf->pane.most == most)) return;
    leaf->pane.least = least;
    leaf->pane.most = most;
    split_layout(leaf.container);
}

void split_hide_pane(window_id pane, bool hidden) {
    const found_node leaf = leaf_of(pane);
    if (leaf && std::exchange(leaf->pane.hidden, hidden) != hidden) split_layout(leaf.container);
}

void split_size_pane(window_id pane, extent to) {
    const found_node leaf = leaf_of(pane), above = leaf.parent();
    if (!above) return;
    const split_bar& bar = above->bar;
    const rect area = bar.vertical ? above->area : above->area.transposed();
    const int size = bar.vertical ? to.width : to.height;
    split_set_position(above->bar_window,
                       leaf.tree->is_second(leaf.at) ? area.right - size - bar.width : area.left + size);
}

window_id split_next_pane(window_id pane, bool backwards) {
    const found_node leaf = leaf_of(pane);
    const int count = leaf ? leaf.tree->size() : 0;
    for (int step = 1; step < count; ++step) {
        const window_id other = leaf.to((leaf.at + (backwards ? count - step : step)) % count)->pane.window;
        if (os_takes_input(other)) return other;
    }
    return window_id::none;
}

split_pane_state split_state_of(window_id pane) {
    const found_node leaf = leaf_of(pane), above = leaf.parent();
    if (!above) return {};
    const bool is_second = leaf.tree->is_second(leaf.at);
    const split_edge side = shared_edge(above->bar, is_second);
    if (above->limit == split_limit::none) return {window_state::normal, side};
    const bool is_least = above->limit == limit_for(window_state::minimised, is_second);
    return {is_least ? window_state::minimised : window_state::maximised, side};
}

void split_pin_bar(window_id pane, window_state to) {
    const found_node leaf = leaf_of(pane), above = leaf.parent();
    if (!above || split_state_of(pane).state == to) return;
    if (to == window_state::normal)
        above->limit = std::exchange(above->limit_before_pin, split_limit::none);
    else
        above->limit_before_pin = std::exchange(above->limit, limit_for(to, leaf.tree->is_second(leaf.at)));
    split_layout(leaf.container);
    tell_panes_beside(leaf_of(pane).parent());
}

split_hit split_dock_hit_test(window_id container, window_id dragged, point on_screen) {
    constexpr int usual_hit_size = 30, greatest_hit_size = 10000;
    static const int hit_size = std::clamp(cfg_get_int("DockerHitSize", usual_hit_size), 0, greatest_hit_size);
    const rect area = split_layout_rect(container);
    split_tree tree = split_tree_of(container);
    if (const int own = tree.leaf_of(dragged); own > root && tree[tree[own].parent].bar.id == 0) tree.remove(own);
    tree.arrange(area, os_client_rect(container).size());
    const point at = os_from_screen(container, on_screen);
    const int leaf = tree.split_node_at_point(at);
    if (leaf == nowhere) return {};
    const split_edge edge = tree.edge_at(leaf, at, hit_size);
    return {edge, split_is_edge(edge) && !tree.is_pinned_at(leaf, edge), tree[leaf].area.moved(on_screen - at)};
}

} // namespace zalvor
