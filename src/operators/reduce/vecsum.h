// The sum of a run of items, as +/ of a vector gives it.
#pragma once

#include "memory/values/acc.h"

namespace zalvor {

struct vector_total {
    element_type type; // int32, float64, cmpx or decf_bid
    union {
        std::int32_t int32;
        double float64;
        complex_value cmpx;
        decimal_value decf_bid;
    };
};

// False when the type has no sums. `first` counts items from `data`.
bool op_vector_sum(element_type type, const std::uint8_t* data, word first, word count, vector_total& total);

} // namespace zalvor
