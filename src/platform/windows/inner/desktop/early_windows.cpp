/*
 * Shows windows before the program itself does so, once it has stopped marking new ones.
 * os_appear_early marks a window and notes the time; show_early_windows has to be called
 * repeatedly and acts when the wait is over.
 */
#include "platform/windows/desktop/early_windows.h"

#include "platform/process.h"
#include "platform/windows/window_record.h"

namespace zalvor {

namespace {

std::optional<std::int64_t> latest_made;

void come_early(window_id id) { // with all that is on it
    // Inner windows go first, so they are already sketched when the outer one appears.
    for (const window_id inner : os_children(id)) come_early(inner);
    window_record* const window = find_real_window(id);
    if (!window || window->appears != window_record::may_come_early) return;
    window->appears = window_record::came_early;
    sketch_window(*window);
    window->peer->show(true, false);
}

} // namespace

void os_appear_early(window_id id) {
    window_record* const window = find_real_window(id);
    if (!window || window->plan.visible) return;
    window->appears = window_record::may_come_early;
    latest_made = os_steady_time();
}

void show_early_windows() {
    constexpr std::int64_t patience = 2'500'000; // 0.25 seconds: a program may still be making a form
    // Each newly marked window restarts the wait.
    if (!latest_made || os_steady_time() - *latest_made < patience) return;
    // One walk serves all marked windows; the next needs a new mark.
    latest_made.reset();
    for (const window_id window : os_top_level_windows()) come_early(window);
}

} // namespace zalvor
