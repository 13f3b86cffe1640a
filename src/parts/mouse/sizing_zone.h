// Which edge or corner of a frame that we draw the mouse has got hold of.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

inline zone gui_sizing_zone(rect outer, point on_rim) {
    using enum zone;
    constexpr zone by_row_and_column[3][3] = {
        {top_left, top, top_right}, {left, frame, right}, {bottom_left, bottom, bottom_right}};
    constexpr int corner = 12;
    const auto third = [](int n, int length) {
        if (n < corner) return 0;
        return n < length - corner ? 1 : 2;
    };
    return by_row_and_column[third(on_rim.y, outer.height())][third(on_rim.x, outer.width())];
}

} // namespace zalvor
