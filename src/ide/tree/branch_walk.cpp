/*
 * Walks a tree depth first with a stack of its own, so that goes_on can stop after a node and
 * resume there later.
 */
#include "ide/tree/branch_walk.h"

#include "runtime/clocks.h"
#include "runtime/text/utf.h"

#include <ranges>

namespace zalvor {

branch_walk::branch_walk(lister children, char16_t separator, const chosen_node& top, int levels)
    : children_(std::move(children)), separator_(separator), levels_(levels) {
    add_below(top.path, top.kind, 0);
}

bool branch_walk::add_below(std::u16string_view path, int kind, int depth) {
    if (depth >= levels_) return false;
    const std::vector<tree_node> nodes = children_(path, kind);
    // Pushed in reverse, so the first child is on top: for A and B, found_ gets A, all that lies
    // below A, and then B.
    for (const tree_node& node : nodes | std::views::reverse)
        waiting_.push_back({node, wstree_path_below(path, separator_, node.text), depth});
    return !nodes.empty();
}

bool branch_walk::goes_on(double seconds) {
    constexpr double milliseconds = 1000;
    for (const double end = rt_elapsed_ms() + seconds * milliseconds; !waiting_.empty();) {
        const waiting_node next = std::move(waiting_.back());
        waiting_.pop_back();
        found_.push_back({next.node, next.depth});
        if (next.node.may_open && !next.node.is_elsewhere)
            found_.back().is_open = add_below(next.path, next.node.kind, next.depth + 1);
        // The clock is read after a node is done, so a call gets on by at least one node even with
        // 0 seconds.
        if (rt_elapsed_ms() >= end) break;
    }
    return !waiting_.empty();
}

} // namespace zalvor
