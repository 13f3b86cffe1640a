/*
 * Finds how deep an array is nested without recursion: prim_depth keeps a stack of levels, one for
 * each array being gone through, and adds each finished result to the level that contains it. A
 * negative depth means that items differ in depth somewhere inside, and prim_depth_monadic drops
 * that sign when ⎕ML is 2 or more.
 */
#include "arrays/dfs.h"

#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cstdlib>
#include <unordered_map>
#include <vector>

namespace zalvor {

namespace {

using depth = std::int64_t;

// The items of one array, combined so far.
struct level {
    const pocket* array;
    word next = 0;
    depth items = 0;

    // Once two depths differ the number turns negative and stays so, while its size follows the
    // deepest item: for (1 2) 3 the depths 1 and 0 give -1, and result() makes that -2.
    void add(depth d) {
        if (next++ == 0)
            items = d;
        else if (items < 0 || d != items)
            items = -std::max(std::abs(d), std::abs(items));
    }
    // An empty nested array still holds one item, its prototype, and that counts too.
    bool complete() const { return next == std::max<word>(array->item_count(), 1); }
    depth result() const { return items < 0 ? items - 1 : items + 1; }
};

} // namespace

// Arrays that stand in many places are gone through once. The state lies outside the workspace, which doesn't move
// meanwhile.
std::int64_t prim_depth(held value) {
    std::vector<level> levels;
    std::unordered_map<const pocket*, depth> known;
    const auto at_once = [&](held item, depth& d) {
        if (!item.is_pocket() || !item->is_array())
            d = 0;
        else if (item->is_plain())
            d = item->rank() != 0;
        else if (const auto found = item->count > 1 ? known.find(item.get()) : known.end(); found != known.end())
            d = found->second;
        else
            return false;
        return true;
    };
    depth d = 0;
    if (at_once(value, d)) return d;
    levels.push_back({value.get()});
    for (;;) {
        level& top = levels.back();
        held nested_item;
        while (!top.complete() && nested_item.empty()) {
            const held item = top.array->data<held>()[top.next];
            if (at_once(item, d))
                top.add(d);
            else
                nested_item = item;
        }
        if (nested_item) {
            levels.push_back({nested_item.get()});
            // push_back may move the levels, so `top` has to be taken anew.
            continue;
        }
        d = top.result();
        // An array with a single reference isn't met twice, so only shared ones are remembered.
        if (top.array->count > 1) known.emplace(top.array, d);
        levels.pop_back();
        if (levels.empty()) return d;
        levels.back().add(d);
    }
}

action prim_depth_monadic() {
    const depth d = prim_depth(reg.right.value);
    reg.result.set(pock_from_i64_as_float(quad_ml() >= 2 ? std::abs(d) : d));
    return action::act_none;
}

} // namespace zalvor
