/*
 * Both functions fit a rectangle into the work area of the nearest screen; the first only moves
 * it, the second may shrink it too.
 */
#include "parts/monitor_fit.h"

#include "platform/windows/screen.h"

namespace zalvor {

rect win_fit_rect_to_monitor(point on_screen, rect wanted, int below) {
    const rect area = os_screen_nearest(on_screen).work_area;
    // The maximum comes last, so a rectangle larger than the area keeps its left and top edges
    // inside.
    point corner{std::max(area.left, std::min(wanted.left, area.right - wanted.width())),
                 std::max(area.top, std::min(wanted.top, area.bottom - wanted.height()))};
    if (const int above = on_screen.y - wanted.height(); corner.x < on_screen.x)
        corner.y = above > area.top ? above : on_screen.y + below;
    return rect::at(corner, wanted.size());
}

rect win_whole_on_monitor(rect wanted) {
    const rect area = os_screen_nearest(wanted.corner()).work_area;
    // With the size cut first, the clamps' upper bounds can't fall below the lower ones.
    const extent size{std::min(wanted.width(), area.width()), std::min(wanted.height(), area.height())};
    return rect::at({std::clamp(wanted.left, area.left, area.right - size.width),
                     std::clamp(wanted.top, area.top, area.bottom - size.height)},
                    size);
}

} // namespace zalvor
