/*
 * Passes the callbacks for the interrupt key and Ctrl+C to the backend, but only on a desktop
 * display; otherwise nothing is watched.
 */
#include "platform/windows/desktop/interrupt_key.h"

#include "platform/windows/window_record.h"

namespace zalvor {

void os_watch_interrupt_key(void (*pressed)()) {
    if (os_display() == display::desktop) the_backend()->watch_interrupt_key(pressed);
}

void os_watch_ctrl_c(void (*pressed)(), void (*display_has_gone)()) {
    if (os_display() == display::desktop) the_backend()->watch_ctrl_c(pressed, display_has_gone);
}

} // namespace zalvor
