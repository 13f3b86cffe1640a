// All that lies below a node of a workspace tree, down to some depth: gathered in steps, since it may be much, and put
// into the control in one go, since each change to that costs as much as all its items.
#pragma once

#include "ide/tree/workspace_tree.h"

namespace zalvor {

struct branch_node {
    tree_node node;
    int depth = 0; // below the first level
    bool is_open = false;
};

class branch_walk {
  public:
    using lister = std::function<std::vector<tree_node>(std::u16string_view path, int kind)>;

    branch_walk(lister children, char16_t separator, const chosen_node& top, int levels);
    bool goes_on(double seconds); // false: everything is there
    const std::vector<branch_node>& found() const { return found_; }

  private:
    struct waiting_node {
        tree_node node;
        std::u16string path;
        int depth;
    };
    const lister children_;
    const char16_t separator_;
    const int levels_;
    std::vector<waiting_node> waiting_; // a stack: goes_on() takes the nodes from its end
    std::vector<branch_node> found_;

    bool add_below(std::u16string_view path, int kind, int depth);
};

} // namespace zalvor
