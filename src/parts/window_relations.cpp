/*
 * Works out how two windows stand to each other in the window tree, and fits rectangles to the
 * work area of the nearest monitor; the routines that move a window build on the rectangle ones.
 */
#include "parts/window_relations.h"

#include "platform/windows/screen.h"

namespace zalvor {

window_relation win_window_relation(window_id a, window_id b) {
    using enum window_relation;
    // Equality comes before the test for existence, so even a window that has gone is `same` as
    // itself.
    if (a == b) return same;
    if (!os_is_window(a) || !os_is_window(b)) return none;
    if (a == os_parent(b)) return parent;
    if (b == os_parent(a)) return child;
    if (os_parent(a) == os_parent(b)) return sibling;
    if (os_contains(a, b)) return ancestor;
    return os_contains(b, a) ? descendant : none;
}

rect win_fit_rect_to_monitor(point on_screen, rect wanted, int below) {
    const rect area = os_screen_nearest(on_screen).work_area;
    // The outer max wins, so a rectangle larger than the work area starts at its left or top edge.
    point corner{std::max(area.left, std::min(wanted.left, area.right - wanted.width())),
                 std::max(area.top, std::min(wanted.top, area.bottom - wanted.height()))};
    // Only a push to the left counts as covering the point. With the point at y = 500, a height of
    // 200 and a work area from 0, the top becomes 300.
    if (const int above = on_screen.y - wanted.height(); corner.x < on_screen.x)
        corner.y = above > area.top ? above : on_screen.y + below;
    return rect::at(corner, wanted.size());
}

rect win_whole_on_monitor(rect wanted) {
    const rect area = os_screen_nearest(wanted.corner()).work_area;
    // Shrinking comes first, as std::clamp needs a lower bound that isn't above the upper one.
    const extent size{std::min(wanted.width(), area.width()), std::min(wanted.height(), area.height())};
    return rect::at({std::clamp(wanted.left, area.left, area.right - size.width),
                     std::clamp(wanted.top, area.top, area.bottom - size.height)},
                    size);
}

void win_fit_window_to_monitor(window_id top_level, rect wanted) {
    os_place_window(top_level, win_fit_rect_to_monitor(wanted.corner(), wanted));
}

void win_keep_window_on_monitor(window_id top_level) {
    if (os_parent(top_level) == window_id::none) win_fit_window_to_monitor(top_level, os_window_rect(top_level));
}

} // namespace zalvor
