// What the shapes have that are drawn: lines, areas, texts and markers.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop { // no class has the unused ones, but their numbers stay taken
constexpr code points{19};
constexpr code marker_style{20};
constexpr code unused_points{28};
constexpr code radius{29};
constexpr code shape_f_col{30};
constexpr code shape_b_col{31};
constexpr code start{32};
constexpr code end{33};
constexpr code arc_mode{34};
constexpr code l_style{35};
constexpr code l_width{36};
constexpr code f_style{37};
constexpr code fill_col{38};
constexpr code fb_col{39};
constexpr code v_align{41};
constexpr code h_align{42};
constexpr code drawn_size{280};
constexpr code unused_l_width{293};
constexpr code draw_mode{344};
constexpr code radius_mode{345};
} // namespace prop

} // namespace zalvor
