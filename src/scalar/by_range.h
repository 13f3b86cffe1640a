// Costly functions of many whole numbers that lie close together: each value is computed once.
#pragma once

#include "kernels/kern_table.h"
#include "memory/regs.h"
#include "memory/values/number_types.h"

namespace zalvor {

constexpr word scal_few_items = 16; // they are not worth a table

// For many whole numbers of a small range in reg.right, none below `least`: 3 5 3 4 5 …, for example. `apply` finds
// just 3 4 5 there and leaves its results in reg.result, from which those for all numbers are then looked up. False:
// nothing was done, since the numbers aren't like that.
bool scal_by_range(std::int32_t least, void (*apply)());

enum end_of_range { highest, lowest };
template <class T> T scal_extreme(const pocket* numbers, end_of_range end) {
    T value;
    kernels::kern_table.extreme[end][kernel_row(numbers->element())](&value, numbers->data(), numbers->item_count());
    return value;
}
std::int32_t scal_whole_extreme(const pocket* numbers, end_of_range end); // no booleans

} // namespace zalvor
