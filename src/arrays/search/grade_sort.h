// Sorting the cells themselves, without the grade between: for cells of 1, 2, 4 or 8 bytes and for single bits.
#pragma once

#include "arrays/search/grade.h"

namespace zalvor {

// From the right-argument register to the result register. False, with nothing done, where a grade serves better.
bool grade_sort(grade_direction direction);

// Sorts every array of at least one axis; the right-argument register is used up.
void sort_cells(grade_direction direction);

} // namespace zalvor
