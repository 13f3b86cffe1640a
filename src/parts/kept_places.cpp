/*
 * Stores a window's edges with the screen's scaling taken out and puts the present scaling back on
 * loading, so both functions must keep the edges in the order left, top, right, bottom.
 */
#include "parts/kept_places.h"

#include "parts/scaling.h"
#include "runtime/settings/remembered.h"

#include <algorithm>

namespace zalvor {

void win_keep_place(const rect& place, const std::string& window) {
    window_edges edges{place.left, place.top, place.right, place.bottom};
    std::ranges::transform(edges, edges.begin(), win_dpi_unscale_always);
    cfg_save_window_rect(edges, window);
}

std::optional<rect> win_kept_place(const std::string& window) {
    window_edges edges{};
    if (!cfg_load_window_rect(window, edges)) return {};
    std::ranges::transform(edges, edges.begin(), win_dpi_scale_always);
    return rect{edges[0], edges[1], edges[2], edges[3]};
}

} // namespace zalvor
