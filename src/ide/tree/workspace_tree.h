// A tree whose items are made as they open. It knows nothing of what they stand for: each has a kind, and one provider
// serves a range of kinds.
//
//     const window_id tree = wstree_create(frame, tree_id);
//     wstree_add_provider(tree, {.first_kind = 0, .last_kind = 255, .roots = …, .children = …});
//
// It tells its parent what view_input.h does, and view_msg::selection_moved also when the chosen item has gone.
#pragma once

#include "platform/windows/controls/view_controls.h"
#include "platform/windows/menu.h"

#include <functional>
#include <optional>

namespace zalvor {

struct tree_node {
    std::u32string text;
    int kind = 0, picture = 0;
    bool may_open = false;
    bool is_elsewhere = false; // it only refers to something that has a place of its own: "expand all" passes it by
    bool is_bold = false;
};

struct node_menu { // of a node; no items: it has none
    std::vector<menu_item> items = {};
    std::function<void(window_id tree, int command)> run = {}; // the tree looks again afterwards
};

struct node_provider {
    int first_kind, last_kind;
    char32_t separator = U'.';                          // in the names of its items
    std::function<std::vector<tree_node>()> roots = {}; // what it shows at the top
    std::function<std::vector<tree_node>(std::u16string_view path, int kind)> children = {};
    bool (*stays)(int kind) = nullptr; // what lies below such a node never changes
    // What the window beside the tree shows for a node: a child of the pane. None: there is nothing to show.
    std::function<window_id(window_id pane, std::u16string_view path, int kind)> show = {};
    std::function<node_menu(std::u16string_view path, int kind)> commands = {};
};

window_id wstree_create(window_id parent, int id);
void wstree_add_provider(window_id tree, node_provider provider);
const node_provider& wstree_provider_of(window_id tree, int kind);

struct chosen_node {
    std::u16string path;
    int kind = 0;
    bool operator==(const chosen_node&) const = default;
};
std::optional<chosen_node> wstree_chosen(window_id tree);

bool wstree_navigate(window_id tree, std::u16string_view path); // opens what leads there. False: it isn't there
bool wstree_choose(window_id tree, const chosen_node& node);    // among what is open
void wstree_choose_parent(window_id tree);

// Marks the item under the mouse while something may be dropped there. Nothing: there is none.
std::optional<chosen_node> wstree_drop_highlight(window_id tree, std::optional<point> on_screen);

void wstree_refresh(window_id tree);    // what is open
void wstree_expand_all(window_id tree); // below the chosen item, as deep as the settings allow; it returns at once

// The full name of what lies below a node. Groups, which begin with [, don't count.
std::u16string wstree_path_below(std::u16string_view path, char16_t separator, std::u32string_view text);

} // namespace zalvor
