// Where a comparison first holds between two runs of simple items, without a boolean result: the search ends with the
// first stretch that holds a hit. ∨/x<y holds if 1 is found among the results, and ∧/x<y if 0 is not.
#pragma once

#include "memory/pocket.h"

namespace zalvor {

struct item_run {
    element_type type;
    const std::uint8_t* data;
    word first = 0;       // the place of the run's first item in the data
    bool repeats = false; // that item meets every item of the other run
};

// Whether the token is a comparison that can be searched between items of these types under the ⎕FR in force: booleans,
// integers and floats, and for = and ≠ characters too. For all else the comparison has to be made in full.
bool scal_can_find_first(unsigned token, element_type left, element_type right);

// The first i below n at which left[i] f right[i] is `wanted`, else n. Allocates nothing.
word scal_find_first(unsigned token, bool wanted, item_run left, item_run right, word n, double tolerance);

bool scal_any_negative(const pocket* numbers); // of booleans, integers or floats

} // namespace zalvor
