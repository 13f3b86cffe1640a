/*
 * Looks up a window's record and asks its peer for the stock control or scroll bar behind it. An
 * unknown window gives null or no margins.
 */
#include "platform/windows/controls/controls.h"

#include "platform/windows/window_record.h"

namespace zalvor {

stock_control* os_stock_control(window_id id) {
    const window_record* const window = find_real_window(id);
    return window ? window->peer->control() : nullptr;
}

// Only plain windows have margins here, at the right for a vertical bar and at the bottom for a
// horizontal one.
margins os_scroll_bar_widths(window_id id) {
    const window_record* const window = find_window(id);
    if (!window || !window->is_plain()) return {};
    const window_style& style = window->plan.style;
    const int bar = os_metric(metric::scroll_bar_width);
    return {.right = style.vertical_bar ? bar : 0, .bottom = style.horizontal_bar ? bar : 0};
}

range_control* os_scroll_bar(window_id id, direction along) {
    const window_record* const window = find_window(id);
    return window && window->is_plain() ? window->peer->scroll_bar(along) : nullptr;
}

} // namespace zalvor
