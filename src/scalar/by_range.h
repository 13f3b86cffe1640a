// Costly functions of many whole numbers that lie close together: each value is computed once.
#pragma once

#include "kernels/kern_table.h"
#include "memory/regs.h"
#include "memory/values/number_types.h"

namespace zalvor {

constexpr word scal_few_items = 16; // they are not worth a table

// Where the argument has many whole numbers, none below `least`, of a small range, the function is applied to that
// range alone, which stands in reg.right then.
bool scal_by_range(std::int32_t least, void (*apply)());

enum end_of_range { highest, lowest };
template <class T> T scal_extreme(const pocket* numbers, end_of_range end) {
    T value;
    kernels::kern_table.extreme[end][kernel_row(numbers->element())](&value, numbers->data(), numbers->item_count());
    return value;
}
std::int32_t scal_whole_extreme(const pocket* numbers, end_of_range end); // no booleans

} // namespace zalvor
