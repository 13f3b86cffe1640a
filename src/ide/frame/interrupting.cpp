/*
 * Offers a strong and a weak interrupt, which both end a pause before they stop anything, and
 * starts the watch on the interrupt key.
 */
#include "ide/frame/interrupting.h"

#include "core/doors/safepoint.h"
#include "ide/frame/pausing.h"
#include "ide/frame/tray_menu.h"
#include "ide/workspace_view/workspace_view.h"
#include "platform/windows/desktop/interrupt_key.h"
#include "runtime/settings/settings.h"
#include "session/interrupt.h"

#include <cstdlib>

namespace zalvor {

void swin_strong_interrupt() {
    swin_end_pause();
    rt_interrupt();
}

void swin_weak_interrupt() {
    if (!expl_is_busy()) return;
    swin_end_pause();
    exec_stop_at_line();
}

// Unset, the setting gives the key watch but no tray icon; "1" gives both, and "0" or text without
// a leading number neither.
void rt_start_interrupt_thread() {
    const std::string wanted = cfg_get_setting("InterruptThread").value_or("");
    if (wanted.empty() || std::atoi(wanted.c_str()) != 0) os_watch_interrupt_key(rt_interrupt);
    if (std::atoi(wanted.c_str()) != 0) swin_show_tray_icon();
}

} // namespace zalvor
