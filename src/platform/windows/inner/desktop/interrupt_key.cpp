#include "platform/windows/desktop/interrupt_key.h"

#include "platform/windows/window_record.h"

namespace zalvor {

void os_watch_interrupt_key(void (*pressed)()) {
    if (os_display() == display::desktop) the_backend()->watch_interrupt_key(pressed);
}

void os_watch_ctrl_c(window_id session, void (*pressed)(), void (*display_has_gone)()) {
    const window_record* const window = find_real_window(session);
    if (window && os_display() == display::desktop)
        the_backend()->watch_ctrl_c(*window->peer, pressed, display_has_gone);
}

} // namespace zalvor
