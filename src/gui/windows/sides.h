// The four sides of a rectangle, as Align names them.
#pragma once

#include "gui/properties/gui_choices.h"
#include "platform/windows/geometry.h"

namespace zalvor {

inline bool gui_is_upright(gui_align side) { return side == gui_align::left || side == gui_align::right; }

// Whatever is not one of the four sides, none included, gives none.
inline gui_align gui_opposite_side(gui_align side) {
    switch (side) {
    case gui_align::top: return gui_align::bottom;
    case gui_align::bottom: return gui_align::top;
    case gui_align::left: return gui_align::right;
    case gui_align::right: return gui_align::left;
    default: return gui_align::none;
    }
}

// Just the named side gets the width: top with 5 gives 0, 5, 0, 0, in the order left, top, right,
// bottom. Without a side there are no margins.
inline margins gui_margin_on(gui_align side, int width) {
    const auto only = [=](gui_align one) { return side == one ? width : 0; };
    return {only(gui_align::left), only(gui_align::top), only(gui_align::right), only(gui_align::bottom)};
}

// With left 10 and right 110, a right strip of 20 runs from 90 to 110. A width beyond the whole is
// not cut off, and none returns the whole.
inline rect gui_edge_of(rect whole, gui_align side, int width) { // the strip inside it along that side
    if (side == gui_align::left) whole.right = whole.left + width;
    if (side == gui_align::top) whole.bottom = whole.top + width;
    if (side == gui_align::right) whole.left = whole.right - width;
    if (side == gui_align::bottom) whole.top = whole.bottom - width;
    return whole;
}

} // namespace zalvor
