// One order for all arrays: numbers before characters, item by item, then by shape. Nothing is tolerant here.
#pragma once

#include "memory/regs.h"

#include <vector>

namespace zalvor {

// The number that a vector begins with, or its first item is; NaN if it is none. Where two of these differ, they
// decide.
double first_number(held array);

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
