#include "platform/windows/menu.h"

#include "platform/windows/typed_ahead.h"
#include "platform/windows/window_record.h"

#include <utility>

namespace zalvor {

void os_set_menu_bar(window_id id, menu bar) {
    window_record* const window = find_window(id);
    if (!window || !window->is_plain()) return;
    window->peer->set_menu_bar(bar);
    if (!std::exchange(window->menu_bar, bar) != !bar) os_frame_changed(id);
}

menu os_menu_bar(window_id id) {
    const window_record* const window = find_window(id);
    return window ? window->menu_bar : nullptr;
}

bool os_pop_up_menu(window_id owner, menu shown, point on_screen, alignment across) {
    if (!shown || !os_can_make_windows()) return false;
    os_send(owner, msg::menu_opening{shown});
    if (shown->items.empty() || !os_is_window(owner)) return false;
    the_backend()->pop_up_menu(owner, shown, on_screen, across);
    return true;
}

bool os_pop_up_is_open() { return loaded_backend() && loaded_backend()->pop_up_is_open(); }

bool os_box_is_open() { return loaded_backend() && loaded_backend()->box_is_open(); }

bool os_type_into_box(const msg::key_down& press) {
    const bool is_kept = loaded_backend() && loaded_backend()->keeps_key(press);
    dispatch_posted(); // what it has chosen
    return is_kept;
}

void os_close_pop_ups() {
    if (backend* const qt = loaded_backend()) qt->close_pop_ups();
}

} // namespace zalvor
