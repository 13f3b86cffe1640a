// All simple items at every depth.
#pragma once

#include "codes/action.h"
#include "memory/heap/long_work.h"
#include "memory/regs.h"

#include <algorithm>
#include <vector>

namespace zalvor {

// Calls visit(leaf) for the leaves of a value, in order, until it answers false. A leaf is anything but a nested array:
// (1 2)('ab'3) has the leaves 1 2, 'ab' and 3. The visitor allocates nothing.
template <class Visitor> void prim_dfs_leaves(held root, Visitor&& visit) {
    struct level {
        const held *next, *end;
    };
    std::vector<level> levels{{&root, &root + 1}};
    while (!levels.empty()) {
        level& top = levels.back();
        if (top.next == top.end) {
            ws_work_on(); // an item may stand in more places than can ever be visited
            levels.pop_back();
            continue;
        }
        const held item = *top.next++;
        if (item.is_pocket() && item->is_array() && item->is_nested())
            levels.push_back({item->items(), item->items() + item->item_count()});
        else if (!visit(item))
            return;
    }
}

void prim_enlist();           // all items of reg.right as one vector in reg.result
action prim_enlist_or_type(); // ∊: ⎕ML tells which

} // namespace zalvor
