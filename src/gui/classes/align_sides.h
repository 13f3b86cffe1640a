// What Align says about a side of a rectangle.
#pragma once

#include "gui/classes/gui_choices.h"
#include "parts/sides.h"

namespace zalvor {

inline bool gui_is_upright(gui_align align) { return align == gui_align::left || align == gui_align::right; }

inline box_side gui_side_of(gui_align align) { // what is none of the others is the bottom
    switch (align) {
    case gui_align::top: return box_side::top;
    case gui_align::left: return box_side::left;
    case gui_align::right: return box_side::right;
    default: return box_side::bottom;
    }
}

inline gui_align gui_opposite_align(gui_align align) {
    switch (align) {
    case gui_align::top: return gui_align::bottom;
    case gui_align::bottom: return gui_align::top;
    case gui_align::left: return gui_align::right;
    case gui_align::right: return gui_align::left;
    default: return gui_align::none;
    }
}

} // namespace zalvor
