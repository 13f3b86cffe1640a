/*
 * Finds a window's record by its id and asks its peer for the control; no record gives null.
 */
#include "platform/windows/controls.h"

#include "platform/windows/inner/window_record.h"

namespace zalvor {

stock_control* os_stock_control(window_id id) {
    const window_record* const window = find_real_window(id);
    return window ? window->peer->control() : nullptr;
}

// A window that isn't plain gives null too, its peer unasked.
range_control* os_scroll_bar(window_id id, direction along) {
    const window_record* const window = find_window(id);
    return window && window->is_plain() ? window->peer->scroll_bar(along) : nullptr;
}

} // namespace zalvor
