// Inner products that ask whether a comparison holds everywhere or anywhere: they stop at the first item that settles
// it, compare whole rows, or look the columns up among the rows.
#pragma once

#include "memory/pocket.h"

namespace zalvor {

// The left argument as rows, the right one as columns.
struct product_layout {
    word rows = 1, columns = 1, left_length = 1, right_length = 1;
    word length; // of the inner axis, once a single item has been extended
    unsigned rank = 0;
    word shape[2 * max_rank];

    product_layout(); // of the arguments in their registers; LENGTH ERROR when they don't conform
};

// f.g as in x∧.=y, with the result in the result register. The arguments must be simple, and neither the inner axis nor
// the result empty. False: there is no such quick way for them, and nothing has been done.
bool op_inner_compare(unsigned f, unsigned g, const product_layout& p);

} // namespace zalvor
