// The checks of SelItems and SelText, which depend on the object's items and style.
#pragma once

#include "gui/classes/gui_choices.h"
#include "gui/classes/gui_codes.h"
#include "memory/regs.h"

#include <optional>

namespace zalvor {

// Of a list a boolean for each item, where their number is known; of a Grid two corners. Scalars and empty arrays pass.
void text_check_selitems(held selected, gui_class of, std::optional<word> item_count);
// A start and an end: positions, or in the style Multi also pairs of line and column.
void text_check_pair(held selected, gui_style style);

} // namespace zalvor
