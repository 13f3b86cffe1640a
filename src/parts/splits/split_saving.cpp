/*
 * Turns a container's split_tree into a flat run of bytes and back. Saving writes a head and then
 * one record of fixed size for each node, with windows and bar ids replaced by the names that the
 * caller's functions give. Restoring first checks that the records form one tree and puts them in
 * tree order, then looks up the panes and deals with those that can't be had. The container gets
 * its new tree in one step at the very end, so bytes that fail a check leave its layout as it was.
 */
#include "parts/splits/split_saving.h"

#include "parts/splits/split_layout.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"
#include "runtime/settings/settings.h"

#include <cmath>
#include <cstring>

namespace zalvor {

namespace {

// Workspaces keep these records with their objects, so every field stays in its place, used or not.
struct saved_head {
    std::int32_t count, node_bytes;
};

// Copied to and from the bytes just as it lies in memory, so the order and width of the fields are
// the format itself. There are no gaps: 40 bytes for the first five fields and 56 for the others.
struct saved_node {
    std::int64_t parent, first, second; // positions in the list; -1: none
    std::uint64_t pane, unused_bar_window;
    std::int32_t width, position; // of the bar's middle
    std::uint32_t flags, ink, id;
    std::int32_t least, most;
    std::uint32_t unused_while_pushed[5];
    // On saving, flags_before_pin gets just the two limit bits, in the same places as in flags.
    std::uint32_t flags_before_pin, padding;
};
static_assert(sizeof(saved_node) == 96);

// clang-format off
enum saved_flag : std::uint32_t {
    vertical = 0x1, hidden = 0x2, coloured = 0x10, disabled = 0x20, from_far_edge = 0x40, at_low_limit = 0x80,
    at_high_limit = 0x100, has_least = 0x800, has_most = 0x10000, in_proportion = 0x40000,
};
// clang-format on
constexpr int as_sizing_frame = -2, greatest_size = 1 << 20;

std::uint32_t flags_of(split_limit limit) {
    return (limit == split_limit::low) * at_low_limit | (limit == split_limit::high) * at_high_limit;
}
// Undoes flags_of. If both bits are set, the low limit wins.
split_limit limit_of(std::uint32_t flags) {
    if (flags & at_low_limit) return split_limit::low;
    return flags & at_high_limit ? split_limit::high : split_limit::none;
}

int length_across(const split_bar& bar, extent container) { return bar.vertical ? container.width : container.height; }
// What to add to a bar's wanted place to get its middle. From the far edge the count runs
// backwards, hence the minus: a bar 4 wide that begins 100 from that edge has its middle 98 from
// it.
int to_middle(const split_bar& bar) { return bar.anchor == split_anchor::far_edge ? -bar.width / 2 : bar.width / 2; }

saved_node saved_form(const split_tree& tree, int at, extent container, const split_naming& names) {
    const split_node& node = tree[at];
    const split_bar& bar = node.bar;
    saved_node saved{};
    saved.parent = node.parent;
    saved.first = node.is_leaf ? -1 : tree.first_of(at);
    saved.second = node.is_leaf ? -1 : node.second;
    if (node.is_leaf) {
        saved.pane = names.of_pane(node.pane.window);
        saved.flags = has_least | has_most | node.pane.hidden * hidden;
        saved.least = node.pane.least;
        saved.most = node.pane.most;
        return saved;
    }
    const bool is_part = bar.anchor == split_anchor::proportion;
    saved.width = bar.width;
    // A proportion is written as pixels of the container's present size: 0.25 of 800 is 200, and
    // half of a bar 3 wide makes it 201. In node_of, 201 less 1, divided by 800, is 0.25 again; a
    // container of another size by then gives another proportion.
    saved.position = int(std::lround(node.wanted * (is_part ? length_across(bar, container) : 1))) + to_middle(bar);
    saved.flags = bar.vertical * vertical | bar.hidden * hidden | bar.ink.has_value() * coloured |
                  bar.disabled * disabled | (bar.anchor == split_anchor::far_edge) * from_far_edge |
                  is_part * in_proportion | flags_of(node.limit);
    saved.flags_before_pin = flags_of(node.limit_before_pin);
    saved.ink = bar.ink ? bar.ink->hex() : UINT32_MAX;
    saved.id = names.of_bar(bar.id);
    return saved;
}

// A negative `first` marks a leaf. Numbers are brought into range here, and a width below zero
// other than as_sizing_frame leaves the bar its usual one. The windows and the bar's id are filled
// in by split_restore_layout.
split_node node_of(const saved_node& saved, extent container) {
    if (saved.first < 0)
        return {.pane = {.least = saved.flags & has_least ? std::clamp(saved.least, 0, greatest_size) : 0,
                         .most = saved.flags & has_most && saved.most >= 0 ? saved.most : split_pane::unlimited,
                         .hidden = bool(saved.flags & hidden)}};
    split_bar bar{.vertical = bool(saved.flags & vertical),
                  .hidden = bool(saved.flags & hidden),
                  .disabled = bool(saved.flags & disabled)};
    if (saved.width >= 0) bar.width = std::min(saved.width, greatest_size);
    if (saved.width == as_sizing_frame) bar.width = os_metric(metric::sizing_frame);
    if (saved.flags & coloured) bar.ink = colour::hex(saved.ink);
    if (saved.flags & from_far_edge) bar.anchor = split_anchor::far_edge;
    // Set after the far edge, so a record with both bits becomes a proportion.
    if (saved.flags & in_proportion) bar.anchor = split_anchor::proportion;
    // At least 1, since a container without any size would otherwise make this a division by zero.
    const int length = std::max(1, length_across(bar, container));
    const double wanted = std::clamp(saved.position, 0, length) - to_middle(bar);
    return {.is_leaf = false,
            .bar = bar,
            .wanted = bar.anchor == split_anchor::proportion ? wanted / length : wanted,
            .limit = limit_of(saved.flags),
            .limit_before_pin = limit_of(saved.flags_before_pin)};
}

// In the order of a split_tree. Empty when the links lead astray, or don't reach each node once.
std::vector<saved_node> read_nodes(std::string_view bytes) {
    saved_head head;
    if (bytes.size() < sizeof head) return {};
    std::memcpy(&head, bytes.data(), sizeof head);
    bytes.remove_prefix(sizeof head);
    // The count must agree with the bytes that are really there before it decides how much memory
    // to take. A lone pane is no layout, so at least two records are needed.
    if (head.node_bytes != sizeof(saved_node) || head.count <= 1 || bytes.size() != head.count * sizeof(saved_node))
        return {};
    std::vector<saved_node> listed(head.count), ordered;
    std::memcpy(listed.data(), bytes.data(), bytes.size());
    std::vector<bool> seen(head.count);
    // Without a root, the search ends at the count itself, which the range check in the loop turns
    // down.
    std::vector<std::int64_t> waiting{std::ranges::find(listed, -1, &saved_node::parent) - listed.begin()};
    while (!waiting.empty()) {
        const std::int64_t at = waiting.back();
        waiting.pop_back();
        // A node that was seen before means a ring or a shared branch; without this test a ring
        // would never end.
        if (at < 0 || at >= head.count || seen[at]) return {};
        seen[at] = true;
        ordered.push_back(listed[at]);
        // The last one in is the first one out, so the whole first branch is listed before the
        // second. A root 0 with first 2 and second 1 gives the order 0, 2, 1.
        if (listed[at].first >= 0) waiting.insert(waiting.end(), {listed[at].second, listed[at].first});
    }
    return ordered.size() == listed.size() ? ordered : std::vector<saved_node>{};
}

template <class T> void append(std::string& bytes, const T& value) {
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

} // namespace

std::string split_save_layout(window_id container, const split_naming& names) {
    std::string bytes;
    if (!split_has_layout(container)) return bytes;
    // A copy, because the reference holds only until the next change, and the naming functions
    // called below are the caller's code.
    const split_tree tree = split_tree_of(container);
    append(bytes, saved_head{tree.size(), sizeof(saved_node)});
    for (int at = 0; at < tree.size(); ++at)
        append(bytes, saved_form(tree, at, os_client_rect(container).size(), names));
    return bytes;
}

void split_restore_layout(window_id container, std::string_view bytes, const split_finding& find) {
    if (cfg_get_setting("NoSplitters")) return;
    constexpr window_id lost = split_description::what_is_there; // no window has this id
    std::vector<split_node> nodes;
    for (const saved_node& saved : read_nodes(bytes)) {
        split_node& node = nodes.emplace_back(node_of(saved, os_client_rect(container).size()));
        if (!node.is_leaf && saved.id != 0) node.bar.id = find.bar(saved.id);
        if (!node.is_leaf || saved.pane == 0) continue;
        const window_id pane = find.pane(std::uint32_t(saved.pane));
        // A window that now has another parent counts as lost too, so that a layout can't claim
        // it.
        node.pane.window = os_parent(pane) == container ? pane : lost;
    }
    std::optional<split_tree> tree = split_tree::of(std::move(nodes));
    if (!tree) return;
    // The search starts afresh each time, since remove renumbers the nodes. Each round takes away
    // one lost mark, by removing the leaf or by emptying its pane, so the loop ends. The root has
    // no bar to go with and is always emptied.
    for (int leaf; (leaf = tree->leaf_of(lost)) != split_tree::nowhere;)
        if (leaf != split_tree::root && (*tree)[(*tree)[leaf].parent].bar.id == 0)
            tree->remove(leaf);
        else
            (*tree)[leaf].pane = {};
    split_replace_tree(container, *tree);
}

} // namespace zalvor
