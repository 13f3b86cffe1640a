// Grade: the order in which the major cells of an array go up or down. Cells that are equal keep their order.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

#include <optional>

namespace zalvor {

enum class grade_direction { up, down };

// Of the array in the right-argument register; indices counted from the origin in the result register.
void grade_monadic(grade_direction direction, word origin);

// Which item comes first, counted from 0; nothing where only the whole order tells, or an error.
std::optional<word> grade_first(grade_direction direction, const pocket* array);

action grade_up();
action grade_down();
action grade_up_collating(); // by the order that characters have in the left argument
action grade_down_collating();

} // namespace zalvor
