// Colours as APL writes them: 0 for the default, a negative number for one of the system's, red green blue, or an empty
// vector for none at all.
#pragma once

#include "gui/classes/gui_choices.h"
#include "memory/regs.h"
#include "platform/windows/drawing/bitmap.h"

#include <optional>

namespace zalvor {

colour_spec gui_parse_colour(const slot& value);
// Of a list. Its only item serves for every index; beyond its end, and without a list, the colour is not set.
colour_spec gui_parse_colour_item(const slot& list, word index);

// Colours for several things. A simple value is one colour, or else a number for each thing.
enum class simple_colours : bool { one, numbers };
void gui_check_colours(const slot& value, simple_colours simple, unsigned highest_rank);

held gui_colour_value(colour_spec colour);

std::optional<colour> gui_colour_of_spec(colour_spec given); // empty: not set, or none

} // namespace zalvor
