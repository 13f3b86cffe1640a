#include "ide/explorer/workspace_tree.h"

#include "ide/workspace_view/object_pane.h"
#include "parts/views/view_input.h"
#include "platform/windows/window.h"
#include "runtime/settings/settings.h"
#include "runtime/syserror.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <cstdlib>
#include <unordered_map>

namespace zalvor {

namespace {

enum fault : int { overlapping_kinds = 1, unknown_kind = 2 };
constexpr std::uint32_t tree_fault = 750;

struct node_facts {
    int kind = 0;
    bool is_elsewhere = false;
};

struct tree_state {
    std::vector<node_provider> providers;
    std::vector<node_facts> facts; // of each item of the control
};

tree_state& state_of(window_id tree) { return os_data<tree_state>(tree); }
tree_control& control_of(window_id tree) { return *os_control<tree_control>(tree); }

bool is_group(std::u32string_view text) { return text.starts_with(U'['); }

bool is_same_name(std::u32string_view a, std::u32string_view b) { // ⎕SE and ⎕se are
    if (!a.starts_with(U'⎕') || !b.starts_with(U'⎕')) return a == b;
    return rt_wcsicmp(utf16_from_utf32(a), utf16_from_utf32(b)) == 0;
}

std::vector<int> children_of(window_id tree, int item) {
    std::vector<int> children;
    const tree_control& control = control_of(tree);
    const int end = item == no_item ? control.count() : control.after(item);
    for (int at = item + 1; at < end; at = control.after(at)) children.push_back(at);
    return children;
}

int wstree_find_child(window_id tree, int parent, std::u32string_view text) {
    for (const int child : children_of(tree, parent))
        if (is_same_name(control_of(tree).label(child), text)) return child;
    return no_item;
}

std::vector<tree_node> nodes_below(window_id tree, int item) {
    const int kind = state_of(tree).facts[item].kind;
    const node_provider& provider = wstree_provider_of(tree, kind);
    return provider.children ? provider.children(wstree_item_full_name(tree, item), kind) : std::vector<tree_node>();
}

void add_nodes(window_id tree, int parent, int at, std::span<const tree_node> nodes) {
    std::vector<tree_item> items;
    std::vector<node_facts> facts;
    for (const tree_node& node : nodes) {
        items.push_back(
            {.text = node.text, .picture = node.picture, .selected_picture = node.picture, .may_open = node.may_open});
        facts.push_back({node.kind, node.is_elsewhere});
    }
    std::vector<node_facts>& all = state_of(tree).facts;
    all.insert(all.begin() + at, facts.begin(), facts.end());
    control_of(tree).insert(parent, at, items);
}

void remove_nodes(window_id tree, int first, int end) { // siblings
    std::vector<node_facts>& all = state_of(tree).facts;
    control_of(tree).remove(first, end);
    all.erase(all.begin() + first, all.begin() + end);
}

void discard_children(window_id tree, int item) {
    tree_control& control = control_of(tree);
    if (control.current() > item && control.current() < control.after(item)) control.select({item});
    remove_nodes(tree, item + 1, control.after(item));
}

void populate(window_id tree, int item) {
    discard_children(tree, item);
    const std::vector<tree_node> nodes = nodes_below(tree, item);
    add_nodes(tree, item, item + 1, nodes);
    control_of(tree).set_may_open(item, !nodes.empty());
}

void set_expanded(window_id tree, int item) {
    item_state open = control_of(tree).state(item);
    open.expanded = true;
    control_of(tree).set_state(item, open);
}

void open(window_id tree, int item) {
    if (control_of(tree).state(item).expanded) return;
    populate(tree, item);
    set_expanded(tree, item);
}

// Refreshing.

void update(window_id tree, int item, const tree_node& node) {
    tree_control& control = control_of(tree);
    state_of(tree).facts[item] = {node.kind, node.is_elsewhere};
    if (control.item(item).picture != node.picture) control.set_item_pictures(item, node.picture, node.picture);
    if (!control.state(item).expanded) control.set_may_open(item, node.may_open);
}

// What has gone goes, in runs of neighbours: each change to the control costs as much as all its items.
void remove_missing(window_id tree, int item, const std::unordered_map<std::u32string_view, const tree_node*>& there) {
    std::vector<int> children = children_of(tree, item);
    int end = control_of(tree).after(item);
    bool in_run = false;
    int run_end = end;
    for (auto child = children.rbegin(); child != children.rend(); end = *child++) {
        const auto node = there.find(control_of(tree).label(*child));
        const bool stays = node != there.end() && node->second->kind == state_of(tree).facts[*child].kind;
        if (!stays && !std::exchange(in_run, true)) run_end = end;
        if (stays && std::exchange(in_run, false)) remove_nodes(tree, end, run_end);
    }
    if (in_run) remove_nodes(tree, end, run_end);
}

// The children that are left stand in the order of the nodes.
void insert_missing(window_id tree, int item, const std::vector<tree_node>& nodes) {
    int at = item + 1;
    for (std::size_t next = 0; next < nodes.size();) {
        const bool is_there = at < control_of(tree).after(item) && control_of(tree).label(at) == nodes[next].text;
        if (is_there) {
            update(tree, at, nodes[next++]);
            at = control_of(tree).after(at);
            continue;
        }
        const std::u32string stop = at < control_of(tree).after(item) ? control_of(tree).label(at) : std::u32string();
        std::size_t end = next;
        while (end < nodes.size() && nodes[end].text != stop) ++end;
        add_nodes(tree, item, at, std::span(nodes).subspan(next, end - next));
        at += int(end - next);
        next = end;
    }
}

// Whether so many have come and gone that it is faster to make all anew.
bool is_another_list(window_id tree, int item, const std::unordered_map<std::u32string_view, const tree_node*>& there) {
    constexpr std::size_t many = 100;
    std::size_t gone = 0, kept = 0;
    for (const int child : children_of(tree, item)) {
        if (control_of(tree).state(child).expanded) return false;
        there.contains(control_of(tree).label(child)) ? ++kept : ++gone;
    }
    return gone + there.size() - kept > many;
}

void replace_children(window_id tree, int item, const std::vector<tree_node>& nodes) {
    tree_control& control = control_of(tree);
    const bool is_inside = control.current() > item && control.current() < control.after(item);
    const std::u32string chosen = is_inside ? control.label(control.current()) : std::u32string();
    discard_children(tree, item);
    add_nodes(tree, item, item + 1, nodes);
    set_expanded(tree, item);
    const int again = is_inside ? wstree_find_child(tree, item, chosen) : no_item;
    if (again != no_item) control.select({again});
}

void refresh(window_id tree, int item) {
    if (!control_of(tree).state(item).expanded) return;
    const std::vector<tree_node> nodes = nodes_below(tree, item);
    std::unordered_map<std::u32string_view, const tree_node*> there;
    for (const tree_node& node : nodes) there.emplace(node.text, &node);
    if (is_another_list(tree, item, there)) return replace_children(tree, item, nodes);
    remove_missing(tree, item, there);
    insert_missing(tree, item, nodes);
    control_of(tree).set_may_open(item, !nodes.empty());
    if (nodes.empty()) return;
    for (int child = item + 1; child < control_of(tree).after(item); child = control_of(tree).after(child))
        refresh(tree, child);
}

int item_at(window_id tree, std::u16string_view path, bool opens) { // or the last that is there
    int item = no_item;
    while (!path.empty()) {
        const std::size_t dot = std::min(path.find(u'.'), path.size());
        if (opens && item != no_item) open(tree, item);
        const int child = wstree_find_child(tree, item, utf32_from_utf16(path.substr(0, dot)));
        if (child == no_item) return item;
        item = child;
        path.remove_prefix(std::min(dot + 1, path.size()));
    }
    return item;
}

int depth_limit() {
    constexpr int usual = 48;
    static const int limit = [] {
        const std::string given = cfg_get_setting("EXPLORER_DEPTH_LIMIT").value_or("");
        return given.empty() ? usual : std::min(std::atoi(given.c_str()), tree_control::deepest);
    }();
    return limit;
}

void wstree_expand_to_limit(window_id tree, int item) {
    if (control_of(tree).item(item).depth + 1 >= depth_limit() || state_of(tree).facts[item].is_elsewhere) return;
    if (!control_of(tree).item(item).may_open) return;
    open(tree, item);
    for (int child = item + 1; child < control_of(tree).after(item); child = control_of(tree).after(child))
        wstree_expand_to_limit(tree, child);
}

reply wstree_procedure(message& m) {
    if (const auto* const it = m.as<view_msg::expanding>()) {
        if (it->opens)
            populate(m.to, it->item);
        else
            discard_children(m.to, it->item);
        return 0;
    }
    if (const auto* const press = m.as<msg::key_down>();
        press && os_send(os_parent(m.to), objlist_msg::key_pressed{m.to, *press}))
        return true;
    return view_serve(m, {.tells_selection = true});
}

} // namespace

window_id wstree_create(window_id parent, int id) {
    const window_id tree = os_create_window(
        {.kind = window_kind::tree_view, .parent = parent, .id = id, .visible = true}, wstree_procedure);
    if (tree != window_id::none) control_of(tree).set_pictures(expl_object_images(false));
    return tree;
}

void wstree_add_provider(window_id tree, node_provider provider) {
    for (const node_provider& other : state_of(tree).providers)
        if (provider.first_kind <= other.last_kind && provider.last_kind >= other.first_kind)
            fatal_syserror(tree_fault, overlapping_kinds);
    state_of(tree).providers.push_back(provider);
    if (provider.roots) add_nodes(tree, no_item, control_of(tree).count(), provider.roots());
}

const node_provider& wstree_provider_of(window_id tree, int kind) {
    for (const node_provider& provider : state_of(tree).providers)
        if (kind >= provider.first_kind && kind <= provider.last_kind) return provider;
    fatal_syserror(tree_fault, unknown_kind);
}

std::optional<chosen_node> wstree_chosen(window_id tree) {
    const int item = control_of(tree).current();
    if (item == no_item) return {};
    return chosen_node{wstree_item_full_name(tree, item), state_of(tree).facts[item].kind};
}

std::u16string wstree_item_full_name(window_id tree, int item) {
    const char16_t separator = char16_t(wstree_provider_of(tree, state_of(tree).facts[item].kind).separator);
    std::u16string name;
    for (; item != no_item; item = control_of(tree).parent(item)) {
        const std::u32string text = control_of(tree).label(item);
        if (is_group(text)) continue;
        name = utf16_from_utf32(text) + (name.empty() ? std::u16string() : separator + name);
    }
    return name;
}

bool wstree_navigate(window_id tree, std::u16string_view path) {
    const int item = item_at(tree, path, true);
    if (item == no_item || wstree_item_full_name(tree, item) != path) return false;
    open(tree, item);
    control_of(tree).select({item});
    control_of(tree).reveal(item);
    os_send(tree, view_msg::selection_moved{tree});
    return true;
}

void wstree_choose_parent(window_id tree) {
    const int item = control_of(tree).current();
    if (item == no_item || control_of(tree).parent(item) == no_item) return;
    control_of(tree).select({control_of(tree).parent(item)});
    os_send(tree, view_msg::selection_moved{tree});
}

void wstree_refresh(window_id tree) {
    const auto before = wstree_chosen(tree);
    for (const int root : children_of(tree, no_item)) {
        if (!control_of(tree).state(root).expanded)
            control_of(tree).set_may_open(root, !nodes_below(tree, root).empty());
        refresh(tree, root);
    }
    if (wstree_chosen(tree) == before) return;
    if (before) control_of(tree).select({std::max(0, item_at(tree, before->path, false))}); // or what it was in
    os_send(tree, view_msg::selection_moved{tree});
}

void wstree_expand_all(window_id tree) {
    if (const int item = control_of(tree).current(); item != no_item) wstree_expand_to_limit(tree, item);
}

} // namespace zalvor
