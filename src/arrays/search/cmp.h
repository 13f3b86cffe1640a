// One order for all arrays: numbers before characters, item by item, then by shape. Nothing is tolerant here.
#pragma once

#include "memory/regs.h"

#include <limits>
#include <vector>

namespace zalvor {

// The number that a vector begins with, or its first item is; NaN if it is none. Where two of these differ, they
// decide.
[[gnu::always_inline]] inline double first_number(held array) {
    using enum element_type;
    constexpr double none = std::numeric_limits<double>::quiet_NaN();
    if (!array->is_array() || array->rank() != 1 || array->shape()[0] == 0) return none;
    const pocket* const from = array->is_nested() ? array->items()[0].get() : array.get();
    if (array->is_nested() && !from->is_simple_scalar()) return none;
    switch (from->element()) {
    case boolean: return bit_at(from->data(), 0);
    case int8: return *from->data<std::int8_t>();
    case int16: return *from->data<std::int16_t>();
    case int32: return *from->data<std::int32_t>();
    case float64: return *from->data<double>();
    default: return none;
    }
}

// Compares without allocating in the workspace, so plain pockets serve.
class array_order {
  public:
    int compare(held a, held b); // negative when a comes first

  private:
    struct level { // pairs of items that are still to be compared, and the answer when they are equal
        const held *a, *b;
        word count;
        int tie;
    };
    std::vector<level> levels;

    int step(held a, held b, int tie); // `deeper` when the items of a and b decide
};

} // namespace zalvor
