// Looking for direct functions in what may be derived from them.
#pragma once

#include "spaces/stack.h"

#include <vector>

namespace zalvor {

// Whether the test holds for a direct function that is the value, or is an operand somewhere within it.
template <class Test> bool dfn_any_within(held value, Test test) {
    std::vector<held> waiting;
    for (;; value = waiting.back(), waiting.pop_back()) {
        if (is_dfn(value) && test(value.as<dfn_frame>())) return true;
        if (value.is(pocket_class::code_cell)) {
            const auto cell = value.as<code_cell>();
            for (const held part : {cell->left, cell->code, cell->right})
                if (part.is_pocket()) waiting.push_back(part);
            if (cell->code.bits == cell_code::function_array && !(cell->type & code_cell::train) &&
                cell->left->is_nested())
                waiting.insert(waiting.end(), cell->left->items(), cell->left->items() + cell->left->item_count());
        }
        if (waiting.empty()) return false;
    }
}

} // namespace zalvor
