// The four sides of a rectangle, for whatever lies along one of them.
#pragma once

#include "platform/windows/geometry.h"

#include <cstdint>

namespace zalvor {

enum class box_side : std::uint8_t { top, left, right, bottom };

constexpr bool side_is_upright(box_side side) { return side == box_side::left || side == box_side::right; }

constexpr box_side side_opposite(box_side side) {
    switch (side) {
    case box_side::top: return box_side::bottom;
    case box_side::bottom: return box_side::top;
    case box_side::left: return box_side::right;
    case box_side::right: return box_side::left;
    }
    return side;
}

inline margins side_margin(box_side side, int width) {
    const auto only = [=](box_side one) { return side == one ? width : 0; };
    return {only(box_side::left), only(box_side::top), only(box_side::right), only(box_side::bottom)};
}

inline rect side_strip(rect whole, box_side side, int width) { // inside it, along that side
    if (side == box_side::left) whole.right = whole.left + width;
    if (side == box_side::top) whole.bottom = whole.top + width;
    if (side == box_side::right) whole.left = whole.right - width;
    if (side == box_side::bottom) whole.top = whole.bottom - width;
    return whole;
}

} // namespace zalvor
